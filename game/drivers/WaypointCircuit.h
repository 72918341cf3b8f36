#pragma once
#include "game/Game.h"

#include <span>

namespace zento {

// The world direction in which the road runs at a waypoint.
enum class CircuitWay : int { Forward = 0, Backward = 1, Left = 2, Right = 3 }; // +z, -z, -x, +x
std::span<const EnumName> NamesOf(CircuitWay);

enum class LaneID : int { FrontLane = 0, BackLane = 1, BotLane = 2 };
std::span<const EnumName> NamesOf(LaneID);

// Every waypoint object has this component.
class CircuitPoint : public Component {
public:
    CircuitWay circuitWay = CircuitWay::Forward;
    bool isBrakePoint = false; // unused; WayPoint::isBrakePoint counts
    void Describe(Fields& fields) override;
};

struct WayPoint {
    Ref<SceneObject> item;
    bool isBrakePoint = false;    // true if vehicles should brake before this waypoint
    bool isStraightPoint = false; // true if all bots drive through this waypoint; otherwise, each bot keeps its own distance from the line
    void Describe(Fields& fields) { fields("item", item)("isBrakePoint", isBrakePoint)("isStraightPoint", isStraightPoint); }
};

struct RoutePoint {
    Vector3 position, direction;
};

// A lane: a closed loop of waypoints along the road. The waypoints are children of this object. A position on the loop is given as the
// distance from waypoint 0 in metres. It can be longer than a lap.
class WaypointCircuit : public Component {
public:
    std::vector<WayPoint> wayPoints; // in driving order
    int trackID = 0, laneID = 0;

    int wayPointLength = 0; // number of waypoints
    std::vector<Ref<CircuitPoint>> circuitPoints;
    std::vector<Vector3> points;                   // positions of the waypoints; the first one is repeated at the end
    std::vector<float> distances;                  // distances of `points` from waypoint 0; the last one is the length of a lap
    float circuitLength() const { return length; } // length of a lap; 0 before the first call of GetRoutePosition
    int p1n = 0, p2n = 0;                          // indices of the two points next to the result of the last GetRoutePosition
    float i = 0;                                   // position of that result between the two points, 0 to 1

    void CachePositionsAndDistances();
    // Returns the position at a distance from waypoint 0. To make this fast, the search starts at the waypoint `lastIndex` and only goes
    // forwards. If `update` is true, lastIndex is set to the waypoint after the result.
    Vector3 GetRoutePosition(float dist, int& lastIndex, bool update);
    RoutePoint GetRoutePoint(float dist, int& lastIndex, bool update); // the same, with the driving direction
    float GetProgressDistance(int index) const { return distances[size_t(index)]; }
    CircuitWay GetCircuitWay(int index) const;
    bool IsBrakePoint(int index) const { return wayPoints[size_t(index)].isBrakePoint; }
    bool IsStraightPoint(int index) const { return wayPoints[size_t(index)].isStraightPoint; }
    Vector3 GetCurrentPoint(int index) const { return points[size_t(index)]; }
    Vector3 GetNextPoint(int index) const { return points[size_t((index + 1) % wayPointLength)]; }
    int GetNearestPointIndex(Vector3 position) const;

    // Draws the loop and its waypoints for track designers. A play script does the same with `set BotCircuit gizmos 2`.
    void DrawGizmos(bool selected);

    void Describe(Fields& fields) override;
    void Created() override;

private:
    void SetGizmos(int mode);
    int gizmos = 0;   // 0: hidden, 1: shown, 2: shown in the colour of a selected circuit
    float length = 0; // m
};

// A group of circuits. Only one of them is in use at a time.
class Circuit : public Component {
public:
    int circuitId = 0, currentCircuitIndex = 0;
    float startTime = 5, waitTime = 20; // s
    std::vector<Ref<WaypointCircuit>> circuits;

    void UpdateCircuitIndex(); // switches to the next circuit
    WaypointCircuit* GetWaypointCircuit() const;
    void Describe(Fields& fields) override;
};

} // namespace zento
