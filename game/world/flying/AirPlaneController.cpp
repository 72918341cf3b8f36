/*
 * Flies a jet along waypoints read from a template. The first frame reads the path, hangs the dust
 * on the player's car and places the jet; without waypoints, the status stays Idle and Frame does
 * nothing. Each later frame raises the speed, steers, moves and then checks the waypoint, in this
 * order, because each step uses the results of those before it. Sound and dust are updated only
 * every half second.
 */
#include "game/world/flying/AirPlaneController.h"

#include "engine/audio/AudioSource.h"
#include "engine/math/Scalar.h"
#include "engine/object/Template.h"
#include "engine/render/ParticleEffect.h"
#include "engine/time/Time.h"
#include "game/core/GameManager.h"
#include "game/core/content/BuiltIn.h"
#include "game/multiplayer/MultiplayerPlayersController.h"

#include <cmath>

namespace zento {

static const RegisterComponent<AirPlaneController> airPlaneController("AirPlaneController");

static float ToDegrees(float radians) { return radians / degreesToRadians; }

// Returns the horizontal angle between "straight ahead" and a point in local coordinates. The angle is positive if the point is to the right.
static float HorizontalAngleTo(Vector3 localPoint) { return ToDegrees(std::atan2(localPoint.x, localPoint.z)); }

static float HorizontalLength(Vector3 vector) { return std::hypot(vector.x, vector.z); }

void AirPlaneController::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("jetParentTransform", jetParentTransform)("frontRefTransform", frontRefTransform)("dustParticlesTransform", dustParticlesTransform);
    fields("totalAccelerationSpeed", totalAccelerationSpeed)("horizontalSpeedFactor", horizontalSpeedFactor);
}

// ---- take-off ----

void AirPlaneController::FirstFrame() {
    ReadWayPoints();
    // TakeOff reads the first waypoint, so an empty path must end here.
    if (wayPoints.empty()) return;
    jetAudio = object.Get<AudioSource>();
    AttachDustToCar();
    TakeOff();
}

// Adds the world positions of all objects below `parent` to the list, each object before its children. Only reads the template's tree and
// doesn't create any objects.
static void CollectPositions(const Value& parent, Vector3 parentPosition, const Quaternion& parentRotation, std::vector<Vector3>& positions) {
    for (const Value& child : parent["children"].Items()) {
        FieldReader reader("path of the jet");
        Vector3 localPosition, localAngles;
        if (child.Has("position")) reader.Read(child["position"], localPosition);
        if (child.Has("rotation")) reader.Read(child["rotation"], localAngles);
        // A child's position is relative to its parent, so the parent's rotation turns it first.
        // For example, if the parent is at (10, 0, 0) and its forward axis points along the
        // world's x axis, a child at local (0, 0, 5) ends up at (15, 0, 0).
        const Vector3 position = parentPosition + parentRotation * localPosition;
        const Quaternion rotation = parentRotation * Quaternion::FromEuler(localAngles);
        positions.push_back(position);
        CollectPositions(child, position, rotation, positions);
    }
}

void AirPlaneController::ReadWayPoints() {
    const GameManager& game = *GameManager::instance;
    // trackID counts from 0 but the template names count from 1, so track 0 loads
    // JetReferenceTrack_1.
    const auto path = LoadBuiltIn<Template>("DynamicObjects/" + game.map_name + "/JetReference/JetReferenceTrack_" + std::to_string(game.trackID + 1));
    if (!path) return;
    // CollectPositions only visits children. The path's top object therefore becomes the child of
    // an empty object, so that its own position and rotation also apply to the waypoints below it.
    Value parentOfPath = Value::MakeObject();
    parentOfPath.Set("children", Value(Value::List{path->Tree()}));
    CollectPositions(parentOfPath, {}, {}, wayPoints);
    wayPoints.erase(wayPoints.begin()); // the template's top object is not a waypoint
}

void AirPlaneController::AttachDustToCar() {
    SceneObject* car = GameManager::instance->carTransform;
    if (!car || !dustParticlesTransform) return;
    // SetParent comes first, because the two values after it are relative to the car: 25 metres
    // ahead, 2 metres up and turned to face backwards.
    dustParticlesTransform->object.SetParent(car);
    dustParticlesTransform->transform.SetLocalPosition({0, 2, 25});
    dustParticlesTransform->transform.SetLocalEuler({0, 180, 0});
}

