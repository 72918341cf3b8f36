#pragma once
#include "game/Game.h"

#include <span>

namespace zento {

enum class CheckPointType : int { X_AXIS = 0, Z_AXIS = 1 };
std::span<const EnumName> NamesOf(CheckPointType);

class CheckPoint : public Component {
public:
    CheckPointType checkPointType = CheckPointType::X_AXIS; // the distance of a racer to this checkpoint is measured along this world axis
    void Describe(Fields& fields) override;
};

// The checkpoints of one track. They determine the ranks of the racers. The checkpoints are child objects in driving order.
class CheckPointsManager : public Component {
public:
    int trackID = 0; // used in races in which GameManager::trackID has the same value
    std::vector<Ref<CheckPoint>> checkPoints;

    const std::vector<Ref<CheckPoint>>& GetCheckPoints(); // updates checkPoints and returns them
    void Describe(Fields& fields) override;
};

} // namespace zento
