/*
 * Fires a series of bullets with a fixed pause between them. The space key aims once and sets the
 * number of bullets; Frame then counts down the delay and creates them one by one, so a target
 * that moves during the series is not followed. The physics engine flies the bullets, and its
 * gravity must match the constant in CalculateAngle.
 */
#include "game/devtools/prototypes/TurretMissle.h"

#include "engine/input/Input.h"
#include "engine/physics/RigidBody.h"
#include "engine/time/Time.h"

#include <cmath>

namespace zento {

static const RegisterComponent<TurretMissle> turretMissle("TurretMissle");

void TurretMissle::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("bulletPrefab", bulletPrefab)("muzzlePos", muzzlePos)("targetTrans", targetTrans)("turretBase", turretBase);
    fields("maxFireReset", maxFireReset)("speed", speed)("delayReset", delayReset)("firedCount", firedCount);
}

void TurretMissle::FirstFrame() {
    delay = delayReset;
    if (bulletPrefab && muzzlePos && targetTrans && turretBase) return;
    LogError(object.Path(), ": a TurretMissle needs a bullet, a muzzle, a target and a base that turns");
    SetEnabled(false);
}

void TurretMissle::Frame() {
    if (Input::WasKeyPressed("space")) {
        firedCount = maxFireReset;
        RotateTurret();
    }
    // The delay runs only during a series, so the first bullet also waits for delayReset. The
    // return keeps the unsigned count from going below 0.
    if (firedCount == 0) return;
    delay -= Time::Delta();
    if (delay > 0) return;
    --firedCount;
    CreateBullet();
    delay = delayReset;
}

void TurretMissle::CreateBullet() {
    SceneObject& bullet = World::Copy(bulletPrefab->object);
    bullet.transform.SetPose(muzzlePos->Position(), muzzlePos->Rotation());
    bullet.SetActive(true);
    bullet.Get<RigidBody>()->SetVelocity(turretBase->Forward() * speed);
}

void TurretMissle::RotateTurret() {
    const std::optional<float> angle = CalculateAngle(true);
    // A positive angle about the x axis tilts the barrel down, so 30 degrees above the horizon
    // become 330.
    if (angle) turretBase->SetLocalRotation(Quaternion::FromEuler(360 - *angle, 0, 0));
}

std::optional<float> TurretMissle::CalculateAngle(bool isLow) const {
    constexpr float gravity = 9.8f;     // m/s²
    constexpr float muzzleDistance = 1; // metres from the turret's centre to the muzzle
    const Vector3 toTarget = targetTrans->Position() - transform.Position();
    const float distance = Vector3{toTarget.x, 0, toTarget.z}.Length() - muzzleDistance; // horizontal
    const float speedSquared = speed * speed;
    // Negative if the speed is too low for any arc to reach the target. At 15 m/s, with 20 m to a
    // target at the same height, the root is 110.5 and the arcs start at 30.3 and 59.7 degrees.
    const float discriminant = speedSquared * speedSquared - gravity * (gravity * distance * distance + 2 * toTarget.y * speedSquared);
    if (discriminant < 0) return {};
    const float root = std::sqrt(discriminant);
    return std::atan2(isLow ? speedSquared - root : speedSquared + root, gravity * distance) * radiansToDegrees;
}

} // namespace zento
