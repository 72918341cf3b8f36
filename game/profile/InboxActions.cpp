/*
 * Carries out what the button of the open message stands for: opening a store page, web page, mail
 * or share sheet, going to another screen, or sending a request to the backend. OnActionBtnClicked
 * chooses the branch by the message's action type and passes on its data, whose fields `v`, `s`
 * and `to` mean something different for each type. Text that goes into an address passes through
 * EscapeForUrl first. A claimed reward changes the shared message object, which is how the list
 * and the delete button learn that nothing is left to claim.
 */
#include "engine/device/Device.h"
#include "engine/device/ShareSheet.h"
#include "engine/net/Http.h"
#include "engine/ui/UiRect.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/coins/CoinAnimationb.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/ScreensManager.h"
#include "game/menus/MainScreen.h"
#include "game/online/rest/NetworkManager.h"
#include "game/profile/Inbox.h"

#include <cctype>
#include <strings.h>

// What the button of a message does.
namespace zento {

static void LogAction(const std::string& event, const std::string& value) { GameManager::instance->FirebaseLogEvent("zen_inbox", event, value); }

// Escapes all special characters that aren't in `allowedCharacters`. Escapes that the text already has, such as %20, stay as they are.
static std::string EscapeForUrl(std::string_view text, std::string_view allowedCharacters) {
    // The bounds check lets a '%' at the very end of the text count as an ordinary character.
    const auto isHexDigit = [text](size_t index) { return index < text.size() && std::isxdigit(uint8_t(text[index])); };
    std::string escaped;
    for (size_t i = 0; i < text.size(); ++i) {
        // In "5%20x" the '%' is kept because "20" follows, and the digits then pass as
        // alphanumeric. In "5% x" a space follows, so the '%' itself is escaped.
        const bool isEscape = text[i] == '%' && isHexDigit(i + 1) && isHexDigit(i + 2);
        // The cast to uint8_t is needed because isalnum is undefined for negative values, which a
        // char of UTF-8 text can have.
        const bool isAllowed = std::isalnum(uint8_t(text[i])) || allowedCharacters.find(text[i]) != allowedCharacters.npos;
        escaped += isEscape || isAllowed ? std::string(1, text[i]) : UrlEncode(text.substr(i, 1));
    }
    return escaped;
}
// Keeps the characters that give an address its structure, such as '/', '?' and '&'.
static constexpr std::string_view allowedInUrl = "-._~:/?#[]@!$&'()*+,;=";
// Leaves out '&', '=' and '?', so that text in a subject or body can't end its field or begin
// another one in the mailto address.
static constexpr std::string_view allowedInMailField = "-._~@";

void Inbox::OnActionBtnClicked() {
    // This copy of the shared pointer keeps the message alive while `type` and `data` refer into
    // it, even if an action changes the list.
    const Message message = CurrentMessage();
    if (!message) return;
    const std::string& type = message->action.type;
    const InboxActionData& data = message->action.data;
    if (type == "PS") {
        OpenAppStore(data);
    } else if (type == "GN") {
        // With an event id in `s`, "LB" opens the leaderboard of that event. Without one it goes
        // to OpenScreenByCode, where "LB" opens the menu's general leaderboard.
        const bool isLeaderboardOfEvent = data.v == "LB" && !data.s.empty();
        if (isLeaderboardOfEvent) OpenLeaderboard(data);
        else OpenScreenByCode(data.v);
    } else if (type == "NTY") {
        SubscribeToCampaign(data.v);
    } else if (type == "E") {
        SendMail(data);
    } else if (type == "C") {
        ClaimReward(message);
    } else if (type == "SH") {
        LogAction("share", "shared");
        ShareSheet::Open({.subject = "Zento", .text = data.v});
    } else if (type == "W") {
        LogAction("visit", data.v);
        Device::OpenUrl(EscapeForUrl(data.v, allowedInUrl));
    }
}

// ---- leaving the game ----

void Inbox::OpenAppStore(const InboxActionData& data) {
    struct Store {
        const char* name;
        const char* logValue;
    };
    for (const Store& store : {Store{"GPLAY", "gplay_update"}, Store{"IOS", "ios_update"}, Store{"STEAM", "steam_update"}}) {
        // Case doesn't matter, so "gplay" matches "GPLAY". A store that isn't in the table opens
        // nothing and logs nothing.
        if (strcasecmp(data.s.c_str(), store.name) != 0) continue;
        LogAction("update_now", store.logValue);
        Device::OpenUrl("market:" + EscapeForUrl(data.v, allowedInUrl));
    }
}

void Inbox::SendMail(const InboxActionData& data) {
    LogAction("email", "send_mail");
    const std::string receiver = EscapeForUrl(data.to, allowedInMailField);
    const std::string subject = EscapeForUrl(data.s, allowedInMailField);
    const std::string body = EscapeForUrl(data.v, allowedInMailField);
    Device::OpenUrl("mailto:" + receiver + "?subject=" + subject + "&body=" + body);
}

// ---- opening other screens ----

static void OpenRaceSelection(GameMode mode) {
    // Set before ShowScreen, so that code which runs while the screen opens already finds the new
    // mode.
    GameManager::_gameMode = mode;
    ScreensManager::instance->ShowScreen(ScreenName::GameModesSelectionScreen);
}

void Inbox::OpenScreenByCode(const std::string& code) {
    auto* menu = FindScreen<MainScreen>(ScreenName::MainMenu);
    // Without the main menu no code works, not even the three race modes, which don't use it.
    if (!menu) return;
    struct Target {
        const char* code;
        const char* logEvent;
        Action open;
    };
    const Target targets[] = {
        {"TM", "singleplayer", [] { OpenRaceSelection(GameMode::SINGLERACE); }},
        {"PM", "private_race", [] { OpenRaceSelection(GameMode::PRIVATERACE); }},
        {"CM", "quick_race", [] { OpenRaceSelection(GameMode::QUICKRACE); }},
        {"PP", "profile", [menu] { menu->OpenProfile(); }},
        {"DM", "daily_missions", [menu] { menu->OpenMissions(); }},
        {"LB", "leaderboard", [menu] { menu->OpenLeaderboard(); }},
        {"ST", "store", [menu] { menu->OpenShop(); }},
        {"HP", "help", [menu] { menu->OpenHelp(); }},
        {"RE", "referral", [menu] { menu->OpenReferral(); }},
        {"GRG", "garage", [this, menu] { OpenGarage(menu); }},
    };
    for (const Target& target : targets) {
        // Codes are compared with their case. An unknown code matches no target, so the press has
        // no effect.
        if (code != target.code) continue;
        LogAction(target.logEvent, "opened");
        target.open();
    }
}

// The garage replaces the main menu. It can only open after the inbox, which lies above the menu, has closed.
void Inbox::OpenGarage(MainScreen* menu) {
    const auto openGarage = [menu] { menu->OpenGarage(); };
    // Registered before DeviceBack starts the closing, so that the event can't pass before someone
    // listens for it.
    ScreensManager::instance->RegisterHideAnimCompleteEvent(WhileAlive(menu, openGarage));
    DeviceBack();
}

// Opens the leaderboard that the message is about. `data.s` is the id of its event, and `data.to` is the number of the leaderboard's type.
void Inbox::OpenLeaderboard(const InboxActionData& data) {
    LogAction("leaderboard", "opened");
    // atoi returns 0 for text that doesn't start with a number, so an empty `to` selects type 0.
    GameManager::instance->leaderBoardModeType = std::atoi(data.to.c_str());
    ScreensManager::instance->ShowScreen(ScreenName::LeaderBoard, {std::atoi(data.s.c_str())});
}

// ---- requests to the backend ----

// Asks the backend to notify the player when a campaign starts.
void Inbox::SubscribeToCampaign(const std::string& campaignId) {
    ScreensManager::instance->ShowLoading(true);
    // Copies the id, because the retry may run long after the message that `campaignId` refers to
    // has gone.
    const auto retry = [this, campaignId] { SubscribeToCampaign(campaignId); };
    NetworkManager::instance->RegisterTimeOutErrorCallbacks(this, retry, nullptr);
    // The reply handler uses nothing of this screen, so it can still hide the loading display
    // after the inbox has closed.
    NetworkManager::instance->GetApiData("notify_me", {{"camp_id", campaignId}}, [](const ResponseData*) {
        LogAction("notify", "notify_me");
        ScreensManager::instance->HideLoading();
    });
}

void Inbox::ClaimReward(const Message& message) {
    const std::string& transactionId = message->action.data.v;
    // The lambda shares ownership of the message, so OnRewardClaimed can mark this object even if
    // the list has dropped it in the meantime.
    NetworkManager::instance->GetClaimableUTAction(this, transactionId, ClaimUTTypeEnum::Inbox, [this, message](bool isClaimed) {
        if (isClaimed) OnRewardClaimed(message);
        else if (object.IsActive()) Show(); // fetches the messages again, because this one was out of date
    });
}

void Inbox::OnRewardClaimed(const Message& message) {
    LogAction("claim", "claimed");
    // Must come before UpdateDeleteButton, which hides the delete button as long as the type is
    // "C".
    message->action.type = "NONE"; // the message no longer has a button when it is opened again
    const bool hasPlayerLeftMessage = CurrentMessage() != message;
    // The message is marked as claimed in any case. Only the buttons and the coin animation are
    // skipped, because they would appear over the list or another message.
    if (hasPlayerLeftMessage) return;
    UpdateDeleteButton(*message);
    // The button stays visible but can't be pressed, which prevents a second claim. UpdateButtons
    // hides it at the next opening.
    actionBtn->SetInteractable(false);
    const float bonus = float(message->action.data.c_bonus);
    ShowCoinsWon(bonus, coinOriginPosition_Transform->transform.Position(), coinTarget_RectTransform->transform.Position(), CoinTypes::ZC);
}

} // namespace zento
