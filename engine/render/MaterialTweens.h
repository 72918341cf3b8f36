#pragma once
#include "engine/render/Material.h"
#include "engine/time/Tween.h"

namespace engine {

namespace detail {
// Both functions read the present value of the property. They return a function that changes the property from that value to the target.
inline ShowProgress ChangeMaterialColour(const std::shared_ptr<Material>& material, const std::string& property, const Colour& target) {
    return [=, start = material->GetColour(property)](float progress) { material->SetColour(property, Mix(start, target, progress)); };
}
inline ShowProgress ChangeMaterialFloat(const std::shared_ptr<Material>& material, const std::string& property, float target) {
    return [=, start = material->GetFloat(property)](float progress) { material->SetFloat(property, Mix(start, target, progress)); };
}
} // namespace detail

// Smoothly changes a colour or number of a material. The tween keeps the material alive. If there is an owner, the tween ends when the
// owner is destroyed.
inline Tween TweenMaterial(Material& material, const std::string& property, const Colour& target, float seconds, const Object* owner = nullptr) {
    return detail::MakeTween(owner, seconds, [=, shared = material.shared_from_this()] { return detail::ChangeMaterialColour(shared, property, target); });
}
inline Tween TweenMaterial(Material& material, const std::string& property, float target, float seconds, const Object* owner = nullptr) {
    return detail::MakeTween(owner, seconds, [=, shared = material.shared_from_this()] { return detail::ChangeMaterialFloat(shared, property, target); });
}

} // namespace engine
