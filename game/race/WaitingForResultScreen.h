#pragma once
#include "game/core/ui/Screen_Base.h"
#include "game/multiplayer/RaceRecords.h"

namespace zento {

// Between the player's own finish and the result: the places, the map, and a look at who still races.
class WaitingForResultScreen : public Screen_Base {
public:
    void OnReceiveRaceCompletedEventAcknowledment(const std::vector<RaceCompletedPlayers>& finishers);
    void OnReceiveRaceCompletedEventAcknowledment(const std::vector<LapData>& laps); // back in a race that was finished before
    void UpdateMethod(); // every frame, by the race
    void UpdateRaceTimer();
    void UpdatePlayerFinishTimeText(int index, float finishTime);
    void SetConnectionStatus(int index, bool status);
    void AddtoList(int index);
    void UpdatePlayersDisconnectionStatus(bool status);
    void OnOpponentDisconnected(int jo);
};

} // namespace zento
