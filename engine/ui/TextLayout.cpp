#include "engine/ui/TextLayout.h"

#include "engine/ui/TextShaping.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

namespace engine {

std::span<const EnumName> NamesOf(TextAlign) {
    static constexpr EnumName names[] = {{0, "left"}, {1, "centre"}, {1, "center"}, {2, "right"}, {3, "justified"}, {3, "flush"}};
    return names;
}

namespace {

// Around literal text. They are no characters, so that nothing else is written with them.
constexpr char32_t literalStart = 0xFDD0, literalEnd = 0xFDD1;
// What they become: what stands between these has its own direction.
constexpr char32_t isolateStart = 0x2068, isolateEnd = 0x2069;
constexpr char32_t lineEnd = '\n';

// One way to write a length: "12", "1.5em", "80%", "+4".
float ReadLength(const std::string& text, float em, float whole, float plain) {
    const float number = Value(text.substr(0, text.find_first_not_of("+-.0123456789"))).ToFloat(plain);
    if (text.ends_with("em")) return number * em;
    if (text.ends_with("%")) return number / 100 * whole;
    return !text.empty() && (text[0] == '+' || text[0] == '-') ? whole + number : number;
}

struct MarkStyle {
    Colour colour;
    std::array<float, 4> padding{}; // left, right, top, bottom
};

// What tags can change; one value each character.
struct TextStyle {
    const Font* font = nullptr;
    float size = 0;
    std::optional<Colour> colour;
    int mark = -1;
    TextAlign align = TextAlign::Left;
    float marginLeft = 0, marginRight = 0;
    float lineHeight = 0; // units; 0: the font's own
    bool isBold = false, isItalic = false;
};

struct Character {
    char32_t code;
    int run;
    int index; // in the plain text; -1: not of it
};

struct Tag {
    std::string name, value;
    std::string attributes;
    bool isEnd = false;
    size_t length = 0;
};

std::string Unquoted(std::string text) {
    if (text.size() >= 2 && (text.front() == '"' || text.front() == '\'') && text.back() == text.front()) return text.substr(1, text.size() - 2);
    return text;
}

std::optional<Tag> ReadTag(std::u32string_view text, size_t start) {
    constexpr size_t longestTag = 128;
    const std::u32string_view place = text.substr(start, longestTag);
    const size_t length = place.find(U'>');
    if (length == std::u32string_view::npos || length == 1 || place.substr(0, length).find(literalStart) != std::u32string_view::npos) return {};
    std::string inner = EncodeUtf8(place.substr(1, length - 1));
    Tag tag;
    tag.length = length + 1;
    if (inner[0] == '/') {
        tag.isEnd = true;
        inner.erase(0, 1);
    }
    if (inner.ends_with('/')) inner.pop_back();
    const size_t nameEnd = inner.find_first_of("= ");
    tag.name = inner.substr(0, nameEnd);
    std::transform(tag.name.begin(), tag.name.end(), tag.name.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; });
    if (nameEnd != std::string::npos) {
        const size_t space = inner.find(' ', nameEnd);
        if (inner[nameEnd] == '=') tag.value = Unquoted(inner.substr(nameEnd + 1, space == std::string::npos ? space : space - nameEnd - 1));
        if (space != std::string::npos) tag.attributes = inner.substr(space + 1);
    }
    static constexpr const char* known[] = {"b", "i", "color", "size", "br", "mark", "align", "margin", "margin-left", "margin-right", "line-height"};
    const bool isKnown = std::any_of(std::begin(known), std::end(known), [&](const char* name) { return tag.name == name; });
    return isKnown ? std::optional(tag) : std::nullopt;
}

class Parser {
public:
    std::vector<Character> characters;
    std::vector<TextStyle> runs;
    std::vector<MarkStyle> marks;

    std::optional<ShapedText> shaped; // where the letters need it
    int length = 0;                   // of the plain text

