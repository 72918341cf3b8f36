/*
 * Drives a car around a closed circuit of way points. LateFrame advances nearestPoint as the car
 * moves and counts laps; Frame steers towards a point ahead of it and sets throttle and brake from
 * SafeSpeed. A car that stands still for too long is put back at nearestPoint. Laps are counted
 * even while isDriving is false.
 */
#include "game/devtools/testdrive/AutoDriver.h"

namespace zento::testdrive {

static const RegisterComponent<AutoDriver> autoDriver("AutoDriver");

void AutoDriver::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("car", car)("wayPoints", wayPoints)("isDriving", isDriving)("topSpeed", topSpeed)("grip", grip);
}

Vector3 AutoDriver::WayPointPosition(int index) const {
    const int count = wayPoints->ChildCount();
    // Indexes may run past either end, since the way points form a loop. With 8 points, 9 becomes
    // 1 and -1 becomes 7.
    return wayPoints->Child((index % count + count) % count)->transform.Position();
}

void AutoDriver::FirstFrame() {
    if (!wayPoints || wayPoints->ChildCount() < 8 || !car) {
        LogError(object.Path(), ": the automatic driver needs a car and at least 8 way points");
        SetEnabled(false);
    }
}

float AutoDriver::SafeSpeed() const {
    constexpr float braking = 7; // m/s²
    constexpr int pointsToCheck = 14;
    float safeSpeed = topSpeed / 3.6f; // m/s
    float distance = 0;                // metres to the bend
    for (int i = nearestPoint; i < nearestPoint + pointsToCheck; ++i) {
        const Vector3 first = WayPointPosition(i), second = WayPointPosition(i + 1), third = WayPointPosition(i + 2);
        const float bendAngle = Angle(second - first, third - second) * degreesToRadians;
        // A straight section has no finite radius and sets no limit.
        if (bendAngle > 0.001f) {
            const float radius = (Distance(first, second) + Distance(second, third)) / 2 / bendAngle;
            // The first term is the squared speed that the bend allows, the second what braking
            // can remove before it. With a grip of 10, a bend of 40 m radius allows 20 m/s, and 33
            // m/s when it is 50 m away.
            safeSpeed = std::min(safeSpeed, std::sqrt(grip * radius + 2 * braking * distance));
        }
        distance += Distance(first, second);
    }
    return safeSpeed;
}

void AutoDriver::Frame() {
    if (!isDriving) return;
    const float speed = car->Speed() / 3.6f; // m/s

    // The car steers towards a way point ahead. The faster the car, the farther ahead it is.
    float distanceLeft = 8 + speed * 0.45f; // metres
    int targetPoint = nearestPoint + 1;
    // At 20 m/s the car looks 17 m ahead; with points 10 m apart, the target is nearestPoint + 3.
    while (distanceLeft > 0 && targetPoint < nearestPoint + 12) {
        distanceLeft -= Distance(WayPointPosition(targetPoint), WayPointPosition(targetPoint + 1));
        ++targetPoint;
    }
    const Vector3 localTarget = car->transform.ToLocalPoint(WayPointPosition(targetPoint));
    // The lower limit for z keeps the angle below 90 degrees, so a point behind the car still
    // gives full steering towards its side.
    const float angle = std::atan2(localTarget.x, std::max(localTarget.z, 0.1f)) * radiansToDegrees;
    car->steering = Clamp(angle / 14, -1.0f, 1.0f);

    const float missingSpeed = SafeSpeed() - speed; // m/s; negative if the car is too fast
    // Full throttle from 2 m/s too slow, full brake from 4 m/s too fast. At least one of the two
    // is 0.
    car->throttle = Clamp01(missingSpeed * 0.5f);
    car->brake = Clamp01(-missingSpeed * 0.25f);
    car->handBrake = false;

    const bool isStanding = std::abs(speed) < 1;
    stuckSeconds = isStanding ? stuckSeconds + Time::Delta() : 0;
    if (stuckSeconds > 4) PutOnTrack();
}

void AutoDriver::LateFrame() {
    if (!car || !wayPoints) return;
    const Vector3 carPosition = car->transform.Position();
    constexpr int maxPointsPerFrame = 4;
    for (int i = 0; i < maxPointsPerFrame; ++i) {
        const bool isNextPointNearer = Distance(carPosition, WayPointPosition(nearestPoint + 1)) < Distance(carPosition, WayPointPosition(nearestPoint));
        // The index only moves forwards, by at most 4 points per frame.
        if (isNextPointNearer) ++nearestPoint;
    }

    const int count = wayPoints->ChildCount();
    const bool hasCrossedLine = nearestPoint >= count;
    if (!hasCrossedLine) {
        if (nearestPoint >= count / 2) hasPassedHalf = true;
        return;
    }
    // Brings the index back into the list but keeps the progress beyond the line: with 40 points,
    // 41 becomes 1.
    nearestPoint -= count;
    if (hasPassedHalf) {
        ++laps;
        Log("Lap ", laps, " completed in ", int(Time::Now() - lapStart), " s");
    }
    lapStart = float(Time::Now());
    hasPassedHalf = false;
}

void AutoDriver::PutOnTrack() {
    if (!car || !wayPoints) return;
    RigidBody* body = car->object.Get<RigidBody>();
    if (!body) return;
    const Vector3 position = WayPointPosition(nearestPoint) + Vector3::Up() * 0.6f;
    const Quaternion rotation = Quaternion::LookRotation(WayPointPosition(nearestPoint + 1) - WayPointPosition(nearestPoint));
    body->Teleport(position, rotation);
    // The speed from before the teleport would otherwise carry the car off again.
    body->SetVelocity({});
    body->SetAngularVelocity({});
    stuckSeconds = 0;
}

} // namespace zento::testdrive
