#pragma once
#include "game/devtools/prototypes/QtlBallisticMotion.h"
#include "game/devtools/prototypes/QtlProtectileTarget.h"

#include <array>

namespace zento {

// Space: fires a volley at a target, each shot on an arc that meets it.
class QtlProjectiler : public Component {
public:
    enum class State { None = 0, Aiming = 1, Firing = 2, Waiting = 3 };

    Ref<QtlBallisticMotion> projPrefab;
    Ref<Transform> muzzleTrans; // the barrel
    std::vector<Ref<Transform>> muzzleToFirePos;
    Ref<QtlProtectileTarget> curTarget;
    float projSpeed = 10;        // m/s, 1 to 50
    int projMaxFireCount = 1;    // shots of a volley, 1 to 10
    float projRateOfFire = 0.5f; // tens of shots a second, 0.1 to 1
    float projArcPeak = 5;       // m, 0.1 to 10
    bool freezedAimMode = true;  // a fixed speed over the ground, and whatever gravity makes that arc
    float gravity = 9.8f;        // m/s²

    State state = State::None;
    double cooldownTime = 0; // s, when the next shot is due
    float cooldownRate = 0;  // s between two shots
    int firedCount = 0;      // shots left
    int solutionIndex = 0, numSolutions = 0;
    Vector3 projPos, targetPos, diff, diffGround, fireVel, impactPos;
    std::array<Vector3, 2> solutions;

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Frame() override;

private:
    void Aim();
    bool Solve();
    void Fire();
    void EndShot();
};

} // namespace zento
