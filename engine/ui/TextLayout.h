#pragma once
#include "engine/ui/Font.h"

#include <limits>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

enum class TextAlign { Left, Centre, Right, Justified }; // Justified stretches all lines to the full width, even the last one
std::span<const EnumName> NamesOf(TextAlign);

// Divides a text into lines and calculates the position of each glyph. Positions are relative to the upper left corner of the text's box. y increases
// upwards, so it is negative for all lines.
//
// A text can contain markup:
//   <b> <i> <color=#RRGGBB> <color=#RRGGBBAA> <color=red> <size=30> <size=120%> <size=1.5em> <size=+4> <br>
//   <mark=#RRGGBBAA padding='left,right,top,bottom'>   highlights the text with a coloured background
//   <align=left> <align=center> <align=right> <align=flush>
//   <margin=5em> <margin-left=5em> <margin-right=5em> <line-height=1.1em> <line-height=40> <line-height=80%>
// A tag is valid until its end tag, such as </b>, or until the end of the text. Unknown tags are shown as text.
class TextLayout {
public:
    // How the text looks, except where markup changes it.
    struct Style {
        const Font* font = nullptr;
        float size = 30;
        TextAlign align = TextAlign::Left;
        float lineHeight = 1;    // factor for the font's line height
        float letterSpacing = 0; // additional space between letters, as a fraction of the font size
        bool hasMarkup = false;
        bool isUpperCase = false;
        bool isWrapped = true;     // if false, a new line only starts at a line break in the text
        bool endsWithDots = false; // if true, a text that doesn't fit is cut off and ends with "..."
    };
    struct Glyph {
        Font::Glyph glyph;
        float x = 0, y = 0; // left end of the glyph's character, on the baseline
        Vector2 offset;     // distance from (x, y) to the position at which the glyph is drawn
        float size = 0;
        float advance = 0; // width of the whole character, which can consist of several glyphs
        Colour colour;
        bool hasOwnColour = false; // if false, the glyph has the colour of the label instead of `colour`
        bool isRightToLeft = false;
        int character = 0; // index of the character in the text without markup
        char32_t code = 0; // the character itself
    };
    // A rectangle that is highlighted by a <mark> tag.
    struct Mark {
        Rect area;
        Colour colour;
    };
    struct Line {
        float top = 0, baseline = 0, bottom = 0;
        float left = 0, width = 0;
        int firstGlyph = 0, glyphCount = 0; // the glyphs are stored from left to right
        int firstCharacter = 0;             // the smallest caret index on this line
        int lastCharacter = 0;              // the largest caret index on this line
    };

    std::vector<Glyph> glyphs; // includes spaces, but no line breaks
    std::vector<Mark> marks;
    std::vector<Line> lines;
    Vector2 size; // of the text itself; the box can be larger

    static constexpr float unlimited = std::numeric_limits<float>::infinity();
    static constexpr size_t maxTextLength = 100'000; // characters; the rest of a longer text is left out

    // Arranges a text in a box of this width and height. If the text is too high, the rest of it is left out. With Style::endsWithDots, the last line then ends
    // with dots. Otherwise, one more line extends beyond the box to show that there is more text.
    static TextLayout Make(std::string_view text, const Style& style, float width = unlimited, float height = unlimited);

    // A caret index is the index of the character after the caret. At the end of the text, it is the number of characters.
    int LineWithCaret(int caretIndex) const;
    Vector2 CaretPosition(int caretIndex) const; // on the baseline
    int CaretIndexAt(Vector2 point) const;       // the nearest position between two characters

    // Returns rectangles that cover the characters from `from` up to, but not including, `to`. The rectangles touch each other, but don't overlap.
    std::vector<Rect> AreasOfCharacters(int from, int to) const;
};

// Returns a text as the player reads it, without tags. If hasMarkup is false, tags are part of the text and stay.
std::string WithoutMarkup(std::string_view text, bool hasMarkup = true);

// Protects a text that a player has written, such as a name, so that it can be inserted into any other text. Tags in it are shown as text, line breaks become
// spaces, and its writing direction doesn't affect the text around it. Works in labels with and without markup.
std::string LiteralText(std::string_view text);

} // namespace engine
