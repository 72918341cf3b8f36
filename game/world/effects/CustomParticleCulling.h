#pragma once
#include "game/Game.h"

namespace engine {
class MeshView;
class ParticleEffect;
} // namespace engine

namespace zento {

// Pauses and hides a particle effect while the camera can't see it. The effect counts as visible if the camera sees a sphere around the
// position that this object had when it was first activated.
class CustomParticleCulling : public Component {
public:
    float cullingRadius = 10; // metres; radius of the sphere
    Ref<ParticleEffect> target;
    bool isParentOnly = false; // true: only the target's own object is hidden; false: also its children

    void Describe(Fields& fields) override;
    void Activated() override;
    void Frame() override;
    void Deactivated() override;

private:
    void FindRenderers();
    void SetVisible(bool isVisible);
    std::vector<Ref<ParticleEffect>> m_ParticleRenderers;
    std::vector<Ref<MeshView>> meshes;
    std::optional<Vector3> centre; // centre of the sphere; not set before the first activation
    bool isVisible = true;
};

} // namespace zento