    Parser(std::string_view text, const TextLayout::Style& style) : style(style) {
        TextStyle first;
        first.font = style.font;
        first.size = style.size;
        first.align = style.align;
        runs.push_back(first);
        const std::u32string codes = DecodeUtf8(Beginning(text));
        characters.reserve(std::min(codes.size(), TextLayout::maxTextLength));
        bool isLiteral = false, needsShaping = false;
        const auto add = [&](char32_t code, int index) { characters.push_back({code, int(runs.size()) - 1, index}); };
        for (size_t i = 0; i < codes.size() && characters.size() < TextLayout::maxTextLength; ++i) {
            const char32_t code = codes[i];
            if (code == literalStart || code == literalEnd) {
                isLiteral = code == literalStart;
                add(isLiteral ? isolateStart : isolateEnd, -1);
                continue;
            }
            if (style.hasMarkup && !isLiteral && code == '<')
                if (const auto tag = ReadTag(codes, i)) {
                    if (tag->name == "br") add(lineEnd, length++);
                    else Apply(*tag);
                    i += tag->length - 1;
                    continue;
                }
            if (code == '\r') continue;
            needsShaping = needsShaping || (code >= firstShaped && NeedsShaping(code));
            add(style.isUpperCase ? Upper(code) : code, length++);
        }
        if (needsShaping) Shape();
    }

private:
    // Long enough for the longest text, whatever it is written in.
    static std::string_view Beginning(std::string_view text) {
        size_t end = TextLayout::maxTextLength * 4;
        if (text.size() <= end) return text;
        while ((uint8_t(text[end]) & 0xC0) == 0x80) --end; // not inside a character
        return text.substr(0, end);
    }

    void Shape() {
        std::u32string text;
        std::vector<const Font*> fonts;
        for (const Character& character : characters) {
            text += character.code;
            fonts.push_back(runs[size_t(character.run)].font);
        }
        shaped.emplace(text, fonts);
    }

    static char32_t Upper(char32_t c) {
        const bool hasUpper = (c >= 'a' && c <= 'z') || (c >= 0xE0 && c <= 0xFE && c != 0xF7);
        return hasUpper ? c - 32 : c;
    }

    // Each kind of tag has its own stack, so that they may overlap; what a start tag replaced comes back at its end.
    void Apply(const Tag& tag) {
        TextStyle run = runs.back();
        std::string kind = tag.name.starts_with("margin") ? "margin" : tag.name;
        if (tag.isEnd) {
            const auto last = std::find_if(open.rbegin(), open.rend(), [&](const auto& entry) { return entry.first == kind; });
            if (last == open.rend()) return;
            Restore(kind, last->second, run);
            open.erase(std::next(last).base());
        } else {
            open.emplace_back(kind, run);
            Start(tag, run);
        }
        const Font& base = *style.font;
        run.font = &base;
        if (run.isBold && run.font->bold) run.font = run.font->bold.get();
        if (run.isItalic && run.font->italic) run.font = run.font->italic.get();
        runs.push_back(run);
    }

    static void Restore(const std::string& kind, const TextStyle& before, TextStyle& run) {
        if (kind == "b") run.isBold = before.isBold;
        else if (kind == "i") run.isItalic = before.isItalic;
        else if (kind == "color") run.colour = before.colour;
        else if (kind == "size") run.size = before.size;
        else if (kind == "mark") run.mark = before.mark;
        else if (kind == "align") run.align = before.align;
        else if (kind == "line-height") run.lineHeight = before.lineHeight;
        else if (kind == "margin") {
            run.marginLeft = before.marginLeft;
            run.marginRight = before.marginRight;
        }
    }

