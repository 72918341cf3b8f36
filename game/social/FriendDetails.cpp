#include "game/social/FriendDetails.h"

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Selectable.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/rest/NetworkManager.h"
#include "game/social/ConnectionBox.h"
#include "game/social/FriendsConnectFloatingScript.h"
#include "game/social/FriendsScreen.h"
#include "game/social/Opponent_playerInfo.h"

namespace zento {

using Status = FriendConnectionStatus;

static const RegisterComponent<FriendDetails> friendDetails("FriendDetails");

static constexpr Colour yellow{1, 235 / 255.0f, 4 / 255.0f, 1}, grey{0.5f, 0.5f, 0.5f, 1}, green{0, 1, 0, 1};

void FriendDetails::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("playerNameText", playerNameText)("subText", subText)("invite_or_joinText", invite_or_joinText);
    fields("profilePic", profilePic)("active_status_Image", active_status_Image);
    fields("invite_or_joinButton", invite_or_joinButton)("thisButton", thisButton);
    fields("accept_reject_optionsObj", accept_reject_optionsObj)("invite_accept_reject_optionsObj", invite_accept_reject_optionsObj);
    fields("viewProfileButtonObj", viewProfileButtonObj)("unBlockBtnObj", unBlockBtnObj);
    fields("addFriendObj", addFriendObj)("cancelRequestObj", cancelRequestObj);
    fields.Operation("OnClick_Add_Or_Remove_Friend", &FriendDetails::OnClick_Add_Or_Remove_Friend, this);
    fields.Operation("OnClick_Accept_Request", &FriendDetails::OnClick_Accept_Request, this);
    fields.Operation("OnClick_Reject_Request", &FriendDetails::OnClick_Reject_Request, this);
    fields.Operation("OnClick_ViewProfile", &FriendDetails::OnClick_ViewProfile, this);
    fields.Operation("OnClick_InviteToGame", &FriendDetails::OnClick_InviteToGame, this);
    fields.Operation("OnClick_InviteAccept", &FriendDetails::OnClick_InviteAccept, this);
    fields.Operation("OnClick_InviteReject", &FriendDetails::OnClick_InviteReject, this);
    fields.Operation("OnClick_BlockButton", &FriendDetails::OnClick_BlockButton, this);
    fields.Operation("OnClick_UnBlockButton", &FriendDetails::OnClick_UnBlockButton, this);
    fields.Operation("OnClick_ChatButton", &FriendDetails::OnClick_ChatButton, this);
}

// ---- what it shows ----

void FriendDetails::ConfigureCell(int, const Parameter& dataObject, Action) {
    const auto* record = dataObject.Get<Record>();
    if (!record || !*record) return;
    friendData = *record;
    isNotification = false;
    SetUI();
}

void FriendDetails::Notification_ConfigureCell(const FriendInfo& info) {
    friendData = std::make_shared<FriendInfo>(info);
    isNotification = true;
    SetUI();
}

void FriendDetails::SetUI() {
    playerNameText->SetText(LiteralText(friendData->name) + " #" + std::to_string(friendData->user_id));
    profilePic->SetSprite(GameDataManager::instance ? GameDataManager::instance->defaultProfilePic.value : SpriteAsset());
    pictureLoad.Stop();
    if (object.IsActive()) Activated();
    if (friendListPanel) UpdateThisButton();
    UpdateConnectionStatus();
}

void FriendDetails::Activated() {
    const bool hasPicture = friendData && friendData->connection_status == Status::Friend && !friendData->pic_url.empty();
    if (hasPicture) pictureLoad = StartRoutine(LoadPicture(friendData->pic_url));
}

Routine FriendDetails::LoadPicture(std::string key) {
    constexpr int attempts = 4;
    for (int attempt = 0; attempt < attempts; ++attempt) {
        constexpr float firstWait = 0.1f, wait = 1; // s
        co_await RealSeconds(attempt == 0 ? firstWait : wait);
        const auto reply = std::make_shared<std::optional<SpriteAsset>>();
        const auto onPicture = [reply](bool, SpriteAsset picture) { *reply = std::move(picture); };
        NetworkManager::instance->GetTexture(GameManager::instance->picsUrl() + key, onPicture, false);
        const auto hasCome = [reply] { return reply->has_value(); };
        co_await Until(hasCome);
        if (!**reply) continue;
        profilePic->SetSprite(**reply);
        co_return;
    }
}

