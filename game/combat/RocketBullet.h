#pragma once
#include "game/combat/ArcBullet.h"

namespace zento {

// Explodes where it hits or passes its target, and lights up the whole picture.
class RocketBullet : public ArcBullet {
public:
    Vector3 collisionPoint; // the middle of its explosion

    void RocketLaunchertRadiusEffects();
    void ShowExplosionEffect() override;

    void Frame() override;

private:
    bool StopsAt(const std::string& tag) const override { return tag == "Obstacle" || ArcBullet::StopsAt(tag); }
    void HitAt(Collider& other) override;
    void ExplodeAt(Vector3 point);
};

} // namespace zento
