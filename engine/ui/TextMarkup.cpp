#include "engine/ui/TextMarkup.h"

#include <algorithm>

namespace engine {

namespace {

// LiteralText puts these characters around a text. They are Unicode noncharacters, so they don't occur in normal texts.
constexpr char32_t literalStart = 0xFDD0, literalEnd = 0xFDD1;
// The parser replaces them by the following control characters. These give the text between them its own writing direction.
constexpr char32_t isolateStart = 0x2068, isolateEnd = 0x2069;

// ---- tags ----

struct Tag {
    std::string name;  // in lower case
    std::string value; // for example "#FF0000" in <color=#FF0000>
    std::string attributes;
    bool isEndTag = false;
    size_t length = 0; // characters from "<" to ">"
};

std::string RemoveQuotes(const std::string& text) {
    const bool hasQuotes = text.size() >= 2 && (text.front() == '"' || text.front() == '\'') && text.back() == text.front();
    return hasQuotes ? text.substr(1, text.size() - 2) : text;
}

std::string ToLowerCase(std::string text) {
    std::transform(text.begin(), text.end(), text.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? char(c - 'A' + 'a') : c; });
    return text;
}

bool IsKnownTag(const std::string& name) {
    static constexpr const char* knownTags[] = {"b", "i", "color", "size", "br", "mark", "align", "margin", "margin-left", "margin-right", "line-height"};
    return std::any_of(std::begin(knownTags), std::end(knownTags), [&](const char* knownTag) { return name == knownTag; });
}

// Reads the text between the brackets of a tag. The result has the name of the tag even if the tag is unknown.
Tag ReadTagContent(std::string content) {
    Tag tag;
    if (content.starts_with('/')) {
        tag.isEndTag = true;
        content.erase(0, 1);
    }
    if (content.ends_with('/')) content.pop_back();

    const size_t nameEnd = content.find_first_of("= ");
    tag.name = ToLowerCase(content.substr(0, nameEnd));
    if (nameEnd == std::string::npos) return tag;

    const size_t space = content.find(' ', nameEnd);
    const bool hasValue = content[nameEnd] == '=';
    const size_t valueStart = nameEnd + 1, valueEnd = std::min(space, content.size());
    if (hasValue) tag.value = RemoveQuotes(content.substr(valueStart, valueEnd - valueStart));
    if (space != std::string::npos) tag.attributes = content.substr(space + 1);
    return tag;
}

// Reads the tag that starts at this position. Returns nothing if there is no known tag.
std::optional<Tag> ReadTag(std::u32string_view text, size_t start) {
    constexpr size_t maxTagLength = 128;
    const std::u32string_view possibleTag = text.substr(start, maxTagLength);
    const size_t closingBracket = possibleTag.find(U'>');
    const bool isEmpty = closingBracket == 1;
    if (closingBracket == std::u32string_view::npos || isEmpty) return std::nullopt;
    const bool containsLiteralText = possibleTag.substr(0, closingBracket).find(literalStart) != std::u32string_view::npos;
    if (containsLiteralText) return std::nullopt;

    Tag tag = ReadTagContent(EncodeUtf8(possibleTag.substr(1, closingBracket - 1)));
    tag.length = closingBracket + 1;
    return IsKnownTag(tag.name) ? std::optional(tag) : std::nullopt;
}

struct LengthUnits {
    float em = 0;
    float hundredPercent = 0;
    float fallback = 0; // used if the text contains no number
};

// Reads a length such as "12", "1.5em", "80%" or "+4". A length with a sign is added to 100 %.
float ReadLength(const std::string& text, const LengthUnits& units) {
    const std::string digits = text.substr(0, text.find_first_not_of("+-.0123456789"));
    const float number = Value(digits).ToFloat(units.fallback);
    if (text.ends_with("em")) return number * units.em;
    if (text.ends_with("%")) return number / 100 * units.hundredPercent;
    const bool hasSign = text.starts_with('+') || text.starts_with('-');
    return hasSign ? units.hundredPercent + number : number;
}

// Reads the attribute padding='left,right,top,bottom'. Missing numbers are 0.
std::array<float, 4> ReadPadding(const std::string& attributes) {
    std::array<float, 4> padding{};
    constexpr std::string_view attributeName = "padding=";
    const size_t attributeStart = attributes.find(attributeName);
    if (attributeStart == std::string::npos) return padding;
    std::string numbers = attributes.substr(attributeStart + attributeName.size());
    std::erase_if(numbers, [](char c) { return c == '\'' || c == '"'; });
    size_t start = 0;
    for (float& side : padding) {
        if (start > numbers.size()) break;
        const size_t comma = std::min(numbers.find(',', start), numbers.size());
        side = Value(numbers.substr(start, comma - start)).ToFloat();
        start = comma + 1;
    }
    return padding;
}

// ---- the parser ----

class Parser {
public:
    Parser(const TextLayout::Style& style) : style(style) {}

