#include "engine/ui/ScrollView.h"

#include "engine/app/Window.h"
#include "engine/math/Scalar.h"
#include "engine/time/Time.h"
#include "engine/ui/Ui.h"

#include <algorithm>
#include <cmath>

namespace engine {

static const RegisterComponent<ScrollView> scrollView("ScrollView");

static constexpr float tolerance = 0.01f; // canvas units; smaller distances count as zero

UiRect* ScrollView::Viewport() const {
    if (viewport) return viewport;
    return content && content->Parent() ? content->Parent() : UiRect::On(object);
}

ScrollView::Span ScrollView::ContentSpan(int axis) const {
    if (!content) return {};
    const Vector3 position = content->transform.LocalPosition(), scale = content->transform.LocalScale();
    const Rect rect = content->LocalRect();
    return axis == 0 ? Span{position.x + rect.x * scale.x, rect.width * scale.x} : Span{position.y + rect.y * scale.y, rect.height * scale.y};
}

ScrollView::Span ScrollView::ViewSpan(int axis) const {
    const UiRect* view = Viewport();
    if (!view) return {};
    const Rect rect = view->LocalRect();
    return axis == 0 ? Span{rect.x, rect.width} : Span{rect.y, rect.height};
}

float ScrollView::DistanceToLimits(int axis, float offset) const {
    if (!content) return 0;
    const Span contentSpan = ContentSpan(axis), viewSpan = ViewSpan(axis);
    const float contentStart = contentSpan.start + offset;
    const float hiddenLength = contentSpan.length - viewSpan.length;
    const bool fitsIntoView = hiddenLength <= 0;
    if (fitsIntoView) return viewSpan.start - hiddenLength * AxisValue(content->Pivot(), axis) - contentStart;
    const bool leavesGapAtStart = contentStart > viewSpan.start;
    if (leavesGapAtStart) return viewSpan.start - contentStart;
    const bool leavesGapAtEnd = contentStart + contentSpan.length < viewSpan.start + viewSpan.length;
    if (leavesGapAtEnd) return viewSpan.start + viewSpan.length - contentStart - contentSpan.length;
    return 0;
}

float ScrollView::Position(int axis) const {
    const Span contentSpan = ContentSpan(axis), viewSpan = ViewSpan(axis);
    const float hiddenLength = contentSpan.length - viewSpan.length;
    return hiddenLength > tolerance ? (viewSpan.start - contentSpan.start) / hiddenLength : 0;
}

void ScrollView::SetPosition(int axis, float position) {
    const Span contentSpan = ContentSpan(axis), viewSpan = ViewSpan(axis);
    const float hiddenLength = contentSpan.length - viewSpan.length;
    if (hiddenLength <= tolerance) return;
    Vector2 offset;
    SetAxisValue(offset, axis, viewSpan.start - position * hiddenLength - contentSpan.start);
    if (std::abs(AxisValue(offset, axis)) < tolerance) return;
    MoveContent(offset);
    SetAxisValue(velocity, axis, 0);
}

void ScrollView::SetPosition(Vector2 position) {
    SetPosition(0, position.x);
    SetPosition(1, position.y);
}

void ScrollView::MoveContent(Vector2 offset) {
    if (content && offset != Vector2{}) content->SetAnchoredPosition(content->AnchoredPosition() + offset);
}

// ---- dragging and the mouse wheel ----

void ScrollView::OnDragPossible(PointerEvent& event) {
    constexpr float maxSpeedForClick = 100; // canvas units per second
    const bool onlyStopsMovement = velocity.Length() > maxSpeedForClick;
    if (onlyStopsMovement) event.isConsumed = true; // the press doesn't click the button that happens to be under the finger
    StopMoving();
}

void ScrollView::OnBeginDrag(PointerEvent& event) {
    if (!content || !Viewport()) return;
    isDragged = true;
    // A drag only begins after the finger has moved by the drag threshold. Ignore this first part of the movement, because the content would jump otherwise.
    // The rest of the movement counts, because the finger may have moved much farther within one frame.
    const Vector2 movement = event.position - event.startPosition;
    const float ignoredLength = std::min(movement.Length(), Ui::dragThreshold * float(Window::Height()));
    const Vector2 ignoredMovement = movement * (ignoredLength / std::max(movement.Length(), 1.0f));
    pointerAtStart = Viewport()->ToLocalPoint(event.startPosition + ignoredMovement);
    contentAtStart = draggedPosition = content->AnchoredPosition();
    draggedThisFrame = {};
}

void ScrollView::OnDrag(PointerEvent& event) {
    if (!isDragged || !content || !Viewport()) return;
    // Other code may have moved the content since the last event, for example when a list loaded more entries. Continue from the new position.
    const Vector2 movedByOthers = content->AnchoredPosition() - draggedPosition;
    contentAtStart += movedByOthers;

    const Vector2 newPosition = contentAtStart + Viewport()->ToLocalPoint(event.position) - pointerAtStart;
    Vector2 offset = newPosition - content->AnchoredPosition();
    for (const int axis : {0, 1}) {
        const float step = AxisValue(offset, axis);
        if (ScrollsAlong(axis)) {
            SetAxisValue(offset, axis, LimitDragStep(axis, step));
        } else {
            // Forget this movement. Otherwise, the content would jump if scrolling along this axis were turned on during the drag.
            SetAxisValue(contentAtStart, axis, AxisValue(contentAtStart, axis) - step);
            SetAxisValue(offset, axis, 0);
        }
    }
    MoveContent(offset);
    draggedThisFrame += offset;
    draggedPosition = content->AnchoredPosition();
}

// Returns how far the content moves if the finger drags it by `step`. The farther an elastic content is past its end, the less it follows the finger.
float ScrollView::LimitDragStep(int axis, float step) const {
    const float distanceBack = DistanceToLimits(axis, step);
    const float limitedStep = step + distanceBack;
    if (!isElastic || distanceBack == 0) return limitedStep;
    constexpr float softness = 0.55f;
    const float viewLength = std::max(1.0f, ViewSpan(axis).length);
    const float distancePastEnd = (1 - 1 / (std::abs(distanceBack) * softness / viewLength + 1)) * viewLength;
    return distanceBack > 0 ? limitedStep - distancePastEnd : limitedStep + distancePastEnd;
}

void ScrollView::OnScroll(PointerEvent& event) {
    Vector2 offset;
    if (scrollsHorizontally) offset.x = -event.wheel.x * wheelStep;
    if (scrollsVertically) offset.y = -event.wheel.y * wheelStep;
    const bool usesVerticalWheel = scrollsHorizontally && !scrollsVertically && event.wheel.x == 0; // most mice have only one wheel
    if (usesVerticalWheel) offset.x = event.wheel.y * wheelStep;
    for (const int axis : {0, 1})
        if (ScrollsAlong(axis)) SetAxisValue(offset, axis, AxisValue(offset, axis) + DistanceToLimits(axis, AxisValue(offset, axis)));
    StopMoving();
    MoveContent(offset);
}

void ScrollView::Activated() {
    for (const int axis : {0, 1}) {
        ScrollBar* bar = Bar(axis);
        if (!bar) continue;
        bar->changed.Add(this, [this, axis](float position) {
            if (!isUpdatingBars) SetPosition(axis, position);
        });
    }
}

void ScrollView::Deactivated() {
    for (const int axis : {0, 1})
        if (ScrollBar* bar = Bar(axis)) bar->changed.Remove(this);
    isDragged = false;
    StopMoving();
}

// ---- movement in each frame ----

void ScrollView::LateFrame() {
    if (!content || !Viewport()) return;
    const float seconds = Time::RealDelta(); // real time, because lists also scroll while the game is paused
    if (isDragged) MeasureDragVelocity(seconds);
    else ContinueMotion(seconds);
    UpdateBars();
    RaiseChangedIfMoved();
}

// Updates the velocity with which the content will continue to move after the drag.
void ScrollView::MeasureDragVelocity(float seconds) {
    if (!hasInertia || seconds <= 0) return;
    constexpr float smoothingRate = 10; // per second; evens out the irregular movement of a finger
    velocity = Lerp(velocity, draggedThisFrame / seconds, seconds * smoothingRate);
    draggedThisFrame = {};
}

void ScrollView::ContinueMotion(float seconds) {
    Vector2 offset;
    for (const int axis : {0, 1}) {
        if (!ScrollsAlong(axis)) continue;
        const Motion motion = CalculateMotion(axis, seconds);
        SetAxisValue(velocity, axis, motion.speed);
        SetAxisValue(offset, axis, motion.step);
    }
    MoveContent(offset);
}

ScrollView::Motion ScrollView::CalculateMotion(int axis, float seconds) const {
    const float distanceBack = DistanceToLimits(axis);
    Motion motion{.speed = AxisValue(velocity, axis)};
    const bool springsBack = isElastic && std::abs(distanceBack) > tolerance;
    if (springsBack) {
        constexpr float returnSeconds = 0.1f, snapDistance = 0.5f;
        motion.step = SmoothDamp(0, distanceBack, motion.speed, returnSeconds, seconds); // also updates the speed
        const bool isAlmostBack = std::abs(distanceBack - motion.step) < snapDistance;
        return isAlmostBack ? Motion{.speed = 0, .step = distanceBack} : motion;
    }
    const bool continuesAfterDrag = hasInertia && motion.speed != 0;
    if (!continuesAfterDrag) return {.speed = 0, .step = distanceBack};

    constexpr float minSpeed = 1; // canvas units per second
    motion.speed *= std::pow(decelerationRate, seconds);
    if (std::abs(motion.speed) < minSpeed) motion.speed = 0;
    motion.step = motion.speed * seconds;
    if (!isElastic) motion.step += DistanceToLimits(axis, motion.step);
    return motion;
}

void ScrollView::UpdateBars() {
    // Ignore the events of the bars. Their rounded values would move the content a little and stop its motion.
    isUpdatingBars = true;
    for (const int axis : {0, 1}) {
        ScrollBar* bar = Bar(axis);
        if (!bar) continue;
        constexpr float minHandleSize = 0.08f;
        const float contentLength = ContentSpan(axis).length, viewLength = ViewSpan(axis).length;
        const bool canScroll = contentLength > viewLength && contentLength > 0;
        bar->SetHandleSize(canScroll ? std::max(minHandleSize, viewLength / contentLength) : 1);
        bar->SetValue(Position(axis));
    }
    isUpdatingBars = false;
}

void ScrollView::RaiseChangedIfMoved() {
    const Vector2 position = Position();
    if (lastPosition == position) return;
    const bool isFirstFrame = !lastPosition;
    lastPosition = position;
    if (!isFirstFrame) changed.Raise(position);
}

void ScrollView::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("content", content)("viewport", viewport)("horizontalBar", horizontalBar)("verticalBar", verticalBar);
    fields("scrollsHorizontally", scrollsHorizontally)("scrollsVertically", scrollsVertically)("hasInertia", hasInertia)("isElastic", isElastic);
    fields("decelerationRate", decelerationRate)("wheelStep", wheelStep)("onChange", changed);
}

} // namespace engine
