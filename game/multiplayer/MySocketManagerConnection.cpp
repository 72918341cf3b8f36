/*
 * Opens the race socket and runs the checks that come before joining a room. ConnectToSocket drops
 * the old race socket, resets the race state, builds the headers and registers the handlers; after
 * that, the server's answers drive the flow. OnConnected starts a chain of initial pings, each
 * sent when the previous one is answered, and their average goes out with the request to join. If
 * the server agrees, a slower chain of pings follows. The friends socket shares the connection, so
 * it survives a new race as long as the address stays the same.
 */
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/LoggerUtils.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/rest/NetworkManager.h"

// Connects to the race server and measures the latency.
namespace zento {

// ---- connecting ----

void MySocketManager::ConnectToSocket(bool isContinueFromPopup) {
    LoggerUtils::Log(&object, {"ConnectToSocket"});
    // Comes first, so that handlers of the previous race can't change the state that is reset
    // below.
    CloseRaceSocket();
    if (!isContinueFromPopup) GameDataManager::instance->gameData->DeletePlotDataFromDirectory();
    ResetRaceState();
    SetRaceHeaders(isContinueFromPopup);
    LoggerUtils::Log(&object, {"SOCKET URL :: ", raceDetails.m_url, raceDetails.name_space, raceDetails.event_id});
    OpenServerConnection(raceDetails.m_url);
    // The server reads the headers only when the client connects. If the friends server already uses the connection, connect again.
    serverConnection->RefreshHeaders();
    _socket = serverConnection->GetSocket(raceDetails.name_space);
    // Needs the new `_socket`, since the handlers are registered on it.
    ListenGeneralEvents();
}

// Clears what the last race left behind. The choices for the new race, such as `raceDetails`,
// `unit_id`, `roomId` and the bet, are not touched, because the headers are built from them right
// afterwards.
void MySocketManager::ResetRaceState() {
    const auto profile = GameDataManager::instance->profileDetails;
    // The fallback covers both a profile that is not there and an empty nickname.
    playerName = profile && !profile->nickname().empty() ? profile->nickname() : "Zento";
    trafficSendData = {};
    tempEliminationackData = {};
    hasWonElimination = false;
    missionDataFinal.clear();
    previousExtraScore = {};
    closeConnectionWhenSceneLoading.clear();
    showRaceEndWhenSceneLoaded = nullptr;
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

// Joins the cards with "|" between them: "a" and "b" become "a|b". An empty list gives an empty
// text.
static std::string CardsAsText(const std::vector<std::string>& cards) {
    std::string text;
    for (const std::string& card : cards) text += (text.empty() ? "" : "|") + card;
    return text;
}

void MySocketManager::SetRaceHeaders(bool isContinueFromPopup) {
    // Replaces the whole map, so headers of an earlier race, such as "action" or "roomid", can't
    // remain in it.
    requestHeaders = {{"Authorization", GameDataManager::instance->Token()}, {"Reconnect", "false"}};
    if (isContinueFromPopup) {
        requestHeaders["Continue"] = "true";
    } else {
        requestHeaders["event_id"] = requestHeaders["pot_id"] = std::to_string(raceDetails.event_id);
        requestHeaders["unit_id"] = unit_id;
        requestHeaders["car_type"] = std::to_string(car_type);
        requestHeaders["mode"] = std::to_string(raceDetails.mode);
        // Without a value, the header is left out. An empty selection still sends it, with an
        // empty text, so the two cases stay distinct.
        if (selectedCards) requestHeaders["selected_pu"] = CardsAsText(*selectedCards);
    }
    if (GameManager::_gameMode == GameMode::PRIVATERACE) SetPrivateRaceHeaders();
}

// Adds to the headers that SetRaceHeaders has just built, so it must run after them. A guest needs
// `roomId` to be set by now; a host sends the size of the room and the power-up choice instead.
void MySocketManager::SetPrivateRaceHeaders() {
    requestHeaders["b_amt"] = private_betAmount; // a guest's bet is empty until the guest has agreed to it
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

void MySocketManager::OpenServerConnection(const std::string& url) {
    // A function instead of a copy: each call returns the current `requestHeaders`, so later
    // changes are included without setting the options again.
    options.headers = [this] { return requestHeaders; };
    if (serverConnection && serverConnection->url == url) {
        serverConnection->SetOptions(options);
        return;
    }
    // A different address needs a new connection. Both sockets belong to the old one, so they are
    // given up first, and the friends socket is created again with its handlers.
    CloseServerConnection();
    serverConnection = std::make_shared<SocketManager>(url, options);
    _socket_ManageFriends = serverConnection->GetSocket(NetworkManager::instance->ManageFriends_NameSpace);
    ListenFriendsEvents();
}

void MySocketManager::CloseServerConnection() {
    CloseRaceSocket();
    if (_socket_ManageFriends) _socket_ManageFriends->Off();
    _socket_ManageFriends = nullptr;
    serverConnection = nullptr;
}

// Can be called when there is no race socket; it then does nothing.
void MySocketManager::CloseRaceSocket() {
    const std::shared_ptr<Socket> socket = _socket;
    if (!socket) return;
    // `_socket` is cleared before disconnecting, so Send and SendVolatile already do nothing in
    // the meantime. The local pointer keeps the socket alive until the end of the method.
    _socket = nullptr;
    // The handlers go first. Otherwise, this intended disconnection could reach OnDisconnected and
    // be treated as a lost connection.
    socket->Off();
    socket->Disconnect();
}

// `_socket` must not be null here. Once is used for messages that may be handled a single time per
// socket: the first connection starts the initial pings, while later ones go to OnReconnected and
// don't repeat them.
void MySocketManager::ListenGeneralEvents() {
    Socket& socket = *_socket;
    // connection
    socket.Once(SOCKET_CONNECT, Bind(&MySocketManager::OnConnected));
    socket.On(SOCKET_CONNECTING, [this] { LoggerUtils::Log(&object, {"connecting"}); });
    socket.On(SOCKET_DISCONNECTED, Bind(&MySocketManager::OnDisconnected));
    socket.On(SOCKET_RECONNECTING, Bind(&MySocketManager::OnReconnecting));
    socket.On(SOCKET_RECONNECTED, Bind(&MySocketManager::OnReconnected));
    socket.On(SOCKET_CONNECTION_ERROR, [this](const std::string& reason) { LoggerUtils::Log(&object, {"Connection Error :: ", reason}); });
    // An error can be a record or a text. The socket only calls the handler that matches.
    socket.On(EVENT_ERROR, Bind(&MySocketManager::OnServerError));
    socket.On(EVENT_ERROR, [this](const std::string& text) { LoggerUtils::Log(&object, {"Server error :: ", text}); });
    // matchmaking
    socket.On(EVENT_REGISTER, Bind(&MySocketManager::OnRegistered));
    socket.On(EVENT_MATCHING, Bind(&MySocketManager::OnPlayersJoined));
    socket.Once(EVENT_PRIVATE_RACE_ROOM_DETAILS, Bind(&MySocketManager::OnPrivateRoomCreated));
    socket.On(EVENT_PRIVATE_RACE_HOST_DETAILS, Bind(&MySocketManager::OnPrivateHostChanged));
    socket.Once(EVENT_MATCHFOUND, Bind(&MySocketManager::OnMatchFound));
    socket.On(EVENT_ROOM_EXPIRED, Bind(&MySocketManager::OnRoomExpired));
    socket.Once(EVENT_CLOSED_CONNECTION, Bind(&MySocketManager::OnClosedByServer));
    // start and end of the race
    socket.On(EVENT_SPAWN, Bind(&MySocketManager::OnRacerData));
    socket.On(EVENT_SPAWN_RECONNECT, Bind(&MySocketManager::OnReloadRace));
    socket.Once(EVENT_SHOW_INTRO, Bind(&MySocketManager::OnShowIntro));
    socket.Once(EVENT_START_RACE, Bind(&MySocketManager::OnJoinRunningRace));
    socket.Once(EVENT_RACE_TIME_REDUCTION, Bind(&MySocketManager::OnRaceTimeReduced));
    socket.On(EVENT_NO_RESULT, Bind(&MySocketManager::OnNoResult)); // can also arrive while the scene is loading
    socket.Once(EVENT_FINAL_RESULT, Bind(&MySocketManager::OnFinalResult));
    // the opponents' connections
    socket.On(EVENT_OPPONENT_DISCONNECTED, Bind(&MySocketManager::OnOpponentDisconnected));
    socket.On(EVENT_OPPONENT_RECONNECTED, Bind(&MySocketManager::OnOpponentReconnected));
}

void MySocketManager::OnConnected() {
    isDisconnected = 0;
    GameManager::instance->ShowPing(true);
    screenStatus = MultiplayerScreenStatus::WaitingForRegister;
    LoggerUtils::Log(&object, {"SOCKET CONNECTED :: "});
    SendInitialPing();
}

// ---- the initial pings decide whether the connection is good enough for a race ----

void MySocketManager::SendInitialPing() {
    constexpr float timeLimit = 5; // seconds for all initial pings; the time between an answer and the next ping doesn't count
    // The pings share one time limit. After three answers of 0.4 s each, 5 - 1.2 = 3.8 s are left
    // for the fourth. Ten pings therefore only pass if they average less than about half a second.
    const float timeLeft = timeLimit - initialPingTimeForMultiplePings;
    // Replaces the timer of the previous ping, so an answered ping can no longer time out.
    ScheduleAction(_connectionTimeout, timeLeft, [this] { OnInitialPingsTimedOut(); });
    Send(EVENT_LATENCY, {1}, Bind(&MySocketManager::OnInitialPingAnswered));
}

void MySocketManager::OnInitialPingAnswered(int) {
    const float ping = _socket->RoundTripTime();
    GameManager::instance->FillPingValue(ping);
    initialPingTimeForMultiplePings += ping;
    ++initialLatencyCheckedCount;
    // The tenth answer ends the chain. The count then stays at 10 until the server has answered
    // the request to join.
    if (initialLatencyCheckedCount < Initial_LatencyCheck_Count) SendInitialPing();
    else RequestRegistration();
}

void MySocketManager::OnInitialPingsTimedOut() {
    initialLatencyCheckedCount = 0;
    LoggerUtils::Log(&object, {"AVG PING TIME OUT"});
    HighPingCloseSocketConnection(GameManager::instance->MultiplayerPoorNetworkMessage);
}

void MySocketManager::RequestRegistration() {
    // The timer of the last ping is still running. Without this, it would take the player out of
    // matchmaking although all pings were answered.
    _connectionTimeout.Stop();
    // Converts the sum from seconds to an average in milliseconds: 0.8 s in total gives 0.8 / 10 *
    // 1000 = 80.
    const float averagePing = initialPingTimeForMultiplePings / Initial_LatencyCheck_Count * 1000; // ms
    LoggerUtils::Log(&object, {"AVG PING :: ", averagePing});
    Send(EVENT_GET_REGISTER, {averagePing, raceDetails.event_id}, Bind(&MySocketManager::OnRegistrationAnswered));
}

// `answer` is "Y" or the reason why the player can't join.
void MySocketManager::OnRegistrationAnswered(const std::string& answer) {
    initialLatencyCheckedCount = 0;
    // "Y" only starts the regular pings; the room itself is reported separately, through
    // OnRegistered. Any other answer is shown to the player as it is.
    if (answer == "Y") StartPingLoop();
    else HighPingCloseSocketConnection(answer);
}

// ---- regular pings ----

void MySocketManager::StartPingLoop() {
    // Stopping the timer ends a loop that waits between two pings. The new number ends one whose
    // ping is still under way: if loop 1 waits for an answer when loop 2 begins, that answer
    // carries a 1 and is ignored. Without both steps, two loops could run side by side.
    _nextPing.Stop();
    ++currentPingLoop;
    SendPing(currentPingLoop);
}

// The number travels in the callback, not in the message, so the answer can be matched to its
// loop.
void MySocketManager::SendPing(int loop) {
    Send(EVENT_LATENCY, {1}, [this, loop](int) { OnPingAnswered(loop); });
}

void MySocketManager::OnPingAnswered(int loop) {
    if (loop != currentPingLoop) return;
    ++answeredPings;
    GameManager::instance->FillPingValue(_socket->RoundTripTime());
    // Only an answer schedules the next ping, so a loop never has two under way. The interval is
    // the round trip plus the delay: with a ping of 0.1 s, about 1.1 s.
    ScheduleAction(_nextPing, LATENCY_CHECK_DELAY_TIME, [this, loop] { SendPing(loop); });
}

// ---- delays ----

static Routine RunAfter(float seconds, Action action) {
    co_await RealSeconds(seconds);
    action();
}

void MySocketManager::ScheduleAction(RoutineHandle& handle, float seconds, Action action) {
    // Keeps at most one pending action per handle; a new one restarts the wait from zero.
    handle.Stop();
    handle = StartRoutine(RunAfter(seconds, std::move(action)));
}

} // namespace zento
