#include "engine/ui/TextLayout.h"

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

constexpr char32_t invisibleMark = 0x200B; // after "<": no tag follows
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
    int index; // in the plain text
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
    const size_t end = text.find(U'>', start);
    if (end == std::u32string_view::npos || end - start > longestTag || end == start + 1) return {};
    std::string inner = EncodeUtf8(text.substr(start + 1, end - start - 1));
    Tag tag;
    tag.length = end - start + 1;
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

    Parser(std::string_view text, const TextLayout::Style& style) : style(style) {
        TextStyle first;
        first.font = style.font;
        first.size = style.size;
        first.align = style.align;
        runs.push_back(first);
        const std::u32string codes = DecodeUtf8(text);
        int index = 0;
        for (size_t i = 0; i < codes.size(); ++i) {
            if (style.hasMarkup && codes[i] == '<')
                if (const auto tag = ReadTag(codes, i)) {
                    if (tag->name == "br") characters.push_back({lineEnd, int(runs.size()) - 1, index++});
                    else Apply(*tag);
                    i += tag->length - 1;
                    continue;
                }
            if (codes[i] == '\r' || (style.hasMarkup && codes[i] == invisibleMark)) continue;
            characters.push_back({style.isUpperCase ? Upper(codes[i]) : codes[i], int(runs.size()) - 1, index++});
        }
    }

private:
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
    Setter(TextLayout& layout, const Parser& text, const TextLayout::Style& style, float width) :
        layout(layout), text(text), style(style), width(width) {}

    void Run() {
        const size_t count = text.characters.size();
        size_t next = 0;
        do {
            const size_t start = next;
            const size_t end = FindLineEnd(start, next);
            SetLine(start, end, next);
        } while (next < count);
        // An empty line follows a closing line end: there the caret can stand.
        if (count > 0 && text.characters.back().code == lineEnd) SetLine(count, count, count);
    }

private:
    const TextStyle& RunOf(const Character& c) const { return text.runs[size_t(c.run)]; }
    const Font::Glyph& GlyphOf(const Character& c) const { return RunOf(c).font->Find(c.code); }
    float AdvanceOf(const Character& c) const {
        const TextStyle& run = RunOf(c);
        const Font::Glyph& glyph = GlyphOf(c);
        return c.code == '\t' ? run.size * 2 : run.size * (glyph.advance + (glyph.advance > 0 ? style.letterSpacing : 0));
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
            used += AdvanceOf(characters[i]);
            constexpr float tolerance = 0.01f; // a box of just the preferred size must hold the text
            if (!style.isWrapped || used <= room + tolerance || IsBreakable(code) || i == start) continue;
            next = afterBreak > start ? afterBreak : i;
            return afterBreak > start ? breakAt : i;
        }
        next = characters.size();
        return next;
    }

    void SetLine(size_t start, size_t end, size_t next) {
        const auto& characters = text.characters;
        while (end > start && end < characters.size() && characters[end].code != lineEnd && IsBreakable(characters[end - 1].code)) --end;
        const TextStyle& first = start < characters.size() ? RunOf(characters[start]) : text.runs.back();
        float ascent = 0, descent = 0, lineHeight = 0, used = 0;
        int spaces = 0;
        const auto measure = [&](const TextStyle& run) {
            ascent = std::max(ascent, run.font->ascent * run.size);
            descent = std::max(descent, run.font->descent * run.size);
            lineHeight = std::max(lineHeight, run.font->lineHeight * run.size * style.lineHeight);
        };
        for (size_t i = start; i < end; ++i) {
            measure(RunOf(characters[i]));
            used += AdvanceOf(characters[i]);
            spaces += IsBreakable(characters[i].code);
        }
        if (start == end) measure(first);

        TextLayout::Line line;
        // The first line hangs from the top; the others keep the distance that their forerunner asked for.
        line.baseline = layout.lines.empty() ? -ascent : layout.lines.back().baseline - (forcedAdvance > 0 ? forcedAdvance : lineHeight);
        line.top = line.baseline + ascent;
        line.bottom = line.baseline - descent;
        const TextStyle& last = next > start && next <= characters.size() ? RunOf(characters[next - 1]) : first;
        forcedAdvance = last.lineHeight;

        const bool isBounded = std::isfinite(width);
        const float room = isBounded ? width - first.marginLeft - first.marginRight : used;
        // Too long a line sticks out on the side that its alignment leaves open.
        const float slack = room - used;
        const TextAlign align = first.align;
        float x = first.marginLeft + (align == TextAlign::Centre ? slack / 2 : align == TextAlign::Right ? slack : 0);
        const float stretch = align == TextAlign::Justified && spaces > 0 && slack > 0 ? slack / float(spaces) : 0;
        line.left = x;
        line.width = stretch > 0 ? room : used;
        line.firstGlyph = int(layout.glyphs.size());
        int openMark = -1;
        float markStart = 0;
        TextLayout::Line marked; // as high as its own letters
        for (size_t i = start; i < end; ++i) {
            const TextStyle& run = RunOf(characters[i]);
            if (run.mark != openMark) {
                CloseMark(openMark, markStart, x, marked);
                openMark = run.mark;
                markStart = x;
                marked.top = marked.bottom = line.baseline;
            }
            marked.top = std::max(marked.top, line.baseline + run.font->ascent * run.size);
            marked.bottom = std::min(marked.bottom, line.baseline - run.font->descent * run.size);
            const float advance = AdvanceOf(characters[i]) + (IsBreakable(characters[i].code) ? stretch : 0);
            layout.glyphs.push_back({GlyphOf(characters[i]), x, line.baseline, run.size, advance, run.colour.value_or(Colour::White()), run.colour.has_value(),
                                     characters[i].index, characters[i].code});
            x += advance;
        }
        CloseMark(openMark, markStart, x, marked);
        line.glyphCount = int(layout.glyphs.size()) - line.firstGlyph;
        layout.size.x = std::max(layout.size.x, used + first.marginLeft + first.marginRight);
        layout.size.y = std::max(layout.size.y, -line.bottom);
        layout.lines.push_back(line);
    }

    void CloseMark(int mark, float from, float to, const TextLayout::Line& line) {
        if (mark < 0 || to <= from) return;
        const MarkStyle& style = text.marks[size_t(mark)];
        const auto& [left, right, top, bottom] = style.padding;
        layout.marks.push_back({{from - left, line.bottom - bottom, to - from + left + right, line.top - line.bottom + top + bottom}, style.colour});
    }

    TextLayout& layout;
    const Parser& text;
    const TextLayout::Style& style;
    float width;
    float forcedAdvance = 0; // to the next baseline; 0: by the fonts
};

} // namespace

