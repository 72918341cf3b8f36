#include "engine/ui/TextLayout.h"

#include "engine/ui/TextMarkup.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <span>

namespace engine {

std::span<const EnumName> NamesOf(TextAlign) {
    static constexpr EnumName names[] = {{0, "left"}, {1, "centre"}, {1, "center"}, {2, "right"}, {3, "justified"}, {3, "flush"}};
    return names;
}

namespace {

bool IsSpace(char32_t c) { return c == ' ' || c == '\t'; }

// Returns true for Japanese, Chinese and Korean characters. Lines may be wrapped between any two of them, because these scripts use few or no spaces.
bool IsEastAsian(char32_t c) { return (c >= 0x3040 && c <= 0x30FF) || (c >= 0x3400 && c <= 0x9FFF) || (c >= 0xAC00 && c <= 0xD7AF); }

// Returns the parts of `area` that `hole` doesn't cover.
std::vector<Rect> CutOut(const Rect& area, const Rect& hole) {
    const float right = area.x + area.width, top = area.y + area.height;
    const float holeLeft = std::clamp(hole.x, area.x, right), holeRight = std::clamp(hole.x + hole.width, area.x, right);
    const float holeBottom = std::clamp(hole.y, area.y, top), holeTop = std::clamp(hole.y + hole.height, area.y, top);
    const bool isUntouched = holeLeft >= holeRight || holeBottom >= holeTop;
    if (isUntouched) return {area};
    const Rect below{area.x, area.y, area.width, holeBottom - area.y};
    const Rect above{area.x, holeTop, area.width, top - holeTop};
    const Rect beforeHole{area.x, holeBottom, holeLeft - area.x, holeTop - holeBottom};
    const Rect afterHole{holeRight, holeBottom, right - holeRight, holeTop - holeBottom};
    std::vector<Rect> parts;
    for (const Rect& part : {below, above, beforeHole, afterHole})
        if (part.width > 0 && part.height > 0) parts.push_back(part);
    return parts;
}

// Arranges the lines of a text from top to bottom. Each line is first measured, and then its glyphs are placed.
class Typesetter {
public:
    Typesetter(const ParsedText& text, const TextLayout::Style& style, float width, float height) : text(text), style(style), width(width), height(height) {}

    TextLayout CreateLayout() {
        constexpr size_t maxReservedGlyphs = 2000; // most of a huge text may not fit into the box
        layout.glyphs.reserve(std::min(text.characters.size(), maxReservedGlyphs));
        MeasuredLine line = MeasureLine(0, nullptr);
        while (HasLineAfter(line)) {
            const MeasuredLine nextLine = MeasureLine(line.nextLineStart, &line);
            constexpr float tolerance = 0.5f;
            const bool isNextLineTooLow = -nextLine.bounds.bottom > height + tolerance;
            if (isNextLineTooLow && style.endsWithDots) {
                PlaceLine(line, LineEnd::Dots);
                return std::move(layout);
            }
            PlaceLine(line, LineEnd::Normal);
            line = nextLine;
            if (isNextLineTooLow) break; // this line is still placed, to show that there is more text
        }
        PlaceLine(line, LineEnd::Normal);
        return std::move(layout);
    }

private:
    // All positions in the text are indices of ParsedText::characters.
    struct LineRange {
        size_t start = 0, end = 0;
        size_t nextLineStart = 0; // start of the next line; spaces between `end` and `nextLineStart` aren't shown
    };
    struct MeasuredLine : LineRange {
        TextLayout::Line bounds;          // only top, baseline and bottom are set
        float distanceToNextBaseline = 0; // set by a <line-height> tag; 0: the normal line height of the next line
    };
    enum class LineEnd { Normal, Dots }; // Dots: the rest of the text is replaced by dots

    // ---- characters ----

    float AdvanceOf(size_t i) const {
        const char32_t code = text.characters[i].code;
        const TextRun& run = text.RunOf(i);
        if (code == '\t') return run.size * 2;
        if (text.shaped) return run.size * text.shaped->characters[i].advance; // no letter spacing, because letters can be joined
        const float advance = run.font->FindGlyph(code).advance;
        return run.size * (advance + (advance > 0 ? style.letterSpacing : 0));
    }

    bool IsDrawnWithPrevious(size_t i) const { return text.shaped && i < text.characters.size() && text.shaped->characters[i].isDrawnWithPrevious; }

