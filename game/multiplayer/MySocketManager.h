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

namespace zento {

// The progress of a multiplayer race, from connecting to the result. The client sends the number to the race server after a reconnection.
enum class MultiplayerScreenStatus : uint8_t {
    None = 0,
    WaitingForConnection = 1,
    WaitingForRegister = 2,
    Matching = 3,
    WaitingForMatchFoundAck = 4,
    WaitingToGetSpawnData = 5,
    WaitingToLoadTheGameScene = 6,
    WaitingToLoadCars = 7,
    WaitingToLoadCarsAcknowledgement = 8,
    WaitingToStartIntro = 9,
    Intro = 10,
    InRace = 11,
    RaceCompleteWaitingForAcknowledgement = 12,
    RaceCompleteWaitingForResult = 13,
    TimeOutWaitingForResult = 14,
    ResultReceived = 15,
};

// The client of the race server and the friends server. Also holds the state of the current multiplayer race.
class MySocketManager : public Component, public RaceServerEvents {
public:
    static inline Ref<MySocketManager> instance;

    // ---- the race ----
    MultiplayerRaceDetails raceDetails;
    bool isPrivateRaceHost = false;
    std::string private_betAmount, private_betCurrency;
    int maxPlayers = 0;    // size of the room
    bool powerUps = false; // power-ups are allowed in the private race
    std::string unit_id;   // the car to race with
    uint8_t car_type = 0;
    std::string Player_Id, playerName, pic_url;
    int player_JoinOrder = 0; // the local racer's join order; 0 is a valid one, not a special value
    std::string roomId;       // empty: not in a room
    std::string mapName;      // the track's name, as players see it
    MultiplayerScreenStatus screenStatus = MultiplayerScreenStatus::None;
    uint8_t isDisconnected = 0; // 0: connected; 1: connected again, but the server has not answered yet; 2: disconnected
    bool isRegistered = false;
    int activePlayers = 0, raceCompletedPlayersCount = 0;
    bool canShowQuitRaceButton = true; // on the screen that waits for the result

    int raceTime = 0, maxRaceTime = 0; // seconds left when the race clock was last set; length of the race in seconds
    double raceStartedTime = 0;        // real time in seconds; a float would be too imprecise after a day
    float raceStartTimeApprox = 0;     // real time in seconds
    float raceCompletedTime = 0;       // the local player's finish time in seconds
    int nextEliminationTime = 1000;    // seconds that are left on the race clock when the next racer is eliminated
    int extraScoreSendTime = -1;       // seconds between progress reports to the server; negative: no reports
    int trackDownloadedPercent = 0;
    std::string missionDataFinal; // JSON, sent when the race ends
    std::string tournamentTitle;
    int answeredPings = 0; // how often the server has answered a ping; the initial latency check doesn't count
    UserRaceCompletedAckData tempEliminationackData;
    bool hasWonElimination = false;          // decided by the server, since the ranks on this client may be out of date
    std::map<int, PlayersData> _playersData; // by join order

    int eventId() const { return raceDetails.event_id; }
    const std::string& raceTitle() const { return raceDetails.title; }
    int GetRaceMode() const { return raceDetails.mode; } // the race server's number for the mode
    bool isUserDisconnected() const { return isDisconnected != 0; }
    bool IsAssetsDownloading() const {
        return screenStatus == MultiplayerScreenStatus::WaitingToLoadTheGameScene || screenStatus == MultiplayerScreenStatus::WaitingToLoadCars;
    }
    const PlayersData* GetPlayersData() const; // the local player's data; null if it has not arrived yet
    std::string nameOfPlayer(int joinOrder, const std::string& defaultName = "") const;
    std::string Pid(int joinOrder) const;
    int IsNFTUser(int joinOrder) const; // the racer's badge number, from 1; 0: no badge
    bool UpdatePlayerPremiumStaus(int joinOrder) const;
    void ChangeStatusToInActive(int joinOrder);
    void UpdateScreenStatus(MultiplayerScreenStatus status) { screenStatus = status; }

