#pragma once
#include "engine/ui/Label.h"
#include "game/Game.h"

// For parts that the layout of a screen may leave out.
namespace zento {

inline void SetActive(const Ref<SceneObject>& part, bool isActive) {
    if (part) part->SetActive(isActive);
}
template <class T>
requires std::is_base_of_v<Component, T>
void SetActive(const Ref<T>& part, bool isActive) {
    if (part) part->object.SetActive(isActive);
}
inline void SetText(const Ref<Label>& label, const std::string& text) {
    if (label) label->SetText(text);
}

} // namespace zento
