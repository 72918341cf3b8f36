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

// The banner of the tournament that begins soon or goes on.
namespace zento {

using namespace std::chrono;

static constexpr int over = 0, toCome = 1, running = 2; // of UTour::t_status

static int SecondsLeft() { return int(duration_cast<seconds>(GameDataManager::instance->lastSavedTournamentTime - system_clock::now()).count()); }

void MainScreen::StoreUpcomingTournament(const Value& tournament) {
    GameDataManager& data = *GameDataManager::instance;
    data.upComingTournamentScreen.reset();
    if (EventTimer::instance) EventTimer::instance->RemoveEvent(TimerKey(TimerEventType::UpComingTournamentTimer)); // to the one named before
    if (!tournament.Has("event_id")) return;
    UTour& next = data.upComingTournamentScreen.emplace();
    ReadRecord(tournament, next, "u_tour");
    if (next.t_time.i_d == "Y") return;
    const int left = ParseWholeNumber(next.t_status == toCome ? next.t_time.s_time : next.t_time.e_time).value_or(0);
    if (left > 0) data.lastSavedTournamentTime = system_clock::now() + seconds(left);
}

// Its length counts from its start, which may have passed while nobody looked.
static void CountToEnd(UTour& tournament) {
    tournament.t_status = running;
    const int length = ParseWholeNumber(tournament.t_time.e_time).value_or(-1);
    if (length <= 0) return;
    tournament.t_time.txt = "ENDS IN ";
    GameDataManager::instance->lastSavedTournamentTime += seconds(length);
}

void MainScreen::TournamentDataUpdate() {
    GameDataManager& data = *GameDataManager::instance;
    if (EventTimer::instance->ExpiryTime(TimerKey(TimerEventType::UpComingTournamentTimer)) > 0 || !data.upComingTournamentScreen) return;
    UTour& tournament = *data.upComingTournamentScreen;
    const bool isInDays = tournament.t_time.i_d == "Y";
    if (!isInDays && tournament.t_status == toCome && SecondsLeft() < 0) CountToEnd(tournament);
    if (!isInDays && SecondsLeft() < 0) tournament.t_status = over;
    SetActive(upComingTournament_GO, tournament.t_status > over);
    if (tournament.t_status <= over) return FetchNextTournament(tournament.event_id);

    SetText(tournamentTimerTitle_Text, tournament.t_time.txt);
    SetText(tournamentTitle_Text, tournament.title);
    SetActive(tournamentDays_GO, isInDays);
    SetActive(tournamentTimer_GO, !isInDays);
    if (isInDays) ShowTournamentDays(tournament);
    else CountDownToTournament(SecondsLeft() + 1);
    if (ScreensManager::instance->currentScreen == ScreenName::MainMenu) ShowTournamentPicture(tournament.t_img);
}

void MainScreen::ShowTournamentDays(const UTour& tournament) {
    const std::string& end = tournament.t_time.e_time;
    const std::optional<int> days = ParseWholeNumber(end);
    SetText(tournamentDays_Text, tournament.t_status == toCome ? tournament.t_time.s_time : days ? "ENDS IN " + std::to_string(*days) + " DAYS" : end);
}

void MainScreen::CountDownToTournament(int duration) {
    const auto onTick = [this](int left) { SetText(upComingTournamentTimer_Text, ClockTextWithHours(left)); };
    EventTimer::instance->RegisterForTimer(
        TimerKey(TimerEventType::UpComingTournamentTimer), duration, onTick, [this] { OnTournamentTimeOver(); }, this);
}

void MainScreen::OnTournamentTimeOver() {
    auto& tournament = GameDataManager::instance->upComingTournamentScreen;
    if (!tournament) return;
    if (tournament->t_status == toCome) CountToEnd(*tournament);
    else tournament->t_status = over;
    DoDelayTournamentEventsTimer();
}

void MainScreen::DoDelayTournamentEventsTimer() {
    constexpr float untilTimerIsGone = 0.5f;
    CallAfter(untilTimerIsGone, [this] { TournamentDataUpdate(); });
}

// Once for each, unless that fails.
void MainScreen::FetchNextTournament(int eventOver) {
    if (std::exchange(tournamentOver, eventOver) == eventOver) return;
    const auto onReply = [this](const ResponseData* reply) {
        if (reply) StoreUpcomingTournament(reply->jObject["u_tour"]);
        else tournamentOver = 0;
        if (ScreensManager::instance->currentScreen == ScreenName::MainMenu) TournamentDataUpdate(); // else with the next show
    };
    NetworkManager::instance->GetApiData(this, "get_dashboarddetails", {}, onReply, {.ignoreError = true, .callerRetries = true});
}

void MainScreen::ShowTournamentPicture(const std::string& address) {
    if (address.empty()) return;
    NetworkManager::instance->GetTexture(this, address, [this](bool isSuccess, SpriteAsset picture) {
        if (isSuccess && tournamentIcon_Img) tournamentIcon_Img->SetSprite(picture);
    });
}

void MainScreen::OpenUpComingTournaments() {
    if (IsGuest()) {
        GameManager::instance->FirebaseLogEvent("zen_guest", "mainscreen_tournament", "clicked");
        return ShowTournamentGate();
    }
    if (!RequireSupportedCar()) return;
    GameManager::_gameMode = GameMode::TOURNAMENTS;
    const auto& tournament = GameDataManager::instance->upComingTournamentScreen;
    if (!tournament || tournament->t_status != running || tournament->reg != 1) {
        Open(ScreenName::GameModesSelectionScreen);
        return;
    }
    MySocketManager::instance->tournamentTitle = tournament->t_title;
    MySocketManager::instance->StartMultiplayerRace(tournament->rd, false, false);
    GameManager::instance->FirebaseLogEvent("zen_tournament_mode", "matchmaking", "find_room");
}

} // namespace zento
