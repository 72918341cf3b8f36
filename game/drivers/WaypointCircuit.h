#pragma once
#include "game/Game.h"

#include <span>

namespace zento {

// The world direction in which the road runs at a way point.
enum class CircuitWay : int { Forward = 0, Backward = 1, Left = 2, Right = 3 }; // +z, -z, -x, +x
std::span<const EnumName> NamesOf(CircuitWay);

enum class LaneID : int { FrontLane = 0, BackLane = 1, BotLane = 2 };
std::span<const EnumName> NamesOf(LaneID);

// On each way point.
class CircuitPoint : public Component {
public:
    CircuitWay circuitWay = CircuitWay::Forward;
    bool isBrakePoint = false;
    void Describe(Fields& fields) override;
};

struct WayPoint {
    Ref<SceneObject> item;
    bool isBrakePoint = false;
    bool isStraightPoint = false; // bots keep to the line there
    void Describe(Fields& fields) { fields("item", item)("isBrakePoint", isBrakePoint)("isStraightPoint", isStraightPoint); }
};

struct RoutePoint {
    Vector3 position, direction;
};

// A closed loop of way points along the road, which are the children of its object. Places on it are metres from way
// point 0; they go on growing over the laps.
class WaypointCircuit : public Component {
public:
    std::vector<WayPoint> wayPoints; // in driving order
    int trackID = 0, laneID = 0;

    int wayPointLength = 0; // their count
    std::vector<Ref<CircuitPoint>> circuitPoints;
    std::vector<Vector3> points;                   // the first once more at the end
    std::vector<float> distances;                  // m, of each of the points
    float circuitLength() const { return length; } // 0 until it is first asked for a place
    int p1n = 0, p2n = 0;                          // between which points the last query fell,
    float i = 0;                                   // and how far along, 0 to 1

    void CachePositionsAndDistances();
    // `lastIndex` is the point that ends the segment to search from; it is moved on only with `update`. The search goes
    // forward, so that progress never jumps back.
    Vector3 GetRoutePosition(float dist, int& lastIndex, bool update);
    RoutePoint GetRoutePoint(float dist, int& lastIndex, bool update);
    float GetProgressDistance(int index) const { return distances[size_t(index)]; }
    CircuitWay GetCircuitWay(int index) const;
    bool IsBrakePoint(int index) const { return wayPoints[size_t(index)].isBrakePoint; }
    bool IsStraightPoint(int index) const { return wayPoints[size_t(index)].isStraightPoint; }
    Vector3 GetCurrentPoint(int index) const { return points[size_t(index)]; }
    Vector3 GetNextPoint(int index) const { return points[size_t((index + 1) % wayPointLength)]; }
    int GetNearestPoint(Vector3 position) const; // the lower one of two that are as near

    // For who lays out a track: shows the loop and its points. A play script calls it by `set BotCircuit gizmos 2`.
    void DrawGizmos(bool selected);

    void Describe(Fields& fields) override;
    void Created() override;

private:
    void SetGizmos(int shown);
    int gizmos = 0; // 0 none, 1 drawn, 2 drawn as the selected one
    float length = 0;
};

// Circuits that take turns.
class Circuit : public Component {
public:
    int circuitId = 0, currentCircuitIndex = 0;
    float startTime = 5, waitTime = 20; // s
    std::vector<Ref<WaypointCircuit>> circuits;

    void UpdateCircuitIndex();
    WaypointCircuit* GetWaypointCircuit() const;
    void Describe(Fields& fields) override;
};

} // namespace zento
