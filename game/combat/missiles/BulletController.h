#pragma once
#include "engine/object/Layers.h"
#include "engine/physics/ContactListener.h"
#include "game/combat/Blast.h"

namespace engine {
class ParticleEffect;
}

namespace zento {

class BaseWeaponController;
class WeaponHandler;
enum class Weapons : int;

// The projectile of a launcher. Its behaviour depends on the equipped weapon. A missile flies on an arc to the mark on the road. A rocket
// flies straight to its target. The sphere of "world domination" rolls over the road and grows.
class BulletController : public Component, public ContactListener {
public:
    // ---- set in the template ----
    Ref<SceneObject> bulletMesh, trail;
    Ref<ParticleEffect> explosion;
    LayerMask targetLayers = allLayers; // layers that the blast affects
    float gravity = 9.81f;              // m/s²; only for missiles
    // Metres. Each missile lands at a random point within this distance of the salvo's common target. Its blast has the same radius.
    float radius = 10;
    // Metres. A rocket's blast affects all bodies within this distance. Bodies that are farther away than `radius` are only lifted.
    float rocketlauncherRadius = 10;

    // ---- set by the launcher ----
    Ref<WeaponHandler> weaponHandler;
    Ref<BaseWeaponController> baseWeaponController;
    Ref<SceneObject> missileHitPos; // the mark on the road that missiles fly to
    Vector3 bulletTargetpos;        // target of a rocket
    Vector3 rollVelocity;           // velocity of the sphere in m/s
    bool ejected = false;           // true after the launch; before that, the projectile can't hit anything

    void Initialize(); // starts the timer that limits the duration of the flight
    void SetTrailVisible(bool isVisible);
    // These functions end the flight. They do nothing if it has already ended.
    void EndFlightWithBlast() { EndFlight(true); }
    void EndFlightWithoutBlast() { EndFlight(false); }
    void MissileBulletProjectile(Vector3 start, Vector3 end); // computes the arc of a missile; sets LaunchVelocity() and FlightTime()
    Vector3 LaunchVelocity() const { return newVel; }         // m/s
    float FlightTime() const { return totalFlightTime; }      // seconds

    void Describe(Fields& fields) override;
    void Activated() override;
    void FixedStep() override;
    void TriggerEntered(Collider& other) override;

    static const BlastSettings missileBlast, rocketBlast;

private:
    Weapons EquippedWeapon() const;
    bool IsShootersCar(const Collider& other) const;
    bool CanHit(const Collider& other) const;
    void EndFlight(bool hasBlast);
    void StartMissileFlight();
    void MissileLauncherUpdate();
    void RocketlauncherUpdate();
    void WorldDominationUpdate();
    void WorldDominationOnTrigger(Collider& other);
    std::vector<Ref<RigidBody>> DominationBlastRadiusEffect() const; // pulls all nearby bodies towards the sphere and returns them
    void OnCarHit(Collider& carCollider);
    Routine StopAndRemove(bool hasBlast);
    void Explode(Weapons weapon);
    std::vector<Ref<RigidBody>> ThrowNearbyBodies(Weapons weapon) const; // returns the thrown bodies
    void MoveAndTurnTo(Vector3 position);

    ThrownBodies thrownBodies;
    Ref<RigidBody> directlyHitCar; // the car that a rocket has hit directly; the blast doesn't throw it again
    RoutineHandle flightTimeout;
    Vector3 newVel;              // m/s; launch velocity of a missile
    Vector3 targetHitPos;        // where this missile lands
    Vector3 centreTargetPos;     // the target of the whole salvo
    float elapse_time = 0;       // seconds since the missile was launched
    float totalFlightTime = 0;   // duration of a missile's flight in seconds
    bool isTargetSet = false;    // true after the missile has chosen its target
    bool isEnding = false;       // true after the end of the flight
    Vector3 dominationSmoothVel; // growth speed of the sphere; updated by SmoothDamp
};

} // namespace zento