    // ---- joining and leaving a race ----
    void StartMultiplayerRace(const MultiplayerRaceDetails& details, bool isContinueFromPopup, bool isPRHost);
    void StartMultiplayerRace(bool isContinueFromPopup);                                   // with the current `raceDetails`
    void AcceptInvitation(const MultiplayerRaceDetails& details, const std::string& room); // joins a private race, from any screen
    void ContinueRace(const MultiplayerRaceDetails& details);                              // returns to a race after the game was closed
    static void LeaveMatchMakingScreen();                                                  // if it is open; also restores the game mode, see `modeBefore`
    void Set_PrivateRace_HostVariables(const std::string& betDetails, int maxPlayers, bool powerUps); // bet: "100 ZC"
    virtual void CloseSocketConnection();
    void ExitMultiplayer(); // leaves the race and returns to the selection of game modes
    void HighPingCloseSocketConnection(const std::string& message);

    // Callbacks for the matchmaking events "Register", "PlayersJoined" and "MatchFound".
    void RegisterCustomAction(const std::string& key, std::function<void(const Parameter&)> action);
    void TriggerEvent(const std::string& key, const Parameter& parameter, bool remove);
    void RemoveEvent(const std::string& key);
    void RemoveMatchingEvent();

    // ---- messages to the race server ----
    void EmitAfterAllPlayersCarsLoaded();
    virtual void EmitToServerAfterIntroComplete();
    void ListenUpdatePositionEvent(); // starts to receive what the other racers do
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
    virtual void EmitAfterLapCompletion(int currentLap);
    void CacheFinalScoreValues(float drift, float airborne, float nearMiss);
    void CacheFinalMissionData(const std::string& json) { missionDataFinal = json; }
    void RaceComplete();
    void EmitToServerAfterTimeout();
    void StartWaitingForResultTimer();
    void EmitQuitRaceEvent();
    static bool HasRaceEnded(const std::string& room); // the race in this room is over for the local player, even if the server doesn't know yet
    void EmitEmojiData(int emojiId);
    void SendAbilityUsageData(const std::string& data);
    void EmitGeneralMessage(const std::string& message);
    void SendOpponentCloseConnectionEvent(int joinOrder);

    // ---- friends ----
    bool isFriendsSocketActive = false; // the friends server has accepted the login
    bool hasFriendsLoginEnded = false;  // the friends server has rejected or ended the login
    Event<bool> socialRegister;         // raised with the new value of `isFriendsSocketActive`
    void Connect_FriendsList_Socket();
    void Emit_ManageFriends_SingleEvents(const std::string& event, std::function<void(bool)> onComplete, Value::List parameters);
    // Sends a request to the friends server and passes the answer to `onComplete`. Without an answer it tries again, up to `retryCount` times, and then
    // calls `onFailure`.
    template <class T> void Emit_ManageFriends_SingleEvent_ResponseData(const std::string& event, std::function<void(bool, const T&)> onComplete,
                                                                        Action onFailure, uint8_t retryCount, Value::List parameters) {
        const auto again = [this, event, onComplete, onFailure, retryCount, parameters] {
            if (retryCount == 0) return onFailure ? onFailure() : void();
            const auto retry = WhileAlive(this, [this, event, onComplete, onFailure, retryCount, parameters] {
                Emit_ManageFriends_SingleEvent_ResponseData<T>(event, onComplete, onFailure, uint8_t(retryCount - 1), parameters);
            });
            CallAfterRealTime(friendsRetryDelay, retry);
        };
        AskFriendsServer<T>(event, parameters, again, [event, onComplete](const T& reply) {
            LogFriendsReply(event, " ACK RECEIVED ", WriteRecord(reply));
            if (onComplete) onComplete(true, reply);
        });
    }
    template <class T>
    void GetFriendsList(const std::string& event, std::function<void(const Friends_ListData<T>&)> onComplete, Action onRetry, Value::List parameters) {
        AskFriendsServer<Friends_ListData<T>>(event, parameters, onRetry, [event, onComplete](const Friends_ListData<T>& page) {
            LogFriendsReply(event, " DATA RECEIVED ", int(page.data.size()));
            if (onComplete) onComplete(page);
        });
    }
    void EmitInviteReject(const std::string& invitedRoomId, std::function<void(bool)> onComplete);

    MySocketManager();
    void Created() override;
    void Describe(Fields& fields) override;
    void Destroyed() override;

private:
    // Turns a member function into a socket handler.
    template <class... Values> std::function<void(Values...)> To(void (MySocketManager::*handle)(Values...)) {
        return [this, handle](Values... values) { (this->*handle)(std::forward<Values>(values)...); };
    }

