/*
 * Tests a fixed sphere against the main camera in each frame and switches the effect only when the
 * answer changes. The first activation stores the centre and collects the renderers, so Activated
 * must run before Frame. Deactivation shows everything again, so the effect doesn't stay hidden
 * while nothing tests it.
 */
#include "game/world/effects/CustomParticleCulling.h"

#include "engine/render/Camera.h"
#include "engine/render/MeshView.h"
#include "engine/render/ParticleEffect.h"

namespace zento {

static const RegisterComponent<CustomParticleCulling> customParticleCulling("CustomParticleCulling");

void CustomParticleCulling::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("cullingRadius", cullingRadius)("target", target)("isParentOnly", isParentOnly);
}

// Without a main camera, the sphere counts as visible.
static bool IsInView(Vector3 centre, float radius) {
    const Camera* camera = Camera::Main();
    return !camera || camera->CanSee(centre, radius);
}

void CustomParticleCulling::Activated() {
    const bool isFirstActivation = !centre;
    if (isFirstActivation) {
        centre = transform.Position();
        FindRenderers();
    }
    // Applies the result even if it equals isVisible, so that the flag and the renderers agree
    // from the start.
    SetVisible(IsInView(*centre, cullingRadius));
}

void CustomParticleCulling::FindRenderers() {
    if (!target) return;
    SceneObject& targetObject = target->object;
    // The lists are filled only once, so they don't include renderers that the target gets later.
    const auto effects = isParentOnly ? targetObject.GetAll<ParticleEffect>() : targetObject.GetAllInChildren<ParticleEffect>();
    const auto meshViews = isParentOnly ? targetObject.GetAll<MeshView>() : targetObject.GetAllInChildren<MeshView>();
    m_ParticleRenderers.assign(effects.begin(), effects.end());
    meshes.assign(meshViews.begin(), meshViews.end());
}

void CustomParticleCulling::Frame() {
    const bool isInView = IsInView(*centre, cullingRadius);
    if (isInView != isVisible) SetVisible(isInView);
}

void CustomParticleCulling::Deactivated() { SetVisible(true); }

void CustomParticleCulling::SetVisible(bool visible) {
    isVisible = visible;
    if (target && visible) target->Play();
    else if (target) target->Pause();
    for (ParticleEffect* effect : m_ParticleRenderers)
        if (effect) effect->isShown = visible;
    for (MeshView* mesh : meshes)
        if (mesh) mesh->SetEnabled(visible);
}

} // namespace zento
