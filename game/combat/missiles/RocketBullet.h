#pragma once
#include "game/combat/missiles/ArcBullet.h"

namespace zento {

// A rocket of a RocketWeapon. It explodes when it hits something or reaches its target.
class RocketBullet : public ArcBullet {
public:
    Vector3 collisionPoint; // the centre of the explosion

    void RocketLaunchertRadiusEffects(); // applies the blast to all objects near collisionPoint
    void ShowExplosionEffect() override;

    void Frame() override;

private:
    bool IsStoppedBy(const std::string& tag) const override { return tag == "Obstacle" || ArcBullet::IsStoppedBy(tag); }
    void OnHit(Collider& other) override;
    void ExplodeAt(Vector3 point);
};

} // namespace zento
