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

// A type lists its fields in one function, `Describe`:
//
//     struct Engine {
//         float power = 120; // kW
//         std::vector<float> gears;
//         void Describe(Fields& fields) { fields("power", power)("gears", gears); }
//     };
//
// Replies of the server, saved files, settings and templates are read and written with this function. Components are copied with it, too.
//
// Where to start:
//   ReadRecord, WriteRecord   convert between such a record and a JSON value (Value.h)
//   LoadRecord, SaveRecord    do the same with a file on the device (Files.h)
//   FieldReader               reads JSON and collects errors; templates use it directly
//   FieldCodec<T>             reads and writes a single field of type T
namespace engine {

class SceneObject;
class Transform;
class Component;
class FieldReader;
using ObjectCopies = std::unordered_map<const Object*, Object*>; // maps each original object to its copy, while a tree of objects is copied

// Reads and writes values of type T. Specialise it for types without a `Describe` function. A specialisation has these static functions:
//   Read(const Value&, T&, FieldReader&)   reports problems to the reader
//   Write(const T&) -> Value
//   Remap(T&, const ObjectCopies&)         only for types with references: replaces references to originals by references to their copies
template <class T, class = void> struct FieldCodec;

// The functions for a field whose type is only known at run time.
struct FieldType {
    void (*read)(const Value& value, void* target, FieldReader& reader);
    Value (*write)(const void* source);
    std::shared_ptr<void> (*copy)(const void* source);
    void (*assign)(void* target, const void* source, const ObjectCopies& copies); // copies the value, then calls `FieldCodec::Remap`
};
template <class T> const FieldType& FieldTypeOf();

// The parameter of `Describe` functions. A `Describe` function names every field and operation. What happens with them depends on the
// subclass: one reads fields, another writes them, and so on.
class Fields {
public:
    virtual ~Fields() = default;

    template <class T> Fields& operator()(const char* name, T& value) {
        VisitField(name, &value, FieldTypeOf<T>());
        return *this;
    }
    // Describes a field that has a getter and a setter function.
    template <class Get, class Set> Fields& Property(const char* name, Get get, Set set) {
        auto value = get();
        const bool isChanged = VisitField(name, &value, FieldTypeOf<decltype(value)>());
        if (isChanged) set(std::move(value));
        return *this;
    }
    // Describes a member function that can be called by its name. For example, a template can name the function that a button calls.
    template <class C, class Self> Fields& Operation(const char* name, void (C::*operation)(), Self* self) {
        if (IsLookingForOperation(name)) OnOperationFound([self, operation](const Value&) { (self->*operation)(); });
        return *this;
    }
    // Describes a member function with one parameter. The template then also contains the argument.
    template <class C, class A, class Self> Fields& Operation(const char* name, void (C::*operation)(A), Self* self);

protected:
    // Returns true if the field was read or copied, even if its value is still the same. `Property` then calls the setter.
    virtual bool VisitField(const char* name, void* value, const FieldType& type) = 0;
    virtual bool IsLookingForOperation(const char*) { return false; }
    virtual void OnOperationFound(std::function<void(const Value&)>) {}
};

template <class T>
concept Described = requires(T& value, Fields& fields) {
    value.Describe(fields);
};

// Reads JSON into records and collects errors. A field that is missing in the JSON keeps its old value.
class FieldReader {
public:
    explicit FieldReader(std::string source) : source(std::move(source)) {}

    std::string source;    // the name of the file or endpoint; each error starts with it
    bool isStrict = false; // true if unknown members in the JSON are errors
    std::vector<std::string> errors;

    // These members are only set while the fields of a component are read. `ResolveObject` uses them to follow paths.
    Component* component = nullptr;
    SceneObject* root = nullptr;                                           // the template's topmost object
    const std::unordered_set<const SceneObject*>* includedRoots = nullptr; // the topmost objects of templates that are part of this one

    template <class T> void Read(const Value& value, T& target) { FieldCodec<T>::Read(value, target, *this); }

    // Reads the text of a JSON file. Unknown members in the JSON are errors. Returns false if the text isn't valid JSON.
    template <class T> bool ReadStrictJson(std::string_view json, T& record) {
        isStrict = true;
        const ParsedJson parsed = ParseJson(json);
        if (!parsed) {
            Fail(parsed.error);
            return false;
        }
        Read(parsed.value, record);
        return true;
    }

    // These functions read a value inside an object or a list. Errors in this value then contain its location, such as "cars[2].name".
    template <class T> void ReadMember(const char* key, const Value& value, T& target) {
        EnterMember(key);
        Read(value, target);
        LeaveMember();
    }
    template <class T> void ReadItem(size_t index, const Value& value, T& target) {
        currentPath.push_back({nullptr, index});
        Read(value, target);
        currentPath.pop_back();
    }
    void EnterMember(const char* key) { currentPath.push_back({key, 0}); }
    void LeaveMember() { currentPath.pop_back(); }

