#include "engine/object/Template.h"

#include "engine/content/Assets.h"
#include "engine/data/Log.h"
#include "engine/object/Layers.h"
#include "engine/object/World.h"

#include <unordered_set>

namespace engine {

namespace {

// ---- including other files ----

// Replaces each "template" in a tree by the content of that file, and applies the changes that are written beside it.
class Expander {
public:
    std::vector<std::string> errors;

    struct File {
        std::string path;       // for error messages
        int inclusionDepth = 0; // 0 for the file that isn't included by another one
    };

    Value Expand(const Value& node, const File& file) {
        if (!node.IsObject()) return Fail(file.path, "expected an object of the tree");
        const bool hasTemplate = node.Has("template");
        Value result = hasTemplate ? Include(node, file) : node;
        if (const Value* children = node.Find("children")) {
            Value::List allChildren;
            if (hasTemplate) allChildren = result["children"].Items(); // the included children are already expanded
            for (const Value& child : children->Items()) allChildren.push_back(Expand(child, file));
            result.Set("children", Value(std::move(allChildren)));
        }
        for (const Value::Member& change : node["set"].Entries()) ApplyChange(result, change, file);
        result.Remove("set");
        return result;
    }

private:
    // Returns an empty object, so that the caller can continue and find further errors.
    Value Fail(const std::string& filePath, const std::string& message) {
        errors.push_back(filePath + ": " + message);
        return Value::MakeObject();
    }

    // Returns the expanded content of the file that the node includes, with the node's own values and components.
    Value Include(const Value& node, const File& file) {
        constexpr int maxInclusionDepth = 16;
        const std::string path = node["template"].ToText();
        if (file.inclusionDepth >= maxInclusionDepth) return Fail(file.path, "the template \"" + path + "\" includes itself");
        const auto bytes = AssetFiles::Read(path);
        if (!bytes) return Fail(file.path, "there is no template \"" + path + "\"");
        const ParsedJson json = ParseJson(*bytes);
        if (!json) return Fail(path, json.error);

        Value result = Expand(json.value, File{path, file.inclusionDepth + 1});
        for (const Value::Member& member : node.Entries()) {
            const bool isHandledElsewhere = member.key == "template" || member.key == "children" || member.key == "set";
            if (isHandledElsewhere) continue;
            if (member.key == "components") result.Set("components", CombineComponents(result["components"].Items(), member.value.Items()));
            else result.Set(member.key, member.value);
        }
        // Marks this object as the root of the included file. Paths in this file that begin with "/" start here.
        result.Set("template", path);
        return result;
    }

    // Adds components to those of an included file. If an included component has no type, it gets the type and the fields of the first added
    // component that isn't used yet. The other added components are appended.
    static Value CombineComponents(Value::List components, const Value::List& addedComponents) {
        auto nextAdded = addedComponents.begin();
        for (Value& component : components) {
            const bool isIncomplete = !component.Has("type");
            if (!isIncomplete || nextAdded == addedComponents.end()) continue;
            for (const Value::Member& field : nextAdded->Entries()) component.Set(field.key, field.value);
            ++nextAdded;
        }
        components.insert(components.end(), nextAdded, addedComponents.end());
        return components;
    }

    // ---- "set" ----

    // Applies one change. Its key is "Path/To/Object/Component.field" or "Path/To/Object.field".
    void ApplyChange(Value& root, const Value::Member& change, const File& file) {
        const auto fail = [&](const std::string& reason) { errors.push_back(file.path + ": cannot set \"" + change.key + "\": " + reason); };
        const size_t dot = change.key.rfind('.');
        if (dot == std::string::npos) {
            fail("it names no field");
            return;
        }
        const SearchResult target = FindTarget(root, change.key.substr(0, dot));
        if (!target.node) {
            fail("there is no \"" + target.missingName + "\"");
            return;
        }
        const std::string field = change.key.substr(dot + 1);
        target.node->Set(field, field == "children" ? ExpandAll(change.value, file) : change.value);
    }

    Value ExpandAll(const Value& nodes, const File& file) {
        Value::List expandedNodes;
        for (const Value& node : nodes.Items()) expandedNodes.push_back(Expand(node, file));
        return Value(std::move(expandedNodes));
    }

    struct SearchResult {
        Value* node = nullptr;   // an object or a component; null if the path is wrong
        std::string missingName; // the part of the path that doesn't exist
    };

