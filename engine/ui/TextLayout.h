#pragma once
#include "engine/ui/Font.h"

#include <limits>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

enum class TextAlign { Left, Centre, Right, Justified }; // Justified stretches every line, the last one too
std::span<const EnumName> NamesOf(TextAlign);

// A text set in lines. The origin is the top left corner of its box; y grows upwards, so lines have negative ones.
//
// Markup, where it is wanted; tags may stay open to the end, and what is no known tag is shown as it is:
//   <b> <i> <color=#RRGGBB[AA]|name> <size=30|120%|1.5em|+4> <br>
//   <mark=#RRGGBBAA padding='left,right,top,bottom'>   a coloured ground behind the text
//   <align=left|center|right|flush>  <margin=..> <margin-left=5em> <margin-right=5em>  <line-height=1.1em|40|80%>
class TextLayout {
public:
    struct Style {
        const Font* font = nullptr;
        float size = 30;
        TextAlign align = TextAlign::Left;
        float lineHeight = 1;    // times the font's own
        float letterSpacing = 0; // times the size
        bool hasMarkup = false;
        bool isUpperCase = false;
        bool isWrapped = true;     // else only line ends in the text start new lines
        bool endsWithDots = false; // where it is cut because it does not fit
    };
    struct Glyph {
        Font::Glyph glyph;
        float x = 0, y = 0; // the left end of its character, on the baseline
        Vector2 offset;     // where it is drawn, from there
        float size = 0;
        float advance = 0; // of the whole character
        Colour colour;
        bool hasOwnColour = false; // else the label's
        bool isRightToLeft = false;
        int character = 0; // index in the plain text
        char32_t code = 0;
    };
    struct Mark {
        Rect area;
        Colour colour;
    };
    struct Line {
        float top = 0, baseline = 0, bottom = 0;
        float left = 0, width = 0;
        int firstGlyph = 0, glyphCount = 0;        // from left to right
        int firstCharacter = 0, lastCharacter = 0; // the caret can stand before each of these
    };

    std::vector<Glyph> glyphs; // spaces included, line ends not
    std::vector<Mark> marks;
    std::vector<Line> lines;
    Vector2 size; // of the text itself; the box may be larger

    static constexpr float unlimited = std::numeric_limits<float>::infinity();
    // More than anyone reads in one piece; what comes after it is left out.
    static constexpr size_t maxTextLength = 100'000; // characters
    // Lines below the height are left out, but for one that shows that there are more, unless the text ends with dots.
    static TextLayout Make(std::string_view text, const Style& style, float width = unlimited, float height = unlimited);
    int LineOf(int character) const;                   // where the caret stands before it
    Vector2 CaretPosition(int character) const;        // on the baseline, before that character
    int CharacterAt(Vector2 point) const;              // the gap between characters that is nearest
    std::vector<Rect> AreasOf(int from, int to) const; // of these characters; they touch, and do not overlap
};

std::string WithoutMarkup(std::string_view text, bool hasMarkup = true); // as a player reads it
// A player's own words, such as a name, inside a text of the game or alone: shown as typed, on one line, and without an
// effect on what stands around them. For labels with and without markup.
std::string LiteralText(std::string_view text);

} // namespace engine
