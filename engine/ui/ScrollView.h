#pragma once
#include "engine/ui/PointerEvents.h"
#include "engine/ui/Slider.h"

namespace engine {

// Moves a content that is larger than its viewport. Positions are fractions: 0 the left or lower end, 1 the right or
// upper one. A content that is smaller than the viewport rests by its pivot: {0, 1} at the upper left.
class ScrollView : public Component, public DragListener, public WheelListener {
public:
    Event<Vector2> changed; // the position; "onChange" in templates
    bool scrollsHorizontally = false, scrollsVertically = true;
    bool hasInertia = true;
    bool isElastic = true;           // the ends give way; else they are hard
    float decelerationRate = 0.135f; // what is left of the speed after a second
    float wheelStep = 90;            // units a notch

    UiRect* Content() const { return content; }
    void SetContent(UiRect* newContent) { content = newContent; }
    UiRect* Viewport() const;

    Vector2 Position() const { return {Position(0), Position(1)}; }
    float Position(int axis) const; // 0 horizontal, 1 vertical; 0 when everything is in view
    void SetPosition(Vector2 position);
    void SetPosition(int axis, float position);
    float HorizontalPosition() const { return Position(0); }
    float VerticalPosition() const { return Position(1); }
    void SetHorizontalPosition(float position) { SetPosition(0, position); }
    void SetVerticalPosition(float position) { SetPosition(1, position); }

    Vector2 Velocity() const { return velocity; } // units a second
    void SetVelocity(Vector2 newVelocity) { velocity = newVelocity; }
    void StopMoving() { velocity = {}; }

    ScrollBar* Bar(int axis) const { return axis == 0 ? horizontalBar : verticalBar; }

    void OnDragPossible(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent&) override { isDragged = false; }
    void OnScroll(PointerEvent& event) override;

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;
    void LateFrame() override;

private:
    struct Span {
        float start = 0, length = 0;
    };
    bool Scrolls(int axis) const { return axis == 0 ? scrollsHorizontally : scrollsVertically; }
    Span ContentSpan(int axis) const; // seen from the viewport's pivot
    Span ViewSpan(int axis) const;
    float Correction(int axis, float movedBy = 0) const; // that brings the content back to where it may be
    void MoveContent(Vector2 offset);
    void UpdateBars();

    Ref<UiRect> content, viewport; // viewport: none for the content's parent
    Ref<ScrollBar> horizontalBar, verticalBar;
    Vector2 velocity;
    bool isDragged = false;
    bool isShowingPlace = false;     // on the bars, which is no command of the player
    Vector2 dragStart, contentStart; // both seen from the viewport
    Vector2 dragPlace, draggedBy;    // where the drag left the content, and how far it moved it since the last frame
    Vector2 lastPosition;
    bool hasLastPosition = false;
};

} // namespace engine
