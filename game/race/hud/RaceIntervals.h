#pragma once
#include "game/Game.h"

namespace zento {

// Decides in each frame which parts of the race HUD are updated: the ranks, the rows of the ranking, and the icons on the minimap.
class RaceIntervals {
public:
    explicit RaceIntervals(float maxTransitionCheckInterval) : maxTransitionCheckInterval(maxTransitionCheckInterval) {}

    // Runs the actions that are due. Call this in each frame of the race. `updateRanks` returns the local player's rank.
    void Update(const std::function<int()>& updateRanks, const Action& updateRows, const Action& updateMiniMap);
    void Reset() {
        playerRankingInterval = 0;
        transitionCheckInterval = 0;
        miniMapInterval = 0;
    }

private:
    // ---- seconds since the last update of the ranks, the rows and the minimap ----
    float playerRankingInterval = 0;
    float transitionCheckInterval = 0;
    float miniMapInterval = 0;

    // ---- seconds between two updates; GameManager::sortingRefreshRate is the interval for the ranks ----
    float maxTransitionCheckInterval;
    float maxMiniMapInterval = 0.05f;
};

} // namespace zento
