/*
 * Lays out and paints a text inside a rectangle. Two results are calculated on demand and kept:
 * the layout for the current box, and the preferred size, which ignores the box. A change to the
 * text or the markup setting drops both, a new rectangle size drops just the layout, and the next
 * ShownLayout or PreferredSize call fills the gap. Measure works from the full font size, before
 * shrinking.
 */
#include "engine/ui/Label.h"

#include <algorithm>
#include <cmath>

namespace engine {

static const RegisterComponent<Label> label("Label");

// The numbers are the values of the Fit constants, so a change to the enum has to be repeated
// here.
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
    // Writing goes through SetText because the layout and size calculated from the old text must
    // be dropped.
    fields.Property(
        "text", [this] { return text; }, [this](const std::string& value) { SetText(value); });
    fields("font", font)("size", size)("align", align)("verticalAlign", verticalAlign)("hasMarkup", hasMarkup)("isWrapped", isWrapped);
    fields("isUpperCase", isUpperCase)("fit", fit)("minimumSize", minimumSize)("lineHeight", lineHeight)("letterSpacing", letterSpacing);
    fields("outline", outline)("outlineColour", outlineColour)("shadow", shadow)("shadowOffset", shadowOffset);
    fields.Operation("SetText", &Label::SetText, this);
}

void Label::HandleTextChange() {
    layout.reset();
    preferredSize.reset();
    MarkChanged();
    MarkLayoutChanged();
}

void Label::SetText(const std::string& newText) {
    if (text == newText) return;
    text = newText;
    HandleTextChange();
}

void Label::SetMarkupEnabled(bool isOn) {
    hasMarkup = isOn;
    HandleTextChange();
}

void Label::RectSizeChanged() {
    layout.reset();
    MarkChanged();
    // Wrapped text needs a different height at a different width. Unwrapped text asks for the same
    // size in any box, which is also why preferredSize is kept.
    if (isWrapped) MarkLayoutChanged();
}

