/*
 * Works out where a weapon aims and moves the crosshair to that place on the screen. Init supplies
 * the car and takes the race camera, and LateFrame does nothing unless both are there. With a
 * weapon, LateFrame looks for an enemy and falls back to a point straight ahead; without one, it
 * only marks a point ahead. A search leaves its result in cachedTargetPos, isAutoAim and enemy.
 */
#include "game/combat/GunTarget.h"

#include "engine/math/Scalar.h"
#include "engine/render/Camera.h"
#include "engine/time/Time.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/UiRect.h"
#include "game/combat/BaseWeaponHandler.h"
#include "game/combat/EnemyAhead.h"
#include "game/core/GameManager.h"
#include "game/drivers/SpawnVehicles.h"
#include "game/vehicle/CameraControls.h"
#include "game/vehicle/CarControl.h"

namespace zento {

static const RegisterComponent<GunTarget> gunTarget("GunTarget");

void GunTarget::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("crossHair", crossHair)("rotatingObject", rotatingObject);
}

void GunTarget::Init(SceneObject* targetTrans, BaseWeaponHandler* holding) {
    const CameraControls* camera = CameraControls::instance;
    cam = camera ? camera->cam.Get() : nullptr;
    carTransform = targetTrans;
    weapon = holding;
}

// ---- where to aim ----

// After the camera has moved, so that it doesn't trail behind the picture.
void GunTarget::LateFrame() {
    if (!cam || !carTransform) return;
    if (weapon) FindNearestEnemyAndAutoAim(isAutoAim);
    else UpdateCrossHair();
    FindAngleBetweenCarAndCamera();
}

void GunTarget::MoveCrossHair(Vector3 aim, float fraction) {
    const Vector3 pixel = cam->WorldToScreen(aim);
    const UiRect* area = crossHair && crossHair->Parent() ? UiRect::On(*crossHair->Parent()) : nullptr;
    // A point behind the camera has no place on the screen, so the crosshair stays where it was.
    if (!area || pixel.z <= 0) return;
    // The crosshair's local position counts from its parent, so the pixel is converted to the
    // parent's space.
    const Vector2 place = area->ToLocalPoint({pixel.x, pixel.y});
    crossHair->transform.SetLocalPosition(Lerp(crossHair->transform.LocalPosition(), {place.x, place.y, 0}, fraction));
}

Vector3 GunTarget::UpdateCrossHair() {
    constexpr float ahead = 80; // m
    const Vector3 aim = carTransform->transform.Position() + carTransform->transform.Forward() * ahead;
    MoveCrossHair(aim, 1);
    return aim;
}

void GunTarget::FindAngleBetweenCarAndCamera() {
    constexpr float widest = 90; // degrees
    const bool looksElsewhere = Angle(cam->transform.Forward(), carTransform->transform.Forward()) > widest;
    // Only the image is switched off. The crosshair still moves while hidden, so it is in place
    // when it shows again.
    if (Graphic* image = crossHair ? crossHair->Get<Graphic>() : nullptr) image->SetEnabled(!looksElsewhere);
}

Vector3 GunTarget::Follow(Vector3 target, Vector3 way, const Colour& colour) {
    constexpr float walkingPace = 5; // km/h: slower, it is there at once
    const CarControl* car = GameManager::instance->carControl;
    // At 60 frames a second, this covers a twelfth of the remaining distance in a frame. The clamp
    // keeps a long frame from overshooting: 0.3 s would give 1.5.
    MoveCrossHair(target, car && car->speed > walkingPace ? Clamp01(Time::Delta() * 5) : 1);
    if (Graphic* image = crossHair ? crossHair->Get<Graphic>() : nullptr) image->SetColour(colour);
    if (rotatingObject) {
        Transform& turned = rotatingObject->transform;
        turned.SetRotation(Slerp(turned.Rotation(), Quaternion::LookRotation(way), Time::Delta() * 10));
    }
    return target;
}

Vector3 GunTarget::JustForwardTarget() {
    constexpr float ahead = 100; // m
    const Vector3 way = carTransform->transform.Forward();
    return cachedTargetPos = Follow(carTransform->transform.Position() + way * ahead, way, {0, 1, 0, 1});
}

// Needs weapon to be set, which LateFrame checks before the call.
Vector3 GunTarget::FindNearestEnemyAndAutoAim(bool& isLocked) {
    constexpr float reach = 100, widest = 10, lead = 5; // m, degrees, m
    const Transform& car = carTransform->transform;
    // This is a copy, so the police added below don't end up in the weapon's own list.
    std::vector<Ref<SceneObject>> opponentTrans = weapon->Enemies();
    if (const SpawnVehicles* spawner = SpawnVehicles::instance; spawner && spawner->policeParent)
        for (SceneObject* police : spawner->policeParent->Children()) opponentTrans.push_back(police);
    enemy = EnemyAhead::Find(car, opponentTrans, reach, widest);
    isLocked = enemy != nullptr;
    if (!isLocked) return JustForwardTarget();
    const Vector3 place = enemy->transform.Position();
    Follow(place, place - car.Position(), {1, 0, 0, 1});
    // The crosshair sits on the enemy, but the aim is 5 m further in the car's direction: an enemy
    // 60 m straight ahead gives a point 65 m away.
    return cachedTargetPos = place + car.Forward() * lead;
}

} // namespace zento
