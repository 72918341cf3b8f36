#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/LoggerUtils.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/rest/NetworkManager.h"

// The connection to the race server, and the checks of its latency.
namespace zento {

void MySocketManager::ConnectToSocket(bool isContinueFromPopup) {
    LoggerUtils::Log(&object, {"ConnectToSocket"});
    LeaveRaceSocket();
    if (!isContinueFromPopup) GameDataManager::instance->gameData->DeletePlotDataFromDirectory();
    ResetRaceState();
    SetRaceHeaders(isContinueFromPopup);
    LoggerUtils::Log(&object, {"SOCKET URL :: ", raceDetails.m_url, raceDetails.name_space, raceDetails.event_id});
    InitializeManager(raceDetails.m_url);
    // The friends server keeps the connection open, but the race's headers can only be sent with a new one.
    manager->RefreshHeaders();
    _socket = manager->GetSocket(raceDetails.name_space);
    ListenConnectionEvents();
}

void MySocketManager::SetRaceHeaders(bool isContinueFromPopup) {
    GameDataManager& data = *GameDataManager::instance;
    requestHeaders = {{"Authorization", data.Token()}, {"Reconnect", "false"}};
    if (isContinueFromPopup) {
        requestHeaders["Continue"] = "true";
    } else {
        requestHeaders["event_id"] = requestHeaders["pot_id"] = std::to_string(raceDetails.event_id);
        requestHeaders["unit_id"] = unit_id;
        requestHeaders["car_type"] = std::to_string(car_type);
        requestHeaders["mode"] = std::to_string(raceDetails.mode);
        for (const std::string& card : cards) {
            std::string& selected = requestHeaders["selected_pu"];
            selected += (selected.empty() ? "" : "|") + card;
        }
    }
    if (GameManager::_gameMode != GameMode::PRIVATERACE) return;
    requestHeaders["b_amt"] = private_betAmount; // empty until the player has agreed to the bet
    requestHeaders["b_cur"] = private_betCurrency;
    if (isPrivateRaceHost) {
        requestHeaders["action"] = "create";
        requestHeaders["m_p"] = std::to_string(maxPlayers);
        requestHeaders["pu"] = powerUps ? "true" : "false";
    } else {
        LoggerUtils::Log(&object, {"JOIN ROOM ID :: ", roomId});
        requestHeaders["action"] = "join";
        requestHeaders["roomid"] = roomId;
    }
}

void MySocketManager::ResetRaceState() {
    const auto profile = GameDataManager::instance->profileDetails;
    playerName = profile && !profile->nickname().empty() ? profile->nickname() : "Zento";
    trafficSendData = {};
    tempEliminationackData = {};
    hasWonElimination = false;
    missionDataFinal.clear();
    previousExtraScore = {};
    closeConnectionWhenSceneLoading.clear();
    whenSceneLoaded = nullptr;
    lapCompletionAckReceived = true;
    raceCompletedPlayersCount = 0;
    isDisconnected = 0;
    isRegistered = false;
    GameManager::_gameStatus = GameStatus::None;
    GameManager::instance->currentLap = 1;
    GameManager::instance->lapsCompletedTime.clear();
    initialLatencyCheckedCount = 0;
    initialPingTimeForMultiplePings = 0;
    screenStatus = MultiplayerScreenStatus::WaitingForConnection;
}

void MySocketManager::InitializeManager(const std::string& url) {
    options.headers = [this] { return requestHeaders; };
    if (manager && manager->url == url) return manager->SetOptions(options);
    DropManager();
    manager = std::make_shared<SocketManager>(url, options);
    _socket_ManageFriends = manager->GetSocket(NetworkManager::instance->ManageFriends_NameSpace);
    ListenFriendsEvents();
}

void MySocketManager::DropManager() {
    LeaveRaceSocket();
    if (_socket_ManageFriends) _socket_ManageFriends->Off();
    _socket_ManageFriends = nullptr;
    manager = nullptr;
}

void MySocketManager::LeaveRaceSocket() {
    const auto socket = std::exchange(_socket, nullptr);
    if (!socket) return;
    socket->Off();
    socket->Disconnect();
}

void MySocketManager::ListenConnectionEvents() {
    Socket& socket = *_socket;
    const auto log = [this](const char* text) { return [this, text] { LoggerUtils::Log(&object, {text}); }; };
    // connection
    socket.Once(SOCKET_CONNECT, To(&MySocketManager::OnConnected));
    socket.On(SOCKET_CONNECTING, log("connecting"));
    socket.On(SOCKET_DISCONNECTED, To(&MySocketManager::OnDisconnected));
    socket.On(SOCKET_RECONNECTING, To(&MySocketManager::OnReconnecting));
    socket.On(SOCKET_RECONNECTED, To(&MySocketManager::OnReconnected));
    socket.On(SOCKET_CONNECTION_ERROR, [this](const std::string& reason) { LoggerUtils::Log(&object, {"Connection Error :: ", reason}); });
    socket.On(EVENT_ERROR, To(&MySocketManager::OnServerError));
    socket.On(EVENT_ERROR, [this](const std::string& text) { LoggerUtils::Log(&object, {"Server error :: ", text}); });
    // matchmaking
    socket.On(EVENT_REGISTER, To(&MySocketManager::OnRegister));
    socket.On(EVENT_MATCHING, To(&MySocketManager::OnMatching));
    socket.Once(EVENT_PRIVATE_RACE_ROOM_DETAILS, To(&MySocketManager::OnPrivateRoom));
    socket.On(EVENT_PRIVATE_RACE_HOST_DETAILS, To(&MySocketManager::OnPrivateHostChanged));
    socket.Once(EVENT_MATCHFOUND, To(&MySocketManager::OnMatchFound));
    socket.On(EVENT_ROOM_EXPIRED, To(&MySocketManager::OnRoomExpired));
    socket.Once(EVENT_CLOSED_CONNECTION, To(&MySocketManager::OnClosedByServer));
    // start and end
    socket.On(EVENT_SPAWN, To(&MySocketManager::OnSpawn));
    socket.On(EVENT_SPAWN_RECONNECT, To(&MySocketManager::OnSpawnReconnect));
    socket.Once(EVENT_SHOW_INTRO, To(&MySocketManager::OnShowIntro));
    socket.Once(EVENT_START_RACE, To(&MySocketManager::OnStartRace));
    socket.Once(EVENT_RACE_TIME_REDUCTION, To(&MySocketManager::OnRaceTimeReduced));
    socket.On(EVENT_NO_RESULT, To(&MySocketManager::OnNoResult)); // can also arrive while the scene is loading
    socket.Once(EVENT_FINAL_RESULT, To(&MySocketManager::OnFinalResult));
    // the opponents' connections
    socket.On(EVENT_OPPONENT_DISCONNECTED, To(&MySocketManager::OnOpponentDisconnected));
    socket.On(EVENT_OPPONENT_RECONNECTED, To(&MySocketManager::OnOpponentReconnected));
}

// ---- latency ----

static Routine Delay(float seconds, Action action) {
    co_await RealSeconds(seconds);
    action();
}

void MySocketManager::DelayAction(RoutineHandle& handle, float seconds, Action action) {
    handle.Stop();
    handle = StartRoutine(Delay(seconds, std::move(action)));
}

void MySocketManager::OnConnected() {
    isDisconnected = 0;
    GameManager::instance->ShowPing(true);
    screenStatus = MultiplayerScreenStatus::WaitingForRegister;
    LoggerUtils::Log(&object, {"SOCKET CONNECTED :: "});
    CheckInitialLatency();
}

void MySocketManager::CheckInitialLatency() {
    constexpr float longestGate = 5; // seconds for all pings together; time lost to slow frames doesn't count
    DelayAction(_delayedAction, longestGate - initialPingTimeForMultiplePings, [this] {
        initialLatencyCheckedCount = 0;
        LoggerUtils::Log(&object, {"AVG PING TIME OUT"});
        HighPingCloseSocketConnection(GameManager::instance->MultiplayerPoorNetworkMessage);
    });
    Send(EVENT_LATENCY, {1}, [this](int) {
        const float ping = _socket->RoundTripTime();
        GameManager::instance->FillPingValue(ping);
        initialPingTimeForMultiplePings += ping;
        if (++initialLatencyCheckedCount < Initial_LatencyCheck_Count) CheckInitialLatency();
        else OnInitialLatencyChecked();
    });
}

void MySocketManager::OnInitialLatencyChecked() {
    _delayedAction.Stop();
    const float average = initialPingTimeForMultiplePings / Initial_LatencyCheck_Count * 1000; // ms
    LoggerUtils::Log(&object, {"AVG PING :: ", average});
    Send(EVENT_GET_REGISTER, {average, raceDetails.event_id}, [this](const std::string& answer) {
        initialLatencyCheckedCount = 0;
        if (answer == "Y") StartLatencyLoop();
        else HighPingCloseSocketConnection(answer);
    });
}

void MySocketManager::StartLatencyLoop() {
    _latencyDelay.Stop();
    PingInRace(++latencyLoop);
}

void MySocketManager::PingInRace(int loop) {
    Send(EVENT_LATENCY, {1}, [this, loop](int) {
        if (loop != latencyLoop) return;
        ++answeredPings;
        GameManager::instance->FillPingValue(_socket->RoundTripTime());
        DelayAction(_latencyDelay, LATENCY_CHECK_DELAY_TIME, [this, loop] { PingInRace(loop); });
    });
}

} // namespace zento
