#pragma once
#include "game/Game.h"

#include <span>

namespace zento {

enum class CheckPointType : int { X_AXIS = 0, Z_AXIS = 1 };
std::span<const EnumName> NamesOf(CheckPointType);

class CheckPoint : public Component {
public:
    CheckPointType checkPointType = CheckPointType::X_AXIS; // the world axis along which racers are measured to it
    void Describe(Fields& fields) override;
};

// The checkpoints that places in a race are told by, as children in driving order. A map has one for each track.
class CheckPointsManager : public Component {
public:
    int trackID = 0; // as GameManager counts them
    std::vector<Ref<CheckPoint>> checkPoints;

    const std::vector<Ref<CheckPoint>>& GetCheckPoints();
    void Describe(Fields& fields) override;
};

} // namespace zento
