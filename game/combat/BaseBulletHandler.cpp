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

void BaseBulletHandler::Activated() { SetActive(bulletfbx, true); }

RigidBody* BaseBulletHandler::GetRigidbody() {
    if (!rgBody) rgBody = object.Get<RigidBody>();
    return rgBody;
}

// ---- its flight ----

void BaseBulletHandler::Initialize(BaseWeaponHandler& weapon, LayerMask layers) {
    baseWeaponHandler = &weapon;
    bulletHitPrefab = weapon.bulletHitPrefab;
    checkTargetRaycastLayer = layers;
}

void BaseBulletHandler::AddImpulse(Vector3 /*impulse*/) {
    transform.SetLocalScale(1); // its car may be on the way through a teleport
    isResetAlready = false;
    canMove = true;
    next.Stop();
    next = CallAfter(longestFlight, [this] { ResetOnCollision(); });
    OnFireCallback();
}

void BaseBulletHandler::OnFireCallback() { ToggleTrailsEffect(true, true); }

void BaseBulletHandler::ToggleTrailsEffect(bool toShow, bool showTrails) {
    SetActive(bulletTrailGo, toShow);
    SetActive(smokeTrailGo, showTrails);
}

float BaseBulletHandler::FollowTargetWithRotation(Vector3 target, float speed) {
    const float distance = Distance(transform.Position(), target);
    if (distance > distanceToStop && GetRigidbody()) {
        transform.LookAt(target);
        rgBody->AddRelativeForce({0, 0, speed});
    }
    return distance;
}

void BaseBulletHandler::ResetOnCollision() {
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
    ToggleTrailsEffect(false, true);
    next.Stop();
    next = CallAfter(delayedDisable, [this] { ReturnToWeapon(); });
}

void BaseBulletHandler::ReturnToWeapon() {
    ToggleTrailsEffect(false, false);
    if (baseWeaponHandler) baseWeaponHandler->ResetEachBullet(*this);
    else World::Destroy(&object); // its car has left
}

void BaseBulletHandler::ShowHit(Vector3 place, const Quaternion& rotation) const {
    if (baseWeaponHandler) return baseWeaponHandler->ShowHit(place, rotation);
    BaseWeaponHandler::ShowHitOfNobody(bulletHitPrefab, place, rotation);
}

void BaseBulletHandler::ResetAllTrans(SceneObject* parentTrans, bool setActive) {
    next.Stop(); // it may have been about to return from its last flight
    SetActive(bulletfbx, setActive);
    object.SetActive(setActive);
    object.SetParent(parentTrans);
    transform.SetLocalPosition({});
    transform.SetLocalEuler({});
    transform.SetLocalScale(1);
}

// ---- whom it hits ----

bool BaseBulletHandler::IsOfLocalPlayer() const { return baseWeaponHandler && baseWeaponHandler->IsLocal(); }

bool BaseBulletHandler::IsOwnCar(const Collider& touched) const {
    return baseWeaponHandler && touched.Body() && baseWeaponHandler->object.IsChildOf(touched.Body()->object);
}

bool BaseBulletHandler::IsShielded(const RigidBody& car) {
    const auto* weapon = car.object.GetInChildren<BaseWeaponHandler>();
    return weapon && weapon->isShieldActive;
}

// The whole car has the racer's name; its colliders have others.
void BaseBulletHandler::ReportHit(const Collider& opponent) {
    if (IsOfLocalPlayer() && opponent.Body()) EmitDataOnWeaponImpact(opponent.Body()->object.name);
}

void BaseBulletHandler::EmitDataOnWeaponImpact(const std::string& playerId) {
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->EmitDataOnWeaponImpact(playerId);
}

Vector3 BaseBulletHandler::GetHitPosition(const Transform& vehicle, Vector3 from, float w, float l) {
    const Vector3 centre = vehicle.Position();
    const Vector3 ahead = vehicle.Forward();
    const float a = std::atan2(from.z - centre.z, from.x - centre.x), b = a - std::atan2(ahead.z, ahead.x);
    const float alongLength = std::abs(std::cos(b)), alongWidth = std::abs(std::sin(b));
    const bool leavesAtAnEnd = alongLength * w >= alongWidth * l;
    const float way = leavesAtAnEnd ? l / std::max(alongLength, 1e-3f) : w / alongWidth;
    return centre + Vector3{std::cos(a), 0, std::sin(a)} * way;
}

} // namespace zento
