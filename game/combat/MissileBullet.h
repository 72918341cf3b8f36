#pragma once
#include "game/combat/ArcBullet.h"

namespace zento {

// One of a salvo. Its blast reaches who is near the salvo's target.
class MissileBullet : public ArcBullet {
public:
    Vector3 centreTargetPos;
    Action OnCompleteAction; // when its flight ends

    using ArcBullet::Initialize;
    void Initialize(BaseWeaponHandler& weapon, LayerMask layers, Vector3 start, Vector3 target, Vector3 centreTarget, float gravity, float radius);
    void OnTargetReachCallBack(Action action) { OnCompleteAction = std::move(action); }
    void MissileBlastRadiusEffect();
    void ResetOnCollision() override;
    void ShowExplosionEffect() override;

    void FixedStep() override;
    void Frame() override;

private:
    void HitAt(Collider& other) override;
    ThrownBodies thrown;
};

} // namespace zento
