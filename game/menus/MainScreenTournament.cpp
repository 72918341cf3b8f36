#include "engine/ui/Picture.h"
#include "game/core/ClockText.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/TypedText.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"
#include "game/garage/NewerCar.h"
#include "game/menus/GuestGate.h"
#include "game/menus/MainScreen.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/rest/NetworkManager.h"

// The banner of the main menu that announces a tournament. It shows the time until the tournament starts or ends. When the tournament has ended,
// the next one is requested from the backend.
namespace zento {

using namespace std::chrono;

enum { ended = 0, upcoming = 1, running = 2 }; // values of UTour::t_status

// Returns true if the backend has sent the time in days or as a text. Otherwise, the time is in seconds.
static bool IsInDays(const UTour& tournament) { return tournament.t_time.i_d == "Y"; }

// Returns the seconds until the tournament starts or ends. The result is negative if that time has passed.
static int SecondsLeft() { return int(duration_cast<seconds>(GameDataManager::instance->lastSavedTournamentTime - system_clock::now()).count()); }

void MainScreen::StoreUpcomingTournament(const Value& tournament) {
    GameDataManager& data = *GameDataManager::instance;
    data.upComingTournamentScreen.reset();
    // Stop the countdown of the previous tournament.
    if (EventTimer::instance) EventTimer::instance->RemoveEvent(TimerKey(TimerEventType::UpComingTournamentTimer));
    if (!tournament.Has("event_id")) return;

    UTour& nextTournament = data.upComingTournamentScreen.emplace();
    ReadRecord(tournament, nextTournament, "u_tour");
    if (IsInDays(nextTournament)) return;
    const bool isUpcoming = nextTournament.t_status == upcoming;
    const std::string& time = isUpcoming ? nextTournament.t_time.s_time : nextTournament.t_time.e_time;
    const int secondsLeft = ParseWholeNumber(time).value_or(0);
    if (secondsLeft > 0) data.lastSavedTournamentTime = system_clock::now() + seconds(secondsLeft);
}

// Changes an upcoming tournament to a running one. The new end time is counted from the start of the tournament, not from now, because the
// start may have been a while ago.
static void ChangeToRunning(UTour& tournament) {
    tournament.t_status = running;
    const int lengthInSeconds = ParseWholeNumber(tournament.t_time.e_time).value_or(-1);
    if (lengthInSeconds <= 0) return;
    tournament.t_time.txt = "ENDS IN ";
    GameDataManager::instance->lastSavedTournamentTime += seconds(lengthInSeconds);
}

// Updates the status if the tournament has started or ended since the last check.
static void UpdateStatus(UTour& tournament) {
    if (IsInDays(tournament)) return;
    if (tournament.t_status == upcoming && SecondsLeft() < 0) ChangeToRunning(tournament);
    if (SecondsLeft() < 0) tournament.t_status = ended;
}

void MainScreen::TournamentDataUpdate() {
    GameDataManager& data = *GameDataManager::instance;
    const bool isCountingDown = EventTimer::instance->ExpiryTime(TimerKey(TimerEventType::UpComingTournamentTimer)) > 0;
    if (isCountingDown || !data.upComingTournamentScreen) return;

    UTour& tournament = *data.upComingTournamentScreen;
    UpdateStatus(tournament);
    const bool hasEnded = tournament.t_status <= ended;
    SetActive(upComingTournament_GO, !hasEnded);
    if (hasEnded) {
        FetchNextTournament(tournament.event_id);
        return;
    }

    SetText(tournamentTimerTitle_Text, tournament.t_time.txt);
    SetText(tournamentTitle_Text, tournament.title);
    const bool isInDays = IsInDays(tournament);
    SetActive(tournamentDays_GO, isInDays);
    SetActive(tournamentTimer_GO, !isInDays);
    if (isInDays) ShowTournamentDays(tournament);
    else StartTournamentCountdown(SecondsLeft() + 1);
    if (ScreensManager::instance->currentScreen == ScreenName::MainMenu) LoadTournamentPicture(tournament.t_img);
}

void MainScreen::ShowTournamentDays(const UTour& tournament) {
    if (tournament.t_status == upcoming) {
        SetText(tournamentDays_Text, tournament.t_time.s_time);
        return;
    }
    const std::string& endTime = tournament.t_time.e_time; // a number of days, or a text such as "soon"
    const std::optional<int> days = ParseWholeNumber(endTime);
    SetText(tournamentDays_Text, days ? "ENDS IN " + std::to_string(*days) + " DAYS" : endTime);
}

void MainScreen::StartTournamentCountdown(int seconds) {
    const auto onTick = [this](int secondsLeft) { SetText(upComingTournamentTimer_Text, ClockTextWithHours(secondsLeft)); };
    const auto onEnd = [this] { OnTournamentCountdownEnded(); };
    EventTimer::instance->RegisterForTimer(TimerKey(TimerEventType::UpComingTournamentTimer), seconds, onTick, onEnd, this);
}

void MainScreen::OnTournamentCountdownEnded() {
    auto& tournament = GameDataManager::instance->upComingTournamentScreen;
    if (!tournament) return;
    if (tournament->t_status == upcoming) ChangeToRunning(*tournament);
    else tournament->t_status = ended;
    DoDelayTournamentEventsTimer();
}

void MainScreen::DoDelayTournamentEventsTimer() {
    constexpr float delay = 0.5f; // seconds; TournamentDataUpdate does nothing until the finished countdown has been removed
    CallAfter(delay, [this] { TournamentDataUpdate(); });
}

// Requests the next tournament only once for each ended tournament. A failed request may be repeated.
void MainScreen::FetchNextTournament(int endedEventId) {
    if (endedTournamentId == endedEventId) return;
    endedTournamentId = endedEventId;
    const auto onReply = [this](const ResponseData* reply) {
        if (reply) StoreUpcomingTournament(reply->jObject["u_tour"]);
        else endedTournamentId = 0;
        // If another screen is open, the banner is updated when the menu is next shown.
        if (ScreensManager::instance->currentScreen == ScreenName::MainMenu) TournamentDataUpdate();
    };
    NetworkManager::instance->GetApiData(this, "get_dashboarddetails", {}, onReply, {.ignoreError = true, .callerRetries = true});
}

void MainScreen::LoadTournamentPicture(const std::string& address) {
    if (address.empty()) return;
    NetworkManager::instance->GetTexture(this, address, [this](bool isSuccess, SpriteAsset picture) {
        if (isSuccess && tournamentIcon_Img) tournamentIcon_Img->SetSprite(picture);
    });
}

void MainScreen::OpenUpComingTournaments() {
    if (IsGuest()) {
        GameManager::instance->FirebaseLogEvent("zen_guest", "mainscreen_tournament", "clicked");
        AskGuestToSignInForTournaments();
        return;
    }
    if (!RequireSupportedCar()) return;
    GameManager::_gameMode = GameMode::TOURNAMENTS;

    const auto& tournament = GameDataManager::instance->upComingTournamentScreen;
    const bool isRunning = tournament && tournament->t_status == running;
    const bool canRaceNow = isRunning && tournament->reg == 1; // reg is 1 if the player has registered
    if (!canRaceNow) {
        OpenIfAvailable(ScreenName::GameModesSelectionScreen);
        return;
    }
    MySocketManager::instance->tournamentTitle = tournament->t_title;
    constexpr bool continuesFromPopup = false, isPrivateRaceHost = false;
    MySocketManager::instance->StartMultiplayerRace(tournament->rd, continuesFromPopup, isPrivateRaceHost);
    GameManager::instance->FirebaseLogEvent("zen_tournament_mode", "matchmaking", "find_room");
}

} // namespace zento
