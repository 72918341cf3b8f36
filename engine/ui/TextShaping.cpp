#include "engine/ui/TextShaping.h"

#include "engine/ui/FontFace.h"

#include <fribidi.h>
#include <hb-ft.h>
#include <hb.h>

#include <algorithm>
#include <numeric>

namespace engine {

bool NeedsShaping(char32_t c) {
    if (c < firstShaped) return false;
    // These characters are drawn as one glyph each, from left to right: Greek, Cyrillic, Armenian and more Latin letters, punctuation and symbols, and Chinese,
    // Japanese and Korean characters.
    static constexpr char32_t unshapedRanges[][2] = {{0x370, 0x482},   {0x48A, 0x58F},   {0x1E00, 0x1FFF}, {0x2010, 0x2027},  {0x202F, 0x205F},
                                                     {0x2070, 0x20CF}, {0x2100, 0x25FF}, {0x2E80, 0x3029}, {0x3030, 0x3098},  {0x309B, 0xA4CF},
                                                     {0xAC00, 0xD7A3}, {0xF900, 0xFAFF}, {0xFF00, 0xFFFF}, {0x20000, 0x3FFFF}};
    return std::none_of(std::begin(unshapedRanges), std::end(unshapedRanges), [&](const auto& range) { return c >= range[0] && c <= range[1]; });
}

static hb_unicode_general_category_t CategoryOf(char32_t c) { return hb_unicode_general_category(hb_unicode_funcs_get_default(), c); }

// Returns true for characters that are drawn on or around the letter before them, such as accents.
static bool IsCombiningMark(char32_t c) {
    const hb_unicode_general_category_t category = CategoryOf(c);
    return category == HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK || category == HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK ||
           category == HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK;
}

constexpr char32_t zeroWidthJoiner = 0x200D; // joins the emoji before and after it

bool ContinuesGrapheme(std::u32string_view text, size_t index) {
    if (index == 0 || index >= text.size()) return false;
    const char32_t character = text[index], previous = text[index - 1];
    if (character < firstShaped && previous != zeroWidthJoiner) return false;

    // A flag consists of two characters. In a row of flags, every second character continues a flag.
    const auto isFlagPart = [&](size_t i) { return text[i] >= 0x1F1E6 && text[i] <= 0x1F1FF; };
    if (isFlagPart(index)) {
        size_t flagPartsBefore = 0;
        while (flagPartsBefore < index && isFlagPart(index - 1 - flagPartsBefore)) ++flagPartsBefore;
        return flagPartsBefore % 2 == 1;
    }
    const bool isSkinTone = character >= 0x1F3FB && character <= 0x1F3FF;
    const bool isEmojiTag = character >= 0xE0020 && character <= 0xE007F; // for example in the flag of Scotland
    return character == zeroWidthJoiner || previous == zeroWidthJoiner || isSkinTone || isEmojiTag || IsCombiningMark(character);
}

// Finds the writing direction of each character of a paragraph.
void ShapedText::FindDirections(std::u32string_view text, size_t start, size_t end) {
    const FriBidiStrIndex length = FriBidiStrIndex(end - start);
    if (length == 0) return;
    static_assert(sizeof(FriBidiChar) == sizeof(char32_t) && sizeof(FriBidiCharType) == sizeof(uint32_t) && sizeof(FriBidiLevel) == 1);
    const auto* codes = reinterpret_cast<const FriBidiChar*>(text.data() + start);
    std::vector<FriBidiBracketType> brackets(end - start);
    fribidi_get_bidi_types(codes, length, &bidiTypes[start]);
    fribidi_get_bracket_types(codes, length, &bidiTypes[start], brackets.data());

    FriBidiParType paragraphDirection = FRIBIDI_PAR_ON; // FriBidi replaces this value by the direction of the paragraph's first letter
    // The result is the highest level plus 1. Level 0 runs from left to right.
    const FriBidiLevel levelCount = fribidi_get_par_embedding_levels_ex(&bidiTypes[start], brackets.data(), length, &paragraphDirection, &levels[start]);
    hasRightToLeft = hasRightToLeft || levelCount > 1;
    for (size_t i = start; i < end; ++i) {
        characters[i].isRightToLeft = FRIBIDI_LEVEL_IS_RTL(levels[i]);
        characters[i].isParagraphRightToLeft = FRIBIDI_IS_RTL(paragraphDirection);
    }
}

std::vector<int> ShapedText::VisualOrder(size_t start, size_t end) const {
    std::vector<int> order(end - start);
    std::iota(order.begin(), order.end(), int(start));
    if (!hasRightToLeft || start == end) return order;
    // A copy, because fribidi_reorder_line changes the levels of spaces at the end of the line.
    std::vector<signed char> lineLevels(levels.begin() + std::ptrdiff_t(start), levels.begin() + std::ptrdiff_t(end));
    const FriBidiParType direction = characters[start].isParagraphRightToLeft ? FRIBIDI_PAR_RTL : FRIBIDI_PAR_LTR;
    const bool isReordered =
        fribidi_reorder_line(0, &bidiTypes[start], FriBidiStrIndex(end - start), 0, direction, lineLevels.data(), nullptr, order.data()) != 0;
    if (!isReordered) std::iota(order.begin(), order.end(), int(start)); // there wasn't enough memory; use the order of the text
    return order;
}

// Returns the HarfBuzz font for a font file.
static hb_font_t* FindOrCreateShaper(const Font::Face& face) {
    if (!face.shaper) {
        hb_face_t* shaperFace = hb_ft_face_create_referenced(face.face);
        face.shaper = std::shared_ptr<void>(hb_font_create(shaperFace), [](void* font) { hb_font_destroy(static_cast<hb_font_t*>(font)); });
        hb_face_destroy(shaperFace); // the font keeps its own reference
    }
    return static_cast<hb_font_t*>(face.shaper.get());
}

// Lets HarfBuzz shape a part of the text. Returns a buffer with the glyphs. It is used again for the next call.
static hb_buffer_t* ShapeIntoBuffer(std::u32string_view text, size_t start, size_t end, hb_direction_t direction, hb_font_t* shaper) {
    static const std::unique_ptr<hb_buffer_t, decltype(&hb_buffer_destroy)> buffer(hb_buffer_create(), hb_buffer_destroy);
    hb_buffer_clear_contents(buffer.get());
    hb_buffer_add_utf32(buffer.get(), reinterpret_cast<const uint32_t*>(text.data()), int(text.size()), unsigned(start), int(end - start));
    hb_buffer_set_direction(buffer.get(), direction);
    hb_buffer_guess_segment_properties(buffer.get()); // sets the script
    hb_shape(shaper, buffer.get(), nullptr, 0);
    return buffer.get();
}

// Adds the glyphs for a part of the text that has the same font file and writing direction.
void ShapedText::ShapeRun(std::u32string_view text, size_t start, size_t end, const Font::Face& face, const std::vector<const Font*>& fonts) {
    hb_font_t* shaper = FindOrCreateShaper(face);
    const hb_direction_t direction = characters[start].isRightToLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR;
    hb_buffer_t* buffer = ShapeIntoBuffer(text, start, end, direction, shaper);
    unsigned glyphCount = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &glyphCount);
    const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &glyphCount);
    const float sizeOfUnit = 1.0f / float(std::max(1u, hb_face_get_upem(hb_font_get_face(shaper))));
    for (size_t i = start; i < end; ++i) characters[i].isDrawnWithPrevious = i > start; // corrected below for characters that have glyphs
    for (unsigned g = 0; g < glyphCount;) {
        // HarfBuzz numbers each glyph with the index of its character. All glyphs of a character follow each other.
        const unsigned characterIndex = infos[g].cluster;
        Character& character = characters[characterIndex];
        character.isDrawnWithPrevious = false;
        character.firstGlyph = int(glyphs.size());
        for (; g < glyphCount && infos[g].cluster == characterIndex; ++g) {
            const uint32_t glyphIndex = infos[g].codepoint;
            const bool isMissing = glyphIndex == 0;
            if (isMissing) continue;
            const float advance = float(positions[g].x_advance) * sizeOfUnit;
            const Vector2 offset{character.advance + float(positions[g].x_offset) * sizeOfUnit, float(positions[g].y_offset) * sizeOfUnit};
            glyphs.push_back({{.face = &face, .index = glyphIndex, .advance = advance, .isColoured = face.isColoured}, offset});
            character.advance += advance;
        }
        const bool hasNoGlyph = int(glyphs.size()) == character.firstGlyph;
        if (hasNoGlyph) {
            const Font::Glyph& replacement = fonts[characterIndex]->FindGlyph(text[characterIndex]);
            glyphs.push_back({replacement, {}});
            character.advance = replacement.advance;
        }
        character.glyphCount = int(glyphs.size()) - character.firstGlyph;
    }
}

