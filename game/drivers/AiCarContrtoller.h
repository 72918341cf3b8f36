#pragma once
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

enum class VehicleType : int { Car = 0, Bot = 1, Police_Car = 2 };
std::span<const EnumName> NamesOf(VehicleType);

enum class BotType : int { Type_1 = 0, Type_2 = 1, Type_3 = 2, Type_4 = 3 };

// Drives every vehicle that no player steers: traffic, police, and the opponents of a race by oneself. It turns the
// body towards a point that the way point tracker moves ahead of it, drives the front wheels and brakes the back ones.
// The registry of the traffic calls its steps of a frame. Speeds are in km/h.
// Its sources: AiCarContrtoller (set-up, phases, contacts), AiDriving (forces and demands), AiPace (how fast an opponent
// drives), AiVisuals.
class AiCarContrtoller : public Component, public ContactListener {
public:
    static inline bool isNightMode = false;

    // ---- the vehicle ----
    VehicleType vehicleModel = VehicleType::Car;
    bool isBike = false;
    Ref<VehicleStatsAI> vehicleStats;
    Ref<RigidBody> vehicleRigidBody;
    Ref<SceneObject> groundCheck;                            // where the ground is looked for, and the friction acts
    std::vector<Ref<WheelCollider>> frontWheels, backWheels; // in pairs
    std::vector<Ref<WheelCollider>> wheels;                  // of bots and police: all, the front ones first,
    std::vector<Ref<SceneObject>> wheelComponent;            // and their models
    Ref<SceneObject> carCollider;                            // its name is the vehicle's id
    Ref<Collider> carColliderComponent;
    float vehicleWidth = 0, vehicleLength = 0; // m
    Ref<BikeBalanceAI> balanceAI;
    Ref<RagDollContainer> characterRagdoll; // who rides the bike

    // ---- how it drives ----
    float motorTorque = 200;                                         // N·m a wheel, of traffic and police
    float accelPower = 150;                                          // what a bot adds to its torque in each step, against a tenth of it
    float turn = 600;                                                // steering gain
    float minTurnAmount = 600, maxTurnAmount = 1400, turnRatio = 12; // the gain of bots and police goes with the speed
    float brake = 200;                                               // N·m a wheel for a demand of -1
    float friction = 70;                                             // gain of the force against sliding sideways
    float dragAmount = 4;                                            // gain of the angular drag
    float turnAngle = 30;                                            // degrees off the way that count as a full turn
    float downForce = 10000;                                         // N in the air
    float maxSpeed = 60, maxTurnSpeed = 60;                          // above the second, chasing police brakes for bends
    float maxRPM = 1500;                                             // of the wheels
    float reverseSpeed = 500;                                        // N·m a wheel
    float brakeAngle = 7.5f;                                         // degrees off the way from which it brakes
    float maxRayLength = 1;                                          // m down to the ground
    float reachedTargetDistance = 1;                                 // m
    Curve frictionCurve; // over the speed in 100 m/s; must be small at a walking pace, where the force would swing over
    Curve turnCurve;     // over the angle off the way, as a part of `turnAngle`
    Curve driftCurve;    // over the sideways speed in 70 m/s

    // ---- its state ----
    bool canUpdateTransform = true; // drives, steers and grips
    bool isGrounded = true;
    bool dead = false;             // a motorbike that has crashed
    bool missileHitEffect = false; // thrown by a blast: flies freely until it touches the road, or for some seconds
    bool restartVehicle = false;   // a one-way zone has stopped it
    bool botFinishedRace = false;
    float currentSpeed = 0, currentSpeedFactor = 0;
    float tempMaxSpeed = 100;      // the one in force; a bot's is what the road allows
    float pace = 1;                // of a bot: how well it drives, see AiPace
    float turnAI = 1, brakeAI = 0; // demands; the brake's is 0 or negative
    float desiredTurning = 0;      // degrees off the way
    Vector3 carVelocity;           // m/s in its own axes
    int currentPointIndex = 0;     // the way point ahead
    bool isBrakePoint = false;
    bool isGoingOnShortcut = false;
    Vector3 shortcutEndPos;

    // ---- who belongs to it ----
    LaneID laneType = LaneID::FrontLane;
    BotType botType = BotType::Type_1;
    std::shared_ptr<PlayerPosition> playerPos; // a bot's place in the ranking, set by the screen of the race
    Ref<SceneObject> targetTransform;          // the point it steers to: the tracker's target
    Ref<WaypointProgressTracker> waypointTracker;
    Ref<VehicleSensor> sensorScript;
    Ref<PoliceCar> policeCar;
    Ref<AiBotMaterialHandler> materialHandler;
    Ref<ParticlesController> particlesController;

