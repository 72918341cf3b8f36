#pragma once
#include "game/Game.h"
#include "game/online/records/MultiplayerRaceDetails.h"

// What the core calls of the multiplayer race. While it is missing, its `instance` is none.
namespace zento {

// The client of the race server.
class MySocketManager : public Component {
public:
    static inline Ref<MySocketManager> instance;
    std::string roomId; // of the current race
    virtual int GetRaceMode() const { return 0; } // as the race server counts
    virtual void CloseSocketConnection() = 0;
    virtual void Connect_FriendsList_Socket() {}
    virtual void StartMultiplayerRace(const MultiplayerRaceDetails& /*details*/, bool /*isContinueFromPopup*/, bool /*isPRHost*/) {}
};

} // namespace zento
