#pragma once
#include "engine/physics/ContactListener.h"
#include "game/Game.h"

namespace engine {
class RigidBody;
}

namespace zento {

// Two ways to work out how a body has to be launched so that it lands on a target. It faces where it flies, and ends on
// the road.
class ProjectileMotionTest : public Component, public ContactListener {
public:
    struct LaunchData {
        Vector3 initialVelocity;
    };
    Ref<RigidBody> rb;
    Ref<Transform> target;
    float h = 25;          // m, the top of the arc
    float gravity = -9.8f; // m/s²
    Vector3 tempTarget;    // how far the target moves before a shot

    void ShootMissile();
    Vector3 CalculateLaunchVelocity(Transform& aim);
    static Vector3 RandomPointOnCircleEdge(float radius);
    void LaunchProjectile();
    void SimulateProjectileCR(Transform& projectile, Vector3 start, Vector3 end) const; // the whole flight at once

    void Describe(Fields& fields) override;
    void Created() override;
    void Frame() override;
    void ContactEntered(const Contact& contact) override;
};

} // namespace zento
