#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace engine {

// A JSON value. Members keep their order, so that what is read is written back the same.
class Value {
public:
    struct Member;
    using List = std::vector<Value>;
    using Members = std::vector<Member>;

    Value() = default;
    Value(std::nullptr_t) {}
    Value(bool value) : data(value) {}
    Value(int value) : data(int64_t(value)) {}
    Value(unsigned value) : data(int64_t(value)) {}
    Value(int64_t value) : data(value) {}
    Value(uint64_t value) : data(int64_t(value)) {}
    Value(double value) : data(value) {}
    Value(float value); // keeps the float's own short text: 0.1f is written as 0.1
    Value(const char* value) : data(std::string(value)) {}
    Value(std::string value) : data(std::move(value)) {}
    Value(std::string_view value) : data(std::string(value)) {}
    Value(List value) : data(std::move(value)) {}
    Value(Members value);
    static Value MakeList() { return Value(List{}); }
    static Value MakeObject();

    bool IsNull() const { return std::holds_alternative<std::monostate>(data); }
    bool IsInteger() const { return std::holds_alternative<int64_t>(data); }
    bool IsNumber() const { return IsInteger() || std::holds_alternative<double>(data); }
    bool IsText() const { return std::holds_alternative<std::string>(data); }
    bool IsList() const { return std::holds_alternative<List>(data); }
    bool IsObject() const { return std::holds_alternative<Members>(data); }
    const char* TypeName() const; // "a number", for messages

    // Lenient reading: numbers in text and text of numbers are taken; anything else gives the fallback.
    bool ToBool(bool fallback = false) const;
    int ToInt(int fallback = 0) const;
    int64_t ToInt64(int64_t fallback = 0) const;
    float ToFloat(float fallback = 0) const;
    double ToDouble(double fallback = 0) const;
    std::string ToText(std::string_view fallback = {}) const;
    std::optional<double> AsNumber() const; // none when it isn't one, in text or otherwise

    // Lists and objects. Reading past the end or an absent key gives a none value.
    size_t Size() const;
    const Value& operator[](size_t index) const;
    const Value& operator[](int index) const { return (*this)[size_t(index)]; }
    const Value& operator[](std::string_view key) const;
    const Value& operator[](const char* key) const { return (*this)[std::string_view(key)]; }
    const Value* Find(std::string_view key) const;
    Value* Find(std::string_view key);
    const Value* FindIgnoringCase(std::string_view key) const;
    bool Has(std::string_view key) const { return Find(key) != nullptr; }
    const List& Items() const;                     // empty when this is no list
    List& Items();                                 // becomes a list when it is none
    const Members& Entries() const;                // empty when this is no object
    Members& Entries();                            // becomes an object when it is none
    Value& Set(std::string_view key, Value value); // replaces in place, or appends
    bool Remove(std::string_view key);
    void Append(Value value) { Items().push_back(std::move(value)); }

    bool operator==(const Value& other) const;

private:
    std::variant<std::monostate, bool, int64_t, double, std::string, List, Members> data;
};

struct Value::Member {
    std::string key;
    Value value;
    bool operator==(const Member& other) const { return key == other.key && value == other.value; }
};

inline Value::Value(Members value) : data(std::move(value)) {}
inline Value Value::MakeObject() { return Value(Members{}); }

// The place of a failure is "line 3, column 14: what is wrong".
struct ParsedJson {
    Value value;
    std::string error; // empty: parsed
    explicit operator bool() const { return error.empty(); }
};
ParsedJson ParseJson(std::string_view text);
std::string WriteJson(const Value& value, bool indented = false);
// Numbers for readers: plain decimals, as many as there are, "." in every locale.
std::string NumberText(float value);
std::string NumberText(double value);

} // namespace engine
