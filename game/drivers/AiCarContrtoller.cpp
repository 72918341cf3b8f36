/*
 * Manages a self-driving vehicle around the steering itself: set-up, the physics step, recovery,
 * contacts, police control and the end of the race. Created() has to run first, because it finds
 * the components and sets the limits that later methods rely on. FixedStep() then handles flight,
 * race status and recovery in that order, and passes control to UpdateVehiclePhysics() while the
 * race is under way. Contacts and routines influence that step through flags such as
 * missileHitEffect and canUpdateTransform. BikeBalanceAI works alongside and reads the driver's
 * carVelocity and isGrounded to balance a motorbike.
 */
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
#include "game/vehicle/effects/ParticlesController.h"
#include "game/world/people/RagDollContainer.h"
#include "game/world/sounds/TrafficVehicleAmbient.h"

namespace zento {

static const RegisterComponent<AiCarContrtoller> aiCarContrtoller("AiCarContrtoller");
static const RegisterComponent<BikeBalanceAI> bikeBalanceAI("BikeBalanceAI");
static const RegisterComponent<VehicleStatsAI> vehicleStatsAI("VehicleStatsAI");

std::span<const EnumName> NamesOf(VehicleType) {
    // The array is static, so the returned span remains valid after the call.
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
    fields("brakeLightMesh", brakeLightMesh)("distantBrakeLightMesh", distantBrakeLightMesh)("numberPlateText", numberPlateText);
    fields("dayTailIntensity", dayTailIntensity)("tailLightIntensity", tailLightIntensity)("intensityMultiplier", intensityMultiplier);
}

// ---- set-up ----

void AiCarContrtoller::Created() {
    if (!vehicleRigidBody) vehicleRigidBody = object.Get<RigidBody>();
    waypointTracker = object.Get<WaypointProgressTracker>();
    sensorScript = object.Get<VehicleSensor>();
    policeCar = object.Get<PoliceCar>();
    // A target point that was assigned beforehand takes precedence over the tracker's own.
    if (!targetTransform && waypointTracker) targetTransform = waypointTracker->target;
    // Keep the initial angle as the lower limit, because turnAngle itself grows with the speed.
    minTurnAngle = turnAngle;
    tempMaxSpeed = maxSpeed;
    canUpdateTransform = true;
    isGrounded = false;
    if (vehicleModel == VehicleType::Car) {
        reverseSpeed = 300;
    } else {
        // Both lists are filled front axle first, so that an index means the same wheel in each.
        // The model has to be the first child of the wheel's object.
        for (const auto* axle : {&frontWheels, &backWheels}) {
            for (WheelCollider* wheel : *axle) {
                wheels.emplace_back(wheel);
                wheelComponent.emplace_back(wheel->object.Child(0));
            }
        }
        reverseSpeed *= 3;
    }
    obstacleBelowLayerMask = LayerMaskOf({"Car", "TrafficVehicle", "Bots"});
    SetUpLights();
}

void AiCarContrtoller::SetUpLights() {
    if (brakeLightMesh) brakeLightColor = brakeLightMesh->CurrentMaterial()->GetColour("_EmissionColor");
    // This flag is static and therefore shared by all vehicles. Without a GameManager, it is day.
    isNightMode = GameManager::instance && GameManager::instance->isNightMap;
    isLightEnabled = false;
    if (vehicleModel != VehicleType::Car) {
        SetBrakeLightIntensity(isNightMode ? tailLightIntensity : dayTailIntensity);
    } else if (brakeLightMesh) {
        // Change the shared material, not a copy of it. The simpler meshes that are shown from a distance use the same material.
        std::const_pointer_cast<Material>(brakeLightMesh->CurrentMaterial())->SetKeyword("_EMISSION", isNightMode);
    }
    if (!isNightMode) {
        // By day the lights are destroyed, not hidden, so they can't be switched on later in the
        // race.
        World::Destroy(nightLights);
        return;
    }
    if (nightLights) nightLights->SetActive(true);
    if (IsBot() && headLightEmission) headLightEmission->SetActive(true);
}

void AiCarContrtoller::UpdateNumberPlateText(const std::string& text) {
    if (numberPlateText) numberPlateText->SetText(text);
}

void AiCarContrtoller::AssignBotFeatures(int botTypeIndex) {
    // The cast isn't checked; the index has to be 0 to 3 to match a BotType.
    botType = BotType(botTypeIndex);
    // With an accel of 500, for example, the brake becomes 1500 N·m.
    if (vehicleStats) brake = 3 * vehicleStats->accel;
    tempMaxSpeed = maxSpeed;
    ChoosePace();
    friction = 6000;
}

// ---- physics step ----

void AiCarContrtoller::FixedStep() {
    // After an explosion, a vehicle flies until its body touches the road. The time is limited because it may land beside the road or on its
    // wheels.
    constexpr double maxFlightSeconds = 3;
    if (missileHitEffect && Time::Now() - explosionTime > maxFlightSeconds) missileHitEffect = false;
    // During a flight, the recovery timers stand still too. The tests for the tracker and its
    // circuit must stay ahead of CheckAutoRecover() and RespawnCar(), which use both without
    // testing them.
    if (missileHitEffect || !vehicleRigidBody || !waypointTracker || !waypointTracker->circuit) return;

    CarControlBase::HoldUntilStart(*vehicleRigidBody);
    const GameStatus status = GameManager::_gameStatus;
    if (status == GameStatus::Race) RemoveWheelShadows();
    // Traffic and police stand on their brakes during the intro and are released when the
    // countdown starts.
    if (!IsBot() && status == GameStatus::Intro) SetBrakeTorque(400);
    if (!IsBot() && status == GameStatus::RaceCountDown) SetBrakeTorque(0);

    if (CheckAutoRecover()) RespawnCar();

    const bool isRaceOver = status == GameStatus::Result || status == GameStatus::WaitingForResult;
    if (IsPolice() && isRaceOver) TurnOffPoliceEffects();

    // Converts m/s to km/h: 10 m/s becomes 36. StopVehicle() waits for this value to drop, so it
    // must be updated outside the race as well.
    currentSpeed = vehicleRigidBody->Velocity().Length() * 3.6f;
    currentSpeedFactor = Clamp01(currentSpeed / maxSpeed);
    if (vehicleModel != VehicleType::Car) UpdateSteeringGain();

    if (!GameManager::IsRaceUnderWay()) return;
    // The lap index has to exceed the total: in a race of 3 laps, the bot has finished when its
    // index is 4.
    if (IsBot() && playerPos && playerPos->currentLapIndex > GameManager::instance->totalLap) {
        botFinishedRace = true;
        gameEndTimer += Time::Delta();
    }
    UpdateVehiclePhysics();
}

void AiCarContrtoller::RemoveWheelShadows() {
    for (SceneObject* shadow : wheelShadow) World::Destroy(shadow);
    // Emptying the list makes further calls harmless, since FixedStep() calls this in each step of
    // the race.
    wheelShadow.clear();
}

void AiCarContrtoller::SetBrakeTorque(float torque) {
    for (WheelCollider* wheel : frontWheels) wheel->brakeTorque = torque;
    for (WheelCollider* wheel : backWheels) wheel->brakeTorque = torque;
}

void AiCarContrtoller::TurnOffPoliceEffects() {
    // This method runs repeatedly after the race, so the brightness is reset only if the brake
    // lights are still on.
    if (isLightEnabled) SetBrakeLightIntensity(tailLightIntensity);
    isLightEnabled = false;
    StopSmoke();
}

// ---- recovery ----

bool AiCarContrtoller::CheckAutoRecover() {
    constexpr float trafficPatience = 25; // s; a traffic vehicle may have to wait for others
    constexpr float maxSecondsTilted = 3, maxSecondsOnTop = 2;
    constexpr float minHeight = -50; // m

    // A vehicle that was stopped on purpose, has finished or is waiting for the start must not
    // count as stuck.
    const bool wantsToMove = canUpdateTransform && !botFinishedRace && GameManager::IsRaceUnderWay();
    const Vector3 roadDirection = waypointTracker->progressPoint().direction;
    const float maxSecondsStuck = IsBot() ? StuckDetector::maxStuckSeconds : trafficPatience;
    if (stuckDetector.HasBecomeStuck(vehicleRigidBody->Position(), roadDirection, wantsToMove, maxSecondsStuck)) return true;

    // A small negative tilt appears just below 360, so a level vehicle is near either end of the
    // range. For example, a pitch of -10 degrees is read as 350 and accepted, but -40 is read as
    // 320 and counts as tilted.
    const Vector3 angles = vehicleRigidBody->Rotation().ToEuler(); // 0 to 360 degrees
    const bool isPitched = angles.x >= 30 && angles.x <= 330;
    const bool isRolled = angles.z >= 25 && angles.z <= 335;
    // Pitch and roll share one timer, and a single level step sets it back to zero. Short bumps
    // therefore don't add up to a respawn.
    angleErrorTimer = isPitched || isRolled ? angleErrorTimer + Time::Delta() : 0;
    if (angleErrorTimer >= maxSecondsTilted) {
        angleErrorTimer = 0;
        return true;
    }

    // The flag is cleared as it is read, so that one fall into water causes one respawn.
    const bool hasFallenIntoWater = isInWater;
    isInWater = false;
    if (hasFallenIntoWater || vehicleRigidBody->Position().y <= minHeight) return true;

    if (!carColliderComponent) return false;
    onTopOfAnObstacleTimer = IsOnTopOfVehicle() ? onTopOfAnObstacleTimer + Time::Delta() : 0;
    if (onTopOfAnObstacleTimer < maxSecondsOnTop) return false;
    // Start again from zero, or the next check would request another respawn at once.
    onTopOfAnObstacleTimer = 0;
    return true;
}

bool AiCarContrtoller::IsOnTopOfVehicle() const {
    const Bounds bounds = carColliderComponent->WorldBounds();
    // The ray follows the body's own axis, not the world's. If the vehicle lies on its roof, the
    // ray points to the sky and finds nothing below.
    const Vector3 down = vehicleRigidBody->Rotation() * -Vector3::Up();
    return Physics::RayCast(bounds.centre, down, bounds.extents.y * 1.3f, obstacleBelowLayerMask).has_value();
}

void AiCarContrtoller::RespawnCar() {
    constexpr float heightAboveRoad = 4; // m
    const WaypointCircuit& circuit = *waypointTracker->circuit;
    const int index = waypointTracker->UpcomingWaypointIndex();
    const Vector3 waypoint = circuit.GetCurrentPoint(index);
    const Vector3 nextWaypoint = circuit.GetNextPoint(index);
    // Leaving out the height difference keeps the vehicle level on a slope. The two waypoints must
    // differ in x or z, or there is no direction to face.
    const Vector3 roadDirection{nextWaypoint.x - waypoint.x, 0, nextWaypoint.z - waypoint.z};
    transform.SetPose(waypoint + Vector3::Up() * heightAboveRoad, Quaternion::LookRotation(roadDirection));
}

// ---- contacts ----

void AiCarContrtoller::OnMissileHit() {
    // This suspends FixedStep() until ContactEntered() reports the road or the time limit passes.
    // Until then, the driver doesn't interfere with the flight.
    missileHitEffect = true;
    explosionTime = Time::Now();
    vehicleRigidBody->drag = 0;
    vehicleRigidBody->angularDrag = 0.05f;
}

void AiCarContrtoller::ContactEntered(const Contact& contact) {
    const std::string& tag = contact.other.object.tag;
    if (tag == "Road") {
        missileHitEffect = false;
        return;
    }
    constexpr float minImpactOnBike = 2000, minImpactOnCar = 15000; // N·s; weaker contacts have no effect
    // Only the speed along the contact normal counts, so scraping along a side has little effect.
    // A car of 1200 kg that is hit head-on at 15 m/s gets 18000 and reacts; at 10 m/s it gets
    // 12000 and doesn't.
    const float impact = std::abs(Dot(contact.Normal(), contact.relativeVelocity)) * vehicleRigidBody->mass;
    const bool isPlayer = tag == "Player";
    if (isBike) {
        // A motorbike crashes on a hard contact with anything but the road, whereas a car reacts
        // to racers only. Testing `dead` prevents a second crash and a second mission report.
        if (impact <= minImpactOnBike || dead) return;
        CrashBike();
    } else {
        const bool isRacer = isPlayer || tag == "Opponent";
        if (impact <= minImpactOnCar || !isRacer) return;
        if (TrafficCarManager* traffic = TrafficCarManager::instance) StartRoutine(traffic->CarDamageEffect(contact.Point(), &object));
    }
    if (isPlayer) ReportHitToMissions();
}

void AiCarContrtoller::ReportHitToMissions() const {
    Interactables vehicleKind = Interactables::TrafficCar;
    // Test this first: a motorbike has the vehicle type Car and would otherwise be reported as a
    // traffic car.
    if (isBike) vehicleKind = Interactables::Bike;
    else if (IsBot()) vehicleKind = Interactables::OpponentCar;
    else if (IsPolice()) vehicleKind = Interactables::PoliceCar;
    if (const auto missions = MissionsTrackingScript::instance) missions->CheckAndTrack_ObstacleHit_MissionData(vehicleKind);
}

void AiCarContrtoller::CrashBike() {
    dead = true;
    currentSpeed = 0; // otherwise, vehicles behind the motorbike would wait for it to move on
    // The balancing torque would hold the bike upright and prevent it from falling over.
    if (balanceAI) balanceAI->SetEnabled(false);
    for (WheelCollider* wheel : frontWheels) wheel->motorTorque = 0;
    for (WheelCollider* wheel : backWheels) wheel->brakeTorque = 0;
    vehicleRigidBody->SetCentreOfMass({0, 0.5f, 0});
    if (characterRagdoll) characterRagdoll->EnableRagDollPhysics();
    World::Destroy(object.Get<TrafficVehicleAmbient>()); // stops the sound of the engine
    // The name of the collider tells the listeners which vehicle has crashed.
    if (carCollider) TrafficCarManager::VehicleCollisionEnter.Raise(carCollider->name);
}

// ---- control by the police and by one-way zones ----

void AiCarContrtoller::AssignPoliceVehicle(VehicleStatsAI& stats) {
    vehicleStats = &stats;
    motorTorque = stats.accel;
    brake = 3 * stats.accel;
    maxSpeed = tempMaxSpeed = stats.maxSpeed;
    // A top speed of 200 gives 170 here.
    maxTurnSpeed = 0.85f * maxSpeed;
    friction = 6000;
}

void AiCarContrtoller::ReassignPoliceVehicleNormalSpeed() {
    // These fixed values keep the proportions of AssignPoliceVehicle(): 1500 is 3 * 500, and 34 is
    // 0.85 * 40. Change them together.
    motorTorque = 500;
    maxSpeed = tempMaxSpeed = 40;
    maxTurnSpeed = 34;
    brake = 1500;
    friction = 4000;
}

void AiCarContrtoller::PoliceSlowDownForBoosterAndNitrous(float speed) {
    maxSpeed = tempMaxSpeed = speed;
    maxTurnSpeed = 0.85f * speed;
    // The wheel speed limit follows the top speed linearly: 120 km/h gives 950 and 180 km/h gives
    // 1800. Below about 53 km/h the result would be negative, so the caller has to pass a higher
    // speed.
    maxRPM = (speed - 120) / 60 * 850 + 950;
}

bool AiCarContrtoller::IsChasing() const { return policeCar && policeCar->targetFixed; }
bool AiCarContrtoller::IsPoliceStopping() const { return policeCar && policeCar->vehicleNotMoving; }

Routine AiCarContrtoller::StopVehicle() {
    constexpr float lockedWheelTorque = 1000000; // N·m
    const Ref self = this;                       // a CustomizedVehicleControl may run this routine, and can outlive the vehicle
    // This flag is also the signal for cancelling: RestartVehicle() sets it to true, which ends
    // the loop below.
    canUpdateTransform = false;
    // The loop ends if the vehicle is gone, restarted or almost at rest. `self` has to be tested
    // first after each wait, because the members can't be read once the vehicle is destroyed.
    while (self && !canUpdateTransform && currentSpeed > 1) {
        for (WheelCollider* wheel : frontWheels) {
            wheel->motorTorque = 0;
            wheel->brakeTorque = lockedWheelTorque;
        }
        for (WheelCollider* wheel : backWheels) wheel->brakeTorque = 2 * brake;
        vehicleRigidBody->drag = 6;
        ApplyFriction();
        co_await NextFixedStep{};
    }
    const bool wasRestarted = self && canUpdateTransform;
    if (!self || wasRestarted) co_return;
    // Disable the driver only now, because the loop needs FixedStep() to keep currentSpeed up to
    // date.
    waypointTracker->SetEnabled(false);
    SetEnabled(false);
}

void AiCarContrtoller::RestartVehicle() {
    // A crashed motorbike stays where it is, as its balancing is off and its rider has become a
    // ragdoll.
    if (dead) return;
    canUpdateTransform = true;
    // Undo the torques and the drag that StopVehicle() has left behind, or the vehicle would start
    // with locked wheels.
    for (WheelCollider* wheel : frontWheels) {
        wheel->motorTorque = 0;
        wheel->brakeTorque = 0;
    }
    for (WheelCollider* wheel : backWheels) wheel->brakeTorque = 0;
    vehicleRigidBody->drag = 0;
    waypointTracker->SetEnabled(true);
    // The stored progress may be out of date, because the tracker was disabled while the vehicle
    // stood still or was moved.
    OnMultiplayerPositionUpdated();
    SetEnabled(true);
}

void AiCarContrtoller::OnMultiplayerPositionUpdated() {
    const int nearestIndex = waypointTracker->GetWayPointIndex(transform.Position());
    // Aim one waypoint further, since the nearest one may already be behind the vehicle. The
    // remainder closes the circuit: with 50 waypoints, 49 is followed by 0.
    waypointTracker->ResetProgress(*this, (nearestIndex + 1) % waypointTracker->circuit->wayPointLength);
}

Routine AiCarContrtoller::TemporaryMaxSpeed(float speed, float time) {
    // maxSpeed stays unchanged, so it can serve as the value to return to after the wait.
    tempMaxSpeed = speed;
    co_await Seconds(time);
    tempMaxSpeed = maxSpeed; // not the previous limit, because the chase may have ended
    if (policeCar) policeCar->tempSpeed = false;
}

Routine AiCarContrtoller::WaitUntilReachNextPoint(int waypointIndex, Vector3 position) {
    constexpr float maxDistance = 20; // m; the shortcut ends when the waypoint is this close
    const Ref self = this;            // a TriggerWayPoint runs this routine, and can outlive the vehicle
    // The distance to the waypoint ends the shortcut, not the distance to shortcutEndPos. It is
    // checked ten times per second.
    isGoingOnShortcut = true;
    shortcutEndPos = position;
    while (self && Distance(waypointTracker->circuit->GetCurrentPoint(waypointIndex), transform.Position()) > maxDistance) co_await Seconds(0.1f);
    if (self) isGoingOnShortcut = false;
}

// ---- end of the race ----

void AiCarContrtoller::RaceEndStopVehicles() {
    for (WheelCollider* wheel : frontWheels) wheel->motorTorque = 0;
    // The brakes stay on after the driver is disabled, so the vehicle comes to rest without a
    // routine such as StopVehicle().
    for (WheelCollider* wheel : backWheels) wheel->brakeTorque = brake;
    if (waypointTracker) waypointTracker->SetEnabled(false);
    SetEnabled(false);
    RemoveFromTrafficCarManager();
}

void AiCarContrtoller::DestroyThisGO() {
    // Do this while the object still exists, because the entry is found by the name of its
    // collider.
    RemoveFromTrafficCarManager();
    if (AddressableManager* content = AddressableManager::Instance()) content->ReleaseInstance(&object);
    else World::Destroy(&object);
}

void AiCarContrtoller::RemoveFromTrafficCarManager() const {
    TrafficCarManager* traffic = TrafficCarManager::instance;
    if (traffic && carCollider) traffic->RemoveTrafficVehicles(carCollider->name);
}

// ---- motorbikes ----

void BikeBalanceAI::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("aiVehicle", aiVehicle)("bikeRigidbody", bikeRigidbody)("leanTorqueAmount", leanTorqueAmount)("balanceTorqueAmount", balanceTorqueAmount);
}

