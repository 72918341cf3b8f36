/*
 * Carries out the action attached to an inbox message. OnActionBtnClicked takes the open message
 * and picks a method by its action type: opening a store, a web address, a mail or the share
 * sheet, going to a screen of the game, signing up for a notice or claiming a reward. Text bound
 * for an address passes through Escaped first. Claiming is the one action that changes the message
 * itself, and its reply has to cope with the player having moved on.
 */
#include "engine/device/Device.h"
#include "engine/device/ShareSheet.h"
#include "engine/net/Http.h"
#include "engine/ui/UiRect.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/CoinAnimationb.h"
#include "game/economy/Inbox.h"
#include "game/menus/MainScreen.h"
#include "game/online/rest/NetworkManager.h"

#include <cctype>
#include <strings.h>

// What the button of a message does.
namespace zento {

static void LogAction(const std::string& what, const std::string& value) { GameManager::instance->FirebaseLogEvent("zen_inbox", what, value); }

// What may not stand in an address as it is; what is escaped already stays.
static std::string Escaped(std::string_view text, std::string_view allowed) {
    // A percent sign is kept only when two hex digits follow: "a%2Fb" stays as it is, while the
    // sign in "50%" becomes "%25". Other characters are judged byte by byte, so a letter of
    // several bytes is escaped in as many pieces.
    std::string escaped;
    // The place is checked before the read, so a percent sign at the very end is not looked past.
    // The cast keeps bytes above 127 from reaching isxdigit as negative numbers, which it doesn't
    // allow.
    const auto isHex = [text](size_t place) { return place < text.size() && std::isxdigit(uint8_t(text[place])); };
    for (size_t i = 0; i < text.size(); ++i) {
        const bool isEscape = text[i] == '%' && isHex(i + 1) && isHex(i + 2);
        const bool isPlain = isEscape || std::isalnum(uint8_t(text[i])) || allowed.find(text[i]) != allowed.npos;
        escaped += isPlain ? std::string(1, text[i]) : UrlEncode(text.substr(i, 1));
    }
    return escaped;
}
// A whole address keeps its separators. A part of one must not: in a mail subject "Q&A" has to
// become "Q%26A", or the "&" would begin a new field.
static constexpr std::string_view inAddress = "-._~:/?#[]@!$&'()*+,;=", inPart = "-._~@";

void Inbox::OnActionBtnClicked() {
    const Message message = Opened();
    if (!message) return;
    // Bound by position, so the names here hold only as long as the record declares its fields in
    // this order.
    const auto& [type, caption, data] = message->action;
    if (type == "PS") return OpenStore(data);
    // Has to stand before the general "GN" line. With an event in `s` the ranking of that event is
    // shown; without one, "LB" falls through to GoTo, which opens the menu's leaderboard.
    if (type == "GN" && data.v == "LB" && !data.s.empty()) return ShowRanking(data);
    if (type == "GN") return GoTo(data.v);
    if (type == "NTY") return AskToBeNotified(data.v);
    if (type == "E") return SendMail(data);
    if (type == "C") return ClaimReward(message);
    if (type == "SH") {
        LogAction("share", "shared");
        ShareSheet::Open({.subject = "Zento", .text = data.v});
    } else if (type == "W") {
        LogAction("visit", data.v);
        Device::OpenUrl(Escaped(data.v, inAddress));
    }
}

void Inbox::OpenStore(const InboxActionData& data) {
    struct Store {
        const char *name, *logged;
    };
    for (const auto& [name, logged] : {Store{"GPLAY", "gplay_update"}, Store{"IOS", "ios_update"}, Store{"STEAM", "steam_update"}}) {
        // Case doesn't matter in the store's name, and a name that isn't in the table opens
        // nothing.
        if (strcasecmp(data.s.c_str(), name) != 0) continue;
        LogAction("update_now", logged);
        Device::OpenUrl("market:" + Escaped(data.v, inAddress));
    }
}

void Inbox::SendMail(const InboxActionData& data) {
    LogAction("email", "send_mail");
    Device::OpenUrl("mailto:" + Escaped(data.to, inPart) + "?subject=" + Escaped(data.s, inPart) + "&body=" + Escaped(data.v, inPart));
}

void Inbox::GoTo(const std::string& code) {
    auto* menu = FindScreen<MainScreen>(ScreenName::MainMenu);
    // The menu is needed for most of the ways below, and without it even the races are not
    // offered.
    if (!menu) return;
    struct Way {
        const char *code, *logged;
        Action go;
    };
    const auto race = [](GameMode mode) {
        // The mode is copied into the inner function, which runs only after race has returned.
        return [mode] {
            GameManager::_gameMode = mode;
            ScreensManager::instance->ShowScreen(ScreenName::GameModesSelectionScreen);
        };
    };
    const Way ways[] = {
        {"TM", "singleplayer", race(GameMode::SINGLERACE)},
        {"PM", "private_race", race(GameMode::PRIVATERACE)},
        {"CM", "quick_race", race(GameMode::QUICKRACE)},
        {"PP", "profile", [menu] { menu->OpenProfile(); }},
        {"DM", "daily_missions", [menu] { menu->OpenMissions(); }},
        {"LB", "leaderboard", [menu] { menu->OpenLeaderboard(); }},
        {"ST", "store", [menu] { menu->OpenShop(); }},
        {"HP", "help", [menu] { menu->OpenHelp(); }},
        {"RE", "referral", [menu] { menu->OpenReferral(); }},
        {"GRG", "garage",
         [this, menu] { // which takes the menu's place, so that this has to go first
             // Registered before DeviceBack starts the hiding, so that its end isn't missed. The
             // garage is opened only if the menu is still alive by then.
             ScreensManager::instance->RegisterHideAnimCompleteEvent(WhileAlive(menu, [menu] { menu->OpenGarage(); }));
             DeviceBack();
         }},
    };
    for (const Way& way : ways) {
        if (code != way.code) continue;
        LogAction(way.logged, "opened");
        way.go();
    }
}

// The one that the message is about: `s` is its event, and `to` the kind of its leaderboard.
void Inbox::ShowRanking(const InboxActionData& data) {
    LogAction("leaderboard", "opened");
    // The kind of leaderboard is set before the screen is shown. Text that isn't a number gives 0,
    // here and for the event.
    GameManager::instance->leaderBoardModeType = std::atoi(data.to.c_str());
    ScreensManager::instance->ShowScreen(ScreenName::LeaderBoard, {std::atoi(data.s.c_str())});
}

void Inbox::AskToBeNotified(const std::string& campaign) {
    ScreensManager::instance->ShowLoading(true);
    NetworkManager::instance->RegisterTimeOutErrorCallbacks(
        this, [this, campaign] { AskToBeNotified(campaign); }, nullptr);
    NetworkManager::instance->GetApiData("notify_me", {{"camp_id", campaign}}, [](const ResponseData*) {
        LogAction("notify", "notify_me");
        ScreensManager::instance->HideLoading();
    });
}

void Inbox::ClaimReward(const Message& message) {
    const InboxActionData& data = message->action.data;
    NetworkManager::instance->GetClaimableUTAction(this, data.v, ClaimUTTypeEnum::Inbox, [this, message](bool isSuccess) {
        // If the player has left the inbox in the meantime, a failed claim changes nothing here.
        if (!isSuccess && object.IsActive()) return Show(); // with what there is still to claim
        if (!isSuccess) return;
        LogAction("claim", "claimed");
        // Written to the shared message even when another one is open by now. ShowButtons hides
        // the button for this type, and ShowDelete no longer holds back the delete button.
        message->action.type = "NONE"; // there is nothing left to claim when it is opened again
        if (Opened() == message) ShowDelete(*message);
        const float balance = GameDataManager::instance->profileDetails->ut_balance;
        const float bonus = float(message->action.data.c_bonus);
        // The coins fly from a place inside the message, so they are left out once it is no longer
        // the open one.
        if (Opened() != message) return;
        actionBtn->SetInteractable(false);
        // The balance is taken to include the bonus already: with 1200 now and a bonus of 200, the
        // count runs from 1000 to 1200.
        ShowCoinAnimation(balance - bonus, balance, coinOriginPosition_Transform->transform.Position(), coinTarget_RectTransform->transform.Position(),
                          CoinTypes::ZC);
    });
}

} // namespace zento
