#include "game/core/GameManager.h"
#include "game/core/LoggerUtils.h"
#include "game/core/ManageScenes.h"
#include "game/core/ui/ScreensManager.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"

#include <algorithm>

// Lost connections of the local player and the opponents, and the return to a race after a restart of the game. MySocketManager.h has an
// overview.
namespace zento {

using Status = MultiplayerScreenStatus;

// Returns null outside the race scene.
static MultiplayerPlayersController* PlayersController() { return MultiplayerPlayersController::instance; }
static bool IsWithin(Status status, Status first, Status last) { return first <= status && status <= last; }

// Call this when the player is in a room. The new headers tell the server that the next connection belongs to the same race.
void MySocketManager::ChangeHeadersForNetworkReconnection() {
    requestHeaders["Reconnect"] = "true";
    requestHeaders.erase("Continue");
    if (GameManager::_gameMode == GameMode::PRIVATERACE && !roomId.empty()) requestHeaders["roomid"] = roomId;
}

// ---- the local player's connection ----

void MySocketManager::OnReconnecting() {
    const bool hasCreatedRoom = GameManager::_gameMode == GameMode::PRIVATERACE && isPrivateRaceHost && !roomId.empty();
    if (hasCreatedRoom) { // return to this room instead of creating another one
        requestHeaders["roomid"] = roomId;
        requestHeaders["action"] = "join";
    }
    LoggerUtils::Log(&object, {"reconnecting"});
}

void MySocketManager::OnDisconnected() {
    LoggerUtils::Log(&object, {"Disconnected :: ", int(screenStatus), int(initialLatencyCheckedCount)});
    const bool isCheckingLatency = initialLatencyCheckedCount != 0;
    if (isCheckingLatency) return HighPingCloseSocketConnection(GameManager::instance->MultiplayerPoorNetworkMessage);
    _nextPing.Stop();
    ++currentPingLoop;                // an answer that is still on its way must not continue the loop
    constexpr float worstPing = 15;   // seconds
    constexpr float displayDelay = 3; // seconds; a short interruption is not shown
    GameManager::instance->FillPingValue(worstPing);
    isDisconnected = 2;
    ScheduleAction(_connectionTimeout, displayDelay, [this] { ShowDisconnected(); });
}

void MySocketManager::ShowDisconnected() {
    if (!PlayersController()) return;
    switch (GameManager::_gameStatus) {
    case GameStatus::WaitingForResult: PlayersController()->UpdatePlayersResultScreenDisconnectedStatus(false); break;
    case GameStatus::Race:
        GameManager::_gameStatus = GameStatus::MultiplayerInGameReconnecting;
        PlayersController()->checkAndShowReconnectionPopup();
        break;
    // Don't change the status during the intro and the countdown. CountdownCamera_Multiplayer does this afterwards.
    case GameStatus::Intro:
    case GameStatus::RaceCountDown:
    case GameStatus::MultiplayerInGameReconnecting: PlayersController()->checkAndShowReconnectionPopup(); break;
    default: break;
    }
}

void MySocketManager::OnReconnected() {
    LoggerUtils::Log(&object, {"reconnect :: ", raceDetails.name_space});
    _connectionTimeout.Stop();
    isDisconnected = 1;
    constexpr float settlingTime = 1; // seconds; the connection may be lost again at once
    ScheduleAction(_reconnectDelay, settlingTime, [this] { ReportReconnection(); });
}

void MySocketManager::ReportReconnection() {
    const bool isLostAgain = isDisconnected != 1;
    if (isLostAgain) {
        LoggerUtils::Log(&object, {"user-reconnect Delay Disconnect Again"});
        return;
    }
    StartPingLoop();
    LoggerUtils::Log(&object, {"user-reconnect SEND :: ", int(screenStatus)});
    const bool wantsTraffic = screenStatus > Status::WaitingToLoadCarsAcknowledgement;
    Send(EVENT_USER_RECONNECT, {int(screenStatus), wantsTraffic}, Bind(&MySocketManager::OnReconnectAcknowledged));
}

void MySocketManager::OnReconnectAcknowledged(const UserReconnectData& data) {
    isDisconnected = 0;
    LoggerUtils::Log(&object, {"reconnect acknowledgement :: ", _socket->Id(), int(screenStatus), player_JoinOrder, !data.tfd.empty()});
    UpdateActiveRacers(data.d);
    UpdateCompletedPlayersCount(data.l_c);
    ResumeAfterReconnection(data);
    if (!lapCompletionAckReceived) EmitAfterLapCompletion(GameManager::instance->currentLap);
}

// Removes and adds opponents who have left or returned while this client was disconnected.
void MySocketManager::UpdateActiveRacers(const std::vector<int>& inactiveJoinOrders) {
    // The list also contains free seats. Their join orders start at `maxPlayers`.
    const auto isRacer = [this](int joinOrder) { return joinOrder < maxPlayers; };
    activePlayers = maxPlayers - int(std::ranges::count_if(inactiveJoinOrders, isRacer));

    std::vector<int> joinOrders; // a copy, since the functions below can change `_playersData`
    for (const auto& [joinOrder, player] : _playersData) joinOrders.push_back(joinOrder);
    for (const int joinOrder : joinOrders) {
        const auto player = _playersData.find(joinOrder);
        if (player == _playersData.end() || joinOrder == player_JoinOrder) continue;
        const bool isInactive = std::ranges::find(inactiveJoinOrders, joinOrder) != inactiveJoinOrders.end();
        if (isInactive) {
            RemoveDisconnectedOpponent(joinOrder);
        } else if (!inactiveJoinOrders.empty() || !player->second.isActive) {
            player->second.isActive = true;
            AddReconnectedOpponent(joinOrder);
        }
    }
    if (inactiveJoinOrders.empty()) LoggerUtils::Log(&object, {"reconnect acknowledgement :: ALL are active"});
    else LoggerUtils::Log(&object, {WriteRecord(inactiveJoinOrders), " are not active"});
    LoggerUtils::Log(&object, {"reconnect acknowledgement activePlayers :: ", activePlayers});
}

// Counts the finished racers again. Each finish is announced only once, and may have been missed while this client was disconnected.
void MySocketManager::UpdateCompletedPlayersCount(const std::vector<LapData>& laps) {
    const bool hasLocalPlayerFinished = screenStatus > Status::InRace;
    const auto hasFinished = [&](const LapData& lap) {
        const bool isLocal = lap.jo == player_JoinOrder;
        return lap.rc_t > 0 && (!isLocal || hasLocalPlayerFinished);
    };
    raceCompletedPlayersCount = int(std::ranges::count_if(laps, hasFinished));
}

// Sends messages again that may have been lost with the connection, and updates the race on the screen.
void MySocketManager::ResumeAfterReconnection(const UserReconnectData& data) {
    ScreensManager* screens = ScreensManager::instance;
    if (screens && screens->currentScreen == ScreenName::ReconnectionPopup) screens->HideTopScreen();
    const bool isRaceUnderWay = GameManager::IsRaceUnderWay();
    if (screenStatus == Status::WaitingToLoadCarsAcknowledgement) return EmitAfterAllPlayersCarsLoaded();
    if (screenStatus == Status::TimeOutWaitingForResult) return EmitToServerAfterTimeout();
    if (!isRaceUnderWay && GameManager::_gameStatus != GameStatus::Intro) return;

    if (GameManager::_gameStatus == GameStatus::MultiplayerInGameReconnecting) GameManager::_gameStatus = GameStatus::Race;
    // This message may have been lost. Without it, the opponents would never see this car.
    if (screenStatus == Status::InRace) Send(EVENT_INTRO_COMPLETE, {true});
    if (screenStatus == Status::RaceCompleteWaitingForAcknowledgement) EmitToServerAfterRaceComplete();
    if (isRaceUnderWay && PlayersController()) {
        for (const LapData& lap : data.l_c) {
            LoggerUtils::Log(&object, {"LAP COUNT :: ", lap.jo, lap.l_c});
            PlayersController()->UpdateLapData(lap);
        }
        PlayersController()->OnUserReconnectInRace();
    }
    std::vector<std::string> traffic = data.tfd;
    if (!traffic.empty() && TrafficCarManager::instance) TrafficCarManager::instance->UpdateTrafficCarsPosition(traffic);
}

// ---- the opponents' connections ----

void MySocketManager::OnOpponentDisconnected(int joinOrder, int activeCount) {
    activePlayers = activeCount;
    RemoveDisconnectedOpponent(joinOrder);
}

void MySocketManager::RemoveDisconnectedOpponent(int joinOrder) {
    LoggerUtils::Log(&object, {"OnOpponentDisconnect", int(screenStatus), joinOrder, activePlayers});
    ChangeStatusToInActive(joinOrder);
    if (screenStatus == Status::WaitingToGetSpawnData) return CheckAndLoadGameScene(); // this client may have waited for the opponent's data
    if (!PlayersController()) return;
    if (screenStatus == Status::WaitingToLoadCars) {
        PlayersController()->OpponentDisconnected(joinOrder);
        PlayersController()->CheckAndContinueFromCarsLoaded(); // this client may have waited for the opponent's car
    } else if (IsWithin(screenStatus, Status::WaitingToLoadCarsAcknowledgement, Status::RaceCompleteWaitingForResult)) {
        PlayersController()->OpponentDisconnected(joinOrder);
    }
}

void MySocketManager::OnOpponentReconnected(const std::string& json, int activeCount) {
    LoggerUtils::Log(&object, {"oppReconnected", activeCount, json});
    activePlayers = activeCount;
    const Value record = ParseJson(json).value;
    if (!record.IsObject()) return;
    PlayersData player;
    ReadRecord(record, player, "or");
    const int joinOrder = player.jo;
    const int currentLap = player.l_c;
    const float finishTime = player.rc_t;
    AddOpponentDataToList(std::move(player));
    if (ManageScenes::CurrentScene == Scenes::Game_Play && PlayersController()) {
        if (GameManager::_gameStatus != GameStatus::Result) PlayersController()->UpdateLapData(joinOrder, finishTime, currentLap);
        PlayersController()->checkAndPushUserPositionAfterRaceComplete();
    }
    AddReconnectedOpponent(joinOrder);
}

void MySocketManager::AddReconnectedOpponent(int joinOrder) {
    LoggerUtils::Log(&object, {"OnOpponentReconnected", int(screenStatus), joinOrder, activePlayers});
    const bool hasCars = IsWithin(screenStatus, Status::WaitingToLoadCars, Status::RaceCompleteWaitingForResult);
    if (hasCars && PlayersController()) PlayersController()->OnOpponentReconnectedAtCarsLoading(joinOrder, _playersData.at(joinOrder));
}

// ---- loading a race again ----

// The server sends the whole race if the player returns to it after a restart of the game, or if the match was found while the client was
// disconnected.
void MySocketManager::OnReloadRace(const SpawnReconnectData& data) {
    LoggerUtils::Log(&object, {"spawnReconnect", data.r_id, int(screenStatus), data.mp, data.a_p, data.mn, data.pid, data.ti});
    const bool isLoading = screenStatus >= Status::WaitingToLoadTheGameScene;
    if (isLoading) return;
    roomId = data.r_id;
    if (!isRegistered) {
        isRegistered = true;
        ClearEndedRace();
        _socket->Off(EVENT_REGISTER);
        ChangeHeadersForNetworkReconnection();
    }
    if (screenStatus == Status::Matching) EndMatchmaking();
    if (screenStatus == Status::WaitingForRegister) RemoveTimers({TimerEventType::MultiplayerErrorTime});

    screenStatus = Status::WaitingToGetSpawnData;
    Player_Id = data.id;
    activePlayers = data.a_p;
    maxPlayers = data.mp;
    extraScoreSendTime = data.st;
    StoreReloadedRacers(data);
    SetTrack(data.bm, data.ti, data.lc, data.mn);
    if (data.bp_id >= 0) {
        GameManager::instance->beachPropsSlotID = data.bp_id;
        LoggerUtils::Log(&object, {"Beach Props Slot ID on reconnection : ", data.bp_id});
    }
    LoadGameScene();
}

void MySocketManager::StoreReloadedRacers(const SpawnReconnectData& data) {
    std::vector<PlayersData> players;
    ReadRecord(ParseJson(data.p_data).value, players, "srt");
    for (PlayersData& player : players) AddOpponentDataToList(std::move(player));
    player_JoinOrder = data.jo;
    PlayersData& localPlayer = _playersData[player_JoinOrder];
    localPlayer.id = Player_Id;
    localPlayer.n = playerName;
    localPlayer.jo = player_JoinOrder;
}

} // namespace zento
