#pragma once
#include "engine/time/Routine.h"
#include "game/core/ui/ReuseScrollList.h"
#include "game/multiplayer/FriendRecords.h"
#include "game/social/FriendsListPanel.h"
#include "game/social/IFriendDetails.h"

namespace zento {

class CustomButton;

// A row in a list of players, with buttons for friend requests, invitations, chats and blocking. The same class is used for the notification
// card that slides in at the top of the screen. Rows are reused for other players when the list scrolls.
class FriendDetails : public Component, public ICell {
public:
    void UpdateListTypeVariable(IFriendListPanel* list) { friendListPanel = list; }

    // Shows another player. `dataObject` contains a std::shared_ptr<FriendInfo>.
    void ConfigureCell(int index, const Parameter& dataObject, Action OnClickAction) override;

    // These two functions are only for the notification card. Call them in this order.
    virtual void Notification_ConfigureCell(const FriendInfo& info); // shows the notification
    virtual void NotificationReceived(const FriendInfo& info);       // sets what happens when the player taps the card

    const FriendInfo* ShownPlayer() const { return friendData.get(); }

    void OnClick_Add_Or_Remove_Friend() { AddOrRemoveFriend(friendData); }
    void OnClick_Accept_Request() { AcceptRequest(friendData); }
    void OnClick_Reject_Request();
    void OnClick_ViewProfile() { RequestProfile(friendData); }
    void OnClick_InviteToGame();
    void OnClick_InviteAccept();
    void OnClick_InviteReject();
    void OnClick_BlockButton() { BlockPlayer(friendData); }
    void OnClick_UnBlockButton() { UnblockPlayer(friendData); }
    void OnClick_ChatButton();

    static bool IsLoadingProfile();     // true while the player waits for the profile from any row
    static void CancelProfileRequest(); // hides the loading overlay and ignores the reply

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override { pictureLoad.Stop(); }

private:
    // The list and its rows share these objects, so the list sees every change.
    using SharedInfo = std::shared_ptr<FriendInfo>;
    class ProfileActions;

    // An entry in the analytics log. Nothing is logged if `value` is null.
    struct AnalyticsEntry {
        const char *parameter, *value;
    };

    // ---- display ----
    void SetUI();
    void UpdateThisButton(); // sets what happens when the player taps the row
    void UpdateConnectionStatus();
    void UpdateButtons();
    void UpdateStatusText();
    void UpdateActiveStatus();
    void ShowStatus(const std::string& text, const Colour& colour);
    bool IsFriend() const;
    void ShowDefaultPicture();
    Routine LoadPicture(std::string pictureKey);
    void OpenFriendsScreen(const SharedInfo& notification);

    // ---- requests to the friends server ----
    // The row may show another player when the reply arrives. Therefore each request keeps its own `player`.

    // Sends a request and shows the loading overlay until the reply arrives. If there is no reply, the player can choose to call `retry`.
    template <class T> void SendRequest(const std::string& event, const Value::List& parameters, std::function<void(const T&)> onReply, Action retry);
    // Sends a request that the server accepts or refuses. If it accepts, calls `applyChange` and updates the screens.
    void RequestChange(const SharedInfo& player, const std::string& event, std::function<void(FriendInfo&)> applyChange, AnalyticsEntry analytics,
                       const Value::List& moreParameters = {});
    void RequestStatusChange(const SharedInfo& player, const std::string& event, FriendConnectionStatus newStatus, AnalyticsEntry analytics,
                             const Value::List& moreParameters = {});
    void AddOrRemoveFriend(const SharedInfo& player); // also cancels a friend request that the local player has sent
    void AcceptRequest(const SharedInfo& player);
    void BlockPlayer(const SharedInfo& player);
    void UnblockPlayer(const SharedInfo& player);
    void RequestProfile(const SharedInfo& player);
    void OnAccountMissing(const FriendInfo& player); // called if the server has no profile of the player
    void ShowProfile(const SharedInfo& player, OpponentProfileInfo profile);
    void JoinRace(const SharedInfo& inviter);
    void OnInvitationRejected(const SharedInfo& inviter);
    void CheckANdRefreshUI(const SharedInfo& player); // updates everything on the screen that shows this player

    SharedInfo friendData;
    Ref<IFriendListPanel> friendListPanel; // null for the notification card
    bool isNotification = false;           // true for the notification card
    RoutineHandle pictureLoad;
    std::string shownPictureKey; // `pic_url` of the friend whose picture is visible; empty for the default picture

    Ref<Label> playerNameText, subText, invite_or_joinText;
    Ref<Picture> profilePic, active_status_Image;
    Ref<SceneObject> accept_reject_optionsObj, invite_accept_reject_optionsObj, viewProfileButtonObj, unBlockBtnObj;
    Ref<SceneObject> addFriendObj, cancelRequestObj;
    Ref<CustomButton> invite_or_joinButton;
    Ref<CustomButton> thisButton; // covers the whole row
};

} // namespace zento
