#pragma once
#include "engine/data/Fields.h"

#include <vector>

namespace zento {

// The player's progress in the story.
struct StoryModeLvlStarData {
    int currentLvlIndex = 0;             // the current chapter
    int lastUnlockedNodeIndex = 0;       // the latest level of that chapter that the player can play
    std::vector<std::vector<int>> stars; // stars that the player has won, indexed by chapter and level

    StoryModeLvlStarData() = default;
    explicit StoryModeLvlStarData(int capacity) { stars.reserve(size_t(capacity > 0 ? capacity : 0)); }
    void Describe(engine::Fields& fields) { fields("currentLvlIndex", currentLvlIndex)("lastUnlockedNodeIndex", lastUnlockedNodeIndex)("stars", stars); }
};

} // namespace zento
