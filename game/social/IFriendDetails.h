#pragma once
#include "game/multiplayer/FriendConnectionStatus.h"

namespace zento {

// Connects the profile of a player with the row in the friends lists that opened the profile. The row sends the requests for the profile's
// buttons. The requests always concern the player in the profile, even if the row has been reused for another player.
class IFriendDetails {
public:
    virtual ~IFriendDetails() = default;
    virtual void OnClick_Add_Or_Remove_Friend() = 0;
    virtual void OnClick_Accept_Request() = 0;
    virtual void OnClick_UnBlockButton() = 0;
    virtual void OnClick_BlockButton() = 0;
    virtual void UpdateFriendConnectionStatus(FriendConnectionStatus status) = 0;
};

} // namespace zento
