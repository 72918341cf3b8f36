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
    isHovered = isPressed = isSelected = false; // nobody tells it any more
    if (Ui::Selected() == &object) Ui::Select(nullptr);
}

void Selectable::LateFrame() { ApplyLook(false); }

Graphic* Selectable::ShownGraphic() {
    if (!graphic) graphic = object.Get<Graphic>();
    return graphic;
}

void Selectable::ApplyLook(bool isInstant) {
    const State state = CurrentState();
    const Colour* tints[] = {&look.normal, &look.hovered, &look.pressed, &look.selected, &look.disabled};
    const Colour& wanted = *tints[int(state)];
    if (Graphic* target = ShownGraphic(); target && target->StateTint() != wanted) {
        Colour tint = wanted;
        const float step = look.fadeSeconds > 0 && !isInstant ? Time::RealDelta() / look.fadeSeconds : 1;
        const Colour& now = target->StateTint();
        if (step < 1)
            tint = {MoveTowards(now.r, wanted.r, step), MoveTowards(now.g, wanted.g, step), MoveTowards(now.b, wanted.b, step),
                    MoveTowards(now.a, wanted.a, step)};
        target->SetStateTint(tint);
    }

    const Ref<SceneObject>* objects[] = {&look.normalObject, &look.hoveredObject, &look.pressedObject, &look.selectedObject, &look.disabledObject};
    SceneObject* shown = *objects[int(state)];
    if (!shown) shown = look.normalObject;
    if (shown == shownObject.Get() && !isInstant) return;
    shownObject = shown;
    for (const Ref<SceneObject>* candidate : objects)
        if (*candidate && *candidate != shown) (*candidate)->SetActive(false);
    if (shown) shown->SetActive(true);
}

void Button::Click() {
    if (TakesInput()) clicked.Raise();
}

void Button::Describe(Fields& fields) {
    Selectable::Describe(fields);
    fields("onClick", clicked)("leadsBack", leadsBack);
    fields.Operation("Click", &Button::Click, this);
}

} // namespace engine
