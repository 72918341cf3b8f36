#include "engine/data/Value.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

namespace engine {

static const Value nullValue;

// ---- numbers as text ----

static std::optional<double> ParseNumber(std::string_view text) {
    while (!text.empty() && text.front() == ' ') text.remove_prefix(1);
    while (!text.empty() && text.back() == ' ') text.remove_suffix(1);
    if (!text.empty() && text.front() == '+') text.remove_prefix(1);
    if (text.empty()) return {};

    double number = 0;
    const char* const textEnd = text.data() + text.size();
    const auto [numberEnd, error] = std::from_chars(text.data(), textEnd, number);
    const bool isNumber = error == std::errc() && numberEnd == textEnd && std::isfinite(number);
    if (!isNumber) return {};
    return number;
}

static std::optional<int64_t> ParseInteger(const std::string& text) {
    if (text.empty()) return {};
    int64_t integer = 0;
    const char* const textEnd = text.data() + text.size();
    const auto [integerEnd, error] = std::from_chars(text.data(), textEnd, integer);
    if (error != std::errc() || integerEnd != textEnd) return {};
    return integer;
}

// Returns the shortest text that gives exactly the same number when it is parsed again.
template <class Number, class... Format> static std::string ShortestText(Number value, Format... format) {
    if (!std::isfinite(value)) return "0";
    char text[400]; // large enough for the smallest double, which has 324 digits after the decimal point
    const auto result = std::to_chars(text, text + sizeof text, value, format...);
    return std::string(text, result.ptr);
}

std::string NumberText(float value) { return value == 0 ? "0" : ShortestText(value, std::chars_format::fixed); }
std::string NumberText(double value) { return value == 0 ? "0" : ShortestText(value, std::chars_format::fixed); }

// ---- Value ----

Value::Value(float value) : data(ParseNumber(ShortestText(value)).value_or(0)) {}

const char* Value::TypeName() const {
    static constexpr const char* names[] = {"nothing", "true or false", "a whole number", "a number", "a text", "a list", "an object"};
    return names[data.index()];
}

std::optional<double> Value::AsNumber() const {
    if (const auto* integer = std::get_if<int64_t>(&data)) return double(*integer);
    if (const auto* number = std::get_if<double>(&data)) return *number;
    if (const auto* flag = std::get_if<bool>(&data)) return *flag ? 1 : 0;
    if (const auto* text = std::get_if<std::string>(&data)) return ParseNumber(*text);
    return {};
}

bool Value::ToBool(bool fallback) const {
    if (const auto* text = std::get_if<std::string>(&data)) {
        if (*text == "true" || *text == "True") return true;
        if (*text == "false" || *text == "False") return false;
    }
    const auto number = AsNumber();
    return number ? *number != 0 : fallback;
}

int64_t Value::ToInt64(int64_t fallback) const {
    if (const auto* integer = std::get_if<int64_t>(&data)) return *integer;
    if (const auto* text = std::get_if<std::string>(&data)) {
        // A long id in a text must not be converted through a double, which keeps only about 16 digits.
        if (const auto integer = ParseInteger(*text)) return *integer;
    }
    const auto number = AsNumber();
    if (!number) return fallback;
    constexpr double limit = 9223372036854775808.0; // 2^63
    if (*number >= limit) return std::numeric_limits<int64_t>::max();
    if (*number <= -limit) return std::numeric_limits<int64_t>::min();
    return int64_t(*number);
}

int Value::ToInt(int fallback) const {
    constexpr int64_t minInt = std::numeric_limits<int>::min();
    constexpr int64_t maxInt = std::numeric_limits<int>::max();
    return int(std::clamp(ToInt64(fallback), minInt, maxInt));
}

double Value::ToDouble(double fallback) const { return AsNumber().value_or(fallback); }

float Value::ToFloat(float fallback) const {
    const auto number = AsNumber();
    if (!number) return fallback;
    constexpr double maxFloat = std::numeric_limits<float>::max();
    return float(std::clamp(*number, -maxFloat, maxFloat));
}

std::string Value::ToText(std::string_view fallback) const {
    if (const auto* text = std::get_if<std::string>(&data)) return *text;
    if (const auto* integer = std::get_if<int64_t>(&data)) return std::to_string(*integer);
    if (const auto* number = std::get_if<double>(&data)) return NumberText(*number);
    if (const auto* flag = std::get_if<bool>(&data)) return *flag ? "true" : "false";
    return std::string(fallback);
}

size_t Value::Size() const { return IsList() ? Items().size() : Entries().size(); }

const Value& Value::operator[](size_t index) const { return index < Items().size() ? Items()[index] : nullValue; }

const Value& Value::operator[](std::string_view key) const {
    const Value* value = Find(key);
    return value ? *value : nullValue;
}

const Value* Value::Find(std::string_view key) const {
    for (const Member& member : Entries())
        if (member.key == key) return &member.value;
    return nullptr;
}

Value* Value::Find(std::string_view key) { return const_cast<Value*>(std::as_const(*this).Find(key)); }

static char ToLowerCase(char c) { return c >= 'A' && c <= 'Z' ? char(c - 'A' + 'a') : c; }

const Value* Value::FindIgnoringCase(std::string_view key) const {
    const auto areSameLetter = [](char a, char b) { return ToLowerCase(a) == ToLowerCase(b); };
    for (const Member& member : Entries())
        if (std::equal(member.key.begin(), member.key.end(), key.begin(), key.end(), areSameLetter)) return &member.value;
    return nullptr;
}

const Value::List& Value::Items() const {
    static const List emptyList;
    const auto* list = std::get_if<List>(&data);
    return list ? *list : emptyList;
}

Value::List& Value::Items() {
    if (!IsList()) data = List{};
    return std::get<List>(data);
}

const Value::Members& Value::Entries() const {
    static const Members noMembers;
    const auto* members = std::get_if<Members>(&data);
    return members ? *members : noMembers;
}

Value::Members& Value::Entries() {
    if (!IsObject()) data = Members{};
    return std::get<Members>(data);
}

Value& Value::Set(std::string_view key, Value value) {
    if (Value* existing = Find(key)) {
        *existing = std::move(value);
        return *existing;
    }
    Entries().push_back({std::string(key), std::move(value)});
    return Entries().back().value;
}

bool Value::Remove(std::string_view key) {
    const auto hasKey = [&](const Member& member) { return member.key == key; };
    return std::erase_if(Entries(), hasKey) > 0;
}

bool Value::operator==(const Value& other) const { return data == other.data; }

// ---- parsing JSON ----

namespace {

constexpr size_t maxNesting = 200; // lists and objects that are nested more deeply are refused: they could cause a stack overflow

// Builds a Value while nlohmann's parser reads the text. The parser calls the public functions. They return false to stop it.
class ValueBuilder : public nlohmann::json_sax<nlohmann::json> {
public:
    Value root;
    std::string error;
    size_t errorPosition = 0; // index of the character in the text

