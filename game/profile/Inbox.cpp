/*
 * Shows the player's messages as a list that is fetched in pages, or one message in place of that
 * list. A press on a row leads to ShowMessage, which fills the message view, sets up its buttons
 * and reports an unread message as read. Deleting goes through SendStatus to RemoveMessage and
 * then back to the list. Rows, click handlers and pending requests share the same InboxList
 * objects through shared pointers, so a change made after a reply shows up in the others too.
 * isMessageOpen and msgSelectionIndex together decide which message the buttons act on.
 */
#include "game/profile/Inbox.h"

#include "engine/ui/Layout.h"
#include "engine/ui/Picture.h"
#include "engine/ui/ScrollView.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/rest/NetworkManager.h"

#include <algorithm>
#include <strings.h>

namespace zento {

static const RegisterComponent<InboxRowItem> inboxRowItem("InboxRowItem");
static const RegisterComponent<Inbox> inbox("Inbox");

static bool IsYes(const std::string& flag) { return flag == "Y" || flag == "y"; }
static void LogMessageEvent(const char* event) { GameManager::instance->FirebaseLogEvent("zen_inbox", event, "message"); }

// ---- a row of the list ----

void InboxRowItem::ConfigureCell(int, const Parameter& dataObject, Action OnClickAction) {
    const auto* message = dataObject.Get<std::shared_ptr<InboxList>>();
    if (!message) return;
    inboxList = *message;
    RefreshData();
    // A row can be configured more than once. If the earlier handler stayed, one press would also
    // open the message that the row showed before.
    button->onClick.Clear();
    button->onClick.Add(this, [OnClickAction = std::move(OnClickAction)] {
        PlaySfx(SoundType::ButtonClick_Light);
        if (OnClickAction) OnClickAction();
    });
}

// Also called by MarkAsRead: the row holds the same object as the list, so it sees the changed
// is_read without being configured again.
void InboxRowItem::RefreshData() {
    if (!inboxList) return;
    SetText(Title, inboxList->title);
    SetText(SubTitle, inboxList->subtitle);
    SetText(Date, inboxList->date);
    SetActive(bgObj, true);
    const bool isRead = IsYes(inboxList->is_read);
    SetActive(openedImage, isRead);
    SetActive(unReadImage, !isRead);
}

void InboxRowItem::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("bgObj", bgObj)("button", button)("openedImage", openedImage)("unReadImage", unReadImage);
    fields("Title", Title)("SubTitle", SubTitle)("Date", Date);
}

// ---- the list ----

void Inbox::Show() {
    PlaySfx(SoundType::PopupOpen);
    Screen_Base_Anim::Show();
    GameDataManager::instance->_alertsData.inbox = "N";
    msgSelectionIndex = 0;
    SetActive(emptyState, false);
    OnClick_BackButton(); // starts with the list
    const auto onRowsCreated = [this] { list->ToggleScrollBarOnLessItems(); };
    const auto createRows = [this, onRowsCreated] { list->InitAsync(*this, assetReferenceToInstantiate.RuntimeKey(), onRowsCreated); };
    const auto leave = [this] { DeviceBack(); };
    Open(createRows, leave);
}

void Inbox::Hide(Action OnAnimComplete) {
    Close();
    Screen_Base_Anim::Hide(std::move(OnAnimComplete));
}

void Inbox::DeviceBack() {
    PlaySfx(SoundType::PopupClose);
    ScreensManager::instance->ShowPreviousScreen();
}

void Inbox::SetCellData(ICell& cell, int index) {
    // The cast turns a negative index into a huge number, so this one comparison rejects both ends
    // of the range.
    if (size_t(index) >= inbox_Lists.size()) return;
    const Message& message = inbox_Lists[size_t(index)];
    // The lambda keeps its own shared pointer, not a position. The press still opens the right
    // message after rows have been added or removed.
    cell.ConfigureCell(index, message, [this, message] { ShowMessage(message); });
}

// ---- a single message ----

Inbox::Message Inbox::CurrentMessage() const {
    // The size check matters because ShowMessage stores the list's size as the index if it can't
    // find the message. CurrentMessage is then null and the buttons do nothing.
    const bool isOpen = isMessageOpen && size_t(msgSelectionIndex) < inbox_Lists.size();
    return isOpen ? inbox_Lists[size_t(msgSelectionIndex)] : nullptr;
}

void Inbox::ShowMessage(const Message& message) {
    msgSelectionIndex = int(std::ranges::find(inbox_Lists, message) - inbox_Lists.begin());
    isMessageOpen = true;
    SetText(in_TitleTxt, message->title);
    SetText(in_MainTxt, message->desc);
    SetText(in_DateTxt, message->date);
    SetActive(listObject, false);
    SetActive(InboxInMsg, true);
    scrollRectList->scrollsVertically = false;
    UpdateButtons(*message);
    const bool isRead = IsYes(message->is_read);
    // is_read changes only once the backend has accepted the status. If the request fails, the
    // message stays unread and the next opening sends it again.
    if (!isRead) SendStatus(message, MessageStatus::Read, [this, message] { MarkAsRead(message); });
}

void Inbox::MarkAsRead(const Message& message) {
    message->is_read = "Y";
    LogMessageEvent("open");
    const int index = int(std::ranges::find(inbox_Lists, message) - inbox_Lists.begin());
    // The cast gives null if there is no InboxRowItem for this index. Nothing needs a refresh
    // then, because RefreshData reads is_read when the row is configured.
    if (auto* row = dynamic_cast<InboxRowItem*>(list->GetCellAtIndex(index))) row->RefreshData();
}

