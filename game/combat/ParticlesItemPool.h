#pragma once
#include "game/Game.h"

namespace engine {
class ParticleEffect;
}

namespace zento {

// A particle effect that is used again and again, for example the explosion of a bullet. When the effect has finished, it returns to its pool.
class ParticlesItemPool : public Component {
public:
    ParticleEffect* GetParticles(); // returns the particle effect of this object
    std::string poolKeyToRevert;    // name of the pool; empty: `returnToOwner` is called instead
    std::function<void(ParticlesItemPool&)> returnToOwner;

    void PlayParticle(const std::string& poolKey); // also sets `poolKeyToRevert`
    void ResetAllTrans(SceneObject* parentTrans, bool setActive);

    void Created() override { GetParticles(); }

private:
    void OnParticlesStopped();
    Ref<ParticleEffect> particles;
};

} // namespace zento
