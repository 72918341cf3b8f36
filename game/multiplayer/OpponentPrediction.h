#pragma once
#include "game/multiplayer/OpponentPath.h"
#include "game/multiplayer/RecordClock.h"

#include <algorithm>
#include <cmath>

namespace zento {

// A difference that disappears smoothly.
template <class Value> struct SmoothDifference {
    Value value{}, velocity{}; // velocity: change per second

    // `smoothTime` is the time in seconds after which most of the difference has disappeared. The value may pass zero. Otherwise, the car would
    // suddenly change its speed there.
    void Reduce(float smoothTime, float seconds) {
        const float springFrequency = 2 / std::max(smoothTime, 0.0001f); // radians per second
        const float decay = std::exp(-springFrequency * seconds);
        const Value step = (velocity + value * springFrequency) * seconds;
        velocity = (velocity - step * springFrequency) * decay;
        value = (value + step) * decay;
    }
};

// Moves an opponent's car to where it probably is now.
//
// Each new record changes the predicted path a little. The shown car then moves smoothly from the old path to the new one.
class OpponentPrediction {
public:
    void Restart(const OpponentPath::CarState& state); // the earlier records don't matter any more

    // Call one of these functions for each record. `networkDelay` is the average time from sending a record to receiving it, in seconds.
    // PlaceAtOnce lets the car jump to the new position and drive on from there. AddRecord moves it there smoothly.
    void AddRecord(const OpponentPath::CarState& state, float networkDelay, const Transform& car);
    void PlaceAtOnce(const OpponentPath::CarState& state, float networkDelay, Transform& car);

    void Move(Transform& car, float smoothTime); // call this in each frame; `smoothTime` is in seconds

    Vector3 Direction() const { return path.DirectionAfter(0); } // direction of the movement at the time of the latest record
    float TurnRate() const { return path.TurnRate().y; }         // degrees per second, to the right
    Vector3 Velocity() const { return velocity; }                // of the shown car, in m/s
    Vector3 AngularVelocity() const { return angularVelocity; }  // of the shown car, in degrees per second

private:
    RecordClock clock;
    OpponentPath path;
    double lastRecordTime = 0; // real time when the latest record arrived
    double lastMoveTime = 0;   // real time when the car was moved last
    float lastFrameTime = 0;   // seconds that the last movement took
    Vector3 velocity, angularVelocity;

    // How the shown car differs from the predicted one.
    SmoothDifference<float> lead;       // metres along the path
    SmoothDifference<Vector3> offset;   // metres beside or above the path
    SmoothDifference<Vector3> rotation; // degrees
    float leadSmoothTimeFactor = 1;     // smooth time of `lead` as a multiple of the others

    float AdvanceClock(const OpponentPath::CarState& state, float networkDelay);
    float SecondsOnPath(double time) const;
    void ContinueFrom(const Transform& car);
    void ContinueVelocity(float seconds);
};

} // namespace zento