void AirPlaneController::TakeOff() {
    // Set the position before ChooseNextWayPoint, which measures angles from the jet's current
    // pose.
    transform.SetPosition(wayPoints[0]);
    ChooseNextWayPoint();
    const Vector3 nextWayPoint = wayPoints[size_t(nextWayPointIndex)];
    transform.LookAt({nextWayPoint.x, wayPoints[0].y, nextWayPoint.z}); // start horizontally
    // Steer builds the rotation from this angle. If it didn't start at the real heading, the jet
    // would snap to another direction in its first frame.
    PlaneYawAngle = DeltaAngle(0, transform.Euler().y);
    planeNextPos = wayPoints[0];
    _status = Status::Flying;
}

// ---- flight ----

void AirPlaneController::Frame() {
    if (_status != Status::Flying) return;
    Accelerate();
    Steer();
    MoveForward();
    if (HasReachedWayPoint()) ChooseNextWayPoint();

    constexpr float secondsBetweenChecks = 0.5f;
    updateTimer += Time::Delta();
    if (updateTimer < secondsBetweenChecks) return;
    updateTimer = 0;
    CheckDistance();
}

void AirPlaneController::Accelerate() {
    constexpr float maxSpeed = 30;     // m/s
    constexpr float acceleration = 10; // m/s²
    // From a standstill, this takes about 3 seconds. The last step can slightly exceed the limit:
    // 29.9 m/s and a frame of 0.02 seconds give 30.1.
    if (totalAccelerationSpeed < maxSpeed) totalAccelerationSpeed += acceleration * Time::Delta();
}

// Turns each angle gradually towards its target. SmoothDamp keeps the rate of change in a
// tempVelocity field from frame to frame, so each angle needs its own.
void AirPlaneController::Steer() {
    constexpr float maxDistance = 100; // metres; distant waypoints make the jet turn more slowly, but only up to this distance
    constexpr float smoothTimeFactor = 1.25f;
    constexpr float levelOutTime = 1.25f; // seconds
    constexpr float maxPitchAndRoll = 45; // degrees
    constexpr float maxStraightAngle = 2; // degrees; the jet doesn't roll if the waypoint is this close to straight ahead
    const float seconds = Time::Delta();
    const Vector3 wayPoint = wayPoints[size_t(nextWayPointIndex)];
    const Vector3 localWayPoint = transform.ToLocalPoint(wayPoint);
    const float distance = std::min(HorizontalLength(wayPoint - transform.Position()), maxDistance);
    // The flight time to the waypoint plus a quarter: 60 metres at 30 m/s take 2 seconds, which
    // become 2.5. The minimum of 0.01 prevents a division by zero at standstill.
    const float smoothTime = distance / std::max(totalAccelerationSpeed, 0.01f) * smoothTimeFactor;

    const float yawChange = HorizontalAngleTo(localWayPoint);
    // The target is the current yaw plus the remaining angle, which lies between -180 and 180
    // degrees. The jet therefore turns the short way, and the yaw can grow beyond 360 after some
    // laps.
    PlaneYawAngle = SmoothDamp(PlaneYawAngle, PlaneYawAngle + yawChange, tempVelocityY, smoothTime, seconds);

    // Without std::abs, a waypoint behind the jet would seem to be straight up or down.
    const float elevation = ToDegrees(std::atan2(localWayPoint.y, std::abs(localWayPoint.z)));
    // A negative pitch raises the nose, so the elevation is subtracted: at pitch 0, a waypoint 10
    // degrees above the nose gives a target of -10.
    const float targetPitch = Clamp(PlanePitchAngle - elevation, -maxPitchAndRoll, maxPitchAndRoll);
    PlanePitchAngle = SmoothDamp(PlanePitchAngle, targetPitch, tempVelocityX, smoothTime, seconds);
    // The roll is left out here, because a rolled transform would tilt the local waypoint and
    // distort the angles measured from it.
    transform.SetLocalEuler({PlanePitchAngle, PlaneYawAngle, 0});

    const bool isTurning = std::abs(yawChange) > maxStraightAngle;
    // The target moves on with the roll during a turn. With the waypoint 10 degrees to the right,
    // roll 0 aims for -10 and roll -10 aims for -20, until the limit of -45.
    const float targetRoll = isTurning ? Clamp(PlaneRollAngle - yawChange, -maxPitchAndRoll, maxPitchAndRoll) : 0;
    const float rollTime = isTurning ? smoothTime : levelOutTime;
    PlaneRollAngle = SmoothDamp(PlaneRollAngle, targetRoll, tempVelocityZ, rollTime, seconds);
    if (jetParentTransform) jetParentTransform->transform.SetLocalEuler({0, 0, PlaneRollAngle});
}

