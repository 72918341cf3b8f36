#pragma once
#include "engine/ui/Font.h"

#include <string_view>
#include <vector>

namespace engine {

// Shaping chooses and places the glyphs of a text whose characters influence each other: Arabic letters join, Indian letters stack, accents are placed on
// letters, and several characters form one emoji. Most texts don't need it. They have one glyph for each character, from left to right.

constexpr char32_t firstShaped = 0x300; // characters before this one never need shaping
bool NeedsShaping(char32_t character);  // if true, the whole text that contains this character must be shaped

// Returns true if the player sees the character at this index as a part of the character before it. Examples are an accent and the second half of a flag.
bool ContinuesGrapheme(std::u32string_view text, size_t index);

// The glyphs of a shaped text. All measurements are fractions of the font size.
class ShapedText {
public:
    struct Glyph {
        Font::Glyph glyph;
        Vector2 offset; // from the left end of the glyph's character, on the baseline
    };
    struct Character {
        int firstGlyph = 0, glyphCount = 0;
        float advance = 0;
        bool isRightToLeft = false;
        bool isParagraphRightToLeft = false; // writing direction of the paragraph; a left-to-right word can be part of a right-to-left paragraph
        bool isDrawnWithPrevious = false;    // true if the glyphs of the previous character include this one
    };
    std::vector<Glyph> glyphs;
    std::vector<Character> characters; // one for each character of the text

    ShapedText(std::u32string_view text, const std::vector<const Font*>& fonts); // `fonts` contains the font of each character

    // Returns the indices of a line's characters in the order in which they are drawn from left to right. The range must not contain a line break.
    std::vector<int> VisualOrder(size_t start, size_t end) const;

private:
    void FindDirections(std::u32string_view text, size_t start, size_t end);
    void ShapeRun(std::u32string_view text, size_t start, size_t end, const Font::Face& face, const std::vector<const Font*>& fonts);

    std::vector<uint32_t> bidiTypes; // writing direction of each character, as a FriBidiCharType
    std::vector<signed char> levels; // nesting depth of the writing directions for each character; odd levels run from right to left
    bool hasRightToLeft = false;
};

} // namespace engine
