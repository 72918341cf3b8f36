#pragma once
#include "game/combat/BaseWeaponHandler.h"
#include "game/core/audio/SoundType.h"

namespace engine {
class ParticleEffect;
}

namespace zento {

class GunBullet;

// The settings of one kind of gun.
struct GunKind {
    SoundType sound;
    float cameraJitterStrength;     // how strongly a shot shakes the race camera
    bool pullsCameraBack;           // true if each shot widens the race camera's field of view for 0.1 s
    bool bulletsInheritCarVelocity; // true if bullets start with the car's velocity; false if they start from rest
    float bulletStartDistance;      // metres from the muzzle to the point where a bullet starts
    float range;                    // metres from the muzzle to the point where a bullet ends its flight
};

// Base class of the guns. A gun fires bursts straight ahead. If an enemy is in the line of fire, the gun aims at this enemy.
// The race server only relays that a gun was fired. Each client then aims and fires the burst itself.
class GunWeapon : public BaseWeaponHandler {
public:
    std::vector<Ref<ParticleEffect>> muzzleEffects, bulletShellEffects; // one for each muzzle

    void Init() override;
    bool FireBullet() override;
    void InitializeBullets() override;
    void PostFireBullet() override;
    Routine ReceiveProjectileStringData(std::vector<std::string> data) override;

protected:
    explicit GunWeapon(const GunKind& kind) : kind(kind) {}
    virtual std::vector<SceneObject*> FiringMuzzles() const = 0; // each shot fires one bullet from every muzzle
    virtual int ReplayedShotCount() const = 0;                   // number of shots when another racer's burst is replayed

private:
    void BulletProjectileData(); // fires one shot
    void LaunchBullet(const SceneObject& muzzle, GunBullet& bullet, Vector3 startVelocity);
    const SceneObject* FindEnemyInLineOfFire() const;
    Vector3 FindShotDirection(Vector3 muzzlePosition, float flightSpeed) const; // flightSpeed is in m/s
    float FlightSpeed(const RigidBody& bullet) const;
    const GunKind& kind;
};

} // namespace zento
