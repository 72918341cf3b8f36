#pragma once
#include "engine/data/Value.h"
#include "engine/math/Quaternion.h"
#include "engine/object/Ref.h"

#include <array>
#include <functional>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <typeinfo>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

// A type names its fields once:
//
//     struct Engine {
//         float power = 120; // kW
//         std::vector<float> gears;
//         void Describe(Fields& fields) { fields("power", power)("gears", gears); }
//     };
//
// and that description reads and writes server records, save files, settings and templates, and copies components.
namespace engine {

class SceneObject;
class Transform;
class Component;
class FieldReader;
using ObjectCopies = std::unordered_map<const Object*, Object*>; // original -> copy, while a tree is copied

// How one C++ type is read, written and copied. Specialise it for a type that is not a plain described record.
// Members: Read(const Value&, T&, FieldReader&), Write(const T&) -> Value and, if it holds references,
// Remap(T&, const ObjectCopies&).
template <class T, class = void> struct FieldCodec;

struct FieldType {
    void (*read)(const Value&, void*, FieldReader&);
    Value (*write)(const void*);
    std::shared_ptr<void> (*copy)(const void*);
    void (*assign)(void*, const void*, const ObjectCopies&);
};
template <class T> const FieldType& FieldTypeOf();

// What a Describe function talks to.
class Fields {
public:
    virtual ~Fields() = default;

    template <class T> Fields& operator()(const char* name, T& value) {
        Visit(name, &value, FieldTypeOf<T>());
        return *this;
    }
    // For what has to be set through a function.
    template <class Get, class Set> Fields& Property(const char* name, Get get, Set set) {
        auto value = get();
        if (Visit(name, &value, FieldTypeOf<decltype(value)>())) set(std::move(value));
        return *this;
    }
    // A function that templates may name as the action of a button and the like.
    template <class C, class Self> Fields& Operation(const char* name, void (C::*operation)(), Self* self) {
        if (WantsOperation(name)) TakeOperation([self, operation](const Value&) { (self->*operation)(); });
        return *this;
    }
    template <class C, class A, class Self> Fields& Operation(const char* name, void (C::*operation)(A), Self* self);

protected:
    // True when the value was changed.
    virtual bool Visit(const char* name, void* value, const FieldType& type) = 0;
    virtual bool WantsOperation(const char*) { return false; }
    virtual void TakeOperation(std::function<void(const Value&)>) {}
};

template <class T>
concept Described = requires(T& value, Fields& fields) {
    value.Describe(fields);
};

// Reads described fields out of a value. Missing and null members keep what the field has.
class FieldReader {
public:
    explicit FieldReader(std::string source) : source(std::move(source)) {}

    std::string source;                                                    // named in errors: a file, an endpoint
    bool isStrict = false;                                                 // authored data: an unknown member is an error
    Component* component = nullptr;                                        // whose fields are read, when a template is
    SceneObject* root = nullptr;                                           // of the template; "/A/B" starts here
    const std::unordered_set<const SceneObject*>* includedRoots = nullptr; // tops of the templates inside it
    std::vector<std::string> errors;

    template <class T> void Read(const Value& value, T& target) { FieldCodec<T>::Read(value, target, *this); }
    // The whole of an authored file. False when it is no JSON.
    template <class T> bool ReadStrictJson(std::string_view json, T& record) {
        const ParsedJson parsed = ParseJson(json);
        isStrict = true;
        if (parsed) Read(parsed.value, record);
        else Fail(parsed.error);
        return bool(parsed);
    }
    template <class T> void ReadMember(const char* key, const Value& value, T& target) {
        EnterMember(key);
        Read(value, target);
        LeaveMember();
    }
    template <class T> void ReadItem(size_t index, const Value& value, T& target) {
        path.push_back({nullptr, index});
        Read(value, target);
        path.pop_back();
    }
    void EnterMember(const char* key) { path.push_back({key, 0}); }
    void LeaveMember() { path.pop_back(); }
    void ReadFields(const Value& value, const std::function<void(Fields&)>& describe);
    void Fail(const std::string& message); // adds the place
    void FailWithExpectedType(const Value& value, const char* expected);

