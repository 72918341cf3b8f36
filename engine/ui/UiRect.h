#pragma once
#include "engine/object/SceneObject.h"

#include <array>
#include <string>

namespace engine {

// A rectangle of the user interface. Its anchors are fractions of the parent's rectangle; size and place hang on them.
//
// The transform's local position is the pivot's place, seen from the parent's pivot. The anchored position is the same
// place seen from the anchors. Either can be set; the other follows.
class UiRect : public Component {
public:
    UiRect();
    static UiRect* On(const SceneObject& object); // none when it has none
    UiRect* Parent() const { return object.Parent() ? On(*object.Parent()) : nullptr; }

    Vector2 AnchorMin() const { return anchorMin; }
    Vector2 AnchorMax() const { return anchorMax; }
    Vector2 Pivot() const { return pivot; }
    void SetAnchors(Vector2 minimum, Vector2 maximum); // the anchored position stays
    void SetPivot(Vector2 fraction);
    // "topLeft", "top", "right", "centre", "stretch", "stretchTop", "stretchLeft" and so on: anchors, and the pivot to match.
    bool SetAnchor(const std::string& preset);

    Vector2 AnchoredPosition() const;
    void SetAnchoredPosition(Vector2 position);

    Vector2 Size() const { return size; }
    float Width() const { return size.x; }
    float Height() const { return size.y; }
    void SetSize(Vector2 newSize) { SetSizeOffset(sizeOffset + newSize - size); }
    void SetWidth(float width) { SetSize({width, size.y}); }
    void SetHeight(float height) { SetSize({size.x, height}); }
    Vector2 SizeOffset() const { return sizeOffset; } // what the size exceeds the space between the anchors by
    void SetSizeOffset(Vector2 offset);
    // Corners seen from their anchors.
    Vector2 OffsetMin() const { return AnchoredPosition() - sizeOffset * pivot; }
    Vector2 OffsetMax() const { return AnchoredPosition() + sizeOffset * (Vector2{1, 1} - pivot); }
    void SetOffsets(Vector2 minimum, Vector2 maximum);

    Rect LocalRect() const { return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y}; } // seen from the pivot
    std::array<Vector3, 4> WorldCorners() const;                                              // from the lower left, clockwise
    Rect ScreenRect() const;                                                                  // window pixels; the box around it when it is turned
    Vector2 ToLocalPoint(Vector2 screenPoint) const;                                          // seen from the pivot

    void Describe(Fields& fields) override;
    void ParentChanged(bool keptWorldPlace) override;

private:
    Vector2 AnchorPoint() const;           // the anchors' place for this pivot, seen from the parent's pivot
    void Follow(bool hasNewPivot = false); // takes in new anchors, or a new size of the parent

    Vector2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}, pivot{0.5f, 0.5f};
    Vector2 sizeOffset{100, 100};
    Vector2 size{100, 100};
    Vector2 anchorPoint; // as of the last Follow
};

} // namespace engine
