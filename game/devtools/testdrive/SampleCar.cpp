/*
 * Turns pedals and steering into motor torque, brake torque and steering angles of four wheel
 * colliders, once per fixed step. The order within the step matters: the engine uses the gear that
 * was just chosen, and the brakes may overwrite the motor torque. In reverse gear the two pedals
 * swap their roles. FirstFrame disables the component if a required part is missing, and LateFrame
 * places the visible wheels where the colliders are.
 */
#include "game/devtools/testdrive/SampleCar.h"

#include "engine/time/Time.h"

#include <algorithm>
#include <cmath>

namespace zento::testdrive {

constexpr float idleRpm = 800, maxRpm = 7200;
constexpr float maxReverseSpeed = 60; // km/h

void SampleCar::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("throttle", throttle)("brake", brake)("steering", steering)("handBrake", handBrake)("wheels", wheels)("wheelHubs", wheelHubs)(
        "wheelModels", wheelModels)("torque", torque)("gears", gears)("reverseGear", reverseGear)("finalDrive", finalDrive)("shiftUpRpm", shiftUpRpm)(
        "shiftDownRpm", shiftDownRpm)("shiftTime", shiftTime)("frontDrive", frontDrive)("traction", traction)("frontBrake", frontBrake)("rearBrake", rearBrake)(
        "handBrakeTorque", handBrakeTorque)("handBrakeGrip", handBrakeGrip)("airResistance", airResistance)("lockAtRest", lockAtRest)(
        "lockBeyondBend", lockBeyondBend)("steeringSpeed", steeringSpeed)("counterSteer", counterSteer)("downforce", downforce);
}

bool SampleCar::HasAllWheels() const {
    return std::all_of(wheels.begin(), wheels.end(), [](const Ref<WheelCollider>& wheel) { return bool(wheel); });
}

void SampleCar::FirstFrame() {
    body = object.GetInParents<RigidBody>();
    // HasAllWheels is also true for an empty list, so the number is checked separately. Later code
    // uses the indices 0 to 3 without checking them.
    if (!body || wheels.size() != 4 || !HasAllWheels() || gears.empty()) {
        LogError(object.Path(), ": SampleCar needs a RigidBody, four wheels and gears");
        SetEnabled(false);
        return;
    }
    // Kept as the base value, so that ApplyBrakes can scale it anew in each step without the
    // reductions adding up.
    rearStiffness = wheels[2]->sidewaysFriction.stiffness;
}

// Only the part of the velocity along the car's nose counts, so a car that slides exactly sideways
// has speed 0.
float SampleCar::Speed() const { return body ? Dot(body->Velocity(), body->Rotation() * Vector3::Forward()) * 3.6f : 0; }

bool SampleCar::IsSliding() const {
    constexpr float minSlip = 0.2f; // radians
    const auto isWheelSliding = [](const Ref<WheelCollider>& wheel) {
        return wheel && wheel->IsGrounded() && std::abs(wheel->GroundContact()->sidewaysSlip) > minSlip;
    };
    return std::any_of(wheels.begin(), wheels.end(), isWheelSliding);
}

void SampleCar::FixedStep() {
    if (!body || !HasAllWheels()) return;
    const float deltaTime = Time::Delta();
    Steer(deltaTime);
    ShiftGears(deltaTime);
    UpdateEngine(deltaTime);
    ApplyBrakes(); // after the engine, because the hand brake cuts the power of the rear wheels

    const float speed = body->Velocity().Length();
    // The product grows with the square of the speed: at 50 m/s it is 1.12 * 2500 = 2800 N against
    // the movement.
    body->AddForce(body->Velocity() * (-airResistance * speed));
    const bool isOnGround = wheels[2]->IsGrounded() || wheels[3]->IsGrounded();
    if (isOnGround) body->AddRelativeForce({0, -downforce * speed * speed, 0});
}

void SampleCar::Steer(float deltaTime) {
    const float targetSteering = Clamp(steering, -1.0f, 1.0f);
    // True while the input is nearer to the middle than the wheels are, or on the other side. By
    // default, full lock takes 0.25 seconds to reach and 0.125 seconds to undo.
    const bool isReturning = std::abs(targetSteering) < std::abs(smoothedSteering) || targetSteering * smoothedSteering < 0;
    const float changePerSecond = steeringSpeed * (isReturning ? 2 : 1);
    smoothedSteering = MoveTowards(smoothedSteering, targetSteering, changePerSecond * deltaTime);

    const Vector3 localVelocity = body->Rotation().Inverse() * body->Velocity();
    const float wheelbase = Distance(wheels[0]->transform.Position(), wheels[2]->transform.Position());
    // A bend at 1 g has the radius v² / 9.81, and its steering angle is atan(wheelbase / radius).
    // With a wheelbase of 2.6 m at 30 m/s this is about 1.6 degrees, so maxAngle is about 8.6. At
    // rest atan2 returns 90 degrees, and lockAtRest applies.
    const float angleAtOneG = std::atan2(wheelbase * 9.81f, localVelocity.LengthSquared()) * radiansToDegrees;
    const float maxAngle = std::min(lockAtRest, angleAtOneG + lockBeyondBend);
    float angle = smoothedSteering * maxAngle;

    constexpr float minCounterSteerSpeed = 5; // m/s
    // Moving backwards would give slide angles above 90 degrees, so this needs forward speed. With
    // x = 5 and z = 20, the slide angle is 14 degrees and adds about 11 degrees towards the
    // direction of movement.
    if (localVelocity.z > minCounterSteerSpeed) {
        const float slideAngle = std::atan2(localVelocity.x, localVelocity.z);
        angle += counterSteer * slideAngle * radiansToDegrees;
    }
    angle = Clamp(angle, -lockAtRest, lockAtRest);
    wheels[0]->steerAngle = angle;
    wheels[1]->steerAngle = angle;
}

