#pragma once
#include "engine/time/Routine.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/FriendRecords.h"

// What the core calls of the friends features. While one is missing, its reference is none.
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

class Opponent_playerInfo : public Screen_Base {
public:
    OpponentProfileInfo info;
    bool isResult = false; // opened from a race's result, which knows the token for a report
    virtual void CacheProfileInfoDetails(const OpponentProfileInfo& info, IFriendDetails* detailsScript) = 0; // the row, or none
    virtual void UpdateStatus(int userId, FriendConnectionStatus status, int isBlocked) = 0;
};

// The HUD's choice of emojis.
class EmojiTaunt : public Component {
public:
    virtual void TurnOffHandle() {}
    virtual Routine StartButtonCoolDown() { co_return; }
    virtual void UpdateCheckPointTransform(SceneObject* /*current*/, SceneObject* /*previous*/) {} // the road that they float along
};

} // namespace zento
