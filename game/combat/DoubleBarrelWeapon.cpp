/*
 * Sets up the GunWeapon that can fire from several muzzles in one shot: GunWeapon runs the shot
 * and asks Muzzles where its bullets start.
 */
#include "game/combat/DoubleBarrelWeapon.h"

#include "engine/render/ParticleEffect.h"

namespace zento {

static const RegisterComponent<DoubleBarrelWeapon> doubleBarrelWeapon("DoubleBarrelWeapon");
// Has static storage because GunWeapon keeps a reference to it, not a copy.
static constexpr GunKind gun{
    .sound = SoundType::DoubleBarrelFire, .jitter = 0.4f, .pullsCameraBack = true, .keepsCarVelocity = true, .launchedAhead = 0, .reach = 150};

DoubleBarrelWeapon::DoubleBarrelWeapon() : GunWeapon(gun) {}

void DoubleBarrelWeapon::Describe(Fields& fields) {
    GunWeapon::Describe(fields);
    fields("doubleBarrelTurretPos", doubleBarrelTurretPos)("spawnBullet", spawnBullet);
    fields("fireBulletParticle", muzzleEffects)("bulletShellEffects", bulletShellEffects);
}

// Empty entries don't count towards the limit: with spawnBullet 2 and a null first muzzle, the
// second and third fire.
std::vector<SceneObject*> DoubleBarrelWeapon::Muzzles() const {
    std::vector<SceneObject*> muzzles;
    for (const Ref<SceneObject>& muzzle : doubleBarrelTurretPos)
        if (muzzle && int(muzzles.size()) < spawnBullet) muzzles.push_back(muzzle);
    return muzzles;
}

} // namespace zento
