#pragma once
#include "engine/object/SceneObject.h"
#include "engine/render/MeshView.h"

// Functions that change the first material of a car part's mesh. Its other materials stay as the template sets them.
namespace zento {

// Returns a copy of the default material if the part has no mesh. The result is never null.
inline std::shared_ptr<engine::Material> CopyMaterialOf(const engine::SceneObject* part) {
    const auto* view = part ? part->Get<engine::MeshView>() : nullptr;
    return (view ? view->CurrentMaterial() : engine::Material::Default())->Copy();
}

inline void Paint(const engine::SceneObject* part, const std::shared_ptr<engine::Material>& material) {
    if (auto* view = part ? part->Get<engine::MeshView>() : nullptr) view->SetMaterial(material);
}

inline void PaintChildren(const engine::SceneObject* group, const std::shared_ptr<engine::Material>& material, int firstChild = 0, int maxCount = 1000) {
    for (int i = firstChild; group && i < group->ChildCount() && i < firstChild + maxCount; ++i) Paint(group->Child(i), material);
}

inline void SetReflections(const std::shared_ptr<engine::Material>& material, bool areOn) {
    if (!material) return;
    material->SetKeyword("_GLOSSYREFLECTIONS_OFF", !areOn);
    material->SetFloat("_GlossyReflections", areOn ? 1 : 0);
}

} // namespace zento
