#pragma once
#include "engine/ui/UiRect.h"

namespace engine {

// Layouts arrange and resize the rectangles on a canvas. When something has changed, Canvas first updates all widths, then all heights. A height can
// therefore depend on the width.
//
// Functions take an axis as a number: 0 is horizontal, 1 is vertical.

// The sizes that a component asks for along one axis, in canvas units. A negative value is not set.
struct LayoutSize {
    float minimum = -1, preferred = -1;
    float flexible = -1; // weight of this rectangle when unused space is divided among the flexible rectangles; 0: it gets none
};

// Implemented by components that know which size their content needs, such as Label.
class Measurable {
public:
    virtual ~Measurable() = default;
    virtual LayoutSize Measure(int axis) = 0;
    virtual bool ReplacesOtherSizes() const { return false; } // if true, the sizes replace those of other components on the same object
};

// Implemented by components that move or resize rectangles.
class LayoutComponent {
public:
    virtual ~LayoutComponent() = default;
    virtual void LayOut(int axis) = 0;
};

// Combines the sizes that all components on the rectangle's object ask for. Sizes that none of them sets are 0.
LayoutSize MeasureRect(const UiRect& rect, int axis);

inline float AxisValue(Vector2 vector, int axis) { return axis == 0 ? vector.x : vector.y; }
inline void SetAxisValue(Vector2& vector, int axis, float value) { (axis == 0 ? vector.x : vector.y) = value; }

// Base class of layouts that arrange the children of their object.
class LayoutGroup : public Component, public LayoutComponent, public Measurable {
public:
    float left = 0, top = 0, right = 0, bottom = 0; // padding
    void Describe(Fields& fields) override;
    void Activated() override { MarkLayoutChanged(); }
    void Deactivated() override { MarkLayoutChanged(); }
    void RectSizeChanged() override { MarkLayoutChanged(); }
    void MarkLayoutChanged(); // call this after changing a public field

protected:
    std::vector<UiRect*> ArrangedChildren() const; // the active children, except those that a LayoutElement excludes
    float StartPadding(int axis) const { return axis == 0 ? left : top; }
    float TotalPadding(int axis) const { return axis == 0 ? left + right : top + bottom; }
    // Sets the size of a child and its distance from the left or upper edge of its parent.
    static void PlaceChild(UiRect& child, int axis, float distanceFromEdge, float size);
};

// Arranges children in a row from left to right, or in a column from top to bottom. This direction is called the main axis.
class RowLayout : public LayoutGroup {
public:
    bool isColumn = false;
    bool isReversed = false;
    float spacing = 0;
    float alignX = 0, alignY = 0; // position of the children within unused space: 0 is left or top, 1 is right or bottom
    // Children keep their current size unless one of these flags is set.
    bool sizesWidth = false, sizesHeight = false; // if true, children get their preferred size, and flexible children also fill unused space
    bool fillsWidth = false, fillsHeight = false; // if true, all children fill unused space, whether they are flexible or not

    void LayOut(int axis) override;
    LayoutSize Measure(int axis) override;
    void Describe(Fields& fields) override;

private:
    bool IsMainAxis(int axis) const { return (axis == 1) == isColumn; }
    bool SetsSize(int axis) const { return axis == 0 ? sizesWidth : sizesHeight; }
    float Alignment(int axis) const { return axis == 0 ? alignX : alignY; }
    LayoutSize MeasureChild(const UiRect& child, int axis) const;
    void PlaceAlongMainAxis(const std::vector<UiRect*>& children, int axis, float availableLength) const;
    void PlaceAcrossMainAxis(const std::vector<UiRect*>& children, int axis, float availableLength) const;
};

// Arranges children in a grid of equal cells.
class GridLayout : public LayoutGroup {
public:
    Vector2 cellSize{100, 100};
    Vector2 spacing;
    int columns = 0; // 0: as many as fit into the width
    // 0: children fill the grid row by row. Otherwise they fill it column by column, with this many in each column, and `columns` is ignored.
    int rows = 0;
    float alignX = 0, alignY = 0; // position of the grid within unused space: 0 is left or top, 1 is right or bottom
    void SetCellSize(Vector2 size);

    void LayOut(int axis) override;
    LayoutSize Measure(int axis) override;
    void Describe(Fields& fields) override;

private:
    int ColumnsThatFit() const;
    Vector2 CountColumnsAndRows(int childCount) const; // x: columns, y: rows
};

// Sets the sizes that a rectangle asks for. They replace the sizes that other components on the same object ask for.
class LayoutElement : public Component, public Measurable {
public:
    bool isIgnored = false; // if true, the parent's layout neither moves nor resizes the rectangle
    Vector2 Minimum() const { return minimum; }
    Vector2 Preferred() const { return preferred; }
    void SetPreferred(Vector2 size); // a negative width or height counts as not set

    LayoutSize Measure(int axis) override { return {AxisValue(minimum, axis), AxisValue(preferred, axis), AxisValue(flexible, axis)}; }
    bool ReplacesOtherSizes() const override { return true; }
    void Describe(Fields& fields) override;
    void Activated() override { MarkLayoutChanged(); }
    void Deactivated() override { MarkLayoutChanged(); }

private:
    void MarkLayoutChanged();
    Vector2 minimum{-1, -1}, preferred{-1, -1}, flexible{-1, -1};
};

// Resizes the rectangle of its object to the preferred size of the content.
class ContentFitter : public Component, public LayoutComponent {
public:
    bool fitsWidth = false, fitsHeight = true;
    void LayOut(int axis) override;
    void Describe(Fields& fields) override;
};

// Keeps the rectangle of its object at a fixed ratio of width to height.
class AspectFitter : public Component, public LayoutComponent {
public:
    enum class Mode {
        WidthFollows,  // calculates the width from the height
        HeightFollows, // calculates the height from the width
        FitInParent,   // as large as possible without exceeding the parent
        CoverParent    // as small as possible without leaving a part of the parent uncovered
    };
    Mode mode = Mode::FitInParent;
    float ratio = 1; // width divided by height
    void SetRatio(float newRatio);
    void LayOut(int axis) override;
    void Describe(Fields& fields) override;
    void Activated() override;
};
std::span<const EnumName> NamesOf(AspectFitter::Mode);

} // namespace engine
