#pragma once
#include "game/core/content/AssetReference.h"
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/online/records/RewardRecords.h"
#include "game/profile/ServerPages.h"

namespace engine {
class LayoutElement;
}

namespace zento {

class MainScreen;

// A message in the inbox's list.
class InboxRowItem : public Component, public ICell {
public:
    void ConfigureCell(int index, const Parameter& dataObject, Action OnClickAction) override; // dataObject: a shared pointer to an InboxList
    void RefreshData();
    void Describe(Fields& fields) override;

private:
    Ref<SceneObject> bgObj;
    Ref<CustomButton> button;
    Ref<Picture> openedImage, unReadImage; // only one of them is shown
    Ref<Label> Title, SubTitle, Date;
    std::shared_ptr<const InboxList> inboxList; // the message
};

// Messages from the game's team. The screen shows either the list or one message. A message can have a button, for example to claim a reward.
class Inbox : public Screen_Base_Anim, public ServerPages<std::shared_ptr<InboxList>> {
public:
    Inbox() : ServerPages(*this, {.endpoint = "get_myinbox", .rowsKey = "inbox_list", .firstIndex = ""}) {}
    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override;
    void SetCellData(ICell& cell, int index) override;
    void OnClick_BackButton(); // returns from the message to the list
    void OnClick_DeleteButton();
    void OnActionBtnClicked();
    void Describe(Fields& fields) override;

private:
    using Message = std::shared_ptr<InboxList>;
    enum class MessageStatus { Read, Deleted };

    Message CurrentMessage() const; // null while the list is shown
    void ShowMessage(const Message& message);
    void MarkAsRead(const Message& message);
    void UpdateButtons(const InboxList& message);
    void UpdateDeleteButton(const InboxList& message);
    void SendStatus(const Message& message, MessageStatus status, Action onAccepted);
    void RemoveMessage(const Message& message);
    Routine ShowListAfterRemoval();

    // ---- what a message's button does (InboxActions.cpp) ----
    void OpenAppStore(const InboxActionData& data);
    void OpenScreenByCode(const std::string& code);
    void OpenGarage(MainScreen* menu);
    void OpenLeaderboard(const InboxActionData& data);
    void SubscribeToCampaign(const std::string& campaignId);
    void SendMail(const InboxActionData& data);
    void ClaimReward(const Message& message);
    void OnRewardClaimed(const Message& message);

    std::vector<Message>& inbox_Lists = rows; // the messages that have been fetched so far
    int msgSelectionIndex = 0;                // index of the message that was opened last
    bool isMessageOpen = false;

    AssetReference assetReferenceToInstantiate; // the template of an InboxRowItem
    Ref<ScrollView> scrollRectList;
    Ref<SceneObject> InboxInMsg; // contains everything that belongs to a single message
    Ref<Label> in_TitleTxt, in_MainTxt, in_DateTxt, actionBtnTxt;
    Ref<CustomButton> backBtn, deleteBtn, actionBtn;
    Ref<LayoutElement> actionBtnLayout;
    Ref<UiRect> coinOriginPosition_Transform, coinTarget_RectTransform;
};

} // namespace zento
