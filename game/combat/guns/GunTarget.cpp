/*
 * Moves a crosshair over the screen each frame and works out the point to shoot at. With a weapon,
 * LateFrame looks for an enemy to lock on to and falls back to a point straight ahead; without
 * one, it only marks a point ahead of the car. Both ways end in MoveCrossHairTowards. The result
 * of the search stays in enemy, isAutoAim and cachedTargetPos. Init supplies the camera and the
 * car, without which LateFrame does nothing.
 */
#include "game/combat/guns/GunTarget.h"

#include "engine/math/Scalar.h"
#include "engine/render/Camera.h"
#include "engine/time/Time.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/UiRect.h"
#include "game/combat/BaseWeaponHandler.h"
#include "game/combat/EnemyAhead.h"
#include "game/core/GameManager.h"
#include "game/drivers/SpawnVehicles.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/camera/CameraControls.h"

namespace zento {

static const RegisterComponent<GunTarget> gunTarget("GunTarget");

void GunTarget::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("crossHair", crossHair)("rotatingObject", rotatingObject);
}

void GunTarget::Init(SceneObject* car, BaseWeaponHandler* aimingWeapon) {
    const CameraControls* camera = CameraControls::instance;
    // Without camera controls, cam becomes null and LateFrame returns early.
    cam = camera ? camera->cam.Get() : nullptr;
    carTransform = car;
    weapon = aimingWeapon;
}

// Runs after the camera has moved. Otherwise, the crosshair would be one frame late.
void GunTarget::LateFrame() {
    if (!cam || !carTransform) return;
    if (weapon) FindNearestEnemyAndAutoAim(isAutoAim);
    else UpdateCrossHair();
    FindAngleBetweenCarAndCamera();
}

void GunTarget::MoveCrossHairTowards(Vector3 aimPoint, float fraction) {
    const UiRect* parentRect = crossHair && crossHair->Parent() ? UiRect::On(*crossHair->Parent()) : nullptr;
    const Vector3 screenPosition = cam->WorldToScreen(aimPoint);
    // A point behind the camera would still project to a screen position, but a mirrored one. The
    // crosshair stays where it was instead.
    const bool isBehindCamera = screenPosition.z <= 0;
    if (!parentRect || isBehindCamera) return;
    const Vector2 localPosition = parentRect->ToLocalPoint({screenPosition.x, screenPosition.y});
    crossHair->transform.SetLocalPosition(Lerp(crossHair->transform.LocalPosition(), {localPosition.x, localPosition.y, 0}, fraction));
}

Vector3 GunTarget::UpdateCrossHair() {
    constexpr float aimDistance = 80; // m
    const Vector3 aimPoint = carTransform->transform.Position() + carTransform->transform.Forward() * aimDistance;
    MoveCrossHairTowards(aimPoint, 1);
    return aimPoint;
}

void GunTarget::FindAngleBetweenCarAndCamera() {
    constexpr float maxAngle = 90; // degrees
    const bool isLookingBackwards = Angle(cam->transform.Forward(), carTransform->transform.Forward()) > maxAngle;
    Graphic* crossHairImage = crossHair ? crossHair->Get<Graphic>() : nullptr;
    // Only the image is switched off. The crosshair keeps following its target, so it is in the
    // right place when it reappears.
    if (crossHairImage) crossHairImage->SetEnabled(!isLookingBackwards);
}

void GunTarget::SetCrossHairColour(const Colour& colour) {
    Graphic* crossHairImage = crossHair ? crossHair->Get<Graphic>() : nullptr;
    if (crossHairImage) crossHairImage->SetColour(colour);
}

void GunTarget::AimCrossHairAndGun(Vector3 aimPoint, Vector3 gunDirection, const Colour& crossHairColour) {
    constexpr float minSpeed = 5; // km/h; below this speed, the crosshair jumps to the target
    const CarControl* car = GameManager::instance->carControl;
    const bool isDriving = car && car->speed > minSpeed;
    // The share of the remaining way covered in this frame: about 8 percent at 60 frames per
    // second. The clamp keeps frames longer than 0.2 seconds from overshooting.
    const float smoothFraction = Clamp01(Time::Delta() * 5);
    MoveCrossHairTowards(aimPoint, isDriving ? smoothFraction : 1);
    SetCrossHairColour(crossHairColour);
    if (!rotatingObject) return;
    Transform& gunTransform = rotatingObject->transform;
    // The gun turns gradually even at low speed, when the crosshair jumps.
    gunTransform.SetRotation(Slerp(gunTransform.Rotation(), Quaternion::LookRotation(gunDirection), Time::Delta() * 10));
}

Vector3 GunTarget::JustForwardTarget() {
    constexpr float aimDistance = 100; // m
    constexpr Colour green{0, 1, 0, 1};
    const Vector3 forward = carTransform->transform.Forward();
    cachedTargetPos = carTransform->transform.Position() + forward * aimDistance;
    AimCrossHairAndGun(cachedTargetPos, forward, green);
    return cachedTargetPos;
}

Vector3 GunTarget::FindNearestEnemyAndAutoAim(bool& isLocked) {
    constexpr float maxDistance = 100, maxAngle = 10; // m, degrees
    constexpr float leadDistance = 5;                 // metres; the shot is aimed this far beyond the enemy, because the enemy keeps moving
    constexpr Colour red{1, 0, 0, 1};
    // A local copy, so adding the police cars below doesn't alter the weapon's own list.
    std::vector<Ref<SceneObject>> enemies = weapon->Enemies();
    const SpawnVehicles* spawner = SpawnVehicles::instance;
    if (spawner && spawner->policeParent)
        for (SceneObject* policeCar : spawner->policeParent->Children()) enemies.push_back(policeCar);

    const Transform& car = carTransform->transform;
    enemy = EnemyAhead::Find(car, enemies, maxDistance, maxAngle);
    // LateFrame passes isAutoAim by reference, so this also updates the field.
    isLocked = enemy != nullptr;
    if (!isLocked) return JustForwardTarget();
    const Vector3 enemyPosition = enemy->transform.Position();
    AimCrossHairAndGun(enemyPosition, enemyPosition - car.Position(), red);
    // The crosshair sits on the enemy, but the shot goes further along the shooter's direction,
    // not the enemy's. An enemy 40 metres straight ahead gives a point 45 metres ahead.
    cachedTargetPos = enemyPosition + car.Forward() * leadDistance;
    return cachedTargetPos;
}

} // namespace zento
