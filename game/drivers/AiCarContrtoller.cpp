#include "game/drivers/AiCarContrtoller.h"

#include "engine/physics/Physics.h"
#include "engine/render/MeshView.h"
#include "engine/ui/WorldText.h"
#include "game/core/GameManager.h"
#include "game/core/content/AddressableManager.h"
#include "game/drivers/AiBotMaterialHandler.h"
#include "game/drivers/PoliceCar.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/drivers/VehicleSensor.h"
#include "game/drivers/VehicleStatsAI.h"
#include "game/drivers/WaypointProgressTracker.h"
#include "game/race/MissionsTrackingScript.h"
#include "game/race/PlayerPosition.h"
#include "game/vehicle/CarControlBase.h"
#include "game/world/ParticlesController.h"
#include "game/world/RagDollContainer.h"
#include "game/world/TrafficVehicleAmbient.h"

namespace zento {

static const RegisterComponent<AiCarContrtoller> aiCarContrtoller("AiCarContrtoller");
static const RegisterComponent<BikeBalanceAI> bikeBalanceAI("BikeBalanceAI");
static const RegisterComponent<VehicleStatsAI> vehicleStatsAI("VehicleStatsAI");

namespace {

constexpr float holdingBrake = 400;    // N·m a wheel, before the start
constexpr float lockedBrake = 1000000; // N·m

} // namespace

std::span<const EnumName> NamesOf(VehicleType) {
    static constexpr EnumName names[] = {{0, "Car"}, {1, "Bot"}, {2, "Police_Car"}};
    return names;
}

void VehicleStatsAI::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("intelligenceLevel", intelligenceLevel)("accel", accel)("brake", brake)("maxSpeed", maxSpeed);
}

void AiCarContrtoller::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("vehicleModel", vehicleModel)("isBike", isBike)("vehicleStats", vehicleStats)("vehicleRigidBody", vehicleRigidBody);
    fields("groundCheck", groundCheck)("frontWheels", frontWheels)("backWheels", backWheels)("carCollider", carCollider);
    fields("vehicleWidth", vehicleWidth)("vehicleLength", vehicleLength)("balanceAI", balanceAI)("characterRagdoll", characterRagdoll);
    fields("motorTorque", motorTorque)("accelPower", accelPower)("turn", turn)("minTurnAmount", minTurnAmount)("maxTurnAmount", maxTurnAmount);
    fields("turnRatio", turnRatio)("brake", brake)("friction", friction)("dragAmount", dragAmount)("turnAngle", turnAngle)("downForce", downForce);
    fields("maxSpeed", maxSpeed)("maxTurnSpeed", maxTurnSpeed)("maxRPM", maxRPM)("reverseSpeed", reverseSpeed)("brakeAngle", brakeAngle);
    fields("maxRayLength", maxRayLength)("reachedTargetDistance", reachedTargetDistance);
    fields("frictionCurve", frictionCurve)("turnCurve", turnCurve)("driftCurve", driftCurve);
    fields("targetTransform", targetTransform)("materialHandler", materialHandler);
    fields("wheelShadow", wheelShadow)("tireMeshes", tireMeshes)("turnableTireMeshParents", turnableTireMeshParents);
    fields("maxTurnAngle", maxTurnAngle)("slerpTime", slerpTime)("nightLights", nightLights)("headLightEmission", headLightEmission);
    fields("brakeLightMesh", brakeLightMesh)("numberPlateText", numberPlateText);
    fields("dayTailIntensity", dayTailIntensity)("tailLightIntensity", tailLightIntensity)("intensityMultiplier", intensityMultiplier);
}

// ---- set-up ----

void AiCarContrtoller::Created() {
    if (!vehicleRigidBody) vehicleRigidBody = object.Get<RigidBody>();
    waypointTracker = object.Get<WaypointProgressTracker>();
    sensorScript = object.Get<VehicleSensor>();
    policeCar = object.Get<PoliceCar>();
    if (!targetTransform && waypointTracker) targetTransform = waypointTracker->target;
    minTurnAngle = turnAngle;
    tempMaxSpeed = maxSpeed;
    canUpdateTransform = true;
    isGrounded = false;
    if (vehicleModel == VehicleType::Car) {
        reverseSpeed = 300;
    } else {
        for (const auto* axle : {&frontWheels, &backWheels})
            for (WheelCollider* wheel : *axle) {
                wheels.emplace_back(wheel);
                wheelComponent.emplace_back(wheel->object.Child(0));
            }
        reverseSpeed *= 3;
    }
    obstacleBelowLayerMask = LayerMaskOf({"Car", "TrafficVehicle", "Bots"});
    SetUpLights();
}

