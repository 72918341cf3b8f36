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
    if (firedCount == 0 || (delay -= Time::Delta()) > 0) return;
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
    if (const auto angle = CalculateAngle(true)) turretBase->SetLocalRotation(Quaternion::FromEuler(360 - *angle, 0, 0));
}

std::optional<float> TurretMissle::CalculateAngle(bool isLow) const {
    constexpr float gravity = 9.8f, muzzleAhead = 1; // m/s², m
    const Vector3 way = targetTrans->Position() - transform.Position();
    const float x = Vector3{way.x, 0, way.z}.Length() - muzzleAhead, square = speed * speed;
    const float discriminant = square * square - gravity * (gravity * x * x + 2 * way.y * square);
    if (discriminant < 0) return {};
    const float root = std::sqrt(discriminant);
    return std::atan2(isLow ? square - root : square + root, gravity * x) * radiansToDegrees;
}

} // namespace zento
