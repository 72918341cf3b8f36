#pragma once
#include "engine/net/SocketIo.h"
#include "engine/time/Routine.h"
#include "game/Game.h"
#include "game/core/EventTimer.h"
#include "game/core/RaceState.h"
#include "game/multiplayer/FriendRecords.h"
#include "game/multiplayer/RaceRecords.h"
#include "game/multiplayer/RaceServerEvents.h"

#include <array>
#include <map>
#include <set>

// ==== Multiplayer races: the classes ====
//
//   MySocketManager               exchanges messages with the race server and takes the player from the menus into a race and back
//   MatchMakingScreen             the waiting room; MySocketManager opens it and reports who joins
//   MultiplayerPlayersController  builds and moves the cars in the race scene; gets the opponents' actions from MySocketManager
//   NetworkIdentity               one racer's car; owned by MultiplayerPlayersController
//
// RaceRecords.h and FriendRecords.h define the data in the messages. RaceServerEvents.h explains the names of the messages.
//
// ==== The phases of a race ====
//
// MultiplayerScreenStatus says how far the client is. Names in quotes are messages.
//
//   1. Connecting    StartMultiplayerRace connects to the race server. The client sends ten pings ("lt") and asks to join ("gr").
//   2. Matchmaking   The server puts the player into a room ("rg") and reports who else joins ("mt").
//   3. Match found   The server names the track ("mf"). The client confirms and receives all racers with their cars ("sp").
//   4. Loading       The client loads the track and the cars, and reports that it is ready ("cl").
//   5. Start         When everybody is ready, the server starts the intro ("si"). After the countdown, the client reports that its car
//                    may drive ("ic").
//   6. Race          Each client simulates its own car and sends its position ("up"). The server passes this on to the other clients.
//   7. End           The client reports the finish ("rc"), or that the time has run out ("rt"). In an elimination race, the server decides
//                    instead ("erc"). The player then waits for the result ("fr").
//
// The server can end the race for a player at any time ("cc", "nr").
//
// ==== Lost connections ====
//
// The race goes on without the player, and the server keeps the player's place in it. The other players don't see the player's car meanwhile.
// The client tries to connect again by itself. If this takes longer than three seconds, a notice appears, the player can no longer accelerate,
// and the opponents' cars stand still. Once connected, the client reports how far it is ("ur"), and the server sends what the client has missed.
//
// If the player has closed the game, its next start offers to continue the race (ContinueRace). The server then sends the whole race again
// ("srt"), and the client loads it (phase 4). Depending on how far the race is, the server answers with the intro ("si"), the state of the
// running race ("sr"), the finish times if the player had already finished ("rcp"), or the result ("fr").

namespace zento {

class MultiplayerPlayersController;

// How far the client is in a multiplayer race. The client sends these numbers to the race server after a reconnection, so don't change them.
enum class MultiplayerScreenStatus : uint8_t {
    None = 0,
    WaitingForConnection = 1,
    WaitingForRegister = 2,                     // connected; the pings are running, or the server is looking for a room
    Matching = 3,                               // in a room, waiting for other players
    WaitingForMatchFoundAck = 4,                // match found, but not confirmed yet
    WaitingToGetSpawnData = 5,                  // waiting for the data of all racers
    WaitingToLoadTheGameScene = 6,              // loading the track
    WaitingToLoadCars = 7,                      // loading the cars
    WaitingToLoadCarsAcknowledgement = 8,       // loaded, but the server has not confirmed it yet
    WaitingToStartIntro = 9,                    // waiting for the other racers to load
    Intro = 10,                                 // intro and countdown
    InRace = 11,                                // driving
    RaceCompleteWaitingForAcknowledgement = 12, // finished, but the server has not confirmed it yet
    RaceCompleteWaitingForResult = 13,          // finished, waiting for the result
    TimeOutWaitingForResult = 14,               // out of time before the finish, waiting for the result
    ResultReceived = 15,
};

// The client of the race server and the friends server. It also holds the state of the current multiplayer race.
//
// Its source files are MySocketManager.cpp (joining and leaving a race), MySocketManagerConnection.cpp, and one file for each phase:
// MySocketManagerMatchmaking.cpp (from the room to the start), MySocketManagerRace.cpp and MySocketManagerRaceEnd.cpp. Lost connections are in
// MySocketManagerReconnection.cpp, and friends in MySocketManagerFriends.cpp.
class MySocketManager : public Component, public RaceServerEvents {
public:
    static inline Ref<MySocketManager> instance;