    // Reads the members of a JSON object. `describe` calls the `Describe` function of the record.
    void ReadFields(const Value& value, const std::function<void(Fields&)>& describe);

    // These functions add an error with the location of the current value. Reading continues.
    void Fail(const std::string& message);
    void FailWithExpectedType(const Value& value, const char* expected);

    // These functions find the object or component that a path in a template leads to. If there is none, they add an error and return null.
    // Paths such as "Child/Grandchild", "../Sibling" or "." start at the component's own object.
    // Paths such as "/A/B" start at the topmost object of the component's template. If nothing is found there, the templates around it are searched.
    SceneObject* ResolveObject(const std::string& path);
    Transform* ResolveTransform(const std::string& path);
    // Returns the object's first component that `isWanted` accepts. `compilerTypeName` comes from `typeid` and is only used for the error.
    Component* ResolveComponent(const std::string& path, const std::function<bool(Component&)>& isWanted, const char* compilerTypeName);

private:
    SceneObject* FindFromTop(const std::string& path, SceneObject* start) const;

    struct PathStep {
        const char* key; // null for an element of a list
        size_t index;
    };
    std::vector<PathStep> currentPath; // leads to the value that is being read
};

// In these functions, `describe` calls the `Describe` function of an object.
Value WriteFields(const std::function<void(Fields&)>& describe);
// Returns the operation with this name, or null.
std::function<void(const Value&)> FindOperation(const std::string& name, const std::function<void(Fields&)>& describe);
// Copies all fields of one object to another object of the same type.
void CopyFields(const std::function<void(Fields&)>& describeSource, const std::function<void(Fields&)>& describeTarget, const ObjectCopies& copies);

void LogReadErrors(const FieldReader& reader); // logs the first error and the number of further errors in one line

// Reads a record and logs errors. Returns true if there were none. `source` is the name of the file or endpoint, for the log.
template <class T> bool ReadRecord(const Value& value, T& record, const std::string& source) {
    FieldReader reader(source);
    reader.Read(value, record);
    LogReadErrors(reader);
    return reader.errors.empty();
}
template <class T> Value WriteRecord(const T& record) { return FieldCodec<T>::Write(record); }

// The name of an enum value in JSON files. To name the values of `MyEnum`, define a function `NamesOf(MyEnum)` next to the enum. The function
// returns all names and ignores its argument.
struct EnumName {
    int value;
    const char* name;
};
template <class E>
concept NamedEnum = std::is_enum_v<E> && requires(E e) {
    { NamesOf(e) } -> std::convertible_to<std::span<const EnumName>>;
};
std::optional<int> EnumValue(std::span<const EnumName> names, const std::string& name); // null if there is no such name

// ---- numbers, texts and enums ----

template <> struct FieldCodec<Value> {
    static void Read(const Value& value, Value& target, FieldReader&) { target = value; }
    static Value Write(const Value& source) { return source; }
};

template <> struct FieldCodec<bool> {
    static void Read(const Value& value, bool& target, FieldReader& reader) {
        if (value.IsNull()) return;
        const bool canBeConverted = value.ToBool(true) == value.ToBool(false); // otherwise ToBool returns its fallback
        if (!canBeConverted) return reader.FailWithExpectedType(value, "true or false");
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
            const bool isMissing = value.IsText() && value.ToText().empty(); // an empty text counts as a missing number
            if (!isMissing) reader.FailWithExpectedType(value, "a number");
            return;
        }
        if constexpr (std::is_same_v<T, float>) {
            target = value.ToFloat();
        } else if constexpr (std::is_floating_point_v<T>) {
            target = T(value.ToDouble());
        } else {
            const int64_t integer = value.ToInt64();
            const bool isInRange = sizeof(T) == 8 || (integer >= int64_t(std::numeric_limits<T>::min()) && integer <= int64_t(std::numeric_limits<T>::max()));
            if (!isInRange) return reader.Fail("the number " + value.ToText() + " is out of range");
            target = T(integer);
        }
    }
    static Value Write(T source) {
        if constexpr (std::is_floating_point_v<T>) return source;
        else return int64_t(source);
    }
};

// Enums can be names or numbers in JSON. They are written as numbers.
template <class E> struct FieldCodec<E, std::enable_if_t<std::is_enum_v<E>>> {
    static void Read(const Value& value, E& target, FieldReader& reader) {
        if (value.IsNull()) return;
        if constexpr (NamedEnum<E>) {
            if (const auto namedValue = EnumValue(NamesOf(E{}), value.ToText())) {
                target = E(*namedValue);
                return;
            }
        }
        if (!value.AsNumber()) return reader.Fail("unknown choice \"" + value.ToText() + "\"");
        target = E(value.ToInt64());
    }
    static Value Write(E source) { return int64_t(source); }
};

