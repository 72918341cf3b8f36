#pragma once
#include "engine/input/OnScreenControl.h"
#include "engine/object/Event.h"
#include "engine/ui/PointerEvents.h"

namespace engine {

// A button on the touch screen that acts like a key or a gamepad button, for example to accelerate. The key is held while a finger is on the button.
// If `control` is empty, the button only raises its events. The object also needs a Graphic that catches pointers.
class OnScreenButton : public OnScreenControl, public PressListener, public HoverListener {
public:
    Event<> pressed, released; // "onPress" and "onRelease" in templates
    bool isTap = false;        // if true, the key is only held for one frame, however long the finger stays
    bool acceptsSlide = false; // if true, a finger can slide to this button from another button that accepts slides, without being lifted

    // If true, a finger that is already on the screen can also press the button. It does so if the button appears under the finger. It also does so if the
    // finger just missed the button, pressed the area of a button without `control` instead, and then moves onto this button.
    bool takesResting = false;

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerEnter(PointerEvent& event) override;

    void Describe(Fields& fields) override;
    void Deactivated() override;

private:
    bool CanTakeOverPress(const PointerEvent& event) const;
    void TakeOverPress(PointerEvent& event);
    bool IsNear(Vector2 screenPoint) const;
    void EndPress();
    Routine HoldForOneFrame();

    std::vector<int> fingers; // the touch ids of the fingers that are holding the button
};

} // namespace engine
