#pragma once
#include "engine/input/OnScreenControl.h"
#include "engine/object/Event.h"
#include "engine/ui/PointerEvents.h"

namespace engine {

// A button on the screen that stands in for a control as long as a finger is on it. The object needs a graphic that
// catches the finger. Without a control it only tells of the finger.
class OnScreenButton : public OnScreenControl, public PressListener, public HoverListener {
public:
    Event<> pressed, released; // "onPress" and "onRelease" in templates
    bool isTap = false;        // passes on a short tap, however long the finger stays
    bool acceptsSlide = false; // a finger may slide here from another such button without being lifted
    bool takesResting = false; // a finger presses it that is there already when it appears, or that came down beside it and moves here

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerEnter(PointerEvent& event) override;

    void Describe(Fields& fields) override;
    void Deactivated() override;

private:
    bool IsBeside(Vector2 point) const;
    void LetGo();
    Routine Tap();
    std::vector<int> fingers;
};

} // namespace engine
