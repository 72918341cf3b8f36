/*
 * Plays a pooled particle effect and gives its object back when the effect stops. PlayParticle
 * stores the pool key before it starts the effect, because the stop handler reads that key to
 * choose between the pool and the owner's callback.
 */
#include "game/combat/ParticlesItemPool.h"

#include "engine/render/ParticleEffect.h"
#include "game/core/SimplePool.h"

namespace zento {

static const RegisterComponent<ParticlesItemPool> particlesItemPool("ParticlesItemPool");

ParticleEffect* ParticlesItemPool::GetParticles() {
    if (particles) return particles;
    particles = object.Get<ParticleEffect>();
    // Hooked up once, as later calls return above; a second hook would give the object back twice.
    if (particles) particles->stopped.Add(this, &ParticlesItemPool::OnParticlesStopped);
    return particles;
}

void ParticlesItemPool::PlayParticle(const std::string& poolKey) {
    poolKeyToRevert = poolKey;
    if (GetParticles()) particles->Play();
}

void ParticlesItemPool::OnParticlesStopped() {
    if (!poolKeyToRevert.empty()) SimplePoolHelper::Push<ParticlesItemPool>(this, poolKeyToRevert);
    else if (returnToOwner) returnToOwner(*this);
}

void ParticlesItemPool::ResetAllTrans(SceneObject* parentTrans, bool setActive) {
    object.SetActive(setActive);
    object.SetParent(parentTrans);
    transform.SetLocalPosition({});
    transform.SetLocalEuler({});
}

} // namespace zento
