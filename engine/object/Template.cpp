#include "engine/object/Template.h"

#include "engine/content/Assets.h"
#include "engine/data/Log.h"
#include "engine/object/Layers.h"
#include "engine/object/World.h"

#include <unordered_set>

namespace engine {

namespace {

constexpr int deepestInclusion = 16; // deeper ones include themselves

// Puts included templates in their places. Errors name the file they stand in.
class Expander {
public:
    std::vector<std::string> errors;

    Value Expand(const Value& node, const std::string& source, int depth) {
        if (!node.IsObject()) return Fail(source, "expected an object of the tree");
        Value result = node.Has("template") ? Include(node, source, depth) : node;
        // An included tree is expanded already, up to what this node adds to it.
        if (const Value* children = node.Find("children")) {
            Value::List expanded = node.Has("template") ? result["children"].Items() : Value::List{};
            for (const Value& child : children->Items()) expanded.push_back(Expand(child, source, depth));
            result.Set("children", Value(std::move(expanded)));
        }
        for (const Value::Member& change : node["set"].Entries()) Set(result, change.key, change.value, source, depth);
        result.Remove("set");
        return result;
    }

private:
    Value Fail(const std::string& source, const std::string& message) {
        errors.push_back(source + ": " + message);
        return Value::MakeObject();
    }

    Value Include(const Value& node, const std::string& source, int depth) {
        const std::string path = node["template"].ToText();
        if (depth >= deepestInclusion) return Fail(source, "the template \"" + path + "\" includes itself");
        const auto bytes = AssetFiles::Read(path);
        if (!bytes) return Fail(source, "there is no template \"" + path + "\"");
        const ParsedJson json = ParseJson(*bytes);
        if (!json) return Fail(path, json.error);
        Value result = Expand(json.value, path, depth + 1);
        for (const Value::Member& member : node.Entries()) {
            if (member.key == "template" || member.key == "children" || member.key == "set") continue;
            if (member.key == "components") {
                result.Set("components", Joined(result["components"].Items(), member.value.Items()));
            } else {
                result.Set(member.key, member.value);
            }
        }
        result.Set("template", path); // its own "/" references start here
        return result;
    }

    static Value Joined(Value::List components, const Value::List& added) {
        auto next = added.begin();
        for (Value& component : components) {
            if (component.Has("type") || next == added.end()) continue;
            for (const Value::Member& field : next->Entries()) component.Set(field.key, field.value);
            ++next;
        }
        components.insert(components.end(), next, added.end());
        return components;
    }

    // "Path/To/Object/Component.field" or "Path/To/Object.field"
    void Set(Value& top, const std::string& path, const Value& value, const std::string& source, int depth) {
        const size_t dot = path.rfind('.');
        const auto fail = [&](const std::string& why) { errors.push_back(source + ": cannot set \"" + path + "\": " + why); };
        if (dot == std::string::npos) return fail("it names no field");
        const std::string field = path.substr(dot + 1);
        Value* place = &top;
        std::string rest = path.substr(0, dot);
        while (!rest.empty()) {
            const std::string step = rest.substr(0, rest.find('/'));
            rest = step.size() == rest.size() ? "" : rest.substr(step.size() + 1);
            if (Value* child = FindChild(*place, step)) {
                place = child;
            } else if (Value* component = rest.empty() ? FindComponent(*place, step) : nullptr) {
                place = component;
            } else {
                return fail("there is no \"" + step + "\"");
            }
        }
        if (field != "children") {
            place->Set(field, value);
            return;
        }
        Value::List expanded;
        for (const Value& child : value.Items()) expanded.push_back(Expand(child, source, depth));
        place->Set(field, Value(std::move(expanded)));
    }
    static Value* FindChild(Value& node, const std::string& name) {
        if (!node.Has("children")) return nullptr;
        for (Value& child : node.Find("children")->Items())
            if (child["name"].ToText() == name) return &child;
        return nullptr;
    }
    static Value* FindComponent(Value& node, const std::string& type) {
        if (!node.Has("components")) return nullptr;
        for (Value& component : node.Find("components")->Items())
            if (component["type"].ToText() == type) return &component;
        return nullptr;
    }
};

struct ReadElsewhere {}; // a member that the field reader shall know, but leave alone

} // namespace

template <> struct FieldCodec<ReadElsewhere> {
    static void Read(const Value&, ReadElsewhere&, FieldReader&) {}
    static Value Write(const ReadElsewhere&) { return {}; }
};

namespace {

// Makes all objects and components first, so that fields can refer to any of them.
class Builder {
public:
    Builder(const std::string& source) : source(source) {}
    std::vector<std::string> errors;
    SceneObject* root = nullptr;

