#include "game/social/FriendDetails.h"

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/rest/NetworkManager.h"
#include "game/social/Opponent_playerInfo.h"
#include "game/social/SocialServices.h"

namespace zento {

static const RegisterComponent<FriendDetails> friendDetails("FriendDetails");

static constexpr Colour yellow{1, 235 / 255.0f, 4 / 255.0f, 1}, grey{0.5f, 0.5f, 0.5f, 1}, green{0, 1, 0, 1};

void FriendDetails::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("playerNameText", playerNameText)("subText", subText)("invite_or_joinText", invite_or_joinText);
    fields("profilePic", profilePic)("active_status_Image", active_status_Image)("invite_or_joinButton", invite_or_joinButton);
    fields("accept_reject_optionsObj", accept_reject_optionsObj)("invite_accept_reject_optionsObj", invite_accept_reject_optionsObj);
    fields.Operation("OnClick_Accept_Request", &FriendDetails::OnClick_Accept_Request, this);
    fields.Operation("OnClick_Reject_Request", &FriendDetails::OnClick_Reject_Request, this);
    fields.Operation("OnClick_InviteToGame", &FriendDetails::OnClick_InviteToGame, this);
    fields.Operation("OnClick_InviteAccept", &FriendDetails::OnClick_InviteAccept, this);
    fields.Operation("OnClick_InviteReject", &FriendDetails::OnClick_InviteReject, this);
}

// ---- what it shows ----

void FriendDetails::ConfigureCell(int, const Parameter& dataObject, Action) {
    const auto* record = dataObject.Get<Record>();
    if (!record || !*record) return;
    friendData = *record;
    isNotification = false;
    SetUI();
}

void FriendDetails::NotificationReceived(const FriendInfo&) {} // there is no screen of friends to open from the card yet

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
    UpdateConnectionStatus();
}

void FriendDetails::Activated() {
    const bool hasPicture = friendData && friendData->connection_status == FriendConnectionStatus::Friend && !friendData->pic_url.empty();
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

void FriendDetails::ShowStatus(const std::string& text, const Colour& colour) {
    subText->SetText(LiteralText(text));
    subText->SetColour(colour);
}

void FriendDetails::UpdateConnectionStatus() {
    using Status = FriendConnectionStatus;
    const Status status = friendData->connection_status;
    const bool isMessage = friendData->msg_type != Friend_Message_Types::None, isBlocked = friendData->is_b == 1;
    const auto offers = [&](Status wanted) { return !isMessage && !isBlocked && status == wanted; };
    accept_reject_optionsObj->SetActive(offers(Status::RequestReceived));
    invite_accept_reject_optionsObj->SetActive(offers(Status::Receive_Invite));
    invite_or_joinButton->object.SetActive(offers(Status::Send_Invite));
    invite_or_joinButton->SetInteractable(offers(Status::Send_Invite));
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
    const bool isFriend = friendData->connection_status == FriendConnectionStatus::Friend, isOnline = friendData->active_status != 0;
    if (isNotification) return ShowStatus(isFriend ? "   REQUEST ACCEPTED" : "   REQUEST DECLINED", yellow);
    active_status_Image->object.SetActive(true);
    active_status_Image->SetColour(isOnline ? green : grey);
    ShowStatus(isOnline ? "   Online" : "   Offline", grey);
}

void FriendDetails::CheckANdRefreshUI() {
    UpdateConnectionStatus();
    if (auto* friends = FindScreen<FriendsScreen>(ScreenName::FriendsScreen); friends && friends->isActive)
        friends->UpdateDataReceivedFromNotification(*friendData);
    if (ScreensManager::instance->currentScreen != ScreenName::OpponentProfileInfoPopup) return;
    if (auto* profile = FindScreen<Opponent_playerInfo>(ScreenName::OpponentProfileInfoPopup))
        profile->UpdateStatus(friendData->user_id, friendData->connection_status, friendData->is_b);
}

// ---- what is asked ----

// By the time of the answer the row may show somebody else.
void FriendDetails::Change(const Record& record, FriendConnectionStatus status, const char* group, const char* news) {
    record->connection_status = status;
    GameManager::instance->FirebaseLogEvent("zen_social", group, news);
    if (friendData == record) CheckANdRefreshUI();
}

void FriendDetails::Ask(const std::string& event, Value::List parameters, FriendConnectionStatus statusAfter, const char* group, const char* news) {
    ScreensManager::instance->ShowLoading(true);
    const auto change = WhileThere(this, [this, record = friendData, statusAfter, group, news] { Change(record, statusAfter, group, news); });
    const auto onReply = [change](bool isDone) {
        if (ScreensManager::instance) ScreensManager::instance->HideLoading();
        if (isDone) change();
    };
    MySocketManager::instance->Emit_ManageFriends_SingleEvents(event, onReply, std::move(parameters));
}

void FriendDetails::OnClick_Accept_Request() { Ask("accept", {friendData->user_id}, FriendConnectionStatus::Friend, "notifications", "accept_request"); }
void FriendDetails::OnClick_Reject_Request() { Ask("remove", {friendData->user_id}, FriendConnectionStatus::None, "notifications", "remove_request"); }

void FriendDetails::OnClick_InviteToGame() {
    const int secondsLeft = EventTimer::instance->RemainingTime(TimerKey(TimerEventType::MultiplayerMatchMaking));
    const Value::List invitation{friendData->user_id, MySocketManager::instance->roomId, secondsLeft};
    Ask("invite", invitation, FriendConnectionStatus::Invitation_Sent, "player", "invite_private_race");
}

void FriendDetails::OnClick_InviteAccept() {
    GameManager::instance->SetFriendNotiCount(GameManager::instance->FriendNotiCount() - 1);
    ScreensManager::instance->ShowLoading(true);
    const auto join = WhileThere(this, [this, record = friendData](const MultiplayerRaceDetails& details) {
        Change(record, FriendConnectionStatus::Invitation_Accepted, "player", "join_private_race");
        GameManager::_gameMode = GameMode::PRIVATERACE;
        MySocketManager::instance->roomId = record->roomid;
        MySocketManager::instance->StartMultiplayerRace(details, false, false);
    });
    const auto onDetails = [join](bool, const MultiplayerRaceDetails& details) {
        ScreensManager::instance->HideLoading();
        join(details);
    };
    const auto onFailure = [retry = WhileThere(this, [this] { OnClick_InviteAccept(); })] {
        ScreensManager::instance->HideLoading();
        const auto goBack = [] { ScreensManager::instance->ManualDeviceBack(); };
        PopupManager::instance->ShowPopup("Check your Internet connection and try again.", "ALERT", "RETRY", "CANCEL", false, retry, goBack);
    };
    constexpr uint8_t noRetry = 0;
    MySocketManager::instance->Emit_ManageFriends_SingleEvent_ResponseData<MultiplayerRaceDetails>("join", onDetails, onFailure, noRetry, {friendData->roomid});
}

void FriendDetails::OnClick_InviteReject() {
    MySocketManager::instance->EmitInviteReject(friendData->roomid, WhileThere(this, [this, record = friendData](bool isDone) {
        if (!isDone) return;
        if (ScreensManager::instance) ScreensManager::instance->Toggle_FloaterIcon_ShowHide(true);
        Change(record, FriendConnectionStatus::Invitation_Rejected, "player", "reject_private_race");
    }));
}

} // namespace zento
