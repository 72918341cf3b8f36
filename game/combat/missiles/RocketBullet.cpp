/*
 * Ends a rocket's flight with an explosion. A collision and the end of the flight path both lead
 * to ExplodeAt, which stores the centre in collisionPoint for the blast and for the visible
 * effects. The blast also sets carExploded in the GameManager if it catches the local player's
 * car.
 */
#include "game/combat/missiles/RocketBullet.h"

#include "engine/physics/Physics.h"
#include "game/combat/BaseWeaponHandler.h"
#include "game/combat/ExplosionLook.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/vehicle/CarControl.h"

namespace zento {

static const RegisterComponent<RocketBullet> rocketBullet("RocketBullet");

void RocketBullet::Frame() {
    // ExplodeAt clears canMove, so a rocket that has already exploded doesn't explode again here.
    if (canMove && FlightProgress() >= 1) ExplodeAt(transform.Position());
}

// The blast is centred on the point of the other collider nearest to the rocket, not on the
// rocket's own position.
void RocketBullet::OnHit(Collider& other) { ExplodeAt(other.ClosestPoint(transform.Position())); }

void RocketBullet::ExplodeAt(Vector3 point) {
    canMove = false;
    collisionPoint = point;
    RocketLaunchertRadiusEffects();
    ResetOnCollision();
}

void RocketBullet::RocketLaunchertRadiusEffects() {
    static constexpr BlastSettings blastSettings{
        .liftSpeed = 7, .forcePerKilogram = 200, .forceLossPerMetre = 10, .forceFactor = 1, .immovableMass = 6500, .parkedCarMass = 900};
    GameManager& game = *GameManager::instance;
    for (const Ref<RigidBody>& body : Explode(blastSettings, collisionPoint)) {
        // The check of body comes first, because an empty reference would otherwise equal an unset
        // myRigidbody.
        const bool isLocalCar = body && game.carControl && body == game.carControl->myRigidbody;
        if (isLocalCar) game.carExploded = true; // ShowExplosionEffect resets this in the same step
    }
}

void RocketBullet::ShowExplosionEffect() {
    FlashScreen(collisionPoint);
    ShowHitEffect(collisionPoint, {});
    if (AudioManager* audio = AudioManager::Instance()) audio->ambientGrp.PlayClipAtPoint(SoundType::RocketLauncherBlast, transform);
    JitterCameraIfNear(collisionPoint);
    // Cleared last, so the flag from the blast is still set while the effects above run.
    GameManager::instance->carExploded = false;
}

} // namespace zento
