/*
 * Shows the player's messages as a list of rows, and one of them at a time in full. Rows, list and
 * open message share the same InboxList objects, so a change made to one, such as marking it read,
 * needs only a RefreshData to be seen in its row. Opening a message reports it as read; deleting
 * one first asks the server, then takes it out of the list and returns to its neighbour. Which
 * message is open rests on isMessageOpen and msgSelectionIndex together, read through Opened.
 */
#include "game/economy/Inbox.h"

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
static void LogMessage(const char* what) { GameManager::instance->FirebaseLogEvent("zen_inbox", what, "message"); }

// ---- a row ----

void InboxRowItem::ConfigureCell(int, const Parameter& dataObject, Action OnClickAction) {
    const auto* message = dataObject.Get<std::shared_ptr<InboxList>>();
    if (!message) return;
    inboxList = *message;
    RefreshData();
    // A row can be configured again for another message; without this, one click would open the
    // earlier message as well.
    button->onClick.Clear();
    button->onClick.Add(this, [OnClickAction = std::move(OnClickAction)] {
        PlaySfx(SoundType::ButtonClick_Light);
        if (OnClickAction) OnClickAction();
    });
}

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
    // Puts the list in front, in case the inbox was left with a message open.
    OnClick_BackButton();
    const auto makeRows = [this] { list->InitAsync(*this, assetReferenceToInstantiate.RuntimeKey(), [this] { list->ToggleScrollBarOnLessItems(); }); };
    Open(makeRows, [this] { DeviceBack(); });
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
    // A negative index turns into a huge number in this cast, so the one comparison refuses both
    // ends.
    if (size_t(index) >= inbox_Lists.size()) return;
    const Message& message = inbox_Lists[size_t(index)];
    // The click holds the message and not its index, which shifts when a message above it is
    // deleted.
    cell.ConfigureCell(index, message, [this, message] { OpenMessage(message); });
}

// ---- a message ----

Inbox::Message Inbox::Opened() const {
    // Null is the answer both while the list is shown and when the index lies past the end, so
    // callers need just one check.
    return isMessageOpen && size_t(msgSelectionIndex) < inbox_Lists.size() ? inbox_Lists[size_t(msgSelectionIndex)] : nullptr;
}

void Inbox::OpenMessage(const Message& message) {
    // Looked up at the moment of opening, as the place may have changed since the row was set up.
    // MoveToNeighbour relies on this index later.
    msgSelectionIndex = int(std::ranges::find(inbox_Lists, message) - inbox_Lists.begin());
    isMessageOpen = true;
    SetText(in_TitleTxt, message->title);
    SetText(in_MainTxt, message->desc);
    SetText(in_DateTxt, message->date);
    SetActive(listObject, false);
    SetActive(InboxInMsg, true);
    scrollRectList->scrollsVertically = false;
    ShowButtons(*message);
    if (IsYes(message->is_read)) return;
    // The flag is set only when the server has taken the status; until then the message still
    // counts as unread and is reported again at its next opening.
    TellStatus(message, "R", [this, message] {
        message->is_read = "Y";
        LogMessage("open");
        // The index is searched for anew, because messages may have been deleted while the reply
        // was under way. A row that isn't there gives null in the cast and is passed over.
        const int index = int(std::ranges::find(inbox_Lists, message) - inbox_Lists.begin());
        if (auto* row = dynamic_cast<InboxRowItem*>(list->GetCellAtIndex(index))) row->RefreshData();
    });
}

void Inbox::ShowButtons(const InboxList& message) {
    constexpr size_t longCaption = 7; // characters
    constexpr float narrow = 168, wide = 200;
    ShowDelete(message);
    SetActive(backBtn, IsYes(message.btn.cs_back));
    // Case is ignored, so the "NONE" that ClaimReward writes hides the button just as "None" does.
    const bool hasAction = strcasecmp(message.action.type.c_str(), "None") != 0;
    SetActive(actionBtn, hasAction);
    actionBtn->SetInteractable(hasAction);
    SetText(actionBtnTxt, message.action.btn_txt);
    // A caption of 5 bytes gets 168, one of 7 or more gets 200. The height stays as it was laid
    // out.
    actionBtnLayout->SetPreferred({message.action.btn_txt.size() < longCaption ? narrow : wide, actionBtnLayout->Preferred().y});
}

