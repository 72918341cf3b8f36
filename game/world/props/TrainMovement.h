#pragma once
#include "game/Game.h"

namespace zento {

// Drives a train along a railway line and back, on the second and third track of a map. The train stops at the end of the line, and on the third
// track also at a station. The train continues when the player's car reaches a certain track point.
class TrainMovement : public Component {
public:
    std::vector<Ref<SceneObject>> waypoints; // points along the line
    std::vector<Ref<SceneObject>> trains;    // the carriages; the first one is at the front
    float movementSpeed = 50;                // m/s
    float rotationSpeed = 2;                 // per second; a higher value turns the carriages towards the next waypoint more quickly

    std::vector<int> trainIndex; // for each carriage, the index of the waypoint that it drives towards
    bool isWaiting = false;      // true while the train stands still
    bool movingForward = true;   // false on the way back
    int triggerPointIndex = 0;   // a waiting train continues when the player's car reaches this track point

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Frame() override;

private:
    bool HasPassedWaypoint(const Transform& carriage, int waypointIndex) const;
    void DriveTowards(Transform& carriage, Vector3 target) const;
    void OnWaypointPassed();
    void TurnBack();
    int lastWaypointIndex = 0;
    bool hasReturned = false; // true when the train is back at the start of the line
};

} // namespace zento
