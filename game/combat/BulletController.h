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

// What a launcher fires. How it flies and ends depends on the equipped weapon: a missile on an arc to the mark, a rocket
// straight to its target, or a sphere that grows.
class BulletController : public Component, public ContactListener {
public:
    // ---- authored ----
    Ref<SceneObject> bulletMesh, trail;
    Ref<ParticleEffect> explosion;
    LayerMask targetLayers = allLayers; // of its blast
    float gravity = 9.81f;              // m/s², of a missile
    float radius = 10;                  // m, of its blast, and of the spread of a salvo
    float rocketlauncherRadius = 10;    // m, whom a rocket's blast reaches

    // ---- set by the launcher ----
    Ref<WeaponHandler> weaponHandler;
    Ref<BaseWeaponController> baseWeaponController;
    Ref<SceneObject> missileHitPos; // the mark
    Vector3 bulletTargetpos;        // of a rocket
    Vector3 rollVelocity;           // m/s, of a sphere
    bool ejected = false;           // launched in a race: it answers to what it touches

    void Initialize(); // at the latest it ends some seconds from now
    void ShowTrail(bool isShown);
    void End(bool hasBlast);                                  // once a flight
    void MissileBulletProjectile(Vector3 start, Vector3 end); // finds its arc
    Vector3 LaunchVelocity() const { return newVel; }
    float FlightTime() const { return totalFlightTime; }

    void Describe(Fields& fields) override;
    void Activated() override;
    void FixedStep() override;
    void TriggerEntered(Collider& other) override;

    static const BlastSettings missileBlast, rocketBlast;

private:
    Weapons Kind() const;
    bool IsOwnCar(const Collider& other) const;
    bool CanHit(const Collider& other) const;
    void MissileLauncherUpdate();
    void RocketlauncherUpdate();
    void WorldDominationUpdate();
    void WorldDominationOnTrigger(Collider& other);
    std::vector<Ref<RigidBody>> DominationBlastRadiusEffect() const; // whom it drew in
    void OnCarHit(Collider& hit);
    Routine Vanish(bool hasBlast);
    void MoveTo(Vector3 place);

    ThrownBodies thrown;
    Ref<RigidBody> struck; // the car that a rocket has hit, and thrown itself: its blast acts on the others
    RoutineHandle timer;
    Vector3 newVel, targetHitPos, centreTargetPos; // m/s; where a missile lands, and the middle of its salvo
    float elapse_time = 0, totalFlightTime = 0;    // s
    bool isTargetSet = false, isEnding = false;
    Vector3 dominationSmoothVel;
};

} // namespace zento