    bool null() override { return Add(Value()); }
    bool boolean(bool value) override { return Add(value); }
    bool number_integer(number_integer_t value) override { return Add(int64_t(value)); }
    bool number_unsigned(number_unsigned_t value) override {
        const bool fitsInt64 = value <= uint64_t(std::numeric_limits<int64_t>::max());
        return fitsInt64 ? Add(int64_t(value)) : Add(double(value));
    }
    bool number_float(number_float_t value, const string_t&) override { return Add(value); }
    bool string(string_t& value) override { return Add(Value(std::move(value))); }
    bool binary(binary_t&) override { return false; }
    bool start_object(size_t) override { return OpenContainer(Value::MakeObject()); }
    bool start_array(size_t) override { return OpenContainer(Value::MakeList()); }
    bool end_object() override { return CloseContainer(); }
    bool end_array() override { return CloseContainer(); }
    bool key(string_t& name) override {
        openContainers.back().nextKey = std::move(name);
        return true;
    }
    bool parse_error(size_t position, const std::string&, const nlohmann::detail::exception& failure) override {
        errorPosition = position;
        error = failure.what();
        // Leave out the parser's own error number and position.
        const size_t messageStart = error.find("syntax error");
        if (messageStart != std::string::npos) error = error.substr(messageStart);
        return false;
    }

private:
    // A list or an object whose end has not been read yet.
    struct Container {
        Value* value;
        std::string nextKey; // in an object: the key of the member that is read next
    };
    std::vector<Container> openContainers; // from the outermost to the innermost

