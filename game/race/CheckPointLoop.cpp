#include "game/race/CheckPointLoop.h"

#include "engine/data/Log.h"
#include "game/race/ScoreManager.h"

#include <cmath>

namespace zento {

CheckPointLoop ActivateCheckPoints(int trackID) {
    CheckPointLoop checkPoints;
    for (CheckPointsManager* track : World::FindComponents<CheckPointsManager>(true)) {
        if (track->trackID != trackID) {
            World::Destroy(&track->object);
            continue;
        }
        track->object.SetActive(true);
        checkPoints = track->GetCheckPoints();
    }
    if (checkPoints.size() < 2) LogWarning("Track ", trackID, " has no checkpoints, so that places stay as they are");
    return checkPoints;
}

bool HasPassed(const CheckPointLoop& checkPoints, int index, Vector3 car) {
    const size_t next = size_t(index + 1) % checkPoints.size();
    return ScoreManager::TrackpointCrossedCheck(car, checkPoints[size_t(index)]->transform.Position(), checkPoints[next]->transform.Position());
}

int GetTrackPointIndex(const CheckPointLoop& checkPoints, Vector3 car) {
    const int count = int(checkPoints.size());
    const auto at = [&](int i) { return checkPoints[size_t(i % count)]->transform.Position(); };
    int result = 0;
    bool isFound = false;
    for (int i = 0; i < count; ++i) {
        const int next = (i + 1) % count;
        if (HasPassed(checkPoints, i, car)) {
            isFound = true;
            result = next;
            continue;
        }
        if (isFound) break; // the end of the first run of segments that hold it
        const float forward = ScoreManager::AngleCalculator(at(next), at(i)), after = ScoreManager::AngleCalculator(at(next + 1), at(next));
        isFound = std::abs(forward - after) > 0.1f && ScoreManager::TrackpointCrossedCheck_Triangle(forward, after, car, at(next));
        if (isFound) result = next;
    }
    return result;
}

float DistanceTo(const CheckPoint& checkPoint, Vector3 car) {
    const Vector3 way = checkPoint.transform.Position() - car;
    return std::abs(checkPoint.checkPointType == CheckPointType::Z_AXIS ? way.z : way.x);
}

} // namespace zento
