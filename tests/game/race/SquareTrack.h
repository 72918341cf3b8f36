#pragma once
#include "game/race/CheckPointLoop.h"

namespace zento {

constexpr float squareSide = 400; // m

// Returns the position on the square track that is this far from the start, in metres. Seen from above, the racers drive anticlockwise, first
// along the x axis. The corners are at 0, 400, 800 and 1200 m.
inline Vector3 PositionOnSquareTrack(float distance) {
    if (distance < squareSide) return {distance, 0, 0};
    if (distance < 2 * squareSide) return {squareSide, 0, distance - squareSide};
    if (distance < 3 * squareSide) return {3 * squareSide - distance, 0, squareSide};
    return {0, 0, 4 * squareSide - distance};
}

// Creates a checkpoint at each corner of the square track.
inline CheckPointLoop MakeSquareTrack() {
    const struct {
        Vector3 position;
        CheckPointType type;
    } corners[] = {
        {{0, 0, 0}, CheckPointType::Z_AXIS},
        {{squareSide, 0, 0}, CheckPointType::X_AXIS},
        {{squareSide, 0, squareSide}, CheckPointType::Z_AXIS},
        {{0, 0, squareSide}, CheckPointType::X_AXIS},
    };
    CheckPointLoop checkPoints;
    for (const auto& corner : corners) {
        CheckPoint& checkPoint = World::CreateObject("CheckPoint").Add<CheckPoint>();
        checkPoint.checkPointType = corner.type;
        checkPoint.transform.SetPosition(corner.position);
        checkPoints.emplace_back(&checkPoint);
    }
    return checkPoints;
}

} // namespace zento
