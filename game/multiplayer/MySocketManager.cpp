/*
 * Takes the client from a chosen race to a running matchmaking connection and back out again. Each
 * way in ends in the one-parameter StartMultiplayerRace, which has the maps checked, connects, and
 * waits for "Register" under a time limit. Leaving goes through CloseSocketConnection, which
 * empties the race state, and LeaveMatchMakingScreen, which then restores the menu's game mode.
 * The racer lookups and the callback list share that state, so their results hold only until the
 * connection is closed.
 */
#include "game/multiplayer/MySocketManager.h"

#include "engine/content/Content.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/LoggerUtils.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"

#include <algorithm>
#include <sstream>

// Joining and leaving a multiplayer race, and looking up its racers.
namespace zento {

static const RegisterComponent<MySocketManager> mySocketManager("MySocketManager");

// Offers three methods under fixed strings. The strings are independent of the C++ names, so
// renaming a method must not change its string.
void MySocketManager::Describe(Fields& fields) {
    Component::Describe(fields);
    fields.Operation("SendAbilityUsageData", &MySocketManager::SendAbilityUsageData, this);
    fields.Operation("EmitGeneralMessage", &MySocketManager::EmitGeneralMessage, this);
    fields.Operation("SendOpponentCloseConnectionEvent", &MySocketManager::SendOpponentCloseConnectionEvent, this);
}

MySocketManager::MySocketManager() {
    options.reconnectionDelay = 2;
    options.reconnectionDelayMax = 5;
    options.randomizationFactor = 1;
    options.timeout = 15;
    options.autoConnect = false; // Connect_FriendsList_Socket changes this after the login
}

void MySocketManager::Created() { RegisterSingleton(*this, instance); }

// Closes the server connection directly. The clean-up of timers, room and racers in
// CloseSocketConnection does not run here.
void MySocketManager::Destroyed() { CloseServerConnection(); }

// ---- the racers ----

const PlayersData* MySocketManager::GetPlayersData() const {
    // The result is null while the local racer has no entry, and again after
    // CloseSocketConnection. It points into the map, so don't keep it beyond the closing of the
    // connection.
    const auto found = _playersData.find(player_JoinOrder);
    return found == _playersData.end() ? nullptr : &found->second;
}

// An unknown join order gives the caller's default instead of an error. The other lookups below do
// the same with an empty string, 0 or false.
std::string MySocketManager::nameOfPlayer(int joinOrder, const std::string& defaultName) const {
    const auto found = _playersData.find(joinOrder);
    return found == _playersData.end() ? defaultName : found->second.n;
}

std::string MySocketManager::Pid(int joinOrder) const {
    const auto found = _playersData.find(joinOrder);
    return found == _playersData.end() ? "" : found->second.id;
}

int MySocketManager::IsNFTUser(int joinOrder) const {
    const auto found = _playersData.find(joinOrder);
    return found == _playersData.end() ? 0 : found->second.batch_id;
}

// Only reads the racer's flag, despite its name; nothing is updated.
bool MySocketManager::UpdatePlayerPremiumStaus(int joinOrder) const {
    const auto found = _playersData.find(joinOrder);
    return found != _playersData.end() && found->second.p_user;
}

// The entry stays in the map, so the name and id of a racer who has left can still be looked up.
void MySocketManager::ChangeStatusToInActive(int joinOrder) {
    if (const auto found = _playersData.find(joinOrder); found != _playersData.end()) found->second.isActive = false;
}

// ---- joining a race ----

void MySocketManager::Set_PrivateRace_HostVariables(const std::string& betDetails, int players, bool hasPowerUps) {
    // The bet is two words separated by white space: "50 coins" gives the amount "50" and the
    // currency "coins". Both members are cleared first because reading from an exhausted stream
    // leaves the target string as it was. An empty text therefore leaves both empty, and "50"
    // leaves no currency.
    std::istringstream words(betDetails);
    private_betAmount.clear();
    private_betCurrency.clear();
    words >> private_betAmount >> private_betCurrency;
    maxPlayers = players;
    powerUps = hasPowerUps;
}

void MySocketManager::StartMultiplayerRace(const MultiplayerRaceDetails& details, bool isContinueFromPopup, bool isPRHost) {
    raceDetails = details;
    previousGameMode.reset();
    isPrivateRaceHost = isPRHost;
    // Clears the bet of an earlier race. Otherwise, a guest who becomes the host later could open a room with it.
    if (!isPRHost) Set_PrivateRace_HostVariables({}, 0, true);
    // Takes the selected power-ups and leaves none behind, so a selection counts for one race. A
    // retry calls the other overload, which leaves `selectedCards` alone, so it keeps them.
    selectedCards = std::exchange(GameDataManager::instance->powerupsSelected, std::nullopt);
    StartMultiplayerRace(isContinueFromPopup);
}

// The mode and the room must be set before the start, since connecting follows from it. On a
// second press, `previousGameMode` still holds the menu's mode, while the global mode is already
// PRIVATERACE.
void MySocketManager::AcceptInvitation(const MultiplayerRaceDetails& details, const std::string& room) {
    // If JOIN is pressed twice, keep the mode from before the first press.
    const GameMode modeBeforeInvitation = previousGameMode.value_or(GameManager::_gameMode);
    GameManager::_gameMode = GameMode::PRIVATERACE;
    roomId = room;
    constexpr bool isContinuing = false, isHost = false;
    StartMultiplayerRace(details, isContinuing, isHost);
    previousGameMode = modeBeforeInvitation; // set this last, because StartMultiplayerRace resets it
}

static GameMode GameModeFromServer(int mode) {
    // Elimination breaks the numbering, so it is tested first. Otherwise 3 becomes GameMode(2),
    // and 0 or a negative number is raised to GameMode(0).
    constexpr int elimination = 5;
    if (mode == elimination) return GameMode::ELIMINATION;
    return GameMode(std::max(mode - 1, 0)); // for all other modes, the server's number is `GameMode` + 1
}

void MySocketManager::ContinueRace(const MultiplayerRaceDetails& details) {
    const GameMode modeOfMenus = GameManager::_gameMode;
    GameManager::_gameMode = GameModeFromServer(details.mode);
    constexpr bool isContinuing = true, isHost = false;
    StartMultiplayerRace(details, isContinuing, isHost);
    previousGameMode = modeOfMenus; // set this last, because StartMultiplayerRace resets it
}

// Also serves as its own retry. It leaves `raceDetails`, `previousGameMode` and the host's bet
// untouched, so a repeated attempt joins with the same settings and a later cancel can still
// restore the menu's mode.
void MySocketManager::StartMultiplayerRace(bool isContinueFromPopup) {
    LoggerUtils::Log(&object, {"StartMultiplayerRace"});
    if (const auto car = GameDataManager::instance->CarToRaceWith()) {
        unit_id = car->unit_id;
        car_type = uint8_t(car->tradeable_type);
    }
    GameManager::instance->OnRaceStartedChange.Raise(true);
    const auto connect = [this, isContinueFromPopup] { ConnectAndOpenMatchmaking(isContinueFromPopup); };
    const auto retry = [this, isContinueFromPopup] { StartMultiplayerRace(isContinueFromPopup); };
    GameManager::instance->CheckAndPreDownloadAllMaps(connect, retry);
}

// Connects to the race server. The matchmaking screen opens when the server has put the player into a room.
void MySocketManager::ConnectAndOpenMatchmaking(bool isContinueFromPopup) {
    ScreensManager::instance->ShowLoading(false);
    ConnectToSocket(isContinueFromPopup);
    // RegisterCustomAction appends, so an action left from an earlier attempt would run as well
    // and send the data to the screen twice.
    RemoveEvent("Register");
    RegisterCustomAction("Register", [this](const Parameter& data) {
        ScreensManager::instance->SendMessageToScreen(ScreenName::MatchMakingScreen, {data});
        CheckAndShowMatchMakingScreen();
    });
    constexpr int timeLimit = 15; // seconds
    const auto onTimeOut = [this, isContinueFromPopup] { OnConnectFailed(isContinueFromPopup); };
    // CloseSocketConnection removes the timer by this same key, so leaving earlier also cancels
    // the failure message.
    EventTimer::instance->RegisterForTimer(TimerKey(TimerEventType::MultiplayerErrorTime), timeLimit, {}, onTimeOut, this);
}

void MySocketManager::OnConnectFailed(bool isContinueFromPopup) {
    const std::string room = roomId; // CloseSocketConnection clears `roomId`
    CloseSocketConnection();
    Connect_FriendsList_Socket(); // the friends server used the same connection
    HideLoading();
    LogMatchMaking("connection_failed");
    const auto retry = [this, room, isContinueFromPopup] {
        // The mode is checked when RETRY is pressed. Only a private race needs its old room again;
        // in the other modes `roomId` stays empty.
        if (GameManager::_gameMode == GameMode::PRIVATERACE) roomId = room;
        StartMultiplayerRace(isContinueFromPopup);
    };
    const auto cancel = [this, isContinueFromPopup] {
        // This comes first because LeaveGameModeSelection acts only if the selection of game modes
        // is the current screen, which it can't be while matchmaking still covers it.
        LeaveMatchMakingScreen();
        if (isContinueFromPopup) LeaveGameModeSelection();
    };
    ShowMessageBox("Unable to connect server. Try again!", "Error", "RETRY", retry, "CANCEL", cancel);
}

// Call this if the player could not return to a race that is still running. Starting another race now would end the running one. When the
// player opens the selection of game modes again, it offers to continue the running race.
void MySocketManager::LeaveGameModeSelection() {
    GameManager::instance->CheckAndGetDeeplinkCode(ScreenName::PrivateRaceScreen); // discards a link to another private race
    ScreensManager* screens = ScreensManager::instance;
    if (screens->currentScreen == ScreenName::GameModesSelectionScreen) screens->ShowPreviousScreen();
}

// ---- leaving a race ----

void MySocketManager::CloseSocketConnection() {
    LoggerUtils::Log(&object, {"CloseSocketConnection"});
    using enum TimerEventType;
    RemoveTimers({MultiplayerErrorTime, MultiplayerMatchMaking, MultiplayerRaceCompletionTimer, WaitForResultTimerAfterTimeOut});
    trafficSendData.d.clear();
    roomId.clear();
    player_JoinOrder = 0;
    StopRoutines();
    if (GameManager::instance) GameManager::instance->ShowPing(false);
    _playersData.clear();
    _listeningEvents.clear();
    CloseRaceSocket();

    const bool isLoggedIn = GameDataManager::instance && !GameDataManager::instance->Token().empty();
    // With a token, the balance timer, automatic connecting and the server connection remain in
    // use outside the race. Without one, they are shut down too, and `autoConnect` returns to the
    // constructor's value.
    if (isLoggedIn) return;
    if (EventTimer::instance) EventTimer::instance->RemoveEvent(BalanceTimerKey());
    options.autoConnect = false;
    CloseServerConnection();
}

void MySocketManager::HighPingCloseSocketConnection(const std::string& message) {
    AbortMatchmaking();
    const bool wasReturningToRace = requestHeaders.contains("Continue");
    if (wasReturningToRace) LeaveGameModeSelection();
    ShowMessageBox(message, "NETWORK STATUS", "OK");
}

// The order matters: LeaveMatchMakingScreen does nothing while a race socket exists, so the
// connection has to be closed first.
void MySocketManager::AbortMatchmaking() {
    CloseSocketConnection();
    HideLoading();
    LeaveMatchMakingScreen();
}

void MySocketManager::LeaveMatchMakingScreen() {
    const bool isJoiningRace = instance && instance->_socket; // for example through an invitation, while a message was open
    if (isJoiningRace) return;
    // There is a stored mode only after an invitation or a continued race. It is reset once used,
    // so a second call can't overwrite a mode chosen since then.
    if (instance && instance->previousGameMode) {
        GameManager::_gameMode = *instance->previousGameMode;
        instance->previousGameMode.reset();
    }
    ScreensManager* screens = ScreensManager::instance;
    if (screens && screens->currentScreen == ScreenName::MatchMakingScreen) screens->ShowPreviousScreen();
}

void MySocketManager::ExitMultiplayer() {
    constexpr ScreenName modes = ScreenName::GameModesSelectionScreen;
    const bool canOpenModes = !Content::KnownLocations(ContentKeyOf(modes)).empty();
    // Must be set before leaving the scene. If no location is known for the selection screen's
    // content, the player leaves without this target.
    if (canOpenModes) ScreensManager::deepLinkScreen = {modes, {}};
    GameManager::instance->ExitFromGameScene();
}

// ---- callbacks for matchmaking ----

void MySocketManager::RegisterCustomAction(const std::string& key, std::function<void(const Parameter&)> action) {
    // A key can hold several actions; TriggerEvent runs them in the order in which they were
    // added.
    _listeningEvents[key].push_back(std::move(action));
}

void MySocketManager::TriggerEvent(const std::string& key, const Parameter& parameter, bool remove) {
    const auto found = _listeningEvents.find(key);
    if (found == _listeningEvents.end()) return;
    const auto actions = found->second; // a copy, since an action may close the connection, which clears the list
    // Erased before the actions run, so an action that registers again under the same key keeps
    // its new entry.
    if (remove) _listeningEvents.erase(found);
    for (const auto& action : actions) action(parameter);
}

void MySocketManager::RemoveEvent(const std::string& key) { _listeningEvents.erase(key); }

void MySocketManager::RemoveMatchingEvent() {
    if (_socket) _socket->Off(EVENT_MATCHING);
    RemoveEvent("PlayersJoined");
}

// ---- shared helpers ----

void MySocketManager::RemoveTimers(std::initializer_list<TimerEventType> timers) {
    for (const TimerEventType timer : timers)
        if (EventTimer::instance) EventTimer::instance->RemoveEvent(TimerKey(timer));
}

void MySocketManager::HideLoading() {
    if (ScreensManager::instance) ScreensManager::instance->HideLoading();
}

void MySocketManager::LogMatchMaking(const std::string& outcome) {
    static const std::map<GameMode, const char*> eventNames{{GameMode::QUICKRACE, "zen_quickrace_mode"},
                                                            {GameMode::TOURNAMENTS, "zen_tournament_mode"},
                                                            {GameMode::PRIVATERACE, "zen_private_mode"},
                                                            {GameMode::BATTLERACE, "zen_battle_mode"}};
    const auto eventName = eventNames.find(GameManager::_gameMode);
    // Modes without an entry in the table, such as ELIMINATION, are not logged.
    if (eventName != eventNames.end()) GameManager::instance->FirebaseLogEvent(eventName->second, "matchmaking", outcome);
}

std::vector<std::string> MySocketManager::SplitFields(const std::string& text) {
    std::vector<std::string> fields;
    std::istringstream stream(text);
    // Empty fields inside the text are kept, but one after a final separator is not: "a||b" gives
    // three fields, "a|b|" gives two, and an empty text gives none. Check the size before using an
    // index.
    for (std::string field; std::getline(stream, field, '|');) fields.push_back(field);
    return fields;
}

} // namespace zento
