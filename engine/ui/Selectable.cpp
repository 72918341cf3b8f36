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
    fields.Property(
        "interactable", [this] { return isInteractable; }, [this](bool value) { SetInteractable(value); });
    fields("graphic", graphic)("look", look);
    fields.Operation("SetInteractable", &Selectable::SetInteractable, this).Operation("Select", &Selectable::Select, this);
}

void Selectable::SetInteractable(bool interactable) {
    if (isInteractable == interactable) return;
    isInteractable = interactable;
    if (IsRunning()) ApplyLook(false);
}

bool Selectable::TakesInput() const { return isInteractable && IsRunning() && UiGroup::AllowsInput(object); }

void Selectable::Select() { Ui::Select(&object); }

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

void Selectable::Activated() { ApplyLook(true); }

void Selectable::Deactivated() {
    isHovered = isPressed = isSelected = false; // inactive components receive no events that would reset these
    if (Ui::Selected() == &object) Ui::Select(nullptr);
}

void Selectable::LateFrame() { ApplyLook(false); }

Graphic* Selectable::TintedGraphic() {
    if (!graphic) graphic = object.Get<Graphic>();
    return graphic;
}

void Selectable::ApplyLook(bool isInstant) {
    const State state = CurrentState();
    const Colour* tints[] = {&look.normal, &look.hovered, &look.pressed, &look.selected, &look.disabled};
    const Colour& stateTint = *tints[int(state)];
    if (Graphic* tinted = TintedGraphic(); tinted && tinted->StateTint() != stateTint) {
        Colour tint = stateTint;
        const float step = look.fadeSeconds > 0 && !isInstant ? Time::RealDelta() / look.fadeSeconds : 1;
        const Colour& currentTint = tinted->StateTint();
        if (step < 1)
            tint = {MoveTowards(currentTint.r, stateTint.r, step), MoveTowards(currentTint.g, stateTint.g, step), MoveTowards(currentTint.b, stateTint.b, step),
                    MoveTowards(currentTint.a, stateTint.a, step)};
        tinted->SetStateTint(tint);
    }

    const Ref<SceneObject>* stateObjects[] = {&look.normalObject, &look.hoveredObject, &look.pressedObject, &look.selectedObject, &look.disabledObject};
    SceneObject* stateObject = *stateObjects[int(state)];
    if (!stateObject) stateObject = look.normalObject;
    if (stateObject == shownObject.Get() && !isInstant) return;
    shownObject = stateObject;
    for (const Ref<SceneObject>* candidate : stateObjects)
        if (*candidate && *candidate != stateObject) (*candidate)->SetActive(false);
    if (stateObject) stateObject->SetActive(true);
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
