#pragma once
#include "game/combat/missiles/BaseWeaponController.h"

namespace zento {

// Fires salvos of eight missiles at a mark on the road ahead.
class MissileLauncher : public BaseWeaponController {
public:
    // ---- set in the template ----
    Ref<SceneObject> missileGun;
    Ref<SceneObject> missileHitPositionParticle; // mark at the target of the current salvo
    Ref<SceneObject> crossHair;                  // mark at the place where the next salvo would land
    float missileDistance = 60;                  // metres from the launcher to the target if the car isn't moving
    float decalDrawDistance = 1;                 // length of the crosshair on the road (z scale)

    bool missileShotAlready = false; // true from the launch until the first missile has ended its flight
    int spawnBulletsCount = 0;       // number of missiles of the current salvo that have started

    void ShootOpponentsMissileBullet(); // marks the salvo as launched
    void MissileBulletHit();            // makes the last missile explode
    void HideMissileTarget();           // hides missileHitPositionParticle
    void OnBulletFlightEnded() override;

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Frame() override;

private:
    void BulletTriggered() override;
    void ShootBulletMissile() override;
    void PlaceTargetMark();
    void ShootAllBullets();         // starts one missile, and a timer for the next one
    RoutineHandle nextMissileTimer; // timer of the next missile
    bool canShowCrossHair = false;  // true if the crosshair has to reappear after the cool-down
};

} // namespace zento
