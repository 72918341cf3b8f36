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
    // Scripts and symbols that are drawn as one glyph for each character, from left to right: Greek, Cyrillic and Armenian;
    // more Latin and Greek; punctuation and symbols; Chinese, Japanese and Korean.
    static constexpr char32_t unshapedRanges[][2] = {{0x370, 0x482},   {0x48A, 0x58F},   {0x1E00, 0x1FFF}, {0x2010, 0x2027},  {0x202F, 0x205F},
                                                     {0x2070, 0x20CF}, {0x2100, 0x25FF}, {0x2E80, 0x3029}, {0x3030, 0x3098},  {0x309B, 0xA4CF},
                                                     {0xAC00, 0xD7A3}, {0xF900, 0xFAFF}, {0xFF00, 0xFFFF}, {0x20000, 0x3FFFF}};
    return std::none_of(std::begin(unshapedRanges), std::end(unshapedRanges), [&](const auto& range) { return c >= range[0] && c <= range[1]; });
}

static hb_unicode_general_category_t CategoryOf(char32_t c) { return hb_unicode_general_category(hb_unicode_funcs_get_default(), c); }

static bool IsMark(char32_t c) {
    const hb_unicode_general_category_t category = CategoryOf(c);
    return category == HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK || category == HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK ||
           category == HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK;
}

bool ContinuesGrapheme(std::u32string_view text, size_t index) {
    constexpr char32_t joiner = 0x200D;
    if (index == 0 || index >= text.size() || (text[index] < firstShaped && text[index - 1] != joiner)) return false;
    const auto isFlagPart = [&](size_t i) { return text[i] >= 0x1F1E6 && text[i] <= 0x1F1FF; };
    if (isFlagPart(index)) {
        size_t flagPartsBefore = 0;
        while (flagPartsBefore < index && isFlagPart(index - 1 - flagPartsBefore)) ++flagPartsBefore;
        return flagPartsBefore % 2 == 1;
    }
    const char32_t c = text[index];
    const bool isSkinTone = c >= 0x1F3FB && c <= 0x1F3FF, isTag = c >= 0xE0020 && c <= 0xE007F;
    return c == joiner || text[index - 1] == joiner || isSkinTone || isTag || IsMark(c);
}

void ShapedText::FindDirections(std::u32string_view text, size_t start, size_t end) {
    const FriBidiStrIndex length = FriBidiStrIndex(end - start);
    if (length == 0) return;
    static_assert(sizeof(FriBidiChar) == sizeof(char32_t) && sizeof(FriBidiCharType) == sizeof(uint32_t) && sizeof(FriBidiLevel) == 1);
    const auto* codes = reinterpret_cast<const FriBidiChar*>(text.data() + start);
    std::vector<FriBidiBracketType> brackets(end - start);
    fribidi_get_bidi_types(codes, length, &bidiTypes[start]);
    fribidi_get_bracket_types(codes, length, &bidiTypes[start], brackets.data());
    FriBidiParType direction = FRIBIDI_PAR_ON; // let the first letter decide
    const FriBidiLevel maxLevel = fribidi_get_par_embedding_levels_ex(&bidiTypes[start], brackets.data(), length, &direction, &levels[start]);
    hasRightToLeft = hasRightToLeft || maxLevel > 1;
    for (size_t i = start; i < end; ++i) {
        characters[i].isRightToLeft = FRIBIDI_LEVEL_IS_RTL(levels[i]);
        characters[i].isParagraphRightToLeft = FRIBIDI_IS_RTL(direction);
    }
}

std::vector<int> ShapedText::VisualOrder(size_t start, size_t end) const {
    std::vector<int> order(end - start);
    std::iota(order.begin(), order.end(), int(start));
    if (!hasRightToLeft || start == end) return order;
    // A copy, because fribidi_reorder_line changes the levels of spaces at the end of the line.
    std::vector<signed char> lineLevels(levels.begin() + std::ptrdiff_t(start), levels.begin() + std::ptrdiff_t(end));
    const FriBidiParType direction = characters[start].isParagraphRightToLeft ? FRIBIDI_PAR_RTL : FRIBIDI_PAR_LTR;
    if (fribidi_reorder_line(0, &bidiTypes[start], FriBidiStrIndex(end - start), 0, direction, lineLevels.data(), nullptr, order.data()) == 0)
        std::iota(order.begin(), order.end(), int(start)); // out of memory: keep the order of the text
    return order;
}

