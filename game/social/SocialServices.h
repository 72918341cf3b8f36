#pragma once
#include "game/core/ui/ScreensManager.h"

// What the core calls of the friends features. While one is missing, its reference is none.
namespace zento {

enum class FriendConnectionStatus : int {
    None = 0,
    RequestSent = 1,
    RequestReceived = 2,
    Friend = 3,
    Receive_Invite = 4,
    Send_Invite = 5,
    Invitation_Sent = 6,
    Invitation_Accepted = 7,
    Invitation_Rejected = 8,
};
enum class Friend_Message_Types : int { None = 0, ChatMessage = 1 };

// A friend, or news of one.
struct FriendInfo {
    int user_id = 0;
    FriendConnectionStatus connection_status = FriendConnectionStatus::None;
    int is_b = 0; // 1: blocked
    Friend_Message_Types msg_type = Friend_Message_Types::None;
    std::string show;
};

// The row of a friend; one serves as the tab that slides in with news.
class FriendDetails : public Component {
public:
    virtual void NotificationReceived(const FriendInfo& info) = 0;
    virtual void Notification_ConfigureCell(const FriendInfo& info) = 0;
};

class FriendsScreen : public Screen_Base {
public:
    virtual void UpdateDataReceivedFromNotification(const FriendInfo& info) = 0;
};

class Opponent_playerInfo : public Screen_Base {
public:
    virtual void UpdateStatus(int userId, FriendConnectionStatus status, int isBlocked) = 0;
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
