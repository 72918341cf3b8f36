/*
 * Turns a target point, a speed limit and obstacle sensor results into wheel torques and a turning
 * torque on the rigid body. TrafficUpdate decides: it writes turnAI, brakeAI and, for bots,
 * tempMaxSpeed. UpdateVehiclePhysics acts on these fields, and in return writes aimedPoint,
 * desiredTurning, turnAngle and carVelocity, which later decisions read. The two run at different
 * rates, so each works with the latest values that the other has left behind.
 */
#include "engine/physics/Physics.h"
#include "engine/ui/WorldText.h"
#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/PoliceCar.h"
#include "game/drivers/VehicleSensor.h"
#include "game/drivers/WaypointProgressTracker.h"
#include "game/race/PlayerPosition.h"
#include "game/race/hud/GameHud_Training.h"

// How bots, traffic and police steer, accelerate and brake.
namespace zento {

static Vector3 HorizontalDirection(Vector3 direction) { return Vector3{direction.x, 0, direction.z}.Normalized(); }

// ---- in each physics step ----

void AiCarContrtoller::UpdateSteeringGain() {
    constexpr double interval = 1; // s
    if (Time::Now() - lastCheckTime <= interval) return;
    // At high speed with the target almost straight ahead, the gain drops to its minimum, because
    // small corrections would otherwise turn the vehicle too strongly.
    const bool isDrivingStraight = currentSpeed > 60 && desiredTurning < 10;
    turn = isDrivingStraight ? minTurnAmount : Clamp(currentSpeed * turnRatio, minTurnAmount, maxTurnAmount);
    lastCheckTime = Time::Now();
}

void AiCarContrtoller::UpdateVehiclePhysics() {
    RigidBody& body = *vehicleRigidBody;
    // In the vehicle's own frame, x is the sideways slide and z the forward speed. ApplyFriction
    // and MustStopRollingBack rely on these axes.
    carVelocity = body.Rotation().Inverse() * body.Velocity();
    fricValue = friction * frictionCurve.At(carVelocity.Length() / 100);
    UpdateDesiredTurning();
    // The faster the vehicle, the larger the angle that counts as a full turn. At speed 100 it is
    // 40 degrees (if minTurnAngle is lower), so a target 20 degrees off samples turnCurve at 0.5.
    turnAngle = currentSpeed < 20 ? minTurnAngle : Clamp(currentSpeed - 60, minTurnAngle, 90.0f);
    turnValue = turn * SteeringDemand() * Time::Delta() * 1000 * turnCurve.At(desiredTurning / turnAngle);

    const Vector3 up = body.Rotation() * Vector3::Up();
    UpdateGroundContact(up);
    if (!isGrounded) {
        // Nothing pulls the vehicles down for some seconds after an explosion.
        if (GameManager::instance->isAttackedRemoveDownForce) body.angularDrag = 0;
        else body.AddForce({0, -downForce, 0});
        return;
    }
    if (canUpdateTransform) {
        constexpr float secondsAfterFinish = 2;
        // TrafficUpdate keeps rewriting brakeAI, so the finish braking has to be set again in each
        // step, right before the torques are computed.
        if (IsBot() && gameEndTimer > secondsAfterFinish) BrakeAfterFinish();
        ApplyAccelerationAndBrake();
        body.AddTorque(up * turnValue);
        ApplyFriction();
        body.angularDrag = dragAmount * driftCurve.At(std::abs(carVelocity.x) / 70);
    }
    if (vehicleModel != VehicleType::Car) UpdateBrakeLights();
    body.SetCentreOfMass({});
}

void AiCarContrtoller::UpdateDesiredTurning() {
    if (!targetTransform) return;
    const Vector3 position = vehicleRigidBody->Position();
    aimedPoint = targetTransform->transform.Position();
    aimedPoint.y = position.y;
    const Vector3 heading = vehicleRigidBody->Rotation() * Vector3::Forward();
    // This angle has no sign: it tells how far to turn, and SteeringTowardsTarget finds the side.
    desiredTurning = Angle(HorizontalDirection(heading), HorizontalDirection(aimedPoint - position));
}

void AiCarContrtoller::UpdateGroundContact(Vector3 up) {
    isGrounded = false;
    isInWater = false;
    // Both flags are already cleared, so a vehicle without groundCheck, or with nothing within
    // maxRayLength below it, counts as airborne.
    if (!groundCheck) return;
    const auto ground = Physics::RayCast(groundCheck->transform.Position(), -up, maxRayLength);
    if (!ground) return;
    isGrounded = true;
    isInWater = ground->collider->object.tag == "Water";
}

void AiCarContrtoller::BrakeAfterFinish() {
    brakeAI = -3;
    if (playerPos && playerPos->playerRank3DText) playerPos->playerRank3DText->object.SetActive(false);
}

void AiCarContrtoller::ApplyAccelerationAndBrake() {
    // Moves a tenth of the way to maxRPM per step: with maxRPM 1000, it goes from 0 to 100, 190
    // and 271.
    wantedRPM = 0.1f * maxRPM + 0.9f * wantedRPM;
    const size_t axleWheelCount = std::min(frontWheels.size(), backWheels.size());
    for (size_t i = 0; i < axleWheelCount; ++i) {
        frontWheels[i]->motorTorque = MotorTorqueFor(*frontWheels[i]);
        // brakeAI is 0 or negative, so its sign is flipped to get a torque.
        backWheels[i]->brakeTorque = IsReversing() ? 0 : -brakeAI * brake;
    }
}

float AiCarContrtoller::MotorTorqueFor(const WheelCollider& frontWheel) const {
    // The RPM cap comes first and so also limits reversing. Reversing comes before the remaining
    // checks, so neither brakeAI nor the speed limit stops a vehicle from backing out.
    if (std::abs(frontWheel.Rpm()) > std::abs(wantedRPM)) return 0;
    if (IsReversing()) return -reverseSpeed;
    const bool mustNotAccelerate = currentSpeed >= tempMaxSpeed || brakeAI != 0 || IsPoliceStopping();
    if (mustNotAccelerate) return 0;
    // Bots build up torque step by step towards ten times accelPower: with accelPower 50, it goes
    // 50, 95, 135.5 and on towards 500. A step that returns 0 starts this over.
    return IsBot() ? 0.9f * frontWheel.motorTorque + accelPower : motorTorque;
}

void AiCarContrtoller::ApplyFriction() {
    const float speed = carVelocity.Length(); // m/s
    if (speed <= 1 || !groundCheck) return;
    const Quaternion& rotation = vehicleRigidBody->Rotation();
    const float uprightness = 1 - Angle(rotation * Vector3::Up(), Vector3::Up()) / 90; // 1 if the vehicle is level, 0 if it lies on its side
    // The quotient is the sideways share of the motion: 3 m/s sideways at a speed of 5 m/s gives
    // 0.6. The minus sign makes the force oppose the slide.
    const float force = -fricValue * uprightness * 100 * (carVelocity.x / speed);
    vehicleRigidBody->AddForceAt(rotation * Vector3::Right() * force, groundCheck->transform.Position());
}

bool AiCarContrtoller::IsReversing() const { return sensorScript && sensorScript->takeReverse; }

float AiCarContrtoller::SteeringDemand() const {
    const bool isAvoidingObstacle = sensorScript && sensorScript->isObstacleInPath;
    return isAvoidingObstacle ? float(sensorScript->turnmultiplyer) : turnAI;
}

// ---- in each frame ----

void AiCarContrtoller::TrafficUpdate() {
    if (!waypointTracker || !waypointTracker->circuit || !targetTransform) return;
    if (IsBot()) {
        accelUpdateTimer += Time::Delta();
        if (accelUpdateTimer > paceUpdateInterval) {
            accelUpdateTimer = 0;
            UserCarBasedAcceleration();
        }
    }
    TireVisuals();
    UpdateLights();

    const Vector3 toTarget = targetTransform->transform.Position() - transform.Position();
    distanceToTarget = toTarget.Length();
    angleToMove = Angle(transform.Forward(), toTarget);
    const WaypointCircuit& circuit = *waypointTracker->circuit;
    currentPointIndex = (waypointTracker->lastWayPointIndex + 1) % circuit.wayPointLength;
    isBrakePoint = circuit.IsBrakePoint(currentPointIndex);
    // The order matters: BrakeDemand compares the speed with this limit, and also uses
    // isBrakePoint and angleToMove from above.
    if (IsBot()) tempMaxSpeed = SafeSpeedAhead();
    brakeAI = BrakeDemand();
    turnAI = SteeringTowardsTarget();
    if (IsChasing()) policeCar->CheckTargetVehicle();
}

float AiCarContrtoller::SteeringTowardsTarget() const {
    if (distanceToTarget <= reachedTargetDistance || angleToMove <= 1) return 0;
    constexpr float minAngle = 5; // degrees; the vehicle drives straight on if the target is less far off its heading
    const float angleToDir = SignedAngle(transform.Forward(), aimedPoint - transform.Position(), Vector3::Up());
    const float strength = turnCurve.At(desiredTurning / turnAngle);
    if (angleToDir > minAngle) return strength;
    return angleToDir < -minAngle ? -strength : 0;
}

// Returns true if the vehicle rolls backwards after a head-on crash, and should brake. While the player's car still pushes it, it must not
// brake, or it would slow the player down.
bool AiCarContrtoller::MustStopRollingBack() const {
    constexpr float minSpeed = 1;            // m/s
    constexpr float minDistanceToPlayer = 8; // m
    if (carVelocity.z > -minSpeed || IsReversing()) return false;
    const SceneObject* playerCar = GameManager::instance->carTransform;
    return !playerCar || Distance(playerCar->transform.Position(), transform.Position()) > minDistanceToPlayer;
}

float AiCarContrtoller::BrakeDemand() const {
    if (sensorScript && sensorScript->applyBrake && currentSpeed > 1) return -1;
    if (IsBot()) {
        constexpr float tolerance = 2;       // km/h above the limit
        constexpr float fullBrakeExcess = 8; // km/h above the limit; brakeAI is -1 there
        const float excess = currentSpeed - tempMaxSpeed;
        // With a limit of 100, a speed of 101 gives no braking, 102 gives 0.25 raised to 0.3, 104
        // gives 0.5, and from 112 it stays at 1.5.
        return excess < tolerance ? 0 : -Clamp(excess / fullBrakeExcess, 0.3f, 1.5f);
    }
    if (MustStopRollingBack()) return -1;
    constexpr float minSpeedToBrake = 30; // km/h
    constexpr float sharpBend = 15;       // degrees
    const bool isChasing = IsChasing();
    // Police in a chase have their own speed threshold, and the obstacle check below skips them,
    // so isObstacleInPath alone doesn't slow them down.
    if (currentSpeed <= (isChasing ? maxTurnSpeed : minSpeedToBrake)) return 0;
    if (isBrakePoint) return angleToMove > sharpBend ? -2 : -1;
    if (!isChasing && sensorScript && sensorScript->isObstacleInPath) return -1;
    return angleToMove > brakeAngle ? -1 : 0;
}

} // namespace zento
