#pragma once
#include "game/combat/BaseWeaponHandler.h"
#include "game/core/audio/SoundType.h"

namespace engine {
class ParticleEffect;
}

namespace zento {

// What tells one gun from another.
struct GunKind {
    SoundType sound;
    float jitter; // of the race camera
    bool pullsCameraBack;
    bool keepsCarVelocity; // its bullets start as fast as the car; others from rest
    float launchedAhead;   // m from the muzzle
    float reach;           // m from the muzzle to the target
};

// Shoots bursts ahead, at whoever is in its sight. Only that it fired is told: other clients aim and fire the same burst from
// where they have the cars.
class GunWeapon : public BaseWeaponHandler {
public:
    std::vector<Ref<ParticleEffect>> muzzleEffects, bulletShellEffects; // one a muzzle

    void Init() override;
    bool FireBullet() override;
    void InitializeBullets() override;
    void PostFireBullet() override;
    Routine ReceiveProjectileStringData(std::vector<std::string> data) override;

protected:
    explicit GunWeapon(const GunKind& kind) : kind(kind) {}
    virtual std::vector<SceneObject*> Muzzles() const = 0; // one bullet from each
    virtual int ReplayedShots() const = 0;                 // of a burst

private:
    void BulletProjectileData();                       // one shot
    Vector3 WayFrom(Vector3 muzzle, float pace) const; // m/s of a bullet
    const GunKind& kind;
};

} // namespace zento
