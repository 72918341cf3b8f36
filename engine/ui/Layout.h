#pragma once
#include "engine/ui/UiRect.h"

namespace engine {

// Sizes along one axis, 0 for width and 1 for height. Widths are settled first, so a height may depend on the width.
// Negative: no opinion.
struct LayoutSize {
    float minimum = -1, preferred = -1;
    float flexible = -1; // its share of the room that is left over
};

// A component that knows how large its rectangle would like to be.
class LayoutSource {
public:
    virtual ~LayoutSource() = default;
    virtual LayoutSize Measure(int axis) = 0;
    virtual bool IsDecisive() const { return false; } // its opinions replace those of the others
};

// A component that places or sizes rectangles.
class LayoutPart {
public:
    virtual ~LayoutPart() = default;
    virtual void LayOut(int axis) = 0;
};

// The opinions of all components of a rectangle; nothing is negative.
LayoutSize MeasureRect(const UiRect& rect, int axis);
inline float Along(Vector2 vector, int axis) { return axis == 0 ? vector.x : vector.y; }
inline void SetAlong(Vector2& vector, int axis, float value) { (axis == 0 ? vector.x : vector.y) = value; }

// Common ground of what arranges children.
class LayoutGroup : public Component, public LayoutPart, public LayoutSource {
public:
    float left = 0, top = 0, right = 0, bottom = 0; // padding
    void Describe(Fields& fields) override;
    void Activated() override { MarkLayoutChanged(); }
    void Deactivated() override { MarkLayoutChanged(); }
    void RectSizeChanged() override { MarkLayoutChanged(); }
    void MarkLayoutChanged(); // after a change of a public field

protected:
    std::vector<UiRect*> Members() const; // active children that take part
    float Padding(int axis) const { return axis == 0 ? left + right : top + bottom; }
    // From the upper left corner, inside the padding not counted.
    static void Place(UiRect& member, int axis, float start, float size);
};

// One after another: to the right, or down when it is a column.
class RowLayout : public LayoutGroup {
public:
    bool isColumn = false;
    bool isReversed = false;
    float spacing = 0;
    float alignX = 0, alignY = 0;                 // where members stand in the room that is left: 0 left or top, 1 right or bottom
    bool sizesWidth = false, sizesHeight = false; // members get their preferred size; else they keep their own
    bool fillsWidth = false, fillsHeight = false; // members share what is left over, whether they are flexible or not

    void LayOut(int axis) override;
    LayoutSize Measure(int axis) override;
    void Describe(Fields& fields) override;
};

// Equal cells in rows.
class GridLayout : public LayoutGroup {
public:
    Vector2 cellSize{100, 100};
    Vector2 spacing;
    int columns = 0; // 0: as many as fit
    int rows = 0;    // above 0: filled column by column, this many in each
    float alignX = 0, alignY = 0;
    void SetCellSize(Vector2 size);

    void LayOut(int axis) override;
    LayoutSize Measure(int axis) override;
    void Describe(Fields& fields) override;

private:
    Vector2 Shape(int count) const; // columns and rows
};

// Overrides what a rectangle asks its layout for.
class LayoutElement : public Component, public LayoutSource {
public:
    bool isIgnored = false; // the layout leaves the rectangle alone
    Vector2 Minimum() const { return minimum; }
    Vector2 Preferred() const { return preferred; }
    void SetPreferred(Vector2 size); // negative: no opinion

    LayoutSize Measure(int axis) override { return {Along(minimum, axis), Along(preferred, axis), Along(flexible, axis)}; }
    bool IsDecisive() const override { return true; }
    void Describe(Fields& fields) override;
    void Activated() override { MarkLayoutChanged(); }
    void Deactivated() override { MarkLayoutChanged(); }

private:
    void MarkLayoutChanged();
    Vector2 minimum{-1, -1}, preferred{-1, -1}, flexible{-1, -1};
};

// Makes the rectangle as large as its content wants it.
class ContentFitter : public Component, public LayoutPart {
public:
    bool fitsWidth = false, fitsHeight = true;
    void LayOut(int axis) override;
    void Describe(Fields& fields) override;
};

// Keeps the ratio of width to height.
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
