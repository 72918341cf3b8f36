#pragma once
#include "engine/object/Layers.h"
#include "engine/physics/ContactListener.h"
#include "game/Game.h"

#include <array>

namespace engine {
class Collider;
class MeshView;
class RigidBody;
} // namespace engine

namespace zento {

class AiCarContrtoller;
class FollowableTarget;
class VehicleStatsAI;
class WaypointCircuit;
class WaypointProgressTracker;

enum class PoliceTargetVehicleType : int { Player = 0, Bot = 1, Opponent = 2 }; // Opponent is another player in a multiplayer race

// Makes a police car chase the fastest vehicle nearby. The police car overtakes its target and stops in front of it. AiCarContrtoller drives
// the police car. All speeds are in km/h.
class PoliceCar : public Component, public ContactListener {
public:
    bool targetFixed = false;           // true during a chase
    bool vehicleNotMoving = false;      // true if the police car is stopping, or has stopped, in front of the target
    bool isTargetBehindThisCar = false; // true if the police car has overtaken the target
    bool tempSpeed = false;             // true while the police car may drive faster for two seconds, to overtake the target
    Ref<SceneObject> targetVehicle;
    PoliceTargetVehicleType targetVehicleType = PoliceTargetVehicleType::Player;
    Ref<FollowableTarget> followable; // the component that marks the target
    float targetVehicleSpeed = 0, currentMaxSpeed = 0;

    void CheckTargetVehicle(); // continues the chase; AiCarContrtoller calls it in each frame
    // Starts to chase a vehicle. If joinOrder isn't -1, this also tells the server that the police car chases the player with this join order.
    void FixTarget(SceneObject* target, float maxSpeed, int joinOrder);
    void GotPoliceChaseTarget(int joinOrder, float maxSpeed);        // called when another player's client reports that this police car chases them
    void EmitSignal(int policeCarId, int joinOrder, float maxSpeed); // tells the server about a chase

    void Describe(Fields& fields) override;
    void Created() override;
    void Frame() override;
    void Destroyed() override;
    void ContactEntered(const Contact& contact) override;

private:
    // ---- choosing a target ----
    struct Candidate {
        SceneObject* vehicle = nullptr; // null if the vehicle can't be chased
        PoliceTargetVehicleType type = PoliceTargetVehicleType::Player;
        float speed = 0;
        RigidBody* body = nullptr;
        AiCarContrtoller* bot = nullptr; // null if the vehicle isn't a bot
    };
    void LookForTarget();
    Candidate CandidateFrom(const Collider& collider) const;
    bool CanSeePlayer() const;
    bool IsBehindPlayer(Vector3 position) const;
    void CreateTargetPoint(SceneObject& target);

    // ---- chase ----
    float MeasureTargetSpeed() const;
    void CountWaypointsToTarget(const WaypointCircuit& racingLine);
    void TryToOvertake();
    void StopInFrontOfTarget();
    void DriveOn(); // continues the chase after the police car has stopped in front of the target
    void SlowDownForBoosterAndNitrous();

    // ---- end of a chase ----
    void DropTargetIfLost();
    bool HasTargetSlowedDown() const;
    void DropTarget();        // the chase ends in the next CheckTargetVehicle
    void GiveUpChase();       // starts StopTargetting, unless it is already running
    Routine StopTargetting(); // drops the target and doesn't look for another one for a few seconds
    void EndChase();
    WaypointCircuit* RacingLine() const;

    Ref<VehicleStatsAI> vehicleStats;
    LayerMask layerToScan = 0;
    float scanRadius = 30;                   // m
    int thresholdPoint = 10;                 // the police car tries to overtake if there are fewer waypoints between it and the target
    Ref<AiCarContrtoller> vehicleController; // the driver of the police car
    Ref<AiCarContrtoller> followingVehicle;  // the driver of the target, if the target is a bot
    Ref<WaypointProgressTracker> waypointTracker;
    Ref<SceneObject> targetPoint; // a point ahead of the target; the police car drives there after it has overtaken the target
    Ref<RigidBody> targetRB;
    std::array<Collider*, 5> nearColliders{};
    double lastScannedTime = 0;
    float secondsTargetSlow = 0; // how long the target has been too slow for a chase
    double chaseStartTime = 0;
    int opponentJoinOrder = -1;
    float playerLevelBasedSpeed = 30;     // top speed of the police car when it last began to chase the player
    int playerPoint = 0, policePoint = 0; // nearest waypoints of the target and the police car on the racing line
    int waypointIndexDifference = 0;      // number of waypoints between them
    Vector3 policeLocalPositionFromcar;   // position of the police car relative to the target
    bool dontAssignTarget = false;        // true while StopTargetting waits
    RoutineHandle stopVehicleRoutine, stoptargetting;
};

// Marks a vehicle that is chased by the police. On the local player's car, it also shows an arrow to the police car.
class FollowableTarget : public Component {
public:
    Ref<PoliceCar> policeCar;
    void Created() override;
    void Frame() override;
    void Destroyed() override;

private:
    Ref<SceneObject> policeCarIndicator; // contains `indicator`
    Ref<SceneObject> indicator;          // the arrow
    Ref<MeshView> indicatorMaterial;     // the mesh of the arrow
};

} // namespace zento
