#include "engine/physics/Physics.h"
#include "engine/ui/WorldText.h"
#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/PoliceCar.h"
#include "game/drivers/VehicleSensor.h"
#include "game/drivers/WaypointProgressTracker.h"
#include "game/race/GameHud_Training.h"
#include "game/race/PlayerPosition.h"

namespace zento {

static Vector3 Level(Vector3 direction) { return Vector3{direction.x, 0, direction.z}.Normalized(); }

// ---- in each physics step ----

void AiCarContrtoller::ScheduleSteeringGain() {
    constexpr double interval = 1; // s
    if (Time::Now() - lastCheckTime <= interval) return;
    const bool goesStraight = currentSpeed > 60 && desiredTurning < 10;
    turn = goesStraight ? minTurnAmount : Clamp(currentSpeed * turnRatio, minTurnAmount, maxTurnAmount);
    lastCheckTime = Time::Now();
}

void AiCarContrtoller::UpdateVehiclePhysics() {
    RigidBody& body = *vehicleRigidBody;
    carVelocity = body.Rotation().Inverse() * body.Velocity();
    const float demand = sensorScript && sensorScript->isObstacleInPath ? float(sensorScript->turnmultiplyer) : turnAI;
    fricValue = friction * frictionCurve.At(carVelocity.Length() / 100);
    FindWay();
    turnAngle = currentSpeed < 20 ? minTurnAngle : Clamp(currentSpeed - 60, minTurnAngle, 90.0f);
    turnValue = turn * demand * Time::Delta() * 1000 * turnCurve.At(desiredTurning / turnAngle);

    const Vector3 up = body.Rotation() * Vector3::Up();
    const auto ground = groundCheck ? Physics::RayCast(groundCheck->transform.Position(), -up, maxRayLength) : std::nullopt;
    isGrounded = ground.has_value();
    isInWater = ground && ground->collider->object.tag == "Water";
    if (!isGrounded) {
        if (GameManager::instance->isAttackedRemoveDownForce) body.angularDrag = 0;
        else body.AddForce({0, -downForce, 0});
        return;
    }
    if (canUpdateTransform) {
        constexpr float timeToSlowDown = 2; // s after the finish
        if (IsBot() && gameEndTimer > timeToSlowDown) {
            brakeAI = -3;
            if (playerPos && playerPos->playerRank3DText) playerPos->playerRank3DText->object.SetActive(false);
        }
        ApplyAccelerationAndBrake();
        body.AddTorque(up * turnValue);
        ApplyFriction();
        body.angularDrag = dragAmount * driftCurve.At(std::abs(carVelocity.x) / 70);
    }
    if (vehicleModel != VehicleType::Car) UpdateBrakeLights();
    body.SetCentreOfMass({});
}

void AiCarContrtoller::FindWay() {
    if (!targetTransform) return;
    const Vector3 place = vehicleRigidBody->Position();
    aimedPoint = targetTransform->transform.Position();
    aimedPoint.y = place.y;
    desiredTurning = Angle(Level(vehicleRigidBody->Rotation() * Vector3::Forward()), Level(aimedPoint - place));
}

void AiCarContrtoller::ApplyAccelerationAndBrake() {
    wantedRPM = 0.1f * maxRPM + 0.9f * wantedRPM;
    const bool takesReverse = sensorScript && sensorScript->takeReverse;
    for (size_t i = 0; i < std::min(frontWheels.size(), backWheels.size()); ++i) {
        WheelCollider& front = *frontWheels[i];
        if (std::abs(front.Rpm()) > std::abs(wantedRPM)) front.motorTorque = 0;
        else if (takesReverse) front.motorTorque = -reverseSpeed;
        else if (currentSpeed >= tempMaxSpeed || brakeAI != 0 || IsPoliceStopping()) front.motorTorque = 0;
        else if (IsBot()) front.motorTorque = 0.9f * front.motorTorque + accelPower;
        else front.motorTorque = motorTorque;
        backWheels[i]->brakeTorque = takesReverse ? 0 : -brakeAI * brake;
    }
}

void AiCarContrtoller::ApplyFriction() {
    const float speed = carVelocity.Length();
    if (speed <= 1 || !groundCheck) return;
    const Quaternion& rotation = vehicleRigidBody->Rotation();
    const float upright = 1 - Angle(rotation * Vector3::Up(), Vector3::Up()) / 90;
    const float force = -fricValue * upright * 100 * (carVelocity.x / speed);
    vehicleRigidBody->AddForceAt(rotation * Vector3::Right() * force, groundCheck->transform.Position());
}

// ---- in each frame ----

void AiCarContrtoller::TrafficUpdate() {
    if (!waypointTracker || !waypointTracker->circuit || !targetTransform) return;
    if (IsBot()) {
        constexpr float interval = 0.5f; // s
        accelUpdateTimer += Time::Delta();
        if (accelUpdateTimer > interval) {
            accelUpdateTimer = 0;
            UserCarBasedAcceleration();
        }
    }
    TireVisuals();
    UpdateLights();

    const Vector3 way = targetTransform->transform.Position() - transform.Position();
    distanceToTarget = way.Length();
    angleToMove = Angle(transform.Forward(), way);
    const WaypointCircuit& circuit = *waypointTracker->circuit;
    currentPointIndex = (waypointTracker->lastWayPointIndex + 1) % circuit.wayPointLength;
    isBrakePoint = circuit.IsBrakePoint(currentPointIndex);
    if (IsBot()) tempMaxSpeed = RoadSpeed();
    brakeAI = BrakeDemand();

    turnAI = 0;
    if (distanceToTarget > reachedTargetDistance && angleToMove > 1) {
        constexpr float straightOn = 5; // degrees either way
        const float angleToDir = SignedAngle(transform.Forward(), aimedPoint - transform.Position(), Vector3::Up());
        const float demand = turnCurve.At(desiredTurning / turnAngle);
        if (angleToDir > straightOn) turnAI = demand;
        else if (angleToDir < -straightOn) turnAI = -demand;
    }
    if (HasFixedTarget()) policeCar->CheckTargetVehicle();
}

float AiCarContrtoller::BrakeDemand() const {
    constexpr float slow = 30, sharp = 15; // km/h; degrees
    if (sensorScript && sensorScript->applyBrake && currentSpeed > 1) return -1;
    if (IsBot()) {
        constexpr float margin = 2, hard = 8; // km/h too fast
        const float excess = currentSpeed - tempMaxSpeed;
        return excess < margin ? 0 : -Clamp(excess / hard, 0.3f, 1.5f);
    }
    const bool isChasing = HasFixedTarget();
    if (currentSpeed <= (isChasing ? maxTurnSpeed : slow)) return 0;
    if (isBrakePoint) return angleToMove > sharp ? -2 : -1;
    if (!isChasing && sensorScript && sensorScript->isObstacleInPath) return -1;
    return angleToMove > brakeAngle ? -1 : 0;
}

} // namespace zento
