#pragma once
#include "game/combat/BaseBulletHandler.h"

namespace zento {

// Of both guns. Flies to its target and pushes what it hits.
class GunBullet : public BaseBulletHandler {
public:
    float speedReduce = -100; // N·s at the top speed: what a hit takes from the local car, or gives it when negative

    using BaseBulletHandler::Initialize;
    void Initialize(BaseWeaponHandler& weapon, LayerMask layers, Vector3 start, Vector3 target);
    using BaseBulletHandler::AddImpulse;
    void AddImpulse(Vector3 newImpulse, Vector3 velocity); // z: the force that drives it, N
    void ShowExplosionEffect() override;

    void Describe(Fields& fields) override;
    void FixedStep() override;
    void TriggerEntered(Collider& other) override;

private:
    struct Hit {
        const char* tag;
        void (GunBullet::*act)(Collider& other);
    };
    static const Hit hits[];
    void HitSurface(Collider& other);
    void HitPlayer(Collider& other);
    void HitOpponent(Collider& other);
    void HitObstacle(Collider& other);
    void HitParkedCar(Collider& other);
    void HitDriver(Collider& other);
    void HitShield(Collider& other);
    Vector3 CameFrom() const;
    Vector3 PointOn(Collider& surface) const;
    void Lift(RigidBody& body, float width, float length);
    void Push(RigidBody& body) const;

    Vector3 targetPos, impulse;
    std::optional<Vector3> hitPoint; // where the hit is shown
};

class DoubleBarrelBullet : public GunBullet {};
class FreeGunBullet : public GunBullet {};

} // namespace zento
