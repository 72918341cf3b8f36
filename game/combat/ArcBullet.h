#pragma once
#include "game/combat/BaseBulletHandler.h"
#include "game/combat/Blast.h"

namespace zento {

// A projectile that flies a computed arc, the same on every client, and ends in a blast: missiles and rockets.
class ArcBullet : public BaseBulletHandler {
public:
    Vector3 startPos, targetPos;
    float gravity = 0;        // m/s²
    float radiusToEffect = 0; // m, of its blast

    using BaseBulletHandler::Initialize;
    void Initialize(BaseWeaponHandler& weapon, LayerMask layers, Vector3 start, Vector3 target, float gravity, float radius);
    void AddImpulse(Vector3 impulse) override; // the launch velocity

    void FixedStep() override;
    void TriggerEntered(Collider& other) override;

protected:
    virtual bool StopsAt(const std::string& tag) const; // what it flies into
    virtual void HitAt(Collider& other) = 0;
    float Progress() const; // over the ground: 0 at its start, 1 at its target
    // Players' cars that it must spare are left out, others reported.
    std::vector<Ref<RigidBody>> Explode(const BlastSettings& settings, Vector3 centre);
    // The race camera trembles, the more the nearer it is.
    void ShakeCamera(Vector3 centre) const;

private:
    Vector3 lastPos, impulse;
};

} // namespace zento
