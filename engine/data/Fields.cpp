/*
 * Carries out the different jobs that one `Describe` function serves: reading, writing, copying
 * and finding operations. Each job is a `Fields` subclass that is passed to `Describe` and
 * receives the fields one after the other, with their type's functions. While reading, the
 * `FieldReader` is shared by all nested values: it keeps the path to the current value and
 * collects errors instead of stopping. It also turns the paths in templates into objects and
 * components.
 */
#include "engine/data/Fields.h"

#include "engine/data/Log.h"
#include "engine/object/SceneObject.h"

#include <algorithm>

namespace engine {

namespace {

// Reads fields from a JSON object.
class ReadingFields : public Fields {
public:
    // Keeps references only, so the JSON value and the reader must outlive this object.
    ReadingFields(const Value& json, FieldReader& reader) : json(json), reader(reader) {}

    // Adds an error for each member of the JSON object that is not a field. Members whose names start with "//" are comments.
    void ReportUnknownMembers() {
        // Must run after `Describe`, because `fieldNames` is filled by its calls. Before that,
        // every member would look unknown.
        for (const Value::Member& member : json.Entries()) {
            const bool isComment = member.key.starts_with("//");
            const bool isField = std::find(fieldNames.begin(), fieldNames.end(), member.key) != fieldNames.end();
            if (!isComment && !isField) reader.Fail("there is no field \"" + member.key + "\"");
        }
    }

protected:
    bool VisitField(const char* name, void* value, const FieldType& type) override {
        if (reader.isStrict) fieldNames.emplace_back(name);
        const Value* member = json.Find(name);
        // Returning false keeps `Property` from calling the setter for a field that the JSON
        // doesn't mention.
        if (!member) return false;
        reader.EnterMember(name);
        // This can lead back into `ReadFields` for a nested record. The path step around it gives
        // errors from any depth their full location.
        type.read(*member, value, reader);
        reader.LeaveMember();
        return true;
    }

private:
    const Value& json;
    FieldReader& reader;
    std::vector<std::string_view> fieldNames; // only filled if the reader is strict
};

// Writes fields as members of a JSON object.
class WritingFields : public Fields {
public:
    Value::Members members;

protected:
    bool VisitField(const char* name, void* value, const FieldType& type) override {
        members.push_back({name, type.write(value)});
        // False tells `Property` that nothing was changed, so writing an object doesn't call its
        // setters.
        return false;
    }
};

// Copies the values of all fields. `PastingFields` then assigns them to the fields of another object.
class CopyingFields : public Fields {
public:
    std::vector<std::shared_ptr<void>> values; // in the order in which `Describe` names the fields

protected:
    bool VisitField(const char*, void* value, const FieldType& type) override {
        // A real copy is needed, not a pointer to the field: `Property` passes the address of a
        // local variable that is gone when the values are pasted.
        values.push_back(type.copy(value));
        return false;
    }
};

// Assigns the values that `CopyingFields` has copied.
class PastingFields : public Fields {
public:
    PastingFields(const std::vector<std::shared_ptr<void>>& values, const ObjectCopies& copies) : values(values), copies(copies) {}

protected:
    bool VisitField(const char*, void* value, const FieldType& type) override {
        // Values and fields are matched by position alone, and `assign` casts without checking the
        // type. Both `Describe` calls must therefore name the same fields in the same order.
        // Surplus fields in the target stay unchanged.
        if (nextIndex >= values.size()) return false;
        type.assign(value, values[nextIndex].get(), copies);
        ++nextIndex;
        return true;
    }

private:
    const std::vector<std::shared_ptr<void>>& values;
    const ObjectCopies& copies;
    size_t nextIndex = 0;
};

// Looks for the first operation with a given name.
class OperationSearch : public Fields {
public:
    explicit OperationSearch(const std::string& wantedName) : wantedName(wantedName) {}
    std::function<void(const Value&)> operationFound;

protected:
    bool VisitField(const char*, void*, const FieldType&) override { return false; }
    // Becomes false after the first match, so if two operations share a name, the one described
    // first wins.
    bool IsLookingForOperation(const char* name) override { return !operationFound && wantedName == name; }
    void OnOperationFound(std::function<void(const Value&)> operation) override { operationFound = std::move(operation); }

private:
    const std::string& wantedName;
};

} // namespace

void FieldReader::ReadFields(const Value& value, const std::function<void(Fields&)>& describe) {
    ReadingFields fields(value, *this);
    describe(fields);
    // Nested records come through here with their own `ReadingFields`, so names are checked
    // separately for each JSON object.
    if (isStrict) fields.ReportUnknownMembers();
}

void FieldReader::Fail(const std::string& message) {
    std::string location = source;
    for (const PathStep& step : currentPath) {
        if (!step.key) {
            location += "[" + std::to_string(step.index) + "]";
            continue;
        }
        // With the source "garage.json:", the steps cars, 2 and name give
        // "garage.json:cars[2].name". The colon already separates the first key, so no dot follows
        // it.
        const bool needsDot = !location.empty() && location.back() != ':';
        if (needsDot) location += ".";
        location += step.key;
    }
    errors.push_back(location + ": " + message);
}

void FieldReader::FailWithExpectedType(const Value& value, const char* expected) {
    constexpr size_t maxQuotedLength = 40;
    std::string foundType = value.TypeName();
    if (value.IsText()) foundType += " \"" + value.ToText().substr(0, maxQuotedLength) + "\"";
    Fail(std::string("expected ") + expected + ", found " + foundType);
}

// Tries the path from the topmost object of each template that contains `start`. Begins with the innermost template. The path has no "/" at its start.
SceneObject* FieldReader::FindFromTop(const std::string& path, SceneObject* start) const {
    // Stops before `root`, which is searched last and needs no entry in `includedRoots`. With a
    // null `start`, only `root` is searched.
    for (SceneObject* object = start; object && object != root; object = object->Parent()) {
        const bool isTopOfTemplate = includedRoots && includedRoots->contains(object);
        if (!isTopOfTemplate) continue;
        if (SceneObject* found = object->Find(path)) return found;
    }
    return root ? root->Find(path) : nullptr;
}

SceneObject* FieldReader::ResolveObject(const std::string& path) {
    // Relative paths need this component. If only `root` is set, just paths that start with "/"
    // can be found.
    SceneObject* const start = component ? &component->object : nullptr;
    if (!start && !root) {
        Fail("a path has no meaning here");
        return nullptr;
    }
    SceneObject* found = nullptr;
    const bool startsAtTop = path.starts_with("/");
    if (startsAtTop) found = FindFromTop(path.substr(1), start);
    else if (start) found = start->Find(path);
    if (!found) Fail("there is no object \"" + path + "\"");
    return found;
}

Transform* FieldReader::ResolveTransform(const std::string& path) {
    SceneObject* object = ResolveObject(path);
    return object ? &object->transform : nullptr;
}

Component* FieldReader::ResolveComponent(const std::string& path, const std::function<bool(Component&)>& isWanted, const char* compilerTypeName) {
    SceneObject* object = ResolveObject(path);
    // `ResolveObject` has already added an error, so a second one here would report the same
    // problem twice.
    if (!object) return nullptr;
    // The order of the components decides: if several match, the first is returned.
    for (Component* candidate : object->Components())
        if (isWanted(*candidate)) return candidate;
    Fail("\"" + path + "\" has no component of the kind " + ReadableTypeName(compilerTypeName));
    return nullptr;
}

Value WriteFields(const std::function<void(Fields&)>& describe) {
    WritingFields fields;
    describe(fields);
    return Value(std::move(fields.members));
}

std::function<void(const Value&)> FindOperation(const std::string& name, const std::function<void(Fields&)>& describe) {
    OperationSearch search(name);
    describe(search);
    // Empty if no operation has the name. Otherwise the function holds a plain pointer to the
    // described object and must not be called after that object is destroyed.
    return std::move(search.operationFound);
}

void CopyFields(const std::function<void(Fields&)>& describeSource, const std::function<void(Fields&)>& describeTarget, const ObjectCopies& copies) {
    // All values are copied before the first is assigned. `FieldCodec::Remap` relies on this, as
    // it passes the same record as source and target.
    CopyingFields source;
    describeSource(source);
    PastingFields target(source.values, copies);
    describeTarget(target);
}

void LogReadErrors(const FieldReader& reader) {
    // `front` needs at least one error. With three errors, the line shows the first and "(and 2
    // more)".
    if (reader.errors.empty()) return;
    const size_t furtherErrors = reader.errors.size() - 1;
    LogWarning(reader.errors.front(), furtherErrors > 0 ? " (and " + std::to_string(furtherErrors) + " more)" : "");
}

std::optional<int> EnumValue(std::span<const EnumName> names, const std::string& name) {
    for (const EnumName& candidate : names)
        if (name == candidate.name) return candidate.value;
    return {};
}

void FieldCodec<Colour>::Read(const Value& value, Colour& target, FieldReader& reader) {
    // Null leaves the colour as it was, as with a missing member.
    if (value.IsNull()) return;
    if (value.IsText()) {
        if (!Colour::Parse(value.ToText(), target)) reader.Fail("\"" + value.ToText() + "\" is no colour");
    } else if (value.IsList() && (value.Size() == 3 || value.Size() == 4)) {
        // A list of three has no alpha, so the fallback 1 makes the colour opaque: [1, 0.5, 0]
        // becomes 1, 0.5, 0, 1.
        target = {value[0].ToFloat(), value[1].ToFloat(), value[2].ToFloat(), value[3].ToFloat(1)};
    } else {
        reader.FailWithExpectedType(value, "a colour");
    }
}

// Writes four numbers, a form that `Read` accepts, so alpha is kept when a colour is saved and
// loaded.
Value FieldCodec<Colour>::Write(const Colour& source) { return Value::List{source.r, source.g, source.b, source.a}; }

} // namespace engine
