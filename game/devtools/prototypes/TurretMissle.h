#pragma once
#include "game/Game.h"

#include <optional>

namespace engine {
class RigidBody;
}

namespace zento {

// Space: tilts the turret so that its bullets fall on the target, and fires.
class TurretMissle : public Component {
public:
    Ref<RigidBody> bulletPrefab;
    Ref<Transform> muzzlePos, targetTrans, turretBase;
    unsigned maxFireReset = 1; // shots of a volley, 1 to 10
    float speed = 15;          // m/s, 1 to 50
    float delayReset = 0.2f;   // s from shot to shot
    float delay = 0;
    unsigned firedCount = 0; // shots left

    void CreateBullet();
    void RotateTurret();                                   // stays as it is when the target is out of reach
    std::optional<float> CalculateAngle(bool isLow) const; // degrees above the horizon

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Frame() override;
};

} // namespace zento
