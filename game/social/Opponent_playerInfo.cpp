#include "game/social/Opponent_playerInfo.h"

#include "engine/data/Value.h"
#include "engine/ui/InputField.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/TypedText.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/CustomToggle.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/rest/NetworkManager.h"
#include "game/race/RaceResultScreen.h"
#include "game/social/ConnectionBox.h"
#include "game/social/IFriendDetails.h"

namespace zento {

static const RegisterComponent<Opponent_playerInfo> opponentPlayerInfo("Opponent_playerInfo");

// ---- a report: the backend reads these texts as they are, blanks included ----

static std::string Quoted(const std::string& text) { return WriteJson(Value(text)); }

std::string Report::ToJs() const {
    return " {\"token\": " + Quoted(opp_Token) + ",\"race_id\":" + Quoted(race_Id) + ",\"msg\": " + Quoted(report_Msg) + ",\"type\": " + Quoted(report_Type) +
           " }";
}
std::string Report::ToJs_2() const {
    return " {\"user_id\": " + Quoted(std::to_string(user_id)) + ",\"msg\": " + Quoted(report_Msg) + ",\"type\": " + Quoted(report_Type) + " }";
}

// ---- the card ----

void Opponent_playerInfo::Created() {
    Screen_Base_Anim::Created();
    report_Msg->changed.Add(this, [this](const std::string& text) {
        constexpr size_t shortest = 5; // characters
        reportSendBtn->SetInteractable(DecodeUtf8(Trimmed(text)).size() >= shortest);
    });
}

void Opponent_playerInfo::CacheProfileInfoDetails(const OpponentProfileInfo& profile, std::shared_ptr<IFriendDetails> detailsScript) {
    info = profile;
    friendDetailsScript = std::move(detailsScript);
    isResult = !friendDetailsScript;
}

void Opponent_playerInfo::Show() {
    ShowPlayerContentPanel();
    UpdatePlayerInfo();
    Screen_Base_Anim::Show();
}

void Opponent_playerInfo::ShowPanel(bool isReport) {
    Playercontent->SetActive(!isReport);
    reportContent->SetActive(isReport);
    closeBtn->object.SetActive(!isReport);
    titletxt->SetText(isReport ? "REPORT" : "PLAYER INFO");
}

void Opponent_playerInfo::ShowPlayerContentPanel() { ShowPanel(false); }

void Opponent_playerInfo::UpdatePlayerInfo() {
    reportBtn->object.SetActive(info.c_rep == 1);
    reportBtn->SetInteractable(!info.is_rep);
    LoadPicture();
    const auto& badges = GameManager::instance->badgeIcon_Sprite;
    const bool hasBadge = info.batch_id >= 1 && info.batch_id <= int(badges.size());
    badge_Img->object.SetActive(hasBadge);
    if (hasBadge) badge_Img->SetSprite(badges[size_t(info.batch_id - 1)].value);
    nameText->SetText(LiteralText(info.name));
    levelText->SetText("LVL " + std::to_string(info.l));
    leagueText->SetText(info.ln);
    winsText->SetText(std::to_string(info.w));
    winRatioText->SetText(std::to_string(info.wr) + " %");
    UpdateButtonsUI();
}

void Opponent_playerInfo::LoadPicture() {
    playerPic->SetSprite(GameDataManager::instance->defaultProfilePic.value);
    if (info.pic_url.empty()) return;
    GameManager::instance->GetSpriteFromServer(info.pic_url, [self = Ref(this), key = info.pic_url](bool isSuccess, SpriteAsset picture) {
        if (isSuccess && self && self->info.pic_url == key) self->playerPic->SetSprite(picture);
    });
}

void Opponent_playerInfo::UpdateButtonsUI() {
    using Status = FriendConnectionStatus;
    const bool isPlayer = info.user_id != 0, isBlocked = info.is_b == 1; // a replay has no account
    friendConnectionBtn->object.SetActive(isPlayer && !isBlocked);
    blockBtn->object.SetActive(isPlayer);
    block_or_unblockButtonText->SetText(isBlocked ? "UNBLOCK" : "BLOCK");
    if (isBlocked) return blockBtn->SetInteractable(true);
    const auto show = [this](const char* text, bool canBlock) {
        friend_ConnectionStatusText->SetText(text);
        blockBtn->SetInteractable(canBlock);
    };
    switch (info.connection_status) {
    case Status::None: return show("ADD FRIEND", true);
    case Status::RequestSent: return show("CANCEL REQUEST", false);
    case Status::RequestReceived: return show("ACCEPT REQUEST", false);
    case Status::Friend: return show("REMOVE FRIEND", true);
    default: return;
    }
}

void Opponent_playerInfo::UpdateStatus(int userId, FriendConnectionStatus status, int isBlocked) {
    if (userId != info.user_id) return;
    if (friendDetailsScript) friendDetailsScript->UpdateFriendConnectionStatus(status);
    SetStatus(status, isBlocked);
}

// The result, whose row opened the card, keeps it too.
void Opponent_playerInfo::SetStatus(FriendConnectionStatus status, int isBlocked) {
    info.connection_status = status;
    info.is_b = isBlocked;
    UpdateButtonsUI();
    auto* result = isResult ? FindScreen<RaceResultScreen>(ScreenName::ResultScreen) : nullptr;
    if (!result) return;
    result->UpdateConnectionStatus(info.result_ListIndex, status);
    result->UpdateBlockedStatus(info.result_ListIndex, isBlocked);
}

// ---- reports ----

void Opponent_playerInfo::ShowReportContentPanel() {
    ShowPanel(true);
    report_Msg->SetText("");
    reportSendBtn->SetInteractable(false);
    GameManager::instance->FirebaseLogEvent(isResult ? "zen_game_result" : "zen_social", "player", "report_clicked");
}

void Opponent_playerInfo::OnSaveButtonClick() {
    const bool isCheating = cheetingToggle->isOn(), isGriefing = grefingToggle->isOn();
    if (isCheating || isGriefing) cheetingType = isCheating && isGriefing ? "1,2" : isCheating ? "1" : "2";
    Report report{.user_id = info.user_id, .report_Msg = report_Msg->Text(), .report_Type = cheetingType};
    ScreensManager::instance->ShowLoading(true);
    GameManager::instance->FirebaseLogEvent(isResult ? "zen_game_result" : "zen_social", "player", "report_submit");
    if (!isResult) return SendToFriendsServer(report);
    if (const auto* result = FindScreen<RaceResultScreen>(ScreenName::ResultScreen)) {
        result->GetToken(info.result_ListIndex, report.opp_Token);
        report.race_Id = result->raceId;
    }
    SendToBackend(report);
}

void Opponent_playerInfo::SendToBackend(const Report& report) {
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [this] { OnSaveButtonClick(); }, [] { ScreensManager::instance->HideLoading(); });
    network.GetApiData(this, "report_player", {{"report", report.ToJs()}}, [this](const ResponseData*) {
        ScreensManager::instance->HideLoading();
        SetAsReported();
        if (auto* result = FindScreen<RaceResultScreen>(ScreenName::ResultScreen)) result->SetAsReported(info.result_ListIndex);
    });
}