    ParsedText Parse(std::string_view text) {
        TextRun firstRun;
        firstRun.font = style.font;
        firstRun.size = style.size;
        firstRun.align = style.align;
        parsed.runs.push_back(firstRun);

        const std::u32string codes = DecodeUtf8(CutToMaxLength(text));
        parsed.characters.reserve(std::min(codes.size(), TextLayout::maxTextLength));
        size_t position = 0;
        while (position < codes.size() && parsed.characters.size() < TextLayout::maxTextLength) position = ReadCharacterOrTag(codes, position);
        if (needsShaping) ShapeText();
        return std::move(parsed);
    }

private:
    // Cuts off a part that is certainly beyond the maximum length, because decoding a huge text would take too long. A character has at most 4 bytes.
    static std::string_view CutToMaxLength(std::string_view text) {
        size_t length = TextLayout::maxTextLength * 4;
        if (text.size() <= length) return text;
        const auto isInsideCharacter = [&](size_t position) { return (uint8_t(text[position]) & 0xC0) == 0x80; };
        while (isInsideCharacter(length)) --length;
        return text.substr(0, length);
    }

    // Reads the character or tag at this position. Returns the position after it.
    size_t ReadCharacterOrTag(const std::u32string& codes, size_t position) {
        const char32_t code = codes[position];
        if (code == literalStart || code == literalEnd) {
            isLiteral = code == literalStart;
            AddInvisibleCharacter(isLiteral ? isolateStart : isolateEnd);
            return position + 1;
        }
        const bool canBeTag = code == '<' && style.hasMarkup && !isLiteral;
        const std::optional<Tag> tag = canBeTag ? ReadTag(codes, position) : std::nullopt;
        if (tag) {
            if (tag->name == "br") AddCharacter(lineBreak);
            else StartNewRun(*tag);
            return position + tag->length;
        }
        if (code != '\r') {
            needsShaping = needsShaping || NeedsShaping(code);
            AddCharacter(style.isUpperCase ? ToUpperCase(code) : code);
        }
        return position + 1;
    }

    int CurrentRun() const { return int(parsed.runs.size()) - 1; }

    void AddCharacter(char32_t code) {
        parsed.characters.push_back({.code = code, .run = CurrentRun(), .index = parsed.plainTextLength});
        ++parsed.plainTextLength;
    }

    void AddInvisibleCharacter(char32_t code) { parsed.characters.push_back({.code = code, .run = CurrentRun(), .index = -1}); }

    static char32_t ToUpperCase(char32_t c) {
        const bool isBasicLetter = c >= 'a' && c <= 'z';
        const bool isAccentedLetter = c >= 0xE0 && c <= 0xFE && c != 0xF7; // Western European letters; 0xF7 is the division sign
        return isBasicLetter || isAccentedLetter ? c - 32 : c;
    }

    void ShapeText() {
        std::u32string text;
        std::vector<const Font*> fonts;
        for (size_t i = 0; i < parsed.characters.size(); ++i) {
            text += parsed.characters[i].code;
            fonts.push_back(parsed.RunOf(i).font);
        }
        parsed.shaped.emplace(text, fonts);
    }

    // ---- runs ----

    // A tag that hasn't been closed yet, and the run before it. Tags of different kinds may overlap, as in <b><i></b></i>. So an end tag closes the last
    // open tag of its own kind and restores only the property that this kind changes.
    struct OpenTag {
        std::string kind;
        TextRun previousRun;
    };

