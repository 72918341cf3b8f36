#pragma once
#include "game/Game.h"

namespace zento {

// One of the sets of points that a track can be driven by.
struct TrackpointsSlot {
    Ref<SceneObject> slotGO;
    std::vector<Ref<SceneObject>> trackpoints;
    Ref<SceneObject> trackModifiersGO;
    void Describe(Fields& fields) { fields("slotGO", slotGO)("trackpoints", trackpoints)("trackModifiersGO", trackModifiersGO); }
};

// On the track's content.
class TrackDataStorage : public Component {
public:
    std::vector<Ref<SceneObject>> racerTrackpoints; // those of the race
    Vector2 preResultUIMapAnchorPosition;
    std::vector<TrackpointsSlot> trackpointsSlot;

    void SetTrackpointsSlot(int slotId); // from 1; the others go
    void Describe(Fields& fields) override;
};

// Moves the local car's track point on as it passes them, and keeps the race clock.
class TrackpointsManager : public Component {
public:
    Ref<TrackDataStorage> trackpointsData;
    int trackIndex = 0;
    int currentTrackpointIndex = 0, nextTrackpointIndex = 1;
    float angleBetweenForwardAndTrackpoint = 0, angleBetweenCarAndTrackpoint = 0;
    float syncTime = 0, overallTime = 0; // s
    int totalTrackPointsCount = 0;
    int prevIndex = 0;

    void UpdateTrackIndex_SpawPointAndFinishLineObj(int index, SceneObject& spawnPoint, SceneObject& finishLine, TrackDataStorage& trackData);
    void AssignTrackpoints(SceneObject& car); // once a race
    void GetTrackPointIndex(Vector3 pos);
    void FetchedTrackPointIndex(int index, int count);
    void UpdateMethod();
    void ResetCurrentTrackpointIndex();
    void GetExtraScoreValuesAtRaceEnd(float& drift, float& airborne, float& nearMiss) const;
    void UpdateScorePercentagesAtReconnection(float drift, float airborne, float nearMiss);
    void GetMiniMapUIAnchorPosition(Vector2& pos) const;
    bool IsCarInitialPositionIsInTrack(int expectedIndex, SceneObject& carNode, Vector3 carPos);

private:
    void ReportProgress(); // to the race server
};

} // namespace zento