void Opponent_playerInfo::SendToFriendsServer(const Report& report) {
    const auto onReply = [this, userId = info.user_id](bool isDone) {
        ScreensManager::instance->HideLoading();
        if (!Shows(userId)) return;
        if (isDone) return SetAsReported();
        PopupManager::instance->ShowPopup(this, "Something went wrong", "ALERT", "RETRY", "CANCEL", false, [this] { OnSaveButtonClick(); });
    };
    MySocketManager::instance->Emit_ManageFriends_SingleEvents("report_player", WhileAlive(this, onReply), {report.ToJs_2()});
}

void Opponent_playerInfo::SetAsReported() {
    info.is_rep = true;
    reportBtn->SetInteractable(false);
    ShowPlayerContentPanel();
}

// ---- friends ----

void Opponent_playerInfo::OnClick_FriendConnectionButton() {
    using Status = FriendConnectionStatus;
    const Status status = info.connection_status;
    if (status > Status::Friend) return;
    if (friendDetailsScript)
        return status == Status::RequestReceived ? friendDetailsScript->OnClick_Accept_Request() : friendDetailsScript->OnClick_Add_Or_Remove_Friend();
    if (status == Status::None) Ask("request", Status::RequestSent);
    else if (status == Status::RequestReceived) Ask("accept", Status::Friend);
    else Ask("remove", Status::None);
}

static constexpr uint8_t noRetry = 0; // by itself

