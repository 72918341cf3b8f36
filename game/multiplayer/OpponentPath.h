#pragma once
#include "game/race/ScoreManager.h"

#include <optional>

namespace zento {

// The path on which an opponent's car probably drives after its latest position record. The car is expected to keep its acceleration and to follow
// the track. It stays on the ground and doesn't drive through obstacles.
//
// `seconds` is the time since the record was sent. `lead` moves the result forwards along the path, in metres.
class OpponentPath {
public:
    struct CarState {
        Vector3 position, rotation; // metres, degrees
        float speed = 0;            // m/s
    };

    void Restart(const CarState& state);                                      // the earlier states don't matter any more
    void Continue(const CarState& newState, float secondsSincePreviousState); // the path now begins at the new state

    Vector3 PositionAfter(float seconds, float lead = 0) const;
    Vector3 RotationAfter(float seconds, float lead = 0) const;  // degrees
    Vector3 DirectionAfter(float seconds, float lead = 0) const; // horizontal direction of the movement
    const CarState& StartState() const { return start; }
    Vector3 TurnRate() const { return turnRate; } // degrees per second

private:
    CarState start;
    float acceleration = 0;   // m/s²; negative if the car brakes
    float course = 0;         // direction of the movement in degrees; differs from the car's rotation in a drift and in reverse
    float slope = 0;          // metres upwards for each metre along the path
    float slopeChange = 0;    // for each metre
    float bend = 0;           // how far the car turns to the right for each metre, in degrees
    float bendOfTrack = 0;    // the same if the driver steers towards the track ahead
    float bendLength = 0;     // metres; afterwards, the car follows the track exactly
    Vector3 turnRate;         // degrees per second
    float heightOnGround = 0; // metres between the ground and the car's position while the car isn't in the air

    struct Obstacle {
        Vector3 point, normal; // the normal points towards the car
        float minDistance = 0; // metres between the obstacle and the middle of the car
    };
    std::optional<Obstacle> obstacleAhead; // the car would hit it soon

    float DistanceAfter(float seconds) const;
    float TurnInBend(float distance) const; // degrees
    Vector3 PositionInBend(float distance) const;
    PerfectRacerScript::Movement MovementAfterBend(float distance) const;
    float TurnAfter(float distance) const; // degrees
    Vector3 PositionOnPath(float distance) const;
    Vector3 KeepInFrontOfObstacle(Vector3 position) const;
    void UpdateAcceleration(float previousSpeed, float seconds);
    void FindBendOfTrack(float maxCourseRate); // degrees per second
    void FindSlope(Vector3 latestMovement);
    void FindObstacleAhead();
};

} // namespace zento
