#pragma once
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"
#include "engine/ui/TextLayout.h"

#include <optional>

namespace engine {

// A text. Markup: see TextLayout.
class Label : public Graphic, public LayoutSource {
public:
    enum class Fit {
        Overflow, // sticks out of the rectangle
        Shrink,   // takes a smaller size, down to the minimum
        Ellipsis  // ends with "..."
    };

    const std::string& Text() const { return text; }
    void SetText(const std::string& newText);
    std::string PlainText() const { return WithoutMarkup(text, hasMarkup); }
    // Without markup, signs such as "<b>" are shown as they are. A player's name is shown by SetText(LiteralText(name)),
    // whatever else the label says.
    void SetMarkup(bool on);

    float FontSize() const { return size; }

    // Of the text as it is: on one line where it has no line ends, and wrapped to a width.
    Vector2 PreferredSize() const;
    float PreferredHeight(float width) const;
    const TextLayout& ShownLayout() const; // seen from TextOrigin
    Vector2 TextOrigin() const;            // the upper left corner of the text's box, seen from the pivot

    // Grounds a part of the plain text in a colour; none where the two are the same.
    void ShowSelection(int from, int to, const Colour& ground);

    void Paint(UiPainter& painter) override;
    LayoutSize Measure(int axis) override;
    void Describe(Fields& fields) override;
    void RectSizeChanged() override;

private:
    enum class Vertical { Top, Middle, Bottom };
    friend std::span<const EnumName> NamesOf(Vertical);
    TextLayout::Style Style() const;
    void TextChanged();

    std::string text;
    Asset<Font> font;
    float size = 32;
    TextAlign align = TextAlign::Left;
    Vertical verticalAlign = Vertical::Middle;
    bool hasMarkup = true;
    bool isWrapped = false;
    bool isUpperCase = false;
    Fit fit = Fit::Overflow;
    float minimumSize = 12; // of Shrink
    float lineHeight = 1, letterSpacing = 0;
    float outline = 0;
    Colour outlineColour = Colour::Black();
    std::optional<Colour> shadow;
    Vector2 shadowOffset{0, -2};

    int selectionStart = 0, selectionEnd = 0;
    Colour selectionColour;

    mutable std::optional<TextLayout> layout; // none: to be made
    mutable std::optional<Vector2> preferredSize;
    float lastScale = 0; // at which it was painted
};
std::span<const EnumName> NamesOf(Label::Fit);

} // namespace engine
