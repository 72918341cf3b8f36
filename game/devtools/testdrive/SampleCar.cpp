#include "game/devtools/testdrive/SampleCar.h"

#include "engine/time/Time.h"

#include <algorithm>
#include <cmath>

namespace zento::testdrive {

constexpr float idleRpm = 800, highestRpm = 7200;
constexpr float reversingSpeed = 60; // km/h

void SampleCar::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("throttle", throttle)("brake", brake)("steering", steering)("handBrake", handBrake)("wheels", wheels)("wheelHubs", wheelHubs)(
        "wheelModels", wheelModels)("torque", torque)("gears", gears)("reverseGear", reverseGear)("finalDrive", finalDrive)("shiftUpRpm", shiftUpRpm)(
        "shiftDownRpm", shiftDownRpm)("shiftTime", shiftTime)("frontDrive", frontDrive)("traction", traction)("frontBrake", frontBrake)("rearBrake", rearBrake)(
        "handBrakeTorque", handBrakeTorque)("handBrakeGrip", handBrakeGrip)("airResistance", airResistance)("lockAtRest", lockAtRest)(
        "lockBeyondBend", lockBeyondBend)("steeringSpeed", steeringSpeed)("counterSteer", counterSteer)("downforce", downforce);
}

void SampleCar::FirstFrame() {
    body = object.GetInParents<RigidBody>();
    const bool isWhole = body && wheels.size() == 4 && std::all_of(wheels.begin(), wheels.end(), [](const auto& wheel) { return bool(wheel); });
    if (!isWhole || gears.empty()) {
        LogError(object.Path(), ": SampleCar needs a RigidBody, four wheels and gears");
        SetEnabled(false);
        return;
    }
    rearStiffness = wheels[2]->sidewaysFriction.stiffness;
}

float SampleCar::Speed() const { return body ? Dot(body->Velocity(), body->Rotation() * Vector3::Forward()) * 3.6f : 0; }

bool SampleCar::IsSliding() const {
    return std::any_of(wheels.begin(), wheels.end(),
                       [](const Ref<WheelCollider>& wheel) { return wheel && wheel->IsGrounded() && std::abs(wheel->GroundContact()->sidewaysSlip) > 0.2f; });
}

void SampleCar::FixedStep() {
    if (!body || std::any_of(wheels.begin(), wheels.end(), [](const auto& wheel) { return !wheel; })) return;
    const float seconds = Time::Delta();
    Steer(seconds);
    Shift(seconds);
    Drive(seconds);
    Brake();
    const float speed = body->Velocity().Length();
    body->AddForce(body->Velocity() * (-airResistance * speed));
    if (wheels[2]->IsGrounded() || wheels[3]->IsGrounded()) body->AddRelativeForce({0, -downforce * speed * speed, 0});
}

void SampleCar::Steer(float seconds) {
    const float wanted = Clamp(steering, -1.0f, 1.0f);
    const bool isReturning = std::abs(wanted) < std::abs(steered) || wanted * steered < 0;
    steered = MoveTowards(steered, wanted, steeringSpeed * (isReturning ? 2 : 1) * seconds);
    const Vector3 velocity = body->Rotation().Inverse() * body->Velocity();
    const float wheelbase = Distance(wheels[0]->transform.Position(), wheels[2]->transform.Position());
    const float bend = std::atan2(wheelbase * 9.81f, velocity.LengthSquared()) * radiansToDegrees; // at one g
    const float lock = std::min(lockAtRest, bend + lockBeyondBend);
    float angle = steered * lock;
    if (velocity.z > 5) angle += counterSteer * std::atan2(velocity.x, velocity.z) * radiansToDegrees;
    wheels[0]->steerAngle = wheels[1]->steerAngle = Clamp(angle, -lockAtRest, lockAtRest);
}

float SampleCar::GearRatio() const { return (gear == 0 ? -reverseGear : gears[size_t(gear) - 1]) * finalDrive; }

void SampleCar::Shift(float seconds) {
    shiftLeft = std::max(shiftLeft - seconds, 0.0f);
    const float speed = Speed();
    const int before = gear;
    if (gear == 0) {
        if (brake <= 0 && (throttle > 0 || speed > 1)) gear = 1;
    } else if (brake > 0 && throttle <= 0 && speed < 2) {
        gear = 0;
    } else if (shiftLeft <= 0) {
        // By the road speed, so that spinning wheels do not shift up.
        const float roadRpm = speed / 3.6f / wheels[2]->radius * 60 / (2 * pi) * GearRatio();
        if (roadRpm > shiftUpRpm && gear < int(gears.size())) ++gear;
        else if (roadRpm < shiftDownRpm && gear > 1) --gear;
    }
    if (gear != before && gear > 0 && before > 0) shiftLeft = shiftTime;
}

void SampleCar::Drive(float seconds) {
    const float ratio = GearRatio();
    const float wheelRpm = (wheels[2]->Rpm() + wheels[3]->Rpm()) / 2;
    const float pedal = Clamp01(gear == 0 ? brake : throttle);
    const float clutched = std::abs(wheelRpm * ratio);
    const float revving = idleRpm + pedal * 1800; // the clutch slips at walking pace
    rpm = Lerp(rpm, Clamp(std::max(clutched, revving), idleRpm, highestRpm), Clamp01(seconds * 15));

    const bool mayPull = shiftLeft <= 0 && clutched < highestRpm && !(gear == 0 && Speed() < -reversingSpeed);
    const float drive = mayPull ? pedal * torque.At(rpm) * ratio : 0;
    for (size_t i = 0; i < 4; ++i) {
        const auto& contact = wheels[i]->GroundContact();
        const float excess = contact ? std::abs(contact->forwardSlip) - traction : 0;
        wheels[i]->motorTorque = drive * (i < 2 ? frontDrive : 1 - frontDrive) / 2 * Clamp(1 - excess * 5, 0.1f, 1.0f);
    }
}

void SampleCar::Brake() {
    const float pedal = Clamp01(gear == 0 ? throttle : brake);
    const float coasting = pedal <= 0 && throttle <= 0 && brake <= 0 ? (std::abs(Speed()) < 3 ? 400.0f : 60.0f) : 0.0f;
    for (size_t i = 0; i < 4; ++i) {
        const bool isRear = i >= 2;
        wheels[i]->brakeTorque = pedal * (isRear ? rearBrake : frontBrake) + coasting + (isRear && handBrake ? handBrakeTorque : 0);
        if (isRear) wheels[i]->sidewaysFriction.stiffness = rearStiffness * (handBrake ? handBrakeGrip : 1);
        if (isRear && handBrake) wheels[i]->motorTorque = 0;
    }
}

void SampleCar::LateFrame() {
    for (size_t i = 0; i < wheels.size(); ++i) {
        if (!wheels[i]) continue;
        Vector3 position;
        Quaternion rotation;
        wheels[i]->WorldPose(position, rotation);
        const Quaternion steered = wheels[i]->transform.Rotation() * Quaternion::FromEuler(0, wheels[i]->steerAngle, 0);
        if (i < wheelHubs.size() && wheelHubs[i]) wheelHubs[i]->transform.SetPose(position, steered);
        if (i < wheelModels.size() && wheelModels[i]) wheelModels[i]->transform.SetPose(position, rotation);
    }
}

static const RegisterComponent<SampleCar> sampleCar("SampleCar");

} // namespace zento::testdrive