void FriendDetails::UpdateThisButton() {
    const FriendsListType list = friendListPanel->_listType();
    const bool opensProfile = list == FriendsListType::MyFriends || list == FriendsListType::FindFriends || list == FriendsListType::SearchList;
    const bool opensChat = list == FriendsListType::Chat;
    thisButton->onClick.Clear();
    thisButton->SetInteractable(opensProfile || opensChat);
    if (opensProfile) thisButton->onClick.Add(this, &FriendDetails::OnClick_ViewProfile);
    if (opensChat) thisButton->onClick.Add(this, &FriendDetails::OnClick_ChatButton);
}

void FriendDetails::ShowStatus(const std::string& text, const Colour& colour) {
    subText->SetText(LiteralText(text));
    subText->SetColour(colour);
}

void FriendDetails::UpdateConnectionStatus() {
    const Status status = friendData->connection_status;
    const bool isMessage = friendData->msg_type != Friend_Message_Types::None, isBlocked = friendData->is_b == 1;
    const bool isInChats = friendListPanel && friendListPanel->_listType() == FriendsListType::Chat;
    const auto is = [&](Status wanted) { return !isMessage && !isBlocked && status == wanted; };
    // A request may come while a finger is on ADD, and must not take the button away under it.
    const auto* add = addFriendObj->Get<Selectable>();
    const bool isAdding = is(Status::RequestReceived) && add->CurrentState() == Selectable::State::Pressed;
    accept_reject_optionsObj->SetActive(is(Status::RequestReceived) && !isAdding);
    invite_accept_reject_optionsObj->SetActive(is(Status::Receive_Invite));
    invite_or_joinButton->object.SetActive(is(Status::Send_Invite));
    invite_or_joinButton->SetInteractable(is(Status::Send_Invite));
    viewProfileButtonObj->SetActive(!isNotification && (is(Status::None) || is(Status::RequestSent) || (is(Status::Friend) && !isInChats)));
    addFriendObj->SetActive(!isNotification && (is(Status::None) || isAdding));
    cancelRequestObj->SetActive(is(Status::RequestSent));
    unBlockBtnObj->SetActive(!isMessage && isBlocked);
    active_status_Image->object.SetActive(false);
    subText->SetText("");

    if (isMessage) return ShowStatus(friendData->msg, yellow);
    if (isBlocked) return ShowStatus("Blocked", grey);
    switch (status) {
    case Status::None:
    case Status::Friend: return UpdateActiveStatus();
    case Status::RequestSent: return ShowStatus("Request Sent", yellow);
    case Status::RequestReceived: return ShowStatus("Friend Request", yellow);
    case Status::Receive_Invite: return ShowStatus(friendData->msg, subText->GetColour());
    case Status::Send_Invite: return invite_or_joinText->SetText("INVITE");
    case Status::Invitation_Sent: return ShowStatus("Invited", yellow);
    case Status::Invitation_Accepted: return ShowStatus("Joined", yellow);
    case Status::Invitation_Rejected: return;
    }
}

void FriendDetails::UpdateActiveStatus() {
    const bool isFriend = friendData->connection_status == Status::Friend, isOnline = friendData->active_status != 0;
    if (isNotification) return ShowStatus(isFriend ? "   REQUEST ACCEPTED" : "   REQUEST DECLINED", yellow);
    active_status_Image->object.SetActive(true);
    active_status_Image->SetColour(isOnline ? green : grey);
    ShowStatus(isOnline ? "   Online" : "   Offline", grey);
}

// ---- the card ----

void FriendDetails::NotificationReceived(const FriendInfo& info) {
    thisButton->onClick.Clear();
    const bool isRelation = info.connection_status == Status::RequestReceived || info.connection_status == Status::Friend;
    const bool leadsOn = isRelation || info.msg_type != Friend_Message_Types::None; // an invitation has buttons
    const bool isThere = ScreensManager::instance->currentScreen == ScreenName::FriendsScreen;
    thisButton->SetInteractable(leadsOn && !isThere);
    if (leadsOn && !isThere) thisButton->onClick.Add(this, [this, news = std::make_shared<FriendInfo>(info)] { OpenFriendsScreen(news); });
}

void FriendDetails::OpenFriendsScreen(const Record& news) {
    ScreensManager& screens = *ScreensManager::instance;
    if (screens.isLoadingOpened) return;
    thisButton->onClick.Clear();
    GameManager::instance->NotifiCationCLoseAnimation();
    if (auto* floater = screens.friendsConnectFloaterIconScript.Get()) floater->OpenFriendsScreen(news->nav_key);
    if (news->msg_type == Friend_Message_Types::None) return;
    if (auto* friends = FindScreen<FriendsScreen>(ScreenName::FriendsScreen)) friends->OnClickChatButton(*news);
}