    static SearchResult FindTarget(Value& root, const std::string& path) {
        Value* node = &root;
        std::string remainingPath = path;
        while (!remainingPath.empty()) {
            const size_t slash = remainingPath.find('/');
            const std::string name = remainingPath.substr(0, slash);
            remainingPath = slash == std::string::npos ? "" : remainingPath.substr(slash + 1);

            Value* next = FindChild(*node, name);
            const bool isLastName = remainingPath.empty();
            if (!next && isLastName) next = FindComponent(*node, name);
            if (!next) return {nullptr, name};
            node = next;
        }
        return {node, {}};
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

// ---- creating objects ----

// Stands for a field that FieldReader must accept, but not read. Other functions read these fields.
struct IgnoredField {};

} // namespace

template <> struct FieldCodec<IgnoredField> {
    static void Read(const Value&, IgnoredField&, FieldReader&) {}
    static Value Write(const IgnoredField&) { return {}; }
};

namespace {

// Creates the objects of an expanded tree. Call BuildTree first, then ReadComponentFields. The fields can refer to any object of the tree, so all
// objects must exist before the fields are read.
class Builder {
public:
    explicit Builder(const std::string& source) : source(source) {}
    std::vector<std::string> errors;

    SceneObject& BuildTree(const Value& node, SceneObject* parent) {
        SceneObject& object = World::CreateObject(node["name"].ToText("Object"), parent);
        if (!root) root = &object;
        if (node.Has("template")) includedRoots.insert(&object);
        ReadObjectFields(node, object);
        for (const Value& component : node["components"].Items()) AddComponent(component, object);
        for (const Value& child : node["children"].Items()) BuildTree(child, &object);
        return object;
    }

    void ReadComponentFields() {
        for (NewComponent& newComponent : newComponents) {
            Component& component = *newComponent.component;
            FieldReader reader(source + ": " + component.object.Path() + ": " + component.TypeName());
            reader.isStrict = true;
            reader.component = &component;
            reader.root = root;
            reader.includedRoots = &includedRoots;
            newComponent.values.Remove("type");
            reader.ReadFields(newComponent.values, [&](Fields& fields) { component.Describe(fields); });
            AddErrorsOf(reader);
        }
    }

private:
    void ReadObjectFields(const Value& node, SceneObject& object) {
        Vector3 position, rotation, scale{1, 1, 1};
        std::string name; // BuildTree has already set the name; it is only read again to report a wrong type
        std::string layer;
        bool isActive = true;
        IgnoredField ignored;
        FieldReader reader(source + ": " + object.Path());
        reader.isStrict = true;
        reader.ReadFields(node, [&](Fields& fields) {
            fields("name", name)("tag", object.tag)("layer", layer)("active", isActive);
            fields("position", position)("rotation", rotation)("scale", scale);
            fields("components", ignored)("children", ignored)("template", ignored);
        });
        AddErrorsOf(reader);

        if (!layer.empty()) object.layer = LayerIndex(layer);
        object.transform.SetLocalPosition(position);
        object.transform.SetLocalEuler(rotation);
        object.transform.SetLocalScale(scale);
        object.SetActive(isActive);
    }

    void AddComponent(const Value& values, SceneObject& object) {
        const std::string typeName = values["type"].ToText();
        const ComponentType* type = FindComponentType(typeName);
        if (!type) {
            errors.push_back(source + ": " + object.Path() + ": there is no component type \"" + typeName + "\"");
            return;
        }
        newComponents.push_back({object.Add(*type), values});
    }

    void AddErrorsOf(const FieldReader& reader) { errors.insert(errors.end(), reader.errors.begin(), reader.errors.end()); }

    struct NewComponent {
        Component* component;
        Value values; // of its fields
    };
    const std::string& source;
    SceneObject* root = nullptr;
    std::unordered_set<const SceneObject*> includedRoots; // the root objects of all included files
    std::vector<NewComponent> newComponents;
};

void LogErrors(const std::vector<std::string>& errors) {
    for (const std::string& error : errors) LogError(error);
}

} // namespace

// ---- Template ----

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
    Value expandedTree = expander.Expand(tree, Expander::File{source});
    LogErrors(expander.errors);
    if (!expander.errors.empty()) return nullptr;
    return FromExpandedTree(std::move(expandedTree), source);
}

std::shared_ptr<const Template> Template::FromExpandedTree(Value tree, const std::string& source) {
    auto newTemplate = std::make_shared<Template>();
    newTemplate->source = source;
    newTemplate->tree = std::move(tree);
    return newTemplate;
}

SceneObject* Template::Instantiate(SceneObject* parent) const {
    const World::ConstructionScope construction;
    Builder builder(source);
    SceneObject& object = builder.BuildTree(tree, parent);
    builder.ReadComponentFields();
    if (builder.errors.empty()) return &object;
    LogErrors(builder.errors);
    World::DestroyNow(&object);
    return nullptr;
}

SceneObject* Template::Instantiate(Vector3 position, const Quaternion& rotation, SceneObject* parent) const {
    const World::ConstructionScope construction; // the components must see the final position in their first step
    SceneObject* object = Instantiate(parent);
    if (object) object->transform.SetPose(position, rotation);
    return object;
}

} // namespace engine
