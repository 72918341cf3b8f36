#pragma once
#include "engine/object/Event.h"
#include "engine/ui/UiRect.h"

namespace engine {

// Keeps the rectangle of its object out of the parts of the screen that a notch or round corners cover. The object must be a child of a canvas.
class SafeArea : public Component {
public:
    bool keepsLeft = true, keepsTop = true, keepsRight = true, keepsBottom = true; // if false, the rectangle extends to this edge of the screen

    static Rect PixelRect(); // the safe part of the window, in window pixels
    // Sets the width of the unsafe part along each edge, in pixels. The default is 0.
    static void SetInsets(float left, float top, float right, float bottom);
    static Event<> changed; // raised when the insets have changed

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;

private:
    void FitIntoSafeArea();
};

} // namespace engine
