#pragma once
#include "engine/input/OnScreenControl.h"
#include "engine/ui/PointerEvents.h"
#include "engine/ui/UiRect.h"

namespace engine {

// A stick on the touch screen that acts like the stick of a gamepad. Its knob follows the finger that was put down first, and returns to the centre when
// the finger is lifted. The object also needs a Graphic that catches pointers.
class OnScreenStick : public OnScreenControl, public PressListener, public DragListener {
public:
    Ref<UiRect> knob;   // a child of this object
    float radius = 100; // maximum distance of the knob from the centre, in canvas units; the gamepad stick is then fully deflected

    OnScreenStick() { control = "<Gamepad>/leftStick"; }
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    bool DragsAtOnce() const override { return true; }

    void Describe(Fields& fields) override;
    void Deactivated() override;

protected:
    bool IsHeldBy(int finger) const { return holdingFinger == finger; }

private:
    void MoveTowardsFinger(Vector2 screenPoint);
    void ReturnToCentre();
    void PlaceKnob(Vector2 offsetFromCentre);

    static constexpr int noFinger = -1;
    int holdingFinger = noFinger; // touch id
};

} // namespace engine
