#pragma once
#include "engine/ui/Label.h"
#include "game/Game.h"

// These functions do nothing if the reference is null. They are for parts of a screen that its template may leave out.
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
