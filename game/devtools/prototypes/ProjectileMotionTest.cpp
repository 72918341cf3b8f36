/*
 * Launches a projectile at a target on an arc whose highest point is chosen first; the flight time
 * and the launch speed follow from that height. ShootMissile first moves the target to a random
 * place nearby, then sets the velocity of the body once, and Frame turns the projectile into its
 * direction of flight. LaunchProjectile needs no body and writes the positions of the flight
 * straight to the transform.
 */
#include "game/devtools/prototypes/ProjectileMotionTest.h"

#include "engine/math/Random.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/Collider.h"
#include "engine/time/Time.h"

#include <algorithm>
#include <cmath>

namespace zento {

static const RegisterComponent<ProjectileMotionTest> projectileMotionTest("ProjectileMotionTest");

void ProjectileMotionTest::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("target", target)("h", h)("gravity", gravity)("tempTarget", tempTarget);
    fields.Operation("ShootMissile", &ProjectileMotionTest::ShootMissile, this);
    fields.Operation("LaunchProjectile", &ProjectileMotionTest::LaunchProjectile, this);
}

void ProjectileMotionTest::Created() { rb = object.Get<RigidBody>(); }

void ProjectileMotionTest::Frame() {
    // A body that is almost at rest has no usable direction, so the last rotation is kept.
    if (rb && rb->Velocity().Length() > 0.01f) transform.SetRotation(Quaternion::LookRotation(rb->Velocity()));
}

void ProjectileMotionTest::ContactEntered(const Contact& contact) {
    if (contact.other.object.tag == "Road") World::Destroy(&object);
}

// ---- flight by the physics engine ----

void ProjectileMotionTest::ShootMissile() {
    if (!rb || !target) {
        LogError(object.Path(), ": a launch needs a RigidBody and a target");
        return;
    }
    constexpr float maxTargetMove = 20; // metres
    // Without gravity the body would fly in a straight line instead of on the calculated arc.
    rb->usesGravity = true;
    // Must be set before CalculateLaunchVelocity, which adds it to the target's position. The
    // moves add up from shot to shot.
    tempTarget = RandomPointOnCircleEdge(maxTargetMove);
    rb->SetVelocity(CalculateLaunchVelocity(*target));
}

Vector3 ProjectileMotionTest::RandomPointOnCircleEdge(float radius) {
    const float angle = Random::Range(0.0f, 2 * pi);
    // A fraction of 0.25 gives half the radius, and the inner half of the radius holds a quarter
    // of the area.
    const float distance = radius * std::sqrt(Random::Fraction()); // the square root spreads the points evenly
    return {std::cos(angle) * distance, 0, std::sin(angle) * distance};
}

Vector3 ProjectileMotionTest::CalculateLaunchVelocity(Transform& aim) {
    aim.SetPosition(aim.Position() + tempTarget);
    const Vector3 toTarget = aim.Position() - rb->Position();
    // This also keeps the root for fallTime real. `gravity` must be negative, and must equal the
    // gravity of the physics engine for the body to follow this arc. With h = 25 and a target at
    // launch height, rise and fall take 2.26 s each and the upward speed is 22.1 m/s.
    const float arcHeight = std::max(h, toTarget.y); // the arc must be at least as high as the target
    const float riseTime = std::sqrt(-2 * arcHeight / gravity);
    const float fallTime = std::sqrt(2 * (toTarget.y - arcHeight) / gravity);
    const float flightTime = riseTime + fallTime;
    const LaunchData launch{{toTarget.x / flightTime, std::sqrt(-2 * gravity * arcHeight), toTarget.z / flightTime}};
    return launch.initialVelocity;
}

// ---- flight without the physics engine ----

void ProjectileMotionTest::LaunchProjectile() {
    if (target) SimulateProjectileCR(transform, transform.Position(), target->Position());
}

void ProjectileMotionTest::SimulateProjectileCR(Transform& projectile, Vector3 start, Vector3 end) const {
    projectile.SetPosition(start);
    const Vector3 horizontalWay{end.x - start.x, 0, end.z - start.z};
    const float horizontalDistance = horizontalWay.Length();
    const float downwardGravity = std::abs(gravity);
    const float timeStep = Time::Delta();
    if (downwardGravity == 0 || timeStep <= 0) return; // the flight would never end

    // World height of the highest point, in metres. It is at least 2 m above both ends.
    const float defaultTop = start.y + 12;
    const float topForDistance = horizontalDistance / 2 > defaultTop ? horizontalDistance / 8 : defaultTop;
    // The margin of 2 m keeps both roots below real and the flight time above 0. From height 0 to
    // a near target at height 15, the top is 17, not 12.
    const float top = std::max({topForDistance, start.y + 2, end.y + 2});

    const float flightTime = std::sqrt(2 * (top - start.y) / downwardGravity) + std::sqrt(2 * (top - end.y) / downwardGravity);
    const Vector3 horizontalVelocity = horizontalWay * (1 / flightTime);
    const float launchSpeedUp = std::sqrt((top - start.y) * 2 * downwardGravity);
    for (float elapsed = 0; elapsed < flightTime; elapsed += timeStep) {
        const Vector3 velocity = horizontalVelocity + Vector3::Up() * (launchSpeedUp - elapsed * downwardGravity);
        projectile.SetPosition(projectile.Position() + velocity * timeStep);
    }
}

} // namespace zento
