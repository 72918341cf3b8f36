#pragma once
#include "game/race/CheckPointLoop.h"

namespace zento {

// Creates four checkpoints at the corners of a square with sides of 400 m. Seen from above, the racers drive anticlockwise, first along the x
// axis.
inline CheckPointLoop MakeSquareTrack() {
    const struct {
        Vector3 position;
        CheckPointType type;
    } corners[] = {
        {{0, 0, 0}, CheckPointType::Z_AXIS},
        {{400, 0, 0}, CheckPointType::X_AXIS},
        {{400, 0, 400}, CheckPointType::Z_AXIS},
        {{0, 0, 400}, CheckPointType::X_AXIS},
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
