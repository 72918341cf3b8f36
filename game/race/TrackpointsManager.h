#pragma once
#include "game/Game.h"

namespace zento {

// A variant of a track, with its own barriers on the road and its own driving line around them.
struct TrackpointsSlot {
    Ref<SceneObject> slotGO;                   // contains everything that only this variant needs
    std::vector<Ref<SceneObject>> trackpoints; // the driving line
    Ref<SceneObject> trackModifiersGO;         // the barriers
    void Describe(Fields& fields) { fields("slotGO", slotGO)("trackpoints", trackpoints)("trackModifiersGO", trackModifiersGO); }
};

// Part of the track's content. Provides the track points for the race.
class TrackDataStorage : public Component {
public:
    std::vector<Ref<SceneObject>> racerTrackpoints; // the track points of the chosen variant, in driving order; the loop is closed
    Vector2 preResultUIMapAnchorPosition;           // position of the map on WaitingForResultScreen
    std::vector<TrackpointsSlot> trackpointsSlot;   // all variants; empty after SetTrackpointsSlot

    void SetTrackpointsSlot(int slotId); // chooses a variant, counted from 1, and destroys the others
    void Describe(Fields& fields) override;
};

// Follows the local car from one track point to the next. Also measures the race time, and reports the player's progress to the race server.
class TrackpointsManager : public Component {
public:
    Ref<TrackDataStorage> trackpointsData;
    int trackIndex = 0;
    int currentTrackpointIndex = 0; // the track point that the local car is heading for
    int nextTrackpointIndex = 1;    // the track point after the current one
    int totalTrackPointsCount = 0;
    int prevIndex = 0; // the track point before the one that IsCarInitialPositionIsInTrack has checked

    // Directions from the current track point to the next one and to the car, in degrees. See ScoreManager::AngleCalculator.
    float angleBetweenForwardAndTrackpoint = 0, angleBetweenCarAndTrackpoint = 0;

    float syncTime = 0;    // seconds since the last report to the race server
    float overallTime = 0; // seconds since the start of the race; in multiplayer races, since the start of the countdown

    // Places `spawnPoint` at the first track point and `finishLine` at the last one.
    void UpdateTrackIndex_SpawPointAndFinishLineObj(int index, SceneObject& spawnPoint, SceneObject& finishLine, TrackDataStorage& trackData);
    void AssignTrackpoints(SceneObject& car);          // prepares the laps and scores; call this only once for each race
    void GetTrackPointIndex(Vector3 pos);              // finds the current track point for a car at this position
    void FetchedTrackPointIndex(int index, int count); // sets the current track point
    void UpdateMethod();                               // called in each frame of the race
    void ResetCurrentTrackpointIndex();                // called when the car has crossed the finish line
    void GetExtraScoreValuesAtRaceEnd(float& drift, float& airborne, float& nearMiss) const;
    void UpdateScorePercentagesAtReconnection(float drift, float airborne, float nearMiss);
    void GetMiniMapUIAnchorPosition(Vector2& pos) const;
    // Returns true if carPos is between the expected track point and the one before it. If not, moves the car to the earlier of these two points.
    bool IsCarInitialPositionIsInTrack(int expectedIndex, SceneObject& car, Vector3 carPos);

private:
    void PassTrackpointIfCrossed();
    void ReportProgressToServer();
};

} // namespace zento
