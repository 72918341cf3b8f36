#include "engine/ui/Layout.h"

#include "engine/ui/Canvas.h"

#include <algorithm>

namespace engine {

static const RegisterComponent<RowLayout> rowLayout("RowLayout");
static const RegisterComponent<GridLayout> gridLayout("GridLayout");
static const RegisterComponent<LayoutElement> layoutElement("LayoutElement");
static const RegisterComponent<ContentFitter> contentFitter("ContentFitter");
static const RegisterComponent<AspectFitter> aspectFitter("AspectFitter");

static void MarkLayoutOf(const SceneObject& object) {
    if (Canvas* canvas = Canvas::Above(object)) canvas->MarkLayoutChanged();
}

LayoutSize MeasureRect(const UiRect& rect, int axis) {
    LayoutSize size, decided;
    for (Component* component : rect.object.Components()) {
        auto* source = dynamic_cast<LayoutSource*>(component);
        if (!source || !component->IsEnabled()) continue;
        const LayoutSize opinion = source->Measure(axis);
        LayoutSize& target = source->IsDecisive() ? decided : size;
        target.minimum = std::max(target.minimum, opinion.minimum);
        target.preferred = std::max(target.preferred, opinion.preferred);
        target.flexible = std::max(target.flexible, opinion.flexible);
    }
    const auto choose = [](float first, float second) { return std::max(0.0f, first >= 0 ? first : second); };
    LayoutSize result{choose(decided.minimum, size.minimum), choose(decided.preferred, size.preferred), choose(decided.flexible, size.flexible)};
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

void LayoutGroup::MarkLayoutChanged() { MarkLayoutOf(object); }

std::vector<UiRect*> LayoutGroup::Members() const {
    std::vector<UiRect*> members;
    for (const SceneObject* child : object.Children()) {
        if (!child->IsActiveSelf()) continue;
        UiRect* rect = UiRect::On(*child);
        const LayoutElement* element = child->Get<LayoutElement>();
        if (rect && !(element && element->isIgnored)) members.push_back(rect);
    }
    return members;
}

void LayoutGroup::Place(UiRect& member, int axis, float start, float size) {
    Vector2 minimum = member.AnchorMin(), maximum = member.AnchorMax();
    const float edge = axis == 0 ? 0.0f : 1.0f;
    if (Along(minimum, axis) != edge || Along(maximum, axis) != edge) {
        SetAlong(minimum, axis, edge);
        SetAlong(maximum, axis, edge);
        member.SetAnchors(minimum, maximum);
    }
    Vector2 newSize = member.Size();
    SetAlong(newSize, axis, size);
    if (newSize != member.Size()) member.SetSize(newSize);
    Vector2 position = member.AnchoredPosition();
    const float pivot = Along(member.Pivot(), axis);
    SetAlong(position, axis, axis == 0 ? start + pivot * size : -start - (1 - pivot) * size);
    if (position != member.AnchoredPosition()) member.SetAnchoredPosition(position);
}

LayoutSize RowLayout::Measure(int axis) {
    const bool isAlong = (axis == 1) == isColumn;
    const bool sizes = axis == 0 ? sizesWidth : sizesHeight;
    const std::vector<UiRect*> members = Members();
    float minimum = 0, preferred = 0;
    for (const UiRect* member : members) {
        const LayoutSize wish = sizes ? MeasureRect(*member, axis) : LayoutSize{Along(member->Size(), axis), Along(member->Size(), axis), 0};
        minimum = isAlong ? minimum + wish.minimum : std::max(minimum, wish.minimum);
        preferred = isAlong ? preferred + wish.preferred : std::max(preferred, wish.preferred);
    }
    const float around = Padding(axis) + (isAlong && !members.empty() ? spacing * float(members.size() - 1) : 0);
    return {minimum + around, preferred + around, -1};
}

void RowLayout::LayOut(int axis) {
    const bool isAlong = (axis == 1) == isColumn;
    const bool sizes = axis == 0 ? sizesWidth : sizesHeight, fills = axis == 0 ? fillsWidth : fillsHeight;
    const float align = axis == 0 ? alignX : alignY;
    std::vector<UiRect*> members = Members();
    if (members.empty()) return;
    if (isReversed && isAlong) std::reverse(members.begin(), members.end());
    const UiRect* own = UiRect::On(object);
    if (!own) return;
    const float start = axis == 0 ? left : top;
    const float room = Along(own->Size(), axis) - Padding(axis);

    const auto wishOf = [&](const UiRect& member) {
        LayoutSize wish = MeasureRect(member, axis);
        if (!sizes) wish.minimum = wish.preferred = Along(member.Size(), axis);
        if (fills) wish.flexible = std::max(wish.flexible, 1.0f);
        if (!sizes && !fills) wish.flexible = 0;
        return wish;
    };
    if (!isAlong) {
        for (UiRect* member : members) {
            const LayoutSize wish = wishOf(*member);
            const float size = wish.flexible > 0 ? std::max(room, wish.minimum) : sizes ? std::clamp(room, wish.minimum, wish.preferred) : wish.preferred;
            Place(*member, axis, start + (room - size) * align, size);
        }
        return;
    }
    std::vector<LayoutSize> wishes;
    float minimum = 0, preferred = 0, flexible = 0;
    for (const UiRect* member : members) {
        wishes.push_back(wishOf(*member));
        minimum += wishes.back().minimum;
        preferred += wishes.back().preferred;
        flexible += wishes.back().flexible;
    }
    const float free = room - spacing * float(members.size() - 1);
    const float shrink = preferred > minimum ? std::clamp((free - minimum) / (preferred - minimum), 0.0f, 1.0f) : 1;
    const float extra = std::max(0.0f, free - preferred);
    float place = start + (flexible > 0 ? 0 : (free - (minimum + (preferred - minimum) * shrink)) * align);
    for (size_t i = 0; i < members.size(); ++i) {
        const LayoutSize& wish = wishes[i];
        const float size = wish.minimum + (wish.preferred - wish.minimum) * shrink + (flexible > 0 ? extra * wish.flexible / flexible : 0);
        Place(*members[i], axis, place, size);
        place += size + spacing;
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

Vector2 GridLayout::Shape(int count) const {
    if (rows > 0) return {float((count + rows - 1) / rows), float(std::min(rows, count))};
    int across = columns;
    if (across <= 0) {
        const UiRect* own = UiRect::On(object);
        const float room = (own ? own->Width() : 0) - Padding(0) + spacing.x, step = cellSize.x + spacing.x;
        constexpr float tolerance = 0.01f;
        across = step > 0 ? std::max(1, int((room + tolerance) / step)) : 1;
    }
    return {float(std::min(across, count)), float((count + across - 1) / across)};
}

LayoutSize GridLayout::Measure(int axis) {
    const int count = int(Members().size());
    if (count == 0) return {Padding(axis), Padding(axis), -1};
    const float cells = Along(Shape(count), axis);
    const float size = cells * (Along(cellSize, axis) + Along(spacing, axis)) - Along(spacing, axis) + Padding(axis);
    return {axis == 0 && columns <= 0 && rows <= 0 ? cellSize.x + Padding(0) : size, size, -1};
}

void GridLayout::LayOut(int axis) {
    const std::vector<UiRect*> members = Members();
    const UiRect* own = UiRect::On(object);
    if (members.empty() || !own) return;
    const Vector2 shape = Shape(int(members.size()));
    const float step = Along(cellSize, axis) + Along(spacing, axis);
    const float used = Along(shape, axis) * step - Along(spacing, axis);
    const float slack = Along(own->Size(), axis) - Padding(axis) - used;
    const float start = (axis == 0 ? left : top) + slack * (axis == 0 ? alignX : alignY);
    for (size_t i = 0; i < members.size(); ++i) {
        const int line = rows > 0 ? int(shape.y) : int(shape.x);
        const bool isAlongLine = (rows > 0) == (axis == 1);
        const int cell = isAlongLine ? int(i) % line : int(i) / line;
        Place(*members[i], axis, start + float(cell) * step, Along(cellSize, axis));
    }
}

void GridLayout::Describe(Fields& fields) {
    LayoutGroup::Describe(fields);
    fields("cellSize", cellSize)("spacing", spacing)("columns", columns)("rows", rows)("alignX", alignX)("alignY", alignY);
}

// ---- single rectangles ----

void LayoutElement::MarkLayoutChanged() { MarkLayoutOf(object); }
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
    SetAlong(size, axis, MeasureRect(*rect, axis).preferred);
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

void AspectFitter::Activated() { MarkLayoutOf(object); }
void AspectFitter::SetRatio(float newRatio) {
    ratio = newRatio;
    MarkLayoutOf(object);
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
        const Vector2 room = parent->Size();
        const bool takesHeight = (room.x > room.y * ratio) == (mode == Mode::FitInParent);
        size = takesHeight ? Vector2{room.y * ratio, room.y} : Vector2{room.x, room.x / ratio};
    }
    if (size != rect->Size()) rect->SetSize(size);
}

void AspectFitter::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("mode", mode)("ratio", ratio);
}

} // namespace engine
