#include "engine/data/Value.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

namespace engine {

static const Value noValue;

static std::optional<double> ParseNumber(std::string_view text) {
    while (!text.empty() && text.front() == ' ') text.remove_prefix(1);
    while (!text.empty() && text.back() == ' ') text.remove_suffix(1);
    if (!text.empty() && text.front() == '+') text.remove_prefix(1);
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (text.empty() || error != std::errc() || end != text.data() + text.size() || !std::isfinite(number)) return {};
    return number;
}

// The shortest that reads back the same.
template <class Number, class... Format> static std::string ShortestText(Number value, Format... format) {
    if (!std::isfinite(value)) return "0";
    char text[400]; // the smallest double has 325 digits after its point
    const auto result = std::to_chars(text, text + sizeof text, value, format...);
    return std::string(text, result.ptr);
}

std::string NumberText(float value) { return value == 0 ? "0" : ShortestText(value, std::chars_format::fixed); }
std::string NumberText(double value) { return value == 0 ? "0" : ShortestText(value, std::chars_format::fixed); }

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
    if (const auto* text = std::get_if<std::string>(&data)) { // 64-bit ids in text keep every digit
        int64_t integer = 0;
        const auto [end, error] = std::from_chars(text->data(), text->data() + text->size(), integer);
        if (!text->empty() && error == std::errc() && end == text->data() + text->size()) return integer;
    }
    const auto number = AsNumber();
    if (!number) return fallback;
    if (*number >= 9223372036854775807.0) return std::numeric_limits<int64_t>::max();
    if (*number <= -9223372036854775808.0) return std::numeric_limits<int64_t>::min();
    return int64_t(*number);
}

int Value::ToInt(int fallback) const { return int(std::clamp<int64_t>(ToInt64(fallback), std::numeric_limits<int>::min(), std::numeric_limits<int>::max())); }

double Value::ToDouble(double fallback) const { return AsNumber().value_or(fallback); }

float Value::ToFloat(float fallback) const {
    const auto number = AsNumber();
    if (!number) return fallback;
    constexpr double most = std::numeric_limits<float>::max();
    return float(std::clamp(*number, -most, most));
}

std::string Value::ToText(std::string_view fallback) const {
    if (const auto* text = std::get_if<std::string>(&data)) return *text;
    if (const auto* integer = std::get_if<int64_t>(&data)) return std::to_string(*integer);
    if (const auto* number = std::get_if<double>(&data)) return NumberText(*number);
    if (const auto* flag = std::get_if<bool>(&data)) return *flag ? "true" : "false";
    return std::string(fallback);
}

size_t Value::Size() const { return IsList() ? Items().size() : Entries().size(); }

const Value& Value::operator[](size_t index) const { return index < Items().size() ? Items()[index] : noValue; }

const Value& Value::operator[](std::string_view key) const {
    const Value* value = Find(key);
    return value ? *value : noValue;
}

const Value* Value::Find(std::string_view key) const {
    for (const Member& member : Entries())
        if (member.key == key) return &member.value;
    return nullptr;
}

Value* Value::Find(std::string_view key) { return const_cast<Value*>(std::as_const(*this).Find(key)); }

const Value* Value::FindIgnoringCase(std::string_view key) const {
    const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; };
    for (const Member& member : Entries())
        if (std::equal(member.key.begin(), member.key.end(), key.begin(), key.end(), [&](char a, char b) { return lower(a) == lower(b); }))
            return &member.value;
    return nullptr;
}

const Value::List& Value::Items() const {
    static const List none;
    const auto* list = std::get_if<List>(&data);
    return list ? *list : none;
}

Value::List& Value::Items() {
    if (!IsList()) data = List{};
    return std::get<List>(data);
}

const Value::Members& Value::Entries() const {
    static const Members none;
    const auto* members = std::get_if<Members>(&data);
    return members ? *members : none;
}

Value::Members& Value::Entries() {
    if (!IsObject()) data = Members{};
    return std::get<Members>(data);
}

Value& Value::Set(std::string_view key, Value value) {
    if (Value* present = Find(key)) return *present = std::move(value);
    Entries().push_back({std::string(key), std::move(value)});
    return Entries().back().value;
}

bool Value::Remove(std::string_view key) {
    return std::erase_if(Entries(), [&](const Member& member) { return member.key == key; }) > 0;
}

bool Value::operator==(const Value& other) const { return data == other.data; }

namespace {

constexpr size_t deepestNesting = 200; // deeper text is an attack or a fault, and would exhaust the stack later

class ValueBuilder : public nlohmann::json_sax<nlohmann::json> {
public:
    Value root;
    std::string error;
    size_t errorPosition = 0;

