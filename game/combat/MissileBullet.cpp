/*
 * Flies one missile along an arc and turns its end into a blast. Each physics step pushes the
 * thrown bodies down before the arc moves on, and each frame near the end corrects the target's
 * height. A hit and a completed flight both lead to the reset, which runs the completion action.
 */
#include "game/combat/MissileBullet.h"

#include "engine/physics/Physics.h"
#include "game/combat/BaseWeaponHandler.h"
#include "game/core/audio/AudioManager.h"

namespace zento {

static const RegisterComponent<MissileBullet> missileBullet("MissileBullet");

void MissileBullet::Initialize(BaseWeaponHandler& weapon, LayerMask layers, Vector3 start, Vector3 target, Vector3 centreTarget, float itsGravity,
                               float radius) {
    ArcBullet::Initialize(weapon, layers, start, target, itsGravity, radius);
    centreTargetPos = centreTarget;
    thrown.Set({});
    // A bullet that is used again must not run the action of its former flight, so
    // OnTargetReachCallBack has to come after this call.
    OnCompleteAction = nullptr;
}

void MissileBullet::FixedStep() {
    thrown.PushDown();
    ArcBullet::FixedStep();
}

void MissileBullet::Frame() {
    if (!canMove) return;
    const float progress = Progress();
    if (progress >= 1) return ResetOnCollision();
    if (progress < 0.9f) return;
    constexpr float tooNear = 2; // m
    // In the last tenth of the flight, what lies ahead sets the target's height; hits within 2 m
    // are ignored.
    const auto ahead = Physics::RayCast(transform.Position(), transform.Forward());
    if (ahead && ahead->distance > tooNear) targetPos.y = ahead->point.y;
}

// With a radius of 5 m, a hit 12 m from the salvo's centre moves the blast to the missile, and one
// at 8 m leaves it at the centre. targetPos moves along because the explosion effect is shown
// there.
void MissileBullet::HitAt(Collider& /*other*/) {
    // Stopped on its way, it explodes there.
    if (Distance(transform.Position(), centreTargetPos) > radiusToEffect * 2) centreTargetPos = targetPos = transform.Position();
    MissileBlastRadiusEffect();
    ResetOnCollision();
}

void MissileBullet::MissileBlastRadiusEffect() {
    static constexpr BlastSettings blast{.upwards = 1.5f, .force = 200, .fallOff = 10, .share = 0.125f, .heaviest = 6500, .parkedCarMass = 900};
    thrown.Set(Explode(blast, centreTargetPos));
    thrown.LimitSpeeds();
}

void MissileBullet::ResetOnCollision() {
    if (isResetAlready) return;
    ArcBullet::ResetOnCollision();
    CallOnce(OnCompleteAction);
}

void MissileBullet::ShowExplosionEffect() {
    ShowHit(targetPos, {});
    if (AudioManager* audio = AudioManager::Instance()) audio->ambientGrp.PlayClipAtPoint(SoundType::MissileExplotion, transform);
    ShakeCamera(targetPos);
}

} // namespace zento
