#pragma once
#include "engine/physics/ContactListener.h"
#include "game/drivers/WaypointCircuit.h"

namespace zento {

class AiCarContrtoller;

// Follows a vehicle along its circuit, and moves the point that the vehicle steers to ahead of it.
class WaypointProgressTracker : public Component {
public:
    Ref<WaypointCircuit> circuit;
    Ref<SceneObject> target;               // the point to steer to; made when none is authored
    float lookAheadForTargetOffset = 5;    // m
    float lookAheadForTargetFactor = 0.1f; // m more for each km/h
    Ref<AiCarContrtoller> vehicleController;
    Ref<SceneObject> objToFollow; // whom a police car chases
    float progressDistance = 0;   // m along the loop, growing over the laps
    int lastWayPointIndex = 0;    // the way point that ends the current segment
    float offsetAmount = 0;       // m to the right of the line, for bots
    bool loadedFully = false;     // it stands still until it is first reset

    void ResetProgress(AiCarContrtoller& controller, int index);
    int GetWayPointIndex(Vector3 position) const { return circuit->GetNearestPoint(position); }
    Vector3 GetNextPoint() const { return circuit->GetNextPoint(Current()); }
    Vector3 GetOffset() const;
    void FollowTarget(SceneObject* followObject) { objToFollow = followObject; }
    static float GetDistanceInAxix(float a, float b) { return std::abs(a - b); }
    int Current() const { return lastWayPointIndex % circuit->wayPointLength; }
    const RoutePoint& progressPoint() const { return progress; }

    void Describe(Fields& fields) override;
    void Created() override;
    void Frame() override;

private:
    void PlaceTarget();
    RoutePoint progress, _routePoint; // where the vehicle is along the route, and the point ahead
    Vector3 progressDelta;
};

// A place on the road from which vehicles of one lane take a shortcut.
class TriggerWayPoint : public Component, public ContactListener {
public:
    Ref<WaypointCircuit> laneToWork;
    Ref<SceneObject> endPoint;
    int nextIndex = 0; // the way point at which they are back
    void Describe(Fields& fields) override;
    void TriggerEntered(Collider& other) override;
};

} // namespace zento
