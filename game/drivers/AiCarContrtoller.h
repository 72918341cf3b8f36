#pragma once

// This folder contains everything that drives by itself:
//
// AiCarContrtoller            drives one vehicle: an opponent ("bot") in a single-player race, a traffic vehicle or a police car. Start here.
//   WaypointProgressTracker   follows the vehicle along a WaypointCircuit and moves a target point ahead of it
//   VehicleSensor             detects obstacles and decides how to steer around them
//   PoliceCar                 makes a police car chase fast vehicles
// SpawnVehicles               loads these vehicles, and their lanes (TrackSet), at the start of a race
// TrafficCarManager           lists these vehicles and updates them in each frame
//
// AI_InputController          is separate. It drives the local player's car, or records how the player drives it.
//   WaypointsDataHandler      contains the waypoints and the recorded driving styles for it

#include "engine/object/Layers.h"
#include "engine/physics/ContactListener.h"
#include "game/Game.h"
#include "game/drivers/StuckDetector.h"
#include "game/drivers/WaypointCircuit.h"

#include <span>

namespace engine {
class Collider;
class MeshView;
class RigidBody;
class WheelCollider;
class WorldText;
} // namespace engine

namespace zento {

class AiBotMaterialHandler;
class BikeBalanceAI;
class ParticlesController;
class PoliceCar;
class RagDollContainer;
class VehicleSensor;
class VehicleStatsAI;
class WaypointProgressTracker;
struct PlayerPosition;

enum class VehicleType : int { Car = 0, Bot = 1, Police_Car = 2 }; // Car is a traffic vehicle, also a motorbike
std::span<const EnumName> NamesOf(VehicleType);

enum class BotType : int { Type_1 = 0, Type_2 = 1, Type_3 = 2, Type_4 = 3 };

// Drives a bot, a traffic vehicle or a police car. It steers towards a target point by turning the whole body. The front wheels drive, and
// the back wheels brake. All speeds are in km/h unless stated otherwise.
//
// Source files: AiCarContrtoller (set-up, recovery, contacts, stopping), AiDriving (steering, acceleration, braking), AiPace (how fast a bot
// drives), AiVisuals (wheels, smoke, lights).
class AiCarContrtoller : public Component, public ContactListener {
public:
    static inline bool isNightMode = false;

    // ---- the vehicle ----
    VehicleType vehicleModel = VehicleType::Car;
    bool isBike = false;
    Ref<VehicleStatsAI> vehicleStats;
    Ref<RigidBody> vehicleRigidBody;
    Ref<SceneObject> groundCheck;                            // the ray to the ground starts here; the sideways friction acts here
    std::vector<Ref<WheelCollider>> frontWheels, backWheels; // both have the same length
    std::vector<Ref<WheelCollider>> wheels;                  // front wheels, then back wheels; empty for traffic
    std::vector<Ref<SceneObject>> wheelComponent;            // models of `wheels`, in the same order
    Ref<SceneObject> carCollider;                            // its name is the vehicle's id in TrafficCarManager
    Ref<Collider> carColliderComponent;
    float vehicleWidth = 0, vehicleLength = 0; // m
    Ref<BikeBalanceAI> balanceAI;
    Ref<RagDollContainer> characterRagdoll; // the rider of a motorbike

    // ---- driving characteristics ----
    float motorTorque = 200;         // N·m per front wheel; for traffic and police
    float accelPower = 150;          // N·m; the torque of a bot's front wheel rises to ten times this value
    float turn = 600;                // steering strength; for bots and police, UpdateSteeringGain adapts it to the speed
    float minTurnAmount = 600;       // minimum of `turn` for bots and police
    float maxTurnAmount = 1400;      // maximum of `turn` for bots and police
    float turnRatio = 12;            // increase of `turn` per km/h for bots and police
    float brake = 200;               // N·m per back wheel if brakeAI is -1
    float friction = 70;             // strength of the force that stops the vehicle from sliding sideways
    float dragAmount = 4;            // strength of the angular drag
    float turnAngle = 30;            // degrees; the vehicle steers fully if the target point is this far off its heading; grows with the speed
    float downForce = 10000;         // N; pulls the vehicle down while it is in the air
    float maxSpeed = 60;             // top speed
    float maxTurnSpeed = 60;         // a police car that chases somebody only brakes for bends above this speed
    float maxRPM = 1500;             // maximum speed of the front wheels in revolutions per minute
    float reverseSpeed = 500;        // N·m per front wheel while reversing; Created() sets it to 300 for traffic, and triples it for bots and police
    float brakeAngle = 7.5f;         // degrees; traffic and police brake if the target point is further off their heading
    float maxRayLength = 1;          // m; the vehicle is in the air if the ground is further below groundCheck
    float reachedTargetDistance = 1; // m; the vehicle doesn't steer if the target point is closer
    // The strength of three effects depends on the driving situation. Each of these curves has a different input.
    Curve frictionCurve; // sideways friction; input: speed / 100 m/s. Keep it small at walking pace, or the vehicle swings from side to side.
    Curve turnCurve;     // steering; input: desiredTurning / turnAngle
    Curve driftCurve;    // angular drag; input: sideways speed / 70 m/s

