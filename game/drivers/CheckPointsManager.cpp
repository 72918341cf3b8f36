/*
 * Registers and describes the checkpoint components, and builds a track's list of checkpoints from
 * the manager's child objects each time it is requested.
 */
#include "game/drivers/CheckPointsManager.h"

namespace zento {

static const RegisterComponent<CheckPoint> checkPoint("CheckPoint");
static const RegisterComponent<CheckPointsManager> checkPointsManager("CheckPointsManager");

std::span<const EnumName> NamesOf(CheckPointType) {
    static constexpr EnumName names[] = {{0, "X_AXIS"}, {1, "Z_AXIS"}};
    return names;
}

void CheckPoint::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("checkPointType", checkPointType);
}

void CheckPointsManager::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("trackID", trackID);
}

const std::vector<Ref<CheckPoint>>& CheckPointsManager::GetCheckPoints() {
    // Without this, a second call would list the children twice. Callers get a reference to this
    // one vector, so the next call changes what they hold.
    checkPoints.clear();
    for (const SceneObject* child : object.Children()) checkPoints.emplace_back(child->Get<CheckPoint>());
    return checkPoints;
}

} // namespace zento
