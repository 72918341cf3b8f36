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
    if (rb && rb->Velocity().Length() > 0.01f) transform.SetRotation(Quaternion::LookRotation(rb->Velocity()));
}

void ProjectileMotionTest::ContactEntered(const Contact& contact) {
    if (contact.other.object.tag == "Road") World::Destroy(&object);
}

// ---- a velocity, and physics does the rest ----

void ProjectileMotionTest::ShootMissile() {
    if (!rb || !target) return LogError(object.Path(), ": a launch needs a RigidBody and a target");
    constexpr float spread = 20; // m
    rb->usesGravity = true;
    tempTarget = RandomPointOnCircleEdge(spread);
    rb->SetVelocity(CalculateLaunchVelocity(*target));
}

Vector3 ProjectileMotionTest::RandomPointOnCircleEdge(float radius) {
    const float angle = Random::Range(0.0f, 2 * pi), away = radius * std::sqrt(Random::Fraction());
    return {std::cos(angle) * away, 0, std::sin(angle) * away};
}

Vector3 ProjectileMotionTest::CalculateLaunchVelocity(Transform& aim) {
    aim.SetPosition(aim.Position() + tempTarget);
    const Vector3 way = aim.Position() - rb->Position();
    const float top = std::max(h, way.y); // no arc ends above its top
    const float time = std::sqrt(-2 * top / gravity) + std::sqrt(2 * (way.y - top) / gravity);
    const LaunchData launch{{way.x / time, std::sqrt(-2 * gravity * top), way.z / time}};
    return launch.initialVelocity;
}

// ---- the flight in steps, without physics ----

void ProjectileMotionTest::LaunchProjectile() {
    if (target) SimulateProjectileCR(transform, transform.Position(), target->Position());
}

void ProjectileMotionTest::SimulateProjectileCR(Transform& projectile, Vector3 start, Vector3 end) const {
    projectile.SetPosition(start);
    const Vector3 ground{end.x - start.x, 0, end.z - start.z};
    const float length = ground.Length(), pull = std::abs(gravity), step = Time::Delta();
    const float usual = start.y + 12; // m
    const float top = std::max({length / 2 > usual ? length / 8 : usual, start.y + 2, end.y + 2});
    const float time = std::sqrt(2 * (top - start.y) / pull) + std::sqrt(2 * (top - end.y) / pull);
    if (!(time > 0) || step <= 0) return;
    const Vector3 across = ground * (1 / time);
    const float up = std::sqrt((top - start.y) * 2 * pull);
    for (float elapsed = 0; elapsed < time; elapsed += step)
        projectile.SetPosition(projectile.Position() + (across + Vector3::Up() * (up - elapsed * pull)) * step);
}

} // namespace zento