// ---- records ----

template <Described T> struct FieldCodec<T> {
    static void Read(const Value& value, T& target, FieldReader& reader) {
        if (value.IsNull()) return;
        if (!value.IsObject()) return reader.FailWithExpectedType(value, "an object");
        reader.ReadFields(value, [&](Fields& fields) { target.Describe(fields); });
    }
    static Value Write(const T& source) {
        T& record = const_cast<T&>(source); // `Describe` is not const, but writing doesn't change the record
        return WriteFields([&](Fields& fields) { record.Describe(fields); });
    }
    static void Remap(T& value, const ObjectCopies& copies) {
        const auto describe = [&](Fields& fields) { value.Describe(fields); };
        CopyFields(describe, describe, copies);
    }
};

// Replaces references to original objects by references to their copies. Does nothing for types without references.
template <class T> void RemapReferences(T& value, const ObjectCopies& copies) {
    if constexpr (requires { FieldCodec<T>::Remap(value, copies); }) FieldCodec<T>::Remap(value, copies);
}

// Adds an error, except for values that servers send instead of a missing record: null, "" and [].
inline void FailUnlessMissing(const Value& value, FieldReader& reader) {
    const bool isMissing = value.IsNull() || value == Value("") || (value.IsList() && value.Size() == 0);
    if (!isMissing) reader.FailWithExpectedType(value, "an object");
}

// Becomes null if the JSON value is null. An optional record also becomes null if the JSON value is not an object.
template <class T> struct FieldCodec<std::optional<T>> {
    static void Read(const Value& value, std::optional<T>& target, FieldReader& reader) {
        const bool isUsable = Described<T> ? value.IsObject() : !value.IsNull();
        if (!isUsable) {
            FailUnlessMissing(value, reader);
            target.reset();
            return;
        }
        if (!target) target.emplace();
        reader.Read(value, *target);
    }
    static Value Write(const std::optional<T>& source) { return source ? FieldCodec<T>::Write(*source) : Value(); }
};

// The record is not copied with a component: the component and its copies share it.
template <class T> struct FieldCodec<std::shared_ptr<T>, std::enable_if_t<Described<T>>> {
    static void Read(const Value& value, std::shared_ptr<T>& target, FieldReader& reader) {
        if (!value.IsObject()) {
            FailUnlessMissing(value, reader);
            target.reset();
            return;
        }
        auto record = std::make_shared<T>();
        reader.Read(value, *record);
        target = std::move(record);
    }
    static Value Write(const std::shared_ptr<T>& source) { return source ? FieldCodec<T>::Write(*source) : Value(); }
};

// ---- lists and maps ----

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

// If the list in the JSON is shorter than the array, the other elements keep their values.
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

// Keys of maps are texts in JSON. In C++ they can also be numbers or enums. Returns null if the text can't be converted.
template <class K> std::optional<K> ParseKey(const std::string& text) {
    if constexpr (std::is_same_v<K, std::string>) {
        return text;
    } else {
        if constexpr (NamedEnum<K>) {
            if (const auto namedValue = EnumValue(NamesOf(K{}), text)) return K(*namedValue);
        }
        const Value number(text);
        if (!number.AsNumber()) return {};
        return K(number.ToInt64());
    }
}
template <class K> std::string KeyText(const K& key) {
    if constexpr (std::is_same_v<K, std::string>) {
        return key;
    } else {
        if constexpr (NamedEnum<K>) {
            for (const EnumName& name : NamesOf(K{}))
                if (name.value == int(key)) return name.name;
        }
        return std::to_string(int64_t(key));
    }
}

template <class Map> struct MapCodec {
    using Key = typename Map::key_type;
    using Item = typename Map::mapped_type;

    static void Read(const Value& value, Map& target, FieldReader& reader) {
        if (value.IsNull()) return;
        if (!value.IsObject()) return reader.FailWithExpectedType(value, "an object");
        target.clear();
        for (const Value::Member& member : value.Entries()) {
            const std::optional<Key> key = ParseKey<Key>(member.key);
            if (key) reader.ReadMember(member.key.c_str(), member.value, target[*key]);
            else reader.Fail("\"" + member.key + "\" is no key here");
        }
    }
    static Value Write(const Map& source) {
        Value object = Value::MakeObject();
        for (const auto& [key, item] : source) object.Set(KeyText(key), FieldCodec<Item>::Write(item));
        return object;
    }
    static void Remap(Map& value, const ObjectCopies& copies) {
        for (auto& [key, item] : value) RemapReferences(item, copies);
    }
};
template <class K, class T> struct FieldCodec<std::map<K, T>> : MapCodec<std::map<K, T>> {};
template <class K, class T> struct FieldCodec<std::unordered_map<K, T>> : MapCodec<std::unordered_map<K, T>> {};