void AirPlaneController::MoveForward() {
    // The jet moves where its nose points, so the pitch alone makes it climb or sink; the next
    // line keeps it from going below y = 0.
    planeNextPos += transform.Forward() * (totalAccelerationSpeed * horizontalSpeedFactor * Time::Delta());
    planeNextPos.y = std::max(planeNextPos.y, 0.0f);
    transform.SetPosition(planeNextPos);
}

// A waypoint also counts as reached if the jet passes it at the side, for example 40 metres away,
// so the jet doesn't have to turn back for it. The height doesn't matter for the distance.
bool AirPlaneController::HasReachedWayPoint() const {
    constexpr float maxDistanceAhead = 20; // metres in front of the nose
    constexpr float maxDistance = 50;      // metres
    const Vector3 wayPoint = wayPoints[size_t(nextWayPointIndex)];
    const Transform& nose = frontRefTransform ? frontRefTransform->transform : transform;
    return nose.ToLocalPoint(wayPoint).z < maxDistanceAhead && HorizontalLength(wayPoint - transform.Position()) < maxDistance;
}

// Chooses the next waypoint of the path. Skips that waypoint if the one after it is closer to straight ahead.
void AirPlaneController::ChooseNextWayPoint() {
    const int count = int(wayPoints.size());
    // The modulo closes the path: with 5 waypoints and index 4, the candidates are 0 and 1. If
    // both need the same turn, the later one is chosen.
    const int next = (nextWayPointIndex + 1) % count;
    const int afterNext = (next + 1) % count;
    const auto turnAngleTo = [this](int index) { return std::abs(HorizontalAngleTo(transform.ToLocalPoint(wayPoints[size_t(index)]))); };
    const bool isNextStraighter = turnAngleTo(next) < turnAngleTo(afterNext);
    nextWayPointIndex = isNextStraighter ? next : afterNext;
}

// ---- sound and dust near the player's car ----

void AirPlaneController::CheckDistance() {
    constexpr float maxDistance = 200; // metres
    constexpr float volumeAtMaxDistance = 0.25f;
    const SceneObject* car = GameManager::instance->carTransform;
    // Without a car, the distance is just over the limit, which switches off the sound and the
    // dust.
    const float distance = car ? Distance(car->transform.Position(), transform.Position()) : maxDistance + 1;
    const bool isNear = distance <= maxDistance;
    if (jetAudio) {
        jetAudio->SetEnabled(isNear);
        // The volume is 0.25 at 200 metres, 0.5 at 100 metres and full from 50 metres inwards.
        if (isNear) jetAudio->volume = std::min(maxDistance / std::max(distance, 1.0f) * volumeAtMaxDistance, 1.0f);
    }

    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    const bool isCarInTunnel = players && players->isCarInTunnel;
    // The car must be tested first, because IsJustAheadOf takes a reference to it.
    SetDustVisible(car && isNear && IsJustAheadOf(*car) && !isCarInTunnel);
}

bool AirPlaneController::IsJustAheadOf(const SceneObject& car) const {
    constexpr float maxDistanceAhead = 60;     // metres
    constexpr float maxDistanceToTheSide = 10; // metres
    const Vector3 positionFromCar = car.transform.ToLocalPoint(transform.Position());
    return positionFromCar.z > 0 && positionFromCar.z < maxDistanceAhead && std::abs(positionFromCar.x) < maxDistanceToTheSide;
}

void AirPlaneController::SetDustVisible(bool isVisible) {
    // Acts only on a change, so repeated checks don't call Play on an effect that already emits.
    if (!dustParticlesTransform || isVisible == dustParticlesTransform->IsEmitting()) return;
    if (isVisible) dustParticlesTransform->Play();
    else dustParticlesTransform->Stop();
}

} // namespace zento