TextLayout::Style Label::LayoutStyle() const {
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

// ---- layout ----

const TextLayout& Label::ShownLayout() const {
    // The returned reference is valid until a text, markup or size change resets the layout.
    if (!layout) layout = CreateLayout();
    return *layout;
}

static bool FitsInto(Vector2 boxSize, const TextLayout& layout) {
    constexpr float tolerance = 0.5f;
    return layout.size.x <= boxSize.x + tolerance && layout.size.y <= boxSize.y + tolerance;
}

TextLayout Label::CreateLayout() const {
    const Vector2 boxSize = GetUiRect().Size();
    TextLayout::Style style = LayoutStyle();
    style.endsWithDots = fit == Fit::Ellipsis;
    const float maxHeight = fit == Fit::Overflow ? TextLayout::unlimited : boxSize.y;
    TextLayout newLayout = TextLayout::Make(text, style, boxSize.x, maxHeight);
    if (fit == Fit::Shrink && !FitsInto(boxSize, newLayout)) {
        style.size = FindFittingSize(style, boxSize);
        newLayout = TextLayout::Make(text, style, boxSize.x);
    }
    return newLayout;
}

// Searches for the largest font size at which the text fits into the box. Returns the minimum size if the text doesn't fit at any size.
float Label::FindFittingSize(TextLayout::Style style, Vector2 boxSize) const {
    constexpr float precision = 0.5f;
    // The upper bound is known to be too large, as CreateLayout has just tried it. The lower bound
    // isn't tested. Taking the smaller value keeps a size of 10 with a minimum of 12 at 10 instead
    // of enlarging it.
    float fittingSize = std::min(minimumSize, size), tooLargeSize = size;
    while (tooLargeSize - fittingSize > precision) {
        // The range is halved with a complete text layout per step. From 12 to 32 it takes six
        // steps until the remaining 0.3125 is within the precision.
        style.size = (fittingSize + tooLargeSize) / 2;
        const bool fits = FitsInto(boxSize, TextLayout::Make(text, style, boxSize.x, boxSize.y));
        if (fits) fittingSize = style.size;
        else tooLargeSize = style.size;
    }
    return fittingSize;
}

Vector2 Label::PreferredSize() const {
    if (!preferredSize) preferredSize = TextLayout::Make(text, LayoutStyle()).size;
    return *preferredSize;
}

float Label::PreferredHeight(float width) const { return isWrapped ? TextLayout::Make(text, LayoutStyle(), width).size.y : PreferredSize().y; }

LayoutSize Label::Measure(int axis) {
    // The height is measured at the current width, so the widths on the canvas have to be updated
    // first.
    const float preferredLength = axis == 0 ? PreferredSize().x : PreferredHeight(GetUiRect().Width());
    return {.minimum = 0, .preferred = std::ceil(preferredLength)};
}

Vector2 Label::TextOrigin() const {
    const Rect box = GetUiRect().LocalRect();
    // Negative if the text is taller than the box; Middle then extends beyond both edges equally.
    // With a box from -50 to 50 and a text height of 40, Middle starts at 50 - 60 * 0.5 = 20 and
    // ends at -20.
    const float unusedHeight = box.height - ShownLayout().size.y;
    const float fractionAbove = float(verticalAlign) / 2; // 0 for Top, 0.5 for Middle, 1 for Bottom
    return {box.x, box.y + box.height - unusedHeight * fractionAbove};
}

// ---- painting ----

void Label::ShowSelection(int from, int to, const Colour& highlightColour) {
    if (from == selectionStart && to == selectionEnd && highlightColour == selectionColour) return;
    selectionStart = from;
    selectionEnd = to;
    selectionColour = highlightColour;
    MarkChanged();
}

void Label::Paint(UiPainter& painter) {
    if (text.empty()) return;
    const float scale = painter.PixelsPerUnit();
    // The first paint doesn't count as scaling, because lastScale is still 0. The threshold is
    // relative: at a scale of 2, a change must exceed 0.0002.
    const bool isScaling = lastScale != 0 && std::abs(scale - lastScale) > 1e-4f * scale;
    lastScale = scale;
    // Requests another paint, in which an unchanged scale makes isScaling false again.
    if (isScaling) painter.needsRepaint = true;

    PaintHighlights(painter);
    // The shadow gets the outline's thickness too, so that it matches the outlined shape.
    if (shadow) PaintGlyphs({.offset = shadowOffset, .outline = outline, .colour = shadow}, isScaling, painter);
    if (outline > 0) PaintGlyphs({.outline = outline, .colour = outlineColour}, isScaling, painter);
    PaintGlyphs({}, isScaling, painter);
}

void Label::PaintHighlights(UiPainter& painter) const {
    const Vector2 origin = TextOrigin();
    UiMesh highlights;
    const auto add = [&](const Rect& area, const Colour& highlightColour) {
        highlights.AddQuad({origin.x + area.x, origin.y + area.y, area.width, area.height}, {}, {}, Tinted(highlightColour));
    };
    for (const TextLayout::Mark& mark : ShownLayout().marks) add(mark.area, mark.colour.WithAlpha(mark.colour.a * colour.a));
    for (const Rect& area : ShownLayout().AreasOfCharacters(selectionStart, selectionEnd)) add(area, selectionColour);
    painter.Add(highlights);
}

void Label::PaintGlyphs(const GlyphLayer& layer, bool isScaling, UiPainter& painter) const {
    const Vector2 origin = TextOrigin() + layer.offset;
    for (const TextLayout::Glyph& glyph : ShownLayout().glyphs) {
        const Vector2 pen = origin + Vector2{glyph.x, glyph.y} + glyph.offset;
        const Colour glyphColour = Tinted(ColourOf(glyph, layer));
        painter.AddGlyph(glyph.glyph, pen, {.size = glyph.size, .colour = glyphColour, .outline = layer.outline, .isScaling = isScaling});
    }
}

Colour Label::ColourOf(const TextLayout::Glyph& glyph, const GlyphLayer& layer) const {
    const float ownAlpha = glyph.hasOwnColour ? glyph.colour.a : 1;
    // A layer colour replaces the glyph's colour, even for emoji, but transparency is kept: alphas
    // of 0.5 for the shadow, 0.8 for the label and 0.5 for the glyph give 0.2.
    if (layer.colour) return layer.colour->WithAlpha(layer.colour->a * colour.a * ownAlpha);
    const Colour textColour = glyph.hasOwnColour ? glyph.colour.WithAlpha(ownAlpha * colour.a) : colour;
    const bool isEmoji = glyph.glyph.isColoured;
    return isEmoji ? Colour::White().WithAlpha(textColour.a) : textColour; // emoji keep their own colours
}

} // namespace engine
