#pragma once
#include "game/Game.h"

namespace zento {

enum class CrownPriority : int { None = 0, First = 1, Second = 2, Third = 3 };

struct PositionNodeIndex {
    Vector3 position; // relative to the CrownHandler
    int index = 0;    // index of this position in its list
    void Describe(Fields& fields) { fields("position", position)("index", index); }
};

struct CrownPositionList {
    std::string name;
    std::vector<PositionNodeIndex> positionNodeIndex;
    void Describe(Fields& fields) { fields("name", name)("positionNodeIndex", positionNodeIndex); }
};

// All possible positions of crowns. There is one list for each priority, starting with First. Loaded from the built-in asset
// "CrownPosition".
struct CrownSO : DataAsset<CrownSO> {
    std::vector<CrownPositionList> positionList;
    void Describe(Fields& fields) { fields("positionList", positionList); }
};

} // namespace zento
