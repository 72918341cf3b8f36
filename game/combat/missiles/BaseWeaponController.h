#pragma once
#include "game/combat/missiles/BulletController.h"
#include "game/core/SimplePool.h"

namespace zento {

class WeaponHandler;

// Base class of the launchers. A launcher works without the race server. It handles the shoot button, the magazine and the cool-downs
// itself. Weapons that need the race server derive from BaseWeaponHandler.
class BaseWeaponController : public Component {
public:
    static inline Ref<BaseWeaponController> instance; // the first launcher that was created

    // ---- set in the template ----
    Ref<BulletController> bulletTrans;               // inactive object that bullets are copied from
    int totalAmmoCount = 0;                          // rounds in reserve
    int magCapacity = 0;                             // rounds that fit into the magazine
    int bulletsInMag = 0;                            // rounds in the magazine
    Vector3 turretPosition;                          // where the first bullet starts, relative to the launcher; RocketLauncher doesn't turn it with the car
    Vector3 turretRotation;                          // start rotation of a bullet, in degrees
    float magReloadTime = 0, bulletCoolDownTime = 0; // s
    Ref<SceneObject> controls;                       // contains the crosshair and the shoot button; becomes part of the race HUD
    Ref<Picture> coolDown;                           // picture that empties while the launcher reloads
    Ref<UiGroup> bulletCanvasGroup;                  // the shoot button
    Ref<SceneObject> bulletCounterText;
    Ref<Label> bulletsInMagText, totalBulletsText;

    // ---- state ----
    Ref<WeaponHandler> weaponHandler;
    Ref<RigidBody> carRigidbody;
    Ref<BulletController> bulletController; // the bullet of the last shot
    double elapsedTime = 0;                 // time of the last shot in seconds (Time::Now)
    float coolDownTimer = 2;                // minimum seconds between two shots; reloading an empty magazine takes magReloadTime
    bool canReloadBullets = false;          // true while the launcher is reloading

    void OnClickShoot();
    void ReturnBulletToPool(BulletController& bullet);
    virtual void OnBulletFlightEnded() {} // called when a bullet explodes or vanishes

    void Describe(Fields& fields) override;
    void Created() override;
    void FirstFrame() override;
    void Frame() override;
    void Destroyed() override;

protected:
    // Each shot calls these two functions in this order.
    virtual void BulletTriggered() = 0;    // takes a bullet and places it at the launcher
    virtual void ShootBulletMissile() = 0; // launches the bullet if shooting is allowed
    // Takes a bullet from the pool, activates it and stores it in bulletController. Returns null if bulletTrans isn't set.
    BulletController* TakeBulletFromPool(Vector3 position, const Quaternion& rotation);
    void MarkBulletLaunched(); // marks the last bullet as launched; from now on, it can hit objects

private:
    void AddControlsToHud();
    void OnClickReset(); // starts to reload; called when the magazine is empty
    void ReloadMag();
    void BulletTimerFill();
    void CanShootBullet(bool setActive); // enables or disables the shoot button
    SimplePool<BulletController> bulletsPool;
};

} // namespace zento
