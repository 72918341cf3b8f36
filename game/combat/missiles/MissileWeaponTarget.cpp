#include "game/combat/missiles/MissileWeaponTarget.h"

#include "engine/math/Scalar.h"
#include "engine/physics/Physics.h"
#include "game/combat/BaseWeaponHandler.h"
#include "game/combat/EnemyAhead.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<MissileWeaponTarget> missileWeaponTarget("MissileWeaponTarget");

void MissileWeaponTarget::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("aimPos", aimPos);
}

void MissileWeaponTarget::FirstFrame() { defaultLocalPosition = transform.LocalPosition(); }

const SceneObject* MissileWeaponTarget::FindNearestEnemyAhead() const {
    constexpr float maxDistance = 140, maxAngle = 14; // m, degrees
    const BaseWeaponHandler* weapon = object.Parent() ? object.Parent()->Get<BaseWeaponHandler>() : nullptr;
    if (!weapon) return nullptr;
    return EnemyAhead::Find(weapon->transform, weapon->Enemies(), maxDistance, maxAngle);
}

// Scales the mark down while it is nearer than usual. It then keeps roughly its size on the screen, and doesn't cover the road.
void MissileWeaponTarget::ScaleMark() {
    constexpr float cameraDistance = 6; // metres from the camera to the weapon
    const float distance = Distance(transform.Position(), object.Parent()->transform.Position());
    const float scaleForSameSize = (distance + cameraDistance) / (defaultLocalPosition.z + cameraDistance);

    // The enemy's car would hide a mark that is much smaller than the car. Only right in front of the player, the mark may shrink further, because it would
    // block the view there.
    constexpr float scaleAroundCar = 0.4f;
    constexpr float nearDistance = 10; // metres
    const float minScale = scaleAroundCar * std::min(distance / nearDistance, 1.0f);
    transform.SetLocalScale(Clamp(scaleForSameSize, minScale, 1.0f));
}

void MissileWeaponTarget::LateFrame() {
    if (const SceneObject* enemy = FindNearestEnemyAhead()) {
        PlaceMarkOnGround(transform, enemy->transform.Position(), enemy->transform.Rotation());
        ScaleMark();
        return;
    }
    const SceneObject* weapon = object.Parent();
    if (!weapon) return;
    transform.SetLocalScale(1);
    const Quaternion heading = Quaternion::FromEuler(0, weapon->transform.Euler().y, 0); // the mark must not move when the car pitches
    PlaceMarkOnGround(transform, weapon->transform.Position() + heading * defaultLocalPosition, heading);
}

static auto FindGround(Vector3 position) {
    constexpr float searchAbove = 6;  // metres; the search starts above a rising road, but below a bridge over the road
    constexpr float searchBelow = 40; // metres
    return Physics::RayCast(position + Vector3{0, searchAbove, 0}, Vector3::Up() * -1, searchAbove + searchBelow, LayerMaskOf({"Default"}));
}

Vector3 MissileWeaponTarget::PointOnGround(Vector3 position) {
    const auto ground = FindGround(position);
    return ground ? ground->point : position;
}

void MissileWeaponTarget::PlaceMarkOnGround(Transform& mark, Vector3 position, const Quaternion& heading) {
    const auto ground = FindGround(position);
    if (!ground) {
        mark.SetPose(position, heading);
        return;
    }
    const Vector3 forward = heading * Vector3::Forward();
    const Vector3 forwardAlongSlope = forward - ground->normal * Dot(forward, ground->normal);
    mark.SetPose(ground->point, Quaternion::LookRotation(forwardAlongSlope, ground->normal));
}

} // namespace zento