    // ---- state ----
    bool canUpdateTransform = true; // false while StopVehicle stops the vehicle, and until it is restarted
    bool isGrounded = true;
    bool dead = false;             // true if the vehicle is a motorbike that has crashed
    bool missileHitEffect = false; // true while the vehicle flies freely after an explosion
    bool restartVehicle = false;   // true while the vehicle waits at a CustomizedVehicleControl
    bool botFinishedRace = false;
    float currentSpeed = 0;
    float currentSpeedFactor = 0; // currentSpeed / maxSpeed, at most 1
    float tempMaxSpeed = 100;     // current speed limit; for bots, it depends on the road ahead
    float pace = 1;               // how well a bot drives; 1 is very good (see AiPace)
    float turnAI = 1;             // steering towards the target point: -1 (left) to 1 (right)
    float brakeAI = 0;            // braking: 0, or negative while the vehicle brakes
    float desiredTurning = 0;     // degrees between the heading and the target point, seen from above; never negative
    Vector3 carVelocity;          // m/s, relative to the vehicle's axes
    int currentPointIndex = 0;    // index of the waypoint after the upcoming one
    bool isBrakePoint = false;    // true if traffic and police have to brake for the waypoint at currentPointIndex
    bool isGoingOnShortcut = false;
    Vector3 shortcutEndPos;

    // ---- related objects ----
    LaneID laneType = LaneID::FrontLane;
    BotType botType = BotType::Type_1;         // the bot's position on the grid
    std::shared_ptr<PlayerPosition> playerPos; // a bot's entry in the ranking; set by the race HUD
    Ref<SceneObject> targetTransform;          // the target point; waypointTracker moves it
    Ref<WaypointProgressTracker> waypointTracker;
    Ref<VehicleSensor> sensorScript;
    Ref<PoliceCar> policeCar; // null unless the vehicle is a police car
    Ref<AiBotMaterialHandler> materialHandler;
    Ref<ParticlesController> particlesController; // tyre smoke of bots and police

    // ---- set-up, called by SpawnVehicles ----
    void UpdateNumberPlateText(const std::string& text);
    void AssignBotFeatures(int botTypeIndex);

    // ---- control by PoliceCar and CustomizedVehicleControl ----
    void AssignPoliceVehicle(VehicleStatsAI& stats); // makes a police car fast enough for a chase
    void ReassignPoliceVehicleNormalSpeed();
    void PoliceSlowDownForBoosterAndNitrous(float speed); // sets the top speed
    Routine StopVehicle();                                // brakes to a standstill and disables the driver
    void RestartVehicle();
    Routine TemporaryMaxSpeed(float maxSpeed, float time); // changes the speed limit for `time` seconds
    bool IsChasing() const;                                // returns true if this is a police car that chases somebody

    // ---- updates in each frame, called by TrafficCarManager ----
    void StartRace() {}
    void TrafficUpdate();        // decides how to steer and brake
    void TireVisuals();          // turns the wheels' models and shows tyre smoke
    void TirePositionUpdate();   // places the wheels' models on the ground
    void CountdownWheelRotate(); // spins the back wheels of a bot

    // ---- events ----
    bool CheckAutoRecover(); // updates the recovery timers; returns true if the vehicle has to be respawned now
    void RespawnCar();
    void OnMissileHit();
    void OnMultiplayerPositionUpdated();                                  // continues from the waypoint nearest to the vehicle's new position
    Routine WaitUntilReachNextPoint(int waypointIndex, Vector3 position); // takes a shortcut via `position` until the waypoint is near
    void RaceEndStopVehicles();
    void DestroyThisGO();

    void Describe(Fields& fields) override;
    void Created() override;
    void FixedStep() override;
    void ContactEntered(const Contact& contact) override;

private:
    static constexpr float paceUpdateInterval = 0.5f; // s

    bool IsBot() const { return vehicleModel == VehicleType::Bot; }
    bool IsPolice() const { return vehicleModel == VehicleType::Police_Car; }
    bool IsPoliceStopping() const; // returns true if this is a police car that stops, or has stopped, in front of its target
    bool IsReversing() const;
    void SetUpLights();

