#include "engine/audio/AudioSource.h"
#include "engine/time/Time.h"
#include "game/combat/PowerupManager.h"
#include "game/core/GameManager.h"
#include "game/drivers/AI_InputController.h"
#include "game/race/MissionsTrackingScript.h"
#include "game/race/StoryObjectiveTracking.h"
#include "game/vehicle/CameraControls.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarMaker.h"
#include "game/vehicle/CarNitrous.h"
#include "game/vehicle/InputController.h"
#include "game/world/GamePlayVFX.h"

#include <cmath>

// From the driver's input, taken once a frame, to what the wheels do in each physics step. Speeds are km/h.
namespace zento {

constexpr float slidingFrom = 0.2f; // radians of sideways slip

bool CarControl::IsSliding() const { return std::abs(hit.sidewaysSlip) > slidingFrom; }

// Who is thrown about by a wall does not drift, nor for a moment after it.
bool CarControl::IsAtWall() const {
    constexpr double moment = 0.5; // s
    return Time::Now() - wallTouched < moment;
}

float CarControl::ShareOfTopSpeed() const { return carSetting.LimitForwardSpeed > 0 ? speed / carSetting.LimitForwardSpeed : 0; }

// ---- each frame ----

void CarControl::InputManager() {
    if (raceCompleted) return;
    accel = 0;
    carLocalVelocity = transform.ToLocalDirection(myRigidbody->Velocity());
    if (!GameManager::instance->carExploded && !isRecovering) {
        if (inputAIControlled) {
            AI_Inputs();
        } else {
            KeyInputs();
            AI_InputController* driver = AI_InputController::instance;
            if (driver && GameManager::instance->shouldReadPlaystyleData) driver->ReadUserGameplay();
        }
    }
    HornAndLaunchSmoke();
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

    constexpr float holdTime = 0.5f, holdsFrom = 30;
    bool& inEffect = carWheels.setting.handBrake;
    if (IsSliding()) {
        inEffect = true;
        handBrakeTimer = holdTime;
    } else if (!handbrake && inEffect && handBrakeTimer < holdTime && speed > holdsFrom) {
        handBrakeTimer += Time::Delta();
    } else {
        inEffect = handbrake;
        handBrakeTimer = 0;
    }
    if (carMaker) carMaker->SetHandBrakeTailLightActive(inEffect);
}

void CarControl::AI_Inputs() {
    const AI_InputController* driver = AI_InputController::instance;
    if (!driver) return;
    accel = driver->accelAI;
    steer = driver->steerAI;
    carWheels.setting.handBrake = driver->handbrakeAI;
}

void CarControl::HornAndLaunchSmoke() {
    const InputController* input = InputController::instance;
    const bool isDriven = !isRecovering && !GameManager::instance->carExploded, honks = isDriven && input && input->horn;
    if (AudioSource* horn = carSounds.hornAudio; horn && horn->IsPlaying() != honks) honks ? horn->Play() : horn->Stop();
    if (carMaker) carMaker->setHeadLightActive(!honks);

    constexpr float launchedAt = 30;
    if (gVfx) gVfx->BrakeSmoke(FloorType::Road, isDriven && speed < launchedAt && accel > 0);
}

void CarControl::SetTempFcStiffness() {
    tempBrakePower = carSetting.brakePower;
    if (accel != 0 || carWheels.setting.handBrake) {
        tempFcStiffness = carWheels.frictionCurveValues.fcStiffness;
        return;
    }
    const float pitch = transform.LocalEuler().x;
    if (speed < 1 && pitch > 10 && pitch < 350) tempFcStiffness = 0; // rolls down the slope
    else if (speed < 20) tempFcStiffness = 1;
}

void CarControl::VerticalInputManager() {
    constexpr float standing = 0.3f;
    if (accel == 0) {
        currentDirection = 0;
        brake = false;
        brakeTime = 0;
    } else {
        const bool goesForward = accel > 0;
        const bool rollsAgainst = goesForward ? carLocalVelocity.z < 0 : carLocalVelocity.z > 0;
        brake = rollsAgainst && speed > standing;
        currentDirection = brake ? 0 : goesForward ? 1 : 2;
        brakeTime = goesForward ? 0 : brakeTime + Time::Delta();
        if (currentDirection == 2 && carMaker) carMaker->SetTailLightActive(true);
    }
    AssignVignetteMainScale();
}

void CarControl::DragController() {
    constexpr float dragBeyondLimit = 0.1f, release = 10, fullBrakeTime = 1.5f;
    RigidBody& body = *myRigidbody;
    if (brake) {
        if (std::abs(carLocalVelocity.z) > 0.5f && speed > 0.5f && !carWheels.setting.isAirborne) {
            body.drag = accel < 0 ? brakeTime / fullBrakeTime : 1;
            if (accel > 0) body.SetVelocity({}); // forward stops a car that rolls back at once
        }
    } else if (body.drag > 0) {
        body.drag = MoveTowards(body.drag, 0, release * Time::Delta());
    } else if (speed > carSetting.LimitForwardSpeed && carLocalVelocity.z > 1) {
        body.drag = dragBeyondLimit;
    }
    constexpr float slow = 60; // a wall that has stopped the car does not hold it
    const bool turnsFreely = (carWheels.setting.handBrake && steer != 0) || (IsAtWall() && speed < slow);
    body.angularDrag = turnsFreely ? carSetting.driftAngularDrag : 10 - 5 * ShareOfTopSpeed();
}

// ---- each physics step, for the car ----

void CarControl::SetAndLimitSpeed() {
    speed = myRigidbody->Velocity().Length() * 3.6f;
    if (const auto& story = StoryObjectiveTracking::instance) story->CheckStayOnSpeedTimer(speed * SPEEDCONSTANTMULTIPLIER);
}

void CarControl::SetTempMaxSteerAngle() { tempMaxSteer = carSetting.maxSteerAngle - 2 + 2 * Clamp01(speed / 60); }

// The weight goes into the bend.
void CarControl::ChangeCenterOfMass() {
    carSetting.shiftCentre.x = Clamp(steer * speed / 100, -0.3f, 0.3f);
    PlaceCentreOfMass();
}

void CarControl::PlaceCentreOfMass() {
    myRigidbody->SetCentreOfMass(carSetting.shiftCentre);
    if (centerOfMass) centerOfMass->transform.SetLocalPosition(carSetting.shiftCentre);
}

void CarControl::SetRelativeTorque() {
    constexpr float rolling = 10; // rpm
    const float torque = steer * carSetting.relativeTorqueForTurns;
    if (currentDirection == 1 || carWheels.setting.isAirborne || currentRPM >= rolling) myRigidbody->AddRelativeTorque({0, torque, 0});
    else if (currentDirection == 2 || currentRPM <= -rolling) myRigidbody->AddRelativeTorque({0, -torque, 0});
}

void CarControl::AdditionalForces() {
    if (carLocalVelocity.z <= 1) return;
    const float limit = carSetting.LimitForwardSpeed;
    if (speed < limit && IsSliding() && !IsAtWall())
        myRigidbody->AddForce(myRigidbody->Velocity().Normalized() * (driftAdditionalForce * Clamp01(ShareOfTopSpeed())), ForceMode::Acceleration);
    const float push = carNitrous ? carNitrous->NitrousAdditionalForce() : 0;
    const float beyond = push == CarNitrous::singlePush ? 6 : 9; // km/h
    if (push > 0 && speed < limit + beyond) myRigidbody->AddForce(transform.Forward() * push, ForceMode::Acceleration);
}

// ---- for each wheel ----

void CarControl::WheelFunctionalities(WheelComponent& w, WheelCollider& col) {
    SlipSetter(col);
    WheelFrictionCurveValuesUpdater(w, col);
    WheelVisualRotator(w, col);
    OnOrOffGroundFunctionalities(col, w);
    ++currentRotationWheel;
    motorTorqueSetter(w, col);
    WheelRotator(w, col);
}

void CarControl::SlipSetter(WheelCollider& col) {
    const bool changesToReverse = accel < 0 && currentDirection == 2 && currentMotorTorque > 1;
    if (brake || changesToReverse) {
        wantedRPM = 0;
        const float pressed = accel < 0 ? Clamp01(brakeTime / 1.5f) : 1;
        col.brakeTorque += (tempBrakePower - col.brakeTorque) * Time::Delta() * pressed;
        return;
    }
    const bool coasts = !carWheels.setting.isAirborne && speed > 0.5f && accel == 0;
    col.brakeTorque = coasts ? carSetting.autoSlowDownPower : 0;
}

void CarControl::WheelFrictionCurveValuesUpdater(const WheelComponent& w, WheelCollider& col) {
    col.forwardFriction.stiffness = tempFcStiffness;
    const WheelFrictionCurveValues& f = carWheels.frictionCurveValues;
    const bool isRear = IsRear(w.wheelSide);
    col.sidewaysGripLoss = carWheels.setting.handBrake ? f.gripLossDrifting : f.gripLossNotDrifting;
    if (carWheels.setting.handBrake)
        col.sidewaysFriction = isRear ? FrictionCurve{f.rearExtremumDriftingSlip, f.rearExtremumDriftingValue, f.rearAsymptoteDriftingSlip,
                                                      f.rearAsymptoteDriftingValue, f.stiffnessDrifting}
                                      : FrictionCurve{f.frontExtremumDriftingSlip, f.frontExtremumDriftingValue, f.frontAsymptoteDriftingSlip,
                                                      f.frontAsymptoteDriftingValue, f.stiffnessDrifting};
    else
        col.sidewaysFriction = isRear ? FrictionCurve{f.rearExtremumNonDriftingSlip, f.rearExtremumNonDriftingValue, f.rearAsymptoteNonDriftingSlip,
                                                      f.rearAsymptoteNonDriftingValue, f.stiffnessNotDrifting}
                                      : FrictionCurve{f.frontExtremumNonDriftingSlip, f.frontExtremumNonDriftingValue, f.frontAsymptoteNonDriftingSlip,
                                                      f.frontAsymptoteNonDriftingValue, f.stiffnessNotDrifting};
}

void CarControl::OnOrOffGroundFunctionalities(const WheelCollider& col, const WheelComponent& w) {
    const bool isExploded = GameManager::instance->carExploded;
    hit = col.GroundContact().value_or(WheelContact{});
    if (col.IsGrounded()) {
        uint8_t ground = 0;
        GroundCollision_FloorCheck(ground, false);
        constexpr float explodedDownForce = 1000;
        carSetting.tempDownForce = isExploded    ? explodedDownForce
                                   : ground == 2 ? carSetting.rampDownForce
                                   : ground == 3 ? carSetting.puRampDownForce
                                                 : carSetting.downForce;
        DetectDrift();
    } else {
        if (isExploded) carSetting.tempDownForce = 0;
        ++wheelsInAir;
        carWheels.setting.isDrifting = false;
        ShowDriftEffects(false);
        myRigidbody->AddForce({0, -carSetting.tempDownForce, 0});
    }
    BrakeAudio(w, hit);
    w.PlaceModel();
}

void CarControl::DetectDrift() {
    constexpr float holdTime = 1; // s after the last sliding contact
    WheelSetting& setting = carWheels.setting;
    if (IsAtWall()) {
        setting.isDrifting = false;
        return ShowDriftEffects(false);
    }
    if (IsSliding() && setting.handBrake && speed > 1) {
        setting.isDrifting = true;
        driftEndedTime = 0;
    } else if (setting.isDrifting) {
        driftEndedTime += Time::Delta() / float(wheels.size()); // each wheel adds its part of the step
        if (driftEndedTime > holdTime) {
            setting.isDrifting = false;
            driftEndedTime = 0;
            return;
        }
    } else {
        return ShowDriftEffects(false);
    }
    if (!isRecovering) ShowDriftEffects(true);
}

void CarControl::motorTorqueSetter(const WheelComponent& w, WheelCollider& col) {
    if (!IsRear(w.wheelSide)) return;
    const size_t gear = size_t(currentDirection);
    const float limit = currentDirection == 1 ? carSetting.LimitForwardSpeed : currentDirection == 2 ? carSetting.LimitBackwardSpeed : 0;
    if (std::abs(col.Rpm()) > std::abs(wantedRPM)) {
        col.motorTorque = 0;
    } else if (!brake && accel != 0 && speed < limit && gear < carSetting.gears.size()) {
        col.motorTorque = col.motorTorque * 0.9f + carSetting.gears[gear] * 100;
        // A drift spins the wheels up; without a limit this would grow beyond all numbers.
        if (GameManager::instance->isDrifting) col.motorTorque = Clamp(col.motorTorque * 15, -carSetting.driftTorque, carSetting.driftTorque);
    } else {
        col.motorTorque = 0;
        col.brakeTorque = 0;
    }
    if (w.wheelSide == WheelSide::BackLeft) {
        currentMotorTorque = col.motorTorque;
        currentRPM = col.Rpm();
    }
}

// Turns less the faster the car is.
static float SteerAngle(float steer, float limit, float speed, float maxSteer) { return limit > 0 ? steer * limit / Clamp(speed / limit, 1.0f, maxSteer) : 0; }

void CarControl::WheelRotator(const WheelComponent& w, WheelCollider& col) {
    const bool isRear = IsRear(w.wheelSide);
    if (brake) {
        const float target = isRear ? 0 : steer * tempMaxSteer * 0.5f;
        col.steerAngle += (target - col.steerAngle) * 0.05f;
    } else {
        col.steerAngle = SteerAngle(steer, isRear ? w.maxSteer : tempMaxSteer, speed, w.maxSteer);
    }
    steerAngleAbs = col.steerAngle;
}

// ---- after the wheels ----

void CarControl::AirborneCheck() {
    WheelSetting& setting = carWheels.setting;
    if (std::exchange(wheelsInAir, 0) < 4) {
        const bool lands = std::exchange(setting.isAirborne, false);
        if (airborneTimeInternal > 0.5f && lands) LandingSound();
        if (gVfx) gVfx->AirborneVfx(speed, carSetting.LimitForwardSpeed, false);
        if (airborneTimer != 0) prevAirBorneTime = airborneTimer;
        if (gVfx && lands) gVfx->OnCarLand(transform.Position(), true); // on its wheels; the body may never touch
        GameManager::instance->airborneTime += std::exchange(airborneTimeInternal, 0.0f);
        return;
    }
    PlaceCentreOfMass();
    setting.isAirborne = true;
    if (!isRecovering) {
        if (airborneTimeInternal == 0) airborneTimer = 0; // nobody heard the last hop land
        airborneTimer += Time::Delta();
        airborneTimeInternal += Time::Delta();
        if (const auto& missions = MissionsTrackingScript::instance; missions && GameManager::_gameStatus == GameStatus::Race)
            missions->CheckAndTrackAirBorneMissionData(airborneTimeInternal, false);
    }
    // It levels itself, to land on its wheels.
    constexpr float rollCorrection = 0.2f, pitchCorrection = 0.5f; // radians a second
    const Vector3 euler = transform.Euler();
    if (euler.z > 1 && euler.z < 359)
        myRigidbody->SetAngularVelocity(myRigidbody->AngularVelocity() + transform.Forward() * (euler.z <= 180 ? -rollCorrection : rollCorrection));
    if (euler.x >= 5 && euler.x <= 175) myRigidbody->SetAngularVelocity(transform.Right() * -pitchCorrection);
    else if (euler.x >= 185 && euler.x <= 355) myRigidbody->SetAngularVelocity(transform.Right() * pitchCorrection);
}

void CarControl::PowerUps() {
    PowerupManager* powerups = PowerupManager::instance;
    if (!powerups) return;
    if (isRecovering) {
        if (CameraControls* camera = CameraControls::instance) camera->isBoosted = camera->isDragged = false;
        powerups->boostOrDragStarted = powerups->rampBoostStarted = false;
        if (!gVfx) return;
        gVfx->AirborneVfx(speed, carSetting.LimitForwardSpeed, false);
        gVfx->BoosterVfx(speed, carSetting.LimitForwardSpeed, false);
        return;
    }
    if ((powerups->rampBoostStarted || powerups->boostOrDragStarted) && speed < carSetting.LimitForwardSpeed + 30) powerups->BoostOrDragAndRampFunctionality();
}

} // namespace zento
