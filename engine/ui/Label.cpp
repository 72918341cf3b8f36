#include "engine/ui/Label.h"

#include <algorithm>
#include <cmath>

namespace engine {

static const RegisterComponent<Label> label("Label");

std::span<const EnumName> NamesOf(Label::Fit) {
    static constexpr EnumName names[] = {{0, "overflow"}, {1, "shrink"}, {2, "ellipsis"}};
    return names;
}
std::span<const EnumName> NamesOf(Label::Vertical) {
    static constexpr EnumName names[] = {{0, "top"}, {1, "middle"}, {2, "bottom"}};
    return names;
}

void Label::Describe(Fields& fields) {
    Graphic::Describe(fields);
    fields.Property(
        "text", [this] { return text; }, [this](const std::string& value) { SetText(value); });
    fields("font", font)("size", size)("align", align)("verticalAlign", verticalAlign)("hasMarkup", hasMarkup)("isWrapped", isWrapped);
    fields("isUpperCase", isUpperCase)("fit", fit)("minimumSize", minimumSize)("lineHeight", lineHeight)("letterSpacing", letterSpacing);
    fields("outline", outline)("outlineColour", outlineColour)("shadow", shadow)("shadowOffset", shadowOffset);
    fields.Operation("SetText", &Label::SetText, this);
}

void Label::TextChanged() {
    layout.reset();
    preferredSize.reset();
    MarkChanged();
    MarkLayoutChanged();
}

void Label::SetText(const std::string& newText) {
    if (text == newText) return;
    text = newText;
    TextChanged();
}

void Label::SetMarkup(bool on) {
    hasMarkup = on;
    TextChanged();
}

void Label::RectSizeChanged() {
    layout.reset();
    MarkChanged();
    if (isWrapped) MarkLayoutChanged();
}

TextLayout::Style Label::Style() const {
    TextLayout::Style style;
    style.font = font ? font.value.get() : &Font::Default();
    style.size = size;
    style.align = align;
    style.lineHeight = lineHeight;
    style.letterSpacing = letterSpacing;
    style.hasMarkup = hasMarkup;
    style.isUpperCase = isUpperCase;
    style.isWrapped = isWrapped;
    return style;
}

const TextLayout& Label::ShownLayout() const {
    if (layout) return *layout;
    const Vector2 box = GetUiRect().Size();
    TextLayout::Style style = Style();
    style.endsWithDots = fit == Fit::Ellipsis;
    layout = TextLayout::Make(text, style, box.x, fit == Fit::Overflow ? TextLayout::unlimited : box.y);
    if (fit != Fit::Shrink) return *layout;
    const auto isTooLarge = [&] {
        constexpr float tolerance = 0.5f;
        return layout->size.x > box.x + tolerance || layout->size.y > box.y + tolerance;
    };
    if (isTooLarge()) {
        float fits = std::min(minimumSize, size), tooLarge = size;
        while (tooLarge - fits > 0.5f) {
            style.size = (fits + tooLarge) / 2;
            layout = TextLayout::Make(text, style, box.x, box.y);
            (isTooLarge() ? tooLarge : fits) = style.size;
        }
        style.size = fits;
        layout = TextLayout::Make(text, style, box.x);
    }
    return *layout;
}

Vector2 Label::PreferredSize() const {
    if (!preferredSize) preferredSize = TextLayout::Make(text, Style()).size;
    return *preferredSize;
}

float Label::PreferredHeight(float width) const { return isWrapped ? TextLayout::Make(text, Style(), width).size.y : PreferredSize().y; }

LayoutSize Label::Measure(int axis) { return {0, axis == 0 ? std::ceil(PreferredSize().x) : std::ceil(PreferredHeight(GetUiRect().Width())), -1}; }

Vector2 Label::TextOrigin() const {
    const Rect box = GetUiRect().LocalRect();
    const float slack = box.height - ShownLayout().size.y;
    return {box.x, box.y + box.height - slack * float(verticalAlign) / 2};
}

void Label::ShowSelection(int from, int to, const Colour& ground) {
    if (from == selectionStart && to == selectionEnd && ground == selectionColour) return;
    selectionStart = from;
    selectionEnd = to;
    selectionColour = ground;
    MarkChanged();
}

void Label::Paint(UiPainter& painter) {
    if (text.empty()) return;
    const TextLayout& shown = ShownLayout();
    const Vector2 origin = TextOrigin();

    const float scale = painter.PixelsPerUnit();
    const bool isGrowing = lastScale != 0 && std::abs(scale - lastScale) > 1e-4f * scale;
    lastScale = scale;
    if (isGrowing) painter.wantsAnotherPass = true; // sharp again as soon as it rests

    UiMesh marks;
    for (const TextLayout::Mark& mark : shown.marks)
        marks.AddQuad({origin.x + mark.area.x, origin.y + mark.area.y, mark.area.width, mark.area.height}, {}, {},
                      ShownColour(mark.colour.WithAlpha(mark.colour.a * colour.a)));
    for (const Rect& area : shown.AreasOf(selectionStart, selectionEnd))
        marks.AddQuad({origin.x + area.x, origin.y + area.y, area.width, area.height}, {}, {}, ShownColour(selectionColour));
    painter.Add(marks);

    const auto paint = [&](Vector2 offset, float thickness, const Colour* forced) {
        for (const TextLayout::Glyph& glyph : shown.glyphs) {
            Colour shade = forced ? *forced : glyph.hasOwnColour ? glyph.colour : colour;
            if (forced || glyph.hasOwnColour) shade.a *= colour.a;
            if (forced && glyph.hasOwnColour) shade.a *= glyph.colour.a;
            if (!forced && glyph.glyph.isColoured) shade = Colour::White().WithAlpha(shade.a);
            painter.AddGlyph(glyph.glyph, origin + offset + Vector2{glyph.x, glyph.y} + glyph.offset, glyph.size, ShownColour(shade), thickness, isGrowing);
        }
    };
    if (shadow) paint(shadowOffset, outline, &*shadow);
    if (outline > 0) paint({}, outline, &outlineColour);
    paint({}, 0, nullptr);
}

} // namespace engine
