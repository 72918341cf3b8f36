#include "game/multiplayer/OpponentPath.h"

#include "engine/math/Scalar.h"
#include "engine/physics/Physics.h"
#include "game/race/ScoreManager.h"

#include <algorithm>
#include <cmath>

namespace zento {

static constexpr float maxAccelerationTime = 0.7f; // seconds; if no new record has arrived by then, the car slows down and follows the track

static Vector3 HorizontalDirection(float degrees) { return Quaternion::FromEuler(0, degrees, 0) * Vector3::Forward(); }
static float AngleOf(Vector3 direction) { return std::atan2(direction.x, direction.z) * radiansToDegrees; }

// Returns null if the race scene has no track.
static const PerfectRacerScript* FindTrack() { return ScoreManager::instance ? ScoreManager::instance->racerScript.Get() : nullptr; }

static std::optional<float> FindGroundHeight(Vector3 position) {
    constexpr float maxHeight = 2.5f, maxDepth = 1; // metres above and below the position; a steep ramp can begin between two records
    const Vector3 rayStart = position + Vector3{0, maxHeight, 0};
    const std::optional<CastHit> ground = Physics::RayCast(rayStart, Vector3::Up() * -1, maxHeight + maxDepth, LayerMaskOf({"Default"}));
    const bool isLooseObject = ground && ground->collider->object.tag.empty(); // such as a cone, which the car knocks over
    return ground && !isLooseObject ? std::optional(ground->point.y) : std::nullopt;
}

void OpponentPath::Restart(const CarState& state) {
    *this = {};
    start = state;
    course = state.rotation.y;
    if (state.speed == 0) return;
    // Assume that the car has driven straight ahead for a moment.
    constexpr float seconds = 0.1f;
    const Vector3 direction = Quaternion::FromEuler(state.rotation) * Vector3::Forward();
    start.position = state.position - direction * (state.speed * seconds);
    Continue(state, seconds);
}

void OpponentPath::Continue(const CarState& newState, float secondsSincePreviousState) {
    const CarState previous = start;
    start = newState;
    const Vector3 movement = start.position - previous.position;
    constexpr float minMovement = 0.02f; // metres
    const bool isMoving = std::hypot(movement.x, movement.z) > minMovement;
    if (!isMoving) start.speed = 0;

    UpdateAcceleration(previous.speed, secondsSincePreviousState);
    turnRate = {DeltaAngle(previous.rotation.x, start.rotation.x), DeltaAngle(previous.rotation.y, start.rotation.y),
                DeltaAngle(previous.rotation.z, start.rotation.z)};
    turnRate = turnRate / secondsSincePreviousState;

    // A car that drifts or spins turns faster than the direction of its movement.
    constexpr float maxGrip = 25; // m/s²; the maximum sideways acceleration in a bend
    const float maxCourseRate = maxGrip / std::max(start.speed, 1.0f) * radiansToDegrees;
    const float courseRate = Clamp(turnRate.y, -maxCourseRate, maxCourseRate); // degrees per second
    bend = courseRate / std::max(start.speed, 1.0f);
    // The line between the two positions shows the direction in the middle between them. The car has turned further since.
    course = isMoving ? AngleOf(movement) + courseRate * secondsSincePreviousState / 2 : start.rotation.y;

    bendLength = DistanceAfter(maxAccelerationTime);
    FindBendOfTrack(maxCourseRate);
    FindSlope(movement);
    FindObstacleAhead();
}

void OpponentPath::UpdateAcceleration(float previousSpeed, float seconds) {
    constexpr float maxBraking = 30, maxAcceleration = 12; // m/s²
    constexpr float newPart = 0.8f;                        // the speeds are whole km/h, so the latest change alone is inexact
    const float newAcceleration = Clamp((start.speed - previousSpeed) / seconds, -maxBraking, maxAcceleration);
    acceleration = start.speed > 0 ? Lerp(acceleration, newAcceleration, newPart) : 0;
}

// Drivers look ahead, and steer to where the track leads.
void OpponentPath::FindBendOfTrack(float maxCourseRate) {
    constexpr float secondsAhead = 0.6f;
    constexpr float minSpeed = 5;  // m/s
    constexpr float maxAngle = 45; // degrees; a car that drives in another direction doesn't follow the track
    bendOfTrack = bend;
    const PerfectRacerScript* track = FindTrack();
    if (!track || start.speed < minSpeed) return;
    // The line to a point further along the track shows the direction of the track in the middle.
    const Vector3 lineAhead = track->MovementAlongTrack(start.position, start.speed * secondsAhead * 2).trackOffset;
    const float angleToTrack = DeltaAngle(course, AngleOf(lineAhead));
    if (std::abs(angleToTrack) < maxAngle) bendOfTrack = Clamp(angleToTrack / secondsAhead, -maxCourseRate, maxCourseRate) / start.speed;
}

// Lets the path continue the slope of the latest movement and reach the ground further ahead. The path can't fall faster than a flying car, for example
// behind a ramp.
void OpponentPath::FindSlope(Vector3 latestMovement) {
    constexpr float secondsAhead = 0.4f;
    constexpr float minDistance = 1;          // metres
    constexpr float maxHeightOnGround = 0.3f; // metres
    slope = slopeChange = 0;
    const std::optional<float> ground = FindGroundHeight(start.position);
    const bool isOnGround = ground && start.position.y - *ground < maxHeightOnGround;
    if (isOnGround) heightOnGround = start.position.y - *ground;

    const float previousDistance = std::hypot(latestMovement.x, latestMovement.z);
    const float distance = DistanceAfter(secondsAhead);
    if (std::min(previousDistance, distance) < minDistance) return;
    const float previousSlope = Clamp(latestMovement.y / previousDistance, -1.0f, 1.0f);
    slope = previousSlope; // PositionOnPath needs it
    const std::optional<float> groundAhead = FindGroundHeight(PositionOnPath(distance));
    const float slopeChangeInFlight = Physics::gravity.y / (start.speed * start.speed);
    slopeChange = slopeChangeInFlight;
    if (groundAhead) {
        const float climb = *groundAhead + heightOnGround - start.position.y;
        const float slopeChangeOnGround = (climb - previousSlope * distance) * 2 / (distance * (distance + previousDistance));
        slopeChange = std::max(slopeChangeOnGround, slopeChangeInFlight);
    }
    slope = previousSlope + slopeChange * previousDistance / 2;
}

// ---- prediction ----

// Returns how far the car has driven. Its acceleration fades, because drivers seldom accelerate or brake for long. If no new record arrives, the car
// then slows down.
float OpponentPath::DistanceAfter(float seconds) const {
    if (seconds < 0) return start.speed * seconds; // for earlier times, the exponential functions below would return huge values

    constexpr float fadeTime = 1;     // seconds until the acceleration has fallen to 37 %
    constexpr float slowDownTime = 1; // seconds until the speed has fallen to 37 %
    // The speed approaches this value. If it is negative, the car stops first.
    const float finalSpeed = start.speed + acceleration * fadeTime;
    const float secondsUntilStop = finalSpeed < 0 ? fadeTime * std::log(1 - start.speed / finalSpeed) : maxAccelerationTime;
    const float accelerationTime = std::min({seconds, secondsUntilStop, maxAccelerationTime});
    const float speedChange = acceleration * fadeTime * (1 - std::exp(-accelerationTime / fadeTime));
    const float distance = finalSpeed * accelerationTime - speedChange * fadeTime;

    const float endSpeed = start.speed + speedChange;
    const float secondsSlowingDown = std::max(seconds - maxAccelerationTime, 0.0f);
    return distance + endSpeed * slowDownTime * (1 - std::exp(-secondsSlowingDown / slowDownTime));
}

// At first, the car mainly continues its own bend. Later, it mainly follows the track.
float OpponentPath::TurnInBend(float distance) const {
    constexpr float trackPartAtStart = 0.4f, trackPartPerSecond = 0.5f, maxTrackPart = 0.9f;
    const float seconds = std::max(distance, 0.0f) / std::max(start.speed, 1.0f);
    const float trackPart = std::min(trackPartAtStart + trackPartPerSecond * seconds, maxTrackPart);
    return Lerp(bend, bendOfTrack, trackPart) * distance;
}

Vector3 OpponentPath::PositionInBend(float distance) const {
    const Vector3 movement = HorizontalDirection(course + TurnInBend(distance) / 2) * distance;
    const float climb = slope * distance + slopeChange * distance * distance / 2;
    return start.position + movement + Vector3{0, climb, 0};
}

PerfectRacerScript::Movement OpponentPath::MovementAfterBend(float distance) const {
    const float remainingDistance = distance - bendLength;
    if (remainingDistance <= 0) return {};
    const Vector3 direction = HorizontalDirection(course + TurnInBend(bendLength));
    const PerfectRacerScript* track = FindTrack();
    if (!track) return {direction * remainingDistance};
    const PerfectRacerScript::Movement trackMovement = track->MovementAlongTrack(PositionInBend(bendLength), remainingDistance);
    const bool isDrivingAlongTrack = Dot(trackMovement.trackOffset.Normalized(), direction) > 0.7f;
    return isDrivingAlongTrack ? trackMovement : PerfectRacerScript::Movement{direction * remainingDistance};
}

float OpponentPath::TurnAfter(float distance) const { return TurnInBend(std::min(distance, bendLength)) + MovementAfterBend(distance).turn; }

Vector3 OpponentPath::PositionOnPath(float distance) const { return PositionInBend(std::min(distance, bendLength)) + MovementAfterBend(distance).trackOffset; }

Vector3 OpponentPath::PositionAfter(float seconds, float lead) const {
    constexpr float maxDepth = 0.05f; // metres that the wheels may sink into the ground; the road isn't perfectly even
    Vector3 position = KeepInFrontOfObstacle(PositionOnPath(DistanceAfter(seconds) + lead));
    const std::optional<float> groundHeight = FindGroundHeight(position);
    if (groundHeight) position.y = std::max(position.y, *groundHeight + heightOnGround - maxDepth);
    return position;
}

Vector3 OpponentPath::DirectionAfter(float seconds, float lead) const { return HorizontalDirection(course + TurnAfter(DistanceAfter(seconds) + lead)); }

Vector3 OpponentPath::RotationAfter(float seconds, float lead) const {
    constexpr float maxSeconds = 0.35f;                     // then, the car stops spinning and tilting
    const float spinRate = turnRate.y - bend * start.speed; // degrees per second; 0 if the car only follows its course
    const float turningTime = std::min(seconds, maxSeconds);
    const float distance = DistanceAfter(seconds) + lead;
    const float tilt = -slopeChange * distance * radiansToDegrees;
    const float turn = TurnAfter(distance) + spinRate * turningTime;
    return start.rotation + Vector3{tilt, turn, 0};
}

// ---- ground and obstacles ----

void OpponentPath::FindObstacleAhead() {
    constexpr float secondsAhead = 0.4f;
    constexpr float height = 0.6f;                                  // metres above the road
    constexpr float halfCarWidth = 0.9f, halfCarLength = 2.2f;      // metres
    constexpr Vector3 halfSizeOfCarFront{halfCarWidth, 0.2f, 0.1f}; // metres
    obstacleAhead.reset();
    const Vector3 movement = PositionOnPath(DistanceAfter(secondsAhead)) - start.position;
    if (movement == Vector3()) return;
    const Vector3 castStart = start.position + Vector3{0, height, 0};
    const Vector3 direction = movement.Normalized();
    const float distance = movement.Length() + halfCarLength;

    // A car can drive close beside a wall, so only its middle counts there. Barriers are narrow, and the car often hits them with its side.
    std::optional<CastHit> hit = Physics::RayCast(castStart, direction, distance, LayerMaskOf({"WallCollider"}));
    const Quaternion rotation = Quaternion::LookRotation(direction);
    if (!hit) hit = Physics::BoxCast(castStart, halfSizeOfCarFront, rotation, direction, distance, LayerMaskOf({"Arrows"}));
    if (!hit) return;
    const float sinOfAngle = std::abs(Dot(direction, hit->normal)); // 0 if the car drives along the wall, 1 if it drives straight into it
    const float minDistance = Lerp(halfCarWidth, halfCarLength, sinOfAngle);
    obstacleAhead = Obstacle{.point = hit->point, .normal = hit->normal, .minDistance = minDistance};
}

Vector3 OpponentPath::KeepInFrontOfObstacle(Vector3 position) const {
    if (!obstacleAhead) return position;
    const auto distanceOf = [&](Vector3 point) { return Dot(point - obstacleAhead->point, obstacleAhead->normal); };
    const float allowedDistance = std::min(obstacleAhead->minDistance, distanceOf(start.position));
    return position + obstacleAhead->normal * std::max(allowedDistance - distanceOf(position), 0.0f);
}

} // namespace zento
