/*
 * Flies a jet round a closed list of way points, read from a template for the current map and
 * track. FirstFrame loads the path and takes off; without way points, the status stays Idle and
 * Frame does nothing. In flight, each frame speeds up, steers, moves on and chooses another way
 * point when the current one is close. The player's car is looked at only every half second, to
 * set the sound and the dust.
 */
#include "game/world/AirPlaneController.h"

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
// 0 is straight ahead, positive is towards +x, and 180 or -180 is behind.
static float Bearing(Vector3 seenFromJet) { return ToDegrees(std::atan2(seenFromJet.x, seenFromJet.z)); }
static float OverGround(Vector3 way) { return std::hypot(way.x, way.z); }

void AirPlaneController::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("jetParentTransform", jetParentTransform)("frontRefTransform", frontRefTransform)("dustParticlesTransform", dustParticlesTransform);
    fields("totalAccelerationSpeed", totalAccelerationSpeed)("horizontalSpeedFactor", horizontalSpeedFactor);
}

// ---- take-off ----

void AirPlaneController::FirstFrame() {
    ReadWayPoints();
    if (wayPoints.empty()) return;
    jetAudio = object.Get<AudioSource>();
    if (SceneObject* car = GameManager::instance->carTransform; car && dustParticlesTransform) {
        Transform& dust = dustParticlesTransform->transform;
        // As a child of the car, the dust stays ahead of it. The parent comes first because the
        // place and the half turn are relative to it.
        dust.object.SetParent(car);
        dust.SetLocalPosition({0, 2, 25});
        dust.SetLocalEuler({0, 180, 0});
    }
    TakeOff();
}

// Of a template's tree that isn't made: the places of all below it, the outer ones first.
static void CollectPlaces(const Value& parent, Vector3 position, const Quaternion& rotation, std::vector<Vector3>& places) {
    for (const Value& child : parent["children"].Items()) {
        FieldReader reader("path of the jet");
        Vector3 offset, turn;
        if (child.Has("position")) reader.Read(child["position"], offset);
        if (child.Has("rotation")) reader.Read(child["rotation"], turn);
        // The offset is turned by the rotation of the levels above; the child's own turn only
        // affects the levels below it.
        places.push_back(position + rotation * offset);
        CollectPlaces(child, places.back(), rotation * Quaternion::FromEuler(turn), places);
    }
}

void AirPlaneController::ReadWayPoints() {
    const GameManager& game = *GameManager::instance;
    // The names count from 1: trackID 0 loads JetReferenceTrack_1.
    const auto path = LoadBuiltIn<Template>("DynamicObjects/" + game.map_name + "/JetReference/JetReferenceTrack_" + std::to_string(game.trackID + 1));
    if (!path) return;
    // CollectPlaces only visits children, so the tree is wrapped in an extra parent. That way, the
    // position and rotation of the template's own root count for all places below it.
    Value root = Value::MakeObject();
    root.Set("children", Value(Value::List{path->Tree()}));
    CollectPlaces(root, {}, {}, wayPoints);
    wayPoints.erase(wayPoints.begin()); // the root itself
}

void AirPlaneController::TakeOff() {
    transform.SetPosition(wayPoints[0]);
    // The choice is measured from the jet's transform, so the jet must already be at the first
    // point.
    ChooseNextWayPoint();
    const Vector3 next = wayPoints[size_t(nextWayPointIndex)];
    // Looking at a point of equal height keeps the nose level at the start.
    transform.LookAt({next.x, wayPoints[0].y, next.z});
    PlaneYawAngle = DeltaAngle(0, transform.Euler().y);
    planeNextPos = wayPoints[0];
    _status = Status::Flying;
}

// The next one, or the one after it when that lies as straight ahead.
void AirPlaneController::ChooseNextWayPoint() {
    const int count = int(wayPoints.size());
    // The list is closed: with 5 points and index 3, the candidates are 4 and 0.
    const int next = (nextWayPointIndex + 1) % count, afterNext = (next + 1) % count;
    const auto aside = [this](int index) { return std::abs(Bearing(transform.ToLocalPoint(wayPoints[size_t(index)]))); };
    // If the next point is 30 degrees aside and the one after it 10, the next is skipped. On a
    // tie, it is skipped too.
    nextWayPointIndex = aside(afterNext) > aside(next) ? next : afterNext;
}

// ---- flight ----

