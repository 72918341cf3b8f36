/*
 * Keeps the aiming mark on the ground, under an enemy in reach or else at its own offset from the
 * weapon. LateFrame places it anew each time, through the same downward ray that OnGround and
 * LayOnGround offer to the weapons.
 */
#include "game/combat/MissileWeaponTarget.h"

#include "engine/physics/Physics.h"
#include "game/combat/BaseWeaponHandler.h"
#include "game/combat/EnemyAhead.h"

namespace zento {

static const RegisterComponent<MissileWeaponTarget> missileWeaponTarget("MissileWeaponTarget");

void MissileWeaponTarget::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("aimPos", aimPos);
}

// This has to be read before LateFrame first moves the mark and overwrites its local position.
void MissileWeaponTarget::FirstFrame() { rest = transform.LocalPosition(); }

const SceneObject* MissileWeaponTarget::Enemy() const {
    constexpr float reach = 140, widest = 14; // m, degrees
    const BaseWeaponHandler* weapon = object.Parent() ? object.Parent()->Get<BaseWeaponHandler>() : nullptr;
    return weapon ? EnemyAhead::Find(weapon->transform, weapon->Enemies(), reach, widest) : nullptr;
}

void MissileWeaponTarget::LateFrame() {
    if (const SceneObject* enemy = Enemy()) return LayOnGround(transform, enemy->transform.Position(), enemy->transform.Rotation());
    const SceneObject* weapon = object.Parent();
    if (!weapon) return;
    // It doesn't nod with the car.
    const Quaternion heading = Quaternion::FromEuler(0, weapon->transform.Euler().y, 0);
    LayOnGround(transform, weapon->transform.Position() + heading * rest, heading);
}

static auto FindGround(Vector3 place) {
    constexpr float above = 6, below = 40; // m: a bridge overhead doesn't count, a hill does
    // For a place at height 10 the ray starts at 16 and ends at -30.
    return Physics::RayCast(place + Vector3{0, above, 0}, Vector3::Up() * -1, above + below, Layers({"Default"}));
}

Vector3 MissileWeaponTarget::OnGround(Vector3 place) {
    const auto ground = FindGround(place);
    return ground ? ground->point : place;
}

void MissileWeaponTarget::LayOnGround(Transform& mark, Vector3 place, const Quaternion& heading) {
    const auto ground = FindGround(place);
    if (!ground) return mark.SetPose(place, heading);
    const Vector3 ahead = heading * Vector3::Forward();
    // Taking away the part along the normal leaves a direction within the slope. For ahead (0, 0,
    // 1) and normal (0, 0.8, 0.6) it is (0, -0.48, 0.64), which points downhill.
    const Vector3 along = ahead - ground->normal * Dot(ahead, ground->normal);
    mark.SetPose(ground->point, Quaternion::LookRotation(along, ground->normal));
}

} // namespace zento
