#pragma once
#include "game/Game.h"

namespace engine {
class MeshView;
class ParticleEffect;
} // namespace engine

namespace zento {

// Lets an effect rest while the camera doesn't see the ball around the place where it was first switched on.
class CustomParticleCulling : public Component {
public:
    float cullingRadius = 10; // m
    Ref<ParticleEffect> target;
    bool isParentOnly = false; // hides only what is on the target's own object

    void Describe(Fields& fields) override;
    void Activated() override;
    void Frame() override;
    void Deactivated() override;

private:
    void SetVisible(bool isVisible);
    std::vector<Ref<ParticleEffect>> m_ParticleRenderers;
    std::vector<Ref<MeshView>> meshes;
    std::optional<Vector3> centre;
    bool isVisible = true;
};

} // namespace zento
