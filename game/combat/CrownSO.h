#pragma once
#include "game/Game.h"

namespace zento {

enum class CrownPriority : int { None = 0, First = 1, Second = 2, Third = 3 };

struct PositionNodeIndex {
    Vector3 position; // from the handler
    int index = 0;    // its place in its list
    void Describe(Fields& fields) { fields("position", position)("index", index); }
};

struct CrownPositionList {
    std::string name;
    std::vector<PositionNodeIndex> positionNodeIndex;
    void Describe(Fields& fields) { fields("name", name)("positionNodeIndex", positionNodeIndex); }
};

// Where crowns can lie: a list for each priority from First on. The built-in "CrownPosition".
struct CrownSO : DataAsset<CrownSO> {
    std::vector<CrownPositionList> positionList;
    void Describe(Fields& fields) { fields("positionList", positionList); }
};

} // namespace zento
