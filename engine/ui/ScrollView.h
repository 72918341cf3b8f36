#pragma once
#include "engine/ui/PointerEvents.h"
#include "engine/ui/Slider.h"

namespace engine {

// Scrolls content that is larger than its viewport. A scroll position is a fraction: 0 shows the left or lower end of the
// content, 1 the right or upper end. Content that is smaller than the viewport is aligned by its pivot; a pivot of {0, 1}
// puts it at the upper left.
class ScrollView : public Component, public DragListener, public WheelListener {
public:
    Event<Vector2> changed; // "onChange" in templates; raised with the new scroll position
    bool scrollsHorizontally = false, scrollsVertically = true;
    bool hasInertia = true;
    bool isElastic = true;           // the content can be dragged past its ends and springs back; otherwise it stops there
    float decelerationRate = 0.135f; // with inertia: the fraction of the speed that is left after one second
    float wheelStep = 90;            // units the content moves for each notch of the mouse wheel

    UiRect* Content() const { return content; }
    void SetContent(UiRect* newContent) { content = newContent; }
    UiRect* Viewport() const;

    Vector2 Position() const { return {Position(0), Position(1)}; }
    float Position(int axis) const; // axis: 0 is horizontal, 1 vertical. Returns 0 if all of the content is visible.
    void SetPosition(Vector2 position);
    void SetPosition(int axis, float position);
    float HorizontalPosition() const { return Position(0); }
    float VerticalPosition() const { return Position(1); }
    void SetHorizontalPosition(float position) { SetPosition(0, position); }
    void SetVerticalPosition(float position) { SetPosition(1, position); }

    Vector2 Velocity() const { return velocity; } // units per second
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
    // The part of an axis that the content or the viewport covers, relative to the viewport's pivot.
    struct Span {
        float start = 0, length = 0;
    };
    bool Scrolls(int axis) const { return axis == 0 ? scrollsHorizontally : scrollsVertically; }
    Span ContentSpan(int axis) const;
    Span ViewSpan(int axis) const;
    // How far the content must move back to be within its limits. `offset` is a movement to add to its current position.
    float DistanceToLimits(int axis, float offset = 0) const;
    void MoveContent(Vector2 offset);
    void UpdateBars();

    Ref<UiRect> content, viewport; // if viewport is null, the content's parent is used
    Ref<ScrollBar> horizontalBar, verticalBar;
    Vector2 velocity;
    bool isDragged = false;
    bool isUpdatingBars = false;            // true while UpdateBars sets the bars' values; their events are ignored then
    Vector2 pointerAtStart, contentAtStart; // positions of the pointer and the content when the drag began
    Vector2 draggedPosition;                // position of the content after the last drag event
    Vector2 draggedThisFrame;               // how far the content was dragged since the last frame
    Vector2 lastPosition;
    bool hasLastPosition = false;
};

} // namespace engine
