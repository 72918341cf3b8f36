#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace engine {

// Any JSON value: null, true or false, a number, a text, a list or an object. The members of an object keep their order.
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
    Value(float value); // 0.1f is written to JSON as 0.1, not as 0.10000000149011612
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
    const char* TypeName() const; // for messages, such as "a number"

    // These functions also convert between types: the text "5" gives the number 5, and true gives 1. They return the fallback if the value
    // can't be converted.
    bool ToBool(bool fallback = false) const;
    int ToInt(int fallback = 0) const;
    int64_t ToInt64(int64_t fallback = 0) const;
    float ToFloat(float fallback = 0) const;
    double ToDouble(double fallback = 0) const;
    std::string ToText(std::string_view fallback = {}) const;
    std::optional<double> AsNumber() const; // null if the value can't be converted to a number

    // Elements of lists and members of objects. If there is no such element or member, [] returns a null value and `Find` a null pointer.
    size_t Size() const;
    const Value& operator[](size_t index) const;
    const Value& operator[](int index) const { return (*this)[size_t(index)]; }
    const Value& operator[](std::string_view key) const;
    const Value& operator[](const char* key) const { return (*this)[std::string_view(key)]; }
    const Value* Find(std::string_view key) const;
    Value* Find(std::string_view key);
    const Value* FindIgnoringCase(std::string_view key) const; // only ignores the case of A to Z
    bool Has(std::string_view key) const { return Find(key) != nullptr; }
    const List& Items() const;                     // the elements of a list; empty if the value is not a list
    List& Items();                                 // replaces the value by an empty list if it is not a list
    const Members& Entries() const;                // the members of an object; empty if the value is not an object
    Members& Entries();                            // replaces the value by an empty object if it is not an object
    Value& Set(std::string_view key, Value value); // replaces the member's value, or adds the member at the end
    bool Remove(std::string_view key);             // returns false if there is no such member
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

// The result of `ParseJson`. Converts to true if the text was valid JSON.
struct ParsedJson {
    Value value;
    std::string error; // such as "line 3, column 14: syntax error ..."; empty if the text was valid
    explicit operator bool() const { return error.empty(); }
};
ParsedJson ParseJson(std::string_view text);
std::string WriteJson(const Value& value, bool isIndented = false);

// Returns a number for people to read: always with "." and without an exponent, such as "0.0000001".
std::string NumberText(float value);
std::string NumberText(double value);

} // namespace engine
