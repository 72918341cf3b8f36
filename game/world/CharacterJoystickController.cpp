/*
 * Turns a pointer's place on the stick's background into a direction of length at most 1, and
 * moves the knob to match. Created looks up both rects and enables the input actions that Axis
 * reads.
 */
#include "game/world/CharacterJoystickController.h"

#include "engine/ui/UiRect.h"

namespace zento {

static const RegisterComponent<CharacterJoystickController> characterJoystickController("CharacterJoystickController");

void CharacterJoystickController::Created() {
    bgImg = UiRect::On(object);
    if (object.Child(0)) joystickImg = UiRect::On(*object.Child(0));
    axes = InputActionAsset::Load("input/walking.json");
    if (axes) axes->Enable();
}

void CharacterJoystickController::OnDrag(PointerEvent& event) {
    if (!bgImg) return;
    const Rect area = bgImg->LocalRect();
    if (area.width <= 0 || area.height <= 0) return;
    const Vector2 place = bgImg->ToLocalPoint(event.position) - area.Centre();
    const Vector2 way{place.x / area.width, place.y / area.height};
    // Only longer vectors are shortened. On an area 200 wide, a pointer 50 right of the centre
    // gives 0.25, and one 300 right gives 1.5, cut to 1.
    Point(way / std::max(way.Length(), 1.0f));
}

void CharacterJoystickController::Point(Vector2 way) {
    inputVector = {way.x, 0, way.y};
    if (!bgImg || !joystickImg) return;
    const Rect area = bgImg->LocalRect();
    // At full tilt the knob moves a third of the area's size.
    const Vector2 place = area.Centre() + Vector2{way.x * area.width, way.y * area.height} / 3;
    joystickImg->transform.SetLocalPosition({place.x, place.y, 0});
}

float CharacterJoystickController::Axis(const char* name) const {
    const InputAction* action = axes && !axes->maps.empty() ? axes->maps.front()->FindAction(name) : nullptr;
    return action ? action->Value() : 0;
}

} // namespace zento
