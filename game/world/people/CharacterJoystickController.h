#pragma once
#include "engine/input/ActionMaps.h"
#include "engine/ui/PointerEvents.h"
#include "game/Game.h"

namespace zento {

// An on-screen joystick that steers a person on foot. While the joystick isn't used, the keyboard and the gamepad steer.
class CharacterJoystickController : public Component, public PressListener, public DragListener {
public:
    Ref<UiRect> bgImg;       // the background, which is this object
    Ref<UiRect> joystickImg; // the knob, which is the first child
    Vector3 inputVector;     // direction of the joystick: x points right and z points up; the length is at most 1

    float Horizontal() const { return inputVector.x != 0 ? inputVector.x : AxisValue("Horizontal"); }
    float Vertical() const { return inputVector.z != 0 ? inputVector.z : AxisValue("Vertical"); }

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("inputVector", inputVector);
    }
    void Created() override;
    void Deactivated() override { SetInput({}); }
    void OnPointerDown(PointerEvent& event) override { OnDrag(event); }
    void OnDrag(PointerEvent& event) override;
    void OnPointerUp(PointerEvent&) override { SetInput({}); }
    bool DragsAtOnce() const override { return true; }

private:
    void SetInput(Vector2 input); // also moves the knob
    float AxisValue(const char* name) const;
    std::shared_ptr<InputActionAsset> inputActions; // for the keyboard and the gamepad
};

} // namespace zento
