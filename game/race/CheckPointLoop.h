#pragma once
#include "game/drivers/CheckPointsManager.h"

// The checkpoints of a track form a closed loop. The race HUDs rank the racers by their progress along this loop.
namespace zento {

using CheckPointLoop = std::vector<Ref<CheckPoint>>;

// Activates the checkpoints of this track and returns them. Destroys the checkpoints of all other tracks.
CheckPointLoop SelectCheckPointsOfTrack(int trackID);

// Returns true if the position is on the part of the track between this checkpoint and the next one.
bool IsOnSegmentAfter(const CheckPointLoop& checkPoints, int checkPointIndex, Vector3 position);

// Returns the index of the next checkpoint for a car at this position, or 0 if the position isn't on the track.
int GetTrackPointIndex(const CheckPointLoop& checkPoints, Vector3 position);

// Returns the distance in metres, measured only along the checkpoint's axis (x or z).
float DistanceAlongAxis(const CheckPoint& checkPoint, Vector3 position);

} // namespace zento
