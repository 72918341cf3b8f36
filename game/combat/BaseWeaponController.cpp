#include "game/combat/BaseWeaponController.h"

#include "engine/physics/RigidBody.h"
#include "engine/time/Time.h"
#include "engine/ui/Picture.h"
#include "engine/ui/UiGroup.h"
#include "game/combat/BulletController.h"
#include "game/combat/WeaponHandler.h"
#include "game/vehicle/InputController.h"

namespace zento {

void BaseWeaponController::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("bulletTrans", bulletTrans)("totalAmmoCount", totalAmmoCount)("magCapacity", magCapacity)("bulletsInMag", bulletsInMag);
    fields("turretPosition", turretPosition)("turretRotation", turretRotation)("magReloadTime", magReloadTime)("bulletCoolDownTime", bulletCoolDownTime);
    fields("coolDown", coolDown)("bulletCanvasGroup", bulletCanvasGroup)("bulletCounterText", bulletCounterText);
}

void BaseWeaponController::Created() {
    if (!instance) instance = this;
}

void BaseWeaponController::FirstFrame() {
    weaponHandler = object.Parent() ? object.Parent()->Get<WeaponHandler>() : nullptr;
    carRigidbody = object.GetInParents<RigidBody>();
    elapsedTime = Time::Now();
    if (bulletCounterText) bulletCounterText->SetActive(true);
    bulletsPool.CreateFunction = [this](const Ref<BulletController>&) -> Ref<BulletController> {
        return bulletTrans ? World::Copy(bulletTrans->object, &object).Get<BulletController>() : nullptr;
    };
    bulletsPool.OnPush = [this](const Ref<BulletController>& bullet) {
        bullet->object.SetActive(false);
        bullet->object.SetParent(&object);
        bullet->transform.SetLocalPosition({});
        bullet->transform.SetLocalEuler({});
    };
}

void BaseWeaponController::Frame() {
    if (InputController::instance && InputController::instance->shootOnce) OnClickShoot();
    if (canReloadBullets) BulletTimerFill();
}

void BaseWeaponController::Destroyed() { bulletsPool.Clear(); }

// ---- bullets ----

BulletController* BaseWeaponController::TakeBullet() {
    bulletController = bulletsPool.Pop();
    if (!bulletController) return nullptr;
    bulletController->baseWeaponController = this;
    bulletController->weaponHandler = weaponHandler;
    bulletController->object.SetActive(true);
    bulletController->object.SetParent(nullptr);
    return bulletController;
}

void BaseWeaponController::ReturnBullet(BulletController& bullet) { bulletsPool.Push(&bullet); }

void BaseWeaponController::BulletTriggered() {
    if (BulletController* bullet = TakeBullet()) bullet->Initialize();
}

void BaseWeaponController::MarkLaunched() {
    weaponHandler->weaponShot = true;
    if (bulletController) bulletController->ejected = true;
}

// ---- the magazine ----

void BaseWeaponController::OnClickShoot() {
    const bool isReady = Time::Now() > elapsedTime + double(coolDownTimer);
    if (bulletsInMag <= 0 || !isReady || !weaponHandler || weaponHandler->equippedWeapon == Weapons::None) return;
    --bulletsInMag;
    BulletTriggered();
    ShootBulletMissile();
    coolDownTimer = bulletCoolDownTime;
    if (bulletsInMag == 0) OnClickReset();
}

void BaseWeaponController::OnClickReset() {
    CanShootBullet(false);
    canReloadBullets = totalAmmoCount > 0;
    if (canReloadBullets) {
        CallAfter(magReloadTime, [this] { ReloadMag(); });
    } else if (coolDown) {
        coolDown->object.SetActive(false);
        coolDown->SetFillAmount(1);
    }
}

void BaseWeaponController::ReloadMag() {
    const int rounds = std::min(magCapacity - bulletsInMag, totalAmmoCount);
    bulletsInMag += rounds;
    totalAmmoCount -= rounds;
    CanShootBullet(true);
    canReloadBullets = false;
    if (coolDown) coolDown->SetFillAmount(1);
}

void BaseWeaponController::BulletTimerFill() {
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