    void Start(const Tag& tag, TextStyle& run) {
        if (tag.name == "b") run.isBold = true;
        else if (tag.name == "i") run.isItalic = true;
        else if (tag.name == "size") run.size = std::clamp(ReadLength(tag.value, run.size, run.size, run.size), 1.0f, 1000.0f);
        else if (tag.name == "line-height") run.lineHeight = std::max(0.0f, ReadLength(tag.value, run.size, run.size * run.font->lineHeight, 0));
        else if (tag.name == "color") {
            Colour colour = run.colour.value_or(Colour::White());
            if (Colour::Parse(tag.value, colour)) run.colour = colour;
        } else if (tag.name == "align") {
            if (const auto align = EnumValue(NamesOf(TextAlign{}), tag.value)) run.align = TextAlign(*align);
        } else if (tag.name == "mark") {
            MarkStyle mark{{1, 1, 0, 0.25f}, {}};
            Colour::Parse(tag.value, mark.colour);
            if (const size_t padding = tag.attributes.find("padding="); padding != std::string::npos) {
                std::string list = tag.attributes.substr(padding + 8);
                std::erase_if(list, [](char c) { return c == '\'' || c == '"'; });
                for (size_t i = 0, from = 0; i < 4 && from <= list.size(); ++i) {
                    const size_t comma = std::min(list.find(',', from), list.size());
                    mark.padding[i] = Value(list.substr(from, comma - from)).ToFloat();
                    from = comma + 1;
                }
            }
            run.mark = int(marks.size());
            marks.push_back(mark);
        } else { // margins
            const float margin = std::max(0.0f, ReadLength(tag.value, run.size, 0, 0));
            if (tag.name != "margin-right") run.marginLeft = margin;
            if (tag.name != "margin-left") run.marginRight = margin;
        }
    }

    const TextLayout::Style& style;
    std::vector<std::pair<std::string, TextStyle>> open;
};

bool IsBreakable(char32_t c) { return c == ' ' || c == '\t'; }
// Scripts without spaces may break anywhere.
bool IsIdeograph(char32_t c) { return (c >= 0x3040 && c <= 0x30FF) || (c >= 0x3400 && c <= 0x9FFF) || (c >= 0xAC00 && c <= 0xD7AF); }

// Fills the lines one by one.
class Setter {
public:
    Setter(TextLayout& layout, const Parser& text, const TextLayout::Style& style, float width, float height)
        : layout(layout), text(text), style(style), width(width), height(height) {}

    void Run() {
        constexpr size_t usual = 2000; // of huge texts, few may be shown
        layout.glyphs.reserve(std::min(text.characters.size(), usual));
        Piece piece = Take(0, nullptr);
        while (HasMoreAfter(piece)) {
            const Piece following = Take(piece.next, &piece);
            constexpr float tolerance = 0.5f;
            const bool isLast = -following.place.bottom > height + tolerance;
            SetLine(piece, isLast && style.endsWithDots);
            if (isLast && style.endsWithDots) return;
            piece = following;
            if (isLast) break;
        }
        SetLine(piece, false);
    }

private:
    struct Piece {
        size_t start = 0, end = 0, next = 0; // in the text; blanks between the end and the next line are not shown
        TextLayout::Line place;              // as far as it is known before the line is set
        float forcedAdvance = 0;             // to the next baseline; 0: by the fonts
    };

    const TextStyle& RunOf(const Character& c) const { return text.runs[size_t(c.run)]; }
    float AdvanceOf(size_t i) const {
        const Character& c = text.characters[i];
        const TextStyle& run = RunOf(c);
        if (c.code == '\t') return run.size * 2;
        if (text.shaped) return run.size * text.shaped->characters[i].advance; // joined letters are not spaced
        const Font::Glyph& glyph = run.font->Find(c.code);
        return run.size * (glyph.advance + (glyph.advance > 0 ? style.letterSpacing : 0));
    }
    bool IsDrawnWithLast(size_t i) const { return text.shaped && i < text.characters.size() && text.shaped->characters[i].isDrawnWithLast; }
    int IndexAt(size_t i) const {
        while (i < text.characters.size() && text.characters[i].index < 0) ++i;
        return i < text.characters.size() ? text.characters[i].index : text.length;
    }

    // An empty line follows a closing line end: there the caret can stand.
    bool HasMoreAfter(const Piece& piece) const {
        const size_t count = text.characters.size();
        return piece.next < count || (piece.start < count && text.characters.back().code == lineEnd);
    }

