#pragma once
#include "game/Game.h"

namespace engine {
class ParticleEffect;
}

namespace zento {

// An effect that is used again: when it has played, it goes back into its pool.
class ParticlesItemPool : public Component {
public:
    ParticleEffect* GetParticles(); // of the same object
    std::string poolKeyToRevert;    // empty: it goes to its owner, or stays where it is
    std::function<void(ParticlesItemPool&)> returnToOwner;

    void PlayParticle(const std::string& poolKey);
    void ResetAllTrans(SceneObject* parentTrans, bool setActive);

    void Created() override { GetParticles(); }

private:
    void OnParticlesStopped();
    Ref<ParticleEffect> particles;
};

} // namespace zento
