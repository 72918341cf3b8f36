/*
 * Runs a gun with a limited magazine: Frame turns the shoot input into shots, shows the counts and
 * animates the reload. OnClickShoot spends a round and leaves the shot itself to
 * ShootBulletMissile. The last round starts OnClickReset, and after magReloadTime ReloadMag
 * refills the magazine from totalAmmoCount. Bullets come from a pool through TakeBullet and go
 * back through ReturnBullet, so FirstFrame must have set up the pool before.
 */
#include "game/combat/BaseWeaponController.h"

#include "engine/physics/RigidBody.h"
#include "engine/time/Time.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/UiGroup.h"
#include "game/combat/BulletController.h"
#include "game/combat/GunTarget.h"
#include "game/combat/WeaponHandler.h"
#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/vehicle/CameraControls.h"
#include "game/vehicle/InputController.h"

namespace zento {

void BaseWeaponController::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("bulletTrans", bulletTrans)("totalAmmoCount", totalAmmoCount)("magCapacity", magCapacity)("bulletsInMag", bulletsInMag);
    fields("turretPosition", turretPosition)("turretRotation", turretRotation)("magReloadTime", magReloadTime)("bulletCoolDownTime", bulletCoolDownTime);
    fields("coolDown", coolDown)("bulletCanvasGroup", bulletCanvasGroup)("bulletCounterText", bulletCounterText);
    fields("controls", controls)("bulletsInMagText", bulletsInMagText)("totalBulletsText", totalBulletsText);
}

void BaseWeaponController::Created() {
    if (!instance) instance = this;
}

void BaseWeaponController::FirstFrame() {
    weaponHandler = object.Parent() ? object.Parent()->Get<WeaponHandler>() : nullptr;
    carRigidbody = object.GetInParents<RigidBody>();
    elapsedTime = Time::Now();
    ShowControls();
    bulletsPool.CreateFunction = [this](const Ref<BulletController>&) -> Ref<BulletController> {
        return bulletTrans ? World::Copy(bulletTrans->object, &object).Get<BulletController>() : nullptr;
    };
    bulletsPool.OnPush = [this](const Ref<BulletController>& bullet) {
        bullet->object.SetActive(false);
        // The zero pose below is relative to this weapon, so the parent must be set first.
        bullet->object.SetParent(&object);
        bullet->transform.SetLocalPosition({});
        bullet->transform.SetLocalEuler({});
    };
}

void BaseWeaponController::ShowControls() {
    if (bulletCounterText) bulletCounterText->SetActive(true);
    const bool isAlone = !GameManager::instance->Is_Multiplayer;
    Screen_Base* screen = FindScreen<Screen_Base>(isAlone ? ScreenName::GameHudTraining : ScreenName::GameHudMultiplayer);
    if (!controls || !screen) return;
    // From here on the controls hang below the screen and no longer go away with this weapon, so
    // Destroyed removes them.
    controls->SetParent(&screen->object, SceneObject::Keep::Local);
    controls->SetActive(true);
    if (GunTarget* sight = controls->GetInChildren<GunTarget>(); sight && carRigidbody) sight->Init(&carRigidbody->object);
}

void BaseWeaponController::Frame() {
    const InputController* input = InputController::instance; // which keeps what it last read while no race runs
    if (input && input->shootOnce && weaponHandler && weaponHandler->CanShoot()) OnClickShoot();
    // This flag is true while a reload is running: OnClickReset sets it and ReloadMag clears it.
    if (canReloadBullets) BulletTimerFill();
    if (bulletsInMagText) bulletsInMagText->SetText(std::to_string(bulletsInMag));
    if (totalBulletsText) totalBulletsText->SetText(std::to_string(totalAmmoCount));
}

void BaseWeaponController::Destroyed() {
    bulletsPool.Clear();
    if (controls) World::Destroy(controls);
}

// ---- bullets ----

BulletController* BaseWeaponController::TakeBullet(Vector3 place, const Quaternion& rotation) {
    bulletController = bulletsPool.Pop();
    if (!bulletController) return nullptr;
    bulletController->baseWeaponController = this;
    bulletController->weaponHandler = weaponHandler;
    // Without a parent the bullet doesn't follow the car, and the scale set below is its scale in
    // the world.
    bulletController->object.SetParent(nullptr);
    bulletController->transform.SetPose(place, rotation);
    bulletController->transform.SetLocalScale(1); // whatever that of its car is, or was when it came back
    bulletController->object.SetActive(true);     // there, so that no trail leads to it
    return bulletController;
}

void BaseWeaponController::ReturnBullet(BulletController& bullet) { bulletsPool.Push(&bullet); }

void BaseWeaponController::MarkLaunched() {
    // weaponHandler must be set here. The bullet marked below is the one that TakeBullet took
    // last, so take it first.
    weaponHandler->weaponShot = true;
    if (bulletController) bulletController->ejected = true;
}

// ---- the magazine ----

void BaseWeaponController::OnClickShoot() {
    const bool isReady = Time::Now() > elapsedTime + double(coolDownTimer);
    // The magazine is empty during a reload, so this check also holds back the input from Frame,
    // which doesn't go through the disabled controls.
    if (bulletsInMag <= 0 || !isReady || !weaponHandler || weaponHandler->equippedWeapon == Weapons::None) return;
    --bulletsInMag;
    BulletTriggered();
    ShootBulletMissile();
    if (CameraControls* camera = CameraControls::instance) camera->WeaponShotCameraPullback();
    coolDownTimer = bulletCoolDownTime;
    if (bulletsInMag == 0) OnClickReset();
}

void BaseWeaponController::OnClickReset() {
    CanShootBullet(false);
    canReloadBullets = totalAmmoCount > 0;
    if (canReloadBullets) {
        CallAfter(magReloadTime, [this] { ReloadMag(); });
    } else if (coolDown) {
        // CanShootBullet(false) has just shown this picture. With no ammunition left there is
        // nothing to count down, and the controls stay disabled.
        coolDown->object.SetActive(false);
        coolDown->SetFillAmount(1);
    }
}

void BaseWeaponController::ReloadMag() {
    // With a capacity of 30, an empty magazine and 20 rounds left, this takes 20 and leaves 0, so
    // the next empty magazine isn't reloaded. The sum of both counts stays the same.
    const int rounds = std::min(magCapacity - bulletsInMag, totalAmmoCount);
    bulletsInMag += rounds;
    totalAmmoCount -= rounds;
    CanShootBullet(true);
    canReloadBullets = false;
    if (coolDown) coolDown->SetFillAmount(1);
}

void BaseWeaponController::BulletTimerFill() {
    // Empties the picture from 1 to 0 over magReloadTime: with 2 s, a frame of 0.02 s takes off
    // 0.01. ReloadMag fills it again.
    if (coolDown && magReloadTime > 0) coolDown->SetFillAmount(coolDown->FillAmount() - Time::Delta() / magReloadTime);
}

void BaseWeaponController::CanShootBullet(bool setActive) {
    if (bulletCanvasGroup) {
        bulletCanvasGroup->SetInteractable(setActive);
        bulletCanvasGroup->SetBlocksPointers(setActive);
        bulletCanvasGroup->SetAlpha(setActive ? 1 : 0.4f);
    }
    if (coolDown) coolDown->object.SetActive(!setActive);
}

} // namespace zento
