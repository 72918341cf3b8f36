#pragma once
#include "engine/ui/WorldText.h"
#include "game/Game.h"

namespace zento {

// One racer in the ranking.
struct PlayerPosition {
    Ref<SceneObject> playerTransform; // the car; none while it is not loaded
    std::string playerId, playerName;
    int playerJoinOrder = 0;
    int currentLapIndex = 1;
    bool raceCompleted = false;
    float raceCompletionTime = 0; // s
    float distanceFromStart = 0;  // m
    int checkPointIndex = 0;      // that the racer is heading for
    int currentRank = 0;          // from 1
    float distanceToCheckPoint = 0; // m, along the checkpoint's axis
    bool isTrackPointIndexUpdated = false; // `checkPointIndex` is known
    Ref<WorldText> playerRank3DText;  // over the car
};

} // namespace zento
