#pragma once
#include "game/multiplayer/FriendConnectionStatus.h"

namespace zento {

// What the profile of a player asks of the row that it was opened from. It is about that player, whoever the row shows by then.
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
