#pragma once
#include "game/core/content/AssetReference.h"
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/economy/ServerPages.h"
#include "game/online/records/RewardRecords.h"

namespace engine {
class LayoutElement;
}

namespace zento {

// A message in the list.
class InboxRowItem : public Component, public ICell {
public:
    void ConfigureCell(int index, const Parameter& dataObject, Action OnClickAction) override; // an InboxList
    void RefreshData();
    void Describe(Fields& fields) override;

private:
    Ref<SceneObject> bgObj;
    Ref<CustomButton> button;
    Ref<Picture> openedImage, unReadImage; // one of them is shown
    Ref<Label> Title, SubTitle, Date;
    std::shared_ptr<const InboxList> inboxList;
};

// What the makers tell the player: a list, and one message at a time with the button that goes with it.
class Inbox : public Screen_Base_Anim, public ServerPages<std::shared_ptr<InboxList>> {
public:
    Inbox() : ServerPages(*this, {"get_myinbox", "inbox_list", ""}) {}
    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override;
    void SetCellData(ICell& cell, int index) override;
    void OnClick_BackButton();
    void OnClick_DeleteButton();
    void OnActionBtnClicked();
    void Describe(Fields& fields) override;

private:
    using Message = std::shared_ptr<InboxList>;
    Message Opened() const; // none when the list is shown

    // ---- a message ----
    void OpenMessage(const Message& message);
    void ShowButtons(const InboxList& message);
    void ShowDelete(const InboxList& message);
    void TellStatus(const Message& message, const char* status, Action onTaken);
    void RemoveMessage(const Message& message);
    Routine MoveToNeighbour();

    // ---- its button (InboxActions.cpp) ----
    void OpenStore(const InboxActionData& data);
    void GoTo(const std::string& code);
    void ShowRanking(const InboxActionData& data);
    void AskToBeNotified(const std::string& campaign);
    void SendMail(const InboxActionData& data);
    void ClaimReward(const Message& message);

    std::vector<Message>& inbox_Lists = rows; // as far as they were fetched
    int msgSelectionIndex = 0;
    bool isMessageOpen = false;

    AssetReference assetReferenceToInstantiate; // an InboxRowItem
    Ref<ScrollView> scrollRectList;
    Ref<SceneObject> InboxInMsg;
    Ref<Label> in_TitleTxt, in_MainTxt, in_DateTxt, actionBtnTxt;
    Ref<CustomButton> backBtn, deleteBtn, actionBtn;
    Ref<LayoutElement> actionBtnLayout;
    Ref<UiRect> coinOriginPosition_Transform, coinTarget_RectTransform;
};

} // namespace zento
