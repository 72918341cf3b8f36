/*
 * InputManager fetches throttle, steering and handbrake from the player or the AI, and
 * VerticalInputManager turns the throttle into `currentDirection` and `brake`, which the physics
 * steps then use. WheelFunctionalities runs once for each wheel and sets its friction, brake,
 * motor and steering. The wheels share `hit`, which holds the contact of the wheel checked last,
 * so a question such as IsWheelSliding depends on when it is asked. They also count up
 * `wheelsInAir`, which AirborneCheck evaluates and resets, so it must run after the last wheel.
 */
#include "engine/audio/AudioSource.h"
#include "engine/time/Time.h"
#include "game/combat/pickups/PowerupManager.h"
#include "game/core/GameManager.h"
#include "game/drivers/AI_InputController.h"
#include "game/race/MissionsTrackingScript.h"
#include "game/race/story/StoryObjectiveTracking.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarNitrous.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "game/vehicle/camera/CameraControls.h"
#include "game/vehicle/controls/InputController.h"
#include "game/vehicle/effects/GamePlayVFX.h"

#include <cmath>

// Turns the driver's input into forces on the car and its wheels. The input is read in each frame, the forces act in each physics step.
// Speeds are in km/h.
namespace zento {

// Both the brake torque in SlipSetter and the drag in DragController grow with brakeTime over this
// time.
constexpr float fullBrakeTime = 1.5f; // seconds until the reverse input brakes with full strength

// Judges the one wheel whose contact is in `hit`. Called from the input functions, that is the
// last wheel of the previous physics step.
bool CarControl::IsWheelSliding() const {
    constexpr float minSlip = 0.2f; // radians
    return std::abs(hit.sidewaysSlip) > minSlip;
}

bool CarControl::HasJustTouchedWall() const {
    constexpr double secondsAfterContact = 0.5;
    return Time::Now() - lastWallContactTime < secondsAfterContact;
}

// Can exceed 1, because nitrous and power-ups push the car beyond its limit: 231 km/h with a limit
// of 220 gives 1.05. A limit of 0 gives 0 instead of a division by zero.
float CarControl::FractionOfTopSpeed() const { return carSetting.LimitForwardSpeed > 0 ? speed / carSetting.LimitForwardSpeed : 0; }

// ---- in each frame: input ----

void CarControl::InputManager() {
    if (raceCompleted) return;
    // Without this, the throttle of the last frame would stay on while the car recovers or has
    // exploded, or when there is no controller to read. Steering and handbrake keep their last
    // values in these cases.
    accel = 0;
    // VerticalInputManager compares this velocity with the throttle to tell braking from
    // reversing, so it has to be up to date before that call.
    carLocalVelocity = transform.ToLocalDirection(myRigidbody->Velocity());
    if (!GameManager::instance->carExploded && !isRecovering) {
        if (inputAIControlled) {
            AI_Inputs();
        } else {
            KeyInputs();
            AI_InputController* recorder = AI_InputController::instance;
            if (recorder && GameManager::instance->shouldReadPlaystyleData) recorder->ReadUserGameplay();
        }
    }
    UpdateHornAndLaunchSmoke();
    brake = false;
    SetTempFcStiffness();
    VerticalInputManager();
    CarRecovery();
    UpdateGameManagerData();
}

void CarControl::KeyInputs() {
    const InputController* input = InputController::instance;
    if (!input) return;
    steer = input->currentSteerVector;
    accel = isRecovering ? 0 : input->currentAccelVector;
    handbrake = input->brake;
    UpdateHandBrake();
    // The light follows the handbrake's effect and not the button, so it is also on while the car
    // slides.
    if (carMaker) carMaker->SetHandBrakeTailLightActive(carWheels.setting.handBrake);
}

// The handbrake takes effect while the player holds it, or while the car slides. At high speed, it stays in effect for a moment after
// the player has released it.
void CarControl::UpdateHandBrake() {
    constexpr float holdTime = 0.5f; // seconds after the release
    constexpr float minHoldSpeed = 30;
    bool& isInEffect = carWheels.setting.handBrake;
    // After a release at 80 km/h, the timer runs from 0 to 0.5 s before the last branch ends the
    // effect. At 30 km/h or less, the effect ends at once.
    const bool isHeldAfterRelease = !handbrake && isInEffect && handBrakeTimer < holdTime && speed > minHoldSpeed;
    if (IsWheelSliding()) {
        isInEffect = true;
        // Marks the hold time as used up. When the slide is over and the handbrake isn't pulled,
        // the effect ends without a further delay.
        handBrakeTimer = holdTime;
    } else if (isHeldAfterRelease) {
        handBrakeTimer += Time::Delta();
    } else {
        isInEffect = handbrake;
        // Stays 0 while the handbrake is pulled, so the hold time starts with the release.
        handBrakeTimer = 0;
    }
}

void CarControl::AI_Inputs() {
    const AI_InputController* driver = AI_InputController::instance;
    if (!driver) return;
    accel = driver->accelAI;
    steer = driver->steerAI;
    // The AI sets the effect directly and bypasses the hold time of UpdateHandBrake.
    carWheels.setting.handBrake = driver->handbrakeAI;
}

void CarControl::UpdateHornAndLaunchSmoke() {
    const InputController* input = InputController::instance;
    const bool isDriving = !isRecovering && !GameManager::instance->carExploded;
    const bool isHonking = isDriving && input && input->horn;
    AudioSource* horn = carSounds.hornAudio;
    // Acts on a difference between the sound and the input, so that a sound that is already
    // playing isn't started again in each frame.
    if (horn && horn->IsPlaying() != isHonking) {
        if (isHonking) horn->Play();
        else horn->Stop();
    }
    if (carMaker) carMaker->setHeadLightActive(!isHonking);

    constexpr float maxLaunchSpeed = 30;
    const bool isLaunching = isDriving && speed < maxLaunchSpeed && accel > 0;
    if (gVfx) gVfx->BrakeSmoke(FloorType::Road, isLaunching);
}

void CarControl::SetTempFcStiffness() {
    tempBrakePower = carSetting.brakePower;
    if (accel != 0 || carWheels.setting.handBrake) {
        tempFcStiffness = carWheels.frictionCurveValues.fcStiffness;
        return;
    }
    // The angle runs from 0 to 360 degrees, so a level car is near 0 or 360. 15 and 345 count as a
    // slope, 5 and 355 don't.
    const float pitch = transform.LocalEuler().x;
    const bool isOnSlope = pitch > 10 && pitch < 350;
    if (speed < 1 && isOnSlope) tempFcStiffness = 0; // lets the car roll down
    else if (speed < 20) tempFcStiffness = 1;
}

void CarControl::VerticalInputManager() {
    if (accel == 0) {
        currentDirection = noDirection;
        brake = false;
        brakeTime = 0;
    } else {
        constexpr float minRollingSpeed = 0.3f;
        const bool wantsForward = accel > 0;
        // Throttle against the direction of travel means braking. With accel -1 at 36 km/h
        // forwards, `brake` is true and there is no drive direction. Once the car has slowed to
        // 0.3 km/h, the same input selects reverse. Without that minimum speed, the slightest roll
        // would hold the car in the braking state.
        const bool rollsOppositeWay = wantsForward ? carLocalVelocity.z < 0 : carLocalVelocity.z > 0;
        brake = rollsOppositeWay && speed > minRollingSpeed;
        if (brake) currentDirection = noDirection;
        else currentDirection = wantsForward ? forwardDirection : reverseDirection;
        // Counts on while the car already reverses; forward throttle or no throttle sets it back
        // to 0.
        brakeTime = wantsForward ? 0 : brakeTime + Time::Delta();
        if (currentDirection == reverseDirection && carMaker) carMaker->SetTailLightActive(true);
    }
    AssignVignetteMainScale();
}

void CarControl::DragController() {
    constexpr float dragAboveSpeedLimit = 0.1f;
    constexpr float dragReleaseRate = 10; // per second
    RigidBody& body = *myRigidbody;
    if (brake) {
        const bool isRolling = std::abs(carLocalVelocity.z) > 0.5f && speed > 0.5f && !carWheels.setting.isAirborne;
        if (isRolling) {
            // Reverse input held for 0.75 s gives a drag of 0.5, and 1.5 s gives 1. The value
            // isn't capped here, so it goes on rising while the car still rolls.
            body.drag = accel < 0 ? brakeTime / fullBrakeTime : 1;
            if (accel > 0) body.SetVelocity({}); // a car that rolls backwards stops at once when the driver accelerates
        }
    } else if (body.drag > 0) {
        // Takes the braking drag away quickly but not in one jump: a drag of 1 is gone after 0.1
        // s.
        body.drag = MoveTowards(body.drag, 0, dragReleaseRate * Time::Delta());
    } else if (speed > carSetting.LimitForwardSpeed && carLocalVelocity.z > 1) {
        body.drag = dragAboveSpeedLimit;
    }

    constexpr float maxSpeedAtWall = 60;
    const bool isHandbrakeTurn = carWheels.setting.handBrake && steer != 0;
    const bool wasStoppedByWall = HasJustTouchedWall() && speed < maxSpeedAtWall; // it must be able to turn away from the wall
    // Falls from 10 at a standstill to 5 at the speed limit, so a fast car is damped less; at half
    // the limit it is 7.5.
    const float usualAngularDrag = 10 - 5 * FractionOfTopSpeed();
    body.angularDrag = isHandbrakeTurn || wasStoppedByWall ? carSetting.driftAngularDrag : usualAngularDrag;
}

// ---- in each physics step: forces on the car ----

void CarControl::SetAndLimitSpeed() {
    // Converts m/s to km/h: 10 m/s is 36 km/h. The length includes vertical movement, so a falling
    // car has speed too.
    speed = myRigidbody->Velocity().Length() * 3.6f;
    // The story objective gets the speed that players see: 100 km/h is passed on as 167.
    if (const auto& story = StoryObjectiveTracking::instance) story->CheckStayOnSpeedTimer(speed * SPEEDCONSTANTMULTIPLIER);
}

// A standing car steers 2 degrees less than a car at 60 km/h.
void CarControl::SetTempMaxSteerAngle() { tempMaxSteer = carSetting.maxSteerAngle - 2 + 2 * Clamp01(speed / 60); }

// Moves the centre of mass to the inside of the bend.
void CarControl::ChangeCenterOfMass() {
    // Half steering at 20 km/h moves the centre by 0.1. Full steering reaches the limit of 0.3 at
    // 30 km/h, which keeps the shift small at high speed.
    carSetting.shiftCentre.x = Clamp(steer * speed / 100, -0.3f, 0.3f);
    ApplyCentreOfMass();
}

void CarControl::ApplyCentreOfMass() {
    myRigidbody->SetCentreOfMass(carSetting.shiftCentre);
    if (centerOfMass) centerOfMass->transform.SetLocalPosition(carSetting.shiftCentre);
}

// Turns the whole car with the steering. When the car rolls backwards, it turns the other way.
void CarControl::SetRelativeTorque() {
    constexpr float minRollingRpm = 10;
    const float torque = steer * carSetting.relativeTorqueForTurns;
    // The drive direction decides first. A car that coasts or brakes has none, so currentRPM, the
    // speed of the rear left wheel, decides instead. Between -10 and 10 rpm it gets no torque and
    // so doesn't turn on the spot. In the air, the steering acts as in forward travel.
    if (currentDirection == forwardDirection || carWheels.setting.isAirborne || currentRPM >= minRollingRpm) {
        myRigidbody->AddRelativeTorque({0, torque, 0});
    } else if (currentDirection == reverseDirection || currentRPM <= -minRollingRpm) {
        myRigidbody->AddRelativeTorque({0, -torque, 0});
    }
}

// Pushes a sliding car along, so that it loses less speed, and applies the push of the nitrous.
void CarControl::AdditionalForces() {
    if (carLocalVelocity.z <= 1) return;
    const float speedLimit = carSetting.LimitForwardSpeed;
    if (speed < speedLimit && IsWheelSliding() && !HasJustTouchedWall()) {
        const float driftPush = driftAdditionalForce * Clamp01(FractionOfTopSpeed());
        // The push follows the movement and not the nose of the car, so it keeps the slide going
        // in its direction. It grows with speed: at 110 km/h with a limit of 220, it is half of
        // driftAdditionalForce.
        myRigidbody->AddForce(myRigidbody->Velocity().Normalized() * driftPush, ForceMode::Acceleration);
    }
    const float nitrousPush = carNitrous ? carNitrous->NitrousAdditionalForce() : 0;
    // With a limit of 220, a single push works below 226 km/h and any other push below 229.
    const float speedAboveLimit = nitrousPush == CarNitrous::singlePush ? 6 : 9; // nitrous can exceed the speed limit by this much
    if (nitrousPush > 0 && speed < speedLimit + speedAboveLimit) myRigidbody->AddForce(transform.Forward() * nitrousPush, ForceMode::Acceleration);
}

// ---- in each physics step: forces on each wheel ----

void CarControl::WheelFunctionalities(WheelComponent& wheel, WheelCollider& collider) {
    // The order matters. SlipSetter sets the brake torque and, while braking, wantedRPM = 0;
    // motorTorqueSetter reads wantedRPM and may clear the brake torque of a rear wheel again.
    // OnOrOffGroundFunctionalities replaces `hit`, so the steps before it still see the contact of
    // the wheel checked previously.
    SlipSetter(collider);
    WheelFrictionCurveValuesUpdater(wheel, collider);
    WheelVisualRotator(wheel, collider);
    OnOrOffGroundFunctionalities(collider, wheel);
    motorTorqueSetter(wheel, collider);
    WheelRotator(wheel, collider);
}

void CarControl::SlipSetter(WheelCollider& collider) {
    // When the driver selects reverse while the motor still pushes forwards, the wheels brake
    // until that torque has gone.
    const bool isChangingToReverse = accel < 0 && currentDirection == reverseDirection && currentMotorTorque > 1;
    if (brake || isChangingToReverse) {
        // Makes motorTorqueSetter treat a turning wheel as too fast, which cuts the motor while
        // the brake works.
        wantedRPM = 0;
        const float brakeStrength = accel < 0 ? Clamp01(brakeTime / fullBrakeTime) : 1;
        // Closes part of the gap to the full brake power in each step. From 0 towards 8000 with a
        // delta of 0.02 s, full strength gives 160 in the first step and 316.8 after the second;
        // reverse input held for 0.75 s gives half as much in the first.
        collider.brakeTorque += (tempBrakePower - collider.brakeTorque) * Time::Delta() * brakeStrength;
        return;
    }
    const bool isCoasting = !carWheels.setting.isAirborne && speed > 0.5f && accel == 0;
    // Throttle, standstill or flight releases the brake at once, without the gradual change used
    // above.
    collider.brakeTorque = isCoasting ? carSetting.autoSlowDownPower : 0;
}

static FrictionCurve SidewaysFrictionWithHandbrake(const WheelFrictionCurveValues& friction, bool isRear) {
    if (isRear)
        return {friction.rearExtremumDriftingSlip, friction.rearExtremumDriftingValue, friction.rearAsymptoteDriftingSlip, friction.rearAsymptoteDriftingValue,
                friction.stiffnessDrifting};
    return {friction.frontExtremumDriftingSlip, friction.frontExtremumDriftingValue, friction.frontAsymptoteDriftingSlip, friction.frontAsymptoteDriftingValue,
            friction.stiffnessDrifting};
}

static FrictionCurve SidewaysFrictionWithoutHandbrake(const WheelFrictionCurveValues& friction, bool isRear) {
    if (isRear)
        return {friction.rearExtremumNonDriftingSlip, friction.rearExtremumNonDriftingValue, friction.rearAsymptoteNonDriftingSlip,
                friction.rearAsymptoteNonDriftingValue, friction.stiffnessNotDrifting};
    return {friction.frontExtremumNonDriftingSlip, friction.frontExtremumNonDriftingValue, friction.frontAsymptoteNonDriftingSlip,
            friction.frontAsymptoteNonDriftingValue, friction.stiffnessNotDrifting};
}

void CarControl::WheelFrictionCurveValuesUpdater(const WheelComponent& wheel, WheelCollider& collider) {
    // Only the stiffness of the forward curve changes here, while the sideways curve is replaced
    // as a whole. Both happen in each step, so a change of the handbrake takes effect in the next
    // one.
    collider.forwardFriction.stiffness = tempFcStiffness;
    const WheelFrictionCurveValues& friction = carWheels.frictionCurveValues;
    const bool isRear = IsRear(wheel.wheelSide);
    if (carWheels.setting.handBrake) {
        collider.sidewaysGripLoss = friction.gripLossDrifting;
        collider.sidewaysFriction = SidewaysFrictionWithHandbrake(friction, isRear);
    } else {
        collider.sidewaysGripLoss = friction.gripLossNotDrifting;
        collider.sidewaysFriction = SidewaysFrictionWithoutHandbrake(friction, isRear);
    }
}

void CarControl::OnOrOffGroundFunctionalities(const WheelCollider& collider, const WheelComponent& wheel) {
    // A wheel without contact stores an empty one, so that the previous wheel's ground isn't taken
    // for its own.
    hit = collider.GroundContact().value_or(WheelContact{});
    if (collider.IsGrounded()) {
        uint8_t groundKind = UnknownGround;
        GroundCollision_FloorCheck(groundKind, false);
        // Is set on the ground for use in the air. The wheels share the value, so the last wheel
        // to touch the ground decides for those that have left it.
        carSetting.tempDownForce = DownForceAfterLeaving(groundKind);
        UpdateDrift();
    } else {
        if (GameManager::instance->carExploded) carSetting.tempDownForce = 0;
        ++wheelsInAir;
        carWheels.setting.isDrifting = false;
        SetDriftEffectsActive(false);
        // Acts once for each wheel in the air: with the default of 20000, four wheels pull with
        // 80000 N together.
        myRigidbody->AddForce({0, -carSetting.tempDownForce, 0});
    }
    BrakeAudio(wheel, hit);
    wheel.PlaceModel();
}

float CarControl::DownForceAfterLeaving(uint8_t groundKind) const {
    constexpr float explodedDownForce = 1000; // N
    if (GameManager::instance->carExploded) return explodedDownForce;
    // A smaller force lets the car fly further after a ramp: 8000 instead of 20000 by default, and
    // 2000 after the ramp of a power-up.
    if (groundKind == RampGround) return carSetting.rampDownForce;
    if (groundKind == PowerUpRampGround) return carSetting.puRampDownForce;
    return carSetting.downForce;
}

void CarControl::UpdateDrift() {
    constexpr float holdTime = 1; // seconds that a drift lasts after a wheel has stopped sliding
    WheelSetting& setting = carWheels.setting;
    if (HasJustTouchedWall()) { // sliding along a wall is no drift
        setting.isDrifting = false;
        SetDriftEffectsActive(false);
        return;
    }
    // Starting a drift takes both a slide and the handbrake. While they last, the hold timer stays
    // at 0.
    if (IsWheelSliding() && setting.handBrake && speed > 1) {
        setting.isDrifting = true;
        driftEndedTime = 0;
    } else if (setting.isDrifting) {
        // With four wheels on the ground, each call adds a quarter of the step, so the timer
        // advances by one step in total.
        driftEndedTime += Time::Delta() / float(wheels.size()); // this function runs once for each wheel
        if (driftEndedTime > holdTime) {
            setting.isDrifting = false;
            driftEndedTime = 0;
            // The effects are switched off by the next call for a wheel on the ground, which
            // reaches the last branch.
            return;
        }
    } else {
        SetDriftEffectsActive(false);
        return;
    }
    if (!isRecovering) SetDriftEffectsActive(true);
}

void CarControl::motorTorqueSetter(const WheelComponent& wheel, WheelCollider& collider) {
    if (!IsRear(wheel.wheelSide)) return;
    // Stays 0 without a drive direction. No speed is below 0, so isAccelerating is then false.
    float speedLimit = 0;
    if (currentDirection == forwardDirection) speedLimit = carSetting.LimitForwardSpeed;
    else if (currentDirection == reverseDirection) speedLimit = carSetting.LimitBackwardSpeed;
    const size_t gear = size_t(currentDirection);

    const bool isWheelTooFast = std::abs(collider.Rpm()) > std::abs(wantedRPM);
    // The size check keeps a short list of gears from being read past its end; such a direction
    // gets no torque.
    const bool isAccelerating = !brake && accel != 0 && speed < speedLimit && gear < carSetting.gears.size();
    if (isWheelTooFast) {
        collider.motorTorque = 0;
    } else if (isAccelerating) {
        // With a gear of -3, the torque goes from 0 to -300, -570, -813 and on towards -3000. The
        // old torque fades by a tenth in each step, so a change of direction is gradual too.
        collider.motorTorque = collider.motorTorque * 0.9f + carSetting.gears[gear] * 100; // approaches 1,000 times the value of the gear
        // In a drift, the torque is multiplied in each step to make the wheels spin. It needs a limit, or it would grow without end.
        if (GameManager::instance->isDrifting) collider.motorTorque = Clamp(collider.motorTorque * 15, -carSetting.driftTorque, carSetting.driftTorque);
    } else {
        collider.motorTorque = 0;
        collider.brakeTorque = 0;
    }
    // One wheel stands for the whole drive. SlipSetter reads this torque, and SetRelativeTorque
    // reads this speed.
    if (wheel.wheelSide == WheelSide::BackLeft) {
        currentMotorTorque = collider.motorTorque;
        currentRPM = collider.Rpm();
    }
}

void CarControl::WheelRotator(const WheelComponent& wheel, WheelCollider& collider) {
    const bool isRear = IsRear(wheel.wheelSide);
    // Front wheels use the limit that depends on speed. Rear wheels have a maxSteer of 0, so
    // canSteer is false for them, which also avoids dividing by 0 below.
    const float maxAngle = isRear ? wheel.maxSteer : tempMaxSteer;
    const bool canSteer = maxAngle > 0;
    if (brake) {
        const float targetAngle = isRear ? 0 : steer * tempMaxSteer * 0.5f;
        // Covers 5% of the remaining angle in each step, so the front wheels move smoothly to half
        // of their usual limit instead of snapping there.
        collider.steerAngle += (targetAngle - collider.steerAngle) * 0.05f;
    } else if (canSteer) {
        // With both limits at 25 degrees, full steering gives 25 degrees up to 25 km/h. At 100
        // km/h the divisor is 4, which leaves 6.25 degrees.
        collider.steerAngle = steer * maxAngle / Clamp(speed / maxAngle, 1.0f, wheel.maxSteer); // the faster the car, the smaller the angle
    } else {
        collider.steerAngle = 0;
    }
    steerAngleAbs = collider.steerAngle;
}

// ---- after the wheels ----

void CarControl::AirborneCheck() {
    const bool isInAir = wheelsInAir >= 4;
    // The next step counts from 0 again; otherwise wheels from several steps would add up to a
    // jump.
    wheelsInAir = 0;
    if (isInAir) ContinueJump();
    else EndJump();
}

void CarControl::ContinueJump() {
    ApplyCentreOfMass();
    carWheels.setting.isAirborne = true;
    // Time in the air during a recovery counts neither for the jump nor for missions.
    if (!isRecovering) {
        if (airborneTimeInternal == 0) airborneTimer = 0; // it still has its old value if the last jump was too short for a landing sound
        airborneTimer += Time::Delta();
        airborneTimeInternal += Time::Delta();
        if (const auto& missions = MissionsTrackingScript::instance; missions && GameManager::_gameStatus == GameStatus::Race)
            missions->CheckAndTrackAirBorneMissionData(airborneTimeInternal, false);
    }
    LevelInAir();
}

// Turns a flying car upright, so that it lands on its wheels.
void CarControl::LevelInAir() {
    constexpr float rollCorrection = 0.2f, pitchCorrection = 0.5f; // radians per second
    const Vector3 euler = transform.Euler();
    // Angles run from 0 to 360 degrees, so 330 is a roll of -30. A roll of 30 is corrected
    // downwards and one of 330 upwards, both towards level. Within 1 degree of level, nothing
    // happens.
    if (euler.z > 1 && euler.z < 359) {
        const float correction = euler.z <= 180 ? -rollCorrection : rollCorrection;
        myRigidbody->SetAngularVelocity(myRigidbody->AngularVelocity() + transform.Forward() * correction);
    }
    // Replaces the whole angular velocity, including the roll correction above, whereas the roll
    // correction adds to it. Pitch within 5 degrees of level is left alone.
    if (euler.x >= 5 && euler.x <= 175) myRigidbody->SetAngularVelocity(transform.Right() * -pitchCorrection);
    else if (euler.x >= 185 && euler.x <= 355) myRigidbody->SetAngularVelocity(transform.Right() * pitchCorrection);
}

// Also runs while the car drives on the ground. Then there is nothing to end.
void CarControl::EndJump() {
    // Must be read before the flag is cleared, since the landing sound and the landing effect
    // depend on it.
    const bool hasLanded = carWheels.setting.isAirborne;
    carWheels.setting.isAirborne = false;
    if (airborneTimeInternal > 0.5f && hasLanded) LandingSound();
    if (gVfx) gVfx->AirborneVfx(speed, carSetting.LimitForwardSpeed, false);
    if (airborneTimer != 0) prevAirBorneTime = airborneTimer;
    if (gVfx && hasLanded) gVfx->OnCarLand(transform.Position(), true);
    // Has to come before the reset below. On the ground it adds 0, so each jump is counted once.
    GameManager::instance->airborneTime += airborneTimeInternal;
    airborneTimeInternal = 0;
}

void CarControl::PowerUps() {
    PowerupManager* powerups = PowerupManager::instance;
    if (!powerups) return;
    if (isRecovering) {
        if (CameraControls* camera = CameraControls::instance) camera->isBoosted = camera->isDragged = false;
        // Without this, a boost or ramp push that was active before the recovery would carry on
        // after it.
        powerups->boostOrDragStarted = powerups->rampBoostStarted = false;
        if (!gVfx) return;
        gVfx->AirborneVfx(speed, carSetting.LimitForwardSpeed, false);
        gVfx->BoosterVfx(speed, carSetting.LimitForwardSpeed, false);
        return;
    }
    constexpr float maxSpeedAboveLimit = 30;
    const bool isPushed = powerups->rampBoostStarted || powerups->boostOrDragStarted;
    // With a limit of 220, the push pauses at 250 km/h. The flags stay set here, so it resumes
    // when the car is slower again.
    if (isPushed && speed < carSetting.LimitForwardSpeed + maxSpeedAboveLimit) powerups->BoostOrDragAndRampFunctionality();
}

} // namespace zento
