#pragma once
#include "engine/ui/UiRect.h"

namespace engine {

// The sizes that a component asks for along one axis; negative values are not set. Axis 0 is the width, axis 1 the height.
// The layout sets all widths before the heights, so a height may depend on the width.
struct LayoutSize {
    float minimum = -1, preferred = -1;
    float flexible = -1; // weight by which flexible rectangles share the space that is left over
};

// Implemented by components that know what size their rectangle needs, such as texts.
class LayoutSource {
public:
    virtual ~LayoutSource() = default;
    virtual LayoutSize Measure(int axis) = 0;
    virtual bool OverridesOthers() const { return false; } // true: its sizes replace those of other components on the same object
};

// Implemented by components that move or resize rectangles.
class LayoutPart {
public:
    virtual ~LayoutPart() = default;
    virtual void LayOut(int axis) = 0;
};

// Combines the sizes that all components of a rectangle ask for. A size that none of them sets is 0.
LayoutSize MeasureRect(const UiRect& rect, int axis);

// The x value for axis 0, the y value for axis 1.
inline float AxisValue(Vector2 vector, int axis) { return axis == 0 ? vector.x : vector.y; }
inline void SetAxisValue(Vector2& vector, int axis, float value) { (axis == 0 ? vector.x : vector.y) = value; }

// Base class of layouts that arrange the children of their object.
class LayoutGroup : public Component, public LayoutPart, public LayoutSource {
public:
    float left = 0, top = 0, right = 0, bottom = 0; // padding
    void Describe(Fields& fields) override;
    void Activated() override { MarkLayoutChanged(); }
    void Deactivated() override { MarkLayoutChanged(); }
    void RectSizeChanged() override { MarkLayoutChanged(); }
    void MarkLayoutChanged(); // call this after changing a public field

protected:
    std::vector<UiRect*> ArrangedChildren() const;                                    // the active ones, except those that a LayoutElement excludes
    float Padding(int axis) const { return axis == 0 ? left + right : top + bottom; } // of both sides together
    // `start` is the distance between the left or upper edges of the child and its parent.
    static void PlaceChild(UiRect& child, int axis, float start, float size);
};

// Arranges children in a row from left to right, or in a column from top to bottom.
class RowLayout : public LayoutGroup {
public:
    bool isColumn = false;
    bool isReversed = false;
    float spacing = 0;
    float alignX = 0, alignY = 0;                 // position of the children within unused space: 0 left or top, 1 right or bottom
    bool sizesWidth = false, sizesHeight = false; // true: children get their preferred size; false: they keep their own
    bool fillsWidth = false, fillsHeight = false; // true: all children grow to fill unused space, not only flexible ones

    void LayOut(int axis) override;
    LayoutSize Measure(int axis) override;
    void Describe(Fields& fields) override;
};

// Arranges children in a grid of equal cells.
class GridLayout : public LayoutGroup {
public:
    Vector2 cellSize{100, 100};
    Vector2 spacing;
    int columns = 0; // 0: as many as fit into the width
    int rows = 0;    // 0: children fill the grid row by row; else column by column with this many in each, and `columns` has no effect
    float alignX = 0, alignY = 0;
    void SetCellSize(Vector2 size);

    void LayOut(int axis) override;
    LayoutSize Measure(int axis) override;
    void Describe(Fields& fields) override;

private:
    Vector2 GridSize(int childCount) const; // number of columns and rows
};

// Sets the sizes that a rectangle asks its layout for, in place of those from other components on the same object.
class LayoutElement : public Component, public LayoutSource {
public:
    bool isIgnored = false; // true: the layout neither moves nor resizes the rectangle
    Vector2 Minimum() const { return minimum; }
    Vector2 Preferred() const { return preferred; }
    void SetPreferred(Vector2 size); // negative: not set

    LayoutSize Measure(int axis) override { return {AxisValue(minimum, axis), AxisValue(preferred, axis), AxisValue(flexible, axis)}; }
    bool OverridesOthers() const override { return true; }
    void Describe(Fields& fields) override;
    void Activated() override { MarkLayoutChanged(); }
    void Deactivated() override { MarkLayoutChanged(); }

private:
    void MarkLayoutChanged();
    Vector2 minimum{-1, -1}, preferred{-1, -1}, flexible{-1, -1};
};

// Resizes its rectangle to the preferred size of the content.
class ContentFitter : public Component, public LayoutPart {
public:
    bool fitsWidth = false, fitsHeight = true;
    void LayOut(int axis) override;
    void Describe(Fields& fields) override;
};

// Resizes its rectangle to a fixed ratio of width to height.
class AspectFitter : public Component, public LayoutPart {
public:
    enum class Mode { WidthFollows, HeightFollows, FitInParent, CoverParent };
    Mode mode = Mode::FitInParent;
    float ratio = 1;
    void SetRatio(float newRatio);
    void LayOut(int axis) override;
    void Describe(Fields& fields) override;
    void Activated() override;
};
std::span<const EnumName> NamesOf(AspectFitter::Mode);

} // namespace engine
