#pragma once
#include "game/Game.h"

namespace engine {
class Camera;
}

namespace zento {

class BaseWeaponHandler;

// Moves a weapon's crosshair to the point that the weapon will hit. Some weapons can lock on to enemies. Their crosshair moves to the
// nearest enemy ahead.
class GunTarget : public Component {
public:
    static constexpr int frameOrder = 110; // runs after the camera has moved

    Ref<Camera> cam;                 // the race camera
    Ref<SceneObject> carTransform;   // the car that carries the weapon
    Ref<BaseWeaponHandler> weapon;   // the weapon, if it can lock on to enemies; otherwise null
    Ref<SceneObject> crossHair;      // the crosshair's image
    Ref<SceneObject> rotatingObject; // object that turns towards the target; can be null
    Vector3 cachedTargetPos;         // the point to shoot at; only used if `weapon` is set
    bool isAutoAim = false;          // true if the crosshair is locked on to `enemy`
    Ref<SceneObject> enemy;          // the locked enemy, or null

    void Init(SceneObject* car, BaseWeaponHandler* aimingWeapon = nullptr);

    // Each of these functions moves the crosshair and returns the point to aim at.
    Vector3 UpdateCrossHair();   // aims 80 metres ahead of the car
    Vector3 JustForwardTarget(); // aims 100 metres ahead of the car; the crosshair moves smoothly
    // Aims at the nearest enemy that is up to 100 metres away and up to 10 degrees off the car's direction. If there is no such enemy, aims
    // straight ahead and sets isLocked to false.
    Vector3 FindNearestEnemyAndAutoAim(bool& isLocked);

    void FindAngleBetweenCarAndCamera(); // hides the crosshair while the camera looks backwards

    void Describe(Fields& fields) override;
    void LateFrame() override;

private:
    void MoveCrossHairTowards(Vector3 aimPoint, float fraction); // moves the crosshair towards aimPoint; a fraction of 1 moves it all the way
    void AimCrossHairAndGun(Vector3 aimPoint, Vector3 gunDirection, const Colour& crossHairColour); // rotatingObject turns to gunDirection
    void SetCrossHairColour(const Colour& colour);
};

} // namespace zento