float SampleCar::GearRatio() const {
    const float ratio = gear == 0 ? -reverseGear : gears[size_t(gear) - 1];
    return ratio * finalDrive;
}

void SampleCar::ShiftGears(float deltaTime) {
    shiftSecondsLeft = std::max(shiftSecondsLeft - deltaTime, 0.0f);
    const float speed = Speed();
    if (gear == 0) {
        // The direction changes only if the opposite pedal is released, so pressing both pedals
        // never switches between forward and reverse.
        const bool wantsForward = brake <= 0 && (throttle > 0 || speed > 1);
        if (wantsForward) gear = 1;
        return;
    }
    const bool wantsReverse = brake > 0 && throttle <= 0 && speed < 2;
    if (wantsReverse) {
        gear = 0;
        return;
    }
    if (shiftSecondsLeft > 0) return;

    // Calculated from the speed of the car, because spinning wheels must not cause a shift.
    const float rpmWithoutSlip = speed / 3.6f / wheels[2]->radius * 60 / (2 * pi) * GearRatio();
    const int previousGear = gear;
    // With wheels of 0.33 m at 100 km/h, second gear gives about 6990 rpm and shifts up. Third
    // gear then gives about 5060, well above shiftDownRpm, so the gearbox doesn't shift straight
    // back.
    if (rpmWithoutSlip > shiftUpRpm && gear < int(gears.size())) ++gear;
    else if (rpmWithoutSlip < shiftDownRpm && gear > 1) --gear;
    if (gear != previousGear) shiftSecondsLeft = shiftTime;
}

void SampleCar::UpdateEngine(float deltaTime) {
    const float ratio = GearRatio();
    const float wheelRpm = (wheels[2]->Rpm() + wheels[3]->Rpm()) / 2;
    const float pedal = Clamp01(gear == 0 ? brake : throttle);
    const float rpmFromWheels = std::abs(wheelRpm * ratio);
    const float rpmWithSlippingClutch = idleRpm + pedal * 1800; // lets the engine rev up while the car is almost standing
    const float targetRpm = Clamp(std::max(rpmFromWheels, rpmWithSlippingClutch), idleRpm, maxRpm);
    // A step of 0.02 seconds closes 30% of the gap. The clamp prevents overshooting in long steps.
    rpm = Lerp(rpm, targetRpm, Clamp01(deltaTime * 15));

    const bool isReversingTooFast = gear == 0 && Speed() < -maxReverseSpeed;
    // Compares the speed from the wheels, because rpm is limited to maxRpm and lags behind.
    const bool hasPower = shiftSecondsLeft <= 0 && rpmFromWheels < maxRpm && !isReversingTooFast;
    // The ratio is negative in reverse, which makes the torque turn the wheels backwards.
    const float totalTorque = hasPower ? pedal * torque.At(rpm) * ratio : 0;
    for (size_t i = 0; i < 4; ++i) {
        const auto& contact = wheels[i]->GroundContact();
        const float excessSlip = contact ? std::abs(contact->forwardSlip) - traction : 0;
        // With traction 0.1, a slip of 0.2 halves the power, and from 0.28 on a tenth remains. A
        // wheel in the air isn't reduced.
        const float tractionControl = Clamp(1 - excessSlip * 5, 0.1f, 1.0f);
        const float axleShare = i < 2 ? frontDrive : 1 - frontDrive;
        wheels[i]->motorTorque = totalTorque * axleShare / 2 * tractionControl;
    }
}

void SampleCar::ApplyBrakes() {
    const float pedal = Clamp01(gear == 0 ? throttle : brake);
    // Both raw inputs are tested, because `pedal` is also 0 while the other pedal accelerates the
    // car.
    const bool isCoasting = pedal <= 0 && throttle <= 0 && brake <= 0;
    float coastingTorque = 0; // N·m; slows the car down when no pedal is pressed, and keeps it from rolling away
    if (isCoasting) coastingTorque = std::abs(Speed()) < 3 ? 400.0f : 60.0f;

    for (size_t i = 0; i < 2; ++i) wheels[i]->brakeTorque = pedal * frontBrake + coastingTorque;
    for (size_t i = 2; i < 4; ++i) {
        wheels[i]->brakeTorque = pedal * rearBrake + coastingTorque + (handBrake ? handBrakeTorque : 0);
        // Written in every step, so the normal grip returns as soon as the hand brake is released.
        wheels[i]->sidewaysFriction.stiffness = rearStiffness * (handBrake ? handBrakeGrip : 1);
        if (handBrake) wheels[i]->motorTorque = 0;
    }
}

void SampleCar::LateFrame() {
    for (size_t i = 0; i < wheels.size(); ++i) {
        if (!wheels[i]) continue;
        Vector3 position;
        Quaternion rotation;
        wheels[i]->WorldPose(position, rotation);
        // Built from the steering angle alone, because the rotation from WorldPose also contains
        // the rolling.
        const Quaternion hubRotation = wheels[i]->transform.Rotation() * Quaternion::FromEuler(0, wheels[i]->steerAngle, 0);
        if (i < wheelHubs.size() && wheelHubs[i]) wheelHubs[i]->transform.SetPose(position, hubRotation);
        if (i < wheelModels.size() && wheelModels[i]) wheelModels[i]->transform.SetPose(position, rotation);
    }
}

static const RegisterComponent<SampleCar> sampleCar("SampleCar");

} // namespace zento::testdrive
