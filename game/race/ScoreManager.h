#pragma once
#include "game/Game.h"

#include <array>

namespace zento {

class ScoreDisplay;

// Follows the local car round the track, and scores how it is driven. One of a race scene.
class PerfectRacerScript : public Component {
public:
    // ---- where it is ----
    std::vector<Ref<SceneObject>> trackpoints; // in driving order; each faces down the track
    std::vector<float> trackpointDistance;     // m from each point to the next
    int currentTrackpointIndex = 0;            // the one that the car is heading for
    int previousTrackpointIndex = 0, nextTrackpointIndex = 1;
    float peviousTrackpointDistanceFromStart = 0; // m, over all laps

    // ---- how it is driven ----
    float trackpointReachingTimer = 0;
    float avgDriftPercentage = 0, avgAirbornePercentage = 0, avgNearMissPercentage = 100;
    float scoreDriftTimer = 0, scoreAirborneTimer = 0; // s on the pop-ups
    float driftTimer = 0, airborneTimer = 0, prevAirborneTime = 0;
    int nearMissCount = 0;

    // Where the track leads, from beside a place on, within so many metres.
    struct Movement {
        Vector3 trackOffset; // m
        float turn = 0;      // degrees to the right
    };
    Movement MovementAlongTrack(Vector3 place, float metres) const;
    size_t NearestPointIndex(Vector3 place) const;

    void ValuesAssigner(const std::vector<Ref<SceneObject>>& points);
    void DistanceSetter();
    void UpdateCurrentTrackPointIndex(int index, int nextIndex);
    void UpdateDistance();

    void UpdateMethod();
    void OnTrackPointCrossed();
    void NearMissed();
    void GetAverageRacerPercentage(float& airbornePercent, float& driftPercent, float& nearMissPercent) const;
    void UpdateAvgScorePercentAtReconnection(float airborneScore, float drifterScore, float nearMissScore);

private:
    void CheckDrift();
    void CheckAirborne();
};

// The geometry of track points, in the horizontal plane. Bearings are degrees from +x towards +z, 0 to 360.
class ScoreManager : public Component {
public:
    static inline Ref<ScoreManager> instance;
    Ref<PerfectRacerScript> racerScript;
    Ref<ScoreDisplay> scoreDisplay;                                                                // the car's
    float maxDriftTimeForThisMap = 20, driftMaxTimeWithinTrackpoints = 1.5f, maxAirborneTime = 10; // s
    int currentTrackpointIndex = 0;

    static float AngleCalculator(const SceneObject& point1, const SceneObject& point2); // of point1, seen from point2
    static float AngleCalculator(Vector3 point1, Vector3 point2);
    static bool TrackpointCrossedCheck(float trackpointToForward, float trackpointToCar);                  // is the car beyond the point?
    static bool TrackpointCrossedCheck(Vector3 carPos, Vector3 currentTrackPoint, Vector3 nextTrackPoint); // on that segment?
    static bool TrackpointCrossedCheck_Triangle(float trackpointToForward, float trackpointToForwardNext, Vector3 carPos, Vector3 nextTrackPoint);
    static float TrackpointDistanceCalculator(const SceneObject& trackpoint, const SceneObject& car, float minimumDistance);
    static float DistanceBetweenTwoVectorsXZ(Vector3 a, Vector3 b);
    static float areaOfTriangle(Vector3 a, Vector3 b, Vector3 c);

    void Describe(Fields& fields) override;
    void Created() override;
};

} // namespace zento
