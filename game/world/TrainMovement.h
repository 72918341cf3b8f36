#pragma once
#include "game/Game.h"

namespace zento {

// Drives a train along its line, to and fro, on the second and third track of a map. It waits for the player at the
// ends and at the station.
class TrainMovement : public Component {
public:
    std::vector<Ref<SceneObject>> waypoints; // the line
    std::vector<Ref<SceneObject>> trains;    // the cars, the front one first
    float movementSpeed = 50;                // m/s
    float rotationSpeed = 2;                 // share of the turn that is made up for in a second

    std::vector<int> trainIndex; // the waypoint that each car steers for
    bool isWaiting = false;
    bool movingForward = true;
    int triggerPointIndex = 0; // the player's track point that lets it go on

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Frame() override;

private:
    bool HasPassed(const Transform& car, int waypoint) const;
    void Steer(Transform& car, Vector3 target) const;
    void AfterWaypoint();
    void TurnBack();
    int lastWaypointIndex = 0;
    bool isHome = false;
};

} // namespace zento