void Inbox::UpdateButtons(const InboxList& message) {
    constexpr size_t longTextSize = 7; // characters
    constexpr float narrowWidth = 168, wideWidth = 200;
    UpdateDeleteButton(message);
    SetActive(backBtn, IsYes(message.btn.cs_back));
    // The comparison ignores case, so it also matches the "NONE" that OnRewardClaimed writes into
    // a claimed message.
    const bool hasAction = strcasecmp(message.action.type.c_str(), "None") != 0;
    SetActive(actionBtn, hasAction);
    actionBtn->SetInteractable(hasAction);
    SetText(actionBtnTxt, message.action.btn_txt);
    // "CLAIM" has 5 characters and gets a width of 168, while "COLLECT" has 7 and gets 200. The
    // height stays as it was.
    const bool isLongText = message.action.btn_txt.size() >= longTextSize;
    actionBtnLayout->SetPreferred({isLongText ? wideWidth : narrowWidth, actionBtnLayout->Preferred().y});
}

// A message with an unclaimed reward can't be deleted, because the reward would be lost.
void Inbox::UpdateDeleteButton(const InboxList& message) {
    const bool hasReward = message.action.type == "C";
    SetActive(deleteBtn, IsYes(message.btn.cs_delete) && !hasReward);
}

// Also runs from Show and after a removal, so it must work when no message is open. It leaves
// msgSelectionIndex alone, because ShowListAfterRemoval still needs it to choose the row to scroll
// to.
void Inbox::OnClick_BackButton() {
    isMessageOpen = false;
    scrollRectList->scrollsVertically = true;
    if (!list->CanLoadRightOrBottom()) list->ToggleScrollBarOnLessItems();
    SetActive(InboxInMsg, false);
    SetActive(listObject, true);
}

void Inbox::SendStatus(const Message& message, MessageStatus status, Action onAccepted) {
    const bool isDeleted = status == MessageStatus::Deleted;
    const FormFields fields{{"msg_id", std::to_string(message->msg_id)}, {"msg_status", isDeleted ? "D" : "R"}};
    // Remembers the session in which the request was sent. A reply that arrives in a later session
    // is dropped, so it can't change a list that has been fetched anew.
    const auto onReply = [this, onAccepted = std::move(onAccepted), requestSession = sessionId](const ResponseData* reply) {
        if (reply && sessionId == requestSession) onAccepted();
    };
    // Don't bother the player if a message can't be marked as read. The status is sent again when the message is opened again.
    NetworkManager::instance->GetApiData(this, "update_messageread", fields, onReply, {.ignoreError = !isDeleted});
}

void Inbox::OnClick_DeleteButton() {
    const Message message = CurrentMessage();
    if (!message) return;
    // After a successful deletion, the loading display stays until ShowListAfterRemoval has
    // brought back the list.
    ScreensManager::instance->ShowLoading(true);
    SendStatus(message, MessageStatus::Deleted, [this, message] { RemoveMessage(message); });
}

void Inbox::RemoveMessage(const Message& message) {
    LogMessageEvent("delete");
    // Compares pointers, so exactly this object goes. `message` must not refer to an element of
    // inbox_Lists itself, because erasing moves the elements. The callers pass a copy.
    std::erase(inbox_Lists, message);
    constexpr int addedRows = 0;
    constexpr bool isNextPage = true;
    list->OnFetchComplete(addedRows, isNextPage); // adapts the list to the new number of messages
    StartRoutine(ShowListAfterRemoval());
}

Routine Inbox::ShowListAfterRemoval() {
    co_await RealSeconds(0.1f); // until the list can load pages again
    OnClick_BackButton();
    ShowListOrEmptyState();
    ScreensManager::instance->HideLoading();
    if (!inbox_Lists.empty()) {
        // Goes to the row before the deleted one: after deleting index 3 the list moves to 2, and
        // after deleting index 0 it stays at 0.
        list->SmoothLerpToIndex(std::max(0, msgSelectionIndex - 1));
        list->ForceUpdateCellData();
    } else if (list->CanLoadRightOrBottom()) {
        FetchFirstRows(); // the player has deleted all messages of the pages so far, but there are more pages
    }
}

void Inbox::Describe(Fields& fields) {
    Screen_Base_Anim::Describe(fields);
    // Some names differ from their members, such as "inboxPagelistManager" for `list`. Renaming a
    // member must leave its string unchanged.
    fields("inboxPagelistManager", list)("assetReferenceToInstantiate", assetReferenceToInstantiate)("scrollRectList", scrollRectList);
    fields("NoMsgInboxGO", emptyState)("InboxListGO", listObject)("InboxInMsg", InboxInMsg);
    fields("in_TitleTxt", in_TitleTxt)("in_MainTxt", in_MainTxt)("in_DateTxt", in_DateTxt);
    fields("backBtn", backBtn)("deleteBtn", deleteBtn)("actionBtn", actionBtn)("actionBtnTxt", actionBtnTxt)("actionBtnLayout", actionBtnLayout);
    fields("coinOriginPosition_Transform", coinOriginPosition_Transform)("coinTarget_RectTransform", coinTarget_RectTransform);
    fields.Operation("OnClick_BackButton", &Inbox::OnClick_BackButton, this).Operation("OnClick_DeleteButton", &Inbox::OnClick_DeleteButton, this);
    fields.Operation("OnActionBtnClicked", &Inbox::OnActionBtnClicked, this);
}

} // namespace zento
