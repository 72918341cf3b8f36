#include "engine/ui/ScrollView.h"

#include "engine/app/Window.h"
#include "engine/math/Scalar.h"
#include "engine/time/Time.h"
#include "engine/ui/Ui.h"

#include <algorithm>
#include <cmath>

namespace engine {

static const RegisterComponent<ScrollView> scrollView("ScrollView");

constexpr float tolerance = 0.01f; // smaller distances, in units, count as zero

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
    const float start = contentSpan.start + offset, hiddenLength = contentSpan.length - viewSpan.length;
    if (hiddenLength <= 0) return viewSpan.start - hiddenLength * AxisValue(content->Pivot(), axis) - start;
    if (start > viewSpan.start) return viewSpan.start - start;
    if (start + contentSpan.length < viewSpan.start + viewSpan.length) return viewSpan.start + viewSpan.length - start - contentSpan.length;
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

void ScrollView::OnDragPossible(PointerEvent& event) {
    constexpr float maxClickSpeed = 100; // units per second; in a faster list, the press only stops the list and clicks nothing
    if (velocity.Length() > maxClickSpeed) event.isSpent = true;
    StopMoving();
}

void ScrollView::OnBeginDrag(PointerEvent& event) {
    if (!content || !Viewport()) return;
    isDragged = true;
    // The content starts to move at the point where the movement exceeded the drag threshold, not where the finger went down:
    // otherwise it would jump. The rest of the movement counts, even if the finger moved much farther within one frame.
    const Vector2 movement = event.position - event.startPosition;
    const float ignoredLength = std::min(movement.Length(), Ui::dragThreshold * float(Window::Height()));
    pointerAtStart = Viewport()->ToLocalPoint(event.startPosition + movement * (ignoredLength / std::max(movement.Length(), 1.0f)));
    contentAtStart = draggedPosition = content->AnchoredPosition();
    draggedThisFrame = {};
}

void ScrollView::OnDrag(PointerEvent& event) {
    if (!isDragged || !content || !Viewport()) return;
    // Other code may have moved the content since the last event, for example when a list loaded more entries.
    contentAtStart += content->AnchoredPosition() - draggedPosition;
    const Vector2 newPosition = contentAtStart + Viewport()->ToLocalPoint(event.position) - pointerAtStart;
    Vector2 offset = newPosition - content->AnchoredPosition();
    for (const int axis : {0, 1}) {
        if (!Scrolls(axis)) {
            // Drop this movement for good, so that the content doesn't jump if scrolling along this axis is enabled during the drag.
            SetAxisValue(contentAtStart, axis, AxisValue(contentAtStart, axis) - AxisValue(offset, axis));
            SetAxisValue(offset, axis, 0);
            continue;
        }
        const float distanceBack = DistanceToLimits(axis, AxisValue(offset, axis));
        float step = AxisValue(offset, axis) + distanceBack;
        if (isElastic && distanceBack != 0) { // the farther past the end, the harder it is to drag
            constexpr float softness = 0.55f;
            const float length = std::max(1.0f, ViewSpan(axis).length);
            step -= (1 - 1 / (std::abs(distanceBack) * softness / length + 1)) * length * (distanceBack > 0 ? 1.0f : -1.0f);
        }
        SetAxisValue(offset, axis, step);
    }
    MoveContent(offset);
    draggedThisFrame += offset;
    draggedPosition = content->AnchoredPosition();
}

void ScrollView::OnScroll(PointerEvent& event) {
    Vector2 offset{scrollsHorizontally ? -event.wheel.x * wheelStep : 0, scrollsVertically ? -event.wheel.y * wheelStep : 0};
    if (scrollsHorizontally && !scrollsVertically && event.wheel.x == 0) offset.x = event.wheel.y * wheelStep;
    for (const int axis : {0, 1})
        if (Scrolls(axis)) SetAxisValue(offset, axis, AxisValue(offset, axis) + DistanceToLimits(axis, AxisValue(offset, axis)));
    StopMoving();
    MoveContent(offset);
}

void ScrollView::Activated() {
    for (const int axis : {0, 1})
        if (ScrollBar* bar = Bar(axis))
            bar->changed.Add(this, [this, axis](float position) {
                if (!isUpdatingBars) SetPosition(axis, position);
            });
}

void ScrollView::Deactivated() {
    for (const int axis : {0, 1})
        if (ScrollBar* bar = Bar(axis)) bar->changed.Remove(this);
    isDragged = false;
    StopMoving();
}

void ScrollView::LateFrame() {
    if (!content || !Viewport()) return;
    const float seconds = Time::RealDelta(); // real time: lists also scroll while the game is paused
    if (isDragged) {
        constexpr float smoothingRate = 10; // per second; evens out the irregular movement of a finger
        if (hasInertia && seconds > 0) velocity = Lerp(velocity, std::exchange(draggedThisFrame, {}) / seconds, seconds * smoothingRate);
    } else {
        Vector2 offset;
        for (const int axis : {0, 1}) {
            if (!Scrolls(axis)) continue;
            const float distanceBack = DistanceToLimits(axis);
            float speed = AxisValue(velocity, axis), step = 0;
            if (isElastic && std::abs(distanceBack) > tolerance) {
                constexpr float returnSeconds = 0.1f;
                step = SmoothDamp(0, distanceBack, speed, returnSeconds, seconds);
                if (std::abs(distanceBack - step) < 0.5f) {
                    step = distanceBack;
                    speed = 0;
                }
            } else if (hasInertia && speed != 0) {
                speed *= std::pow(decelerationRate, seconds);
                if (std::abs(speed) < 1) speed = 0;
                step = speed * seconds;
                if (!isElastic) step += DistanceToLimits(axis, step);
            } else {
                speed = 0;
                step = distanceBack;
            }
            SetAxisValue(velocity, axis, speed);
            SetAxisValue(offset, axis, step);
        }
        MoveContent(offset);
    }
    UpdateBars();
    const Vector2 position = Position();
    if (!hasLastPosition || position != lastPosition) {
        const bool hadLastPosition = std::exchange(hasLastPosition, true);
        lastPosition = position;
        if (hadLastPosition) changed.Raise(position);
    }
}

void ScrollView::UpdateBars() {
    // The flag makes this view ignore the bars' events: their rounded values would shift long content and stop its movement.
    isUpdatingBars = true;
    for (const int axis : {0, 1}) {
        ScrollBar* bar = Bar(axis);
        if (!bar) continue;
        const float contentLength = ContentSpan(axis).length, viewLength = ViewSpan(axis).length;
        bar->SetHandleSize(contentLength > viewLength && contentLength > 0 ? std::max(0.08f, viewLength / contentLength) : 1);
        bar->SetValue(Position(axis));
    }
    isUpdatingBars = false;
}

void ScrollView::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("content", content)("viewport", viewport)("horizontalBar", horizontalBar)("verticalBar", verticalBar);
    fields("scrollsHorizontally", scrollsHorizontally)("scrollsVertically", scrollsVertically)("hasInertia", hasInertia)("isElastic", isElastic);
    fields("decelerationRate", decelerationRate)("wheelStep", wheelStep)("onChange", changed);
}

} // namespace engine
