#pragma once
#include "game/combat/missiles/ArcBullet.h"

namespace zento {

// A missile of a MissileWeapon. The missiles of a salvo land at different points around a common target. The blast of each missile is
// centred on the common target.
class MissileBullet : public ArcBullet {
public:
    Vector3 centreTargetPos; // the target of the whole salvo
    Action OnCompleteAction; // called once, when the flight ends

    using ArcBullet::Initialize;
    void Initialize(BaseWeaponHandler& weapon, LayerMask layers, Vector3 start, Vector3 target, Vector3 centreTarget, float arcGravity, float radius);
    void OnTargetReachCallBack(Action action) { OnCompleteAction = std::move(action); }
    void MissileBlastRadiusEffect(); // applies the blast to all objects near centreTargetPos
    void ResetOnCollision() override;
    void ShowExplosionEffect() override;

    void FixedStep() override;
    void Frame() override;

private:
    void OnHit(Collider& other) override;
    ThrownBodies thrownBodies;
};

} // namespace zento