void AirPlaneController::Frame() {
    if (_status != Status::Flying) return;
    constexpr float fullSpeed = 30, acceleration = 10;
    if (totalAccelerationSpeed < fullSpeed) totalAccelerationSpeed += acceleration * Time::Delta();
    // Steer comes first because MoveOn flies along the direction that it sets.
    Steer();
    MoveOn();
    constexpr float pause = 0.5f; // s
    updateTimer += Time::Delta();
    if (updateTimer < pause) return;
    updateTimer = 0;
    CheckDistance();
}

void AirPlaneController::Steer() {
    constexpr float farthest = 100, lag = 1.25f, steepest = 45, straight = 2; // m, s, degrees, degrees
    const float seconds = Time::Delta();
    const Vector3 target = wayPoints[size_t(nextWayPointIndex)];
    const Vector3 seen = transform.ToLocalPoint(target);
    const float bearing = Bearing(seen);
    // The time to the way point at the current speed, times lag: 60 m at 30 m/s gives 2.5 s. The
    // lower bound on the speed prevents a division by zero.
    const float smoothTime = std::min(OverGround(target - transform.Position()), farthest) / std::max(totalAccelerationSpeed, 0.01f) * lag;

    // The goal is relative to the present yaw, so the jet turns the short way round, and the angle
    // may run past 180 without a jump.
    PlaneYawAngle = SmoothDamp(PlaneYawAngle, PlaneYawAngle + bearing, tempVelocityY, smoothTime, seconds);
    const float elevation = ToDegrees(std::atan2(seen.y, std::abs(seen.z))); // one that was missed isn't above or below
    // A target above lowers the pitch: from pitch 0, an elevation of 10 aims at -10.
    const float pitch = Clamp(PlanePitchAngle - elevation, -steepest, steepest);
    PlanePitchAngle = SmoothDamp(PlanePitchAngle, pitch, tempVelocityX, smoothTime, seconds);
    transform.SetLocalEuler({PlanePitchAngle, PlaneYawAngle, 0});

    const bool isTurning = std::abs(bearing) > straight;
    const float roll = isTurning ? Clamp(PlaneRollAngle - bearing, -steepest, steepest) : 0;
    PlaneRollAngle = SmoothDamp(PlaneRollAngle, roll, tempVelocityZ, isTurning ? smoothTime : lag, seconds);
    // Only the body rolls. If the jet's own transform rolled, ToLocalPoint would mix height into
    // the bearing that Steer uses.
    if (jetParentTransform) jetParentTransform->transform.SetLocalEuler({0, 0, PlaneRollAngle});
}

void AirPlaneController::MoveOn() {
    planeNextPos += transform.Forward() * (totalAccelerationSpeed * horizontalSpeedFactor * Time::Delta());
    planeNextPos.y = std::max(planeNextPos.y, 0.0f);
    transform.SetPosition(planeNextPos);

    constexpr float ahead = 20, near = 50; // m
    const Vector3 target = wayPoints[size_t(nextWayPointIndex)];
    const Transform& nose = frontRefTransform ? frontRefTransform->transform : transform;
    // The first test also holds for points behind the nose, so the distance test is needed to keep
    // far ones from counting as reached.
    if (nose.ToLocalPoint(target).z < ahead && OverGround(target - transform.Position()) < near) ChooseNextWayPoint();
}

// ---- the player's car ----

void AirPlaneController::CheckDistance() {
    constexpr float farthest = 200, loudness = 0.25f, before = 60, aside = 10; // m
    const SceneObject* car = GameManager::instance->carTransform;
    // Without a car, the jet counts as out of range, which turns off sound and dust.
    const float distance = car ? Distance(car->transform.Position(), transform.Position()) : farthest + 1;
    const bool isNear = distance <= farthest;
    if (jetAudio) {
        jetAudio->SetEnabled(isNear);
        // The volume is 0.25 at 200 m, 0.5 at 100 m, and full from 50 m inwards.
        if (isNear) jetAudio->volume = std::min(farthest / std::max(distance, 1.0f) * loudness, 1.0f);
    }
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    const Vector3 seen = car ? car->transform.ToLocalPoint(transform.Position()) : Vector3{};
    // Measured along the car's own axes: the jet must be ahead of it by less than 60 m and less
    // than 10 m to either side.
    ShowDust(isNear && seen.z > 0 && seen.z < before && std::abs(seen.x) < aside && !(players && players->isCarInTunnel));
}

void AirPlaneController::ShowDust(bool isShown) {
    if (!dustParticlesTransform || isShown == dustParticlesTransform->IsEmitting()) return;
    if (isShown) dustParticlesTransform->Play();
    else dustParticlesTransform->Stop();
}

} // namespace zento
