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
        bool isWrapped = true; // else only line ends in the text start new lines
    };
    struct Glyph {
        Font::Glyph glyph;
        float x = 0, y = 0; // the pen's place on the baseline
        float size = 0, advance = 0;
        Colour colour;
        bool hasOwnColour = false; // else the label's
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
        int firstGlyph = 0, glyphCount = 0;
    };

    std::vector<Glyph> glyphs; // spaces included, line ends not
    std::vector<Mark> marks;
    std::vector<Line> lines;
    Vector2 size; // of the text itself; the box may be larger

    static constexpr float unlimited = std::numeric_limits<float>::infinity();
    static TextLayout Make(std::string_view text, const Style& style, float width = unlimited);
    // Cuts what does not fit and ends with "...".
    void Shorten(Vector2 box, const Style& style);
    Vector2 CaretPosition(int character) const; // on the baseline, before that character
    int CharacterAt(Vector2 point) const;       // the gap between characters that is nearest
};

std::string WithoutMarkup(std::string_view text); // as a player reads it
// Makes a player's own words safe to stand inside a text with markup: they are shown as typed.
std::string LiteralText(std::string_view text);

} // namespace engine