    // ---- the race ----
    MultiplayerRaceDetails raceDetails;
    bool isPrivateRaceHost = false;
    std::string private_betAmount, private_betCurrency; // each racer's bet in the private race; empty if there is none
    int maxPlayers = 0;                                 // size of the room
    bool powerUps = false;                              // the host's choice: true if the private race has power-ups; always true for guests
    std::string unit_id;                                // ID of the car to race with
    uint8_t car_type = 0;
    std::string Player_Id, playerName, pic_url;
    int player_JoinOrder = 0; // join order of the local racer; also 0 outside a race
    std::string roomId;       // empty if the player is not in a room
    std::string mapName;      // the track's name, as players see it
    MultiplayerScreenStatus screenStatus = MultiplayerScreenStatus::None;
    uint8_t isDisconnected = 0; // 0: connected; 1: connected again, but the server has not answered yet; 2: disconnected
    bool isRegistered = false;  // true if the server has put the player into a room
    int activePlayers = 0;      // number of racers who are still in the race
    int raceCompletedPlayersCount = 0;
    bool canShowQuitRaceButton = true; // true if the player may leave while waiting for the result

    int raceTime = 0;               // seconds left when the race clock was last set
    int maxRaceTime = 0;            // length of the race in seconds
    double raceStartedTime = 0;     // real time in seconds when the race clock started; a float would be too imprecise after a day
    float raceStartTimeApprox = 0;  // real time in seconds when the countdown should end
    float raceCompletedTime = 0;    // the local player's finish time in seconds
    int nextEliminationTime = 1000; // when the race clock shows this many seconds, the next racer is eliminated
    int extraScoreSendTime = -1;    // seconds between two reports of the scores to the server; negative: no reports
    int trackDownloadedPercent = 0;
    std::string missionDataFinal; // progress of the missions as JSON; sent when the race ends
    std::string tournamentTitle;
    int answeredPings = 0;                           // number of answered pings since the game started, without the initial ones
    UserRaceCompletedAckData tempEliminationackData; // who was eliminated so far; kept for the waiting screen
    bool hasWonElimination = false;                  // decided by the server, since the ranks on this client may be out of date
    std::map<int, PlayersData> _playersData;         // all racers, by join order

    int eventId() const { return raceDetails.event_id; }
    const std::string& raceTitle() const { return raceDetails.title; }
    int GetRaceMode() const { return raceDetails.mode; } // the race server's number for the mode
    bool isUserDisconnected() const { return isDisconnected != 0; }
    bool IsAssetsDownloading() const {
        return screenStatus == MultiplayerScreenStatus::WaitingToLoadTheGameScene || screenStatus == MultiplayerScreenStatus::WaitingToLoadCars;
    }
    const PlayersData* GetPlayersData() const; // returns the local player's data, or null if it has not arrived yet
    std::string nameOfPlayer(int joinOrder, const std::string& defaultName = "") const;
    std::string Pid(int joinOrder) const;               // returns the racer's player ID
    int IsNFTUser(int joinOrder) const;                 // returns the number of the racer's badge, from 1, or 0 if there is none
    bool UpdatePlayerPremiumStaus(int joinOrder) const; // returns true if the racer has a premium account; changes nothing
    void ChangeStatusToInActive(int joinOrder);
    void UpdateScreenStatus(MultiplayerScreenStatus status) { screenStatus = status; }

    // ---- joining and leaving a race ----
    void StartMultiplayerRace(const MultiplayerRaceDetails& details, bool isContinueFromPopup, bool isPRHost);
    void StartMultiplayerRace(bool isContinueFromPopup); // starts a race with the current `raceDetails`
    // Joins a friend's private race, from any screen.
    void AcceptInvitation(const MultiplayerRaceDetails& details, const std::string& room);
    // Returns to a running race after the game was closed.
    void ContinueRace(const MultiplayerRaceDetails& details);
    // Closes the matchmaking screen if it is open, and restores `previousGameMode`. Does nothing if the player is already joining a race.
    static void LeaveMatchMakingScreen();
    // `betDetails` is the amount and the currency, for example "100 ZC", or empty.
    void Set_PrivateRace_HostVariables(const std::string& betDetails, int maxPlayers, bool powerUps);
    // Leaves the race. The connection to the friends server stays open, unless the player has logged out.
    virtual void CloseSocketConnection();
    void ExitMultiplayer();                                         // returns from the race scene to the selection of game modes
    void HighPingCloseSocketConnection(const std::string& message); // leaves the matchmaking and shows the message