void AiCarContrtoller::SetUpLights() {
    if (brakeLightMesh) brakeLightColor = brakeLightMesh->CurrentMaterial()->GetColour("_EmissionColor");
    isNightMode = GameManager::instance && GameManager::instance->isNightMap;
    isLightEnabled = false;
    if (vehicleModel != VehicleType::Car) SetBrakeLight(isNightMode ? tailLightIntensity : dayTailIntensity);
    else if (brakeLightMesh) // not a copy: its meshes for afar have the same material
        std::const_pointer_cast<Material>(brakeLightMesh->CurrentMaterial())->SetKeyword("_EMISSION", isNightMode);
    if (!isNightMode) return World::Destroy(nightLights);
    if (nightLights) nightLights->SetActive(true);
    if (IsBot() && headLightEmission) headLightEmission->SetActive(true);
}

void AiCarContrtoller::UpdateNumberPlateText(const std::string& text) {
    if (numberPlateText) numberPlateText->SetText(text);
}

void AiCarContrtoller::AssignBotFeatures(int botTypeIndex) {
    botType = BotType(botTypeIndex);
    if (vehicleStats) brake = 3 * vehicleStats->accel;
    tempMaxSpeed = maxSpeed;
    ChooseAbility();
    friction = 6000;
}

// ---- phases ----

void AiCarContrtoller::FixedStep() {
    constexpr double longestFlight = 3; // s; it may come down beside the road, or on its wheels, which touch nothing
    if (missileHitEffect && Time::Now() - thrownAt > longestFlight) missileHitEffect = false;
    if (missileHitEffect || !vehicleRigidBody || !waypointTracker || !waypointTracker->circuit) return;
    CarControlBase::HoldUntilStart(*vehicleRigidBody);
    const GameStatus status = GameManager::_gameStatus;
    if (status == GameStatus::Race && !wheelShadow.empty())
        for (SceneObject* shadow : std::exchange(wheelShadow, {})) World::Destroy(shadow);
    if (!IsBot() && (status == GameStatus::Intro || status == GameStatus::RaceCountDown))
        for (const auto* axle : {&frontWheels, &backWheels})
            for (WheelCollider* wheel : *axle) wheel->brakeTorque = status == GameStatus::Intro ? holdingBrake : 0;
    if (CheckAutoRecover()) RespawnCar();
    if (IsPolice() && (status == GameStatus::Result || status == GameStatus::WaitingForResult)) {
        if (isLightEnabled) SetBrakeLight(tailLightIntensity);
        isLightEnabled = false;
        StopSmoke();
    }

    currentSpeed = vehicleRigidBody->Velocity().Length() * 3.6f;
    currentSpeedFactor = Clamp01(currentSpeed / maxSpeed);
    if (vehicleModel != VehicleType::Car) ScheduleSteeringGain();

    if (!GameManager::IsRaceUnderWay()) return;
    if (IsBot() && playerPos && playerPos->currentLapIndex > GameManager::instance->totalLap) {
        botFinishedRace = true;
        gameEndTimer += Time::Delta();
    }
    UpdateVehiclePhysics();
}

// ---- recovery ----

bool AiCarContrtoller::CheckAutoRecover() {
    constexpr float timeTilted = 3, timeOnTop = 2; // s
    constexpr float lowest = -50;                  // m
    const float step = Time::Delta();
    const auto lasts = [step](bool holds, float& timer, float limit) {
        timer = holds ? timer + step : 0;
        if (timer < limit) return false;
        timer = 0;
        return true;
    };

    const bool wantsToGo = canUpdateTransform && !botFinishedRace && GameManager::IsRaceUnderWay();
    const Vector3 place = vehicleRigidBody->Position(), way = waypointTracker->progressPoint().direction;
    constexpr float patienceOfTraffic = 25; // s: it may have to wait for somebody
    if (headway.HasBecomeStuck(place, way, wantsToGo, IsBot() ? StuckDetector::maxStuckSeconds : patienceOfTraffic)) return true;

    const auto isBetween = [](float angle, float low, float high) { return angle >= low && angle <= high; };
    const Vector3 angles = vehicleRigidBody->Rotation().ToEuler();
    if (lasts(isBetween(angles.x, 30, 330) || isBetween(angles.z, 25, 335), angleErrorTimer, timeTilted)) return true;
    if (std::exchange(isInWater, false) || vehicleRigidBody->Position().y <= lowest) return true;

    if (!carColliderComponent) return false;
    const Bounds bounds = carColliderComponent->WorldBounds();
    const Vector3 down = vehicleRigidBody->Rotation() * -Vector3::Up();
    const bool isOnTop = Physics::RayCast(bounds.centre, down, bounds.extents.y * 1.3f, obstacleBelowLayerMask).has_value();
    return lasts(isOnTop, onTopOfAnObstacleTimer, timeOnTop);
}