    // ---- the connection ----
    void ConnectToSocket(bool isContinueFromPopup);
    void SetRaceHeaders(bool isContinueFromPopup);
    std::vector<std::string> cards; // power-up cards that the player has chosen for the race; kept for further attempts
    // The game mode before the player accepted an invitation or continued a race. The menus return to it if that race doesn't start.
    std::optional<GameMode> modeBefore;
    void ResetRaceState();
    void InitializeManager(const std::string& url);
    void DropManager();
    void LeaveRaceSocket();
    void LeaveRunningRace();
    void FollowLeftRace();
    void RememberEndOfRace();
    static void ForgetEndOfRace(); // call this when a new race begins, since its room may have the same name
    void ListenConnectionEvents();
    void OnConnectFailed(bool isContinueFromPopup);
    void PutOffRace();
    void OnConnected();
    void CheckInitialLatency(); // sends ten pings, then asks the server whether the latency is good enough
    void OnInitialLatencyChecked();
    void StartLatencyLoop(); // replaces a loop that is still running
    void PingInRace(int loop);
    // While the connection is down, `Send` keeps the message for later and `SendVolatile` drops it. Without a race, both do nothing.
    template <class... Reply> void Send(Name event, Value::List values, Reply... onReply) {
        if (_socket) _socket->Emit(event, std::move(values), std::move(onReply)...);
    }
    template <class... Reply> void SendVolatile(Name event, Value::List values, Reply... onReply) {
        if (_socket) _socket->EmitVolatile(event, std::move(values), std::move(onReply)...);
    }
    void DelayAction(RoutineHandle& handle, float seconds, Action action); // replaces an action that is still waiting in the handle

    SocketOptions options;
    std::map<std::string, std::string> requestHeaders; // sent with every handshake
    std::shared_ptr<SocketManager> manager;            // the connection to the latest server address
    std::shared_ptr<Socket> _socket, _socket_ManageFriends;
    std::map<std::string, std::vector<std::function<void(const Parameter&)>>> _listeningEvents;
    RoutineHandle _delayedAction; // time limit of the initial latency check; later the delay before a lost connection is shown
    RoutineHandle _reconnectDelay, _latencyDelay, _matchFoundDelay, _resultDelay, _quitDelay, _pingDummyRoutine;
    static constexpr uint8_t Initial_LatencyCheck_Count = 10;
    uint8_t initialLatencyCheckedCount = 0;
    float initialPingTimeForMultiplePings = 0; // sum of the initial pings in seconds
    float LATENCY_CHECK_DELAY_TIME = 1;        // s
    int latencyLoop = 0;                       // number of the current ping loop; answers to earlier loops are ignored

    // ---- from the matchmaking to the start ----
    void OnRegister(const std::string& id, const MMData& data, int scoreInterval, const SocketReply& reply);
    void CheckAndShowMatchMakingScreen();
    void OnMatching(const MMData& data);
    void OnPrivateRoom(const std::string& room);
    void OnPrivateHostChanged(const MMData& data, const std::string& playerId);
    void OnMatchFound(const std::string& room, const std::string& baseMap, const std::string& track, int laps, const std::string& name);
    void SetTrack(const std::string& baseMap, const std::string& track, int laps, const std::string& name, int beachPropsSlot);
    void EndMatching();
    void ReplyToMatchFound();
    void OnRoomExpired(const std::string& message);
    void OnClosedByServer(const std::string& message);
    void OnServerError(const RaceServerError& error);
    void OnCarSoldOut(const std::string& data);
    void AskForBet(const std::string& bet);
    void OnSpawn(const std::string& json, int active);
    void AddOpponentDataToList(PlayersData player);
    void CheckAndLoadGameScene();
    void LoadGameScene();
    void OnGameSceneLoaded();
    void OnGameSceneFailed(const std::string& message);
    Routine TellDownloadProgress();
    void OnCarsLoadedAcknowledged(const std::string& json);
    void OnShowIntro(int maxTime, float introTime, int startedBefore);
    void OnStartRace(int maxTime, int time, const std::vector<int>& lapTimes, const std::optional<StartRaceData>& data);
    void OnRaceTimeReduced(int time);

