#pragma once
#include "game/core/ui/Screen_Base.h"
#include "game/multiplayer/RaceRecords.h"

namespace zento {

// The waiting room between the race button and the race.
class MatchMakingScreen : public Screen_Base {
public:
    void UpdatePrivateRaceRoomId(const std::string& roomID, bool isHost);
    void UpdatePrivateRaceHost(bool isHost);
    void OnPlayersJoin(const MMData& record); // who has joined
};

} // namespace zento