Action Opponent_playerInfo::OfferAgain(Action retry) {
    return WhileAlive(this, [this, userId = info.user_id, retry] {
        ScreensManager::instance->HideLoading();
        if (Shows(userId)) OfferToRetry(this, this, retry);
    });
}

void Opponent_playerInfo::Ask(const char* event, FriendConnectionStatus statusAfter) {
    ScreensManager::instance->ShowLoading(true);
    const auto onReply = [this, event, statusAfter, userId = info.user_id](bool, const bool& isDone) {
        ScreensManager::instance->HideLoading();
        if (!Shows(userId)) return;
        if (!isDone) return ShowRefusal(event, info.name);
        SetStatus(statusAfter, info.is_b);
        const bool isRequest = statusAfter == FriendConnectionStatus::RequestSent;
        if (isRequest || statusAfter == FriendConnectionStatus::None)
            GameManager::instance->FirebaseLogEvent("zen_game_result", "player", isRequest ? "add_friend" : "cancel_request");
    };
    const Action onFailure = OfferAgain([this, event, statusAfter] { Ask(event, statusAfter); });
    MySocketManager::instance->Emit_ManageFriends_SingleEvent_ResponseData<bool>(event, WhileAlive(this, onReply), onFailure, noRetry, {info.user_id});
}

void Opponent_playerInfo::OnClick_Block_Or_Unblock() {
    const bool isBlocked = info.is_b == 1;
    if (friendDetailsScript) return isBlocked ? friendDetailsScript->OnClick_UnBlockButton() : friendDetailsScript->OnClick_BlockButton();
    ScreensManager::instance->ShowLoading(true);
    if (isBlocked) Unblock();
    else Block();
}

void Opponent_playerInfo::Block() {
    const auto onReply = [this, userId = info.user_id](bool isDone) {
        ScreensManager::instance->HideLoading();
        if (!isDone || !Shows(userId)) return;
        SetStatus(info.connection_status, 1);
        GameManager::instance->FirebaseLogEvent("zen_game_result", "player", "block");
    };
    MySocketManager::instance->Emit_ManageFriends_SingleEvents("block", WhileAlive(this, onReply), {info.user_id});
}

void Opponent_playerInfo::Unblock() {
    const auto onReply = [this, userId = info.user_id](bool, const int& status) {
        ScreensManager::instance->HideLoading();
        if (!Shows(userId)) return;
        SetStatus(FriendConnectionStatus(status), 0);
        GameManager::instance->FirebaseLogEvent("zen_game_result", "player", "unblock");
    };
    const Action onFailure = OfferAgain([this] { OnClick_Block_Or_Unblock(); });
    MySocketManager::instance->Emit_ManageFriends_SingleEvent_ResponseData<int>("unblock", WhileAlive(this, onReply), onFailure, noRetry, {info.user_id});
}

void Opponent_playerInfo::Describe(Fields& fields) {
    Screen_Base_Anim::Describe(fields);
    fields("cheetingToggle", cheetingToggle)("grefingToggle", grefingToggle)("report_Msg", report_Msg)("reportBtn", reportBtn);
    fields("reportSendBtn", reportSendBtn)("blockBtn", blockBtn)("friendConnectionBtn", friendConnectionBtn)("closeBtn", closeBtn);
    fields("friend_ConnectionStatusText", friend_ConnectionStatusText)("block_or_unblockButtonText", block_or_unblockButtonText);
    fields("titletxt", titletxt)("nameText", nameText)("levelText", levelText)("leagueText", leagueText)("winsText", winsText);
    fields("winRatioText", winRatioText)("playerPic", playerPic)("badge_Img", badge_Img)("Playercontent", Playercontent)("reportContent", reportContent);
    fields.Operation("ShowPlayerContentPanel", &Opponent_playerInfo::ShowPlayerContentPanel, this);
    fields.Operation("ShowReportContentPanel", &Opponent_playerInfo::ShowReportContentPanel, this);
    fields.Operation("OnSaveButtonClick", &Opponent_playerInfo::OnSaveButtonClick, this);
    fields.Operation("OnClick_FriendConnectionButton", &Opponent_playerInfo::OnClick_FriendConnectionButton, this);
    fields.Operation("OnClick_Block_Or_Unblock", &Opponent_playerInfo::OnClick_Block_Or_Unblock, this);
}

} // namespace zento
