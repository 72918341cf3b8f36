#pragma once
#include "engine/ui/Font.h"

#include <string_view>
#include <vector>

namespace engine {

// Whether a text with this character has letters that join, stack or run from right to left, or signs of several
// characters, as emoji are. All others take the short way: a glyph a character, from left to right.
bool NeedsShaping(char32_t character);
constexpr char32_t firstShaped = 0x300; // none before it does

// True if readers see the character at this index as a part of the one before it, such as an accent or the second half of a flag.
bool ContinuesGrapheme(std::u32string_view text, size_t index);

// A text with its glyphs, for size 1.
class ShapedText {
public:
    struct Glyph {
        Font::Glyph glyph;
        Vector2 offset; // from the left end of its character, on the baseline
    };
    struct Character {
        int firstGlyph = 0, glyphCount = 0;
        float advance = 0;
        bool isRightToLeft = false;
        bool isParagraphRightToLeft = false;
        bool isDrawnWithLast = false; // its glyphs are those of the character before
    };
    std::vector<Glyph> glyphs;
    std::vector<Character> characters; // one each in the text

    ShapedText(std::u32string_view text, const std::vector<const Font*>& fonts); // a font for each character
    // Indices of a line's characters in the order in which they are drawn from left to right. The range must not contain a line end.
    std::vector<int> VisualOrder(size_t start, size_t end) const;

private:
    void FindDirections(std::u32string_view text, size_t start, size_t end);
    void ShapeRun(std::u32string_view text, size_t start, size_t end, const Font::Face* face, const std::vector<const Font*>& fonts);

    std::vector<uint32_t> bidiTypes; // writing direction of each character, as a FriBidiCharType
    std::vector<signed char> levels;
    bool hasRightToLeft = false;
};

} // namespace engine