    SceneObject& Build(const Value& node, SceneObject* parent) {
        SceneObject& object = World::CreateObject(node["name"].ToText("Object"), parent);
        if (!root) root = &object;
        FieldReader reader(source + ": " + object.Path());
        reader.isStrict = true;
        Vector3 position, rotation, scale{1, 1, 1};
        std::string name, layer;
        bool active = true;
        ReadElsewhere elsewhere;
        reader.ReadFields(node, [&](Fields& fields) {
            fields("name", name)("tag", object.tag)("layer", layer)("active", active)("position", position)("rotation", rotation)("scale", scale)(
                "components", elsewhere)("children", elsewhere)("template", elsewhere);
        });
        Take(reader);
        if (node.Has("template")) includedRoots.insert(&object);
        if (!layer.empty()) object.layer = LayerIndex(layer);
        object.transform.SetLocalPosition(position);
        object.transform.SetLocalEuler(rotation);
        object.transform.SetLocalScale(scale);
        object.SetActive(active);

        for (const Value& component : node["components"].Items()) {
            const std::string typeName = component["type"].ToText();
            const ComponentType* type = FindComponentType(typeName);
            if (!type) errors.push_back(source + ": " + object.Path() + ": there is no component type \"" + typeName + "\"");
            else pending.push_back({object.Add(*type), component});
        }
        for (const Value& child : node["children"].Items()) Build(child, &object);
        return object;
    }

    void ReadAllFields() {
        for (auto& [component, fields] : pending) {
            FieldReader reader(source + ": " + component->object.Path() + ": " + component->TypeName());
            reader.isStrict = true;
            reader.component = component;
            reader.root = root;
            reader.includedRoots = &includedRoots;
            fields.Remove("type");
            reader.ReadFields(fields, [&](Fields& described) { component->Describe(described); });
            Take(reader);
        }
    }

private:
    void Take(const FieldReader& reader) { errors.insert(errors.end(), reader.errors.begin(), reader.errors.end()); }
    const std::string& source;
    std::vector<std::pair<Component*, Value>> pending;
    std::unordered_set<const SceneObject*> includedRoots;
};

void ReportErrors(const std::vector<std::string>& errors) {
    for (const std::string& error : errors) LogError(error);
}

} // namespace

std::shared_ptr<const Template> Template::Load(const std::string& assetPath) { return LoadAsset<Template>(assetPath); }

std::shared_ptr<const Template> Template::FromJson(std::string_view text, const std::string& source) {
    const ParsedJson json = ParseJson(text);
    if (!json) {
        LogError(source, ": ", json.error);
        return nullptr;
    }
    return FromTree(json.value, source);
}

std::shared_ptr<const Template> Template::FromTree(const Value& tree, const std::string& source) {
    Expander expander;
    Value expanded = expander.Expand(tree, source, 0);
    ReportErrors(expander.errors);
    return expander.errors.empty() ? FromExpandedTree(std::move(expanded), source) : nullptr;
}

std::shared_ptr<const Template> Template::FromExpandedTree(Value tree, const std::string& source) {
    auto made = std::make_shared<Template>();
    made->source = source;
    made->tree = std::move(tree);
    return made;
}

SceneObject* Template::Instantiate(SceneObject* parent) const {
    const World::ConstructionScope construction;
    Builder builder(source);
    SceneObject& object = builder.Build(tree, parent);
    builder.ReadAllFields();
    if (builder.errors.empty()) return &object;
    ReportErrors(builder.errors);
    World::DestroyNow(&object);
    return nullptr;
}

SceneObject* Template::Instantiate(Vector3 position, const Quaternion& rotation, SceneObject* parent) const {
    const World::ConstructionScope construction;
    SceneObject* object = Instantiate(parent);
    if (object) object->transform.SetPose(position, rotation);
    return object;
}

} // namespace engine