    // Returns the index in the text without markup. Invisible characters have the index of the next visible character.
    int PlainTextIndex(size_t i) const {
        while (i < text.characters.size() && text.characters[i].index < 0) ++i;
        return i < text.characters.size() ? text.characters[i].index : text.plainTextLength;
    }

    const TextRun& FirstRunOf(const LineRange& line) const { return line.start < text.characters.size() ? text.RunOf(line.start) : text.runs.back(); }

    // ---- measuring lines ----

    // If the text ends with a line break, an empty line follows, where the caret can stand.
    bool HasLineAfter(const LineRange& line) const {
        const size_t characterCount = text.characters.size();
        return line.nextLineStart < characterCount || (line.start < characterCount && text.characters.back().code == lineBreak);
    }

    // Returns the line from `start` to the character before i. Returns nothing if a line must not end there.
    std::optional<LineRange> FindBreakAt(size_t i, size_t start) const {
        if (i == start) return std::nullopt;
        const char32_t code = text.characters[i].code;
        if (IsSpace(code)) return LineRange{.start = start, .end = i, .nextLineStart = i + 1};
        const bool canBreakBefore = IsEastAsian(code) || text.characters[i - 1].code == '-';
        if (canBreakBefore) return LineRange{.start = start, .end = i, .nextLineStart = i};
        return std::nullopt;
    }

    // Breaks a single word that is longer than the line. `i` is the first character that doesn't fit.
    LineRange BreakWord(size_t i, size_t start) const {
        size_t end = i;
        while (end > start + 1 && IsDrawnWithPrevious(end)) --end;
        return {.start = start, .end = end, .nextLineStart = end};
    }

    LineRange FindLineRange(size_t start) const {
        const auto& characters = text.characters;
        float availableWidth = width;
        if (start < characters.size()) availableWidth = width - text.RunOf(start).marginLeft - text.RunOf(start).marginRight;
        constexpr float tolerance = 0.01f; // for rounding errors, because a box is often exactly as wide as its text
        float usedWidth = 0;
        std::optional<LineRange> rangeToLastBreak; // the line if the next word doesn't fit
        for (size_t i = start; i < characters.size(); ++i) {
            const char32_t code = characters[i].code;
            if (code == lineBreak) return {.start = start, .end = i, .nextLineStart = i + 1};
            const std::optional<LineRange> rangeToHere = FindBreakAt(i, start);
            if (rangeToHere) rangeToLastBreak = rangeToHere;

            usedWidth += AdvanceOf(i);
            const bool isTooWide = usedWidth > availableWidth + tolerance && !IsSpace(code);
            const bool mustWrap = style.isWrapped && isTooWide && i > start;
            if (mustWrap) return rangeToLastBreak ? *rangeToLastBreak : BreakWord(i, start);
        }
        return {.start = start, .end = characters.size(), .nextLineStart = characters.size()};
    }

    LineRange WithoutSpacesAtEnd(LineRange line) const {
        const bool isWrapped = line.end < text.characters.size() && text.characters[line.end].code != lineBreak;
        while (isWrapped && line.end > line.start && IsSpace(text.characters[line.end - 1].code)) --line.end;
        return line;
    }

    MeasuredLine MeasureLine(size_t start, const MeasuredLine* previousLine) const {
        MeasuredLine line{WithoutSpacesAtEnd(FindLineRange(start))};

        float ascent = 0, descent = 0, lineHeight = 0; // the largest values of all fonts in the line
        const auto considerRun = [&](const TextRun& run) {
            ascent = std::max(ascent, run.font->ascent * run.size);
            descent = std::max(descent, run.font->descent * run.size);
            lineHeight = std::max(lineHeight, run.font->lineHeight * run.size * style.lineHeight);
        };
        const bool isEmpty = line.start == line.end;
        if (isEmpty) considerRun(FirstRunOf(line));
        for (size_t i = line.start; i < line.end; ++i) {
            const bool startsRun = i == line.start || text.characters[i].run != text.characters[i - 1].run;
            if (startsRun) considerRun(text.RunOf(i));
        }

        TextLayout::Line& bounds = line.bounds;
        bounds.baseline = -ascent;
        if (previousLine) {
            const float distance = previousLine->distanceToNextBaseline > 0 ? previousLine->distanceToNextBaseline : lineHeight;
            bounds.baseline = previousLine->bounds.baseline - distance;
        }
        bounds.top = bounds.baseline + ascent;
        bounds.bottom = bounds.baseline - descent;
        const TextRun& lastRun = line.nextLineStart > line.start ? text.RunOf(line.nextLineStart - 1) : FirstRunOf(line);
        line.distanceToNextBaseline = lastRun.lineHeight;
        return line;
    }