    // ---- spawning ----
    void UpdateNumberPlateText(const std::string& text);
    void AssignBotFeatures(int botTypeIndex);

    // ---- for the police ----
    void AssignPoliceVehicle(VehicleStatsAI& stats);
    void ReassignPoliceVehicleNormalSpeed();
    void PoliceSlowDownForBoosterAndNitrous(float speed);
    Routine StopVehicle();
    void RestartVehicle();
    Routine TemporaryMaxSpeed(float maxSpeed, float time);
    bool HasFixedTarget() const;

    // ---- steps of a frame, called by the registry ----
    void StartRace() {}
    void TrafficUpdate();
    void TireVisuals();
    void TirePositionUpdate();
    void CountdownWheelRotate();

    // ---- what happens to it ----
    bool CheckAutoRecover();
    void RespawnCar();
    void OnMissileHit();
    void OnMultiplayerPositionUpdated();
    Routine WaitUntilReachNextPoint(int waypointIndex, Vector3 position);
    void RaceEndStopVehicles();
    void DestroyThisGO();

    void Describe(Fields& fields) override;
    void Created() override;
    void FixedStep() override;
    void ContactEntered(const Contact& contact) override;

private:
    bool IsBot() const { return vehicleModel == VehicleType::Bot; }
    bool IsPolice() const { return vehicleModel == VehicleType::Police_Car; }
    bool IsPoliceStopping() const;
    void SetUpLights();
    void CrashBike();

    // ---- AiDriving.cpp ----
    void ScheduleSteeringGain();
    void UpdateVehiclePhysics();
    void FindWay();
    void ApplyAccelerationAndBrake();
    void ApplyFriction();
    float BrakeDemand() const;

    // ---- AiPace.cpp ----
    void ChooseAbility();
    float RoadSpeed() const;
    PlayerPosition* FindPlayer();
    float LeadOn(const PlayerPosition& other) const;
    void UserCarBasedAcceleration();

    // ---- AiVisuals.cpp ----
    void UpdateBrakeLights();
    void SetBrakeLight(float intensity);
    void ShowSmokeEffect();
    void StopSmoke();
    void UpdateLights();

    std::vector<Ref<SceneObject>> wheelShadow; // blobs, until the race starts
    std::vector<Ref<SceneObject>> tireMeshes, turnableTireMeshParents;
    float maxTurnAngle = 20, slerpTime = 0.2f; // of the front wheels' models
    Ref<SceneObject> nightLights, headLightEmission;
    Ref<MeshView> brakeLightMesh;
    Ref<WorldText> numberPlateText;
    float dayTailIntensity = 0.6f, tailLightIntensity = 1, intensityMultiplier = 3;
    Colour brakeLightColor;
    bool isLightEnabled = false; // the brake lights are bright

    float minTurnAngle = 30;
    float wantedRPM = 0;
    float fricValue = 0, turnValue = 0;
    float angleToMove = 0, distanceToTarget = 0; // from its heading, and to the target
    Vector3 aimedPoint;
    double lastCheckTime = 0;
    double thrownAt = 0; // when the last blast did
    float accelUpdateTimer = 0;
    float slowestPace = 1, fastestPace = 1;
    float aheadUntil = 0;              // the part of the race for which a bot would like to be in front of the player
    float lastExcess = 0, gaining = 0; // m that it is further ahead than it likes, and m/s
    float gameEndTimer = 0;            // s since the finish
    float angleErrorTimer = 0, onTopOfAnObstacleTimer = 0;
    StuckDetector headway;
    bool isInWater = false;
    LayerMask obstacleBelowLayerMask = 0;
    std::weak_ptr<PlayerPosition> player; // the player's place in the ranking
    bool isDrifting = false, isTyreSmokeOn = false;
};

// Keeps a motorbike upright and leans it into bends.
class BikeBalanceAI : public Component {
public:
    Ref<AiCarContrtoller> aiVehicle;
    Ref<RigidBody> bikeRigidbody;
    float leanTorqueAmount = 1;
    Curve balanceTorqueAmount; // over the speed in m/s
    Vector3 leanTorque;
    void Describe(Fields& fields) override;
    void FixedStep() override;
};

} // namespace zento
