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
    options.autoConnect = false; // until a player has logged in
}

void MySocketManager::Created() { RegisterSingleton(*this, instance); }

void MySocketManager::Destroyed() { DropManager(); }

// ---- the racers ----

const PlayersData* MySocketManager::GetPlayersData() const {
    const auto found = _playersData.find(player_JoinOrder);
    return found == _playersData.end() ? nullptr : &found->second;
}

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

bool MySocketManager::UpdatePlayerPremiumStaus(int joinOrder) const {
    const auto found = _playersData.find(joinOrder);
    return found != _playersData.end() && found->second.p_user;
}

void MySocketManager::ChangeStatusToInActive(int joinOrder) {
    if (const auto found = _playersData.find(joinOrder); found != _playersData.end()) found->second.isActive = false;
}

// ---- joining a race ----

void MySocketManager::Set_PrivateRace_HostVariables(const std::string& betDetails, int players, bool hasPowerUps) {
    std::istringstream words(betDetails);
    private_betAmount = private_betCurrency = "";
    words >> private_betAmount >> private_betCurrency;
    maxPlayers = players;
    powerUps = hasPowerUps;
}

void MySocketManager::StartMultiplayerRace(const MultiplayerRaceDetails& details, bool isContinueFromPopup, bool isPRHost) {
    raceDetails = details;
    modeBefore.reset();
    isPrivateRaceHost = isPRHost;
    // Clears the bet of an earlier race. Otherwise, a guest who becomes the host later could open a room with it.
    if (!isPRHost) Set_PrivateRace_HostVariables({}, 0, true);
    cards = std::exchange(GameDataManager::instance->powerupsSelected, {});
    StartMultiplayerRace(isContinueFromPopup);
}

void MySocketManager::AcceptInvitation(const MultiplayerRaceDetails& details, const std::string& room) {
    const GameMode before = modeBefore.value_or(GameManager::_gameMode); // JOIN may be pressed twice
    GameManager::_gameMode = GameMode::PRIVATERACE;
    roomId = room;
    StartMultiplayerRace(details, false, false);
    modeBefore = before;
}

void MySocketManager::ContinueRace(const MultiplayerRaceDetails& details) {
    const GameMode before = GameManager::_gameMode;
    constexpr int elimination = 5; // the server's number for this mode; its other numbers are those of `GameMode` plus 1
    GameManager::_gameMode = details.mode == elimination ? GameMode::ELIMINATION : GameMode(std::max(details.mode - 1, 0));
    StartMultiplayerRace(details, true, false);
    modeBefore = before;
}

void MySocketManager::StartMultiplayerRace(bool isContinueFromPopup) {
    LoggerUtils::Log(&object, {"StartMultiplayerRace"});
    if (const auto car = GameDataManager::instance->CarToRaceWith()) {
        unit_id = car->unit_id;
        car_type = uint8_t(car->tradeable_type);
    }
    GameManager::instance->OnRaceStartedChange.Raise(true);
    const auto onReady = [this, isContinueFromPopup] {
        ScreensManager::instance->ShowLoading(false);
        ConnectToSocket(isContinueFromPopup);
        RemoveEvent("Register");
        RegisterCustomAction("Register", [this](const Parameter& data) {
            ScreensManager::instance->SendMessageToScreen(ScreenName::MatchMakingScreen, {data});
            CheckAndShowMatchMakingScreen();
        });
        constexpr int patience = 15; // seconds
        EventTimer::instance->RegisterForTimer(
            TimerKey(TimerEventType::MultiplayerErrorTime), patience, {}, [this, isContinueFromPopup] { OnConnectFailed(isContinueFromPopup); }, this);
    };
    GameManager::instance->CheckAndPreDownloadAllMaps(onReady, [this, isContinueFromPopup] { StartMultiplayerRace(isContinueFromPopup); });
}

void MySocketManager::OnConnectFailed(bool isContinueFromPopup) {
    const std::string room = roomId;
    CloseSocketConnection();
    Connect_FriendsList_Socket(); // the friends server shared the connection that has failed
    HideLoading();
    LogMatchMaking("connection_failed");
    const auto retry = [this, room, isContinueFromPopup] {
        if (GameManager::_gameMode == GameMode::PRIVATERACE) roomId = room;
        StartMultiplayerRace(isContinueFromPopup);
    };
    const auto cancel = [this, isContinueFromPopup] {
        LeaveMatchMakingScreen();
        if (isContinueFromPopup) PutOffRace();
    };
    ShowMessageBox("Unable to connect server. Try again!", "Error", "RETRY", retry, "CANCEL", cancel);
}

