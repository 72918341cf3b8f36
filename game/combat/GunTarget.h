#pragma once
#include "game/Game.h"

namespace engine {
class Camera;
}

namespace zento {

class BaseWeaponHandler;

// On the crosshair of a weapon: puts it where the weapon will hit, and can hold on to the nearest enemy ahead.
class GunTarget : public Component {
public:
    static constexpr int frameOrder = 110; // after the camera

    Ref<Camera> cam;                            // of the race
    Ref<SceneObject> carTransform;              // the car that carries the weapon
    Ref<BaseWeaponHandler> weapon;              // whose enemies it holds on to; none: it shows what is ahead
    Ref<SceneObject> crossHair, rotatingObject; // the image, and what turns towards the target
    Vector3 cachedTargetPos;                    // where an enemy is held, or what is ahead
    bool isAutoAim = false;                     // it holds one
    Ref<SceneObject> enemy;                     // the one that it holds

    void Init(SceneObject* targetTrans, BaseWeaponHandler* holding = nullptr);

    // Each returns where to aim.
    Vector3 UpdateCrossHair();   // 80 m ahead
    Vector3 JustForwardTarget(); // 100 m ahead, smoothly
    Vector3 FindNearestEnemyAndAutoAim(bool& isLocked);
    void FindAngleBetweenCarAndCamera(); // hides the crosshair when the camera looks elsewhere

    void Describe(Fields& fields) override;
    void LateFrame() override; // keeps the crosshair on what is ahead, or on the enemy there

private:
    void MoveCrossHair(Vector3 aim, float fraction); // of the way there
    Vector3 Follow(Vector3 target, Vector3 way, const Colour& colour);
};

} // namespace zento
