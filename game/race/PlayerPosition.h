#pragma once
#include "engine/ui/WorldText.h"
#include "game/Game.h"

namespace zento {

// How far a car of the race has come.
struct PlayerPosition {
    Ref<SceneObject> playerTransform; // none while its car is not there
    std::string playerId, playerName;
    int playerJoinOrder = 0;
    int currentLapIndex = 1;
    bool raceCompleted = false;
    float raceCompletionTime = 0;          // s; until it has completed the race, when it went over the last line here
    float distanceFromStart = 0;           // m
    int checkPointIndex = 0;               // the one it is heading for
    int currentRank = 0;                   // 1 is the first
    float distanceToCheckPoint = 0;        // m, along the checkpoint's axis
    bool isTrackPointIndexUpdated = false; // its checkpoint is known
    bool isAwaited = false;                // it is the last one known, until the racer is heard again
    Ref<WorldText> playerRank3DText;       // over the car

    bool HasPlace() const { return isTrackPointIndexUpdated || isAwaited; }
    bool IsOverTheLine() const { return raceCompleted || raceCompletionTime > 0; }
    void SetCurrentCheckPointIndex(int index) {
        checkPointIndex = index;
        CheckAndUpdateEmojiCheckPoint();
    }
    void CheckAndUpdateEmojiCheckPoint() const; // emojis float along the road of the racer who is watched

    void Assign3DTextRef(WorldText* text, int rank, int maxPlayers) {
        playerRank3DText = text;
        ShowRank(rank, maxPlayers);
    }
    void ShowRank(int rank, int maxPlayers) const {
        if (playerRank3DText) playerRank3DText->SetText(std::to_string(rank) + "/" + std::to_string(maxPlayers));
    }
};

} // namespace zento
