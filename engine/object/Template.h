#pragma once
#include "engine/data/Value.h"
#include "engine/object/SceneObject.h"

#include <memory>
#include <string>
#include <vector>

namespace engine {

// An object tree as data. One file, one tree:
//
//     {
//       "name": "Lamp", "tag": "", "layer": "Default", "active": true,
//       "position": [0, 3, 0], "rotation": [0, 90, 0], "scale": 1,
//       "components": [ {"type": "Light", "colour": "#FFD080"} ],
//       "children": [
//         {"name": "Pole", ...},
//         {"template": "props/bulb.json", "name": "Bulb", "set": {"Glass/MeshView.material": "materials/glass.json"}}
//       ]
//     }
//
// "template" puts another file's tree there; the members beside it replace those of its top object, "components"
// and "children" are added, and "set" changes fields below it: "Path/To/Object/Component.field", or ".name", ".active",
// ".position" and so on of an object ("Glass.active"). A component without a "type" holds fields for the first one that the
// including template adds. References in fields are paths (see FieldReader::ResolveObject).
class Template {
public:
    // None, with an error in the log that names file, object and field, when something does not resolve.
    static std::shared_ptr<const Template> Load(const std::string& assetPath);
    static std::shared_ptr<const Template> FromTree(const Value& tree, const std::string& source);
    // Of nodes that are the trees of other templates already.
    static std::shared_ptr<const Template> FromExpandedTree(Value tree, const std::string& source);
    static std::shared_ptr<const Template> FromJson(std::string_view text, const std::string& source);
    static std::shared_ptr<const Template> FromAsset(const std::string& assetPath, const std::string& bytes) { return FromJson(bytes, assetPath); }

    // The creation steps have run when this returns. None when the data is broken; nothing is left behind then.
    SceneObject* Instantiate(SceneObject* parent = nullptr) const;
    SceneObject* Instantiate(Vector3 position, const Quaternion& rotation, SceneObject* parent = nullptr) const;

    const Value& Tree() const { return tree; } // expanded, for reading a hierarchy without making it
    const std::string& Source() const { return source; }

private:
    Value tree;
    std::string source;
};

} // namespace engine
