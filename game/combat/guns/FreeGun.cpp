/*
 * Configures a gun with one muzzle for GunWeapon, whose bullets start 5 metres in front of it and
 * don't take over the car's velocity.
 */
#include "game/combat/guns/FreeGun.h"

#include "engine/render/ParticleEffect.h"

namespace zento {

static const RegisterComponent<FreeGun> freeGun("FreeGun");
static constexpr GunKind gunKind{.sound = SoundType::FreeGunFire,
                                 .cameraJitterStrength = 0.1f,
                                 .pullsCameraBack = false,
                                 .bulletsInheritCarVelocity = false,
                                 .bulletStartDistance = 5,
                                 .range = 100};

FreeGun::FreeGun() : GunWeapon(gunKind) {}

void FreeGun::Describe(Fields& fields) {
    GunWeapon::Describe(fields);
    fields("fireParticles", muzzleEffects)("bulletShellEffects", bulletShellEffects);
}

std::vector<SceneObject*> FreeGun::FiringMuzzles() const {
    // An empty list makes GunWeapon launch nothing, whereas a null entry would be dereferenced
    // there.
    if (!turretTransParent) return {};
    return {turretTransParent};
}

} // namespace zento
