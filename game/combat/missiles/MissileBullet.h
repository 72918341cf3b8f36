#pragma once
#include "game/combat/missiles/ArcBullet.h"

namespace zento {

// A missile of a MissileWeapon. The missiles of a salvo land at different points around a common target. The blast of each missile is
// centred on the common target.
class MissileBullet : public ArcBullet {
public:
    Ref<SceneObject> visibleParts; // set in the template; contains the model and the trails
    Vector3 centreTargetPos;       // the target of the whole salvo
    Action OnCompleteAction;       // called once, when the flight ends

    using ArcBullet::Initialize;
    void Initialize(BaseWeaponHandler& weapon, LayerMask layers, Vector3 start, Vector3 target, Vector3 centreTarget, float arcGravity, float radius);
    void OnTargetReachCallBack(Action action) { OnCompleteAction = std::move(action); }
    // Shows the missile at its tube when it is launched. The flight itself begins at startPos, where the tube was expected to be. If the car has turned
    // or braked since the player fired, the tube is somewhere else. The visible missile then moves from the tube to the real position.
    void ShowAtTube(Vector3 tubePosition);
    void MissileBlastRadiusEffect(); // applies the blast to all objects near centreTargetPos
    void ResetOnCollision() override;
    void ShowExplosionEffect() override;

    void Describe(Fields& fields) override;
    void FixedStep() override;
    void Frame() override;

private:
    void OnHit(Collider& other) override;
    void MoveVisibleParts();
    ThrownBodies thrownBodies;
    Vector3 tubeOffset;        // metres from startPos to the tube
    float secondsInFlight = 0; // since the launch
};

} // namespace zento
