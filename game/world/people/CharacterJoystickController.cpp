/*
 * Turns a press or drag on the joystick's background into a direction and moves the knob to match.
 * Releasing the pointer or deactivating the component sets the direction back to zero, and an axis
 * at zero is read from the input actions instead.
 */
#include "game/world/people/CharacterJoystickController.h"

#include "engine/ui/UiRect.h"

namespace zento {

static const RegisterComponent<CharacterJoystickController> characterJoystickController("CharacterJoystickController");

void CharacterJoystickController::Created() {
    bgImg = UiRect::On(object);
    if (object.Child(0)) joystickImg = UiRect::On(*object.Child(0));
    inputActions = InputActionAsset::Load("input/walking.json");
    if (inputActions) inputActions->Enable();
}

void CharacterJoystickController::OnDrag(PointerEvent& event) {
    if (!bgImg) return;
    const Rect area = bgImg->LocalRect();
    if (area.width <= 0 || area.height <= 0) return;
    const Vector2 offsetFromCentre = bgImg->ToLocalPoint(event.position) - area.Centre();
    const Vector2 input{offsetFromCentre.x / area.width, offsetFromCentre.y / area.height};
    // Shortens only inputs longer than 1: (1.5, 2) has length 2.5 and becomes (0.6, 0.8), while
    // (0.5, 0) stays as it is.
    SetInput(input / std::max(input.Length(), 1.0f));
}

void CharacterJoystickController::SetInput(Vector2 input) {
    inputVector = {input.x, 0, input.y};
    // The direction is already stored, so steering works without a knob.
    if (!bgImg || !joystickImg) return;
    const Rect area = bgImg->LocalRect();
    const Vector2 knobPosition = area.Centre() + Vector2{input.x * area.width, input.y * area.height} / 3;
    joystickImg->transform.SetLocalPosition({knobPosition.x, knobPosition.y, 0});
}

// Returns 0 if the asset, its first map or the action is missing.
float CharacterJoystickController::AxisValue(const char* name) const {
    const InputAction* action = inputActions && !inputActions->maps.empty() ? inputActions->maps.front()->FindAction(name) : nullptr;
    return action ? action->Value() : 0;
}

} // namespace zento
