#pragma once
#include "engine/object/Event.h"
#include "engine/ui/UiRect.h"

namespace engine {

// Keeps its rectangle, a child of a canvas, clear of notches and rounded corners.
class SafeArea : public Component {
public:
    bool keepsLeft = true, keepsTop = true, keepsRight = true, keepsBottom = true; // the edges it respects

    // What the device reports, in window pixels. Without a report it is the whole window.
    static Rect Pixels();
    static void SetInsets(float left, float top, float right, float bottom);
    static Event<> changed;

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;

private:
    void Follow();
};

} // namespace engine
