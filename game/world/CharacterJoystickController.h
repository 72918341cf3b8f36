#pragma once
#include "engine/input/ActionMaps.h"
#include "engine/ui/PointerEvents.h"
#include "game/Game.h"

namespace zento {

// A stick on the screen that steers somebody on foot. While it rests, keys and gamepads do.
class CharacterJoystickController : public Component, public PressListener, public DragListener {
public:
    Ref<UiRect> bgImg, joystickImg; // its own, and the knob, its first child
    Vector3 inputVector;            // x to the right, z up, together at most 1

    float Horizontal() const { return inputVector.x != 0 ? inputVector.x : Axis("Horizontal"); }
    float Vertical() const { return inputVector.z != 0 ? inputVector.z : Axis("Vertical"); }

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("inputVector", inputVector);
    }
    void Created() override;
    void Deactivated() override { Point({}); }
    void OnPointerDown(PointerEvent& event) override { OnDrag(event); }
    void OnDrag(PointerEvent& event) override;
    void OnPointerUp(PointerEvent&) override { Point({}); }
    bool DragsAtOnce() const override { return true; }

private:
    void Point(Vector2 way);
    float Axis(const char* name) const;
    std::shared_ptr<InputActionAsset> axes;
};

} // namespace zento
