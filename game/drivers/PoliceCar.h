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

enum class PoliceTargetVehicleType : int { Player = 0, Bot = 1, Opponent = 2 };

// Beside the driver of a police car: looks for fast vehicles, chases the fastest along the racing line, overtakes it and
// stops in front of it. Speeds are in km/h.
class PoliceCar : public Component, public ContactListener {
public:
    bool targetFixed = false;           // a chase is under way
    bool vehicleNotMoving = false;      // it stops, or has stopped, in front of the target
    bool isTargetBehindThisCar = false; // it has overtaken
    bool tempSpeed = false;             // it may go faster for a moment
    Ref<SceneObject> targetVehicle;
    PoliceTargetVehicleType targetVehicleType = PoliceTargetVehicleType::Player;
    Ref<FollowableTarget> followable; // the mark on the target
    float targetVehicleSpeed = 0, currentMaxSpeed = 0;

    void CheckTargetVehicle();                                          // each frame of a chase, called by the driver
    void FixTarget(SceneObject* target, float maxSpeed, int joinOrder); // joinOrder -1: nobody is told
    void GotPoliceChaseTarget(int joinOrder, float maxSpeed);           // from the race server
    void EmitSignal(int policeCarId, int joinOrder, float maxSpeed);

    void Describe(Fields& fields) override;
    void Created() override;
    void Frame() override;
    void Destroyed() override;
    void ContactEntered(const Contact& contact) override;

private:
    void Scan();
    bool MayChasePlayer() const;
    bool IsBehindPlayer(Vector3 place) const;
    void CheckDrop();
    bool HasTargetGivenIn() const;
    void DropTarget();
    void BeginStopTargetting();
    Routine StopTargetting();
    void EndChase();
    void Release(); // drives on
    void SlowDownForBoosterAndNitrous();
    float MeasureTarget() const;
    void Overtake();
    WaypointCircuit* RacingLine() const;

    Ref<VehicleStatsAI> vehicleStats;
    LayerMask layerToScan = 0;
    float scanRadius = 30;                                     // m
    int thresholdPoint = 10;                                   // way points from which it closes in
    Ref<AiCarContrtoller> vehicleController, followingVehicle; // its own driver, and that of a bot
    Ref<WaypointProgressTracker> waypointTracker;
    Ref<SceneObject> targetPoint; // ahead of the target
    Ref<RigidBody> targetRB;
    std::array<Collider*, 5> nearColliders{};
    double lastScannedTime = 0;
    float targetSlowFor = 0; // s
    double chaseBegan = 0;
    int opponentJoinOrder = -1;
    float playerLevelBasedSpeed = 30;
    int playerPoint = 0, policePoint = 0, waypointIndexDifference = 0;
    Vector3 policeLocalPositionFromcar;
    bool dontAssignTarget = false;
    RoutineHandle stopVehicleRoutine, stoptargetting;
};

// On a vehicle that is chased. The local car shows where the police is.
class FollowableTarget : public Component {
public:
    Ref<PoliceCar> policeCar;
    void Created() override;
    void Frame() override;
    void Destroyed() override;

private:
    Ref<SceneObject> policeCarIndicator, indicator;
    Ref<MeshView> indicatorMaterial; // the view whose own material is coloured
};

} // namespace zento
