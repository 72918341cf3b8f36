#pragma once
#include "game/combat/BaseBulletHandler.h"

namespace zento {

// The bullet of a gun. A constant force drives it towards its target. A hit pushes props and parked cars, and lifts other cars a little.
// A hit on an opponent is only reported to the server.
class GunBullet : public BaseBulletHandler {
public:
    // Impulse that slows the local car down when it is hit at top speed, in N·s. It is smaller at lower speeds. A negative value speeds the
    // car up.
    float speedReduce = -100;

    using BaseBulletHandler::Initialize;
    void Initialize(BaseWeaponHandler& weapon, LayerMask layers, Vector3 start, Vector3 target);
    using BaseBulletHandler::AddImpulse;
    // Starts the flight. force.z drives the bullet, in newtons. The other components aren't used.
    void AddImpulse(Vector3 force, Vector3 startVelocity);
    void ShowExplosionEffect() override;

    void Describe(Fields& fields) override;
    void FixedStep() override;
    void TriggerEntered(Collider& other) override;

private:
    struct HitReaction {
        const char* tag; // tag of the object that was hit
        void (GunBullet::*react)(Collider& other);
    };
    static const HitReaction hitReactions[];
    void OnHitSurface(Collider& other);
    void OnHitPlayer(Collider& other);
    void OnHitOpponent(Collider& other);
    void OnHitObstacle(Collider& other);
    void OnHitParkedCar(Collider& other);
    void OnHitAiCar(Collider& other);
    void OnHitShield(Collider& other);
    Vector3 PointBehindBullet() const; // returns a point on the bullet's path before the hit
    Vector3 FindHitPoint(Collider& surface) const;
    Vector3 FindHitPointOnCar(const RigidBody& car, float halfWidth, float halfLength) const;
    static void LiftCarAt(RigidBody& car, Vector3 point);
    void Push(RigidBody& body, Vector3 point) const;

    Vector3 targetPos;
    Vector3 impulse;                 // z is the force that drives the bullet, in newtons; x and y aren't used
    std::optional<Vector3> hitPoint; // position of the hit effect; not set if there is none
};

class DoubleBarrelBullet : public GunBullet {};
class FreeGunBullet : public GunBullet {};

} // namespace zento
