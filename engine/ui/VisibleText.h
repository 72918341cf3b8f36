#pragma once
#include <optional>
#include <string>

namespace engine {

class SceneObject;

// Returns the text that the player reads on an object: the text of a label or input field, or the caption of a control. Returns nothing if the object is none
// of these. Used by tests and play scripts.
std::optional<std::string> VisibleText(SceneObject& object);

} // namespace engine
