#include "engine/data/Preferences.h"
#include "engine/time/Time.h"
#include "game/combat/PowerupManager.h"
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
#include "game/race/FinishLine.h"
#include "game/race/WaitingForResultScreen.h"
#include "game/vehicle/CarControl.h"

#include <cmath>

// The end of a multiplayer race, from the finish to the result.
namespace zento {

static MultiplayerPlayersController* Race() { return MultiplayerPlayersController::instance; }
static WaitingForResultScreen* WaitingScreen() { return FindScreen<WaitingForResultScreen>(ScreenName::WaitingForResult); }

static void PlayFinishSounds() {
    if (AudioManager* audio = AudioManager::Instance()) audio->PlayOnGameFinishSounds();
}

void MySocketManager::ListenRaceEndEvents() {
    if (!_socket) return;
    Socket& socket = *_socket;
    for (const Name event : {EVENT_RACE_COMPLETED, EVENT_START_ELIMINATION_TIMER, EVENT_ELIMINATION_RACE_COMPLETE, EVENT_RACECOMPLETED_PLAYERS, EVENT_NO_RESULT,
                             EVENT_TRAFFIC_DATA})
        socket.Off(event);
    socket.On(EVENT_RACE_COMPLETED, To(&MySocketManager::OnRacerCompleted));
    socket.On(EVENT_START_ELIMINATION_TIMER, [this](int seconds) {
        LoggerUtils::Log(&object, {"Elimination Starts In :: ", seconds});
        nextEliminationTime = seconds;
    });
    socket.On(EVENT_ELIMINATION_RACE_COMPLETE, [this](const Value& finishers, const std::string& powerUpsByRacer) {
        UserRaceCompletedAckData data; // the server sends two values, or one record with both
        if (finishers.IsObject()) ReadRecord(finishers, data, "erc");
        else ReadRecord(finishers, data.rcp, "erc");
        OnEliminated(data.rcp, finishers.IsObject() ? data.p : powerUpsByRacer);
    });
    socket.On(EVENT_RACECOMPLETED_PLAYERS, To(&MySocketManager::OnAlreadyCompleted));
    socket.On(EVENT_NO_RESULT, To(&MySocketManager::OnNoResult));
    socket.On(EVENT_TRAFFIC_DATA, To(&MySocketManager::OnTrafficRequested));
}

// ---- the local player's finish ----

void MySocketManager::CacheFinalScoreValues(float drift, float airborne, float nearMiss) {
    dPercent = drift;
    rPercent = airborne;
    tPercent = nearMiss;
    constexpr double milliseconds = 1000;
    raceCompletedTime = float(std::nearbyint((Time::RealNow() - raceStartedTime) * milliseconds) / milliseconds);
}

void MySocketManager::RaceComplete() {
    ScreensManager::instance->LoadScreen(ScreenName::WaitingForResult, [this] {
        if (GameManager::_gameStatus == GameStatus::Result) return; // the result has arrived first
        GameManager::_gameStatus = GameStatus::WaitingForResult;
        ScreensManager::instance->HideTopScreen();
        EmitToServerAfterRaceComplete();
        EventTimer::instance->UpdateEvents(
            TimerKey(TimerEventType::MultiplayerRaceCompletionTimer), {}, [this] { StartWaitingForResultTimer(); }, this);
        if (Race()) Race()->ShowWaitingFoResultScreen();
    });
}

void MySocketManager::EmitToServerAfterRaceComplete() {
    screenStatus = MultiplayerScreenStatus::RaceCompleteWaitingForAcknowledgement;
    if (GameManager::_gameMode == GameMode::ELIMINATION) { // the server has already decided who is eliminated
        LoggerUtils::Log(&object, {"EliminationRaceComplete =-= "});
        EmitMissionsSync(missionDataFinal, {}); // in other modes, the message about the finish contains the missions
        return OnRaceCompleteAcknowledged(tempEliminationackData);
    }
    LoggerUtils::Log(&object, {"EmitToServerAfterRaceComplete =-= ", raceCompletedTime});
    SendVolatile(EVENT_RACE_COMPLETED, {raceCompletedTime, dPercent, rPercent, tPercent, missionDataFinal}, [this](const UserRaceCompletedAckData& data) {
        LoggerUtils::Log(&object, {"Race Complete Acknowledgement Received :: ", data.p});
        OnRaceCompleteAcknowledged(data);
    });
    if (!Race()) return;
    Race()->CheckAndPushPlotDataToServer();
    Race()->CheckAndPushPlaystyleDataToServer();
}

void MySocketManager::OnRaceCompleteAcknowledged(const UserRaceCompletedAckData& data) {
    screenStatus = MultiplayerScreenStatus::RaceCompleteWaitingForResult;
    if (!data.rcp.empty() && WaitingScreen()) WaitingScreen()->OnReceiveRaceCompletedEventAcknowledment(data.rcp);
    if (!data.p.empty()) PowerupManager::GetOpponentsDynamicPowerUpsData(data.p);
}

void MySocketManager::EmitToServerAfterTimeout() {
    screenStatus = MultiplayerScreenStatus::TimeOutWaitingForResult;
    LoggerUtils::Log(&object, {"EmitToServerAfterTimeout"});
    SendVolatile(EVENT_RACE_TIMEOUT, {dPercent, rPercent, tPercent, missionDataFinal});
    if (Race()) Race()->CheckAndPushPlotDataToServer();
}

void MySocketManager::StartWaitingForResultTimer() {
    constexpr int patience = 10; // seconds
    const auto giveUp = [this] { EndRaceWithMessage("We detect some network issues. Check your result in RACE HISTORY", "RACE INFO", "CONTINUE"); };
    EventTimer::instance->RegisterForTimer(TimerKey(TimerEventType::WaitForResultTimerAfterTimeOut), patience, {}, giveUp, this);
}

void MySocketManager::EmitQuitRaceEvent() {
    if (screenStatus == MultiplayerScreenStatus::ResultReceived) { // the result is here already, so show it at once
        if (_resultDelay) ShowResultAfter(0, true);
        return;
    }
    LoggerUtils::Log(&object, {"QUIT RACE EMIT"});
    RememberEndOfRace();
    Send(EVENT_QUIT_RACE, {1}, [this](int) {
        LoggerUtils::Log(&object, {"Quit acknowledged"});
        LeaveRunningRace();
    });
    constexpr float patience = 3; // seconds
    const bool isLineLost = isDisconnected == 2;
    DelayAction(_quitDelay, isLineLost ? 0 : patience, [this] { LeaveRunningRace(); });
}

void MySocketManager::LeaveRunningRace() {
    if (screenStatus == MultiplayerScreenStatus::ResultReceived) return; // the result has arrived in the meantime and is shown instead
    GameManager::instance->ExitFromGameScene();
    PlayFinishSounds();
    FollowLeftRace();
}

// The race goes on after the player has left it, and can still change their balance. Refreshes the balance regularly until the race is over.
void MySocketManager::FollowLeftRace() {
    constexpr int interval = 6; // seconds
    const auto onBalance = [this](const ResponseData* reply) {
        if (!reply || reply->jObject["left_race"].ToInt() == 1) FollowLeftRace();
    };
    const auto refreshBalance = [this, onBalance] { NetworkManager::instance->GetApiData(this, "get_currentut", {}, onBalance, {.ignoreError = true}); };
    EventTimer::instance->RegisterForTimer(TimerOfLeftRace(), interval, {}, refreshBalance, this);
}

static const char* const endedRace = "EndedRace"; // stored in the preferences, so that it is still known after a restart

// Contains the player's id, since the next player on this device may have been in the same room.
static std::string OwnSeat(const std::string& room) {
    const auto profile = GameDataManager::instance->profileDetails;
    return room + " " + std::to_string(profile ? profile->user_id : 0);
}
void MySocketManager::RememberEndOfRace() { Preferences::SetText(endedRace, OwnSeat(roomId)); }
void MySocketManager::ForgetEndOfRace() { Preferences::Delete(endedRace); }
bool MySocketManager::HasRaceEnded(const std::string& room) { return !room.empty() && Preferences::GetText(endedRace) == OwnSeat(room); }

// ---- the others ----

void MySocketManager::OnRacerCompleted(int joinOrder, float time) {
    LoggerUtils::Log(&object, {"Race Completed :: ", joinOrder, time});
    ++raceCompletedPlayersCount;
    if (Race()) {
        Race()->UpdateLapData(joinOrder, time, GameManager::instance->totalLap);
        Race()->StopOpponentNitrousEffect(joinOrder);
    }
    const auto racer = _playersData.find(joinOrder);
    if (racer == _playersData.end()) return;
    const std::string& name = racer->second.n;
    if (GameManager::_gameMode != GameMode::ELIMINATION) return GameManager::instance->ShowToastMessage(name + " completed the race!");
    const int left = activePlayers - raceCompletedPlayersCount;
    AudioManager* audio = AudioManager::Instance();
    // No sound when one racer is left, since the sound for the winner follows at once.
    if (audio && left != 1) audio->ambientGrp.PlaySFX(left == 0 ? SoundType::EliminationWonSound : SoundType::PlayerEliminated);
    if (left != 0) GameManager::instance->ShowToastMessage(name + " has been Eliminated!");
}

// The server has decided how the elimination ends for the local player: eliminated or winner.
void MySocketManager::OnEliminated(const std::vector<RaceCompletedPlayers>& finishers, const std::string& powerUpsByRacer) {
    LoggerUtils::Log(&object, {"Race Complete Acknowledgement Received :: ", powerUpsByRacer});
    ++raceCompletedPlayersCount;
    tempEliminationackData = {finishers, powerUpsByRacer};
    const bool isDecided = int(finishers.size()) >= activePlayers;
    hasWonElimination = isDecided && !finishers.empty() && finishers.front().jo == player_JoinOrder;
    if (!Race()) return;
    for (const RaceCompletedPlayers& finisher : finishers)
        if (finisher.jo == player_JoinOrder) Race()->UpdateLapData(finisher.jo, finisher.c_time, GameManager::instance->totalLap);
    CarControl* car = GameManager::instance->carControl;
    if (GameManager::_gameStatus == GameStatus::Recovery && car) car->raceCompletedWhileRecovery = car->raceCompleted = true;
    else if (Race()->finishLineScript) Race()->finishLineScript->EliminationRaceComplete();
}

// The player has come back to a race that they had already finished.
void MySocketManager::OnAlreadyCompleted(const RaceCompletedData& data) {
    LoggerUtils::Log(&object, {"raceCompletedPlayers :: ", int(data.players.size())});
    raceTime = data.r_time;
    EventTimer::instance->RegisterForTimer(
        TimerKey(TimerEventType::MultiplayerRaceCompletionTimer), raceTime, {}, [this] { StartWaitingForResultTimer(); }, this);
    if (!data.p.empty()) PowerupManager::GetOpponentsDynamicPowerUpsData(data.p);
    if (AudioManager* audio = AudioManager::Instance()) audio->PlayOnInGameSounds(SoundType::BgmGamePlay);
    ScreensManager::instance->LoadScreen(ScreenName::WaitingForResult, [this, players = data.players] {
        if (GameManager::_gameStatus == GameStatus::Result || !Race()) return;
        screenStatus = MultiplayerScreenStatus::RaceCompleteWaitingForResult;
        GameManager::_gameStatus = GameStatus::WaitingForResult;
        CountCompletedPlayers(players);
        for (const LapData& lap : players) Race()->UpdateLapData(lap);
        Race()->InitializeValuesOnReconnectionWithRaceComplete();
        Race()->ShowWaitingFoResultScreen();
        if (WaitingScreen()) WaitingScreen()->OnReceiveRaceCompletedEventAcknowledment(players);
    });
}

// ---- the result ----

void MySocketManager::EndRaceWithMessage(const std::string& message, const std::string& title, const std::string& button) {
    GameManager::_gameStatus = GameStatus::Result;
    CloseSocketConnection();
    PlayFinishSounds();
    if (Race()) Race()->RaceEndedInBetween();
    HideLoading();
    ScreensManager* screens = ScreensManager::instance;
    if (screens && screens->currentScreen == ScreenName::ReconnectionPopup) screens->HideTopScreen();
    ShowMessageBox(message, title, button, [this] { ExitMultiplayer(); });
}

void MySocketManager::OnNoResult(const std::string& message) {
    if (GameManager::_gameStatus == GameStatus::None) return OnClosedByServer(message); // there is no race yet
    const auto end = [this, message] { EndRaceWithMessage(message, "RACE INFO", "CONTINUE"); };
    if (screenStatus == MultiplayerScreenStatus::WaitingToLoadTheGameScene) whenSceneLoaded = end;
    else end();
}

void MySocketManager::OnFinalResult(const FinalResultData& result) {
    LoggerUtils::Log(&object, {"finalResult from server ", int(result.result.size()), "e_id :: ", result.e_id});
    for (const ResultEachPlayerData& row : result.result) LoggerUtils::Log(&object, {WriteRecord(row)});
    static const std::map<GameMode, const char*> modes{
        {GameMode::QUICKRACE, "quickrace"}, {GameMode::TOURNAMENTS, "tournament"}, {GameMode::PRIVATERACE, "private"}, {GameMode::ELIMINATION, "elimination"}};
    if (const auto mode = modes.find(GameManager::_gameMode); mode != modes.end())
        GameManager::instance->FirebaseLogEvent("zen_gameplay", mode->second, "end_event_id_" + std::to_string(eventId()));

    if (screenStatus == MultiplayerScreenStatus::WaitingToLoadTheGameScene) whenSceneLoaded = [this, result] { ShowResultOfRace(result); };
    else if (ManageScenes::CurrentScene == Scenes::Game_Play) ShowResultOfRace(result);
    else ShowResultOverMenus(result);
}

void MySocketManager::ShowResultOfRace(const FinalResultData& result) {
    if (_socket) _socket->Off();
    ListenUpdatePositionEvent(); // the opponents are still driving
    RemoveTimers({TimerEventType::MultiplayerRaceCompletionTimer, TimerEventType::WaitForResultTimerAfterTimeOut});
    RememberEndOfRace();
    const bool isTimedOut = screenStatus == MultiplayerScreenStatus::TimeOutWaitingForResult;
    const bool wasWaiting = GameManager::_gameStatus == GameStatus::WaitingForResult;
    screenStatus = MultiplayerScreenStatus::ResultReceived;
    GameManager::_gameStatus = GameStatus::Result;
    const auto onLoaded = [this, result, isTimedOut, wasWaiting, room = roomId] {
        ScreensManager::instance->SendMessageToScreen(ScreenName::ResultScreen, {result, eventId(), room});
        const bool isInHurry = isTimedOut || _quitDelay;
        ShowResultAfter(isInHurry ? 1 : 4, wasWaiting);
    };
    ScreensManager::instance->LoadScreen(ScreenName::ResultScreen, onLoaded);
    if (Race()) Race()->OnReceiveResultShowEvent();
    PlayFinishSounds();
}

void MySocketManager::ShowResultAfter(float seconds, bool wasWaiting) {
    DelayAction(_resultDelay, seconds, [wasWaiting] {
        if (Race()) Race()->ShowResultScreen(wasWaiting);
    });
}

// The race was over before the player came back to it.
void MySocketManager::ShowResultOverMenus(const FinalResultData& result) {
    modeBefore.reset();
    screenStatus = MultiplayerScreenStatus::ResultReceived;
    const std::string room = roomId; // closing the connection clears `roomId`
    CloseSocketConnection();
    player_JoinOrder = result.jo;
    ScreensManager::instance->LoadScreen(ScreenName::ResultScreen, [this, result, room] {
        ScreensManager::instance->SendMessageToScreen(ScreenName::ResultScreen, {result, eventId(), room});
        ScreensManager::instance->ShowScreen(ScreenName::ResultScreen);
        HideLoading(); // only now, because popups that wait for the end of loading would open before the result
        player_JoinOrder = 0;
    });
}

} // namespace zento