void AiCarContrtoller::RespawnCar() {
    constexpr float above = 4; // m
    const WaypointCircuit& circuit = *waypointTracker->circuit;
    const int index = waypointTracker->Current();
    const Vector3 place = circuit.GetCurrentPoint(index), next = circuit.GetNextPoint(index);
    const Vector3 way{next.x - place.x, 0, next.z - place.z};
    transform.SetPose(place + Vector3::Up() * above, Quaternion::LookRotation(way));
}

// ---- contacts ----

void AiCarContrtoller::OnMissileHit() {
    missileHitEffect = true;
    thrownAt = Time::Now();
    vehicleRigidBody->drag = 0;
    vehicleRigidBody->angularDrag = 0.05f;
}

void AiCarContrtoller::ContactEntered(const Contact& contact) {
    const std::string& tag = contact.other.object.tag;
    if (tag == "Road") {
        missileHitEffect = false;
        return;
    }
    constexpr float crashOfBike = 2000, crash = 15000; // N·s
    const float impact = std::abs(Dot(contact.Normal(), contact.relativeVelocity)) * vehicleRigidBody->mass;
    const bool isPlayer = tag == "Player";
    const auto missions = MissionsTrackingScript::instance;
    if (isBike) {
        if (impact <= crashOfBike || dead) return;
        CrashBike();
        if (isPlayer && missions) missions->CheckAndTrack_ObstacleHit_MissionData(Interactables::Bike);
        return;
    }
    if (impact <= crash || !(isPlayer || tag == "Opponent")) return;
    if (TrafficCarManager* traffic = TrafficCarManager::instance) StartRoutine(traffic->CarDamageEffect(contact.Point(), &object));
    if (isPlayer && missions)
        missions->CheckAndTrack_ObstacleHit_MissionData(IsBot()      ? Interactables::OpponentCar
                                                        : IsPolice() ? Interactables::PoliceCar
                                                                     : Interactables::TrafficCar);
}

void AiCarContrtoller::CrashBike() {
    dead = true;
    currentSpeed = 0; // for those behind, who would wait for it to ride on
    if (balanceAI) balanceAI->SetEnabled(false);
    for (WheelCollider* wheel : frontWheels) wheel->motorTorque = 0;
    for (WheelCollider* wheel : backWheels) wheel->brakeTorque = 0;
    vehicleRigidBody->SetCentreOfMass({0, 0.5f, 0});
    if (characterRagdoll) characterRagdoll->EnableRagDollPhysics();
    World::Destroy(object.Get<TrafficVehicleAmbient>()); // its engine is off
    if (carCollider) TrafficCarManager::VehicleCollisionEnter.Raise(carCollider->name);
}

// ---- stop and restart ----

void AiCarContrtoller::AssignPoliceVehicle(VehicleStatsAI& stats) {
    vehicleStats = &stats;
    motorTorque = stats.accel;
    brake = 3 * stats.accel;
    maxSpeed = tempMaxSpeed = stats.maxSpeed;
    maxTurnSpeed = 0.85f * maxSpeed;
    friction = 6000;
}

void AiCarContrtoller::ReassignPoliceVehicleNormalSpeed() {
    motorTorque = 500;
    maxSpeed = tempMaxSpeed = 40;
    maxTurnSpeed = 34;
    brake = 1500;
    friction = 4000;
}

void AiCarContrtoller::PoliceSlowDownForBoosterAndNitrous(float speed) {
    maxSpeed = tempMaxSpeed = speed;
    maxTurnSpeed = 0.85f * speed;
    maxRPM = (speed - 120) / 60 * 850 + 950;
}

