#pragma once
#include "game/combat/BaseBulletHandler.h"
#include "game/combat/Blast.h"

namespace zento {

// Base class of the missiles and rockets in multiplayer races. They fly along an arc and then explode. The shooter's client computes the
// arc and sends it to the other clients.
class ArcBullet : public BaseBulletHandler {
public:
    Vector3 startPos, targetPos;
    float gravity = 0;        // m/s²; replaces the world's gravity during the flight
    float radiusToEffect = 0; // radius of the blast in metres

    using BaseBulletHandler::Initialize;
    void Initialize(BaseWeaponHandler& weapon, LayerMask layers, Vector3 start, Vector3 target, float arcGravity, float radius);
    void AddImpulse(Vector3 launchVelocity) override;

    void FixedStep() override;
    void TriggerEntered(Collider& other) override;

protected:
    virtual bool IsStoppedBy(const std::string& tag) const; // returns true if objects with this tag stop the projectile
    virtual void OnHit(Collider& other) = 0;                // called when an object stops the projectile
    float FlightProgress() const;                           // 0 at the start, 1 at the target; ignores the height
    // Throws all bodies near `centre` into the air and returns them. The shooter's own car isn't affected. The local player's car isn't
    // affected while it has a shield. The shooter's client also reports hits on opponents to the server, which ignores shielded cars.
    std::vector<Ref<RigidBody>> Explode(const BlastSettings& settings, Vector3 centre);
    void JitterCameraIfNear(Vector3 explosionPosition) const; // the camera shakes more if the explosion is close

private:
    Vector3 lastPos; // position in the previous physics step
    Vector3 impulse; // launch velocity in m/s; zero again after the first physics step
};

} // namespace zento
