#include "game/devtools/prototypes/QtlProjectiler.h"

#include "engine/input/Input.h"
#include "engine/time/Time.h"
#include "game/combat/qtl.h"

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
        return SetEnabled(false);
    }
    projPos = muzzleToFirePos.front()->Position();
}

void QtlProjectiler::Frame() {
    if (Input::WasKeyPressed("space")) {
        state = State::Aiming;
        firedCount = projMaxFireCount;
    }
    if (state == State::Waiting && Time::Now() >= cooldownTime) state = State::Aiming;
    if (state == State::Aiming && curTarget) Aim();
    if (state == State::Firing) EndShot();
}

void QtlProjectiler::Aim() {
    targetPos = curTarget->aimPos->Position();
    diff = targetPos - projPos;
    diffGround = {diff.x, 0, diff.z};
    if (Solve()) Fire();
}

bool QtlProjectiler::Solve() {
    if (freezedAimMode) return qtl::solve_ballistic_arc_lateral(projPos, projSpeed, targetPos, curTarget->velocity, projArcPeak, fireVel, gravity, impactPos);
    solutions = {};
    numSolutions = curTarget->velocity.Length() > 0
                       ? qtl::solve_ballistic_arc(projPos, projSpeed, targetPos, curTarget->velocity, gravity, solutions[0], solutions[1])
                       : qtl::solve_ballistic_arc(projPos, projSpeed, targetPos, gravity, solutions[0], solutions[1]);
    if (numSolutions > 0) fireVel = solutions[size_t(solutionIndex++ % numSolutions)];
    return numSolutions > 0;
}

void QtlProjectiler::Fire() {
    muzzleTrans->SetRotation(Quaternion::LookRotation(fireVel));
    const size_t muzzle = std::min(size_t(firedCount), muzzleToFirePos.size() - 1);
    auto& projectile = *World::Copy(projPrefab->object).Get<QtlBallisticMotion>();
    projectile.object.SetActive(true);
    projectile.Initialize(muzzle > 0 ? muzzleToFirePos[muzzle]->Position() : projPos, targetPos, gravity);
    projectile.AddImpulse(fireVel);
    state = State::Firing;
}

void QtlProjectiler::EndShot() {
    if (--firedCount <= 0) {
        state = State::None;
        return;
    }
    cooldownRate = 1 / (projRateOfFire * 10);
    cooldownTime = Time::Now() + cooldownRate;
    state = State::Waiting;
}

} // namespace zento