    // `next` becomes the first character of the following line.
    size_t FindLineEnd(size_t start, size_t& next) const {
        const auto& characters = text.characters;
        const float room = start < characters.size() ? width - RunOf(characters[start]).marginLeft - RunOf(characters[start]).marginRight : width;
        float used = 0;
        size_t breakAt = 0, afterBreak = 0; // the last chance
        for (size_t i = start; i < characters.size(); ++i) {
            const char32_t code = characters[i].code;
            if (code == lineEnd) {
                next = i + 1;
                return i;
            }
            if (IsBreakable(code) && i > start) {
                breakAt = i;
                afterBreak = i + 1;
            } else if (i > start && (IsIdeograph(code) || characters[i - 1].code == '-')) {
                breakAt = afterBreak = i;
            }
            used += AdvanceOf(i);
            constexpr float tolerance = 0.01f; // a box of just the preferred size must hold the text
            if (!style.isWrapped || used <= room + tolerance || IsBreakable(code) || i == start) continue;
            size_t cut = i;
            while (cut > start + 1 && IsDrawnWithLast(cut)) --cut;
            next = afterBreak > start ? afterBreak : cut;
            return afterBreak > start ? breakAt : cut;
        }
        next = characters.size();
        return next;
    }

    Piece Take(size_t start, const Piece* above) const {
        const auto& characters = text.characters;
        Piece piece;
        piece.start = start;
        piece.end = FindLineEnd(start, piece.next);
        while (piece.end > start && piece.end < characters.size() && characters[piece.end].code != lineEnd && IsBreakable(characters[piece.end - 1].code))
            --piece.end;

        float ascent = 0, descent = 0, lineHeight = 0;
        const auto measure = [&](const TextStyle& run) {
            ascent = std::max(ascent, run.font->ascent * run.size);
            descent = std::max(descent, run.font->descent * run.size);
            lineHeight = std::max(lineHeight, run.font->lineHeight * run.size * style.lineHeight);
        };
        for (size_t i = start; i < piece.end; ++i)
            if (i == start || characters[i].run != characters[i - 1].run) measure(RunOf(characters[i]));
        if (start == piece.end) measure(FirstStyle(piece));

        // The first line hangs from the top; the others keep the distance that their forerunner asked for.
        piece.place.baseline = !above ? -ascent : above->place.baseline - (above->forcedAdvance > 0 ? above->forcedAdvance : lineHeight);
        piece.place.top = piece.place.baseline + ascent;
        piece.place.bottom = piece.place.baseline - descent;
        piece.forcedAdvance = (piece.next > start ? RunOf(characters[piece.next - 1]) : FirstStyle(piece)).lineHeight;
        return piece;
    }
    const TextStyle& FirstStyle(const Piece& piece) const {
        return piece.start < text.characters.size() ? RunOf(text.characters[piece.start]) : text.runs.back();
    }

    struct Extent {
        size_t end = 0;
        float used = 0, room = 0;
        bool isCut = false; // dots stand for the rest
    };
    static constexpr int dotCount = 3;

    // What of a piece its line shows.
    Extent Fit(const Piece& piece, bool isCut) const {
        const TextStyle& first = FirstStyle(piece);
        Extent extent{.end = piece.end};
        for (size_t i = piece.start; i < piece.end; ++i) extent.used += AdvanceOf(i);
        extent.room = std::isfinite(width) ? width - first.marginLeft - first.marginRight : extent.used;
        constexpr float tolerance = 0.5f;
        extent.isCut = isCut || (style.endsWithDots && extent.used > extent.room + tolerance);
        if (!extent.isCut) return extent;
        const float dotAdvance = first.font->Find('.').advance * first.size;
        extent.used += dotCount * dotAdvance;
        const auto leavesOutLast = [&] {
            return extent.used > extent.room || IsBreakable(text.characters[extent.end - 1].code) || IsDrawnWithLast(extent.end);
        };
        while (extent.end > piece.start && leavesOutLast()) extent.used -= AdvanceOf(--extent.end);
        return extent;
    }

