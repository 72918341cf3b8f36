#pragma once
#include "engine/input/OnScreenControl.h"
#include "engine/ui/PointerEvents.h"
#include "engine/ui/UiRect.h"

namespace engine {

// A stick on the screen: the finger that is put down on it moves its knob, and with it the control that it stands in
// for. Let go, both return to the middle. The object needs a graphic that catches the finger; it may be larger than the
// stick looks.
class OnScreenStick : public OnScreenControl, public PressListener, public DragListener {
public:
    Ref<UiRect> knob;   // a child; it rests at the middle of this object
    float radius = 100; // how far the knob goes, in units of the canvas; there the control reads 1

    OnScreenStick() { control = "<Gamepad>/leftStick"; }
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    bool DragsAtOnce() const override { return true; }

    void Describe(Fields& fields) override;
    void Deactivated() override;

protected:
    bool IsHeldBy(int finger) const { return pointer == finger; }

private:
    void Follow(Vector2 screenPoint);
    void LetGo();
    void MoveKnob(Vector2 offset);

    static constexpr int nobody = -1;
    int pointer = nobody; // a second finger changes nothing
};

} // namespace engine
