#include "game/core/GameManager.h"
#include "game/core/LoggerUtils.h"
#include "game/core/ManageScenes.h"
#include "game/core/ui/ScreensManager.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"

#include <algorithm>

// Lost connections of the local player and the opponents, and races that the player continues after closing the game.
namespace zento {

using Status = MultiplayerScreenStatus;

static MultiplayerPlayersController* Race() { return MultiplayerPlayersController::instance; }
static bool IsWithin(Status status, Status first, Status last) { return first <= status && status <= last; }

void MySocketManager::ChangeHeadersForNetworkReconnection() {
    requestHeaders["Reconnect"] = "true";
    requestHeaders.erase("Continue");
    if (GameManager::_gameMode == GameMode::PRIVATERACE && !roomId.empty()) requestHeaders["roomid"] = roomId;
}

// ---- the local player's connection ----

void MySocketManager::OnReconnecting() {
    if (GameManager::_gameMode == GameMode::PRIVATERACE && isPrivateRaceHost && !roomId.empty()) { // back into the player's own room instead of a new one
        requestHeaders["roomid"] = roomId;
        requestHeaders["action"] = "join";
    }
    LoggerUtils::Log(&object, {"reconnecting"});
}

void MySocketManager::OnDisconnected() {
    LoggerUtils::Log(&object, {"Disconnected :: ", int(screenStatus), int(initialLatencyCheckedCount)});
    if (initialLatencyCheckedCount != 0) return HighPingCloseSocketConnection(GameManager::instance->MultiplayerPoorNetworkMessage);
    _latencyDelay.Stop();
    ++latencyLoop;
    constexpr float worstPing = 15, patience = 3; // seconds
    GameManager::instance->FillPingValue(worstPing);
    isDisconnected = 2;
    DelayAction(_delayedAction, patience, [this] { OnStillDisconnected(); });
}

void MySocketManager::OnStillDisconnected() {
    GameStatus& status = GameManager::_gameStatus;
    if (!Race()) return;
    if (status == GameStatus::WaitingForResult) return Race()->UpdatePlayersResultScreenDisconnectedStatus(false);
    // After an intro or a countdown, `CountdownCamera_Multiplayer` sets this status.
    if (status == GameStatus::Race) status = GameStatus::MultiplayerInGameReconnecting;
    else if (status != GameStatus::Intro && status != GameStatus::RaceCountDown && status != GameStatus::MultiplayerInGameReconnecting) return;
    Race()->checkAndShowReconnectionPopup();
}

void MySocketManager::OnReconnected() {
    LoggerUtils::Log(&object, {"reconnect :: ", raceDetails.name_space});
    _delayedAction.Stop();
    isDisconnected = 1;
    constexpr float settleTime = 1; // seconds
    DelayAction(_reconnectDelay, settleTime, [this] { TellReconnected(); });
}

void MySocketManager::TellReconnected() {
    if (isDisconnected != 1) return LoggerUtils::Log(&object, {"user-reconnect Delay Disconnect Again"});
    StartLatencyLoop();
    LoggerUtils::Log(&object, {"user-reconnect SEND :: ", int(screenStatus)});
    const bool wantsTraffic = screenStatus > Status::WaitingToLoadCarsAcknowledgement;
    Send(EVENT_USER_RECONNECT, {int(screenStatus), wantsTraffic}, To(&MySocketManager::OnReconnectAcknowledged));
}

void MySocketManager::OnReconnectAcknowledged(const UserReconnectData& data) {
    isDisconnected = 0;
    LoggerUtils::Log(&object, {"reconnect acknowledgement :: ", _socket->Id(), int(screenStatus), player_JoinOrder, !data.tfd.empty()});
    UpdateActiveRacers(data.d);
    CountCompletedPlayers(data.l_c);
    RepairAfterReconnection(data);
    if (!lapCompletionAckReceived) EmitAfterLapCompletion(GameManager::instance->currentLap);
}

// `inactive`: join orders of the racers who are not connected.
void MySocketManager::UpdateActiveRacers(const std::vector<int>& inactive) {
    // Join orders from `maxPlayers` on are seats that stayed free.
    activePlayers = maxPlayers - int(std::ranges::count_if(inactive, [this](int joinOrder) { return joinOrder < maxPlayers; }));
    std::vector<int> known;
    for (const auto& [joinOrder, player] : _playersData) known.push_back(joinOrder);
    for (const int joinOrder : known) {
        const auto player = _playersData.find(joinOrder);
        if (player == _playersData.end() || joinOrder == player_JoinOrder) continue;
        if (std::ranges::find(inactive, joinOrder) != inactive.end()) {
            FollowOpponentDisconnected(joinOrder);
        } else if (!inactive.empty() || !player->second.isActive) {
            player->second.isActive = true;
            FollowOpponentReconnected(joinOrder);
        }
    }
    if (inactive.empty()) LoggerUtils::Log(&object, {"reconnect acknowledgement :: ALL are active"});
    else LoggerUtils::Log(&object, {WriteRecord(inactive), " are not active"});
    LoggerUtils::Log(&object, {"reconnect acknowledgement activePlayers :: ", activePlayers});
}

// Recounts who has finished. Each finish is announced only once and may have been missed while disconnected.
void MySocketManager::CountCompletedPlayers(const std::vector<LapData>& laps) {
    const bool isOwnCounted = screenStatus > Status::InRace;
    raceCompletedPlayersCount =
        int(std::ranges::count_if(laps, [&](const LapData& lap) { return lap.rc_t > 0 && (isOwnCounted || lap.jo != player_JoinOrder); }));
}

// Repeats messages that may have been lost with the connection, and brings the race on the screen up to date.
void MySocketManager::RepairAfterReconnection(const UserReconnectData& data) {
    ScreensManager* screens = ScreensManager::instance;
    if (screens && screens->currentScreen == ScreenName::ReconnectionPopup) screens->HideTopScreen();
    GameStatus& status = GameManager::_gameStatus;
    const bool isInRace = GameManager::IsRaceUnderWay();
    if (screenStatus == Status::WaitingToLoadCarsAcknowledgement) return EmitAfterAllPlayersCarsLoaded();
    if (screenStatus == Status::TimeOutWaitingForResult) return EmitToServerAfterTimeout();
    if (!isInRace && status != GameStatus::Intro) return;

    if (status == GameStatus::MultiplayerInGameReconnecting) status = GameStatus::Race;
    // This message may have been lost at the start. Without it, the other players would never see this car.
    if (screenStatus == Status::InRace) Send(EVENT_INTRO_COMPLETE, {true});
    if (screenStatus == Status::RaceCompleteWaitingForAcknowledgement) EmitToServerAfterRaceComplete();
    if (isInRace && Race()) {
        for (const LapData& lap : data.l_c) {
            LoggerUtils::Log(&object, {"LAP COUNT :: ", lap.jo, lap.l_c});
            Race()->UpdateLapData(lap);
        }
        Race()->OnUserReconnectInRace();
    }
    std::vector<std::string> traffic = data.tfd;
    if (!traffic.empty() && TrafficCarManager::instance) TrafficCarManager::instance->UpdateTrafficCarsPosition(traffic);
}

// ---- the opponents' connections ----

void MySocketManager::OnOpponentDisconnected(int joinOrder, int active) {
    activePlayers = active;
    FollowOpponentDisconnected(joinOrder);
}

void MySocketManager::FollowOpponentDisconnected(int joinOrder) {
    LoggerUtils::Log(&object, {"OnOpponentDisconnect", int(screenStatus), joinOrder, activePlayers});
    ChangeStatusToInActive(joinOrder);
    if (screenStatus == Status::WaitingToGetSpawnData) return CheckAndLoadGameScene();
    if (!Race()) return;
    if (screenStatus == Status::WaitingToLoadCars) {
        Race()->OpponentDisconnected(joinOrder);
        Race()->CheckAndContinueFromCarsLoaded();
    } else if (IsWithin(screenStatus, Status::WaitingToLoadCarsAcknowledgement, Status::RaceCompleteWaitingForResult)) {
        Race()->OpponentDisconnected(joinOrder);
    }
}

void MySocketManager::OnOpponentReconnected(const std::string& json, int active) {
    LoggerUtils::Log(&object, {"oppReconnected", active, json});
    activePlayers = active;
    const Value record = ParseJson(json).value;
    if (!record.IsObject()) return;
    PlayersData player;
    ReadRecord(record, player, "or");
    const int joinOrder = player.jo, laps = player.l_c;
    const float time = player.rc_t;
    AddOpponentDataToList(std::move(player));
    if (ManageScenes::CurrentScene == Scenes::Game_Play && Race()) {
        if (GameManager::_gameStatus != GameStatus::Result) Race()->UpdateLapData(joinOrder, time, laps);
        Race()->checkAndPushUserPositionAfterRaceComplete();
    }
    FollowOpponentReconnected(joinOrder);
}

void MySocketManager::FollowOpponentReconnected(int joinOrder) {
    LoggerUtils::Log(&object, {"OnOpponentReconnected", int(screenStatus), joinOrder, activePlayers});
    const bool hasCars = IsWithin(screenStatus, Status::WaitingToLoadCars, Status::RaceCompleteWaitingForResult);
    if (hasCars && Race()) Race()->OnOpponentReconnectedAtCarsLoading(joinOrder, _playersData.at(joinOrder));
}

// ---- coming back to a running race ----

void MySocketManager::OnSpawnReconnect(const SpawnReconnectData& data) {
    LoggerUtils::Log(&object, {"spawnReconnect", data.r_id, int(screenStatus), data.mp, data.a_p, data.mn, data.pid, data.ti});
    if (screenStatus >= Status::WaitingToLoadTheGameScene) return; // this client has already started to load the race
    roomId = data.r_id;
    if (!std::exchange(isRegistered, true)) {
        ForgetEndOfRace();
        _socket->Off(EVENT_REGISTER);
        ChangeHeadersForNetworkReconnection();
    }
    if (screenStatus == Status::Matching) EndMatching();
    if (screenStatus == Status::WaitingForRegister) RemoveTimers({TimerEventType::MultiplayerErrorTime});

    screenStatus = Status::WaitingToGetSpawnData;
    Player_Id = data.id;
    activePlayers = data.a_p;
    maxPlayers = data.mp;
    extraScoreSendTime = data.st;
    std::vector<PlayersData> players;
    ReadRecord(ParseJson(data.p_data).value, players, "srt");
    for (PlayersData& player : players) AddOpponentDataToList(std::move(player));
    player_JoinOrder = data.jo;
    PlayersData& own = _playersData[player_JoinOrder];
    own.id = Player_Id;
    own.n = playerName;
    own.jo = player_JoinOrder;
    SetTrack(data.bm, data.ti, data.lc, data.mn, data.bp_id);
    if (data.bp_id >= 0) LoggerUtils::Log(&object, {"Beach Props Slot ID on reconnection : ", data.bp_id});
    LoadGameScene();
}

} // namespace zento
