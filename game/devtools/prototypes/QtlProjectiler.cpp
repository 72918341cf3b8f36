/*
 * Fires a series of projectiles, controlled by a small state machine. The space key starts with
 * Aiming; a solved arc leads to Fire, and PrepareNextShot then either waits for the next shot or
 * ends the series. The arc is solved anew for each projectile, so the aim follows the target's
 * current position and velocity.
 */
#include "game/devtools/prototypes/QtlProjectiler.h"

#include "engine/input/Input.h"
#include "engine/time/Time.h"
#include "game/combat/missiles/qtl.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<QtlProjectiler> qtlProjectiler("QtlProjectiler");

void QtlProjectiler::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("projPrefab", projPrefab)("muzzleTrans", muzzleTrans)("muzzleToFirePos", muzzleToFirePos)("curTarget", curTarget);
    fields("projSpeed", projSpeed)("projMaxFireCount", projMaxFireCount)("projRateOfFire", projRateOfFire)("projArcPeak", projArcPeak);
    fields("freezedAimMode", freezedAimMode)("gravity", gravity)("firedCount", firedCount)("numSolutions", numSolutions)("fireVel", fireVel);
}

void QtlProjectiler::FirstFrame() {
    if (!projPrefab || !muzzleTrans || muzzleToFirePos.empty() || !curTarget || !curTarget->aimPos) {
        LogError(object.Path(), ": a QtlProjectiler needs a projectile, a barrel, a point to fire from and a target");
        SetEnabled(false);
        return;
    }
    projPos = muzzleToFirePos.front()->Position();
}

void QtlProjectiler::Frame() {
    // Pressing the key during a series starts again with the full count and skips the rest of the
    // waiting time.
    if (Input::WasKeyPressed("space")) {
        state = State::Aiming;
        firedCount = projMaxFireCount;
    }
    // Waiting is tested first and set last, so one frame can aim, fire and start the next wait,
    // but never fires more than one projectile.
    if (state == State::Waiting && Time::Now() >= cooldownTime) state = State::Aiming;
    if (state == State::Aiming && curTarget) AimAndFire();
    if (state == State::Firing) PrepareNextShot();
}

void QtlProjectiler::AimAndFire() {
    targetPos = curTarget->aimPos->Position();
    diff = targetPos - projPos;
    diffGround = {diff.x, 0, diff.z};
    // Without a solution the state stays Aiming, and the next frame tries again.
    if (CalculateLaunchVelocity()) Fire();
}

bool QtlProjectiler::CalculateLaunchVelocity() {
    if (freezedAimMode) {
        // The function also sets fireVel, gravity and impactPos.
        return qtl::solve_ballistic_arc_lateral(projPos, projSpeed, targetPos, curTarget->velocity, projArcPeak, fireVel, gravity, impactPos);
    }

    solutions = {};
    const bool isTargetMoving = curTarget->velocity.Length() > 0;
    if (isTargetMoving) numSolutions = qtl::solve_ballistic_arc(projPos, projSpeed, targetPos, curTarget->velocity, gravity, solutions[0], solutions[1]);
    else numSolutions = qtl::solve_ballistic_arc(projPos, projSpeed, targetPos, gravity, solutions[0], solutions[1]);
    if (numSolutions == 0) return false;

    // With two solutions the index alternates between 0 and 1, with one it is 0. The return above
    // prevents a division by zero.
    fireVel = solutions[size_t(solutionIndex % numSolutions)];
    ++solutionIndex;
    return true;
}

void QtlProjectiler::Fire() {
    muzzleTrans->SetRotation(Quaternion::LookRotation(fireVel));
    // firedCount counts down, so the points are used from the back of the list. FirstFrame rejects
    // an empty list, so size() - 1 can't wrap around.
    const size_t muzzleIndex = std::min(size_t(firedCount), muzzleToFirePos.size() - 1);
    const Vector3 start = muzzleIndex > 0 ? muzzleToFirePos[muzzleIndex]->Position() : projPos;
    auto& projectile = *World::Copy(projPrefab->object).Get<QtlBallisticMotion>();
    projectile.object.SetActive(true);
    // The projectile must fly with the gravity for which the arc was solved; freezedAimMode
    // changes it from shot to shot.
    projectile.Initialize(start, targetPos, gravity);
    projectile.AddImpulse(fireVel);
    state = State::Firing;
}

void QtlProjectiler::PrepareNextShot() {
    --firedCount;
    if (firedCount <= 0) {
        state = State::None;
        return;
    }
    cooldownRate = 1 / (projRateOfFire * 10);
    cooldownTime = Time::Now() + cooldownRate;
    state = State::Waiting;
}

} // namespace zento