    // Callbacks for matchmaking. The keys are "Register", "PlayersJoined" and "MatchFound".
    void RegisterCustomAction(const std::string& key, std::function<void(const Parameter&)> action);
    void TriggerEvent(const std::string& key, const Parameter& parameter, bool remove); // remove: the callbacks are called only this once
    void RemoveEvent(const std::string& key);
    void RemoveMatchingEvent();                             // stops reporting who joins the room
    static void LogMatchMaking(const std::string& outcome); // for analytics

    // ---- messages to the race server ----
    void EmitAfterAllPlayersCarsLoaded();
    virtual void EmitToServerAfterIntroComplete();
    void ListenUpdatePositionEvent(); // starts to receive the opponents' positions and actions
    void CacheRaceStartedTime();      // sets `raceStartedTime`
    virtual void SendPositionData(const std::string& record);
    void SendPositionDataElimination(const std::string& record, float distance);
    virtual void EmitExtraScorePercentages(float drift, float airborne, float nearMiss, int trackPointIndex);
    virtual void EmitOnPowerUpCollection(PowerUpType type, int listIndex, int slotId);
    virtual void EmitPoliceTarget(int policeId, int joinOrder, float maxSpeed);
    virtual void EmitICarFX(int kind, int isOn); // kind: 0 invisibility, 1 road flames, 2 short nitrous, 3 long nitrous
    virtual void EmitOnWeaponFire(const std::string& data);
    void EmitOnWeaponImpact(const std::string& playerId);
    virtual void EmitMissionsSync(const std::string& json, Action onAcknowledged);
    virtual void EmitFinalAchievementData(const std::string& json);
    virtual void EmitAfterLapCompletion(int currentLap);                     // currentLap: the lap that begins now
    void CacheFinalScoreValues(float drift, float airborne, float nearMiss); // also sets `raceCompletedTime` to the current time of the race
    void CacheFinalMissionData(const std::string& json) { missionDataFinal = json; }
    void RaceComplete(); // reports the finish and shows the screen that waits for the result
    void EmitToServerAfterTimeout();
    void StartWaitingForResultTimer(); // gives up if the result doesn't arrive within some seconds
    void EmitQuitRaceEvent();
    // Returns true if the race in this room is over for the local player, even if the server doesn't know it yet.
    static bool HasRaceEnded(const std::string& room);
    void EmitEmojiData(int emojiId);
    void SendAbilityUsageData(const std::string& data);
    void EmitGeneralMessage(const std::string& message);
    void SendOpponentCloseConnectionEvent(int joinOrder);

    // ---- friends ----
    bool isFriendsSocketActive = false; // true while the player is logged in to the friends server
    bool hasFriendsLoginEnded = false;  // true if the friends server has rejected or ended the login
    Event<bool> socialRegister;         // raised with the new value of `isFriendsSocketActive`
    void Connect_FriendsList_Socket();
    // Sends a request that is answered with true or false. Without an answer, `onComplete` gets false.
    void Emit_ManageFriends_SingleEvents(const std::string& event, std::function<void(bool)> onComplete, Value::List parameters);
    // Sends a request and passes the answer to `onComplete`. Without an answer, tries again up to `retryCount` times and then calls `onFailure`.
    template <class T> void Emit_ManageFriends_SingleEvent_ResponseData(const std::string& event, std::function<void(bool, const T&)> onComplete,
                                                                        Action onFailure, uint8_t retryCount, Value::List parameters) {
        const auto retryOrFail = [this, event, onComplete, onFailure, retryCount, parameters] {
            RetryFriendsRequest<T>(event, onComplete, onFailure, retryCount, parameters);
        };
        const auto reportReply = [event, onComplete](const T& reply) {
            LogFriendsReply(event, " ACK RECEIVED ", WriteRecord(reply));
            if (onComplete) onComplete(true, reply);
        };
        SendFriendsRequest<T>(event, parameters, retryOrFail, reportReply);
    }
    // Requests one page of a list. Without an answer, calls `onRetry`.
    template <class T>
    void GetFriendsList(const std::string& event, std::function<void(const Friends_ListData<T>&)> onComplete, Action onRetry, Value::List parameters) {
        const auto reportPage = [event, onComplete](const Friends_ListData<T>& page) {
            LogFriendsReply(event, " DATA RECEIVED ", int(page.data.size()));
            if (onComplete) onComplete(page);
        };
        SendFriendsRequest<Friends_ListData<T>>(event, parameters, onRetry, reportPage);
    }
    void EmitInviteReject(const std::string& invitedRoomId, std::function<void(bool)> onComplete);

