#pragma once
#include "engine/render/Material.h"
#include "engine/time/Tween.h"

namespace engine {

// Changes a property of a material by its name. The material lives until the tween ends; with an owner it ends with that.
inline Tween TweenMaterial(Material& material, const std::string& property, const Colour& to, float seconds, const Object* owner = nullptr) {
    return detail::MakeTween(owner, seconds, [material = material.shared_from_this(), property, to]() -> detail::ShowProgress {
        return [=, from = material->GetColour(property)](float progress) { material->SetColour(property, detail::Mix(from, to, progress)); };
    });
}
inline Tween TweenMaterial(Material& material, const std::string& property, float to, float seconds, const Object* owner = nullptr) {
    return detail::MakeTween(owner, seconds, [material = material.shared_from_this(), property, to]() -> detail::ShowProgress {
        return [=, from = material->GetFloat(property)](float progress) { material->SetFloat(property, detail::Mix(from, to, progress)); };
    });
}

} // namespace engine
