#pragma once
#include "game/Game.h"

namespace zento {

// When the screen of a race looks at the racers anew: their order, their rows, their icons on the map.
class RaceIntervals {
public:
    explicit RaceIntervals(float maxTransitionCheckInterval) : maxTransitionCheckInterval(maxTransitionCheckInterval) {}

    // Every frame of the race. `rankPlayers` tells the local racer's place.
    void Update(const std::function<int()>& rankPlayers, const Action& showPlaces, const Action& showMap);
    void Reset() { playerRankingInterval = transitionCheckInterval = miniMapInterval = 0; }

private:
    float playerRankingInterval = 0, transitionCheckInterval = 0, miniMapInterval = 0; // s since the last time
    float maxTransitionCheckInterval, maxMiniMapInterval = 0.05f;
};

} // namespace zento