    MySocketManager();
    void Created() override;
    void Describe(Fields& fields) override;
    void Destroyed() override;

private:
    // Returns a function that calls a member function of this object, for use as a message handler.
    template <class... Values> std::function<void(Values...)> Bind(void (MySocketManager::*handle)(Values...)) {
        return [this, handle](Values... values) { (this->*handle)(std::forward<Values>(values)...); };
    }

    // ---- joining a race ----
    void ConnectAndOpenMatchmaking(bool isContinueFromPopup);
    void OnConnectFailed(bool isContinueFromPopup);
    void LeaveGameModeSelection();
    // The game mode before the player accepted an invitation or continued a race. The menus return to this mode if that race doesn't start.
    std::optional<GameMode> previousGameMode;
    // Power-up cards for the race, kept in case joining has to be tried again. Null if the player was not asked.
    std::optional<std::vector<std::string>> selectedCards;

    // ---- the connection ----
    void ConnectToSocket(bool isContinueFromPopup);
    void SetRaceHeaders(bool isContinueFromPopup);
    void SetPrivateRaceHeaders();
    void ResetRaceState();
    void OpenServerConnection(const std::string& url); // keeps the current connection if it has the same address
    void CloseServerConnection();
    void CloseRaceSocket();
    void ListenGeneralEvents(); // receives all messages except those of ListenRaceEndEvents and ListenUpdatePositionEvent
    void OnConnected();
    void SendInitialPing();
    void OnInitialPingAnswered(int ignored);
    void OnInitialPingsTimedOut();
    void RequestRegistration();
    void OnRegistrationAnswered(const std::string& answer);
    void StartPingLoop(); // pings the server once a second; ends the previous loop
    void SendPing(int loop);
    void OnPingAnswered(int loop);
    // While the connection is lost, Send keeps the message for later, and SendVolatile drops it. Outside a race, both do nothing.
    template <class... Reply> void Send(Name event, Value::List values, Reply... onReply) {
        if (_socket) _socket->Emit(event, std::move(values), std::move(onReply)...);
    }
    template <class... Reply> void SendVolatile(Name event, Value::List values, Reply... onReply) {
        if (_socket) _socket->EmitVolatile(event, std::move(values), std::move(onReply)...);
    }
    // Runs the action after some seconds of real time. Cancels the action that is still pending in `handle`, if any.
    void ScheduleAction(RoutineHandle& handle, float seconds, Action action);

    SocketOptions options;
    std::map<std::string, std::string> requestHeaders; // sent each time that the client connects
    std::shared_ptr<SocketManager> serverConnection;   // shared by the two sockets below
    std::shared_ptr<Socket> _socket;                   // messages of the race; null outside a race
    std::shared_ptr<Socket> _socket_ManageFriends;     // messages of the friends server

    // Callbacks for matchmaking, by the key that was passed to RegisterCustomAction.
    std::map<std::string, std::vector<std::function<void(const Parameter&)>>> _listeningEvents;

    // Scheduled actions; see ScheduleAction.
    RoutineHandle _connectionTimeout; // first the time limit for the initial pings, later the delay before a lost connection is shown
    RoutineHandle _reconnectDelay, _nextPing, _matchFoundDelay, _resultDelay, _quitDelay;
    RoutineHandle _pingDummyRoutine; // runs ReportDownloadProgress

