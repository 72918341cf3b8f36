#pragma once
#include "engine/time/Routine.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/FriendRecords.h"

// What the core calls of the friends features. While one is missing, its reference is none.
namespace zento {

class FriendsScreen : public Screen_Base {
public:
    virtual void UpdateDataReceivedFromNotification(const FriendInfo& info) = 0;
    virtual void GetChat(int /*userId*/, Friends_ListData<ChatMessageDetails>& /*chat*/) {} // adds what is known of it
};

class Opponent_playerInfo : public Screen_Base {
public:
    OpponentProfileInfo info;
    bool isResult = false; // opened from a race's result, which knows the token for a report
    virtual void UpdateStatus(int userId, FriendConnectionStatus status, int isBlocked) = 0;
};

// The HUD's choice of emojis.
class EmojiTaunt : public Component {
public:
    virtual void TurnOffHandle() {}
    virtual Routine StartButtonCoolDown() { co_return; }
    virtual void UpdateCheckPointTransform(SceneObject* /*current*/, SceneObject* /*previous*/) {} // the road that they float along
};

// The draggable friends button over the menus.
class FriendsConnectFloatingScript : public Component {
public:
    virtual void SetToggleIconState(FloaterIconState state) = 0;
    virtual void Show(bool status) = 0;
    virtual void OnClick_FriendsScreenButton(int /*tab*/) {}
    virtual void OnScreenResolutionChanged(float resFactor) = 0;
};

} // namespace zento