    void StartNewRun(const Tag& tag) {
        const std::string kind = tag.name.starts_with("margin") ? "margin" : tag.name;
        TextRun run = parsed.runs.back();
        if (tag.isEndTag) {
            const auto lastOfKind = std::find_if(openTags.rbegin(), openTags.rend(), [&](const OpenTag& openTag) { return openTag.kind == kind; });
            if (lastOfKind == openTags.rend()) return;
            run = RestoreProperty(*lastOfKind, run);
            openTags.erase(std::next(lastOfKind).base());
        } else {
            openTags.push_back({.kind = kind, .previousRun = run});
            run = ApplyStartTag(tag, run);
        }
        run.font = style.font;
        if (run.isBold && run.font->bold) run.font = run.font->bold.get();
        if (run.isItalic && run.font->italic) run.font = run.font->italic.get();
        parsed.runs.push_back(run);
    }

    static TextRun RestoreProperty(const OpenTag& closedTag, TextRun run) {
        const std::string& kind = closedTag.kind;
        const TextRun& previousRun = closedTag.previousRun;
        if (kind == "b") run.isBold = previousRun.isBold;
        else if (kind == "i") run.isItalic = previousRun.isItalic;
        else if (kind == "color") run.colour = previousRun.colour;
        else if (kind == "size") run.size = previousRun.size;
        else if (kind == "mark") run.mark = previousRun.mark;
        else if (kind == "align") run.align = previousRun.align;
        else if (kind == "line-height") run.lineHeight = previousRun.lineHeight;
        else if (kind == "margin") {
            run.marginLeft = previousRun.marginLeft;
            run.marginRight = previousRun.marginRight;
        }
        return run;
    }

    TextRun ApplyStartTag(const Tag& tag, TextRun run) {
        if (tag.name == "b") {
            run.isBold = true;
        } else if (tag.name == "i") {
            run.isItalic = true;
        } else if (tag.name == "size") {
            const float size = ReadLength(tag.value, {.em = run.size, .hundredPercent = run.size, .fallback = run.size});
            run.size = std::clamp(size, 1.0f, 1000.0f);
        } else if (tag.name == "line-height") {
            const float fontLineHeight = run.size * run.font->lineHeight;
            run.lineHeight = std::max(0.0f, ReadLength(tag.value, {.em = run.size, .hundredPercent = fontLineHeight}));
        } else if (tag.name == "color") {
            Colour colour;
            if (Colour::Parse(tag.value, colour)) run.colour = colour;
        } else if (tag.name == "align") {
            if (const auto align = EnumValue(NamesOf(TextAlign{}), tag.value)) run.align = TextAlign(*align);
        } else if (tag.name == "mark") {
            ParsedText::MarkStyle mark{.colour = {1, 1, 0, 0.25f}, .padding = ReadPadding(tag.attributes)};
            Colour::Parse(tag.value, mark.colour);
            run.mark = int(parsed.marks.size());
            parsed.marks.push_back(mark);
        } else { // one of the margin tags
            const float margin = std::max(0.0f, ReadLength(tag.value, {.em = run.size}));
            if (tag.name != "margin-right") run.marginLeft = margin;
            if (tag.name != "margin-left") run.marginRight = margin;
        }
        return run;
    }

    const TextLayout::Style& style;
    ParsedText parsed;
    std::vector<OpenTag> openTags;
    bool isLiteral = false; // true between literalStart and literalEnd
    bool needsShaping = false;
};

} // namespace

ParsedText ParseText(std::string_view text, const TextLayout::Style& style) { return Parser(style).Parse(text); }

std::string WithoutMarkup(std::string_view text, bool hasMarkup) {
    static const Font emptyFont; // the result doesn't depend on the font
    TextLayout::Style style;
    style.font = &emptyFont;
    style.hasMarkup = hasMarkup;
    const ParsedText parsed = ParseText(text, style);
    std::u32string plainText;
    for (const ParsedText::Character& character : parsed.characters)
        if (character.index >= 0) plainText.push_back(character.code);
    return EncodeUtf8(plainText);
}

std::string LiteralText(std::string_view text) {
    std::u32string literalText{literalStart};
    for (const char32_t c : DecodeUtf8(text)) {
        // These control characters could change the writing direction of the text that follows.
        const bool changesDirection = (c >= 0x202A && c <= 0x202E) || (c >= 0x2066 && c <= 0x2069);
        if (changesDirection || c == literalStart || c == literalEnd) continue;
        const bool breaksLine = c < 0x20 || c == 0x85 || c == 0x2028 || c == 0x2029;
        literalText += breaksLine ? U' ' : c;
    }
    return EncodeUtf8(literalText + literalEnd);
}

} // namespace engine