// ---- what is asked ----

void FriendDetails::CheckANdRefreshUI(const Record& record) {
    const bool isShown = friendData == record;
    if (isShown) UpdateConnectionStatus();
    if (!isNotification) GameManager::instance->DismissFriendRequestFrom(record->user_id); // the card would answer it once more
    if (auto* friends = FindScreen<FriendsScreen>(ScreenName::FriendsScreen); friends && friends->isActive)
        friends->UpdateDataReceivedFromNotification(*record);
    if (!isShown && friendListPanel) friendListPanel->RefreshUI(); // another row may show that player
    if (ScreensManager::instance->currentScreen != ScreenName::OpponentProfileInfoPopup) return;
    if (auto* profile = FindScreen<Opponent_playerInfo>(ScreenName::OpponentProfileInfoPopup))
        profile->UpdateStatus(record->user_id, record->connection_status, record->is_b);
}

void FriendDetails::Ask(const Record& record, const std::string& event, std::function<void(FriendInfo&)> change, News news, const Value::List& more) {
    const auto onReply = [this, record, event, change, news](const bool& isDone) {
        if (!isDone) return ShowRefusal(event, record->name);
        change(*record);
        if (news.value) GameManager::instance->FirebaseLogEvent("zen_social", news.group, news.value);
        CheckANdRefreshUI(record);
    };
    Value::List about = more;
    about.insert(about.begin(), record->user_id);
    AskForDetails<bool>(event, about, onReply, [=, this] { Ask(record, event, change, news, more); });
}

void FriendDetails::AskForStatus(const Record& record, const std::string& event, Status statusAfter, News news, const Value::List& more) {
    Ask(
        record, event, [statusAfter](FriendInfo& info) { info.connection_status = statusAfter; }, news, more);
}

void FriendDetails::AddOrRemove(const Record& record) {
    const Status status = record->connection_status;
    if (status == Status::None) return AskForStatus(record, "request", Status::RequestSent, {"player", "add_friend"});
    if (status == Status::RequestReceived) return Accept(record); // it came while ADD was pressed
    const char* news = status == Status::Friend ? "remove_friend" : status == Status::RequestSent ? "cancel_request" : nullptr;
    AskForStatus(record, "cancel", Status::None, {"player", news});
}

void FriendDetails::Accept(const Record& record) { AskForStatus(record, "accept", Status::Friend, {"notifications", "accept_request"}); }
void FriendDetails::OnClick_Reject_Request() { AskForStatus(friendData, "remove", Status::None, {"notifications", "remove_request"}); }

void FriendDetails::Block(const Record& record) {
    Ask(record, "block", [](FriendInfo& info) { info.is_b = 1; }, {"player", "block"});
}

void FriendDetails::OnClick_InviteToGame() {
    const int secondsLeft = EventTimer::instance->RemainingTime(TimerKey(TimerEventType::MultiplayerMatchMaking));
    AskForStatus(friendData, "invite", Status::Invitation_Sent, {"player", "invite_private_race"}, {MySocketManager::instance->roomId, secondsLeft});
}

void FriendDetails::OnClick_InviteReject() {
    MySocketManager::instance->EmitInviteReject(friendData->roomid, WhileAlive(this, [this, record = friendData](bool isDone) {
                                                    if (!isDone) return;
                                                    const auto isDeclined = [&record](const FriendInfo& news) { return news.IsInvitationTo(record->roomid); };
                                                    GameManager::instance->DismissNotificationsIf(isDeclined); // the card, or it would offer it once more
                                                    ScreensManager::instance->Toggle_FloaterIcon_ShowHide(true);
                                                    record->connection_status = Status::Invitation_Rejected;
                                                    GameManager::instance->FirebaseLogEvent("zen_social", "player", "reject_private_race");
                                                    CheckANdRefreshUI(record);
                                                }));
}

void FriendDetails::OnClick_ChatButton() {
    if (friendListPanel) friendListPanel->OnClickChatButton(*friendData);
}

// ---- what is answered with more than yes or no ----

static const std::string viewProfile = "view_details"; // the event
static std::weak_ptr<WaitingCover> profileCover;

