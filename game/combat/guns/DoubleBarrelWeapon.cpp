/*
 * Configures a gun that fires from several muzzles per shot. GunWeapon gets the fixed settings
 * below and launches one bullet for each muzzle that FiringMuzzles returns.
 */
#include "game/combat/guns/DoubleBarrelWeapon.h"

#include "engine/render/ParticleEffect.h"

namespace zento {

static const RegisterComponent<DoubleBarrelWeapon> doubleBarrelWeapon("DoubleBarrelWeapon");
static constexpr GunKind gunKind{.sound = SoundType::DoubleBarrelFire,
                                 .cameraJitterStrength = 0.4f,
                                 .pullsCameraBack = true,
                                 .bulletsInheritCarVelocity = true,
                                 .bulletStartDistance = 0,
                                 .range = 150};

DoubleBarrelWeapon::DoubleBarrelWeapon() : GunWeapon(gunKind) {}

void DoubleBarrelWeapon::Describe(Fields& fields) {
    GunWeapon::Describe(fields);
    fields("doubleBarrelTurretPos", doubleBarrelTurretPos)("spawnBullet", spawnBullet);
    fields("fireBulletParticle", muzzleEffects)("bulletShellEffects", bulletShellEffects);
}

std::vector<SceneObject*> DoubleBarrelWeapon::FiringMuzzles() const {
    std::vector<SceneObject*> muzzles;
    for (const Ref<SceneObject>& muzzle : doubleBarrelTurretPos) {
        // Null entries don't count towards the limit: with spawnBullet 2 and the list null, A, B,
        // C, the muzzles A and B fire. GunWeapon matches effects to positions in this result, not
        // to positions in doubleBarrelTurretPos.
        if (int(muzzles.size()) >= spawnBullet) break;
        if (muzzle) muzzles.push_back(muzzle);
    }
    return muzzles;
}

} // namespace zento