    void SetLine(const Piece& piece, bool isCut) {
        const TextStyle& first = FirstStyle(piece);
        const Extent extent = Fit(piece, isCut);
        int spaces = 0;
        for (size_t i = piece.start; i < extent.end; ++i) spaces += IsBreakable(text.characters[i].code);

        // Too long a line sticks out on the side that its alignment leaves open.
        const float slack = extent.room - extent.used;
        const TextAlign align = first.align;
        const float stretch = align == TextAlign::Justified && spaces > 0 && slack > 0 ? slack / float(spaces) : 0;
        TextLayout::Line line = piece.place;
        line.left = first.marginLeft + (align == TextAlign::Centre ? slack / 2 : align == TextAlign::Right ? slack : 0);
        line.width = stretch > 0 ? extent.room : extent.used;
        line.firstGlyph = int(layout.glyphs.size());
        line.firstCharacter = IndexAt(piece.start);
        line.lastCharacter = HasMoreAfter(piece) ? std::max(line.firstCharacter, std::min(IndexAt(piece.end), IndexAt(piece.next) - 1)) : text.length;

        Vector2 pen{line.left, line.baseline};
        const bool dotsComeFirst =
            extent.isCut && text.shaped && piece.start < text.characters.size() && text.shaped->characters[piece.start].isParagraphRightToLeft;
        if (dotsComeFirst) AddDots(piece, extent.end, pen);
        AddCharacters(piece.start, extent.end, stretch, pen);
        if (extent.isCut && !dotsComeFirst) AddDots(piece, extent.end, pen);

        line.glyphCount = int(layout.glyphs.size()) - line.firstGlyph;
        layout.size.x = std::max(layout.size.x, extent.used + first.marginLeft + first.marginRight);
        layout.size.y = std::max(layout.size.y, -line.bottom);
        layout.lines.push_back(line);
    }

    // With the grounds behind them. The pen moves on.
    void AddCharacters(size_t start, size_t end, float stretch, Vector2& pen) {
        int openMark = -1;
        float markStart = 0;
        TextLayout::Line marked; // as high as its own letters
        const std::vector<int> order = text.shaped ? text.shaped->VisualOrder(start, end) : std::vector<int>();
        for (size_t place = start; place < end; ++place) {
            const size_t i = order.empty() ? place : size_t(order[place - start]);
            const Character& c = text.characters[i];
            const TextStyle& run = RunOf(c);
            if (run.mark != openMark) {
                CloseMark(openMark, markStart, pen.x, marked);
                openMark = run.mark;
                markStart = pen.x;
                marked.top = marked.bottom = pen.y;
            }
            marked.top = std::max(marked.top, pen.y + run.font->ascent * run.size);
            marked.bottom = std::min(marked.bottom, pen.y - run.font->descent * run.size);
            if (c.index < 0) continue;
            const float advance = AdvanceOf(i) + (IsBreakable(c.code) ? stretch : 0);
            AddCharacter(i, advance, pen);
            pen.x += advance;
        }
        CloseMark(openMark, markStart, pen.x, marked);
    }

    void AddCharacter(size_t i, float advance, Vector2 place) {
        const Character& c = text.characters[i];
        const TextStyle& run = RunOf(c);
        if (!text.shaped) return AddGlyph(run.font->Find(c.code), {}, advance, c, false, place);
        const ShapedText::Character& shape = text.shaped->characters[i];
        for (int g = shape.firstGlyph; g < shape.firstGlyph + shape.glyphCount; ++g) {
            const ShapedText::Glyph& glyph = text.shaped->glyphs[size_t(g)];
            AddGlyph(glyph.glyph, glyph.offset * run.size, advance, c, shape.isRightToLeft, place);
        }
        if (shape.glyphCount <= 0 && !shape.isDrawnWithLast) AddGlyph({}, {}, advance, c, shape.isRightToLeft, place);
    }

