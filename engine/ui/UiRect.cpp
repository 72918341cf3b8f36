/*
 * Keeps the size and position of a rectangle in step with its parent's rectangle. The transform
 * holds the actual position, while anchorPoint remembers where the anchor was when the transform
 * was last adjusted, so that a change can be applied as a shift by the difference. The setters
 * store new values and then run one of two handlers, which move the object, recalculate its size
 * and pass a change on to child rectangles and components. Code that changes anchors, pivot or
 * size offset must therefore end in a handler.
 */
#include "engine/ui/UiRect.h"

#include "engine/data/Log.h"

#include <algorithm>

namespace engine {

static const RegisterComponent<UiRect> uiRect("UiRect");

static void ShiftBy(Transform& transform, Vector2 shift) {
    if (shift == Vector2{}) return;
    transform.SetLocalPosition(transform.LocalPosition() + Vector3{shift.x, shift.y, 0});
}

UiRect::UiRect() {
    anchorPoint = CalculateAnchorPoint();
    ShiftBy(transform, anchorPoint); // the local position that the object had before becomes its anchored position
}

// Compares the exact type, which makes the static cast valid without a further check. The result
// is null if the object has no such component.
UiRect* UiRect::On(const SceneObject& object) {
    for (Component* component : object.Components())
        if (component->Type() == &ComponentTypeOf<UiRect>()) return static_cast<UiRect*>(component);
    return nullptr;
}

// The result is relative to the parent's pivot, the origin of the child's local position. If the
// parent measures 800 by 600 with its pivot in the middle, anchors at {1, 1} give {400, 300}. If
// the anchors differ, the rectangle's own pivot picks the point between them.
Vector2 UiRect::CalculateAnchorPoint() const {
    const UiRect* parent = Parent();
    if (!parent) return {};
    const Vector2 fraction = anchorMin + (anchorMax - anchorMin) * pivot;
    return (fraction - parent->pivot) * parent->size;
}

// Zero without a parent, so that the size then equals the size offset. Otherwise, anchors at 0 and
// 1 in a parent 800 wide give 800, and an offset of -20 makes the rectangle 780 wide.
Vector2 UiRect::DistanceBetweenAnchors() const {
    const UiRect* parent = Parent();
    return parent ? (anchorMax - anchorMin) * parent->size : Vector2{};
}

void UiRect::MoveWithAnchorPoint() {
    const Vector2 newAnchorPoint = CalculateAnchorPoint();
    // The shift needs the old anchor point, so it must come before the assignment below. The
    // anchored position stays the same.
    ShiftBy(transform, newAnchorPoint - anchorPoint);
    anchorPoint = newAnchorPoint;
}

void UiRect::HandleAnchorChange() {
    MoveWithAnchorPoint();
    const Vector2 newSize = sizeOffset + DistanceBetweenAnchors();
    // Child rectangles depend only on this size and pivot, and they move along with the transform.
    // If the size is the same, the whole branch below can be skipped.
    if (newSize == size) return;
    size = newSize;
    UpdateChildrenAndNotifyComponents();
}

void UiRect::HandlePivotChange() {
    MoveWithAnchorPoint();
    size = sizeOffset + DistanceBetweenAnchors();
    UpdateChildrenAndNotifyComponents(); // necessary even if the size is still the same, because children are positioned relative to the pivot
}

void UiRect::UpdateChildrenAndNotifyComponents() {
    // Children come first, so that the components of this object find the rectangles below it
    // already updated.
    for (SceneObject* child : object.Children())
        if (UiRect* childRect = On(*child)) childRect->HandleAnchorChange();
    // A copy, because a component may add or remove others in RectSizeChanged.
    const std::vector<Ref<Component>> components(object.Components().begin(), object.Components().end());
    for (const Ref<Component>& component : components)
        if (component && component->IsRunning()) component->RectSizeChanged();
}

void UiRect::SetAnchors(Vector2 minimum, Vector2 maximum) {
    anchorMin = minimum;
    anchorMax = maximum;
    HandleAnchorChange();
}

// The anchored position is kept, so the rectangle itself can move. If both anchors are the same
// point, changing the horizontal pivot from 0 to 1 moves it left by its width.
void UiRect::SetPivot(Vector2 newPivot) {
    pivot = newPivot;
    HandlePivotChange();
}

bool UiRect::SetAnchor(const std::string& presetName) {
    struct Preset {
        const char* name;
        Vector2 minimum, maximum;
    };
    static constexpr Preset presets[] = {
        {"topLeft", {0, 1}, {0, 1}},     {"top", {0.5f, 1}, {0.5f, 1}},           {"topRight", {1, 1}, {1, 1}},
        {"left", {0, 0.5f}, {0, 0.5f}},  {"centre", {0.5f, 0.5f}, {0.5f, 0.5f}},  {"right", {1, 0.5f}, {1, 0.5f}},
        {"bottomLeft", {0, 0}, {0, 0}},  {"bottom", {0.5f, 0}, {0.5f, 0}},        {"bottomRight", {1, 0}, {1, 0}},
        {"stretchTop", {0, 1}, {1, 1}},  {"stretchMiddle", {0, 0.5f}, {1, 0.5f}}, {"stretchBottom", {0, 0}, {1, 0}},
        {"stretchLeft", {0, 0}, {0, 1}}, {"stretchCentre", {0.5f, 0}, {0.5f, 1}}, {"stretchRight", {1, 0}, {1, 1}},
        {"stretch", {0, 0}, {1, 1}},
    };
    const auto found = std::find_if(std::begin(presets), std::end(presets), [&](const Preset& preset) { return presetName == preset.name; });
    if (found == std::end(presets)) return false;
    // The pivot goes to the middle between the anchors, for example {0.5, 1} for "stretchTop". The
    // three values are set directly, so that the handler runs once, when they fit together.
    pivot = (found->minimum + found->maximum) / 2;
    anchorMin = found->minimum;
    anchorMax = found->maximum;
    HandlePivotChange();
    return true;
}

Vector2 UiRect::AnchoredPosition() const {
    const Vector3 localPosition = transform.LocalPosition();
    return Vector2{localPosition.x, localPosition.y} - anchorPoint;
}

void UiRect::SetAnchoredPosition(Vector2 position) {
    const Vector2 localPosition = position + anchorPoint;
    transform.SetLocalPosition({localPosition.x, localPosition.y, transform.LocalPosition().z});
}

void UiRect::SetSizeOffset(Vector2 offset) {
    sizeOffset = offset;
    HandleAnchorChange();
}

void UiRect::SetOffsets(Vector2 minimum, Vector2 maximum) {
    SetSizeOffset(maximum - minimum);
    // The anchor point already lies at the pivot's fraction between the anchors, so the same
    // fraction of the offsets completes the position. Offsets of {10, 20} and {-10, -20} with a
    // central pivot give a size offset of {-20, -40} and the position {0, 0}.
    SetAnchoredPosition(minimum + (maximum - minimum) * pivot);
}

std::array<Vector3, 4> UiRect::WorldCorners() const {
    const Rect rect = LocalRect();
    return {transform.ToWorldPoint({rect.x, rect.y, 0}), transform.ToWorldPoint({rect.x, rect.y + rect.height, 0}),
            transform.ToWorldPoint({rect.x + rect.width, rect.y + rect.height, 0}), transform.ToWorldPoint({rect.x + rect.width, rect.y, 0})};
}

// Returns the upright box around the four corners, which is larger than the rectangle itself if
// the object is rotated by an angle such as 45 degrees.
Rect UiRect::ScreenRect() const {
    const std::array<Vector3, 4> corners = WorldCorners(); // on a canvas, world positions are window pixels
    const auto [left, right] = std::minmax({corners[0].x, corners[1].x, corners[2].x, corners[3].x});
    const auto [bottom, top] = std::minmax({corners[0].y, corners[1].y, corners[2].y, corners[3].y});
    return {left, bottom, right - left, top - bottom};
}

Vector2 UiRect::ToLocalPoint(Vector2 screenPoint) const {
    const Vector3 local = transform.ToLocalPoint({screenPoint.x, screenPoint.y, transform.Position().z});
    return {local.x, local.y};
}

void UiRect::Describe(Fields& fields) {
    Component::Describe(fields);
    // The name of a preset isn't stored, only the values it sets. Reading therefore gives an empty
    // text, which the setter ignores.
    fields.Property(
        "anchor", [] { return std::string(); },
        [this](const std::string& preset) {
            if (!preset.empty() && !SetAnchor(preset)) LogError(object.Path(), ": UiRect: there is no anchor \"", preset, "\"");
        });
    fields.Property(
        "anchorMin", [this] { return anchorMin; }, [this](Vector2 value) { SetAnchors(value, anchorMax); });
    fields.Property(
        "anchorMax", [this] { return anchorMax; }, [this](Vector2 value) { SetAnchors(anchorMin, value); });
    fields.Property(
        "pivot", [this] { return pivot; }, [this](Vector2 value) { SetPivot(value); });
    // In templates, "size" is the size offset. If the two anchors are the same point, this is also the size of the rectangle.
    fields.Property(
        "size", [this] { return sizeOffset; }, [this](Vector2 value) { SetSizeOffset(value); });
    fields.Property(
        "position", [this] { return AnchoredPosition(); }, [this](Vector2 value) { SetAnchoredPosition(value); });
    // The distances between the edges of the rectangle and its anchors: left, top, right, bottom. With the anchor "stretch", these are the
    // distances to the edges of the parent.
    fields.Property(
        "margins", [] { return std::vector<float>(); },
        [this](const std::vector<float>& margins) {
            // Offsets count to the right and upwards, so the right and top margins are negated.
            // Margins of 10, 20, 30, 40 become the offsets {10, 40} and {-30, -20}.
            if (margins.size() == 4) SetOffsets({margins[0], margins[3]}, {-margins[2], -margins[1]});
            else if (!margins.empty()) LogError(object.Path(), ": UiRect: margins are four numbers: left, top, right, bottom");
        });
}

void UiRect::ParentChanged(bool keptWorldPosition) {
    if (keptWorldPosition) {
        // The rectangle stays where it is. Only its values relative to the new parent change.
        anchorPoint = CalculateAnchorPoint();
        // Solves the size formula for the offset: a width of 200 between anchors that are 500
        // apart gives -300. The handler below then arrives at the current position and size again.
        // Without a kept world position, it instead keeps the anchored position and the size
        // offset and fits the rectangle to the new parent.
        sizeOffset = size - DistanceBetweenAnchors();
    }
    HandleAnchorChange();
}

} // namespace engine