// The player hasn't returned to a race that is still running, and would lose it by starting another one. Closes the selection of game modes, which offers
// to continue the race each time it opens, and drops a waiting link to a private race.
void MySocketManager::PutOffRace() {
    GameManager::instance->CheckAndGetDeeplinkCode(ScreenName::PrivateRaceScreen);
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
    LeaveRaceSocket();
    if (GameDataManager::instance && !GameDataManager::instance->Token().empty()) return;
    if (EventTimer::instance) EventTimer::instance->RemoveEvent(TimerOfLeftRace()); // the timer belonged to the player who has logged out
    options.autoConnect = false;
    DropManager();
}

void MySocketManager::HighPingCloseSocketConnection(const std::string& message) {
    LeaveMatchMaking();
    if (requestHeaders.contains("Continue")) PutOffRace();
    ShowMessageBox(message, "NETWORK STATUS", "OK");
}

void MySocketManager::LeaveMatchMaking() {
    CloseSocketConnection();
    HideLoading();
    LeaveMatchMakingScreen();
}

void MySocketManager::ExitMultiplayer() {
    constexpr ScreenName modes = ScreenName::GameModesSelectionScreen;
    if (!Content::KnownLocations(ContentKeyOf(modes)).empty()) ScreensManager::deepLinkScreen = {modes, {}};
    GameManager::instance->ExitFromGameScene();
}

// ---- named events ----

void MySocketManager::RegisterCustomAction(const std::string& key, std::function<void(const Parameter&)> action) {
    _listeningEvents[key].push_back(std::move(action));
}

void MySocketManager::TriggerEvent(const std::string& key, const Parameter& parameter, bool remove) {
    const auto found = _listeningEvents.find(key);
    if (found == _listeningEvents.end()) return;
    const auto actions = found->second; // a copy, since an action may close the connection, which clears the list
    if (remove) _listeningEvents.erase(found);
    for (const auto& action : actions) action(parameter);
}

void MySocketManager::RemoveEvent(const std::string& key) { _listeningEvents.erase(key); }

void MySocketManager::RemoveMatchingEvent() {
    if (_socket) _socket->Off(EVENT_MATCHING);
    RemoveEvent("PlayersJoined");
}

// ---- shared ----

void MySocketManager::RemoveTimers(std::initializer_list<TimerEventType> timers) {
    for (const TimerEventType timer : timers)
        if (EventTimer::instance) EventTimer::instance->RemoveEvent(TimerKey(timer));
}

void MySocketManager::HideLoading() {
    if (ScreensManager::instance) ScreensManager::instance->HideLoading();
}

void MySocketManager::LeaveMatchMakingScreen() {
    if (instance && instance->_socket) return; // a link has already taken the player into another race
    if (instance && instance->modeBefore) GameManager::_gameMode = *std::exchange(instance->modeBefore, {});
    ScreensManager* screens = ScreensManager::instance;
    if (screens && screens->currentScreen == ScreenName::MatchMakingScreen) screens->ShowPreviousScreen();
}

void MySocketManager::LogMatchMaking(const std::string& what) {
    static const std::map<GameMode, const char*> events{{GameMode::QUICKRACE, "zen_quickrace_mode"},
                                                        {GameMode::TOURNAMENTS, "zen_tournament_mode"},
                                                        {GameMode::PRIVATERACE, "zen_private_mode"},
                                                        {GameMode::BATTLERACE, "zen_battle_mode"}};
    if (const auto event = events.find(GameManager::_gameMode); event != events.end())
        GameManager::instance->FirebaseLogEvent(event->second, "matchmaking", what);
}

std::vector<std::string> MySocketManager::Split(const std::string& text) {
    std::vector<std::string> parts;
    std::istringstream rest(text);
    for (std::string part; std::getline(rest, part, '|');) parts.push_back(part);
    return parts;
}

} // namespace zento
