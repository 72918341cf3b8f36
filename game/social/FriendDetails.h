#pragma once
#include "engine/time/Routine.h"
#include "game/core/ui/ReuseScrollList.h"
#include "game/multiplayer/FriendRecords.h"

namespace zento {

class CustomButton;

// The row of a player, with what can be asked of them. One serves as the card that slides in with news.
class FriendDetails : public Component, public ICell {
public:
    void ConfigureCell(int index, const Parameter& dataObject, Action OnClickAction) override; // shared FriendInfo
    virtual void NotificationReceived(const FriendInfo& info);
    virtual void Notification_ConfigureCell(const FriendInfo& info);

    void OnClick_Accept_Request();
    void OnClick_Reject_Request();
    void OnClick_InviteToGame();
    void OnClick_InviteAccept();
    void OnClick_InviteReject();

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override { pictureLoad.Stop(); }

private:
    using Record = std::shared_ptr<FriendInfo>; // shared with the list, which sees what changes
    void SetUI();
    void UpdateConnectionStatus();
    void UpdateActiveStatus();
    void ShowStatus(const std::string& text, const Colour& colour);
    Routine LoadPicture(std::string key);
    void CheckANdRefreshUI();
    void Ask(const std::string& event, Value::List parameters, FriendConnectionStatus statusAfter, const char* group, const char* news);
    void Change(const Record& record, FriendConnectionStatus status, const char* group, const char* news); // and tells analytics

    Record friendData;
    bool isNotification = false;
    RoutineHandle pictureLoad;

    Ref<Label> playerNameText, subText, invite_or_joinText;
    Ref<Picture> profilePic, active_status_Image;
    Ref<SceneObject> accept_reject_optionsObj, invite_accept_reject_optionsObj;
    Ref<CustomButton> invite_or_joinButton;
};

} // namespace zento