    // ---- placing glyphs ----

    static constexpr int dotCount = 3;

    struct VisiblePart {
        size_t end = 0; // the first character of the line that isn't shown
        float usedWidth = 0, availableWidth = 0;
        bool endsWithDots = false;
    };

    VisiblePart FindVisiblePart(const MeasuredLine& line, LineEnd lineEnd) const {
        const TextRun& firstRun = FirstRunOf(line);
        VisiblePart part{.end = line.end};
        for (size_t i = line.start; i < line.end; ++i) part.usedWidth += AdvanceOf(i);
        part.availableWidth = std::isfinite(width) ? width - firstRun.marginLeft - firstRun.marginRight : part.usedWidth;
        constexpr float tolerance = 0.5f;
        const bool isTooWide = part.usedWidth > part.availableWidth + tolerance;
        part.endsWithDots = lineEnd == LineEnd::Dots || (style.endsWithDots && isTooWide);
        if (!part.endsWithDots) return part;

        // Remove characters until there is room for the dots. The dots must not follow a space or half of a character.
        const float dotAdvance = firstRun.font->FindGlyph('.').advance * firstRun.size;
        part.usedWidth += dotCount * dotAdvance;
        const auto mustRemoveLastCharacter = [&] {
            return part.usedWidth > part.availableWidth || IsSpace(text.characters[part.end - 1].code) || IsDrawnWithPrevious(part.end);
        };
        while (part.end > line.start && mustRemoveLastCharacter()) {
            --part.end;
            part.usedWidth -= AdvanceOf(part.end);
        }
        return part;
    }

    int CountSpaces(size_t start, size_t end) const {
        int spaceCount = 0;
        for (size_t i = start; i < end; ++i)
            if (IsSpace(text.characters[i].code)) ++spaceCount;
        return spaceCount;
    }

    int LastCaretIndexOf(const LineRange& line) const {
        if (!HasLineAfter(line)) return text.plainTextLength;
        const int lastIndex = std::min(PlainTextIndex(line.end), PlainTextIndex(line.nextLineStart) - 1);
        return std::max(PlainTextIndex(line.start), lastIndex);
    }

    // Returns true if only a part of a name from LiteralText lies between the two positions. LiteralText puts names between two invisible characters.
    bool ContainsOnlyStartOfName(size_t start, size_t end) const {
        const auto isInvisible = [this](size_t i) { return text.characters[i].index < 0; };
        const size_t nameStart = start + 1;
        if (nameStart >= end || !isInvisible(start)) return false;
        for (size_t i = nameStart; i < end; ++i)
            if (isInvisible(i)) return false;
        return true;
    }

    // Returns true if the dots belong to the left of the line's visible characters. `end` is the first character that isn't shown.
    bool AreDotsOnLeft(const LineRange& line, size_t end) const {
        if (!text.shaped || line.start >= text.characters.size()) return false;
        // A name has its own writing direction, which can differ from that of the text around it.
        if (ContainsOnlyStartOfName(line.start, end)) return text.shaped->characters[line.start + 1].isRightToLeft;
        return text.shaped->characters[line.start].isParagraphRightToLeft;
    }

