#pragma once
#include "engine/ui/TextLayout.h"
#include "engine/ui/TextShaping.h"

#include <array>
#include <optional>

namespace engine {

constexpr char32_t lineBreak = '\n';

// A sequence of characters with the same properties. A new run starts at each tag.
struct TextRun {
    const Font* font = nullptr;
    float size = 0;
    std::optional<Colour> colour; // not set: the colour of the label
    int mark = -1;                // index of the <mark> tag that highlights the run; -1: none
    TextAlign align = TextAlign::Left;
    float marginLeft = 0, marginRight = 0;
    float lineHeight = 0; // distance to the next baseline in units; 0: the line height of the font
    bool isBold = false, isItalic = false;
};

// A text whose tags have been read and removed. TextLayout arranges it in lines.
struct ParsedText {
    struct Character {
        char32_t code = 0;
        int run = 0;
        int index = 0; // in the text without markup; -1 for invisible characters that were added to control the writing direction
    };
    struct MarkStyle {
        Colour colour;
        std::array<float, 4> padding{}; // left, right, top, bottom
    };

    std::vector<Character> characters;
    std::vector<TextRun> runs; // never empty
    std::vector<MarkStyle> marks;
    int plainTextLength = 0;          // number of characters in the text without markup
    std::optional<ShapedText> shaped; // only set if the text contains characters that need shaping

    const TextRun& RunOf(size_t characterIndex) const { return runs[size_t(characters[characterIndex].run)]; }
};

ParsedText ParseText(std::string_view text, const TextLayout::Style& style);

} // namespace engine