bool AiCarContrtoller::HasFixedTarget() const { return policeCar && policeCar->targetFixed; }
bool AiCarContrtoller::IsPoliceStopping() const { return policeCar && policeCar->vehicleNotMoving; }

Routine AiCarContrtoller::StopVehicle() {
    const Ref self = this; // whoever runs this may outlive the vehicle
    canUpdateTransform = false;
    while (self && !canUpdateTransform && currentSpeed > 1) {
        for (WheelCollider* wheel : frontWheels) {
            wheel->motorTorque = 0;
            wheel->brakeTorque = lockedBrake;
        }
        for (WheelCollider* wheel : backWheels) wheel->brakeTorque = 2 * brake;
        vehicleRigidBody->drag = 6;
        ApplyFriction();
        co_await NextFixedStep{};
    }
    if (!self || canUpdateTransform) co_return; // it is gone, or has been restarted
    waypointTracker->SetEnabled(false);
    SetEnabled(false);
}

void AiCarContrtoller::RestartVehicle() {
    if (dead) return;
    canUpdateTransform = true;
    for (WheelCollider* wheel : frontWheels) wheel->motorTorque = wheel->brakeTorque = 0;
    for (WheelCollider* wheel : backWheels) wheel->brakeTorque = 0;
    vehicleRigidBody->drag = 0;
    waypointTracker->SetEnabled(true);
    OnMultiplayerPositionUpdated();
    SetEnabled(true);
}

void AiCarContrtoller::OnMultiplayerPositionUpdated() {
    const int nearest = waypointTracker->GetWayPointIndex(transform.Position());
    waypointTracker->ResetProgress(*this, (nearest + 1) % waypointTracker->circuit->wayPointLength);
}

Routine AiCarContrtoller::TemporaryMaxSpeed(float speed, float time) {
    tempMaxSpeed = speed;
    co_await Seconds(time);
    tempMaxSpeed = maxSpeed; // the chase may be over
    if (policeCar) policeCar->tempSpeed = false;
}

Routine AiCarContrtoller::WaitUntilReachNextPoint(int waypointIndex, Vector3 position) {
    constexpr float near = 20; // m
    const Ref self = this;
    isGoingOnShortcut = true;
    shortcutEndPos = position;
    while (self && Distance(waypointTracker->circuit->GetCurrentPoint(waypointIndex), transform.Position()) > near) co_await Seconds(0.1f);
    if (self) isGoingOnShortcut = false;
}

void AiCarContrtoller::RaceEndStopVehicles() {
    for (WheelCollider* wheel : frontWheels) wheel->motorTorque = 0;
    for (WheelCollider* wheel : backWheels) wheel->brakeTorque = brake;
    if (waypointTracker) waypointTracker->SetEnabled(false);
    SetEnabled(false);
    if (TrafficCarManager* traffic = TrafficCarManager::instance; traffic && carCollider) traffic->RemoveTrafficVehicles(carCollider->name);
}

void AiCarContrtoller::DestroyThisGO() {
    if (TrafficCarManager* traffic = TrafficCarManager::instance; traffic && carCollider) traffic->RemoveTrafficVehicles(carCollider->name);
    if (AddressableManager* content = AddressableManager::Instance()) content->ReleaseInstance(&object);
    else World::Destroy(&object);
}

// ---- motorbikes ----

void BikeBalanceAI::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("aiVehicle", aiVehicle)("bikeRigidbody", bikeRigidbody)("leanTorqueAmount", leanTorqueAmount)("balanceTorqueAmount", balanceTorqueAmount);
}

void BikeBalanceAI::FixedStep() {
    if (!aiVehicle || !bikeRigidbody) return;
    const Quaternion bike = bikeRigidbody->Rotation();
    transform.SetPose(bikeRigidbody->Position(), Quaternion::LookRotation(bike * Vector3::Forward()));
    const float lean = Dot(transform.Right(), bike * Vector3::Up());
    leanTorque = {0, 0, leanTorqueAmount * 100 * lean * balanceTorqueAmount.At(std::abs(aiVehicle->carVelocity.z))};
    if (GameManager::_gameStatus != GameStatus::Race) bikeRigidbody->AddRelativeTorque({0, 0, 100 * leanTorque.z});
    if (aiVehicle->isGrounded) bikeRigidbody->AddRelativeTorque(leanTorque);
}

} // namespace zento
