/*
 * Pauses a particle effect and hides its renderers and meshes while a fixed ball is out of the
 * main camera's view. The first activation fixes the ball and collects what to hide; each frame
 * then acts only when visibility changes.
 */
#include "game/world/CustomParticleCulling.h"

#include "engine/render/Camera.h"
#include "engine/render/MeshView.h"
#include "engine/render/ParticleEffect.h"

namespace zento {

static const RegisterComponent<CustomParticleCulling> customParticleCulling("CustomParticleCulling");

void CustomParticleCulling::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("cullingRadius", cullingRadius)("target", target)("isParentOnly", isParentOnly);
}

static bool IsInView(Vector3 centre, float radius) {
    const Camera* camera = Camera::Main();
    // Without a main camera the ball counts as seen.
    return !camera || camera->CanSee(centre, radius);
}

void CustomParticleCulling::Activated() {
    // Later activations keep the old centre and lists, even if the object has moved or the target
    // has gained children.
    if (!centre) {
        centre = transform.Position();
        const auto collect = [this](auto& list, const auto& found) { list.assign(found.begin(), found.end()); };
        if (target && isParentOnly) {
            collect(m_ParticleRenderers, target->object.GetAll<ParticleEffect>());
            collect(meshes, target->object.GetAll<MeshView>());
        } else if (target) {
            collect(m_ParticleRenderers, target->object.GetAllInChildren<ParticleEffect>());
            collect(meshes, target->object.GetAllInChildren<MeshView>());
        }
    }
    SetVisible(IsInView(*centre, cullingRadius));
}

void CustomParticleCulling::Frame() {
    if (const bool isInView = IsInView(*centre, cullingRadius); isInView != isVisible) SetVisible(isInView);
}

// Otherwise an effect paused out of view would stay hidden after this component is switched off.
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