    static constexpr uint8_t Initial_LatencyCheck_Count = 10;
    uint8_t initialLatencyCheckedCount = 0;    // number of answered initial pings; 0 before and after the check
    float initialPingTimeForMultiplePings = 0; // sum of the initial pings in seconds
    float LATENCY_CHECK_DELAY_TIME = 1;        // seconds between an answer and the next ping
    int currentPingLoop = 0;                   // answers to the pings of earlier loops are ignored

    // ---- from matchmaking to the start ----
    void OnRegistered(const std::string& playerId, const MMData& data, int scoreInterval, const SocketReply& reply);
    void CheckAndShowMatchMakingScreen();
    void OnPlayersJoined(const MMData& data);
    void OnPrivateRoomCreated(const std::string& room);
    void OnPrivateHostChanged(const MMData& data, const std::string& playerId);
    void OnMatchFound(const std::string& room, const std::string& baseMap, const std::string& track, int laps, const std::string& name);
    void SetTrack(const std::string& baseMap, const std::string& track, int laps, const std::string& name);
    void EndMatchmaking();
    void ConfirmMatch();
    void OnMatchConfirmed(const MatchFoundData& data);
    void OnRoomExpired(const std::string& message);
    void OnClosedByServer(const std::string& message);
    void OnServerError(const RaceServerError& error);
    void OnCarSoldOut(const std::string& data);
    void AskToAcceptBet(const std::string& bet);
    void OnRacerData(const std::string& json, int activeCount);
    void AddOpponentDataToList(PlayersData player); // also called for the local player
    void CheckAndLoadGameScene();
    void LoadGameScene();
    void ShowTrackProgress(int64_t totalBytes, float progress);
    Routine ReportDownloadProgress();
    void OnGameSceneLoaded();
    void OnGameSceneFailed(const std::string& message);
    void OnCarsLoadedAcknowledged(const std::string& json);
    void OnShowIntro(int maxTime, float secondsUntilStart, int secondsSinceIntroBegan);
    void OnJoinRunningRace(int maxTime, int secondsLeft, const std::vector<int>& lapTimes, const std::optional<StartRaceData>& data);
    void RestoreProgress(const StartRaceData& data, MultiplayerPlayersController& players);
    void OnRaceTimeReduced(int secondsLeft);

    // Messages that end the race can arrive while the race scene is loading. They are stored here until the scene is ready.
    std::string closeConnectionWhenSceneLoading; // the server's reason for closing the connection; empty if there is none
    Action showRaceEndWhenSceneLoaded;           // shows the result, or the reason why there is none

    // ---- the race ----
    void OnOpponentPosition(const std::string& record);
    void OnOpponentPositionInElimination(const std::string& record, const std::vector<float>& distances);
    void OnOpponentStarted(int joinOrder);
    void OnOpponentPowerUp(int joinOrder, int listIndex, const std::string& type, int slotId);
    void OnPoliceTarget(int policeId, int joinOrder, float maxSpeed);
    void OnOpponentCarEffect(int joinOrder, int kind, int isOn);
    void OnEmoji(int joinOrder, int emojiId);
    void OnOpponentFired(int joinOrder, const std::string& data);
    void OnCarHit(int joinOrder, float health);
    void OnCarRespawned(int joinOrder, float health);
    void OnTrafficRequested(const Value& ignored, const SocketReply& reply);

    TrafficSendData trafficSendData;
    std::array<float, 6> previousExtraScore{}; // the values that were last sent by EmitExtraScorePercentages
    bool lapCompletionAckReceived = true;      // false while the server has not confirmed the last lap

    // ---- the end of the race ----
    void ListenRaceEndEvents();
    void OnWaitingScreenLoaded();
    void EmitToServerAfterRaceComplete();
    void OnRaceCompleteAcknowledged(const UserRaceCompletedAckData& data);
    void OnOpponentFinished(int joinOrder, float finishTime);
    void AnnounceEliminationOrWin(const std::string& name) const;
    void OnEliminationMessage(const Value& finishersOrRecord, const std::string& powerUpsByRacer);
    void OnEliminationDecided(const UserRaceCompletedAckData& data);
    void OnReturnAfterFinish(const RaceCompletedData& data);
    void ShowWaitingScreenAfterReturn(const std::vector<LapData>& laps);
    void OnNoResult(const std::string& message);
    void OnFinalResult(const FinalResultData& result);
    void ShowResultOfRace(const FinalResultData& result);
    void ShowResultAfter(float seconds, bool wasWaiting);
    void ShowResultOverMenus(const FinalResultData& result);
    // Ends the race and shows the message. Closing the message takes the player back to the menus.
    void EndRaceWithMessage(const std::string& message, const std::string& title, const std::string& button);
    void LeaveRunningRace();
    void RefreshBalanceUntilRaceEnds();
    void StoreEndedRace();
    static void ClearEndedRace(); // call this when a new race begins, since its room may have the same ID