bool FriendDetails::IsLoadingProfile() {
    const auto cover = profileCover.lock();
    return cover && cover->IsShown();
}

void FriendDetails::CancelProfileRequest() {
    if (const auto cover = profileCover.lock()) cover->Hide();
}

template <class T> void FriendDetails::AskForDetails(const std::string& event, const Value::List& about, std::function<void(const T&)> onReply, Action retry) {
    if (isNotification && ScreensManager::instance->isLoadingOpened) return; // the card lies above the cover of somebody else
    const auto cover = std::make_shared<WaitingCover>();
    cover->Show();
    if (event == viewProfile) profileCover = cover;
    const auto onDetails = [cover, reply = WhileAlive(this, onReply)](bool, const T& details) {
        if (!cover->IsShown()) return; // nobody waits any more
        cover->Hide();
        reply(details);
    };
    const Ref screen = FindScreen<Screen_Base>(ScreensManager::instance->currentScreen);
    const auto onFailure = [cover, offer = WhileAlive(this, [this, screen, retry] { OfferToRetry(this, screen, retry, !isNotification); })] {
        if (!cover->IsShown()) return;
        cover->Hide();
        offer();
    };
    constexpr uint8_t noRetry = 0;
    MySocketManager::instance->Emit_ManageFriends_SingleEvent_ResponseData<T>(event, onDetails, onFailure, noRetry, about);
}

void FriendDetails::UnBlock(const Record& record) {
    const auto onStatus = [this, record](const Status& status) {
        record->is_b = 0;
        record->connection_status = status;
        GameManager::instance->FirebaseLogEvent("zen_social", "player", "unblock");
        CheckANdRefreshUI(record);
    };
    AskForDetails<Status>("unblock", {record->user_id}, onStatus, [this, record] { UnBlock(record); });
}

// A row can show somebody else before the card is closed.
class FriendDetails::OfPlayer : public IFriendDetails {
public:
    OfPlayer(FriendDetails* row, const Record& player) : row(row), player(player) {}
    void OnClick_Add_Or_Remove_Friend() override {
        if (row) row->AddOrRemove(player);
    }
    void OnClick_Accept_Request() override {
        if (row) row->Accept(player);
    }
    void OnClick_UnBlockButton() override {
        if (row) row->UnBlock(player);
    }
    void OnClick_BlockButton() override {
        if (row) row->Block(player);
    }
    void UpdateFriendConnectionStatus(Status status) override { player->connection_status = status; }

private:
    Ref<FriendDetails> row;
    Record player;
};

void FriendDetails::ViewProfile(const Record& record) {
    const auto onProfile = [this, record](const OpponentProfileInfo& profile) {
        const auto show = WhileAlive(this, [this, record, profile] { ShowProfile(record, profile); });
        ScreensManager::instance->LoadScreen(ScreenName::OpponentProfileInfoPopup, show);
    };
    AskForDetails<OpponentProfileInfo>(viewProfile, {record->user_id}, onProfile, [this, record] { ViewProfile(record); });
}

void FriendDetails::ShowProfile(const Record& record, OpponentProfileInfo profile) {
    auto* popup = FindScreen<Opponent_playerInfo>(ScreenName::OpponentProfileInfoPopup);
    if (!popup || friendData != record || !object.IsActive()) return; // the player is somewhere else
    profile.name = record->name;
    profile.user_id = record->user_id;
    profile.connection_status = record->connection_status;
    profile.is_b = record->is_b;
    if (std::exchange(record->active_status, profile.a_s) != profile.a_s) UpdateConnectionStatus();
    GameManager::instance->FirebaseLogEvent("zen_social", "player", "view_profile");
    popup->CacheProfileInfoDetails(profile, std::make_shared<OfPlayer>(this, record));
    ScreensManager::instance->ShowScreenOnTop(ScreenName::OpponentProfileInfoPopup);
}

void FriendDetails::OnClick_InviteAccept() { Join(friendData); }

void FriendDetails::Join(const Record& record) {
    // The invitation stays until the player has a seat: there may be a bet to agree to, or the line may be lost.
    const auto onDetails = [record](const MultiplayerRaceDetails& details) {
        GameManager::instance->FirebaseLogEvent("zen_social", "player", "join_private_race");
        MySocketManager::instance->AcceptInvitation(details, record->roomid);
    };
    AskForDetails<MultiplayerRaceDetails>("join", {record->roomid}, onDetails, [this, record] { Join(record); });
}

} // namespace zento
