#pragma once
#include "engine/object/SceneObject.h"

#include <array>
#include <string>

namespace engine {

// The position and size of an object on a canvas, relative to its parent.
//
// A rectangle is attached to its parent by two anchors. These are points of the parent's rectangle, given as fractions of the parent's size:
// {0, 0} is the lower left corner, {1, 1} the upper right corner. When the parent is resized, the rectangle moves with its anchors. If the anchors
// move apart, the rectangle grows by the same amount.
//
// There are two ways to read and set the position. The anchored position is the distance of the pivot from the anchors. The transform's local
// position is the distance of the pivot from the parent's pivot. Setting one updates the other.
class UiRect : public Component {
public:
    UiRect();
    static UiRect* On(const SceneObject& object); // null if the object has no UiRect
    UiRect* Parent() const { return object.Parent() ? On(*object.Parent()) : nullptr; }

    Vector2 AnchorMin() const { return anchorMin; }
    Vector2 AnchorMax() const { return anchorMax; }
    Vector2 Pivot() const { return pivot; }
    void SetAnchors(Vector2 minimum, Vector2 maximum); // keeps the anchored position, so the rectangle may move
    void SetPivot(Vector2 newPivot);                   // a fraction of the rectangle's size; {0, 0} is its lower left corner
    // Sets the anchors and the pivot to a preset, such as "topLeft", "top", "right", "centre", "stretch" or "stretchTop". Returns false if there is no
    // preset of this name.
    bool SetAnchor(const std::string& presetName);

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
    // OffsetMin is the position of the lower left corner relative to AnchorMin. OffsetMax is the position of the upper right corner relative to AnchorMax.
    Vector2 OffsetMin() const { return AnchoredPosition() - sizeOffset * pivot; }
    Vector2 OffsetMax() const { return AnchoredPosition() + sizeOffset * (Vector2{1, 1} - pivot); }
    void SetOffsets(Vector2 minimum, Vector2 maximum);

    // Local positions are relative to the pivot.
    Rect LocalRect() const { return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y}; }
    Vector2 ToLocalPoint(Vector2 screenPoint) const;

    std::array<Vector3, 4> WorldCorners() const; // clockwise, starting at the lower left
    Rect ScreenRect() const;                     // in window pixels; the bounding box if the rectangle is rotated

    void Describe(Fields& fields) override;
    void ParentChanged(bool keptWorldPosition) override;

private:
    // Returns the point from which the anchored position is measured. It lies between the anchors, at the fraction given by the pivot. The result is
    // relative to the parent's pivot.
    Vector2 CalculateAnchorPoint() const;
    Vector2 DistanceBetweenAnchors() const;
    void HandleAnchorChange(); // call this when the anchors, the size offset or the parent's rectangle have changed
    void HandlePivotChange();
    void MoveWithAnchorPoint();
    void UpdateChildrenAndNotifyComponents();

    Vector2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}, pivot{0.5f, 0.5f};
    Vector2 sizeOffset{100, 100};
    Vector2 size{100, 100};
    Vector2 anchorPoint; // the last result of CalculateAnchorPoint; MoveWithAnchorPoint compares it with the new one
};

} // namespace engine
