#pragma once
#include "game/combat/BulletController.h"
#include "game/core/SimplePool.h"

namespace zento {

class WeaponHandler;

// A launcher that answers the shoot control by itself: magazine, reserve and pauses.
class BaseWeaponController : public Component {
public:
    static inline Ref<BaseWeaponController> instance; // the first one

    // ---- authored ----
    Ref<BulletController> bulletTrans;                         // copied; inactive
    int totalAmmoCount = 0, magCapacity = 0, bulletsInMag = 0; // in reserve, that fit in, that are in
    Vector3 turretPosition, turretRotation;                    // of a shot; degrees
    float magReloadTime = 0, bulletCoolDownTime = 0;           // s
    Ref<SceneObject> controls;                                 // its crosshair and shoot button, which move onto the race's screen
    Ref<Picture> coolDown;                                     // empties while it reloads
    Ref<UiGroup> bulletCanvasGroup;                            // the shoot button
    Ref<SceneObject> bulletCounterText;
    Ref<Label> bulletsInMagText, totalBulletsText;

    // ---- how it goes ----
    Ref<WeaponHandler> weaponHandler;
    Ref<RigidBody> carRigidbody;
    Ref<BulletController> bulletController; // the last one fired
    double elapsedTime = 0;                 // s, when that was
    float coolDownTimer = 2;                // s until the next one
    bool canReloadBullets = false;

    void OnClickShoot();
    void ReturnBullet(BulletController& bullet);
    virtual void OnBulletEnded() {} // its blast is over

    void Describe(Fields& fields) override;
    void Created() override;
    void FirstFrame() override;
    void Frame() override;
    void Destroyed() override;

protected:
    virtual void BulletTriggered() = 0;                                      // takes a bullet
    virtual void ShootBulletMissile() = 0;                                   // and sends it off
    BulletController* TakeBullet(Vector3 place, const Quaternion& rotation); // none: there is no usable template
    void MarkLaunched();

private:
    void ShowControls();
    void OnClickReset();
    void ReloadMag();
    void BulletTimerFill();
    void CanShootBullet(bool setActive);
    SimplePool<BulletController> bulletsPool;
};

} // namespace zento
