/*
 * Shows another player's profile and sends friend, block and report requests about that player.
 * The caller first stores a profile together with the friends-screen row, or null after a race.
 * That choice decides whether friend and block clicks are handed to the row or sent from here, and
 * which server receives a report. Status changes end in SetStatus, which updates the stored
 * profile, redraws the buttons and, after a race, writes the change to the result screen. Replies
 * through the socket manager are matched with the user ID they were sent for, because another
 * profile may be open by then.
 */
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
#include "game/race/result/RaceResultScreen.h"
#include "game/social/ConnectionBox.h"
#include "game/social/IFriendDetails.h"

namespace zento {

static const RegisterComponent<Opponent_playerInfo> opponentPlayerInfo("Opponent_playerInfo");

static constexpr int notBlocked = 0, blocked = 1; // values of OpponentProfileInfo::is_b

// ---- the texts of a report; the backend expects exactly this format, including the spaces ----

static std::string Quoted(const std::string& text) { return WriteJson(Value(text)); }

// Each value goes through Quoted, so quotation marks and line breaks in the player's message are
// escaped and can't end the JSON string early. A message such as Say "hi" is sent as "Say \"hi\"".
std::string Report::ToJs() const {
    return " {\"token\": " + Quoted(opp_Token) + ",\"race_id\":" + Quoted(race_Id) + ",\"msg\": " + Quoted(report_Msg) + ",\"type\": " + Quoted(report_Type) +
           " }";
}
// The ID is converted to text before it is quoted, so user 42 is sent as "42" and not as a bare
// number.
std::string Report::ToJs_2() const {
    return " {\"user_id\": " + Quoted(std::to_string(user_id)) + ",\"msg\": " + Quoted(report_Msg) + ",\"type\": " + Quoted(report_Type) + " }";
}

// ---- the profile ----

void Opponent_playerInfo::Created() {
    Screen_Base_Anim::Created();
    const auto onReportChanged = [this](const std::string& text) {
        constexpr size_t minLength = 5; // characters
        // Trims first and then counts decoded characters instead of bytes. Two letters between
        // spaces count as 2 and keep the button disabled, while five accented letters count as 5
        // even if they take up ten bytes.
        reportSendBtn->SetInteractable(DecodeUtf8(Trimmed(text)).size() >= minLength);
    };
    report_Msg->changed.Add(this, onReportChanged);
}

// Stores a copy, so later changes to `info` don't reach the caller's profile by themselves.
// `isResult` follows from the missing row, so the two have to be set together here.
void Opponent_playerInfo::CacheProfileInfoDetails(const OpponentProfileInfo& profile, std::shared_ptr<IFriendDetails> detailsScript) {
    info = profile;
    friendDetailsScript = std::move(detailsScript);
    isResult = !friendDetailsScript;
}

void Opponent_playerInfo::Show() {
    // The screen may have been left with the report panel open, so the panel is reset and the
    // profile filled in before the base class shows anything.
    ShowPlayerContentPanel();
    UpdatePlayerInfo();
    Screen_Base_Anim::Show();
}

void Opponent_playerInfo::ShowPanel(Panel panel) {
    const bool isReport = panel == Panel::Report;
    Playercontent->SetActive(!isReport);
    reportContent->SetActive(isReport);
    closeBtn->object.SetActive(!isReport);
    titletxt->SetText(isReport ? "REPORT" : "PLAYER INFO");
}

void Opponent_playerInfo::ShowPlayerContentPanel() { ShowPanel(Panel::Profile); }

void Opponent_playerInfo::UpdatePlayerInfo() {
    // Two separate conditions: `c_rep` decides whether the button exists for this player, `is_rep`
    // only greys it out after a report.
    reportBtn->object.SetActive(info.c_rep == 1);
    reportBtn->SetInteractable(!info.is_rep);
    LoadPicture();
    const auto& badges = GameManager::instance->badgeIcon_Sprite;
    // Badge IDs start at 1 but the vector starts at 0. With five badges, IDs 1 to 5 use the
    // indexes 0 to 4, while 0 and 6 hide the picture.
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
    // Set the default first. Otherwise the picture of the previous player would stay visible
    // during loading, after a failed download or if there is no URL.
    playerPic->SetSprite(GameDataManager::instance->defaultProfilePic.value);
    if (info.pic_url.empty()) return;
    const auto onLoaded = [self = Ref(this), pictureKey = info.pic_url](bool isSuccess, SpriteAsset picture) {
        const bool isStillNeeded = self && self->info.pic_url == pictureKey; // false if the profile of another player was opened
        if (isSuccess && isStillNeeded) self->playerPic->SetSprite(picture);
    };
    GameManager::instance->GetSpriteFromServer(info.pic_url, onLoaded);
}

void Opponent_playerInfo::UpdateButtonsUI() {
    using Status = FriendConnectionStatus;
    // Without an account both buttons are hidden. For a blocked player only the friend button is
    // hidden, so unblocking is the one action left.
    const bool hasAccount = info.user_id != 0; // false for an opponent that is only a replay
    const bool isBlocked = info.is_b == blocked;
    friendConnectionBtn->object.SetActive(hasAccount && !isBlocked);
    blockBtn->object.SetActive(hasAccount);
    block_or_unblockButtonText->SetText(isBlocked ? "UNBLOCK" : "BLOCK");
    if (isBlocked) {
        // Enable it explicitly, because an earlier profile with a pending request may have
        // disabled it.
        blockBtn->SetInteractable(true);
        return;
    }
    const auto updateButtons = [this](const char* friendButtonText, bool canBlock) {
        friend_ConnectionStatusText->SetText(friendButtonText);
        blockBtn->SetInteractable(canBlock);
    };
    // A pending request in either direction disables blocking. It has to be cancelled or accepted
    // first.
    switch (info.connection_status) {
    case Status::None: updateButtons("ADD FRIEND", true); break;
    case Status::RequestSent: updateButtons("CANCEL REQUEST", false); break;
    case Status::RequestReceived: updateButtons("ACCEPT REQUEST", false); break;
    case Status::Friend: updateButtons("REMOVE FRIEND", true); break;
    default: break;
    }
}

void Opponent_playerInfo::UpdateStatus(int userId, FriendConnectionStatus status, int isBlocked) {
    // An update about somebody else must not change the open profile. This doesn't test whether
    // the screen is visible, so the stored profile stays current while it is closed.
    if (userId != info.user_id) return;
    if (friendDetailsScript) friendDetailsScript->UpdateFriendConnectionStatus(status);
    SetStatus(status, isBlocked);
}

// Takes both values even if only one changes. Callers pass the stored value for the other: Block
// keeps the connection status, RequestStatusChange keeps the blocked flag.
void Opponent_playerInfo::SetStatus(FriendConnectionStatus status, int isBlocked) {
    info.connection_status = status;
    info.is_b = isBlocked;
    UpdateButtonsUI();

    // Update the race result, too. The profile gets the status from there when it is opened again.
    auto* result = isResult ? FindScreen<RaceResultScreen>(ScreenName::ResultScreen) : nullptr;
    if (!result) return;
    result->UpdateConnectionStatus(info.result_ListIndex, status);
    result->UpdateBlockedStatus(info.result_ListIndex, isBlocked);
}

// ---- reports ----

void Opponent_playerInfo::ShowReportContentPanel() {
    ShowPanel(Panel::Report);
    report_Msg->SetText("");
    // Clearing a field that is already empty doesn't report a change, so the callback from Created
    // can't be relied on here.
    reportSendBtn->SetInteractable(false);
    GameManager::instance->FirebaseLogEvent(isResult ? "zen_game_result" : "zen_social", "player", "report_clicked");
}

void Opponent_playerInfo::OnSaveButtonClick() {
    const bool isCheating = cheetingToggle->isOn();
    const bool isGriefing = grefingToggle->isOn();
    if (isCheating && isGriefing) cheetingType = "1,2";
    else if (isCheating) cheetingType = "1";
    else if (isGriefing) cheetingType = "2";

    // Built anew on each call. A retry calls this method again and therefore sends the text and
    // toggles as they are at that moment.
    Report report{.user_id = info.user_id, .report_Msg = report_Msg->Text(), .report_Type = cheetingType};
    ScreensManager::instance->ShowLoading(true);
    GameManager::instance->FirebaseLogEvent(isResult ? "zen_game_result" : "zen_social", "player", "report_submit");
    // The friends server identifies the player by user ID. A report after a race needs the token
    // and the race ID instead, which are both taken from the result screen.
    if (!isResult) {
        SendToFriendsServer(report);
        return;
    }
    if (const auto* result = FindScreen<RaceResultScreen>(ScreenName::ResultScreen)) {
        result->GetToken(info.result_ListIndex, report.opp_Token);
        report.race_Id = result->raceId;
    }
    SendToBackend(report);
}

void Opponent_playerInfo::SendToBackend(const Report& report) {
    // The retry doesn't have to show the loading screen itself, since OnSaveButtonClick does.
    // After cancelling, no reply will hide it, so onCancel must.
    const Action onRetry = [this] { OnSaveButtonClick(); };
    const Action onCancel = [] { ScreensManager::instance->HideLoading(); };
    const auto onReply = [this](const ResponseData*) {
        ScreensManager::instance->HideLoading();
        SetAsReported();
        // Mark the entry in the race result as well, because `info` is replaced the next time a
        // profile is opened.
        if (auto* result = FindScreen<RaceResultScreen>(ScreenName::ResultScreen)) result->SetAsReported(info.result_ListIndex);
    };
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(this, onRetry, onCancel);
    network.GetApiData(this, "report_player", {{"report", report.ToJs()}}, onReply);
}

void Opponent_playerInfo::SendToFriendsServer(const Report& report) {
    const auto onReply = [this, userId = info.user_id](bool isDone) {
        // Hide the loading screen before the check. It has to disappear even if the player has
        // moved on to another profile.
        ScreensManager::instance->HideLoading();
        if (!IsShowing(userId)) return;
        if (isDone) {
            SetAsReported();
            return;
        }
        const Action onRetry = [this] { OnSaveButtonClick(); };
        PopupManager::instance->ShowPopup(this, "Something went wrong", "ALERT", "RETRY", "CANCEL", false, onRetry);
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
    // Relies on the order of the enum. A status placed after Friend is ignored here, so the four
    // statuses with a button text must not be moved behind it.
    const bool hasInvitation = status > Status::Friend; // the button does nothing then
    if (hasInvitation) return;
    if (friendDetailsScript) {
        if (status == Status::RequestReceived) friendDetailsScript->OnClick_Accept_Request();
        else friendDetailsScript->OnClick_Add_Or_Remove_Friend();
        return;
    }
    // The last branch covers both RequestSent and Friend: cancelling a request and ending a
    // friendship send the same "remove" event and lead back to None.
    if (status == Status::None) RequestStatusChange("request", Status::RequestSent);
    else if (status == Status::RequestReceived) RequestStatusChange("accept", Status::Friend);
    else RequestStatusChange("remove", Status::None);
}

static constexpr uint8_t noRetry = 0; // the player decides whether to try again

// The user ID is captured when the request is sent, not when it fails. If a request for player 7
// fails while player 9 is shown, no retry is offered, because `retry` reads `info` and would act
// on player 9.
Action Opponent_playerInfo::OfferRetryOnFailure(Action retry) {
    return WhileAlive(this, [this, userId = info.user_id, retry] {
        ScreensManager::instance->HideLoading();
        if (IsShowing(userId)) OfferToRetry(this, this, retry);
    });
}

// The new status is applied only after the server has accepted it, so a refusal leaves the buttons
// unchanged. `event` is kept as a bare pointer in callbacks that outlive this call, so pass string
// literals only.
void Opponent_playerInfo::RequestStatusChange(const char* event, FriendConnectionStatus newStatus) {
    ScreensManager::instance->ShowLoading(true);
    const auto onReply = [this, event, newStatus, userId = info.user_id](bool, const bool& isAccepted) {
        ScreensManager::instance->HideLoading();
        if (!IsShowing(userId)) return;
        if (!isAccepted) {
            ShowRefusal(event, info.name);
            return;
        }
        SetStatus(newStatus, info.is_b);
        if (newStatus == FriendConnectionStatus::RequestSent) GameManager::instance->FirebaseLogEvent("zen_game_result", "player", "add_friend");
        if (newStatus == FriendConnectionStatus::None) GameManager::instance->FirebaseLogEvent("zen_game_result", "player", "cancel_request");
    };
    const Action onFailure = OfferRetryOnFailure([this, event, newStatus] { RequestStatusChange(event, newStatus); });
    MySocketManager::instance->Emit_ManageFriends_SingleEvent_ResponseData<bool>(event, WhileAlive(this, onReply), onFailure, noRetry, {info.user_id});
}

void Opponent_playerInfo::OnClick_Block_Or_Unblock() {
    const bool isBlocked = info.is_b == blocked;
    if (friendDetailsScript) {
        if (isBlocked) friendDetailsScript->OnClick_UnBlockButton();
        else friendDetailsScript->OnClick_BlockButton();
        return;
    }
    // Shown here for both directions. Block and Unblock only hide it again in their callbacks.
    ScreensManager::instance->ShowLoading(true);
    if (isBlocked) Unblock();
    else Block();
}

void Opponent_playerInfo::Block() {
    const auto onReply = [this, userId = info.user_id](bool isDone) {
        ScreensManager::instance->HideLoading();
        // A failed block leaves the status as it was and offers no retry; the player can press the
        // button again.
        if (!isDone || !IsShowing(userId)) return;
        SetStatus(info.connection_status, blocked);
        GameManager::instance->FirebaseLogEvent("zen_game_result", "player", "block");
    };
    MySocketManager::instance->Emit_ManageFriends_SingleEvents("block", WhileAlive(this, onReply), {info.user_id});
}

void Opponent_playerInfo::Unblock() {
    const auto onReply = [this, userId = info.user_id](bool, const int& newStatus) {
        ScreensManager::instance->HideLoading();
        if (!IsShowing(userId)) return;
        // The reply contains the connection status that applies after unblocking. It is cast
        // directly, so the numbers of the backend must match the values of FriendConnectionStatus.
        SetStatus(FriendConnectionStatus(newStatus), notBlocked);
        GameManager::instance->FirebaseLogEvent("zen_game_result", "player", "unblock");
    };
    // Retry through the click handler, because it shows the loading screen again. The failure
    // hasn't changed `is_b`, so the handler normally ends up in Unblock once more.
    const Action onFailure = OfferRetryOnFailure([this] { OnClick_Block_Or_Unblock(); });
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