    // In the colour of the last character before them.
    void AddDots(const Piece& piece, size_t end, Vector2& pen) {
        const auto& characters = text.characters;
        const TextStyle& first = FirstStyle(piece);
        const Font::Glyph& dot = first.font->Find('.');
        const float advance = dot.advance * first.size;
        Character last = end > piece.start ? characters[end - 1] : piece.start < characters.size() ? characters[piece.start] : Character{};
        last.code = '.';
        for (int i = 0; i < dotCount; ++i, pen.x += advance) {
            AddGlyph(dot, {}, advance, last, false, pen);
            layout.glyphs.back().size = first.size;
        }
    }

    void AddGlyph(const Font::Glyph& glyph, Vector2 offset, float advance, const Character& c, bool isRightToLeft, Vector2 place) {
        const TextStyle& run = RunOf(c);
        layout.glyphs.push_back(
            {glyph, place.x, place.y, offset, run.size, advance, run.colour.value_or(Colour::White()), run.colour.has_value(), isRightToLeft, c.index, c.code});
    }

    // Grounds are see-through: where those of two lines overlap, the later one leaves out what is covered already.
    void CloseMark(int mark, float from, float to, const TextLayout::Line& line) {
        if (mark < 0 || to <= from) return;
        const MarkStyle& markStyle = text.marks[size_t(mark)];
        const auto& [left, right, top, bottom] = markStyle.padding;
        std::vector<Rect> parts{{from - left, line.bottom - bottom, to - from + left + right, line.top - line.bottom + top + bottom}};
        if (mark != lastMark) firstOfMark = layout.marks.size();
        lastMark = mark;
        constexpr size_t reach = 8; // only the nearest lines can overlap
        const size_t count = layout.marks.size();
        for (size_t i = std::max(firstOfMark, count - std::min(count, reach)); i < count; ++i) {
            std::vector<Rect> rest;
            for (const Rect& part : parts) CutOut(part, layout.marks[i].area, rest);
            parts = std::move(rest);
        }
        for (const Rect& part : parts) layout.marks.push_back({part, markStyle.colour});
    }

    static void CutOut(const Rect& part, const Rect& hole, std::vector<Rect>& rest) {
        const float right = part.x + part.width, top = part.y + part.height;
        const float holeLeft = std::clamp(hole.x, part.x, right), holeRight = std::clamp(hole.x + hole.width, part.x, right);
        const float holeBottom = std::clamp(hole.y, part.y, top), holeTop = std::clamp(hole.y + hole.height, part.y, top);
        if (holeLeft >= holeRight || holeBottom >= holeTop) return rest.push_back(part);
        const Rect around[] = {{part.x, part.y, part.width, holeBottom - part.y},
                               {part.x, holeTop, part.width, top - holeTop},
                               {part.x, holeBottom, holeLeft - part.x, holeTop - holeBottom},
                               {holeRight, holeBottom, right - holeRight, holeTop - holeBottom}};
        for (const Rect& piece : around)
            if (piece.width > 0 && piece.height > 0) rest.push_back(piece);
    }

    TextLayout& layout;
    const Parser& text;
    const TextLayout::Style& style;
    float width, height;
    int lastMark = -1;
    size_t firstOfMark = 0;
};

} // namespace

TextLayout TextLayout::Make(std::string_view text, const Style& style, float width, float height) {
    TextLayout layout;
    const Parser parsed(text, style);
    Setter(layout, parsed, style, width, height).Run();
    return layout;
}

int TextLayout::LineOf(int character) const {
    const auto after = std::upper_bound(lines.begin(), lines.end(), character, [](int wanted, const Line& line) { return wanted < line.firstCharacter; });
    return std::max(0, int(after - lines.begin()) - 1);
}

