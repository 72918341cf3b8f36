#pragma once
#include "engine/time/Routine.h"
#include "game/core/ui/ReuseScrollList.h"
#include "game/multiplayer/FriendRecords.h"
#include "game/social/FriendsListPanel.h"
#include "game/social/IFriendDetails.h"

namespace zento {

class CustomButton;

// The row of a player, with what can be asked of them. One serves as the card that slides in with news.
class FriendDetails : public Component, public ICell {
public:
    void UpdateListTypeVariable(IFriendListPanel* list) { friendListPanel = list; }
    void ConfigureCell(int index, const Parameter& dataObject, Action OnClickAction) override; // shared FriendInfo
    virtual void NotificationReceived(const FriendInfo& info);                                 // which the card shows now
    virtual void Notification_ConfigureCell(const FriendInfo& info);
    const FriendInfo* ShownPlayer() const { return friendData.get(); }

    void OnClick_Add_Or_Remove_Friend() { AddOrRemove(friendData); }
    void OnClick_Accept_Request() { Accept(friendData); }
    void OnClick_Reject_Request();
    void OnClick_ViewProfile() { ViewProfile(friendData); }
    static bool IsLoadingProfile();
    static void CancelProfileRequest(); // which the player doesn't wait for any more
    void OnClick_InviteToGame();
    void OnClick_InviteAccept();
    void OnClick_InviteReject();
    void OnClick_BlockButton() { Block(friendData); }
    void OnClick_UnBlockButton() { UnBlock(friendData); }
    void OnClick_ChatButton();

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override { pictureLoad.Stop(); }

private:
    using Record = std::shared_ptr<FriendInfo>; // shared with the list, which sees what changes
    class OfPlayer;                             // this row for the profile of a player
    struct News {                               // for analytics
        const char *group, *value;
    };

    void SetUI();
    void UpdateThisButton();
    void UpdateConnectionStatus();
    void UpdateActiveStatus();
    void ShowStatus(const std::string& text, const Colour& colour);
    Routine LoadPicture(std::string key);
    void OpenFriendsScreen(const Record& news);

    // By the time of an answer the row may show somebody else; so each request holds on to its own player.
    void CheckANdRefreshUI(const Record& record);
    void Ask(const Record& record, const std::string& event, std::function<void(FriendInfo&)> change, News news, const Value::List& more = {});
    void AskForStatus(const Record& record, const std::string& event, FriendConnectionStatus statusAfter, News news, const Value::List& more = {});
    template <class T> void AskForDetails(const std::string& event, const Value::List& about, std::function<void(const T&)> onReply, Action retry);
    void AddOrRemove(const Record& record);
    void Accept(const Record& record);
    void Block(const Record& record);
    void ViewProfile(const Record& record);
    void ShowProfile(const Record& record, OpponentProfileInfo profile);
    void UnBlock(const Record& record);
    void Join(const Record& record);

    Record friendData;
    Ref<IFriendListPanel> friendListPanel; // none for the card
    bool isNotification = false;
    RoutineHandle pictureLoad;

    Ref<Label> playerNameText, subText, invite_or_joinText;
    Ref<Picture> profilePic, active_status_Image;
    Ref<SceneObject> accept_reject_optionsObj, invite_accept_reject_optionsObj, viewProfileButtonObj, unBlockBtnObj;
    Ref<SceneObject> addFriendObj, cancelRequestObj;
    Ref<CustomButton> invite_or_joinButton, thisButton;
};

} // namespace zento
