#include "engine/data/Fields.h"

#include "engine/data/Log.h"
#include "engine/object/SceneObject.h"

#include <algorithm>

namespace engine {

namespace {

class ReadVisitor : public Fields {
public:
    ReadVisitor(const Value& source, FieldReader& reader) : source(source), reader(reader) {}

    void ReportUnknown() {
        for (const Value::Member& member : source.Entries())
            if (!member.key.starts_with("//") && std::find(seen.begin(), seen.end(), member.key) == seen.end())
                reader.Fail("there is no field \"" + member.key + "\"");
    }

protected:
    bool Visit(const char* name, void* value, const FieldType& type) override {
        if (reader.isStrict) seen.emplace_back(name);
        const Value* member = source.Find(name);
        if (!member) return false;
        reader.EnterMember(name);
        type.read(*member, value, reader);
        reader.LeaveMember();
        return true;
    }

private:
    const Value& source;
    FieldReader& reader;
    std::vector<std::string_view> seen;
};

class WriteVisitor : public Fields {
public:
    Value::Members members;

protected:
    bool Visit(const char* name, void* value, const FieldType& type) override {
        members.push_back({name, type.write(value)});
        return false;
    }
};

class CaptureVisitor : public Fields {
public:
    std::vector<std::shared_ptr<void>> values;

protected:
    bool Visit(const char*, void* value, const FieldType& type) override {
        values.push_back(type.copy(value));
        return false;
    }
};

class ApplyVisitor : public Fields {
public:
    ApplyVisitor(const std::vector<std::shared_ptr<void>>& values, const ObjectCopies& copies) : values(values), copies(copies) {}

protected:
    bool Visit(const char*, void* value, const FieldType& type) override {
        if (next >= values.size()) return false;
        type.assign(value, values[next++].get(), copies);
        return true;
    }

private:
    const std::vector<std::shared_ptr<void>>& values;
    const ObjectCopies& copies;
    size_t next = 0;
};

class OperationVisitor : public Fields {
public:
    explicit OperationVisitor(const std::string& wanted) : wanted(wanted) {}
    std::function<void(const Value&)> found;

protected:
    bool Visit(const char*, void*, const FieldType&) override { return false; }
    bool WantsOperation(const char* name) override { return !found && wanted == name; }
    void TakeOperation(std::function<void(const Value&)> operation) override { found = std::move(operation); }

private:
    const std::string& wanted;
};

} // namespace

void FieldReader::ReadFields(const Value& value, const std::function<void(Fields&)>& describe) {
    ReadVisitor visitor(value, *this);
    describe(visitor);
    if (isStrict) visitor.ReportUnknown();
}

void FieldReader::Fail(const std::string& message) {
    std::string place = source;
    for (const Step& step : path) {
        if (step.key) place += (place.empty() || place.back() == ':' ? "" : ".") + std::string(step.key);
        else place += "[" + std::to_string(step.index) + "]";
    }
    errors.push_back(place + ": " + message);
}

void FieldReader::FailWithExpectedType(const Value& value, const char* expected) {
    std::string what = value.TypeName();
    if (value.IsText()) what += " \"" + value.ToText().substr(0, 40) + "\"";
    Fail(std::string("expected ") + expected + ", found " + what);
}

SceneObject* FieldReader::ResolveObject(const std::string& target) {
    SceneObject* start = component ? &component->object : nullptr;
    SceneObject* found = nullptr;
    if (!target.starts_with("/")) {
        found = start ? start->Find(target) : nullptr;
    } else {
        for (SceneObject* top = start; top && top != root && !found; top = top->Parent())
            if (includedRoots && includedRoots->contains(top)) found = top->Find(target.substr(1));
        if (!found && root) found = root->Find(target.substr(1));
    }
    if (!found) Fail(start || root ? "there is no object \"" + target + "\"" : "a path has no meaning here");
    return found;
}

Transform* FieldReader::ResolveTransform(const std::string& target) {
    SceneObject* found = ResolveObject(target);
    return found ? &found->transform : nullptr;
}

Component* FieldReader::ResolveComponent(const std::string& target, const std::function<bool(Component&)>& fits, const char* what) {
    SceneObject* holder = ResolveObject(target);
    if (!holder) return nullptr;
    for (Component* candidate : holder->Components())
        if (fits(*candidate)) return candidate;
    Fail("\"" + target + "\" has no component of the kind " + ReadableTypeName(what));
    return nullptr;
}

Value WriteFields(const std::function<void(Fields&)>& describe) {
    WriteVisitor visitor;
    describe(visitor);
    return Value(std::move(visitor.members));
}

std::function<void(const Value&)> FindOperation(const std::string& name, const std::function<void(Fields&)>& describe) {
    OperationVisitor visitor(name);
    describe(visitor);
    return std::move(visitor.found);
}

void CopyFields(const std::function<void(Fields&)>& from, const std::function<void(Fields&)>& to, const ObjectCopies& copies) {
    CaptureVisitor capture;
    from(capture);
    ApplyVisitor apply(capture.values, copies);
    to(apply);
}

void LogReadErrors(const FieldReader& reader) {
    if (reader.errors.empty()) return;
    const size_t more = reader.errors.size() - 1;
    LogWarning(reader.errors.front(), more ? " (and " + std::to_string(more) + " more)" : "");
}

std::optional<int> EnumValue(std::span<const EnumName> names, const std::string& name) {
    for (const EnumName& candidate : names)
        if (name == candidate.name) return candidate.value;
    return {};
}

void FieldCodec<Colour>::Read(const Value& value, Colour& target, FieldReader& reader) {
    if (value.IsNull()) return;
    if (value.IsText()) {
        if (!Colour::Parse(value.ToText(), target)) reader.Fail("\"" + value.ToText() + "\" is no colour");
    } else if (value.IsList() && (value.Size() == 3 || value.Size() == 4)) {
        target = {value[0].ToFloat(), value[1].ToFloat(), value[2].ToFloat(), value[3].ToFloat(1)};
    } else {
        reader.FailWithExpectedType(value, "a colour");
    }
}

Value FieldCodec<Colour>::Write(const Colour& source) { return Value::List{source.r, source.g, source.b, source.a}; }

} // namespace engine
