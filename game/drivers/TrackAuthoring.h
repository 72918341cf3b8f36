#pragma once
#include "engine/object/Layers.h"
#include "game/Game.h"

namespace zento {

// A tool for track designers. It names, sorts and places the waypoints below its object.
class RenameChildrens : public Component {
public:
    std::string objectName = "WayPoint", aiWaypointsNameTemplate = "AI_Waypoint_";
    int start = 0, end = 0;     // indices of the first and the last waypoint that RenameAndFindRoadWidth renames
    int width = 10, range = 10; // m; both must have two digits, because WaypointsDataHandler reads them from the names
    LayerMask roadLayer = allLayers;

    void Rename();                 // "WayPoint 0", "WayPoint 1", ...
    void RenameAndFindRoadWidth(); // "AI_Waypoint_12_w14_r20"
    void ChangePosition();         // reverses the order of the waypoints
    void LookAtNextTransform();    // turns each waypoint towards the next one, and the last one towards the first
    void SetYPosOnRoad();          // moves each waypoint down to the road
    void Describe(Fields& fields) override;

private:
    std::vector<SceneObject*> Descendants(); // all objects below this one; each object comes before its children
};

// A tool for track designers. It adds its child objects to the WaypointCircuit on the same object.
class CheckPointAssistent : public Component {
public:
    int spawnPointDifference = 4; // unused
    void AddChildrens();
    void Describe(Fields& fields) override;
};

// Marks an object for track designers. It has no function.
class BoundsSize : public Component {};

} // namespace zento
