#include "game/devtools/testdrive/AutoDriver.h"

namespace zento::testdrive {

static const RegisterComponent<AutoDriver> autoDriver("AutoDriver");

void AutoDriver::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("car", car)("wayPoints", wayPoints)("isDriving", isDriving)("topSpeed", topSpeed)("grip", grip);
}

Vector3 AutoDriver::Point(int index) const {
    const int count = wayPoints->ChildCount();
    return wayPoints->Child((index % count + count) % count)->transform.Position();
}

void AutoDriver::FirstFrame() {
    if (!wayPoints || wayPoints->ChildCount() < 8 || !car) {
        LogError(object.Path(), ": the automatic driver needs a car and at least 8 way points");
        SetEnabled(false);
    }
}

// The speed that the tightest bend within braking distance allows.
float AutoDriver::SafeSpeed() const {
    constexpr float braking = 7; // m/s²
    float safe = topSpeed / 3.6f, distance = 0;
    for (int i = 0; i < 14; ++i) {
        const Vector3 a = Point(nearest + i), b = Point(nearest + i + 1), c = Point(nearest + i + 2);
        const float turn = Angle(b - a, c - b) * degreesToRadians;
        if (turn > 0.001f) {
            const float radius = (Distance(a, b) + Distance(b, c)) / 2 / turn;
            safe = std::min(safe, std::sqrt(grip * radius + 2 * braking * distance));
        }
        distance += Distance(a, b);
    }
    return safe;
}

void AutoDriver::Frame() {
    if (!isDriving) return;
    const float speed = car->Speed() / 3.6f;
    // Aims further ahead the faster it goes.
    float ahead = 8 + speed * 0.45f;
    int aim = nearest + 1;
    while (ahead > 0 && aim < nearest + 12) {
        ahead -= Distance(Point(aim), Point(aim + 1));
        ++aim;
    }
    const Vector3 target = car->transform.ToLocalPoint(Point(aim));
    const float angle = std::atan2(target.x, std::max(target.z, 0.1f)) * radiansToDegrees;
    car->steering = Clamp(angle / 14, -1.0f, 1.0f);
    const float spare = SafeSpeed() - speed;
    car->throttle = Clamp01(spare * 0.5f);
    car->brake = Clamp01(-spare * 0.25f);
    car->handBrake = false;
    stuckFor = std::abs(speed) < 1 ? stuckFor + Time::Delta() : 0;
    if (stuckFor > 4) PutOnTrack();
}

void AutoDriver::LateFrame() {
    if (!car || !wayPoints) return;
    const Vector3 place = car->transform.Position();
    for (int i = 0; i < 4; ++i)
        if (Distance(place, Point(nearest + 1)) < Distance(place, Point(nearest))) ++nearest;
    const int count = wayPoints->ChildCount();
    if (nearest >= count / 2 && nearest < count) hasPassedHalf = true;
    if (nearest < count) return;
    nearest -= count;
    if (hasPassedHalf) Log("Lap ", ++laps, " completed in ", int(Time::Now() - lapStart), " s");
    lapStart = float(Time::Now());
    hasPassedHalf = false;
}

void AutoDriver::PutOnTrack() {
    if (!car || !wayPoints) return;
    RigidBody* body = car->object.Get<RigidBody>();
    const Vector3 place = Point(nearest) + Vector3::Up() * 0.6f;
    const Quaternion heading = Quaternion::LookRotation(Point(nearest + 1) - Point(nearest));
    if (!body) return;
    body->Teleport(place, heading);
    body->SetVelocity({});
    body->SetAngularVelocity({});
    stuckFor = 0;
}

} // namespace zento::testdrive
