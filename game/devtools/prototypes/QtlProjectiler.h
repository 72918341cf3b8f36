#pragma once
#include "game/devtools/prototypes/QtlBallisticMotion.h"
#include "game/devtools/prototypes/QtlProtectileTarget.h"

#include <array>

namespace zento {

// A launcher that fires a series of projectiles at a moving target when the space key is pressed. qtl calculates the arcs.
class QtlProjectiler : public Component {
public:
    enum class State { None = 0, Aiming = 1, Firing = 2, Waiting = 3 };

    Ref<QtlBallisticMotion> projPrefab;          // original of the projectiles
    Ref<Transform> muzzleTrans;                  // the barrel
    std::vector<Ref<Transform>> muzzleToFirePos; // the points where projectiles start
    Ref<QtlProtectileTarget> curTarget;
    float projSpeed = 10;        // m/s, 1 to 50; horizontal speed if freezedAimMode is true, otherwise launch speed
    int projMaxFireCount = 1;    // projectiles per series, 1 to 10
    float projRateOfFire = 0.5f; // in tens of projectiles per second, 0.1 to 1; 0.5 means 5 per second
    float projArcPeak = 5;       // metres, 0.1 to 10; if freezedAimMode is true, the arc rises this far above its higher end
    bool freezedAimMode = true;  // true: speed and height of the arc are fixed, and the gravity is adapted to them
    float gravity = 9.8f;        // m/s²

    State state = State::None;
    double cooldownTime = 0; // game time in seconds when the next projectile may be fired
    float cooldownRate = 0;  // seconds between two projectiles
    int firedCount = 0;      // despite the name, the number of projectiles that are still to be fired
    Vector3 projPos;         // position of the first muzzle, for which the arcs are calculated
    Vector3 targetPos;
    Vector3 diff, diffGround;         // from the muzzle to the target; diffGround is horizontal
    Vector3 fireVel;                  // m/s; launch velocity of the last projectile
    Vector3 impactPos;                // expected point of impact; only set if freezedAimMode is true
    std::array<Vector3, 2> solutions; // launch velocities of the low and the high arc; only set if freezedAimMode is false
    int numSolutions = 0;             // number of valid entries in `solutions`
    int solutionIndex = 0;            // incremented with each projectile, to use both arcs in turn

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Frame() override;

private:
    void AimAndFire();
    bool CalculateLaunchVelocity(); // sets fireVel; returns false if the target can't be reached
    void Fire();
    void PrepareNextShot(); // ends the series if this was its last projectile
};

} // namespace zento
