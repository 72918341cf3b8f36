/*
 * Calculates the sizes and positions of rectangles, one axis per call. Changes are reported to the
 * canvas, and the LayOut methods then do the work, widths before heights. RowLayout asks
 * MeasureRect what its children need, which reaches into nested layouts because groups are
 * measurable themselves; GridLayout gives its children a fixed cell size instead. Both position
 * children through PlaceChild. ContentFitter and AspectFitter resize their own rectangle, the
 * first from its measured content, the second from a ratio.
 */
#include "engine/ui/Layout.h"

#include "engine/ui/Canvas.h"

#include <algorithm>

namespace engine {

static const RegisterComponent<RowLayout> rowLayout("RowLayout");
static const RegisterComponent<GridLayout> gridLayout("GridLayout");
static const RegisterComponent<LayoutElement> layoutElement("LayoutElement");
static const RegisterComponent<ContentFitter> contentFitter("ContentFitter");
static const RegisterComponent<AspectFitter> aspectFitter("AspectFitter");

// An object without a canvas has no layout to update, so nothing happens then.
static void MarkCanvasLayoutChanged(const SceneObject& object) {
    if (Canvas* canvas = Canvas::FindFor(object)) canvas->MarkLayoutChanged();
}

LayoutSize MeasureRect(const UiRect& rect, int axis) {
    // Both start with the unset value -1. Sizes from components that replace others are collected
    // separately, so the order of the components on the object doesn't matter. Within each group
    // the largest value wins.
    LayoutSize combined, replacement;
    for (Component* component : rect.object.Components()) {
        auto* measurable = dynamic_cast<Measurable*>(component);
        if (!measurable || !component->IsEnabled()) continue;
        const LayoutSize measured = measurable->Measure(axis);
        LayoutSize& target = measurable->ReplacesOtherSizes() ? replacement : combined;
        target.minimum = std::max(target.minimum, measured.minimum);
        target.preferred = std::max(target.preferred, measured.preferred);
        target.flexible = std::max(target.flexible, measured.flexible);
    }
    const auto choose = [](float replacementValue, float combinedValue) {
        // Each value is replaced on its own. A LayoutElement that sets just a preferred width
        // leaves the minimum to the other components, and a 0 counts as set.
        const bool isReplaced = replacementValue >= 0;
        return std::max(0.0f, isReplaced ? replacementValue : combinedValue);
    };
    LayoutSize finalSize;
    finalSize.minimum = choose(replacement.minimum, combined.minimum);
    // A minimum of 80 raises a preferred size of 50 to 80. RowLayout depends on this order when it
    // clamps between the two and when it distributes the difference.
    finalSize.preferred = std::max(finalSize.minimum, choose(replacement.preferred, combined.preferred));
    finalSize.flexible = choose(replacement.flexible, combined.flexible);
    return finalSize;
}

// ---- groups ----

void LayoutGroup::Describe(Fields& fields) {
    Component::Describe(fields);
    // A shorthand for setting the four fields below at once, in the order left, top, right,
    // bottom. Reading gives an empty list, which the setter ignores like any list that doesn't
    // have four values.
    fields.Property(
        "padding", [] { return std::vector<float>(); },
        [this](const std::vector<float>& padding) {
            if (padding.size() != 4) return;
            left = padding[0];
            top = padding[1];
            right = padding[2];
            bottom = padding[3];
        });
    fields("left", left)("top", top)("right", right)("bottom", bottom);
}

void LayoutGroup::MarkLayoutChanged() { MarkCanvasLayoutChanged(object); }

std::vector<UiRect*> LayoutGroup::ArrangedChildren() const {
    std::vector<UiRect*> children;
    for (const SceneObject* child : object.Children()) {
        if (!child->IsActiveSelf()) continue;
        UiRect* rect = UiRect::On(*child);
        const LayoutElement* element = child->Get<LayoutElement>();
        // Children without a UiRect are skipped as well, so the result can be shorter than the
        // list of child objects.
        if (rect && !(element && element->isIgnored)) children.push_back(rect);
    }
    return children;
}

void LayoutGroup::PlaceChild(UiRect& child, int axis, float distanceFromEdge, float size) {
    // Attach the child to the left or upper edge of the parent.
    const float edge = axis == 0 ? 0.0f : 1.0f;
    Vector2 anchorMin = child.AnchorMin(), anchorMax = child.AnchorMax();
    // Setters are called just for real changes, here and below. A nested layout marks the canvas
    // layout as changed when its size changes, so needless calls could cause further updates.
    if (AxisValue(anchorMin, axis) != edge || AxisValue(anchorMax, axis) != edge) {
        SetAxisValue(anchorMin, axis, edge);
        SetAxisValue(anchorMax, axis, edge);
        child.SetAnchors(anchorMin, anchorMax);
    }

    Vector2 newSize = child.Size();
    SetAxisValue(newSize, axis, size);
    if (newSize != child.Size()) child.SetSize(newSize);

    const float pivot = AxisValue(child.Pivot(), axis);
    // The position is that of the pivot, not of the edge. With a distance of 10, a size of 100 and
    // a pivot of 0.5, it is 60 horizontally and -60 vertically. With a vertical pivot of 1, which
    // is the upper edge, it is -10.
    const float pivotPosition = axis == 0 ? distanceFromEdge + pivot * size : -distanceFromEdge - (1 - pivot) * size; // y increases upwards
    Vector2 newPosition = child.AnchoredPosition();
    SetAxisValue(newPosition, axis, pivotPosition);
    if (newPosition != child.AnchoredPosition()) child.SetAnchoredPosition(newPosition);
}

// ---- rows and columns ----

// Returns the sizes that a child asks for, adapted to the settings of this layout.
LayoutSize RowLayout::MeasureChild(const UiRect& child, int axis) const {
    const bool fillsSpace = axis == 0 ? fillsWidth : fillsHeight;
    const float currentSize = AxisValue(child.Size(), axis);
    // Equal minimum and preferred sizes and no flexibility mean that the child keeps its current
    // size.
    if (!SetsSize(axis) && !fillsSpace) return {.minimum = currentSize, .preferred = currentSize, .flexible = 0};
    LayoutSize childSize = MeasureRect(child, axis);
    // The child fills space but isn't sized by its content, so its current size is the lower limit
    // from which it grows.
    if (!SetsSize(axis)) childSize.minimum = childSize.preferred = currentSize;
    // A weight of at least 1 gives inflexible children a share too, while a larger weight keeps
    // its effect.
    if (fillsSpace) childSize.flexible = std::max(childSize.flexible, 1.0f);
    return childSize;
}

LayoutSize RowLayout::Measure(int axis) {
    const std::vector<UiRect*> children = ArrangedChildren();
    float minimum = 0, preferred = 0;
    for (const UiRect* child : children) {
        const LayoutSize childSize = MeasureChild(*child, axis);
        // Sizes add up along the main axis, and the largest child decides across it. Preferred
        // widths of 50 and 70 with a spacing of 10 and a total padding of 10 make a row 140 wide,
        // but a column 80 wide.
        minimum = IsMainAxis(axis) ? minimum + childSize.minimum : std::max(minimum, childSize.minimum);
        preferred = IsMainAxis(axis) ? preferred + childSize.preferred : std::max(preferred, childSize.preferred);
    }
    // Without the check for an empty list, the unsigned size() - 1 would wrap around to a huge
    // number.
    const float totalSpacing = IsMainAxis(axis) && !children.empty() ? spacing * float(children.size() - 1) : 0;
    const float paddingAndSpacing = TotalPadding(axis) + totalSpacing;
    return {.minimum = minimum + paddingAndSpacing, .preferred = preferred + paddingAndSpacing};
}

void RowLayout::LayOut(int axis) {
    std::vector<UiRect*> children = ArrangedChildren();
    const UiRect* ownRect = UiRect::On(object);
    if (children.empty() || !ownRect) return;
    const float availableLength = AxisValue(ownRect->Size(), axis) - TotalPadding(axis);
    if (IsMainAxis(axis)) {
        // The order matters just along the main axis; across it, children are placed independently
        // of each other.
        if (isReversed) std::reverse(children.begin(), children.end());
        PlaceAlongMainAxis(children, axis, availableLength);
    } else {
        PlaceAcrossMainAxis(children, axis, availableLength);
    }
}

void RowLayout::PlaceAcrossMainAxis(const std::vector<UiRect*>& children, int axis, float availableLength) const {
    for (UiRect* child : children) {
        const LayoutSize childSize = MeasureChild(*child, axis);
        float size = childSize.preferred;
        // A flexible child takes the whole length, whatever its preferred size, but doesn't go
        // below its minimum. A child with a minimum of 20 and a preferred size of 80 that isn't
        // flexible gets 50 if 50 is available, and 80 if 200 is.
        if (childSize.flexible > 0) size = std::max(availableLength, childSize.minimum);
        else if (SetsSize(axis)) size = std::clamp(availableLength, childSize.minimum, childSize.preferred);
        PlaceChild(*child, axis, StartPadding(axis) + (availableLength - size) * Alignment(axis), size);
    }
}

static LayoutSize TotalOf(const std::vector<LayoutSize>& sizes) {
    // The zeros are needed because the defaults of -1 would distort the sums.
    LayoutSize total{.minimum = 0, .preferred = 0, .flexible = 0};
    for (const LayoutSize& size : sizes) {
        total.minimum += size.minimum;
        total.preferred += size.preferred;
        total.flexible += size.flexible;
    }
    return total;
}

void RowLayout::PlaceAlongMainAxis(const std::vector<UiRect*>& children, int axis, float availableLength) const {
    std::vector<LayoutSize> childSizes;
    for (const UiRect* child : children) childSizes.push_back(MeasureChild(*child, axis));
    const LayoutSize total = TotalOf(childSizes);
    const float lengthForChildren = availableLength - spacing * float(children.size() - 1);
    // If there isn't enough space for the preferred sizes, all children shrink towards their minimum sizes. A growth of 0 means the minimum sizes, 1 the
    // preferred sizes.
    const float preferredGrowth = total.preferred - total.minimum;
    // Two children with a minimum of 20 and preferred sizes of 60 and 100 share a length of 100:
    // growth is (100 - 40) / 120 = 0.5, and the sizes are 40 and 60. If there is nothing to grow,
    // the check avoids a division by zero.
    const float growth = preferredGrowth > 0 ? std::clamp((lengthForChildren - total.minimum) / preferredGrowth, 0.0f, 1.0f) : 1;
    const float unusedLength = std::max(0.0f, lengthForChildren - total.preferred);

    float position = StartPadding(axis);
    const bool hasFlexibleChildren = total.flexible > 0;
    const float usedLength = total.minimum + preferredGrowth * growth;
    // Flexible children use up the unused space themselves, so alignment applies without them. The
    // difference is negative if even the minimum sizes don't fit, and the children then extend
    // beyond the start as well, depending on the alignment.
    if (!hasFlexibleChildren) position += (lengthForChildren - usedLength) * Alignment(axis);
    for (size_t i = 0; i < children.size(); ++i) {
        const LayoutSize& childSize = childSizes[i];
        float size = childSize.minimum + (childSize.preferred - childSize.minimum) * growth;
        // An unused length of 90 with weights of 1 and 2 adds 30 and 60. Space is left over just
        // when growth is 1, so children don't shrink and stretch at the same time.
        if (hasFlexibleChildren) size += unusedLength * childSize.flexible / total.flexible;
        PlaceChild(*children[i], axis, position, size);
        position += size + spacing;
    }
}

void RowLayout::Describe(Fields& fields) {
    LayoutGroup::Describe(fields);
    fields("isColumn", isColumn)("isReversed", isReversed)("spacing", spacing)("alignX", alignX)("alignY", alignY);
    fields("sizesWidth", sizesWidth)("sizesHeight", sizesHeight)("fillsWidth", fillsWidth)("fillsHeight", fillsHeight);
}

// ---- grid ----

void GridLayout::SetCellSize(Vector2 size) {
    cellSize = size;
    MarkLayoutChanged();
}

int GridLayout::ColumnsThatFit() const {
    constexpr float tolerance = 0.01f;
    const UiRect* ownRect = UiRect::On(object);
    const float availableWidth = (ownRect ? ownRect->Width() : 0) - TotalPadding(0);
    const float columnStep = cellSize.x + spacing.x;
    // Prevents a division by zero. The result is at least 1 in either case, because
    // CountColumnsAndRows divides by it.
    if (columnStep <= 0) return 1;
    // A width of 320 holds three cells of 100 with a spacing of 10: 330 / 110 = 3. The tolerance
    // keeps a rounding error from turning this into 2.
    return std::max(1, int((availableWidth + spacing.x + tolerance) / columnStep)); // there is no spacing after the last column
}

Vector2 GridLayout::CountColumnsAndRows(int childCount) const {
    // The division rounds up: 7 children with 2 rows need (7 + 1) / 2 = 4 columns. The smaller
    // value for the other direction leaves out empty lines, so that alignment uses the space that
    // is really occupied.
    if (rows > 0) return {float((childCount + rows - 1) / rows), float(std::min(rows, childCount))};
    const int columnCount = columns > 0 ? columns : ColumnsThatFit();
    return {float(std::min(columnCount, childCount)), float((childCount + columnCount - 1) / columnCount)};
}

LayoutSize GridLayout::Measure(int axis) {
    const int childCount = int(ArrangedChildren().size());
    // Zero cells would otherwise give a size that is too small by one spacing.
    if (childCount == 0) return {.minimum = TotalPadding(axis), .preferred = TotalPadding(axis)};
    const float cellCount = AxisValue(CountColumnsAndRows(childCount), axis);
    const float step = AxisValue(cellSize, axis) + AxisValue(spacing, axis);
    const float size = cellCount * step - AxisValue(spacing, axis) + TotalPadding(axis);
    const bool adaptsToWidth = columns <= 0 && rows <= 0;
    // If the number of columns adapts to the width, the grid can shrink to a single column. Its
    // height then follows from the current width.
    const float minimum = axis == 0 && adaptsToWidth ? cellSize.x + TotalPadding(0) : size;
    return {.minimum = minimum, .preferred = size};
}

void GridLayout::LayOut(int axis) {
    const std::vector<UiRect*> children = ArrangedChildren();
    const UiRect* ownRect = UiRect::On(object);
    if (children.empty() || !ownRect) return;
    const Vector2 columnsAndRows = CountColumnsAndRows(int(children.size()));
    const float step = AxisValue(cellSize, axis) + AxisValue(spacing, axis);
    const float usedLength = AxisValue(columnsAndRows, axis) * step - AxisValue(spacing, axis);
    const float unusedLength = AxisValue(ownRect->Size(), axis) - TotalPadding(axis) - usedLength;
    // A grid of 320 in a space of 400 starts 40 after the padding with an alignment of 0.5. If the
    // grid is too large, the offset is negative.
    const float start = StartPadding(axis) + unusedLength * (axis == 0 ? alignX : alignY);

    // The children fill one line after the other. A line is a column if `rows` is set, and a row otherwise.
    const bool areLinesColumns = rows > 0;
    const int childrenPerLine = areLinesColumns ? int(columnsAndRows.y) : int(columnsAndRows.x);
    const bool isAlongLine = areLinesColumns == (axis == 1);
    for (int i = 0; i < int(children.size()); ++i) {
        // The remainder is the place within a line, the quotient the number of the line. With 3
        // per row, child 4 is in column 1 and row 1. With `rows` set to 2, it is in row 0 and
        // column 2.
        const int cellIndex = isAlongLine ? i % childrenPerLine : i / childrenPerLine;
        PlaceChild(*children[size_t(i)], axis, start + float(cellIndex) * step, AxisValue(cellSize, axis));
    }
}

void GridLayout::Describe(Fields& fields) {
    LayoutGroup::Describe(fields);
    fields("cellSize", cellSize)("spacing", spacing)("columns", columns)("rows", rows)("alignX", alignX)("alignY", alignY);
}

// ---- single rectangles ----

void LayoutElement::MarkLayoutChanged() { MarkCanvasLayoutChanged(object); }

void LayoutElement::SetPreferred(Vector2 size) {
    preferred = size;
    MarkLayoutChanged();
}

void LayoutElement::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("isIgnored", isIgnored)("minimum", minimum)("preferred", preferred)("flexible", flexible);
}

