#pragma once
#include "game/Game.h"

#include <array>

namespace zento {

class ScoreDisplay;

// Keeps track of where the local car is on the loop of track points, and rates its driving with three scores: drifts, jumps and near misses.
// TrackpointsManager updates the object in each frame. A race scene contains one PerfectRacerScript.
class PerfectRacerScript : public Component {
public:
    // ---- position on the track ----
    std::vector<Ref<SceneObject>> trackpoints;    // in driving order; each point's forward axis points along the track
    std::vector<float> trackpointDistance;        // metres from each point to the next one
    int currentTrackpointIndex = 0;               // the point that the car is heading for
    int previousTrackpointIndex = 0;              // the point that the car passed last
    int nextTrackpointIndex = 1;                  // the point after the current one
    float peviousTrackpointDistanceFromStart = 0; // metres driven up to the point that the car passed last, over all laps

    // ---- scores, in percent ----
    float avgDriftPercentage = 0;
    float avgAirbornePercentage = 0;   // can exceed 100
    float avgNearMissPercentage = 100; // falls with each near miss and each hard crash into a wall
    int nearMissCount = 0;             // also counts hard crashes into walls

    // ---- timers, in seconds ----
    float trackpointReachingTimer = 0;                 // time since the car passed the last track point
    float driftTimer = 0;                              // time of drifting since the car passed the last track point
    float airborneTimer = 0;                           // time in the air during the whole race
    float prevAirborneTime = 0;                        // airborneTimer when the airborne score was last updated
    float scoreDriftTimer = 0, scoreAirborneTimer = 0; // duration of the drift or jump that ScoreDisplay shows

    struct Movement {
        Vector3 trackOffset; // metres
        float turn = 0;      // degrees; positive to the right
    };
    // Returns the movement of a car that starts near `position` and follows the track for `distance` metres.
    Movement MovementAlongTrack(Vector3 position, float distance) const;
    size_t NearestPointIndex(Vector3 position) const;

    void ValuesAssigner(const std::vector<Ref<SceneObject>>& points); // sets the track points
    void DistanceSetter();                                            // fills trackpointDistance
    void UpdateCurrentTrackPointIndex(int index, int nextIndex);
    void UpdateDistance(); // updates the previous point and the distance from the start

    void UpdateMethod(); // updates the scores; called in each frame
    void OnTrackPointCrossed();
    void NearMissed(); // also called after a hard crash into a wall
    void GetAverageRacerPercentage(float& airbornePercent, float& driftPercent, float& nearMissPercent) const;
    void UpdateAvgScorePercentAtReconnection(float airborneScore, float drifterScore, float nearMissScore); // restores the scores

private:
    struct TrackPose {
        Vector3 position;
        float yaw = 0; // degrees
    };
    TrackPose PoseOnTrack(size_t startIndex, float distance) const; // distance: metres along the track from the start point
    void CheckDrift();
    void CheckAirborne();
};

// Gives access to the local car's scores and their limits, and contains the geometry for positions relative to track points. All geometry
// functions ignore height. Angles are in degrees from 0 to 360: 0 is the direction of the x axis, 90 that of the z axis.
class ScoreManager : public Component {
public:
    static inline Ref<ScoreManager> instance;
    Ref<PerfectRacerScript> racerScript;
    Ref<ScoreDisplay> scoreDisplay;             // belongs to the local car
    float maxDriftTimeForThisMap = 20;          // seconds; TrackpointsManager multiplies the value by the number of laps
    float driftMaxTimeWithinTrackpoints = 1.5f; // seconds; a drift only counts if the car reaches the next track point within this time
    float maxAirborneTime = 10;                 // seconds in the air per lap that give an airborne score of 100 %
    int currentTrackpointIndex = 0;             // the track point that the local car is heading for

    // Returns the direction from point2 to point1.
    static float AngleCalculator(const SceneObject& point1, const SceneObject& point2);
    static float AngleCalculator(Vector3 point1, Vector3 point2);
    // Returns true if the car is beyond a track point. The angles are the directions from the track point to the next one and to the car.
    static bool TrackpointCrossedCheck(float trackpointToForward, float trackpointToCar);
    // Returns true if the car is beside the straight line between the two track points, at most 50 m away from the line.
    static bool TrackpointCrossedCheck(Vector3 carPos, Vector3 currentTrackPoint, Vector3 nextTrackPoint);
    // Returns true if the car is on the outside of a bend, where the areas of the test above leave a gap. nextTrackPoint is the corner of the
    // bend. The angles are the directions of the track before and after the corner.
    static bool TrackpointCrossedCheck_Triangle(float trackpointToForward, float trackpointToForwardNext, Vector3 carPos, Vector3 nextTrackPoint);
    // Returns the distance between the track point and the car, or minimumDistance if that is smaller.
    static float TrackpointDistanceCalculator(const SceneObject& trackpoint, const SceneObject& car, float minimumDistance);
    static float DistanceBetweenTwoVectorsXZ(Vector3 a, Vector3 b);
    static float areaOfTriangle(Vector3 a, Vector3 b, Vector3 c);

    void Describe(Fields& fields) override;
    void Created() override;
};

} // namespace zento
