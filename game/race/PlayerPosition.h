#pragma once
#include "engine/ui/WorldText.h"
#include "game/Game.h"

namespace zento {

// The progress and rank of one car in a race.
struct PlayerPosition {
    Ref<SceneObject> playerTransform; // the car; null if the car was removed, for example because the racer has lost the connection
    std::string playerId, playerName;
    int playerJoinOrder = 0; // the racer's number in the race
    int currentLapIndex = 1; // the current lap, from 1
    bool raceCompleted = false;
    // Finish time in seconds. While raceCompleted is false, a value above 0 means that the car has crossed the finish line on this client, but
    // the race server hasn't confirmed the finish yet.
    float raceCompletionTime = 0;
    float distanceFromStart = 0;           // metres
    int checkPointIndex = 0;               // the checkpoint that the car is heading for
    int currentRank = 0;                   // from 1
    float distanceToCheckPoint = 0;        // metres along the x or z axis, depending on the checkpoint
    bool isTrackPointIndexUpdated = false; // true if checkPointIndex is up to date
    bool hasOldCheckPoint = false;         // true if checkPointIndex was known before this client last reconnected
    Ref<WorldText> playerRank3DText;       // the rank above the car

    // Returns true if checkPointIndex can be used to rank the racer.
    bool HasKnownCheckPoint() const { return isTrackPointIndexUpdated || hasOldCheckPoint; }
    // Returns true if the car has finished, even if the race server hasn't confirmed the finish yet.
    bool HasCrossedFinishLine() const { return raceCompleted || raceCompletionTime > 0; }
    void SetCurrentCheckPointIndex(int index) {
        checkPointIndex = index;
        CheckAndUpdateEmojiCheckPoint();
    }
    // If the camera follows this racer, moves the emojis that float above the road to the racer's checkpoint.
    void CheckAndUpdateEmojiCheckPoint() const;

    void Assign3DTextRef(WorldText* text, int rank, int maxPlayers) {
        playerRank3DText = text;
        ShowRank(rank, maxPlayers);
    }
    void ShowRank(int rank, int maxPlayers) const {
        if (playerRank3DText) playerRank3DText->SetText(std::to_string(rank) + "/" + std::to_string(maxPlayers));
    }
};

} // namespace zento
