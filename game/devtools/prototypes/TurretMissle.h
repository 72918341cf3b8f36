#pragma once
#include "game/Game.h"

#include <optional>

namespace engine {
class RigidBody;
}

namespace zento {

// A turret that fires a series of bullets at a target when the space key is pressed. The bullets fly on an arc.
class TurretMissle : public Component {
public:
    Ref<RigidBody> bulletPrefab; // original of the bullets
    Ref<Transform> muzzlePos, targetTrans;
    Ref<Transform> turretBase; // the part that tilts; the bullets fly along its forward axis
    unsigned maxFireReset = 1; // bullets per series, 1 to 10
    float speed = 15;          // m/s, 1 to 50
    float delayReset = 0.2f;   // seconds between two bullets
    float delay = 0;           // seconds until the next bullet
    unsigned firedCount = 0;   // despite the name, the number of bullets that are still to be fired

    void CreateBullet();
    void RotateTurret(); // aims at the target; does nothing if the target is out of range
    // Returns the angle above the horizon in degrees, or nothing if the target is out of range. There are two possible arcs: a low and a high one.
    std::optional<float> CalculateAngle(bool isLow) const;

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Frame() override;
};

} // namespace zento