void ContentFitter::LayOut(int axis) {
    UiRect* rect = UiRect::On(object);
    const bool fitsAxis = axis == 0 ? fitsWidth : fitsHeight;
    if (!rect || !fitsAxis) return;
    Vector2 size = rect->Size();
    // The measured components are on the fitter's own object, for example a Label or a RowLayout.
    // The other axis keeps its size.
    SetAxisValue(size, axis, MeasureRect(*rect, axis).preferred);
    if (size != rect->Size()) rect->SetSize(size);
}

void ContentFitter::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("fitsWidth", fitsWidth)("fitsHeight", fitsHeight);
}

// The numbers must match the order of the Mode constants.
std::span<const EnumName> NamesOf(AspectFitter::Mode) {
    static constexpr EnumName names[] = {{0, "widthFollows"}, {1, "heightFollows"}, {2, "fitInParent"}, {3, "coverParent"}};
    return names;
}

void AspectFitter::Activated() { MarkCanvasLayoutChanged(object); }

void AspectFitter::SetRatio(float newRatio) {
    ratio = newRatio;
    MarkCanvasLayoutChanged(object);
}

void AspectFitter::LayOut(int axis) {
    UiRect* rect = UiRect::On(object);
    // A ratio of 0 would cause a division by zero below.
    if (!rect || ratio <= 0) return;
    Vector2 size = rect->Size();
    if (mode == Mode::WidthFollows) {
        size.x = size.y * ratio;
    } else if (mode == Mode::HeightFollows) {
        size.y = size.x / ratio;
    } else {
        const UiRect* parent = rect->Parent();
        const bool isParentLaidOut = axis == 1; // when the heights are set, the widths are already known
        // Both lengths of the parent are needed, so these modes wait for the vertical pass and
        // then set width and height together.
        if (!parent || !isParentLaidOut) return;
        const Vector2 parentSize = parent->Size();
        const bool isParentWider = parentSize.x > parentSize.y * ratio;
        // For a parent of 400 by 100 and a ratio of 2, the parent is wider than the ratio demands.
        // FitInParent uses the full height and gives 200 by 100; CoverParent uses the full width
        // and gives 400 by 200.
        const bool usesFullHeight = isParentWider == (mode == Mode::FitInParent);
        size = usesFullHeight ? Vector2{parentSize.y * ratio, parentSize.y} : Vector2{parentSize.x, parentSize.x / ratio};
    }
    if (size != rect->Size()) rect->SetSize(size);
}

void AspectFitter::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("mode", mode)("ratio", ratio);
}

} // namespace engine
