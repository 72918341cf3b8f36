#pragma once
#include "engine/ui/PointerEvents.h"
#include "engine/ui/Slider.h"

#include <optional>

namespace engine {

// Lets the player scroll content that is larger than the viewport, the area in which it is visible.
//
// A scroll position of 0 shows the left or lower end of the content, and 1 shows the right or upper end. Content that is smaller than the viewport is aligned
// by its pivot. For example, a pivot of {0, 1} puts it at the upper left.
class ScrollView : public Component, public DragListener, public WheelListener {
public:
    Event<Vector2> changed; // "onChange" in templates; raised with the new scroll position
    bool scrollsHorizontally = false, scrollsVertically = true;
    bool hasInertia = true;          // if true, the content continues to move after it was dragged
    float decelerationRate = 0.135f; // fraction of the speed that is left after one second of inertia
    bool isElastic = true;           // if true, the content can be dragged past its ends and springs back; otherwise it stops there
    float wheelStep = 90;            // canvas units that the content moves for each notch of the mouse wheel

    UiRect* Content() const { return content; }
    void SetContent(UiRect* newContent) { content = newContent; }
    UiRect* Viewport() const;

    // The scroll position. Axis 0 is horizontal, axis 1 vertical. The position is 0 if all of the content is visible.
    Vector2 Position() const { return {Position(0), Position(1)}; }
    float Position(int axis) const;
    void SetPosition(Vector2 position);
    void SetPosition(int axis, float position);
    float HorizontalPosition() const { return Position(0); }
    float VerticalPosition() const { return Position(1); }
    void SetHorizontalPosition(float position) { SetPosition(0, position); }
    void SetVerticalPosition(float position) { SetPosition(1, position); }

    Vector2 Velocity() const { return velocity; } // canvas units per second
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
    // The part of an axis that the content or the viewport covers. Positions are relative to the viewport's pivot.
    struct Span {
        float start = 0, length = 0;
    };
    struct Motion {
        float speed = 0; // canvas units per second
        float step = 0;  // distance in this frame
    };

    bool ScrollsAlong(int axis) const { return axis == 0 ? scrollsHorizontally : scrollsVertically; }
    Span ContentSpan(int axis) const;
    Span ViewSpan(int axis) const;
    // Returns how far the content would have to move back if it moved by `offset` now. Returns 0 if it would still be within its limits.
    float DistanceToLimits(int axis, float offset = 0) const;
    float LimitDragStep(int axis, float step) const;
    Motion CalculateMotion(int axis, float seconds) const;

    void MoveContent(Vector2 offset);
    void ContinueMotion(float seconds);
    void MeasureDragVelocity(float seconds);
    void UpdateBars();
    void RaiseChangedIfMoved();

    Ref<UiRect> content;
    Ref<UiRect> viewport; // if null, the content's parent is the viewport
    Ref<ScrollBar> horizontalBar, verticalBar;
    Vector2 velocity;
    bool isUpdatingBars = false; // true while UpdateBars sets the values of the bars; their events are ignored then

    bool isDragged = false;
    Vector2 pointerAtStart, contentAtStart; // positions of the pointer and the content when the drag began
    Vector2 draggedPosition;                // position of the content after the last drag event
    Vector2 draggedThisFrame;               // distance that the content was dragged since the last frame

    std::optional<Vector2> lastPosition; // the scroll position in the last frame
};

} // namespace engine