// ---- vectors, rotations and colours ----

// Reads [1, 2, 3], a single number for all axes, or an object such as {"x": 1} that leaves the other axes as they are. A quaternion can't be a
// single number.
template <class T, int N> struct VectorCodec {
    static void Read(const Value& value, T& target, FieldReader& reader) {
        static constexpr const char* axisNames[] = {"x", "y", "z", "w"};
        float* axes = &target.x;
        if (value.IsNull()) return;
        if (value.IsNumber() && N < 4) {
            for (int i = 0; i < N; ++i) axes[i] = value.ToFloat();
        } else if (value.IsList() && value.Size() == size_t(N)) {
            for (int i = 0; i < N; ++i) reader.ReadItem(size_t(i), value[i], axes[i]);
        } else if (value.IsObject()) {
            for (int i = 0; i < N; ++i)
                if (const Value* axis = value.Find(axisNames[i])) reader.ReadMember(axisNames[i], *axis, axes[i]);
        } else {
            reader.Fail("expected " + std::to_string(N) + " numbers");
        }
    }
    static Value Write(const T& source) {
        const float* axes = &source.x;
        Value list = Value::MakeList();
        for (int i = 0; i < N; ++i) list.Append(axes[i]);
        return list;
    }
};
template <> struct FieldCodec<Vector2> : VectorCodec<Vector2, 2> {};
template <> struct FieldCodec<Vector3> : VectorCodec<Vector3, 3> {};
template <> struct FieldCodec<Quaternion> : VectorCodec<Quaternion, 4> {};

// Reads a text such as "#FF8000" or "red", or a list: [r, g, b] or [r, g, b, a], with numbers from 0 to 1.
template <> struct FieldCodec<Colour> {
    static void Read(const Value& value, Colour& target, FieldReader& reader);
    static Value Write(const Colour& source);
};

// ---- references ----

// References to objects and components are paths in templates. They can't be saved: `Write` returns null.
template <class T> struct FieldCodec<Ref<T>> {
    static void Read(const Value& value, Ref<T>& target, FieldReader& reader) {
        if (value.IsNull()) return;
        if constexpr (std::is_same_v<T, SceneObject>) {
            target = reader.ResolveObject(value.ToText());
        } else if constexpr (std::is_same_v<T, Transform>) {
            target = reader.ResolveTransform(value.ToText());
        } else {
            const auto isWanted = [](auto& component) { return dynamic_cast<T*>(&component) != nullptr; };
            target = dynamic_cast<T*>(reader.ResolveComponent(value.ToText(), isWanted, typeid(T).name()));
        }
    }
    static Value Write(const Ref<T>&) { return {}; }
    static void Remap(Ref<T>& value, const ObjectCopies& copies) {
        T* original = value.Get();
        const Object* object = nullptr;
        if constexpr (std::is_convertible_v<T*, const Object*>) object = original;
        else object = dynamic_cast<const Object*>(original);
        const auto found = copies.find(object);
        if (object && found != copies.end()) value = dynamic_cast<T*>(found->second);
    }
};

// ---- fields whose type is only known at run time ----

template <class T> struct FieldFunctions {
    static void Read(const Value& value, void* target, FieldReader& reader) { FieldCodec<T>::Read(value, *static_cast<T*>(target), reader); }
    static Value Write(const void* source) { return FieldCodec<T>::Write(*static_cast<const T*>(source)); }
    static std::shared_ptr<void> Copy(const void* source) { return std::make_shared<T>(*static_cast<const T*>(source)); }
    static void Assign(void* target, const void* source, const ObjectCopies& copies) {
        T value = *static_cast<const T*>(source);
        RemapReferences(value, copies);
        *static_cast<T*>(target) = std::move(value);
    }
};
template <class T> const FieldType& FieldTypeOf() {
    using Functions = FieldFunctions<T>;
    static constexpr FieldType type{&Functions::Read, &Functions::Write, &Functions::Copy, &Functions::Assign};
    return type;
}

template <class C, class A, class Self> Fields& Fields::Operation(const char* name, void (C::*operation)(A), Self* self) {
    if (!IsLookingForOperation(name)) return *this;
    OnOperationFound([self, operation](const Value& argument) {
        std::remove_cvref_t<A> value{};
        FieldReader reader("the argument of an action");
        reader.Read(argument, value);
        LogReadErrors(reader);
        (self->*operation)(std::move(value));
    });
    return *this;
}

} // namespace engine
