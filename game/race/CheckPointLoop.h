#pragma once
#include "game/drivers/CheckPointsManager.h"

// Where cars are on the closed loop of checkpoints that the places of a race are told by.
namespace zento {

using CheckPointLoop = std::vector<Ref<CheckPoint>>;

CheckPointLoop ActivateCheckPoints(int trackID);                           // those of the other tracks go
bool HasPassed(const CheckPointLoop& checkPoints, int index, Vector3 car); // between this one and the next
int GetTrackPointIndex(const CheckPointLoop& checkPoints, Vector3 car);    // the one it is heading for; 0 when it is off the track
float DistanceTo(const CheckPoint& checkPoint, Vector3 car);               // m, along the checkpoint's axis

} // namespace zento
