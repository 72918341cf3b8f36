#pragma once
#include "engine/physics/ContactListener.h"
#include "game/drivers/WaypointCircuit.h"

namespace zento {

class AiCarContrtoller;

// Measures how far a vehicle has driven along its circuit. It also moves the target point, towards which the vehicle steers.
class WaypointProgressTracker : public Component {
public:
    Ref<WaypointCircuit> circuit;
    Ref<SceneObject> target;               // the target point; created if the template doesn't set it
    float lookAheadForTargetOffset = 5;    // m; distance of the target point from a vehicle that stands still
    float lookAheadForTargetFactor = 0.1f; // m; increase of that distance for each km/h
    Ref<AiCarContrtoller> vehicleController;
    Ref<SceneObject> objToFollow; // the point that a police car drives to instead of following its circuit; null if there is none
    float progressDistance = 0;   // distance from waypoint 0 in metres; isn't reset after a lap
    int lastWayPointIndex = 0;    // index of the upcoming waypoint; can also be the number of waypoints, which stands for waypoint 0
    float offsetAmount = 0;       // m; a bot drives this far to the right of the circuit, except at straight points
    bool loadedFully = false;     // false until the first ResetProgress; until then, the target point doesn't move

    void ResetProgress(AiCarContrtoller& controller, int index); // continues at the given waypoint
    int GetWayPointIndex(Vector3 position) const { return circuit->GetNearestPointIndex(position); }
    int UpcomingWaypointIndex() const { return lastWayPointIndex % circuit->wayPointLength; }
    Vector3 GetNextPoint() const { return circuit->GetNextPoint(UpcomingWaypointIndex()); } // position of the waypoint after the upcoming one
    Vector3 GetOffset() const;
    void FollowTarget(SceneObject* followObject) { objToFollow = followObject; }
    static float GetDistanceInAxix(float a, float b) { return std::abs(a - b); }
    const RoutePoint& progressPoint() const { return progress; }

    void Describe(Fields& fields) override;
    void Created() override;
    void Frame() override;

private:
    void MoveTarget();
    RoutePoint progress;    // position of the vehicle on the circuit
    RoutePoint _routePoint; // position on the circuit ahead of the vehicle
    Vector3 progressDelta;  // from the vehicle to `progress`
};

// An area of the road from which vehicles of one lane take a shortcut.
class TriggerWayPoint : public Component, public ContactListener {
public:
    Ref<WaypointCircuit> laneToWork; // only vehicles on this lane take the shortcut
    Ref<SceneObject> endPoint;       // the shortcut leads through this point
    int nextIndex = 0;               // index of the waypoint where the shortcut returns to the lane
    void Describe(Fields& fields) override;
    void TriggerEntered(Collider& other) override;
};

} // namespace zento