    // Messages that end the race can arrive while its scene is still loading. They wait here until the scene is ready.
    std::string closeConnectionWhenSceneLoading; // the server's reason for closing the connection
    Action whenSceneLoaded;                      // shows the result or the reason why there is none

    // ---- the race and its end ----
    void ListenRaceEndEvents();
    void OnPositions(const std::string& record);
    void OnPositionsElimination(const std::string& record, const std::vector<float>& distances);
    void OnOpponentPowerUp(int joinOrder, int listIndex, const std::string& type, int slotId);
    void OnTrafficRequested(const Value& ignored, const SocketReply& reply);
    void EmitToServerAfterRaceComplete();
    void OnRaceCompleteAcknowledged(const UserRaceCompletedAckData& data);
    void OnRacerCompleted(int joinOrder, float time);
    void OnEliminated(const std::vector<RaceCompletedPlayers>& finishers, const std::string& powerUpsByRacer);
    void OnAlreadyCompleted(const RaceCompletedData& data);
    void OnNoResult(const std::string& message);
    void OnFinalResult(const FinalResultData& result);
    void ShowResultOfRace(const FinalResultData& result);
    void ShowResultAfter(float seconds, bool wasWaiting);
    void ShowResultOverMenus(const FinalResultData& result);
    // Ends the race and shows the message. Closing the message takes the player back to the menus.
    void EndRaceWithMessage(const std::string& message, const std::string& title, const std::string& button);

    TrafficSendData trafficSendData;
    float dPercent = 0, rPercent = 0, tPercent = 0; // final scores in %: drift, airborne, near miss
    std::array<float, 6> previousExtraScore{};      // last values sent: drift, airborne, near miss, track point, damage to body and tyres
    bool lapCompletionAckReceived = true;

    // ---- lost connections ----
    void ChangeHeadersForNetworkReconnection();
    void OnReconnecting();
    void OnDisconnected();
    void OnStillDisconnected();
    void OnReconnected();
    void TellReconnected();
    void OnReconnectAcknowledged(const UserReconnectData& data);
    void UpdateActiveRacers(const std::vector<int>& inactive);
    void CountCompletedPlayers(const std::vector<LapData>& laps);
    void RepairAfterReconnection(const UserReconnectData& data);
    void OnOpponentDisconnected(int joinOrder, int active);
    void FollowOpponentDisconnected(int joinOrder);
    void OnOpponentReconnected(const std::string& json, int active);
    void FollowOpponentReconnected(int joinOrder);
    void OnSpawnReconnect(const SpawnReconnectData& data);

    // ---- friends ----
    void SetHeadersFor_FriendsList();
    void ListenFriendsEvents();
    void SetFriendsRegistered(bool isRegistered);
    void OnChatRequested(int userId, const SocketReply& reply);
    static void LogFriendsRequest(const std::string& event, const Value::List& parameters);
    static void LogFriendsReply(const std::string& event, const char* what, const Value& reply);
    int StartFriendsCountdown(Action onTimeOut); // starts the time limit of a request and returns the request's number
    bool EndFriendsCountdown(int request);       // false: the request has already timed out
    // Calls either `onReply` or `onFailure`, and only once.
    template <class T> void AskFriendsServer(const std::string& event, const Value::List& parameters, Action onFailure, std::function<void(const T&)> onReply) {
        if (!isFriendsSocketActive || !_socket_ManageFriends) return onFailure ? onFailure() : void();
        const int request = StartFriendsCountdown(std::move(onFailure));
        LogFriendsRequest(event, parameters);
        _socket_ManageFriends->EmitVolatile(event, parameters, [this, request, onReply](const T& reply) {
            if (EndFriendsCountdown(request)) onReply(reply);
        });
    }
    static constexpr float friendsRetryDelay = 2; // s
    std::set<int> friendsRequests;                // numbers of the requests that have no reply yet
    int lastFriendsRequest = 0;

    // ---- shared helpers ----
    static void RemoveTimers(std::initializer_list<TimerEventType> timers);
    static std::string TimerOfLeftRace() { return TimerKey(TimerEventType::MultiplayerRaceCompletionTimer, "Left"); }
    static void HideLoading();
    void LeaveMatchMaking();                                        // also closes the connection
    static void LogMatchMaking(const std::string& what);            // for analytics
    static std::vector<std::string> Split(const std::string& text); // at "|"
};

} // namespace zento