Vector2 TextLayout::CaretPosition(int character) const {
    if (lines.empty()) return {};
    const Line& line = lines[size_t(LineOf(character))];
    const Glyph *next = nullptr, *last = nullptr;
    for (int i = line.firstGlyph; i < line.firstGlyph + line.glyphCount; ++i) {
        const Glyph& glyph = glyphs[size_t(i)];
        if (glyph.character >= character && (!next || glyph.character < next->character)) next = &glyph;
        if (!last || glyph.character >= last->character) last = &glyph;
    }
    if (next) return {next->x + (next->isRightToLeft ? next->advance : 0), line.baseline};
    if (last) return {last->x + (last->isRightToLeft ? 0 : last->advance), line.baseline};
    return {line.left, line.baseline};
}

int TextLayout::CharacterAt(Vector2 point) const {
    if (lines.empty()) return 0;
    const auto below = std::find_if(lines.begin(), lines.end(), [&](const Line& line) { return line.bottom <= point.y; });
    const Line& line = below == lines.end() ? lines.back() : *below;
    const Glyph* nearest = nullptr;
    float distance = unlimited;
    for (int i = line.firstGlyph; i < line.firstGlyph + line.glyphCount; ++i) {
        const Glyph& glyph = glyphs[size_t(i)];
        const float away = std::max({0.0f, glyph.x - point.x, point.x - glyph.x - glyph.advance});
        if (away < distance) {
            nearest = &glyph;
            distance = away;
        }
    }
    if (!nearest) return line.firstCharacter;
    if ((point.x < nearest->x + nearest->advance / 2) != nearest->isRightToLeft) return nearest->character;
    int next = line.lastCharacter;
    for (int i = line.firstGlyph; i < line.firstGlyph + line.glyphCount; ++i)
        if (glyphs[size_t(i)].character > nearest->character) next = std::min(next, glyphs[size_t(i)].character);
    return next;
}

std::vector<Rect> TextLayout::AreasOf(int from, int to) const {
    std::vector<Rect> areas;
    for (size_t l = 0; l < lines.size(); ++l) {
        const Line& line = lines[l];
        if (from >= to || line.firstCharacter >= to || line.lastCharacter < from) continue;
        const float top = l > 0 ? (lines[l - 1].bottom + line.top) / 2 : line.top;
        const float bottom = l + 1 < lines.size() ? (line.bottom + lines[l + 1].top) / 2 : line.bottom;
        const size_t first = areas.size();
        const auto add = [&](float left, float width) {
            if (areas.size() > first && std::abs(areas.back().x + areas.back().width - left) < 0.01f) areas.back().width += width;
            else areas.push_back({left, bottom, width, top - bottom});
        };
        for (int i = line.firstGlyph; i < line.firstGlyph + line.glyphCount; ++i) {
            const Glyph& glyph = glyphs[size_t(i)];
            const bool isFurther = i > line.firstGlyph && glyphs[size_t(i) - 1].character == glyph.character; // of the same character
            if (glyph.character >= from && glyph.character < to && !isFurther) add(glyph.x, glyph.advance);
        }
        // A line end has no glyph, and shows as a narrow piece.
        const float lineEndWidth = (line.top - line.bottom) / 5;
        if (l + 1 < lines.size() && line.lastCharacter >= from && line.lastCharacter < to) add(line.left + line.width, lineEndWidth);
    }
    return areas;
}

std::string WithoutMarkup(std::string_view text, bool hasMarkup) {
    static const Font none;
    TextLayout::Style style;
    style.font = &none;
    style.hasMarkup = hasMarkup;
    const Parser parsed(text, style);
    std::u32string plain;
    for (const Character& character : parsed.characters)
        if (character.index >= 0) plain.push_back(character.code);
    return EncodeUtf8(plain);
}

std::string LiteralText(std::string_view text) {
    std::u32string result{literalStart};
    for (const char32_t c : DecodeUtf8(text)) {
        const bool turnsOthers = (c >= 0x202A && c <= 0x202E) || (c >= 0x2066 && c <= 0x2069); // over the end of the text
        if (turnsOthers || c == literalStart || c == literalEnd) continue;
        const bool endsLine = c < 0x20 || c == 0x85 || c == 0x2028 || c == 0x2029;
        result += endsLine ? U' ' : c;
    }
    return EncodeUtf8(result + literalEnd);
}

} // namespace engine
