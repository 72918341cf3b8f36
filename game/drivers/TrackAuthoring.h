#pragma once
#include "engine/object/Layers.h"
#include "game/Game.h"

namespace zento {

// Names and places the way points below its object while a track is put together. Its operations are called by name.
class RenameChildrens : public Component {
public:
    std::string objectName = "WayPoint", aiWaypointsNameTemplate = "AI_Waypoint_";
    int start = 0, end = 0;     // way points that RenameAndFindRoadWidth names
    int width = 10, range = 10; // m; two digits each, as their reader counts on
    LayerMask roadLayer = allLayers;

    void Rename();                 // "WayPoint 0", "WayPoint 1", ...
    void RenameAndFindRoadWidth(); // "AI_Waypoint_12_w14_r20"
    void ChangePosition();         // turns the order round
    void LookAtNextTransform();    // the last one at the first
    void SetYPosOnRoad();
    void Describe(Fields& fields) override;

private:
    std::vector<SceneObject*> Below(); // depth first, without its own object
};

// Fills the circuit beside it with its children.
class CheckPointAssistent : public Component {
public:
    int spawnPointDifference = 4;
    void AddChildrens();
    void Describe(Fields& fields) override;
};

// Marks an object for who lays out a track; it holds and does nothing.
class BoundsSize : public Component {};

} // namespace zento
