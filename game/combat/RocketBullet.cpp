/*
 * Ends a rocket's flight in an explosion, on a hit or once its progress reaches 1. Both ways go
 * through ExplodeAt, which stores the point that the blast, the flash and the camera shake use.
 */
#include "game/combat/RocketBullet.h"

#include "engine/physics/Physics.h"
#include "game/combat/BaseWeaponHandler.h"
#include "game/combat/ExplosionLook.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/vehicle/CarControl.h"

namespace zento {

static const RegisterComponent<RocketBullet> rocketBullet("RocketBullet");

void RocketBullet::Frame() {
    if (canMove && Progress() >= 1) ExplodeAt(transform.Position());
}

void RocketBullet::HitAt(Collider& other) { ExplodeAt(other.ClosestPoint(transform.Position())); }

void RocketBullet::ExplodeAt(Vector3 point) {
    // Cleared first, so that Frame doesn't set off the same rocket again.
    canMove = false;
    collisionPoint = point;
    RocketLaunchertRadiusEffects();
    ResetOnCollision();
}

void RocketBullet::RocketLaunchertRadiusEffects() {
    static constexpr BlastSettings blast{.upwards = 7, .force = 200, .fallOff = 10, .share = 1, .heaviest = 6500, .parkedCarMass = 900};
    GameManager& game = *GameManager::instance;
    // Raises carExploded if the local car's body is among those that the blast returns;
    // ShowExplosionEffect lowers it again after the shake.
    for (const Ref<RigidBody>& body : Explode(blast, collisionPoint))
        if (body && game.carControl && body == game.carControl->myRigidbody) game.carExploded = true;
}

void RocketBullet::ShowExplosionEffect() {
    FlashPicture(collisionPoint);
    ShowHit(collisionPoint, {});
    if (AudioManager* audio = AudioManager::Instance()) audio->ambientGrp.PlayClipAtPoint(SoundType::RocketLauncherBlast, transform);
    ShakeCamera(collisionPoint);
    GameManager::instance->carExploded = false;
}

} // namespace zento