void BikeBalanceAI::FixedStep() {
    if (!aiVehicle || !bikeRigidbody) return;
    const Quaternion bikeRotation = bikeRigidbody->Rotation();
    // This object serves as a level reference: it takes the position and heading of the bike, but
    // not its roll. It therefore has to be a different object from the bike.
    transform.SetPose(bikeRigidbody->Position(), Quaternion::LookRotation(bikeRotation * Vector3::Forward()));
    // An upright bike gives 0, and one that leans 30 degrees to the right gives 0.5.
    const float lean = Dot(transform.Right(), bikeRotation * Vector3::Up()); // sine of the angle; positive to the right
    // The absolute speed makes the curve work the same in reverse. With a lean of 0.5, and both
    // the amount and the curve at 1, the torque is 50.
    leanTorque = {0, 0, leanTorqueAmount * 100 * lean * balanceTorqueAmount.At(std::abs(aiVehicle->carVelocity.z))};
    // Outside the race, a torque 100 times as strong is added, 5000 in the example above, even if
    // the bike has no ground contact. During the race, only the normal torque acts, and only on
    // the ground.
    if (GameManager::_gameStatus != GameStatus::Race) bikeRigidbody->AddRelativeTorque({0, 0, 100 * leanTorque.z});
    if (aiVehicle->isGrounded) bikeRigidbody->AddRelativeTorque(leanTorque);
}

} // namespace zento