    void PlaceLine(const MeasuredLine& measuredLine, LineEnd lineEnd) {
        const TextRun& firstRun = FirstRunOf(measuredLine);
        const VisiblePart part = FindVisiblePart(measuredLine, lineEnd);
        const int spaceCount = CountSpaces(measuredLine.start, part.end);
        const float unusedWidth = part.availableWidth - part.usedWidth; // negative if the line is too long
        const bool isJustified = firstRun.align == TextAlign::Justified && spaceCount > 0 && unusedWidth > 0;
        const float extraSpaceWidth = isJustified ? unusedWidth / float(spaceCount) : 0;

        TextLayout::Line line = measuredLine.bounds;
        line.left = firstRun.marginLeft;
        if (firstRun.align == TextAlign::Centre) line.left += unusedWidth / 2;
        if (firstRun.align == TextAlign::Right) line.left += unusedWidth;
        line.width = isJustified ? part.availableWidth : part.usedWidth;
        line.firstCharacter = PlainTextIndex(measuredLine.start);
        line.lastCharacter = LastCaretIndexOf(measuredLine);

        line.firstGlyph = int(layout.glyphs.size());
        const bool areDotsOnLeft = part.endsWithDots && AreDotsOnLeft(measuredLine, part.end);
        Vector2 pen{line.left, line.baseline};
        if (areDotsOnLeft) pen.x = AddDots(measuredLine, part.end, pen);
        pen.x = AddCharacters(measuredLine.start, part.end, extraSpaceWidth, pen);
        if (part.endsWithDots && !areDotsOnLeft) AddDots(measuredLine, part.end, pen);
        line.glyphCount = int(layout.glyphs.size()) - line.firstGlyph;

        layout.size.x = std::max(layout.size.x, part.usedWidth + firstRun.marginLeft + firstRun.marginRight);
        layout.size.y = std::max(layout.size.y, -line.bottom);
        layout.lines.push_back(line);
    }

    // Adds the glyphs of a line and the highlights behind them. Returns the x position after the last glyph.
    float AddCharacters(size_t start, size_t end, float extraSpaceWidth, Vector2 pen) {
        std::vector<int> visualOrder; // empty if the characters are drawn in the order of the text
        if (text.shaped) visualOrder = text.shaped->VisualOrder(start, end);
        MarkedPart markedPart;
        for (size_t drawn = 0; drawn < end - start; ++drawn) {
            const size_t i = visualOrder.empty() ? start + drawn : size_t(visualOrder[drawn]);
            const ParsedText::Character& character = text.characters[i];
            const TextRun& run = text.RunOf(i);
            if (run.mark != markedPart.mark) {
                AddMark(markedPart, pen.x);
                markedPart = {.mark = run.mark, .left = pen.x, .top = pen.y, .bottom = pen.y};
            }
            markedPart.top = std::max(markedPart.top, pen.y + run.font->ascent * run.size);
            markedPart.bottom = std::min(markedPart.bottom, pen.y - run.font->descent * run.size);

            const bool isInvisible = character.index < 0;
            if (isInvisible) continue;
            const float advance = AdvanceOf(i) + (IsSpace(character.code) ? extraSpaceWidth : 0);
            AddCharacter(i, advance, pen);
            pen.x += advance;
        }
        AddMark(markedPart, pen.x);
        return pen.x;
    }

    void AddCharacter(size_t i, float advance, Vector2 pen) {
        const ParsedText::Character& character = text.characters[i];
        const TextRun& run = text.RunOf(i);
        if (!text.shaped) {
            AddGlyph(run.font->FindGlyph(character.code), character, advance, pen);
            return;
        }
        const ShapedText::Character& shapedCharacter = text.shaped->characters[i];
        for (int g = shapedCharacter.firstGlyph; g < shapedCharacter.firstGlyph + shapedCharacter.glyphCount; ++g) {
            const ShapedText::Glyph& shapedGlyph = text.shaped->glyphs[size_t(g)];
            TextLayout::Glyph& glyph = AddGlyph(shapedGlyph.glyph, character, advance, pen);
            glyph.offset = shapedGlyph.offset * run.size;
            glyph.isRightToLeft = shapedCharacter.isRightToLeft;
        }
        // The caret can only stand before characters that have a glyph.
        const bool needsEmptyGlyph = shapedCharacter.glyphCount <= 0 && !shapedCharacter.isDrawnWithPrevious;
        if (needsEmptyGlyph) {
            TextLayout::Glyph& emptyGlyph = AddGlyph({}, character, advance, pen);
            emptyGlyph.isRightToLeft = shapedCharacter.isRightToLeft;
        }
    }

