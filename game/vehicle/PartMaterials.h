#pragma once
#include "engine/object/SceneObject.h"
#include "engine/render/MeshView.h"

// What a car's part is painted with: the first part of its mesh. Its other materials stay those of the template.
namespace zento {

// Never none, so that a broken template gives a plain car.
inline std::shared_ptr<engine::Material> CopyMaterialOf(const engine::SceneObject* part) {
    const auto* view = part ? part->Get<engine::MeshView>() : nullptr;
    return (view ? view->CurrentMaterial() : engine::Material::Default())->Copy();
}

inline void Paint(const engine::SceneObject* part, const std::shared_ptr<engine::Material>& material) {
    if (auto* view = part ? part->Get<engine::MeshView>() : nullptr) view->SetMaterial(material);
}

inline void PaintChildren(const engine::SceneObject* group, const std::shared_ptr<engine::Material>& material, int first = 0, int count = 1000) {
    for (int i = first; group && i < group->ChildCount() && i < first + count; ++i) Paint(group->Child(i), material);
}

inline void SetReflections(const std::shared_ptr<engine::Material>& material, bool areOn) {
    if (!material) return;
    material->SetKeyword("_GLOSSYREFLECTIONS_OFF", !areOn);
    material->SetFloat("_GlossyReflections", areOn ? 1 : 0);
}

} // namespace zento
