#pragma once
#include "engine/data/Fields.h"

#include <vector>

namespace zento {

struct StoryModeLvlStarData {
    int currentLvlIndex = 0;
    int lastUnlockedNodeIndex = 0;
    std::vector<std::vector<int>> stars; // by chapter and level

    StoryModeLvlStarData() = default;
    explicit StoryModeLvlStarData(int capacity) { stars.reserve(size_t(capacity > 0 ? capacity : 0)); }
    void Describe(engine::Fields& fields) { fields("currentLvlIndex", currentLvlIndex)("lastUnlockedNodeIndex", lastUnlockedNodeIndex)("stars", stars); }
};

} // namespace zento