    // "Child/Grandchild", "../Sibling", "." or "/From/The/Top": of the template that the component stands in or, if
    // it has no such object, of those that include it. Reports when there is none.
    SceneObject* ResolveObject(const std::string& path);
    Transform* ResolveTransform(const std::string& path);
    Component* ResolveComponent(const std::string& path, const std::function<bool(Component&)>& fits, const char* what);

private:
    struct Step {
        const char* key;
        size_t index;
    };
    std::vector<Step> path;
};

// Writes the described fields in their order.
Value WriteFields(const std::function<void(Fields&)>& describe);
// The named operation, or nothing.
std::function<void(const Value&)> FindOperation(const std::string& name, const std::function<void(Fields&)>& describe);
void CopyFields(const std::function<void(Fields&)>& from, const std::function<void(Fields&)>& to, const ObjectCopies& copies);

void LogReadErrors(const FieldReader& reader); // one line

// Reads a record; logs one line that names source and place for what does not fit, and keeps defaults there.
template <class T> bool ReadRecord(const Value& value, T& record, const std::string& source) {
    FieldReader reader(source);
    reader.Read(value, record);
    LogReadErrors(reader);
    return reader.errors.empty();
}
template <class T> Value WriteRecord(const T& record) { return FieldCodec<T>::Write(record); }

// Names of enumerators, for templates and for maps keyed by them: a function `NamesOf(MyEnum)` beside the type.
struct EnumName {
    int value;
    const char* name;
};
template <class E>
concept NamedEnum = std::is_enum_v<E> && requires(E e) {
    { NamesOf(e) } -> std::convertible_to<std::span<const EnumName>>;
};
std::optional<int> EnumValue(std::span<const EnumName> names, const std::string& name);

// ---- codecs ----

template <> struct FieldCodec<Value> {
    static void Read(const Value& value, Value& target, FieldReader&) { target = value; }
    static Value Write(const Value& source) { return source; }
};
template <> struct FieldCodec<bool> {
    static void Read(const Value& value, bool& target, FieldReader& reader) {
        if (value.IsNull()) return;
        if (!value.AsNumber() && value.ToBool(true) != value.ToBool(false)) return reader.FailWithExpectedType(value, "true or false");
        target = value.ToBool();
    }
    static Value Write(bool source) { return source; }
};
template <> struct FieldCodec<std::string> {
    static void Read(const Value& value, std::string& target, FieldReader& reader) {
        if (value.IsNull()) return;
        if (value.IsList() || value.IsObject()) return reader.FailWithExpectedType(value, "a text");
        target = value.ToText();
    }
    static Value Write(const std::string& source) { return source; }
};
template <class T> struct FieldCodec<T, std::enable_if_t<std::is_arithmetic_v<T>>> {
    static void Read(const Value& value, T& target, FieldReader& reader) {
        if (value.IsNull()) return;
        if (!value.AsNumber()) {
            if (!(value.IsText() && value.ToText().empty())) reader.FailWithExpectedType(value, "a number");
            return;
        }
        if constexpr (std::is_floating_point_v<T>) target = sizeof(T) == 4 ? T(value.ToFloat()) : T(value.ToDouble());
        else {
            const int64_t integer = value.ToInt64();
            if (sizeof(T) < 8 && (integer < int64_t(std::numeric_limits<T>::min()) || integer > int64_t(std::numeric_limits<T>::max())))
                return reader.Fail("the number " + value.ToText() + " is out of range");
            target = T(integer);
        }
    }
    static Value Write(T source) {
        if constexpr (std::is_floating_point_v<T>) return source;
        else return int64_t(source);
    }
};
template <class E> struct FieldCodec<E, std::enable_if_t<std::is_enum_v<E>>> {
    static void Read(const Value& value, E& target, FieldReader& reader) {
        if (value.IsNull()) return;
        if constexpr (NamedEnum<E>) {
            if (const auto named = EnumValue(NamesOf(E{}), value.ToText())) {
                target = E(*named);
                return;
            }
        }
        if (!value.AsNumber()) return reader.Fail("unknown choice \"" + value.ToText() + "\"");
        target = E(value.ToInt64());
    }
    static Value Write(E source) { return int64_t(source); }
};
template <Described T> struct FieldCodec<T> {
    static void Read(const Value& value, T& target, FieldReader& reader) {
        if (value.IsNull()) return;
        if (!value.IsObject()) return reader.FailWithExpectedType(value, "an object");
        reader.ReadFields(value, [&](Fields& fields) { target.Describe(fields); });
    }
    static Value Write(const T& source) {
        return WriteFields([&](Fields& fields) { const_cast<T&>(source).Describe(fields); });
    }
    static void Remap(T& value, const ObjectCopies& copies) {
        const auto describe = [&](Fields& fields) { value.Describe(fields); };
        CopyFields(describe, describe, copies);
    }
};

template <class T> void RemapReferences(T& value, const ObjectCopies& copies) {
    if constexpr (requires { FieldCodec<T>::Remap(value, copies); }) FieldCodec<T>::Remap(value, copies);
}

template <class T> struct FieldCodec<std::vector<T>> {
    static void Read(const Value& value, std::vector<T>& target, FieldReader& reader) {
        if (value.IsNull()) return;
        if (!value.IsList()) return reader.FailWithExpectedType(value, "a list");
        std::vector<T> items;
        items.reserve(value.Size());
        for (size_t i = 0; i < value.Size(); ++i) {
            T item{};
            reader.ReadItem(i, value[i], item);
            items.push_back(std::move(item));
        }
        target = std::move(items);
    }
    static Value Write(const std::vector<T>& source) {
        Value list = Value::MakeList();
        for (const T& item : source) list.Append(FieldCodec<T>::Write(item));
        return list;
    }
    static void Remap(std::vector<T>& value, const ObjectCopies& copies) {
        if constexpr (!std::is_same_v<T, bool>)
            for (T& item : value) RemapReferences(item, copies);
    }
};
template <class T, size_t N> struct FieldCodec<std::array<T, N>> {
    static void Read(const Value& value, std::array<T, N>& target, FieldReader& reader) {
        if (value.IsNull()) return;
        if (!value.IsList() || value.Size() > N) return reader.Fail("expected a list of at most " + std::to_string(N));
        for (size_t i = 0; i < value.Size(); ++i) reader.ReadItem(i, value[i], target[i]);
    }
    static Value Write(const std::array<T, N>& source) {
        Value list = Value::MakeList();
        for (const T& item : source) list.Append(FieldCodec<T>::Write(item));
        return list;
    }
    static void Remap(std::array<T, N>& value, const ObjectCopies& copies) {
        for (T& item : value) RemapReferences(item, copies);
    }
};

template <class K> bool ReadKey(const std::string& text, K& key) {
    if constexpr (std::is_same_v<K, std::string>) {
        key = text;
        return true;
    } else {
        if constexpr (NamedEnum<K>)
            if (const auto named = EnumValue(NamesOf(K{}), text)) {
                key = K(*named);
                return true;
            }
        const Value number(text);
        if (!number.AsNumber()) return false;
        key = K(number.ToInt64());
        return true;
    }
}
template <class K> std::string WriteKey(const K& key) {
    if constexpr (std::is_same_v<K, std::string>) return key;
    else {
        if constexpr (NamedEnum<K>)
            for (const EnumName& name : NamesOf(K{}))
                if (name.value == int(key)) return name.name;
        return std::to_string(int64_t(key));
    }
}
template <class Map> struct MapCodec {
    static void Read(const Value& value, Map& target, FieldReader& reader) {
        if (value.IsNull()) return;
        if (!value.IsObject()) return reader.FailWithExpectedType(value, "an object");
        target.clear();
        for (const Value::Member& member : value.Entries()) {
            typename Map::key_type key{};
            if (!ReadKey(member.key, key)) {
                reader.Fail("\"" + member.key + "\" is no key here");
                continue;
            }
            reader.ReadMember(member.key.c_str(), member.value, target[key]);
        }
    }
    static Value Write(const Map& source) {
        Value object = Value::MakeObject();
        for (const auto& [key, item] : source) object.Set(WriteKey(key), FieldCodec<typename Map::mapped_type>::Write(item));
        return object;
    }
    static void Remap(Map& value, const ObjectCopies& copies) {
        for (auto& [key, item] : value) RemapReferences(item, copies);
    }
};
template <class K, class T> struct FieldCodec<std::map<K, T>> : MapCodec<std::map<K, T>> {};
template <class K, class T> struct FieldCodec<std::unordered_map<K, T>> : MapCodec<std::unordered_map<K, T>> {};

// Some servers write a record that isn't there as "" or [].
template <class T> bool IsPresent(const Value& value, FieldReader& reader) {
    if constexpr (!Described<T>) return !value.IsNull();
    const bool isEmpty = value.IsNull() || (value.IsList() && value.Size() == 0) || value == Value("");
    if (!value.IsObject() && !isEmpty) reader.FailWithExpectedType(value, "an object");
    return value.IsObject();
}
template <class T> struct FieldCodec<std::optional<T>> {
    static void Read(const Value& value, std::optional<T>& target, FieldReader& reader) {
        if (!IsPresent<T>(value, reader)) return target.reset();
        if (!target) target.emplace();
        reader.Read(value, *target);
    }
    static Value Write(const std::optional<T>& source) { return source ? FieldCodec<T>::Write(*source) : Value(); }
};
// Copies of a component share the target.
template <class T> struct FieldCodec<std::shared_ptr<T>, std::enable_if_t<Described<T>>> {
    static void Read(const Value& value, std::shared_ptr<T>& target, FieldReader& reader) {
        if (!IsPresent<T>(value, reader)) return target.reset();
        auto record = std::make_shared<T>();
        reader.Read(value, *record);
        target = std::move(record);
    }
    static Value Write(const std::shared_ptr<T>& source) { return source ? FieldCodec<T>::Write(*source) : Value(); }
};

// [x, y, z], or one number for all; {"x": 1} changes one.
template <class T, int N> struct VectorCodec {
    static void Read(const Value& value, T& target, FieldReader& reader) {
        static constexpr const char* names[] = {"x", "y", "z", "w"};
        float* parts = &target.x;
        if (value.IsNull()) return;
        if (value.IsNumber() && N < 4) {
            for (int i = 0; i < N; ++i) parts[i] = value.ToFloat();
        } else if (value.IsList() && value.Size() == size_t(N)) {
            for (int i = 0; i < N; ++i) reader.ReadItem(size_t(i), value[i], parts[i]);
        } else if (value.IsObject()) {
            for (int i = 0; i < N; ++i)
                if (const Value* part = value.Find(names[i])) reader.ReadMember(names[i], *part, parts[i]);
        } else {
            reader.Fail("expected " + std::to_string(N) + " numbers");
        }
    }
    static Value Write(const T& source) {
        Value list = Value::MakeList();
        for (int i = 0; i < N; ++i) list.Append((&source.x)[i]);
        return list;
    }
};
template <> struct FieldCodec<Vector2> : VectorCodec<Vector2, 2> {};
template <> struct FieldCodec<Vector3> : VectorCodec<Vector3, 3> {};
template <> struct FieldCodec<Quaternion> : VectorCodec<Quaternion, 4> {};
template <> struct FieldCodec<Colour> { // "#RRGGBB" or [r, g, b, a]
    static void Read(const Value& value, Colour& target, FieldReader& reader);
    static Value Write(const Colour& source);
};

// References: a path in a template; nothing in records.
template <class T> struct FieldCodec<Ref<T>> {
    static void Read(const Value& value, Ref<T>& target, FieldReader& reader) {
        if (value.IsNull()) return;
        if constexpr (std::is_same_v<T, SceneObject>) target = reader.ResolveObject(value.ToText());
        else if constexpr (std::is_same_v<T, Transform>) target = reader.ResolveTransform(value.ToText());
        else {
            T* found = nullptr;
            reader.ResolveComponent(
                value.ToText(), [&](auto& component) { return (found = dynamic_cast<T*>(&component)) != nullptr; }, typeid(T).name());
            target = found;
        }
    }
    static Value Write(const Ref<T>&) { return {}; }
    static void Remap(Ref<T>& value, const ObjectCopies& copies) {
        T* target = value.Get();
        const Object* object = nullptr;
        if constexpr (std::is_convertible_v<T*, const Object*>) object = target;
        else object = dynamic_cast<const Object*>(target);
        const auto copy = copies.find(object);
        if (object && copy != copies.end()) value = dynamic_cast<T*>(copy->second);
    }
};

template <class T> const FieldType& FieldTypeOf() {
    static constexpr FieldType type{[](const Value& value, void* target, FieldReader& reader) { FieldCodec<T>::Read(value, *static_cast<T*>(target), reader); },
                                    [](const void* source) { return FieldCodec<T>::Write(*static_cast<const T*>(source)); },
                                    [](const void* source) -> std::shared_ptr<void> { return std::make_shared<T>(*static_cast<const T*>(source)); },
                                    [](void* target, const void* source, const ObjectCopies& copies) {
                                        T value = *static_cast<const T*>(source);
                                        RemapReferences(value, copies);
                                        *static_cast<T*>(target) = std::move(value);
                                    }};
    return type;
}

template <class C, class A, class Self> Fields& Fields::Operation(const char* name, void (C::*operation)(A), Self* self) {
    if (WantsOperation(name))
        TakeOperation([self, operation](const Value& argument) {
            std::remove_cvref_t<A> value{};
            FieldReader reader("the argument of an action");
            reader.Read(argument, value);
            LogReadErrors(reader);
            (self->*operation)(std::move(value));
        });
    return *this;
}

} // namespace engine
