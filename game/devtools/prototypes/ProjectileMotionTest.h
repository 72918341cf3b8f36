#pragma once
#include "engine/physics/ContactListener.h"
#include "game/Game.h"

namespace engine {
class RigidBody;
}

namespace zento {

// A projectile that tests two ways to hit a target. ShootMissile sets the launch velocity and leaves the flight to the physics engine.
// LaunchProjectile calculates the whole flight itself. The projectile is destroyed when it touches the road.
class ProjectileMotionTest : public Component, public ContactListener {
public:
    struct LaunchData {
        Vector3 initialVelocity;
    };
    Ref<RigidBody> rb;
    Ref<Transform> target;
    float h = 25;          // metres; height of the arc above the launch position
    float gravity = -9.8f; // m/s²
    Vector3 tempTarget;    // the target is moved by this vector before each shot

    void ShootMissile();
    Vector3 CalculateLaunchVelocity(Transform& aim);      // also moves `aim` by tempTarget
    static Vector3 RandomPointOnCircleEdge(float radius); // despite the name, returns a random point anywhere in the circle
    void LaunchProjectile();
    void SimulateProjectileCR(Transform& projectile, Vector3 start, Vector3 end) const; // moves the projectile through its whole flight within one frame

    void Describe(Fields& fields) override;
    void Created() override;
    void Frame() override;
    void ContactEntered(const Contact& contact) override;
};

} // namespace zento
