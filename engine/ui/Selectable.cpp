/*
 * Turns input events into the look of a control. The event handlers only set flags. LateFrame
 * derives one state from these flags and from whether the control takes input, then moves the
 * graphic's tint towards the tint of this state and switches to the state's object. Button adds a
 * click event, which is raised only while the control takes input.
 */
#include "engine/ui/Selectable.h"

#include "engine/math/Scalar.h"
#include "engine/time/Time.h"
#include "engine/ui/Ui.h"
#include "engine/ui/UiGroup.h"

namespace engine {

static const RegisterComponent<Button> button("Button");

void Selectable::Look::Describe(Fields& fields) {
    fields("normal", normal)("hovered", hovered)("pressed", pressed)("selected", selected)("disabled", disabled);
    fields("normalObject", normalObject)("hoveredObject", hoveredObject)("pressedObject", pressedObject)("selectedObject", selectedObject);
    fields("disabledObject", disabledObject)("fadeSeconds", fadeSeconds);
}

void Selectable::Describe(Fields& fields) {
    Component::Describe(fields);
    // Goes through the setter, so that a change while the control is running also updates the
    // look.
    fields.Property(
        "interactable", [this] { return isInteractable; }, [this](bool value) { SetInteractable(value); });
    fields("graphic", graphic)("look", look);
    fields.Operation("SetInteractable", &Selectable::SetInteractable, this).Operation("Select", &Selectable::Select, this);
}

void Selectable::SetInteractable(bool interactable) {
    if (isInteractable == interactable) return;
    isInteractable = interactable;
    if (IsRunning()) UpdateLook(Transition::Fade);
}

bool Selectable::TakesInput() const { return isInteractable && IsRunning() && UiGroup::AllowsInput(object); }

void Selectable::Select() { Ui::Select(&object); }

// Several flags can be set at once, so the order of these checks decides: a pressed control is
// usually hovered too, but shows Pressed. The flags are kept while the control is disabled, so it
// returns to the fitting state as soon as it takes input again.
Selectable::State Selectable::CurrentState() const {
    if (!TakesInput()) return State::Disabled;
    if (isPressed) return State::Pressed;
    if (isHovered) return State::Hovered;
    return isSelected ? State::Selected : State::Normal;
}

void Selectable::OnPointerDown(PointerEvent&) { isPressed = true; }
void Selectable::OnPointerUp(PointerEvent&) { isPressed = false; }
void Selectable::OnPointerEnter(PointerEvent&) { isHovered = true; }
void Selectable::OnPointerExit(PointerEvent&) { isHovered = false; }
void Selectable::OnSelect() { isSelected = true; }
void Selectable::OnDeselect() { isSelected = false; }

// Doesn't fade, because the tint may still be that of a state from before the deactivation.
void Selectable::Activated() { UpdateLook(Transition::Instant); }

void Selectable::Deactivated() {
    isHovered = isPressed = isSelected = false; // inactive components receive no events that would reset these
    if (Ui::Selected() == &object) Ui::Select(nullptr);
}

// The look is updated in every frame, because it also depends on the UiGroups above the control.
void Selectable::LateFrame() { UpdateLook(Transition::Fade); }

void Selectable::UpdateLook(Transition transition) {
    const State state = CurrentState();
    UpdateTint(state, transition);
    ShowObjectOf(state, transition);
}

void Selectable::UpdateTint(State state, Transition transition) {
    // Looked up on first use and then kept. As long as none is found, each update searches again.
    if (!graphic) graphic = object.Get<Graphic>();
    if (!graphic) return;
    const Colour* tints[] = {&look.normal, &look.hovered, &look.pressed, &look.selected, &look.disabled}; // in the order of State
    const Colour& newTint = *tints[int(state)];
    const Colour currentTint = graphic->StateTint();
    if (currentTint == newTint) return;

    const bool fades = transition == Transition::Fade && look.fadeSeconds > 0;
    // The largest change of a colour channel in this frame. With 0.016 s per frame and 0.08 s of
    // fading it is 0.2, so a channel that goes from 1 to 0.55 arrives in the third frame.
    const float maxChange = fades ? Time::RealDelta() / look.fadeSeconds : 1;
    if (maxChange >= 1) {
        graphic->SetStateTint(newTint);
        return;
    }
    graphic->SetStateTint({MoveTowards(currentTint.r, newTint.r, maxChange), MoveTowards(currentTint.g, newTint.g, maxChange),
                           MoveTowards(currentTint.b, newTint.b, maxChange), MoveTowards(currentTint.a, newTint.a, maxChange)});
}

void Selectable::ShowObjectOf(State state, Transition transition) {
    // In the order of State.
    const Ref<SceneObject> stateObjects[] = {look.normalObject, look.hoveredObject, look.pressedObject, look.selectedObject, look.disabledObject};
    SceneObject* newObject = stateObjects[int(state)];
    if (!newObject) newObject = look.normalObject;
    // An instant update continues even if the object is the same, because objects of other states
    // may be active in the scene and must be hidden.
    if (newObject == shownObject.Get() && transition == Transition::Fade) return;
    shownObject = newObject;
    // One object may serve several states, so compare objects, not states. Otherwise the new
    // object could be switched off here and on again below.
    for (const Ref<SceneObject>& stateObject : stateObjects)
        if (stateObject && stateObject != newObject) stateObject->SetActive(false);
    if (newObject) newObject->SetActive(true);
}

void Button::Click() {
    if (TakesInput()) clicked.Raise();
}

void Button::Describe(Fields& fields) {
    Selectable::Describe(fields);
    fields("onClick", clicked)("takesQuickTaps", takesQuickTaps);
    fields.Operation("Click", &Button::Click, this);
}

} // namespace engine
