#pragma once
#include "game/Game.h"

namespace engine { class Camera; }

namespace zento {

// On the crosshair of a weapon: puts it where the weapon will hit, and can hold on to the nearest enemy ahead.
class GunTarget : public Component {
public:
    Ref<Camera> cam;            // of the race
    Ref<SceneObject> carTransform; // the car that carries the weapon
    std::vector<Ref<SceneObject>> opponentTrans;
    Ref<SceneObject> crossHair, rotatingObject; // the image, and what turns towards the target
    Vector3 cachedTargetPos;

    void Init(SceneObject* targetTrans);
    void Init(SceneObject* targetTrans, const std::vector<SceneObject*>& opponentCarTrans); // and the police
    void AddTransForTargetLock(SceneObject* target);
    void RemoveTransForTargetLock(SceneObject* target);

    // Each returns where to aim.
    Vector3 UpdateCrossHair(); // 80 m ahead
    Vector3 JustForwardTarget(); // 100 m ahead, smoothly
    Vector3 FindNearestEnemyAndAutoAim(bool& isAutoAim);
    void FindAngleBetweenCarAndCamera(); // hides the crosshair when the camera looks elsewhere

    void Describe(Fields& fields) override;
};

} // namespace zento