// Chooses a font file for each character. Control characters aren't drawn, so their entry is null.
static std::vector<const Font::Face*> ChooseFaces(std::u32string_view text, const std::vector<const Font*>& fonts) {
    constexpr char32_t emojiSelector = 0xFE0F; // the character before it is drawn as an emoji
    std::vector<const Font::Face*> faces(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        const char32_t character = text[i];
        const bool isControlCharacter = character < 0x20;
        if (isControlCharacter) continue;

        const bool belongsToPrevious = character >= firstShaped && (IsCombiningMark(character) || CategoryOf(character) == HB_UNICODE_GENERAL_CATEGORY_FORMAT ||
                                                                    ContinuesGrapheme(text, i));
        if (belongsToPrevious && i > 0) faces[i] = faces[i - 1];
        const bool isEmoji = i + 1 < text.size() && text[i + 1] == emojiSelector;
        if (!faces[i] && isEmoji) faces[i] = Font::FindFallbackGlyph(character).face; // the emoji font is one of the fallback fonts
        if (!faces[i]) faces[i] = fonts[i]->FindGlyph(character).face;
    }
    return faces;
}

ShapedText::ShapedText(std::u32string_view text, const std::vector<const Font*>& fonts) : characters(text.size()), bidiTypes(text.size()), levels(text.size()) {
    for (size_t start = 0; start < text.size();) {
        const size_t end = std::min(text.find(U'\n', start), text.size());
        FindDirections(text, start, end);
        start = end + 1;
    }
    const std::vector<const Font::Face*> faces = ChooseFaces(text, fonts);
    for (size_t start = 0, end = 0; start < text.size(); start = end) {
        while (end < text.size() && faces[end] == faces[start] && levels[end] == levels[start]) ++end;
        if (faces[start]) ShapeRun(text, start, end, *faces[start], fonts);
    }
}

} // namespace engine