    bool null() override { return Add(Value()); }
    bool boolean(bool value) override { return Add(value); }
    bool number_integer(number_integer_t value) override { return Add(int64_t(value)); }
    bool number_unsigned(number_unsigned_t value) override {
        return value > uint64_t(std::numeric_limits<int64_t>::max()) ? Add(double(value)) : Add(int64_t(value));
    }
    bool number_float(number_float_t value, const string_t&) override { return Add(value); }
    bool string(string_t& value) override { return Add(Value(std::move(value))); }
    bool binary(binary_t&) override { return false; }
    bool start_object(size_t) override { return Open(Value::MakeObject()); }
    bool start_array(size_t) override { return Open(Value::MakeList()); }
    bool end_object() override { return Close(); }
    bool end_array() override { return Close(); }
    bool key(string_t& name) override {
        pendingKeys.back() = std::move(name);
        return true;
    }
    bool parse_error(size_t position, const std::string&, const nlohmann::detail::exception& failure) override {
        errorPosition = position;
        error = failure.what();
        if (const size_t end = error.rfind(": "); end != std::string::npos && error.find("syntax error") != std::string::npos)
            error = error.substr(error.find("syntax error"));
        return false;
    }

private:
    std::vector<Value*> open;
    std::vector<std::string> pendingKeys;

    Value& Place(Value value) {
        if (open.empty()) return root = std::move(value);
        if (open.back()->IsList()) {
            open.back()->Items().push_back(std::move(value));
            return open.back()->Items().back();
        }
        open.back()->Entries().push_back({std::move(pendingKeys.back()), std::move(value)});
        return open.back()->Entries().back().value;
    }
    bool Add(Value value) {
        Place(std::move(value));
        return true;
    }
    bool Open(Value value) {
        if (open.size() >= deepestNesting) {
            error = "nested too deeply";
            return false;
        }
        // The pointer stays good: its parent takes no other member until this one is closed.
        open.push_back(&Place(std::move(value)));
        pendingKeys.emplace_back();
        return true;
    }
    bool Close() {
        open.pop_back();
        pendingKeys.pop_back();
        return true;
    }
};

void WriteText(std::string& out, std::string_view text) {
    out += '"';
    for (const char c : text) {
        switch (c) {
        case '"': out += "\\\""; break;
        case '\\': out += "\\\\"; break;
        case '\n': out += "\\n"; break;
        case '\r': out += "\\r"; break;
        case '\t': out += "\\t"; break;
        default:
            if (uint8_t(c) < 0x20) {
                static constexpr char digits[] = "0123456789abcdef";
                out += "\\u00";
                out += digits[c >> 4];
                out += digits[c & 15];
            } else {
                out += c;
            }
        }
    }
    out += '"';
}

void NewLine(std::string& out, int depth) {
    out += '\n';
    out.append(size_t(depth) * 2, ' ');
}

void Write(std::string& out, const Value& value, bool indented, int depth) {
    if (value.IsNull()) {
        out += "null";
    } else if (value.IsText()) {
        WriteText(out, value.ToText());
    } else if (value.IsList() || value.IsObject()) {
        const bool isList = value.IsList();
        bool first = true;
        const auto separate = [&] {
            if (!first) out += ',';
            first = false;
            if (indented) NewLine(out, depth + 1);
        };
        out += isList ? '[' : '{';
        for (const Value& item : value.Items()) {
            separate();
            Write(out, item, indented, depth + 1);
        }
        for (const Value::Member& member : value.Entries()) {
            separate();
            WriteText(out, member.key);
            out += indented ? ": " : ":";
            Write(out, member.value, indented, depth + 1);
        }
        if (indented && !first) NewLine(out, depth);
        out += isList ? ']' : '}';
    } else if (value.IsNumber() && !value.IsInteger()) {
        out += ShortestText(value.ToDouble()); // which may have an exponent
    } else {
        out += value.ToText();
    }
}

} // namespace

// Half of a surrogate pair is no letter. What somebody wrote must not cost the whole text that it comes with.
static std::string WithoutHalfPairs(std::string_view text) {
    std::string whole(text);
    const auto unitAt = [&](size_t at) { // of an escape like \u00e4; -1: there is none
        int unit = -1;
        if (at + 6 > whole.size() || whole[at] != '\\' || whole[at + 1] != 'u') return -1;
        std::from_chars(&whole[at + 2], &whole[at + 6], unit, 16);
        return unit;
    };
    const auto isHigh = [](int unit) { return unit >= 0xD800 && unit < 0xDC00; };
    const auto isLow = [](int unit) { return unit >= 0xDC00 && unit < 0xE000; };
    for (size_t at = 0; at < whole.size(); ++at) {
        if (whole[at] != '\\') continue;
        const int unit = unitAt(at);
        if (isHigh(unit) && isLow(unitAt(at + 6))) at += 11;
        else if (isHigh(unit) || isLow(unit)) whole.replace(at, 6, "\\uFFFD");
        else ++at; // whatever is escaped
    }
    return whole;
}

ParsedJson ParseJson(std::string_view text) {
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
    ValueBuilder builder;
    if (nlohmann::json::sax_parse(text.begin(), text.end(), &builder)) return {std::move(builder.root), {}};
    if (const std::string whole = WithoutHalfPairs(text); whole != text) return ParseJson(whole);
    const std::string_view before = text.substr(0, std::min(builder.errorPosition, text.size()));
    const size_t line = size_t(std::count(before.begin(), before.end(), '\n')) + 1;
    const size_t column = before.size() - (before.rfind('\n') == std::string_view::npos ? 0 : before.rfind('\n') + 1);
    return {{}, "line " + std::to_string(line) + ", column " + std::to_string(column) + ": " + builder.error};
}

std::string WriteJson(const Value& value, bool indented) {
    std::string out;
    Write(out, value, indented, 0);
    return out;
}

} // namespace engine
