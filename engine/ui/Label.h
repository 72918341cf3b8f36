#pragma once
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"
#include "engine/ui/TextLayout.h"

#include <optional>

namespace engine {

// Shows a text. The text can contain the markup that TextLayout.h describes.
class Label : public Graphic, public Measurable {
public:
    // What happens if the text is larger than the rectangle.
    enum class Fit {
        Overflow, // the text extends beyond the rectangle
        Shrink,   // the font becomes smaller until the text fits, but not smaller than minimumSize
        Ellipsis  // the text is cut off and ends with "..."
    };

    const std::string& Text() const { return text; }
    void SetText(const std::string& newText);
    std::string PlainText() const { return WithoutMarkup(text, hasMarkup); }
    // Turns markup on or off. Without markup, tags such as "<b>" are shown as text. To insert a player's name into a text with markup, use LiteralText.
    void SetMarkupEnabled(bool isOn);

    float FontSize() const { return size; } // before the text is shrunk to fit

    Vector2 PreferredSize() const;            // the size of the text if it isn't wrapped
    float PreferredHeight(float width) const; // the height of the text if it is wrapped to this width
    const TextLayout& ShownLayout() const;    // positions are relative to TextOrigin
    Vector2 TextOrigin() const;               // the upper left corner of the text, relative to the pivot

    // Highlights the characters from `from` up to, but not including, `to`. Nothing is highlighted if the two are equal.
    void ShowSelection(int from, int to, const Colour& highlightColour);

    void Paint(UiPainter& painter) override;
    LayoutSize Measure(int axis) override;
    void Describe(Fields& fields) override;
    void RectSizeChanged() override;

private:
    enum class Vertical { Top, Middle, Bottom };
    friend std::span<const EnumName> NamesOf(Vertical);

    // The glyphs are painted up to three times: as a shadow, as an outline, and as the text itself.
    struct GlyphLayer {
        Vector2 offset;
        float outline = 0;            // units by which the glyphs are thickened
        std::optional<Colour> colour; // if not set, the glyphs have the colours of the text
    };

    void HandleTextChange();
    TextLayout::Style LayoutStyle() const;
    TextLayout CreateLayout() const;
    float FindFittingSize(TextLayout::Style style, Vector2 boxSize) const;

    void PaintHighlights(UiPainter& painter) const;
    void PaintGlyphs(const GlyphLayer& layer, bool isScaling, UiPainter& painter) const;
    Colour ColourOf(const TextLayout::Glyph& glyph, const GlyphLayer& layer) const;

    std::string text;
    Asset<Font> font;
    float size = 32;
    TextAlign align = TextAlign::Left;
    Vertical verticalAlign = Vertical::Middle;
    bool hasMarkup = true;
    bool isWrapped = false;
    bool isUpperCase = false;
    Fit fit = Fit::Overflow;
    float minimumSize = 12;  // for Fit::Shrink
    float lineHeight = 1;    // factor for the font's line height
    float letterSpacing = 0; // additional space between letters, as a fraction of the font size
    float outline = 0;       // width in units
    Colour outlineColour = Colour::Black();
    std::optional<Colour> shadow;
    Vector2 shadowOffset{0, -2};

    int selectionStart = 0, selectionEnd = 0; // see ShowSelection
    Colour selectionColour;

    mutable std::optional<TextLayout> layout; // not set while it has to be calculated again
    mutable std::optional<Vector2> preferredSize;
    float lastScale = 0; // pixels per unit when the text was last painted; 0 before that
};
std::span<const EnumName> NamesOf(Label::Fit);

} // namespace engine
