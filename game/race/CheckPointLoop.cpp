/*
 * Picks the checkpoints of one track and finds where a position lies on their closed loop, in
 * which the first checkpoint follows the last. A position is described by the checkpoint at the
 * end of its segment; ScoreManager does the geometry.
 */
#include "game/race/CheckPointLoop.h"

#include "engine/data/Log.h"
#include "game/race/ScoreManager.h"

#include <cmath>

namespace zento {

CheckPointLoop SelectCheckPointsOfTrack(int trackID) {
    CheckPointLoop checkPoints;
    for (CheckPointsManager* track : World::FindComponents<CheckPointsManager>(true)) {
        if (track->trackID != trackID) {
            // Other tracks are removed from the world, not just hidden, so a later call can't
            // switch to one of them.
            World::Destroy(&track->object);
            continue;
        }
        track->object.SetActive(true);
        checkPoints = track->GetCheckPoints();
    }
    // A single checkpoint counts as none here, because its segment would end where it starts.
    if (checkPoints.size() < 2) LogWarning("Track ", trackID, " has no checkpoints, so the ranking will not change");
    return checkPoints;
}

// The loop must not be empty, and the index must be within it. With 5 checkpoints, index 4 leads
// to 5 % 5 = 0.
bool IsOnSegmentAfter(const CheckPointLoop& checkPoints, int checkPointIndex, Vector3 position) {
    const size_t nextIndex = size_t(checkPointIndex + 1) % checkPoints.size();
    const Vector3 start = checkPoints[size_t(checkPointIndex)]->transform.Position();
    const Vector3 end = checkPoints[nextIndex]->transform.Position();
    return ScoreManager::TrackpointCrossedCheck(position, start, end);
}

// The segments between the checkpoints are rectangles, so there is a gap between two of them on the outside of a bend. Returns true if the
// position is in the gap at this checkpoint.
static bool IsOnOutsideOfBend(const CheckPointLoop& checkPoints, int checkPointIndex, Vector3 position) {
    const size_t count = checkPoints.size();
    // Adding count first keeps the unsigned index from wrapping below zero: with 5 checkpoints,
    // index 0 gives (0 + 5 - 1) % 5 = 4.
    const Vector3 previous = checkPoints[(size_t(checkPointIndex) + count - 1) % count]->transform.Position();
    const Vector3 corner = checkPoints[size_t(checkPointIndex)]->transform.Position();
    const Vector3 next = checkPoints[(size_t(checkPointIndex) + 1) % count]->transform.Position();
    const float directionBefore = ScoreManager::AngleCalculator(corner, previous);
    const float directionAfter = ScoreManager::AngleCalculator(next, corner);
    constexpr float minBend = 0.1f; // degrees
    const bool isBend = std::abs(directionBefore - directionAfter) > minBend;
    return isBend && ScoreManager::TrackpointCrossedCheck_Triangle(directionBefore, directionAfter, position, corner);
}

// Returns 0 for an empty loop and for a position that is found nowhere, which is also the result
// on the last segment.
int GetTrackPointIndex(const CheckPointLoop& checkPoints, Vector3 position) {
    const int count = int(checkPoints.size());
    int nextCheckPoint = 0;
    bool isFound = false;
    for (int segmentStart = 0; segmentStart < count; ++segmentStart) {
        const int segmentEnd = (segmentStart + 1) % count;
        if (IsOnSegmentAfter(checkPoints, segmentStart, position)) {
            isFound = true;
            // Keep looking, since the next segment may contain the position too. If segments 1 and
            // 2 of 5 do, the result goes from 2 to 3, and the miss on segment 3 ends the search.
            nextCheckPoint = segmentEnd;
        } else if (isFound) {
            break; // neighbouring segments overlap; the result is the end of the last segment that contains the position
        } else if (IsOnOutsideOfBend(checkPoints, segmentEnd, position)) {
            isFound = true;
            nextCheckPoint = segmentEnd;
        }
    }
    return nextCheckPoint;
}

// Ignores height and sideways offset, and is the same before and behind the checkpoint: z values
// of 50 and 42 on the Z axis give 8.
float DistanceAlongAxis(const CheckPoint& checkPoint, Vector3 position) {
    const Vector3 offset = checkPoint.transform.Position() - position;
    return std::abs(checkPoint.checkPointType == CheckPointType::Z_AXIS ? offset.z : offset.x);
}

} // namespace zento
