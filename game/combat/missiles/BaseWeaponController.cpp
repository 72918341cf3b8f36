/*
 * Runs a launcher from the shoot button to the reloaded magazine, and owns the pool that its
 * bullets come from. Frame passes the button on to OnClickShoot, which spends a round and lets the
 * derived class place and launch a bullet. The last round starts a timed reload, during which
 * Frame empties the cool-down picture. Bullets come back through ReturnBulletToPool when their
 * flight is over, so the same objects serve for later shots.
 */
#include "game/combat/missiles/BaseWeaponController.h"

#include "engine/physics/RigidBody.h"
#include "engine/time/Time.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/UiGroup.h"
#include "game/combat/guns/GunTarget.h"
#include "game/combat/missiles/BulletController.h"
#include "game/combat/missiles/WeaponHandler.h"
#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/vehicle/camera/CameraControls.h"
#include "game/vehicle/controls/InputController.h"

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
    AddControlsToHud();
    bulletsPool.CreateFunction = [this](const Ref<BulletController>&) -> Ref<BulletController> {
        if (!bulletTrans) return nullptr;
        return World::Copy(bulletTrans->object, &object).Get<BulletController>();
    };
    // Parks a returned bullet under the launcher with its pose reset. TakeBulletFromPool undoes
    // this when the bullet is used again.
    bulletsPool.OnPush = [this](const Ref<BulletController>& bullet) {
        bullet->object.SetActive(false);
        bullet->object.SetParent(&object);
        bullet->transform.SetLocalPosition({});
        bullet->transform.SetLocalEuler({});
    };
}

void BaseWeaponController::AddControlsToHud() {
    if (bulletCounterText) bulletCounterText->SetActive(true);
    const bool isMultiplayer = GameManager::instance->Is_Multiplayer;
    Screen_Base* hud = FindScreen<Screen_Base>(isMultiplayer ? ScreenName::GameHudMultiplayer : ScreenName::GameHudTraining);
    if (!controls || !hud) return;
    controls->SetParent(&hud->object, SceneObject::KeepPose::Local);
    controls->SetActive(true);
    GunTarget* crossHair = controls->GetInChildren<GunTarget>();
    if (crossHair && carRigidbody) crossHair->Init(&carRigidbody->object);
}

void BaseWeaponController::Frame() {
    const InputController* input = InputController::instance;
    const bool canShoot = weaponHandler && weaponHandler->IsShootingAllowed(); // shootOnce is only valid during a race
    if (canShoot && input && input->shootOnce) OnClickShoot();
    if (canReloadBullets) BulletTimerFill();
    if (bulletsInMagText) bulletsInMagText->SetText(std::to_string(bulletsInMag));
    if (totalBulletsText) totalBulletsText->SetText(std::to_string(totalAmmoCount));
}

void BaseWeaponController::Destroyed() {
    bulletsPool.Clear();
    // AddControlsToHud has moved the controls to the HUD, so they are no longer below the launcher
    // and have to be destroyed separately.
    if (controls) World::Destroy(controls);
}

// ---- bullets ----

BulletController* BaseWeaponController::TakeBulletFromPool(Vector3 position, const Quaternion& rotation) {
    bulletController = bulletsPool.Pop();
    if (!bulletController) return nullptr;
    // These links are set before the bullet is activated, because the bullet finds its weapon type
    // through weaponHandler.
    bulletController->baseWeaponController = this;
    bulletController->weaponHandler = weaponHandler;
    // Without a parent, the bullet doesn't follow the car's movement.
    bulletController->object.SetParent(nullptr);
    bulletController->transform.SetPose(position, rotation);
    bulletController->transform.SetLocalScale(1); // the bullet may have shrunk with a teleporting car
    bulletController->object.SetActive(true);     // activate the bullet last, or its trail starts at the old position
    return bulletController;
}

void BaseWeaponController::ReturnBulletToPool(BulletController& bullet) { bulletsPool.Push(&bullet); }

// Call this after TakeBulletFromPool, because BulletController::Activated sets ejected to false
// again.
void BaseWeaponController::MarkBulletLaunched() {
    weaponHandler->weaponShot = true;
    if (bulletController) bulletController->ejected = true;
}

// ---- the magazine ----

void BaseWeaponController::OnClickShoot() {
    const bool isCoolingDown = Time::Now() <= elapsedTime + double(coolDownTimer);
    const bool isEquipped = weaponHandler && weaponHandler->equippedWeapon != Weapons::None;
    if (bulletsInMag <= 0 || isCoolingDown || !isEquipped) return;
    --bulletsInMag;
    BulletTriggered();
    ShootBulletMissile();
    if (CameraControls* camera = CameraControls::instance) camera->WeaponShotCameraPullback();
    coolDownTimer = bulletCoolDownTime;
    // The empty magazine itself blocks further shots until ReloadMag fills it.
    if (bulletsInMag == 0) OnClickReset();
}

void BaseWeaponController::OnClickReset() {
    CanShootBullet(false);
    canReloadBullets = totalAmmoCount > 0;
    if (canReloadBullets) {
        CallAfter(magReloadTime, [this] { ReloadMag(); });
    } else if (coolDown) {
        // CanShootBullet(false) has just shown the cool-down picture. Nothing will be reloaded, so
        // it is hidden again, while the shoot button stays disabled.
        coolDown->object.SetActive(false);
        coolDown->SetFillAmount(1);
    }
}

// Moves rounds from the reserve to the magazine, as many as fit and as are left. With a capacity
// of 5, an empty magazine and 3 rounds in reserve, it loads 3 and leaves a reserve of 0. The next
// time the magazine is empty, there is no reload.
void BaseWeaponController::ReloadMag() {
    const int loadedRounds = std::min(magCapacity - bulletsInMag, totalAmmoCount);
    bulletsInMag += loadedRounds;
    totalAmmoCount -= loadedRounds;
    CanShootBullet(true);
    canReloadBullets = false;
    if (coolDown) coolDown->SetFillAmount(1);
}

// Lowers the fill from 1 to 0 over the reload time. With a reload of 4 s, a frame of 0.02 s takes
// away 0.005. A reload time of 0 is skipped, as it would divide by zero.
void BaseWeaponController::BulletTimerFill() {
    if (!coolDown || magReloadTime <= 0) return;
    coolDown->SetFillAmount(coolDown->FillAmount() - Time::Delta() / magReloadTime);
}

// Changes only the HUD. OnClickShoot doesn't look at this state, so the button's look and the real
// permission to shoot are separate.
void BaseWeaponController::CanShootBullet(bool setActive) {
    if (bulletCanvasGroup) {
        bulletCanvasGroup->SetInteractable(setActive);
        bulletCanvasGroup->SetBlocksPointers(setActive);
        bulletCanvasGroup->SetAlpha(setActive ? 1 : 0.4f);
    }
    if (coolDown) coolDown->object.SetActive(!setActive);
}

} // namespace zento