    float dPercent = 0, rPercent = 0, tPercent = 0; // the final scores in %: drift, airborne, near miss

    // ---- lost connections ----
    void ChangeHeadersForNetworkReconnection();
    void OnReconnecting();
    void OnDisconnected();
    void ShowDisconnected();
    void OnReconnected();
    void ReportReconnection();
    void OnReconnectAcknowledged(const UserReconnectData& data);
    void UpdateActiveRacers(const std::vector<int>& inactiveJoinOrders);
    void UpdateCompletedPlayersCount(const std::vector<LapData>& laps);
    void ResumeAfterReconnection(const UserReconnectData& data);
    void OnOpponentDisconnected(int joinOrder, int activeCount);
    void RemoveDisconnectedOpponent(int joinOrder);
    void OnOpponentReconnected(const std::string& json, int activeCount);
    void AddReconnectedOpponent(int joinOrder);
    void OnReloadRace(const SpawnReconnectData& data);
    void StoreReloadedRacers(const SpawnReconnectData& data);

    // ---- friends ----
    void SetHeadersFor_FriendsList();
    void ListenFriendsEvents();
    void SetFriendsSocketActive(bool isActive);
    void OnFriendNotifications(const std::vector<FriendInfo>& notifications, const SocketReply& reply);
    void OnChatRequested(int userId, const SocketReply& reply);
    static void LogFriendsRequest(const std::string& event, const Value::List& parameters);
    static void LogFriendsReply(const std::string& event, const char* what, const Value& reply);
    int StartFriendsRequest(Action onTimeOut); // starts the time limit of a new request and returns the request's number
    bool EndFriendsRequest(int request);       // returns false if the request has already timed out
    // Calls either `onReply` or `onFailure`, and only once.
    template <class T>
    void SendFriendsRequest(const std::string& event, const Value::List& parameters, Action onFailure, std::function<void(const T&)> onReply) {
        if (!isFriendsSocketActive || !_socket_ManageFriends) {
            if (onFailure) onFailure();
            return;
        }
        const int request = StartFriendsRequest(std::move(onFailure));
        LogFriendsRequest(event, parameters);
        const auto handleReply = [this, request, onReply](const T& reply) {
            const bool isInTime = EndFriendsRequest(request);
            if (isInTime) onReply(reply);
        };
        _socket_ManageFriends->EmitVolatile(event, parameters, handleReply);
    }
    template <class T> void RetryFriendsRequest(const std::string& event, const std::function<void(bool, const T&)>& onComplete, const Action& onFailure,
                                                uint8_t retriesLeft, const Value::List& parameters) {
        if (retriesLeft == 0) {
            if (onFailure) onFailure();
            return;
        }
        const auto retry = [this, event, onComplete, onFailure, retriesLeft, parameters] {
            Emit_ManageFriends_SingleEvent_ResponseData<T>(event, onComplete, onFailure, uint8_t(retriesLeft - 1), parameters);
        };
        CallAfterRealTime(friendsRetryDelay, WhileAlive(this, retry));
    }
    static constexpr float friendsRetryDelay = 2; // seconds
    std::set<int> pendingFriendsRequests;         // numbers of the requests that have no answer yet
    int lastFriendsRequest = 0;                   // number of the latest request

    // ---- shared helpers ----
    static void RemoveTimers(std::initializer_list<TimerEventType> timers);
    static std::string BalanceTimerKey() { return TimerKey(TimerEventType::MultiplayerRaceCompletionTimer, "Left"); }
    static void HideLoading();
    void AbortMatchmaking();                                              // leaves the room and the matchmaking screen
    static std::vector<std::string> SplitFields(const std::string& text); // splits the text at each "|"
};

} // namespace zento
