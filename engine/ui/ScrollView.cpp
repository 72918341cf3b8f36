#include "engine/ui/ScrollView.h"

#include "engine/app/Window.h"
#include "engine/math/Scalar.h"
#include "engine/time/Time.h"
#include "engine/ui/Ui.h"

#include <algorithm>
#include <cmath>

namespace engine {

static const RegisterComponent<ScrollView> scrollView("ScrollView");

constexpr float nothing = 0.01f; // units, below which a difference is none

UiRect* ScrollView::Viewport() const {
    if (viewport) return viewport;
    return content && content->Parent() ? content->Parent() : UiRect::On(object);
}

ScrollView::Span ScrollView::ContentSpan(int axis) const {
    if (!content) return {};
    const Vector3 place = content->transform.LocalPosition(), scale = content->transform.LocalScale();
    const Rect area = content->LocalRect();
    return axis == 0 ? Span{place.x + area.x * scale.x, area.width * scale.x} : Span{place.y + area.y * scale.y, area.height * scale.y};
}

ScrollView::Span ScrollView::ViewSpan(int axis) const {
    const UiRect* view = Viewport();
    if (!view) return {};
    const Rect area = view->LocalRect();
    return axis == 0 ? Span{area.x, area.width} : Span{area.y, area.height};
}

float ScrollView::Correction(int axis, float movedBy) const {
    if (!content) return 0;
    const Span inner = ContentSpan(axis), view = ViewSpan(axis);
    const float start = inner.start + movedBy, hidden = inner.length - view.length;
    if (hidden <= 0) return view.start - hidden * Along(content->Pivot(), axis) - start;
    if (start > view.start) return view.start - start;
    if (start + inner.length < view.start + view.length) return view.start + view.length - start - inner.length;
    return 0;
}

float ScrollView::Position(int axis) const {
    const Span inner = ContentSpan(axis), view = ViewSpan(axis);
    const float hidden = inner.length - view.length;
    return hidden > nothing ? (view.start - inner.start) / hidden : 0;
}

void ScrollView::SetPosition(int axis, float position) {
    const Span inner = ContentSpan(axis), view = ViewSpan(axis);
    const float hidden = inner.length - view.length;
    if (hidden <= nothing) return;
    Vector2 offset;
    SetAlong(offset, axis, view.start - position * hidden - inner.start);
    if (std::abs(Along(offset, axis)) < nothing) return;
    MoveContent(offset);
    SetAlong(velocity, axis, 0);
}

void ScrollView::SetPosition(Vector2 position) {
    SetPosition(0, position.x);
    SetPosition(1, position.y);
}

void ScrollView::MoveContent(Vector2 offset) {
    if (content && offset != Vector2{}) content->SetAnchoredPosition(content->AnchoredPosition() + offset);
}

void ScrollView::OnDragPossible(PointerEvent& event) {
    constexpr float crawl = 100; // units a second; what moves faster is stopped, not aimed at
    if (velocity.Length() > crawl) event.isSpent = true;
    StopMoving();
}

void ScrollView::OnBeginDrag(PointerEvent& event) {
    if (!content || !Viewport()) return;
    isDragged = true;
    // The content follows from where the drag was recognised: no jump, and nothing of a quick stroke is lost.
    const Vector2 stroke = event.position - event.startPosition;
    const float slack = std::min(stroke.Length(), Ui::dragDistance * float(Window::Height()));
    dragStart = Viewport()->ToLocalPoint(event.startPosition + stroke * (slack / std::max(stroke.Length(), 1.0f)));
    contentStart = dragPlace = content->AnchoredPosition();
    draggedBy = {};
}

void ScrollView::OnDrag(PointerEvent& event) {
    if (!isDragged || !content || !Viewport()) return;
    contentStart += content->AnchoredPosition() - dragPlace; // a new page may have moved it
    const Vector2 wanted = contentStart + Viewport()->ToLocalPoint(event.position) - dragStart;
    Vector2 offset = wanted - content->AnchoredPosition();
    for (const int axis : {0, 1}) {
        if (!Scrolls(axis)) {
            SetAlong(contentStart, axis, Along(contentStart, axis) - Along(offset, axis)); // nor later, when it does
            SetAlong(offset, axis, 0);
            continue;
        }
        const float excess = Correction(axis, Along(offset, axis));
        float step = Along(offset, axis) + excess;
        if (isElastic && excess != 0) { // gives way less and less
            constexpr float softness = 0.55f;
            const float length = std::max(1.0f, ViewSpan(axis).length);
            step -= (1 - 1 / (std::abs(excess) * softness / length + 1)) * length * (excess > 0 ? 1.0f : -1.0f);
        }
        SetAlong(offset, axis, step);
    }
    MoveContent(offset);
    draggedBy += offset;
    dragPlace = content->AnchoredPosition();
}

void ScrollView::OnScroll(PointerEvent& event) {
    Vector2 offset{scrollsHorizontally ? -event.wheel.x * wheelStep : 0, scrollsVertically ? -event.wheel.y * wheelStep : 0};
    if (scrollsHorizontally && !scrollsVertically && event.wheel.x == 0) offset.x = event.wheel.y * wheelStep;
    for (const int axis : {0, 1})
        if (Scrolls(axis)) SetAlong(offset, axis, Along(offset, axis) + Correction(axis, Along(offset, axis)));
    StopMoving();
    MoveContent(offset);
}

void ScrollView::Activated() {
    for (const int axis : {0, 1})
        if (ScrollBar* bar = Bar(axis))
            bar->changed.Add(this, [this, axis](float position) {
                if (!isShowingPlace) SetPosition(axis, position);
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
    const float seconds = Time::RealDelta(); // lists move while the game stands still
    if (isDragged) {
        constexpr float follow = 10; // a second; evens out how the finger jerks
        if (hasInertia && seconds > 0) velocity = Lerp(velocity, std::exchange(draggedBy, {}) / seconds, seconds * follow);
    } else {
        Vector2 offset;
        for (const int axis : {0, 1}) {
            if (!Scrolls(axis)) continue;
            const float excess = Correction(axis);
            float speed = Along(velocity, axis), step = 0;
            if (isElastic && std::abs(excess) > nothing) {
                constexpr float returnSeconds = 0.1f;
                step = SmoothDamp(0, excess, speed, returnSeconds, seconds);
                if (std::abs(excess - step) < 0.5f) {
                    step = excess;
                    speed = 0;
                }
            } else if (hasInertia && speed != 0) {
                speed *= std::pow(decelerationRate, seconds);
                if (std::abs(speed) < 1) speed = 0;
                step = speed * seconds;
                if (!isElastic) step += Correction(axis, step);
            } else {
                speed = 0;
                step = excess;
            }
            SetAlong(velocity, axis, speed);
            SetAlong(offset, axis, step);
        }
        MoveContent(offset);
    }
    UpdateBars();
    const Vector2 position = Position();
    if (!hasLastPosition || position != lastPosition) {
        const bool isNews = std::exchange(hasLastPosition, true);
        lastPosition = position;
        if (isNews) changed.Raise(position);
    }
}

void ScrollView::UpdateBars() {
    // The bars' rounding would move a long content, and stop it.
    isShowingPlace = true;
    for (const int axis : {0, 1}) {
        ScrollBar* bar = Bar(axis);
        if (!bar) continue;
        const float inner = ContentSpan(axis).length, view = ViewSpan(axis).length;
        bar->SetHandleSize(inner > view && inner > 0 ? std::max(0.08f, view / inner) : 1);
        bar->SetValue(Position(axis));
    }
    isShowingPlace = false;
}

void ScrollView::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("content", content)("viewport", viewport)("horizontalBar", horizontalBar)("verticalBar", verticalBar);
    fields("scrollsHorizontally", scrollsHorizontally)("scrollsVertically", scrollsVertically)("hasInertia", hasInertia)("isElastic", isElastic);
    fields("decelerationRate", decelerationRate)("wheelStep", wheelStep)("onChange", changed);
}

} // namespace engine