    // Adds the dots that replace the characters of a line from `end` on. They have the colour of the character before them. Returns the x position after the
    // last dot.
    float AddDots(const LineRange& line, size_t end, Vector2 pen) {
        const TextRun& firstRun = FirstRunOf(line);
        const Font::Glyph& dot = firstRun.font->FindGlyph('.');
        const float advance = dot.advance * firstRun.size;
        ParsedText::Character character;
        if (end > line.start) character = text.characters[end - 1];
        else if (line.start < text.characters.size()) character = text.characters[line.start];
        character.code = '.';
        for (int i = 0; i < dotCount; ++i) {
            TextLayout::Glyph& glyph = AddGlyph(dot, character, advance, pen);
            glyph.size = firstRun.size;
            pen.x += advance;
        }
        return pen.x;
    }

    TextLayout::Glyph& AddGlyph(const Font::Glyph& fontGlyph, const ParsedText::Character& character, float advance, Vector2 pen) {
        const TextRun& run = text.runs[size_t(character.run)];
        TextLayout::Glyph& glyph = layout.glyphs.emplace_back();
        glyph.glyph = fontGlyph;
        glyph.x = pen.x;
        glyph.y = pen.y;
        glyph.size = run.size;
        glyph.advance = advance;
        glyph.colour = run.colour.value_or(Colour::White());
        glyph.hasOwnColour = run.colour.has_value();
        glyph.character = character.index;
        glyph.code = character.code;
        return glyph;
    }

    // ---- highlights ----

    // A part of a line that is highlighted by the same <mark> tag. It is as high as its letters, not as the whole line.
    struct MarkedPart {
        int mark = -1; // index of the tag; -1: the part isn't highlighted
        float left = 0, top = 0, bottom = 0;
    };

    void AddMark(const MarkedPart& part, float right) {
        if (part.mark < 0 || right <= part.left) return;
        const ParsedText::MarkStyle& markStyle = text.marks[size_t(part.mark)];
        const auto& [leftPadding, rightPadding, topPadding, bottomPadding] = markStyle.padding;
        const Rect paddedArea{part.left - leftPadding, part.bottom - bottomPadding, right - part.left + leftPadding + rightPadding,
                              part.top - part.bottom + topPadding + bottomPadding};
        if (part.mark != lastMark) firstAreaOfMark = layout.marks.size();
        lastMark = part.mark;
        for (const Rect& area : WithoutCoveredParts(paddedArea)) layout.marks.push_back({area, markStyle.colour});
    }

    // Returns the parts of a new highlight that the same tag hasn't highlighted yet. With padding, the highlights of neighbouring lines can overlap. The
    // overlap would be visible, because highlights are translucent.
    std::vector<Rect> WithoutCoveredParts(const Rect& newArea) const {
        std::vector<Rect> areas{newArea};
        constexpr size_t maxComparedAreas = 8; // only the most recent highlights can overlap
        const size_t areaCount = layout.marks.size();
        const size_t firstCompared = std::max(firstAreaOfMark, areaCount - std::min(areaCount, maxComparedAreas));
        for (size_t i = firstCompared; i < areaCount; ++i) {
            std::vector<Rect> uncoveredAreas;
            for (const Rect& area : areas) {
                const std::vector<Rect> parts = CutOut(area, layout.marks[i].area);
                uncoveredAreas.insert(uncoveredAreas.end(), parts.begin(), parts.end());
            }
            areas = std::move(uncoveredAreas);
        }
        return areas;
    }