// Not while there is something to claim, which would be lost with it.
void Inbox::ShowDelete(const InboxList& message) { SetActive(deleteBtn, IsYes(message.btn.cs_delete) && message.action.type != "C"); }

// Leaves msgSelectionIndex alone on purpose: MoveToNeighbour calls this first and still needs the
// place of the deleted message.
void Inbox::OnClick_BackButton() {
    isMessageOpen = false;
    scrollRectList->scrollsVertically = true;
    SetActive(InboxInMsg, false);
    SetActive(listObject, true);
}

void Inbox::TellStatus(const Message& message, const char* status, Action onTaken) {
    const bool isAwaited = *status == 'D'; // one that could not be marked as read is told of when it is opened again
    NetworkManager::instance->GetApiData(this, "update_messageread", {{"msg_id", std::to_string(message->msg_id)}, {"msg_status", status}},
                                         [this, onTaken = std::move(onTaken), asked = opening](const ResponseData* reply) {
                                             // A reply that belongs to an earlier opening of the
                                             // inbox is dropped, since the rows may have been
                                             // fetched anew by then.
                                             if (reply && opening == asked) onTaken();
                                         },
                                         {.ignoreError = !isAwaited});
}

void Inbox::OnClick_DeleteButton() {
    const Message message = Opened();
    if (!message) return;
    ScreensManager::instance->ShowLoading(true);
    // The loading screen stays up past the reply, until MoveToNeighbour has the list in front
    // again.
    TellStatus(message, "D", [this, message] { RemoveMessage(message); });
}

void Inbox::RemoveMessage(const Message& message) {
    LogMessage("delete");
    std::erase(inbox_Lists, message);
    list->OnFetchComplete(0, true);
    StartRoutine(MoveToNeighbour());
}

Routine Inbox::MoveToNeighbour() {
    co_await RealSeconds(0.1f); // the list takes in its new length
    OnClick_BackButton();
    ShowWhetherEmpty();
    ScreensManager::instance->HideLoading();
    if (!inbox_Lists.empty()) {
        // After deleting the message at 3 the list goes to 2; after deleting the first, -1 is
        // raised to 0.
        list->SmoothLerpToIndex(std::max(0, msgSelectionIndex - 1));
        // The cells in view were filled before the deletion and would otherwise go on showing the
        // messages at their old places.
        list->ForceUpdateCellData();
    } else if (list->CanLoadRightOrBottom()) { // there are more behind those that were deleted
        FetchRows();
    }
}

void Inbox::Describe(Fields& fields) {
    Screen_Base_Anim::Describe(fields);
    // Several keys differ from their members, such as NoMsgInboxGO for emptyState, so renaming a
    // member must not change its key.
    fields("inboxPagelistManager", list)("assetReferenceToInstantiate", assetReferenceToInstantiate)("scrollRectList", scrollRectList);
    fields("NoMsgInboxGO", emptyState)("InboxListGO", listObject)("InboxInMsg", InboxInMsg);
    fields("in_TitleTxt", in_TitleTxt)("in_MainTxt", in_MainTxt)("in_DateTxt", in_DateTxt);
    fields("backBtn", backBtn)("deleteBtn", deleteBtn)("actionBtn", actionBtn)("actionBtnTxt", actionBtnTxt)("actionBtnLayout", actionBtnLayout);
    fields("coinOriginPosition_Transform", coinOriginPosition_Transform)("coinTarget_RectTransform", coinTarget_RectTransform);
    fields.Operation("OnClick_BackButton", &Inbox::OnClick_BackButton, this).Operation("OnClick_DeleteButton", &Inbox::OnClick_DeleteButton, this);
    fields.Operation("OnActionBtnClicked", &Inbox::OnActionBtnClicked, this);
}

} // namespace zento