    // ---- recovery and contacts ----
    void RemoveWheelShadows();
    void SetBrakeTorque(float torque); // N·m; for all wheels
    void TurnOffPoliceEffects();
    bool IsOnTopOfVehicle() const;
    void CrashBike();
    void ReportHitToMissions() const;
    void RemoveFromTrafficCarManager() const;

    // ---- AiDriving.cpp ----
    void UpdateSteeringGain();
    void UpdateVehiclePhysics();
    void UpdateDesiredTurning();
    void UpdateGroundContact(Vector3 up);
    void BrakeAfterFinish();
    void ApplyAccelerationAndBrake();
    float MotorTorqueFor(const WheelCollider& frontWheel) const; // N·m
    void ApplyFriction();
    float SteeringDemand() const;        // -1 (left) to 1 (right); avoids obstacles
    float SteeringTowardsTarget() const; // -1 (left) to 1 (right); ignores obstacles
    bool MustStopRollingBack() const;    // after a head-on crash
    float BrakeDemand() const;           // value for brakeAI

    // ---- AiPace.cpp ----
    void ChoosePace();
    float SafeSpeedAhead() const;
    PlayerPosition* FindPlayerPosition();
    float LeadOver(const PlayerPosition& racer) const;
    void UserCarBasedAcceleration(); // adapts the pace of a bot to the player's position

    // ---- AiVisuals.cpp ----
    void SpinWheelModels(float degrees, size_t firstWheel);
    void UpdateBrakeLights();
    void SetBrakeLightIntensity(float intensity);
    bool AreTyresSmoking() const;
    void ShowSmokeEffect(); // starts or stops the tyre smoke
    void StopSmoke();
    void UpdateLights();

    std::vector<Ref<SceneObject>> wheelShadow;             // fake shadows below the wheels; removed when the race starts
    std::vector<Ref<SceneObject>> tireMeshes;              // the parts of the wheels that spin; front wheels first
    std::vector<Ref<SceneObject>> turnableTireMeshParents; // the parts of the front wheels that steer
    float maxTurnAngle = 20;                               // maximum steering angle of the front wheels' models in degrees
    float slerpTime = 0.2f;                                // share of the steering movement that is done in each frame, 0 to 1
    Ref<SceneObject> nightLights, headLightEmission;
    Ref<MeshView> brakeLightMesh;
    Ref<MeshView> distantBrakeLightMesh; // covers brakeLightMesh when the car is far away; null if the vehicle has no such mesh
    Ref<WorldText> numberPlateText;
    float dayTailIntensity = 0.6f; // brightness of the tail lights by day
    float tailLightIntensity = 1;  // brightness of the tail lights by night, and after the first braking also by day
    float intensityMultiplier = 3; // while braking, the tail lights are this much brighter
    Colour brakeLightColor;
    bool isLightEnabled = false; // true while the brake lights are on

    float minTurnAngle = 30;    // minimum of turnAngle in degrees; taken from the template
    float wantedRPM = 0;        // current limit for the front wheels in revolutions per minute; rises to maxRPM
    float fricValue = 0;        // current strength of the sideways friction
    float turnValue = 0;        // N·m; torque that turns the body
    float angleToMove = 0;      // degrees between the heading and the target point; never negative
    float distanceToTarget = 0; // m
    Vector3 aimedPoint;         // the target point at the height of the vehicle
    double lastCheckTime = 0;   // time of the last UpdateSteeringGain
    double explosionTime = 0;   // time of the last explosion that has thrown the vehicle
    float accelUpdateTimer = 0;
    float slowestPace = 1, fastestPace = 1; // limits for the pace of a bot
    float aheadUntil = 0;                   // a bot tries to stay ahead of the player for this share of the race, 0 to 1
    float previousExcessLead = 0;           // m; see UserCarBasedAcceleration
    float excessLeadGrowth = 0;             // m/s; smoothed
    float gameEndTimer = 0;                 // seconds since the bot finished
    float angleErrorTimer = 0;              // seconds that the vehicle has been tilted
    float onTopOfAnObstacleTimer = 0;       // seconds that the vehicle has been standing on another one
    StuckDetector stuckDetector;
    bool isInWater = false;
    LayerMask obstacleBelowLayerMask = 0;
    std::weak_ptr<PlayerPosition> player; // the player's entry in the ranking
    bool isDrifting = false, isTyreSmokeOn = false;
};

// Keeps a motorbike upright and leans it into bends.
class BikeBalanceAI : public Component {
public:
    Ref<AiCarContrtoller> aiVehicle;
    Ref<RigidBody> bikeRigidbody;
    float leanTorqueAmount = 1;
    Curve balanceTorqueAmount; // strength; input: speed in m/s
    Vector3 leanTorque;
    void Describe(Fields& fields) override;
    void FixedStep() override;
};

} // namespace zento