    const ParsedText& text;
    const TextLayout::Style& style;
    const float width, height;
    TextLayout layout;
    int lastMark = -1;          // the tag of the last highlight that was added
    size_t firstAreaOfMark = 0; // index of the first highlight that was added for this tag
};

} // namespace

TextLayout TextLayout::Make(std::string_view text, const Style& style, float width, float height) {
    const ParsedText parsed = ParseText(text, style);
    return Typesetter(parsed, style, width, height).CreateLayout();
}

// ---- positions of characters ----

static std::span<const TextLayout::Glyph> GlyphsOf(const TextLayout& layout, const TextLayout::Line& line) {
    return std::span(layout.glyphs).subspan(size_t(line.firstGlyph), size_t(line.glyphCount));
}

// Returns the glyph whose character is nearest to a horizontal position, or null if the line is empty.
static const TextLayout::Glyph* FindNearestGlyph(const TextLayout& layout, const TextLayout::Line& line, float x) {
    const TextLayout::Glyph* nearest = nullptr;
    float nearestDistance = TextLayout::unlimited;
    for (const TextLayout::Glyph& glyph : GlyphsOf(layout, line)) {
        const float distance = std::max({0.0f, glyph.x - x, x - glyph.x - glyph.advance});
        if (distance < nearestDistance) {
            nearest = &glyph;
            nearestDistance = distance;
        }
    }
    return nearest;
}

int TextLayout::LineWithCaret(int caretIndex) const {
    int lineWithCaret = 0;
    for (int line = 0; line < int(lines.size()); ++line)
        if (lines[size_t(line)].firstCharacter <= caretIndex) lineWithCaret = line;
    return lineWithCaret;
}

Vector2 TextLayout::CaretPosition(int caretIndex) const {
    if (lines.empty()) return {};
    const Line& line = lines[size_t(LineWithCaret(caretIndex))];
    const Glyph* afterCaret = nullptr; // the glyph of the first character after the caret
    const Glyph* last = nullptr;       // the glyph of the last character in the line
    for (const Glyph& glyph : GlyphsOf(*this, line)) {
        if (glyph.character >= caretIndex && (!afterCaret || glyph.character < afterCaret->character)) afterCaret = &glyph;
        if (!last || glyph.character >= last->character) last = &glyph;
    }
    if (afterCaret) return {afterCaret->x + (afterCaret->isRightToLeft ? afterCaret->advance : 0), line.baseline};
    if (last) return {last->x + (last->isRightToLeft ? 0 : last->advance), line.baseline};
    return {line.left, line.baseline};
}

int TextLayout::CaretIndexAt(Vector2 point) const {
    if (lines.empty()) return 0;
    const auto lineAtPoint = std::find_if(lines.begin(), lines.end(), [&](const Line& line) { return line.bottom <= point.y; });
    const Line& line = lineAtPoint == lines.end() ? lines.back() : *lineAtPoint;

    const Glyph* nearest = FindNearestGlyph(*this, line, point.x);
    if (!nearest) return line.firstCharacter;
    const bool isLeftHalf = point.x < nearest->x + nearest->advance / 2;
    const bool isBeforeCharacter = isLeftHalf != nearest->isRightToLeft;
    if (isBeforeCharacter) return nearest->character;

    int nextCharacter = line.lastCharacter;
    for (const Glyph& glyph : GlyphsOf(*this, line))
        if (glyph.character > nearest->character) nextCharacter = std::min(nextCharacter, glyph.character);
    return nextCharacter;
}

std::vector<Rect> TextLayout::AreasOfCharacters(int from, int to) const {
    std::vector<Rect> areas;
    if (from >= to) return areas;
    for (size_t lineIndex = 0; lineIndex < lines.size(); ++lineIndex) {
        const Line& line = lines[lineIndex];
        if (line.firstCharacter >= to || line.lastCharacter < from) continue;
        // The areas of neighbouring lines meet halfway between the lines.
        const bool isLastLine = lineIndex + 1 == lines.size();
        const float top = lineIndex > 0 ? (lines[lineIndex - 1].bottom + line.top) / 2 : line.top;
        const float bottom = isLastLine ? line.bottom : (line.bottom + lines[lineIndex + 1].top) / 2;

        const size_t firstAreaOfLine = areas.size();
        const auto addArea = [&](float left, float width) {
            constexpr float tolerance = 0.01f;
            const bool continuesLastArea = areas.size() > firstAreaOfLine && std::abs(areas.back().x + areas.back().width - left) < tolerance;
            if (continuesLastArea) areas.back().width += width;
            else areas.push_back({left, bottom, width, top - bottom});
        };
        for (int i = line.firstGlyph; i < line.firstGlyph + line.glyphCount; ++i) {
            const Glyph& glyph = glyphs[size_t(i)];
            const bool isSameCharacterAsBefore = i > line.firstGlyph && glyphs[size_t(i) - 1].character == glyph.character;
            const bool isInRange = glyph.character >= from && glyph.character < to;
            if (isInRange && !isSameCharacterAsBefore) addArea(glyph.x, glyph.advance);
        }
        // The line break after a line has no glyph. Show it as a narrow area at the end of the line.
        const bool isLineBreakInRange = !isLastLine && line.lastCharacter >= from && line.lastCharacter < to;
        const float lineBreakWidth = (line.top - line.bottom) / 5;
        if (isLineBreakInRange) addArea(line.left + line.width, lineBreakWidth);
    }
    return areas;
}

} // namespace engine