    // Adds a value to the innermost open container and returns its new position.
    Value& Insert(Value value) {
        if (openContainers.empty()) {
            root = std::move(value);
            return root;
        }
        Container& container = openContainers.back();
        if (container.value->IsList()) {
            container.value->Items().push_back(std::move(value));
            return container.value->Items().back();
        }
        container.value->Entries().push_back({std::move(container.nextKey), std::move(value)});
        return container.value->Entries().back().value;
    }
    bool Add(Value value) {
        Insert(std::move(value));
        return true;
    }
    bool OpenContainer(Value emptyContainer) {
        if (openContainers.size() >= maxNesting) {
            error = "nested too deeply";
            return false;
        }
        // The pointer stays valid: nothing is added to the outer container until this one is closed.
        Value& container = Insert(std::move(emptyContainer));
        openContainers.push_back({&container, {}});
        return true;
    }
    bool CloseContainer() {
        openContainers.pop_back();
        return true;
    }
};

// In JSON, an emoji can consist of two escapes, such as \ud83d\ude00. If a text was cut off between them, one escape is left, and the parser
// refuses the whole JSON. The following functions replace such single escapes.

constexpr size_t escapeLength = 6;                      // characters of an escape such as \ud83d
constexpr const char* replacementCharacter = "\\uFFFD"; // stands for an unreadable character

// Returns the number in an escape such as \ud83d. Returns -1 if there is no escape at this position.
int ReadUnicodeEscape(const std::string& text, size_t position) {
    const bool isUnicodeEscape = position + escapeLength <= text.size() && text[position] == '\\' && text[position + 1] == 'u';
    if (!isUnicodeEscape) return -1;
    int codeUnit = -1;
    const char* const digits = text.data() + position + 2;
    std::from_chars(digits, digits + 4, codeUnit, 16);
    return codeUnit;
}

bool IsFirstHalf(int codeUnit) { return codeUnit >= 0xD800 && codeUnit < 0xDC00; }
bool IsSecondHalf(int codeUnit) { return codeUnit >= 0xDC00 && codeUnit < 0xE000; }

std::string ReplaceHalfSurrogatePairs(std::string text) {
    size_t position = 0;
    while (position < text.size()) {
        if (text[position] != '\\') {
            ++position;
            continue;
        }
        const int codeUnit = ReadUnicodeEscape(text, position);
        const bool isWholePair = IsFirstHalf(codeUnit) && IsSecondHalf(ReadUnicodeEscape(text, position + escapeLength));
        if (isWholePair) {
            position += 2 * escapeLength;
            continue;
        }
        const bool isHalf = IsFirstHalf(codeUnit) || IsSecondHalf(codeUnit);
        if (isHalf) text.replace(position, escapeLength, replacementCharacter);
        position += 2; // skips the backslash and the character after it, which can be another backslash
    }
    return text;
}

std::string DescribePosition(std::string_view text, size_t position) {
    const std::string_view textBefore = text.substr(0, std::min(position, text.size()));
    const size_t line = size_t(std::count(textBefore.begin(), textBefore.end(), '\n')) + 1;
    const size_t lastLineBreak = textBefore.rfind('\n');
    const size_t lineStart = lastLineBreak == std::string_view::npos ? 0 : lastLineBreak + 1;
    const size_t column = textBefore.size() - lineStart;
    return "line " + std::to_string(line) + ", column " + std::to_string(column);
}

} // namespace

ParsedJson ParseJson(std::string_view text) {
    constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF"; // some editors write this mark at the start of a file
    if (text.starts_with(byteOrderMark)) text.remove_prefix(byteOrderMark.size());

    ValueBuilder builder;
    const bool isValid = nlohmann::json::sax_parse(text.begin(), text.end(), &builder);
    if (isValid) return {std::move(builder.root), {}};

    const std::string repairedText = ReplaceHalfSurrogatePairs(std::string(text));
    if (repairedText != text) return ParseJson(repairedText);
    return {{}, DescribePosition(text, builder.errorPosition) + ": " + builder.error};
}

// ---- writing JSON ----

namespace {

class JsonWriter {
public:
    explicit JsonWriter(bool isIndented) : isIndented(isIndented) {}
    std::string json;

    void Write(const Value& value) {
        if (value.IsNull()) json += "null";
        else if (value.IsText()) WriteText(value.ToText());
        else if (value.IsList()) WriteList(value.Items());
        else if (value.IsObject()) WriteObject(value.Entries());
        else if (value.IsNumber() && !value.IsInteger()) json += ShortestText(value.ToDouble()); // unlike `ToText`, this can have an exponent
        else json += value.ToText();
    }

private:
    const bool isIndented;
    size_t depth = 0; // number of lists and objects around the current position

    void WriteList(const Value::List& items) {
        json += '[';
        ++depth;
        for (const Value& item : items) {
            if (&item != &items.front()) json += ',';
            StartNewLine();
            Write(item);
        }
        --depth;
        if (!items.empty()) StartNewLine();
        json += ']';
    }

    void WriteObject(const Value::Members& members) {
        json += '{';
        ++depth;
        for (const Value::Member& member : members) {
            if (&member != &members.front()) json += ',';
            StartNewLine();
            WriteText(member.key);
            json += isIndented ? ": " : ":";
            Write(member.value);
        }
        --depth;
        if (!members.empty()) StartNewLine();
        json += '}';
    }

    void StartNewLine() {
        if (!isIndented) return;
        json += '\n';
        json.append(depth * 2, ' ');
    }

    void WriteText(std::string_view text) {
        json += '"';
        for (const char c : text) {
            switch (c) {
            case '"': json += "\\\""; break;
            case '\\': json += "\\\\"; break;
            case '\n': json += "\\n"; break;
            case '\r': json += "\\r"; break;
            case '\t': json += "\\t"; break;
            default:
                if (uint8_t(c) < 0x20) WriteControlCharacter(c);
                else json += c;
            }
        }
        json += '"';
    }

    void WriteControlCharacter(char c) {
        static constexpr char digits[] = "0123456789abcdef";
        json += "\\u00";
        json += digits[c >> 4];
        json += digits[c & 15];
    }
};

} // namespace

std::string WriteJson(const Value& value, bool isIndented) {
    JsonWriter writer(isIndented);
    writer.Write(value);
    return std::move(writer.json);
}

} // namespace engine
