/*
 * Moves one missile of a salvo and applies its blast. Initialize() clears what an earlier flight
 * left behind, and ShowAtTube() may then shift the visible model without moving the missile
 * itself. Frame() ends the flight when its time is up, while OnHit() applies the blast first. Both
 * go through ResetOnCollision(), which also runs the completion callback. The visible explosion is
 * placed at targetPos, but the blast is centred on centreTargetPos.
 */
#include "game/combat/missiles/MissileBullet.h"

#include "engine/math/Scalar.h"
#include "engine/physics/Physics.h"
#include "engine/time/Time.h"
#include "game/combat/BaseWeaponHandler.h"
#include "game/core/audio/AudioManager.h"

namespace zento {

static const RegisterComponent<MissileBullet> missileBullet("MissileBullet");

void MissileBullet::Describe(Fields& fields) {
    ArcBullet::Describe(fields);
    fields("visibleParts", visibleParts);
}

void MissileBullet::Initialize(BaseWeaponHandler& weapon, LayerMask layers, Vector3 start, Vector3 target, Vector3 centreTarget, float arcGravity,
                               float radius) {
    ArcBullet::Initialize(weapon, layers, start, target, arcGravity, radius);
    centreTargetPos = centreTarget;
    // Missiles are reused from a pool. This clears the callback and the tube offset too, so
    // OnTargetReachCallBack() and ShowAtTube() must be called after Initialize().
    thrownBodies.SetBodies({});
    OnCompleteAction = nullptr;
    tubeOffset = {};
    secondsInFlight = 0;
}

void MissileBullet::ShowAtTube(Vector3 tubePosition) {
    constexpr float maxDistance = 15; // metres; if the tube is farther away, the car was respawned or teleported
    const Vector3 offset = tubePosition - startPos;
    // A larger offset is dropped. tubeOffset then keeps the zero from Initialize(), and the
    // missile appears at startPos at once.
    if (offset.Length() <= maxDistance) tubeOffset = offset;
    MoveVisibleParts();
}

void MissileBullet::MoveVisibleParts() {
    if (!visibleParts) return;
    constexpr float duration = 0.4f; // seconds until the missile is shown at its real position
    const float remaining = 1 - Clamp01(secondsInFlight / duration);
    // Squaring makes the offset shrink quickly at first and gently at the end. After 0.2 s,
    // remaining is 0.5, so 0.5 m of a 2 m offset is left.
    const Vector3 offset = tubeOffset * (remaining * remaining);
    visibleParts->transform.SetLocalPosition(transform.ToLocalDirection(offset));
}

void MissileBullet::FixedStep() {
    thrownBodies.PushFallingBodiesDown();
    ArcBullet::FixedStep();
}

void MissileBullet::Frame() {
    if (!canMove) return;
    secondsInFlight += Time::Delta();
    MoveVisibleParts();

    const float progress = FlightProgress();
    if (progress >= 1) {
        ResetOnCollision();
        return;
    }
    const bool isNearTarget = progress >= 0.9f;
    if (!isNearTarget) return;
    // Show the explosion at the height of the surface that the missile is about to hit.
    constexpr float minDistance = 2; // metres; closer surfaces are ignored
    const auto surface = Physics::RayCast(transform.Position(), transform.Forward());
    // Only the height of the visible explosion changes; the centre of the blast stays where it is.
    if (surface && surface->distance > minDistance) targetPos.y = surface->point.y;
}

void MissileBullet::OnHit(Collider& /*other*/) {
    const Vector3 position = transform.Position();
    // With a radius of 10 m, a hit 12 m from the common target keeps the shared centre, but a hit
    // 25 m away moves the blast and the explosion to the missile.
    const bool isFarFromTarget = Distance(position, centreTargetPos) > radiusToEffect * 2;
    if (isFarFromTarget) centreTargetPos = targetPos = position; // the missile has hit something on the way, so it explodes here
    MissileBlastRadiusEffect();
    ResetOnCollision();
}

void MissileBullet::MissileBlastRadiusEffect() {
    static constexpr BlastSettings blastSettings{
        .liftSpeed = 1.5f, .forcePerKilogram = 200, .forceLossPerMetre = 10, .forceFactor = 0.125f, .immovableMass = 6500, .parkedCarMass = 900};
    thrownBodies.SetBodies(Explode(blastSettings, centreTargetPos));
    thrownBodies.DampenHighSpeeds();
}

void MissileBullet::ResetOnCollision() {
    if (isResetAlready) return;
    ArcBullet::ResetOnCollision();
    CallOnce(OnCompleteAction);
}

void MissileBullet::ShowExplosionEffect() {
    ShowHitEffect(targetPos, {});
    if (AudioManager* audio = AudioManager::Instance()) audio->ambientGrp.PlayClipAtPoint(SoundType::MissileExplotion, transform);
    JitterCameraIfNear(targetPos);
}

} // namespace zento
