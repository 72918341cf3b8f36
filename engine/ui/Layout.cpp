#include "engine/ui/Layout.h"

#include "engine/ui/Canvas.h"

#include <algorithm>

namespace engine {

static const RegisterComponent<RowLayout> rowLayout("RowLayout");
static const RegisterComponent<GridLayout> gridLayout("GridLayout");
static const RegisterComponent<LayoutElement> layoutElement("LayoutElement");
static const RegisterComponent<ContentFitter> contentFitter("ContentFitter");
static const RegisterComponent<AspectFitter> aspectFitter("AspectFitter");

static void MarkCanvasLayoutChanged(const SceneObject& object) {
    if (Canvas* canvas = Canvas::Above(object)) canvas->MarkLayoutChanged();
}

LayoutSize MeasureRect(const UiRect& rect, int axis) {
    LayoutSize combined, overriding;
    for (Component* component : rect.object.Components()) {
        auto* source = dynamic_cast<LayoutSource*>(component);
        if (!source || !component->IsEnabled()) continue;
        const LayoutSize measured = source->Measure(axis);
        LayoutSize& target = source->OverridesOthers() ? overriding : combined;
        target.minimum = std::max(target.minimum, measured.minimum);
        target.preferred = std::max(target.preferred, measured.preferred);
        target.flexible = std::max(target.flexible, measured.flexible);
    }
    const auto choose = [](float first, float second) { return std::max(0.0f, first >= 0 ? first : second); };
    LayoutSize result{choose(overriding.minimum, combined.minimum), choose(overriding.preferred, combined.preferred),
                      choose(overriding.flexible, combined.flexible)};
    result.preferred = std::max(result.preferred, result.minimum);
    return result;
}

// ---- groups ----

void LayoutGroup::Describe(Fields& fields) {
    Component::Describe(fields);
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
        if (rect && !(element && element->isIgnored)) children.push_back(rect);
    }
    return children;
}

void LayoutGroup::PlaceChild(UiRect& child, int axis, float start, float size) {
    Vector2 anchorMin = child.AnchorMin(), anchorMax = child.AnchorMax();
    const float edge = axis == 0 ? 0.0f : 1.0f;
    if (AxisValue(anchorMin, axis) != edge || AxisValue(anchorMax, axis) != edge) {
        SetAxisValue(anchorMin, axis, edge);
        SetAxisValue(anchorMax, axis, edge);
        child.SetAnchors(anchorMin, anchorMax);
    }
    Vector2 newSize = child.Size();
    SetAxisValue(newSize, axis, size);
    if (newSize != child.Size()) child.SetSize(newSize);
    Vector2 position = child.AnchoredPosition();
    const float pivot = AxisValue(child.Pivot(), axis);
    SetAxisValue(position, axis, axis == 0 ? start + pivot * size : -start - (1 - pivot) * size);
    if (position != child.AnchoredPosition()) child.SetAnchoredPosition(position);
}

LayoutSize RowLayout::Measure(int axis) {
    const bool isMainAxis = (axis == 1) == isColumn;
    const bool setsSize = axis == 0 ? sizesWidth : sizesHeight;
    const std::vector<UiRect*> children = ArrangedChildren();
    float minimum = 0, preferred = 0;
    for (const UiRect* child : children) {
        const LayoutSize childSize = setsSize ? MeasureRect(*child, axis) : LayoutSize{AxisValue(child->Size(), axis), AxisValue(child->Size(), axis), 0};
        minimum = isMainAxis ? minimum + childSize.minimum : std::max(minimum, childSize.minimum);
        preferred = isMainAxis ? preferred + childSize.preferred : std::max(preferred, childSize.preferred);
    }
    const float paddingAndSpacing = Padding(axis) + (isMainAxis && !children.empty() ? spacing * float(children.size() - 1) : 0);
    return {minimum + paddingAndSpacing, preferred + paddingAndSpacing, -1};
}