TextLayout TextLayout::Make(std::string_view text, const Style& style, float width) {
    TextLayout layout;
    const Parser parsed(text, style);
    Setter(layout, parsed, style, width).Run();
    return layout;
}

void TextLayout::Shorten(Vector2 box, const Style& style) {
    constexpr float tolerance = 0.5f;
    size_t shown = 0;
    while (shown < lines.size() && (shown == 0 || -lines[shown].bottom <= box.y + tolerance)) ++shown;
    const auto isTooWide = [&](const Line& line) { return line.width > box.x + tolerance; };
    const auto cut = [&](Line& line) {
        const float shift = std::min(line.left, 0.0f);
        line.left -= shift;
        for (int i = line.firstGlyph; i < line.firstGlyph + line.glyphCount; ++i) glyphs[size_t(i)].x -= shift;
        const Font::Glyph& dot = style.font->Find('.');
        const float size = line.glyphCount ? glyphs[size_t(line.firstGlyph)].size : style.size;
        const float dots = 3 * dot.advance * size;
        size_t end = size_t(line.firstGlyph + line.glyphCount);
        while (end > size_t(line.firstGlyph) && glyphs[end - 1].x + glyphs[end - 1].advance - line.left + dots > box.x) --end;
        while (end > size_t(line.firstGlyph) && IsBreakable(glyphs[end - 1].code)) --end;
        Glyph last = end > size_t(line.firstGlyph) ? glyphs[end - 1] : Glyph{dot, line.left, line.baseline, size, 0};
        float x = end > size_t(line.firstGlyph) ? last.x + last.advance : line.left;
        std::vector<Glyph> tail;
        for (int i = 0; i < 3; ++i, x += dot.advance * size) {
            last.glyph = dot;
            last.code = '.';
            last.x = x;
            last.advance = dot.advance * size;
            tail.push_back(last);
        }
        const size_t oldEnd = size_t(line.firstGlyph + line.glyphCount);
        glyphs.erase(glyphs.begin() + std::ptrdiff_t(end), glyphs.begin() + std::ptrdiff_t(oldEnd));
        glyphs.insert(glyphs.begin() + std::ptrdiff_t(end), tail.begin(), tail.end());
        const int change = int(end + 3) - int(oldEnd);
        line.glyphCount += change;
        line.width = x - line.left;
        for (Line& other : lines)
            if (&other != &line && other.firstGlyph > line.firstGlyph) other.firstGlyph += change;
    };
    if (shown < lines.size()) {
        glyphs.resize(size_t(lines[shown].firstGlyph));
        lines.resize(shown);
        if (!isTooWide(lines.back())) cut(lines.back());
        size.y = -lines.back().bottom;
    }
    for (Line& line : lines)
        if (isTooWide(line)) cut(line);
    size.x = 0;
    for (const Line& line : lines) size.x = std::max(size.x, line.width);
}

Vector2 TextLayout::CaretPosition(int character) const {
    for (const Line& line : lines)
        for (int i = line.firstGlyph; i < line.firstGlyph + line.glyphCount; ++i)
            if (glyphs[size_t(i)].character >= character) return {glyphs[size_t(i)].x, line.baseline};
    if (lines.empty()) return {};
    const Line& last = lines.back();
    if (last.glyphCount == 0) return {last.left, last.baseline};
    return {glyphs.back().x + glyphs.back().advance, last.baseline};
}

int TextLayout::CharacterAt(Vector2 point) const {
    if (lines.empty() || glyphs.empty()) return 0;
    const auto below = std::find_if(lines.begin(), lines.end(), [&](const Line& line) { return line.bottom <= point.y; });
    const Line& line = below == lines.end() ? lines.back() : *below;
    for (int i = line.firstGlyph; i < line.firstGlyph + line.glyphCount; ++i)
        if (glyphs[size_t(i)].x + glyphs[size_t(i)].advance / 2 > point.x) return glyphs[size_t(i)].character;
    const int last = line.firstGlyph + line.glyphCount - 1;
    return last >= 0 ? glyphs[size_t(last)].character + 1 : 0;
}

std::string WithoutMarkup(std::string_view text) {
    static const Font none;
    TextLayout::Style style;
    style.font = &none;
    style.hasMarkup = true;
    const Parser parsed(text, style);
    std::u32string plain;
    for (const Character& character : parsed.characters) plain.push_back(character.code);
    return EncodeUtf8(plain);
}

std::string LiteralText(std::string_view text) {
    std::string result;
    for (const char c : text) {
        result += c;
        if (c == '<') result += EncodeUtf8(std::u32string_view(&invisibleMark, 1));
    }
    return result;
}

} // namespace engine
