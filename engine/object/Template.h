#pragma once
#include "engine/data/Value.h"
#include "engine/object/SceneObject.h"

#include <memory>
#include <string>
#include <vector>

namespace engine {

// A scene object with its components and children, described in a JSON file. `Instantiate` creates the object:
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
// A component has a type and the fields that its `Describe` function names. A field can refer to another object by its path.
// FieldReader::ResolveObject explains these paths.
//
// "template" includes another file. What is written beside it changes the included object:
//
// "name", "position" ...   replace the values of the included file
// "children"               are added to the children of the included file
// "components"             are added, too. If the included file has a component without a "type", the first added component replaces it, and keeps
//                          its fields
// "set"                    changes objects and components inside: "Path/To/Object/Component.field", or "Path/To/Object.position"
class Template {
public:
    // These functions return null and log an error if the template can't be used. `source` is the name of the file, for error messages.
    static std::shared_ptr<const Template> Load(const std::string& assetPath);
    static std::shared_ptr<const Template> FromJson(std::string_view text, const std::string& source);
    static std::shared_ptr<const Template> FromAsset(const std::string& assetPath, const std::string& bytes) { return FromJson(bytes, assetPath); }
    static std::shared_ptr<const Template> FromTree(const Value& tree, const std::string& source);
    // Takes a tree in which all included files have already been replaced by their content.
    static std::shared_ptr<const Template> FromExpandedTree(Value tree, const std::string& source);

    // Creates the object and everything below it. Created and Activated are called before the function returns, unless a
    // World::ConstructionScope delays them. If a field is wrong, logs an error, destroys everything that was created, and returns null.
    SceneObject* Instantiate(SceneObject* parent = nullptr) const;
    SceneObject* Instantiate(Vector3 position, const Quaternion& rotation, SceneObject* parent = nullptr) const; // the pose is in the world

    const Value& Tree() const { return tree; } // returns the content of the file and of all included files
    const std::string& Source() const { return source; }

private:
    Value tree;
    std::string source;
};

} // namespace engine
