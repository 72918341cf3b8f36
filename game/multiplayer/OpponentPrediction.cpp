#include "game/multiplayer/OpponentPrediction.h"

#include "engine/math/Scalar.h"

#include <algorithm>
#include <cmath>

namespace zento {

static Vector3 AnglesBetween(Vector3 from, Vector3 to) { return {DeltaAngle(from.x, to.x), DeltaAngle(from.y, to.y), DeltaAngle(from.z, to.z)}; }

void OpponentPrediction::Restart(const OpponentPath::CarState& state) {
    path.Restart(state);
    velocity = path.DirectionAfter(0) * state.speed;
    angularVelocity = {};
    lead = {};
    offset = rotation = {};
}

void OpponentPrediction::PlaceAtOnce(const OpponentPath::CarState& state, float networkDelay, Transform& car) {
    Restart(state);
    const double now = Time::RealNow();
    lastRecordTime = lastMoveTime = now;
    clock.Restart(now - double(networkDelay));
    const float seconds = SecondsOnPath(now);
    car.SetPose(path.PositionAfter(seconds), Quaternion::FromEuler(path.RotationAfter(seconds)));
}

void OpponentPrediction::AddRecord(const OpponentPath::CarState& state, float networkDelay, const Transform& car) {
    const float secondsSincePreviousRecord = AdvanceClock(state, networkDelay);
    path.Continue(state, secondsSincePreviousRecord);
    ContinueFrom(car);
}

// Returns the time between the sending of the previous record and this one, in seconds.
float OpponentPrediction::AdvanceClock(const OpponentPath::CarState& state, float networkDelay) {
    constexpr float minInterval = 0.1f, usualInterval = 0.15f, maxInterval = 1; // seconds between two records
    constexpr float minSpeed = 3;                                               // m/s; the speed of a slower car is too inexact
    const double now = Time::RealNow();
    const double expectedSendTime = now - double(networkDelay);
    const OpponentPath::CarState& previous = path.StartState();
    const float secondsSinceArrival = float(now - lastRecordTime);
    lastRecordTime = now;

    const bool isFast = std::min(state.speed, previous.speed) > minSpeed;
    if (!isFast) {
        clock.Restart(expectedSendTime);
        // While a car stands still, its client sends nothing.
        const bool wasStanding = previous.speed == 0;
        return wasStanding ? usualInterval : Clamp(secondsSinceArrival, usualInterval, maxInterval);
    }
    const float averageSpeed = (state.speed + previous.speed) / 2;
    const float drivingTime = Distance(state.position, previous.position) / averageSpeed;
    clock.Advance(drivingTime, expectedSendTime);
    return Clamp(drivingTime, minInterval, maxInterval);
}

// Converts a real time to the `seconds` that the functions of `path` expect. The car is shown slightly late, because the prediction is more exact if it
// doesn't have to look as far ahead.
float OpponentPrediction::SecondsOnPath(double time) const {
    constexpr float shownDelay = 0.02f; // seconds
    return float(time - clock.SendTime()) - shownDelay;
}

// Calculates how the shown car differs from the new path. The car keeps its position and velocity at first.
void OpponentPrediction::ContinueFrom(const Transform& car) {
    constexpr float maxLeadTime = 0.3f; // seconds
    const float seconds = SecondsOnPath(lastMoveTime);
    const Vector3 position = path.PositionAfter(seconds);
    const Vector3 direction = path.DirectionAfter(seconds);
    const float maxLead = maxLeadTime * path.StartState().speed;
    lead.value = Clamp(Dot(car.Position() - position, direction), -maxLead, maxLead);
    offset.value = car.Position() - path.PositionAfter(seconds, lead.value);
    rotation.value = AnglesBetween(path.RotationAfter(seconds, lead.value), car.Euler());
    if (lastFrameTime > 0) ContinueVelocity(seconds);
}

// `seconds` is the result of SecondsOnPath for the time of the latest movement.
void OpponentPrediction::ContinueVelocity(float seconds) {
    const float secondsBefore = seconds - lastFrameTime;
    const Vector3 pathVelocity = (path.PositionAfter(seconds, lead.value) - path.PositionAfter(secondsBefore, lead.value)) / lastFrameTime;
    // A car that has crashed stops at once. Otherwise, it would slide into the wall.
    constexpr float minSpeedLossInCrash = 12, maxSpeedLossInCrash = 20; // m/s
    const float speedLoss = velocity.Length() - pathVelocity.Length();
    const float keptPart = 1 - InverseLerp(minSpeedLossInCrash, maxSpeedLossInCrash, speedLoss);
    const Vector3 relativeVelocity = (velocity - pathVelocity) * keptPart;
    const Vector3 direction = path.DirectionAfter(seconds, lead.value);
    lead.velocity = Dot(relativeVelocity, direction);
    offset.velocity = relativeVelocity - direction * lead.velocity;
    const Vector3 turnOfPath = AnglesBetween(path.RotationAfter(secondsBefore, lead.value), path.RotationAfter(seconds, lead.value));
    rotation.velocity = angularVelocity - turnOfPath / lastFrameTime;

    // Correct the position along the path slowly, because players notice accelerations more than a small delay. But a car that was standing has to
    // catch up fast.
    constexpr float usualFactor = 7, minFactor = 1;
    constexpr float minDifference = 12, maxDifference = 20; // m/s
    leadSmoothTimeFactor = Lerp(usualFactor, minFactor, InverseLerp(minDifference, maxDifference, std::abs(lead.velocity)));
}

void OpponentPrediction::Move(Transform& car, float smoothTime) {
    const double now = Time::RealNow();
    lastFrameTime = float(now - lastMoveTime);
    lastMoveTime = now;
    if (lastFrameTime <= 0) return;

    lead.Reduce(smoothTime * leadSmoothTimeFactor, lastFrameTime);
    offset.Reduce(smoothTime, lastFrameTime);
    rotation.Reduce(smoothTime, lastFrameTime);

    const float seconds = SecondsOnPath(now);
    const Vector3 newPosition = path.PositionAfter(seconds, lead.value) + offset.value;
    const Vector3 newRotation = path.RotationAfter(seconds, lead.value) + rotation.value;
    velocity = (newPosition - car.Position()) / lastFrameTime;
    angularVelocity = AnglesBetween(car.Euler(), newRotation) / lastFrameTime;
    car.SetPose(newPosition, Quaternion::FromEuler(newRotation));
}

} // namespace zento
