/*
 * Carries a projectile through one flight after another. Initialize ties it to its weapon,
 * AddImpulse starts the flight and a timer, and ResetOnCollision ends it on a hit or when the
 * timer runs out. After a delay, ReturnToPool gives the projectile back to the weapon. The
 * remaining methods tell whose car was hit, where, and whether to report it.
 */
#include "game/combat/BaseBulletHandler.h"

#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "game/combat/BaseWeaponHandler.h"
#include "game/core/ui/LayoutParts.h"
#include "game/multiplayer/MultiplayerPlayersController.h"

namespace zento {

void BaseBulletHandler::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("bulletTrailGo", bulletTrailGo)("smokeTrailGo", smokeTrailGo)("bulletfbx", bulletfbx);
    fields("delayedDisable", delayedDisable)("distanceToStop", distanceToStop);
}

// ResetOnCollision hides the model, so it must reappear when the projectile is activated again.
void BaseBulletHandler::Activated() { SetActive(bulletfbx, true); }

RigidBody* BaseBulletHandler::GetRigidbody() {
    if (!rgBody) rgBody = object.Get<RigidBody>();
    return rgBody;
}

// ---- flight ----

void BaseBulletHandler::Initialize(BaseWeaponHandler& weapon, LayerMask layers) {
    baseWeaponHandler = &weapon;
    bulletHitPrefab = weapon.bulletHitPrefab;
    checkTargetRaycastLayer = layers;
}

void BaseBulletHandler::AddImpulse(Vector3 /*impulse*/) {
    transform.SetLocalScale(1); // the projectile may have shrunk with a teleporting car
    isResetAlready = false;
    canMove = true;
    // The timer may still be waiting to return the projectile after its previous flight, which
    // would cut this one short.
    lifetimeTimer.Stop();
    // A flight that hits nothing ends like a hit, explosion included.
    lifetimeTimer = CallAfter(maxFlightTime, [this] { ResetOnCollision(); });
    OnFireCallback();
}

void BaseBulletHandler::OnFireCallback() { ToggleTrailsEffect(true, true); }

void BaseBulletHandler::ToggleTrailsEffect(bool toShow, bool showTrails) {
    SetActive(bulletTrailGo, toShow);
    SetActive(smokeTrailGo, showTrails);
}

float BaseBulletHandler::FollowTargetWithRotation(Vector3 target, float force) {
    const float distance = Distance(transform.Position(), target);
    if (distance > distanceToStop && GetRigidbody()) {
        // Turn first, since the force acts along the projectile's own z axis. Within
        // distanceToStop it isn't pushed any more, but nothing here brakes it.
        transform.LookAt(target);
        rgBody->AddRelativeForce({0, 0, force});
    }
    return distance;
}

void BaseBulletHandler::ResetOnCollision() {
    // A second collider or the timer can call this again. The flag starts as true, so a projectile
    // that was never launched doesn't explode.
    if (isResetAlready) return;
    isResetAlready = true;
    canMove = false;
    SetActive(bulletfbx, false);
    if (RigidBody* body = GetRigidbody()) {
        body->Stop();
        body->isKinematic = true;
        body->usesGravity = false;
    }
    ShowExplosionEffect();
    ToggleTrailsEffect(false, true); // keep the smoke until the projectile returns to its weapon
    lifetimeTimer.Stop();
    lifetimeTimer = CallAfter(delayedDisable, [this] { ReturnToPool(); });
}

void BaseBulletHandler::ReturnToPool() {
    ToggleTrailsEffect(false, false);
    if (baseWeaponHandler) baseWeaponHandler->ResetEachBullet(*this);
    else World::Destroy(&object); // the weapon no longer exists, so the projectile can't return to it
}

void BaseBulletHandler::ShowHitEffect(Vector3 position, const Quaternion& rotation) const {
    if (baseWeaponHandler) baseWeaponHandler->ShowHitEffect(position, rotation);
    else BaseWeaponHandler::ShowUnownedHitEffect(bulletHitPrefab, position, rotation);
}

void BaseBulletHandler::ResetAllTrans(SceneObject* parentTrans, bool setActive) {
    lifetimeTimer.Stop(); // cancel the timer of the previous flight
    SetActive(bulletfbx, setActive);
    object.SetActive(setActive);
    object.SetParent(parentTrans);
    // Set after the new parent, because these values are relative to it.
    transform.SetLocalPosition({});
    transform.SetLocalEuler({});
    transform.SetLocalScale(1);
}

// ---- hits ----

bool BaseBulletHandler::IsFiredByLocalPlayer() const { return baseWeaponHandler && baseWeaponHandler->IsOnLocalCar(); }

bool BaseBulletHandler::IsShootersCar(const Collider& other) const {
    // The weapon sits below the car's rigid body in the object tree, so a collider of that body
    // belongs to the shooter's car; one without a body doesn't.
    return baseWeaponHandler && other.Body() && baseWeaponHandler->object.IsChildOf(other.Body()->object);
}

bool BaseBulletHandler::IsShielded(const RigidBody& car) {
    // A car without a weapon counts as unshielded.
    const auto* weapon = car.object.GetInChildren<BaseWeaponHandler>();
    return weapon && weapon->isShieldActive;
}

void BaseBulletHandler::ReportHitToServer(const Collider& opponent) {
    if (!IsFiredByLocalPlayer() || !opponent.Body()) return;
    const std::string& playerId = opponent.Body()->object.name; // the object of the car's rigid body has the player's ID as its name
    EmitDataOnWeaponImpact(playerId);
}

void BaseBulletHandler::EmitDataOnWeaponImpact(const std::string& playerId) {
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->EmitDataOnWeaponImpact(playerId);
}

Vector3 BaseBulletHandler::GetHitPosition(const Transform& vehicle, Vector3 source, float halfWidth, float halfLength) {
    const Vector3 centre = vehicle.Position();
    const Vector3 vehicleForward = vehicle.Forward();
    const float angleToSource = std::atan2(source.z - centre.z, source.x - centre.x); // radians, seen from above
    const float angleFromForward = angleToSource - std::atan2(vehicleForward.z, vehicleForward.x);
    const float absCosine = std::abs(std::cos(angleFromForward));
    const float absSine = std::abs(std::sin(angleFromForward));
    // Follow the line from the centre towards `source` until it reaches an edge of the vehicle.
    constexpr float almostZero = 1e-3f;
    // For a vehicle at the origin facing +z, with half sizes 1 and 2 and the source at (3, 0, 4),
    // cosine and sine are 0.8 and 0.6. The front is 2 / 0.8 = 2.5 away and the side 1 / 0.6 =
    // 1.67, so the result is about (1, 0, 1.33). almostZero prevents a division by zero when the
    // line runs parallel to an edge; the huge distance then loses to the other one.
    const float distanceToFrontOrBack = halfLength / std::max(absCosine, almostZero);
    const float distanceToSide = halfWidth / std::max(absSine, almostZero);
    const float distance = std::min(distanceToFrontOrBack, distanceToSide);
    return centre + Vector3{std::cos(angleToSource), 0, std::sin(angleToSource)} * distance;
}

} // namespace zento
