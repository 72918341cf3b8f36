#pragma once
#include "engine/object/SceneObject.h"

#include <array>
#include <string>

namespace engine {

// A rectangle of the user interface. Its anchors are two points of the parent's rectangle, given as fractions of the
// parent's size. When the parent changes its size, the rectangle moves with its anchors and grows as the anchors move apart.
//
// The transform's local position is the position of the pivot relative to the parent's pivot. The anchored position is
// the position of the pivot relative to the anchors. Setting one of them updates the other.
class UiRect : public Component {
public:
    UiRect();
    static UiRect* On(const SceneObject& object); // null if the object has no UiRect
    UiRect* Parent() const { return object.Parent() ? On(*object.Parent()) : nullptr; }

    Vector2 AnchorMin() const { return anchorMin; }
    Vector2 AnchorMax() const { return anchorMax; }
    Vector2 Pivot() const { return pivot; }
    void SetAnchors(Vector2 minimum, Vector2 maximum); // keeps the anchored position, so the rectangle may move
    void SetPivot(Vector2 fraction);                   // of the rectangle itself; {0, 0} is the lower left corner
    // Sets the anchors, and a pivot that matches them: "topLeft", "top", "right", "centre", "stretch", "stretchTop",
    // "stretchLeft" and so on. Returns false if there is no such preset.
    bool SetAnchor(const std::string& preset);

    Vector2 AnchoredPosition() const;
    void SetAnchoredPosition(Vector2 position);

    Vector2 Size() const { return size; }
    float Width() const { return size.x; }
    float Height() const { return size.y; }
    void SetSize(Vector2 newSize) { SetSizeOffset(sizeOffset + newSize - size); }
    void SetWidth(float width) { SetSize({width, size.y}); }
    void SetHeight(float height) { SetSize({size.x, height}); }
    Vector2 SizeOffset() const { return sizeOffset; } // the size minus the distance between the anchors
    void SetSizeOffset(Vector2 offset);
    // The lower left corner relative to AnchorMin, and the upper right corner relative to AnchorMax.
    Vector2 OffsetMin() const { return AnchoredPosition() - sizeOffset * pivot; }
    Vector2 OffsetMax() const { return AnchoredPosition() + sizeOffset * (Vector2{1, 1} - pivot); }
    void SetOffsets(Vector2 minimum, Vector2 maximum);

    Rect LocalRect() const { return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y}; } // relative to the pivot
    std::array<Vector3, 4> WorldCorners() const;                                              // clockwise, starting at the lower left
    Rect ScreenRect() const;                                                                  // in window pixels; the bounding box if the rectangle is rotated
    Vector2 ToLocalPoint(Vector2 screenPoint) const;                                          // relative to the pivot

    void Describe(Fields& fields) override;
    void ParentChanged(bool keptWorldPosition) override;

private:
    // The point between the anchors that the anchored position is relative to. Its own position is relative to the parent's pivot.
    Vector2 CalculateAnchorPoint() const;
    void UpdateFromAnchors(bool hasNewPivot = false); // call this when the anchors, the pivot or the parent's size have changed

    Vector2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}, pivot{0.5f, 0.5f};
    Vector2 sizeOffset{100, 100};
    Vector2 size{100, 100};
    Vector2 anchorPoint; // the result of CalculateAnchorPoint when UpdateFromAnchors was last called
};

} // namespace engine
