#pragma once
#include "engine/data/Value.h"
#include "engine/math/Vector.h"

#include <string>
#include <string_view>

namespace engine {

class SceneObject;

// Objects as a script names them: by their path or any end of it, "/Menu/List/Play" or "List/Play". Siblings of one
// name are told apart by number, "List/Cell[2]" being the third.
std::string ScriptName(const SceneObject& object);
bool IsNamed(const SceneObject& object, std::string_view name);

// What has come of a search or a try. Without an error it went well.
struct FoundObject {
    SceneObject* object = nullptr;
    std::string error;
};
FoundObject FindActiveObject(const std::string& name);

// Where a finger would touch it, or why that would not reach it.
struct TouchPoint {
    Vector2 position;
    std::string error;
};
TouchPoint FindTouchPoint(SceneObject& object);

// All active objects with the texts that a player reads there.
Value DescribeActiveObjects();

} // namespace engine
