#pragma once
#include "engine/data/Value.h"
#include "engine/math/Vector.h"

#include <string>
#include <string_view>

namespace engine {

class SceneObject;

// How play scripts name scene objects: by the full path ("/Menu/List/Play") or by its last parts ("List/Play" or "Play"). If several children
// of an object have the same name, they are numbered: "List/Cell[0]" is the first, "List/Cell[1]" the second.

std::string FullScriptName(const SceneObject& object);                // returns the full path, such as "/Menu/List/Cell[1]"
bool HasScriptName(const SceneObject& object, std::string_view name); // true if `name` is the full path or the last parts of it

struct FoundObject {
    SceneObject* object = nullptr; // null if there is an error
    std::string error;             // why there isn't exactly one such object; empty if there is
};
FoundObject FindActiveObject(const std::string& name);

struct TouchPoint {
    Vector2 position;  // middle of the object, in pixels from the lower left corner of the window
    std::string error; // why a touch there wouldn't reach the object; empty if it would
};
TouchPoint FindTouchPoint(SceneObject& object);

Value DescribeActiveObjects(); // returns the active objects of all scenes as a tree, with the texts that a player can read

} // namespace engine
