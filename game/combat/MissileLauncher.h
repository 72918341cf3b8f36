#pragma once
#include "game/combat/BaseWeaponController.h"

namespace zento {

// Eight missiles, one after the other, at a mark on the road ahead.
class MissileLauncher : public BaseWeaponController {
public:
    // ---- authored ----
    Ref<SceneObject> missileGun;
    Ref<SceneObject> missileHitPositionParticle; // the mark
    Ref<SceneObject> crossHair;
    float missileDistance = 60;  // m ahead, of the mark
    float decalDrawDistance = 1; // how long the crosshair is drawn

    bool missileShotAlready = false;
    int spawnBulletsCount = 0; // of the salvo

    void ShootOpponentsMissileBullet();
    void MissileBulletHit();
    void HideMissileTarget();
    void OnBulletEnded() override;

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Frame() override;

private:
    void BulletTriggered() override;
    void ShootBulletMissile() override;
    void ShootAllBullets();
    RoutineHandle salvo;
    bool canShowCrossHair = false;
};

} // namespace zento