void RowLayout::LayOut(int axis) {
    const bool isMainAxis = (axis == 1) == isColumn;
    const bool setsSize = axis == 0 ? sizesWidth : sizesHeight, fillsSpace = axis == 0 ? fillsWidth : fillsHeight;
    const float align = axis == 0 ? alignX : alignY;
    std::vector<UiRect*> children = ArrangedChildren();
    if (children.empty()) return;
    if (isReversed && isMainAxis) std::reverse(children.begin(), children.end());
    const UiRect* ownRect = UiRect::On(object);
    if (!ownRect) return;
    const float start = axis == 0 ? left : top;
    const float availableSpace = AxisValue(ownRect->Size(), axis) - Padding(axis);

    const auto measureChild = [&](const UiRect& child) {
        LayoutSize wanted = MeasureRect(child, axis);
        if (!setsSize) wanted.minimum = wanted.preferred = AxisValue(child.Size(), axis);
        if (fillsSpace) wanted.flexible = std::max(wanted.flexible, 1.0f);
        if (!setsSize && !fillsSpace) wanted.flexible = 0;
        return wanted;
    };
    if (!isMainAxis) {
        for (UiRect* child : children) {
            const LayoutSize wanted = measureChild(*child);
            const float size = wanted.flexible > 0 ? std::max(availableSpace, wanted.minimum)
                               : setsSize          ? std::clamp(availableSpace, wanted.minimum, wanted.preferred)
                                                   : wanted.preferred;
            PlaceChild(*child, axis, start + (availableSpace - size) * align, size);
        }
        return;
    }
    std::vector<LayoutSize> measured;
    float totalMinimum = 0, totalPreferred = 0, totalFlexible = 0;
    for (const UiRect* child : children) {
        measured.push_back(measureChild(*child));
        totalMinimum += measured.back().minimum;
        totalPreferred += measured.back().preferred;
        totalFlexible += measured.back().flexible;
    }
    const float spaceForChildren = availableSpace - spacing * float(children.size() - 1);
    // 0: the children get their minimum sizes, 1: their preferred sizes.
    const float growth = totalPreferred > totalMinimum ? std::clamp((spaceForChildren - totalMinimum) / (totalPreferred - totalMinimum), 0.0f, 1.0f) : 1;
    const float leftOver = std::max(0.0f, spaceForChildren - totalPreferred);
    float position = start + (totalFlexible > 0 ? 0 : (spaceForChildren - (totalMinimum + (totalPreferred - totalMinimum) * growth)) * align);
    for (size_t i = 0; i < children.size(); ++i) {
        const LayoutSize& wanted = measured[i];
        const float size = wanted.minimum + (wanted.preferred - wanted.minimum) * growth + (totalFlexible > 0 ? leftOver * wanted.flexible / totalFlexible : 0);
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

Vector2 GridLayout::GridSize(int childCount) const {
    if (rows > 0) return {float((childCount + rows - 1) / rows), float(std::min(rows, childCount))};
    int columnCount = columns;
    if (columnCount <= 0) {
        const UiRect* ownRect = UiRect::On(object);
        const float availableWidth = (ownRect ? ownRect->Width() : 0) - Padding(0) + spacing.x, columnStep = cellSize.x + spacing.x;
        constexpr float tolerance = 0.01f;
        columnCount = columnStep > 0 ? std::max(1, int((availableWidth + tolerance) / columnStep)) : 1;
    }
    return {float(std::min(columnCount, childCount)), float((childCount + columnCount - 1) / columnCount)};
}

LayoutSize GridLayout::Measure(int axis) {
    const int childCount = int(ArrangedChildren().size());
    if (childCount == 0) return {Padding(axis), Padding(axis), -1};
    const float cellCount = AxisValue(GridSize(childCount), axis);
    const float size = cellCount * (AxisValue(cellSize, axis) + AxisValue(spacing, axis)) - AxisValue(spacing, axis) + Padding(axis);
    return {axis == 0 && columns <= 0 && rows <= 0 ? cellSize.x + Padding(0) : size, size, -1};
}

void GridLayout::LayOut(int axis) {
    const std::vector<UiRect*> children = ArrangedChildren();
    const UiRect* ownRect = UiRect::On(object);
    if (children.empty() || !ownRect) return;
    const Vector2 gridSize = GridSize(int(children.size()));
    const float step = AxisValue(cellSize, axis) + AxisValue(spacing, axis);
    const float usedLength = AxisValue(gridSize, axis) * step - AxisValue(spacing, axis);
    const float unusedLength = AxisValue(ownRect->Size(), axis) - Padding(axis) - usedLength;
    const float start = (axis == 0 ? left : top) + unusedLength * (axis == 0 ? alignX : alignY);
    for (size_t i = 0; i < children.size(); ++i) {
        const int lineLength = rows > 0 ? int(gridSize.y) : int(gridSize.x);
        const bool isAlongLine = (rows > 0) == (axis == 1);
        const int cellIndex = isAlongLine ? int(i) % lineLength : int(i) / lineLength;
        PlaceChild(*children[i], axis, start + float(cellIndex) * step, AxisValue(cellSize, axis));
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
    if (!rect || !(axis == 0 ? fitsWidth : fitsHeight)) return;
    Vector2 size = rect->Size();
    SetAxisValue(size, axis, MeasureRect(*rect, axis).preferred);
    if (size != rect->Size()) rect->SetSize(size);
}

void ContentFitter::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("fitsWidth", fitsWidth)("fitsHeight", fitsHeight);
}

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
    if (!rect || ratio <= 0) return;
    Vector2 size = rect->Size();
    if (mode == Mode::WidthFollows) {
        size.x = size.y * ratio;
    } else if (mode == Mode::HeightFollows) {
        size.y = size.x / ratio;
    } else if (const UiRect* parent = axis == 1 ? rect->Parent() : nullptr) {
        const Vector2 parentSize = parent->Size();
        const bool usesFullHeight = (parentSize.x > parentSize.y * ratio) == (mode == Mode::FitInParent);
        size = usesFullHeight ? Vector2{parentSize.y * ratio, parentSize.y} : Vector2{parentSize.x, parentSize.x / ratio};
    }
    if (size != rect->Size()) rect->SetSize(size);
}

void AspectFitter::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("mode", mode)("ratio", ratio);
}

} // namespace engine
