#include "engine/data/Preferences.h"
#include "engine/time/Time.h"
#include "engine/ui/TextLayout.h"
#include "game/combat/pickups/PowerupManager.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/LoggerUtils.h"
#include "game/core/ManageScenes.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/rest/NetworkManager.h"
#include "game/profile/ProfileController.h"
#include "game/race/FinishLine.h"
#include "game/race/result/WaitingForResultScreen.h"
#include "game/vehicle/CarControl.h"

#include <cmath>

// The end of a multiplayer race, from the finish to the result.
namespace zento {

// Returns null outside the race scene.
static MultiplayerPlayersController* PlayersController() { return MultiplayerPlayersController::instance; }
static WaitingForResultScreen* FindWaitingScreen() { return FindScreen<WaitingForResultScreen>(ScreenName::WaitingForResult); }

static void PlayFinishSounds() {
    if (AudioManager* audio = AudioManager::Instance()) audio->PlayOnGameFinishSounds();
}

void MySocketManager::ListenRaceEndEvents() {
    if (!_socket) return;
    Socket& socket = *_socket;
    // After a reconnection, this function is called again. Each message must have only one handler.
    for (const Name event : {EVENT_RACE_COMPLETED, EVENT_START_ELIMINATION_TIMER, EVENT_ELIMINATION_RACE_COMPLETE, EVENT_RACECOMPLETED_PLAYERS, EVENT_NO_RESULT,
                             EVENT_TRAFFIC_DATA})
        socket.Off(event);
    socket.On(EVENT_RACE_COMPLETED, Bind(&MySocketManager::OnOpponentFinished));
    socket.On(EVENT_START_ELIMINATION_TIMER, [this](int seconds) {
        LoggerUtils::Log(&object, {"Elimination Starts In :: ", seconds});
        nextEliminationTime = seconds;
    });
    socket.On(EVENT_ELIMINATION_RACE_COMPLETE, Bind(&MySocketManager::OnEliminationMessage));
    socket.On(EVENT_RACECOMPLETED_PLAYERS, Bind(&MySocketManager::OnReturnAfterFinish));
    socket.On(EVENT_NO_RESULT, Bind(&MySocketManager::OnNoResult));
    socket.On(EVENT_TRAFFIC_DATA, Bind(&MySocketManager::OnTrafficRequested));
}

// ---- the local player's finish ----

void MySocketManager::CacheFinalScoreValues(float drift, float airborne, float nearMiss) {
    dPercent = drift;
    rPercent = airborne;
    tPercent = nearMiss;
    constexpr double milliseconds = 1000;
    raceCompletedTime = float(std::nearbyint((Time::RealNow() - raceStartedTime) * milliseconds) / milliseconds);
}

void MySocketManager::RaceComplete() { ScreensManager::instance->LoadScreen(ScreenName::WaitingForResult, Bind(&MySocketManager::OnWaitingScreenLoaded)); }

void MySocketManager::OnWaitingScreenLoaded() {
    if (GameManager::_gameStatus == GameStatus::Result) return; // the result has arrived while the screen was loading
    GameManager::_gameStatus = GameStatus::WaitingForResult;
    ScreensManager::instance->HideTopScreen();
    EmitToServerAfterRaceComplete();
    const std::string raceClockKey = TimerKey(TimerEventType::MultiplayerRaceCompletionTimer);
    EventTimer::instance->UpdateEvents(raceClockKey, {}, Bind(&MySocketManager::StartWaitingForResultTimer), this);
    if (PlayersController()) PlayersController()->ShowWaitingFoResultScreen();
}

void MySocketManager::EmitToServerAfterRaceComplete() {
    screenStatus = MultiplayerScreenStatus::RaceCompleteWaitingForAcknowledgement;
    if (GameManager::_gameMode == GameMode::ELIMINATION) {
        // The server has ended this race for the player, so it needs no report of the finish. It only needs the missions.
        LoggerUtils::Log(&object, {"EliminationRaceComplete =-= "});
        EmitMissionsSync(missionDataFinal, {});
        OnRaceCompleteAcknowledged(tempEliminationackData);
        return;
    }
    LoggerUtils::Log(&object, {"EmitToServerAfterRaceComplete =-= ", raceCompletedTime});
    SendVolatile(EVENT_RACE_COMPLETED, {raceCompletedTime, dPercent, rPercent, tPercent, missionDataFinal}, [this](const UserRaceCompletedAckData& data) {
        LoggerUtils::Log(&object, {"Race Complete Acknowledgement Received :: ", data.p});
        OnRaceCompleteAcknowledged(data);
    });
    if (!PlayersController()) return;
    PlayersController()->CheckAndPushPlotDataToServer();
    PlayersController()->CheckAndPushPlaystyleDataToServer();
}

void MySocketManager::OnRaceCompleteAcknowledged(const UserRaceCompletedAckData& data) {
    screenStatus = MultiplayerScreenStatus::RaceCompleteWaitingForResult;
    if (!data.rcp.empty() && FindWaitingScreen()) FindWaitingScreen()->OnReceiveRaceCompletedEventAcknowledment(data.rcp);
    if (!data.p.empty()) PowerupManager::GetOpponentsDynamicPowerUpsData(data.p);
}

void MySocketManager::EmitToServerAfterTimeout() {
    screenStatus = MultiplayerScreenStatus::TimeOutWaitingForResult;
    LoggerUtils::Log(&object, {"EmitToServerAfterTimeout"});
    SendVolatile(EVENT_RACE_TIMEOUT, {dPercent, rPercent, tPercent, missionDataFinal});
    if (PlayersController()) PlayersController()->CheckAndPushPlotDataToServer();
}

void MySocketManager::StartWaitingForResultTimer() {
    constexpr int timeLimit = 10; // seconds
    const auto giveUp = [this] { EndRaceWithMessage("We detect some network issues. Check your result in RACE HISTORY", "RACE INFO", "CONTINUE"); };
    EventTimer::instance->RegisterForTimer(TimerKey(TimerEventType::WaitForResultTimerAfterTimeOut), timeLimit, {}, giveUp, this);
}

// ---- leaving without waiting for the result ----

void MySocketManager::EmitQuitRaceEvent() {
    if (screenStatus == MultiplayerScreenStatus::ResultReceived) {
        constexpr bool wasWaiting = true;
        if (_resultDelay) ShowResultAfter(0, wasWaiting); // the result would appear after a short delay; show it now
        return;
    }
    LoggerUtils::Log(&object, {"QUIT RACE EMIT"});
    StoreEndedRace();
    Send(EVENT_QUIT_RACE, {1}, [this](int) {
        LoggerUtils::Log(&object, {"Quit acknowledged"});
        LeaveRunningRace();
    });
    constexpr float timeLimit = 3; // seconds to wait for the server's answer
    const bool canAnswerArrive = isDisconnected != 2;
    ScheduleAction(_quitDelay, canAnswerArrive ? timeLimit : 0, [this] { LeaveRunningRace(); });
}

void MySocketManager::LeaveRunningRace() {
    if (screenStatus == MultiplayerScreenStatus::ResultReceived) return; // the result has arrived in the meantime and is shown instead
    GameManager::instance->ExitFromGameScene();
    PlayFinishSounds();
    RefreshBalanceUntilRaceEnds();
}

// The race goes on after the player has left it, and its result can still change the player's balance.
void MySocketManager::RefreshBalanceUntilRaceEnds() {
    constexpr int interval = 6; // seconds
    const auto onBalance = [this](const ResponseData* reply) {
        const bool isRaceRunning = !reply || reply->jObject["left_race"].ToInt() == 1; // without a reply, try again
        if (isRaceRunning) {
            RefreshBalanceUntilRaceEnds();
            return;
        }
        // The result has also changed the player's XP, which the menu shows. If the player is in another race by now, the menu will update it afterwards.
        if (auto* profile = FindScreen<ProfileController>(ScreenName::Profile)) profile->RefreshInBackground();
    };
    const auto refreshBalance = [this, onBalance] { NetworkManager::instance->GetApiData(this, "get_currentut", {}, onBalance, {.ignoreError = true}); };
    EventTimer::instance->RegisterForTimer(BalanceTimerKey(), interval, {}, refreshBalance, this);
}

// ---- the last race that has ended for the local player ----

// The race is stored in the preferences, because the game may be restarted before the server knows that the race is over for the player.
static const char* const endedRaceKey = "EndedRace";

// Identifies the room and the player. Another player on this device may have been in the same room.
static std::string EndedRaceValue(const std::string& room) {
    const auto profile = GameDataManager::instance->profileDetails;
    return room + " " + std::to_string(profile ? profile->user_id : 0);
}
void MySocketManager::StoreEndedRace() { Preferences::SetText(endedRaceKey, EndedRaceValue(roomId)); }
void MySocketManager::ClearEndedRace() { Preferences::Delete(endedRaceKey); }
bool MySocketManager::HasRaceEnded(const std::string& room) { return !room.empty() && Preferences::GetText(endedRaceKey) == EndedRaceValue(room); }

// ---- the opponents' finishes, and eliminations ----

void MySocketManager::OnOpponentFinished(int joinOrder, float finishTime) {
    LoggerUtils::Log(&object, {"Race Completed :: ", joinOrder, finishTime});
    ++raceCompletedPlayersCount;
    if (PlayersController()) {
        PlayersController()->UpdateLapData(joinOrder, finishTime, GameManager::instance->totalLap);
        PlayersController()->StopOpponentNitrousEffect(joinOrder);
    }
    const auto racer = _playersData.find(joinOrder);
    if (racer == _playersData.end()) return;
    const std::string& name = racer->second.n;
    if (GameManager::_gameMode == GameMode::ELIMINATION) AnnounceEliminationOrWin(name);
    else GameManager::instance->ShowToastMessage(LiteralText(name) + " completed the race!");
}

// In an elimination race, an opponent "finishes" by being eliminated, or by winning as the last remaining racer.
void MySocketManager::AnnounceEliminationOrWin(const std::string& name) const {
    const int remainingRacers = activePlayers - raceCompletedPlayersCount;
    const bool hasWon = remainingRacers == 0;
    AudioManager* audio = AudioManager::Instance();
    // If one racer remains, play no sound yet. That racer has won, and the sound for the winner follows at once.
    if (audio && remainingRacers != 1) audio->ambientGrp.PlaySFX(hasWon ? SoundType::EliminationWonSound : SoundType::PlayerEliminated);
    if (!hasWon) GameManager::instance->ShowToastMessage(LiteralText(name) + " has been Eliminated!");
}

// The server sends either two values or one record that contains both.
void MySocketManager::OnEliminationMessage(const Value& finishersOrRecord, const std::string& powerUpsByRacer) {
    UserRaceCompletedAckData data;
    if (finishersOrRecord.IsObject()) {
        ReadRecord(finishersOrRecord, data, "erc");
    } else {
        ReadRecord(finishersOrRecord, data.rcp, "erc");
        data.p = powerUpsByRacer;
    }
    OnEliminationDecided(data);
}

// The local player is eliminated, or has won.
void MySocketManager::OnEliminationDecided(const UserRaceCompletedAckData& data) {
    LoggerUtils::Log(&object, {"Race Complete Acknowledgement Received :: ", data.p});
    ++raceCompletedPlayersCount;
    tempEliminationackData = data;
    const std::vector<RaceCompletedPlayers>& finishers = data.rcp; // when the race is decided, the winner comes first
    const bool isRaceDecided = int(finishers.size()) >= activePlayers;
    hasWonElimination = isRaceDecided && !finishers.empty() && finishers.front().jo == player_JoinOrder;
    if (!PlayersController()) return;
    for (const RaceCompletedPlayers& finisher : finishers)
        if (finisher.jo == player_JoinOrder) PlayersController()->UpdateLapData(finisher.jo, finisher.c_time, GameManager::instance->totalLap);
    CarControl* car = GameManager::instance->carControl;
    const bool isRecovering = GameManager::_gameStatus == GameStatus::Recovery && car;
    if (isRecovering) { // the race ends when the car is back on the track
        car->raceCompleted = true;
        car->raceCompletedWhileRecovery = true;
    } else if (PlayersController()->finishLineScript) {
        PlayersController()->finishLineScript->EliminationRaceComplete();
    }
}

// ---- returning to a race that the player had already finished ----

void MySocketManager::OnReturnAfterFinish(const RaceCompletedData& data) {
    LoggerUtils::Log(&object, {"raceCompletedPlayers :: ", int(data.players.size())});
    raceTime = data.r_time;
    const std::string raceClockKey = TimerKey(TimerEventType::MultiplayerRaceCompletionTimer);
    EventTimer::instance->RegisterForTimer(raceClockKey, raceTime, {}, Bind(&MySocketManager::StartWaitingForResultTimer), this);
    if (!data.p.empty()) PowerupManager::GetOpponentsDynamicPowerUpsData(data.p);
    if (AudioManager* audio = AudioManager::Instance()) audio->PlayOnInGameSounds(SoundType::BgmGamePlay);
    ScreensManager::instance->LoadScreen(ScreenName::WaitingForResult, [this, laps = data.players] { ShowWaitingScreenAfterReturn(laps); });
}

void MySocketManager::ShowWaitingScreenAfterReturn(const std::vector<LapData>& laps) {
    if (GameManager::_gameStatus == GameStatus::Result || !PlayersController()) return; // the result has arrived, or the player has left
    screenStatus = MultiplayerScreenStatus::RaceCompleteWaitingForResult;
    GameManager::_gameStatus = GameStatus::WaitingForResult;
    UpdateCompletedPlayersCount(laps);
    for (const LapData& lap : laps) PlayersController()->UpdateLapData(lap);
    PlayersController()->InitializeValuesOnReconnectionWithRaceComplete();
    PlayersController()->ShowWaitingFoResultScreen();
    if (FindWaitingScreen()) FindWaitingScreen()->OnReceiveRaceCompletedEventAcknowledment(laps);
}

// ---- the result ----

void MySocketManager::EndRaceWithMessage(const std::string& message, const std::string& title, const std::string& button) {
    GameManager::_gameStatus = GameStatus::Result;
    CloseSocketConnection();
    PlayFinishSounds();
    if (PlayersController()) PlayersController()->RaceEndedInBetween();
    HideLoading();
    ScreensManager* screens = ScreensManager::instance;
    if (screens && screens->currentScreen == ScreenName::ReconnectionPopup) screens->HideTopScreen();
    ShowMessageBox(message, title, button, [this] { ExitMultiplayer(); });
}

void MySocketManager::OnNoResult(const std::string& message) {
    const bool hasRaceBegun = GameManager::_gameStatus != GameStatus::None;
    if (!hasRaceBegun) return OnClosedByServer(message);
    const auto endRace = [this, message] { EndRaceWithMessage(message, "RACE INFO", "CONTINUE"); };
    if (screenStatus == MultiplayerScreenStatus::WaitingToLoadTheGameScene) showRaceEndWhenSceneLoaded = endRace;
    else endRace();
}

void MySocketManager::OnFinalResult(const FinalResultData& result) {
    LoggerUtils::Log(&object, {"finalResult from server ", int(result.result.size()), "e_id :: ", result.e_id});
    for (const ResultEachPlayerData& row : result.result) LoggerUtils::Log(&object, {WriteRecord(row)});
    static const std::map<GameMode, const char*> modeNames{
        {GameMode::QUICKRACE, "quickrace"}, {GameMode::TOURNAMENTS, "tournament"}, {GameMode::PRIVATERACE, "private"}, {GameMode::ELIMINATION, "elimination"}};
    const auto modeName = modeNames.find(GameManager::_gameMode);
    if (modeName != modeNames.end()) GameManager::instance->FirebaseLogEvent("zen_gameplay", modeName->second, "end_event_id_" + std::to_string(eventId()));

    if (screenStatus == MultiplayerScreenStatus::WaitingToLoadTheGameScene) showRaceEndWhenSceneLoaded = [this, result] { ShowResultOfRace(result); };
    else if (ManageScenes::CurrentScene == Scenes::Game_Play) ShowResultOfRace(result);
    else ShowResultOverMenus(result);
}

void MySocketManager::ShowResultOfRace(const FinalResultData& result) {
    if (_socket) _socket->Off();
    ListenUpdatePositionEvent(); // the opponents are still driving
    RemoveTimers({TimerEventType::MultiplayerRaceCompletionTimer, TimerEventType::WaitForResultTimerAfterTimeOut});
    StoreEndedRace();
    const bool isTimedOut = screenStatus == MultiplayerScreenStatus::TimeOutWaitingForResult;
    const bool wasWaiting = GameManager::_gameStatus == GameStatus::WaitingForResult;
    screenStatus = MultiplayerScreenStatus::ResultReceived;
    GameManager::_gameStatus = GameStatus::Result;
    const auto onLoaded = [this, result, isTimedOut, wasWaiting, room = roomId] {
        ScreensManager::instance->SendMessageToScreen(ScreenName::ResultScreen, {result, eventId(), room});
        const bool wantsToLeave = bool(_quitDelay); // the player has pressed the button that leaves the race
        const float delay = isTimedOut || wantsToLeave ? 1 : 4;
        ShowResultAfter(delay, wasWaiting);
    };
    ScreensManager::instance->LoadScreen(ScreenName::ResultScreen, onLoaded);
    if (PlayersController()) PlayersController()->OnReceiveResultShowEvent();
    PlayFinishSounds();
}

void MySocketManager::ShowResultAfter(float seconds, bool wasWaiting) {
    ScheduleAction(_resultDelay, seconds, [wasWaiting] {
        if (PlayersController()) PlayersController()->ShowResultScreen(wasWaiting);
    });
}

// The race has ended before the player returned to it.
void MySocketManager::ShowResultOverMenus(const FinalResultData& result) {
    previousGameMode.reset();
    screenStatus = MultiplayerScreenStatus::ResultReceived;
    const std::string room = roomId; // CloseSocketConnection clears `roomId`
    CloseSocketConnection();
    player_JoinOrder = result.jo; // the result screen looks for this racer
    const auto onLoaded = [this, result, room] {
        ScreensManager::instance->SendMessageToScreen(ScreenName::ResultScreen, {result, eventId(), room});
        ScreensManager::instance->ShowScreen(ScreenName::ResultScreen);
        HideLoading(); // last, because some popups wait for the end of loading and must not open before the result
        player_JoinOrder = 0;
    };
    ScreensManager::instance->LoadScreen(ScreenName::ResultScreen, onLoaded);
}

} // namespace zento
