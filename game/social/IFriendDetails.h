#pragma once
#include "game/multiplayer/FriendConnectionStatus.h"

namespace zento {

// A row of a list of players, as the profile of that player calls it.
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
