#pragma once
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

class FriendsScreen : public Screen_Base {
public:
    virtual void UpdateDataReceivedFromNotification(const FriendInfo& info) = 0;
    virtual void GetChat(int /*userId*/, Friends_ListData<ChatMessageDetails>& /*chat*/) {} // adds what is known of it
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