static hb_font_t* FindOrCreateShaper(const Font::Face& face) {
    if (!face.shaper) {
        hb_face_t* opened = hb_ft_face_create_referenced(face.face);
        face.shaper = std::shared_ptr<void>(hb_font_create(opened), [](void* font) { hb_font_destroy(static_cast<hb_font_t*>(font)); });
        hb_face_destroy(opened);
    }
    return static_cast<hb_font_t*>(face.shaper.get());
}

void ShapedText::ShapeRun(std::u32string_view text, size_t start, size_t end, const Font::Face* face, const std::vector<const Font*>& fonts) {
    if (!face) return;
    static const std::unique_ptr<hb_buffer_t, decltype(&hb_buffer_destroy)> buffer(hb_buffer_create(), hb_buffer_destroy);
    hb_buffer_clear_contents(buffer.get());
    hb_buffer_add_utf32(buffer.get(), reinterpret_cast<const uint32_t*>(text.data()), int(text.size()), unsigned(start), int(end - start));
    hb_buffer_set_direction(buffer.get(), characters[start].isRightToLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    hb_buffer_guess_segment_properties(buffer.get()); // sets the script
    hb_font_t* shaper = FindOrCreateShaper(*face);
    hb_shape(shaper, buffer.get(), nullptr, 0);

    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer.get(), &count);
    const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer.get(), &count);
    const float scale = 1.0f / float(std::max(1u, hb_face_get_upem(hb_font_get_face(shaper))));
    for (size_t i = start; i < end; ++i) characters[i].isDrawnWithLast = i > start;
    for (unsigned i = 0; i < count;) {
        const unsigned cluster = infos[i].cluster;
        Character& character = characters[cluster];
        character.isDrawnWithLast = false;
        character.firstGlyph = int(glyphs.size());
        for (; i < count && infos[i].cluster == cluster; ++i) {
            const float advance = float(positions[i].x_advance) * scale;
            const Vector2 offset{character.advance + float(positions[i].x_offset) * scale, float(positions[i].y_offset) * scale};
            if (infos[i].codepoint != 0) glyphs.push_back({{face, infos[i].codepoint, advance, false, face->isColoured}, offset});
            if (infos[i].codepoint != 0) character.advance += advance;
        }
        if (int(glyphs.size()) == character.firstGlyph) {
            const Font::Glyph& replacement = fonts[cluster]->Find(text[cluster]);
            glyphs.push_back({replacement, {}});
            character.advance = replacement.advance;
        }
        character.glyphCount = int(glyphs.size()) - character.firstGlyph;
    }
}

ShapedText::ShapedText(std::u32string_view text, const std::vector<const Font*>& fonts) : characters(text.size()), bidiTypes(text.size()), levels(text.size()) {
    for (size_t start = 0; start < text.size();) {
        const size_t end = std::min(text.find(U'\n', start), text.size());
        FindDirections(text, start, end);
        start = end + 1;
    }
    // Choose a font face for each character. Marks and joiners use the face of the character before them. A character
    // followed by the emoji selector uses a fallback font, where it is drawn as an emoji.
    std::vector<const Font::Face*> faces(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] < 0x20) continue;
        constexpr char32_t emojiSelector = 0xFE0F;
        const bool joins =
            text[i] >= firstShaped && (IsMark(text[i]) || CategoryOf(text[i]) == HB_UNICODE_GENERAL_CATEGORY_FORMAT || ContinuesGrapheme(text, i));
        if (joins && i > 0) faces[i] = faces[i - 1];
        if (!faces[i] && i + 1 < text.size() && text[i + 1] == emojiSelector) faces[i] = Font::FindInFallback(text[i]).face;
        if (!faces[i]) faces[i] = fonts[i]->Find(text[i]).face;
    }
    for (size_t start = 0, end = 0; start < text.size(); start = end) {
        while (end < text.size() && faces[end] == faces[start] && levels[end] == levels[start]) ++end;
        ShapeRun(text, start, end, faces[start], fonts);
    }
}

} // namespace engine
