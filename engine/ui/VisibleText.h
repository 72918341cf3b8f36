#pragma once
#include <optional>
#include <string>

namespace engine {

class SceneObject;

// The text a player reads at an object: of its label or input field, or the caption of a button. None where there is no text.
std::optional<std::string> VisibleText(SceneObject& object);

} // namespace engine
