/*
 * Sets up the GunWeapon that fires single bullets from turretTransParent. They start from rest, 5
 * m ahead of it.
 */
#include "game/combat/FreeGun.h"

#include "engine/render/ParticleEffect.h"

namespace zento {

static const RegisterComponent<FreeGun> freeGun("FreeGun");
static constexpr GunKind gun{
    .sound = SoundType::FreeGunFire, .jitter = 0.1f, .pullsCameraBack = false, .keepsCarVelocity = false, .launchedAhead = 5, .reach = 100};

FreeGun::FreeGun() : GunWeapon(gun) {}

void FreeGun::Describe(Fields& fields) {
    GunWeapon::Describe(fields);
    fields("fireParticles", muzzleEffects)("bulletShellEffects", bulletShellEffects);
}

// Without a turret the list is empty, so a shot launches nothing and InitializeBullets asks for 0
// bullets.
std::vector<SceneObject*> FreeGun::Muzzles() const { return turretTransParent ? std::vector<SceneObject*>{turretTransParent} : std::vector<SceneObject*>{}; }

} // namespace zento
