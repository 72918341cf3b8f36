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

// How far a race against others has come; the race server is told the number.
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

// The client of the race server and of the friends' server, and the state of the current race against others.
class MySocketManager : public Component, public RaceServerEvents {
public:
    static inline Ref<MySocketManager> instance;

    // ---- the race ----
    MultiplayerRaceDetails raceDetails;
    bool isPrivateRaceHost = false;
    std::string private_betAmount, private_betCurrency;
    int maxPlayers = 0;    // of the room
    bool powerUps = false; // allowed in the private race
    std::string unit_id;   // the car
    uint8_t car_type = 0;
    std::string Player_Id, playerName, pic_url;
    int player_JoinOrder = 0; // the local racer's; 0 is a racer's too
    std::string roomId;       // empty: none
    std::string mapName;      // as shown
    MultiplayerScreenStatus screenStatus = MultiplayerScreenStatus::None;
    uint8_t isDisconnected = 0; // 1: the line is back, but the server has not answered yet; 2: it is lost
    bool isRegistered = false;
    int activePlayers = 0, raceCompletedPlayersCount = 0;
    bool canShowQuitRaceButton = true; // while waiting for the result

    int raceTime = 0, maxRaceTime = 0; // s
    double raceStartedTime = 0;        // s of real time: a float has too few digits after a day
    float raceStartTimeApprox = 0;     // s of real time
    float raceCompletedTime = 0;       // s
    int nextEliminationTime = 1000;    // s left on the race's clock
    int extraScoreSendTime = -1;       // s between reports of progress; negative: none
    int trackDownloadedPercent = 0;
    std::string missionDataFinal; // JSON, sent with the end of the race
    std::string tournamentTitle;
    int answeredPings = 0; // since the server's approval
    UserRaceCompletedAckData tempEliminationackData;
    bool hasWonElimination = false;          // by the server's verdict; the places known here may be old
    std::map<int, PlayersData> _playersData; // by join order

    int eventId() const { return raceDetails.event_id; }
    const std::string& raceTitle() const { return raceDetails.title; }
    int GetRaceMode() const { return raceDetails.mode; } // as the race server counts
    bool isUserDisconnected() const { return isDisconnected != 0; }
    bool IsAssetsDownloading() const {
        return screenStatus == MultiplayerScreenStatus::WaitingToLoadTheGameScene || screenStatus == MultiplayerScreenStatus::WaitingToLoadCars;
    }
    const PlayersData* GetPlayersData() const; // the local player's
    std::string nameOfPlayer(int joinOrder, const std::string& defaultName = "") const;
    std::string Pid(int joinOrder) const;
    int IsNFTUser(int joinOrder) const; // the racer's badge, from 1; 0: none
    bool UpdatePlayerPremiumStaus(int joinOrder) const;
    void ChangeStatusToInActive(int joinOrder);
    void UpdateScreenStatus(MultiplayerScreenStatus status) { screenStatus = status; }

    // ---- to it and out of it ----
    void StartMultiplayerRace(const MultiplayerRaceDetails& details, bool isContinueFromPopup, bool isPRHost);
    void StartMultiplayerRace(bool isContinueFromPopup);                                              // once more
    void AcceptInvitation(const MultiplayerRaceDetails& details, const std::string& room);            // on whatever screen it came
    void ContinueRace(const MultiplayerRaceDetails& details);                                         // after the game was closed
    static void LeaveMatchMakingScreen();                                                             // when it is shown
    void Set_PrivateRace_HostVariables(const std::string& betDetails, int maxPlayers, bool powerUps); // "100 ZC"
    virtual void CloseSocketConnection();
    void ExitMultiplayer(); // to the choice of a mode
    void HighPingCloseSocketConnection(const std::string& message);

    // Named events of the matchmaking: "Register", "PlayersJoined", "MatchFound".
    void RegisterCustomAction(const std::string& key, std::function<void(const Parameter&)> action);
    void TriggerEvent(const std::string& key, const Parameter& parameter, bool remove);
    void RemoveEvent(const std::string& key);
    void RemoveMatchingEvent();

    // ---- what the race tells the server ----
    void EmitAfterAllPlayersCarsLoaded();
    virtual void EmitToServerAfterIntroComplete();
    void ListenUpdatePositionEvent(); // to what the others do
    void CacheRaceStartedTime();      // the clock runs from now
    virtual void SendPositionData(const std::string& record);
    void SendPositionDataElimination(const std::string& record, float distance);
    virtual void EmitExtraScorePercentages(float drift, float airborne, float nearMiss, int trackPointIndex);
    virtual void EmitOnPowerUpCollection(PowerUpType type, int listIndex, int slotId);
    virtual void EmitPoliceTarget(int policeId, int joinOrder, float maxSpeed);
    virtual void EmitICarFX(int kind, int isOn); // 0 invisibility, 1 road flames, 2 and 3 nitrous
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
    static bool HasEnded(const std::string& room); // for this player, whatever the server has heard of it
    void EmitEmojiData(int emojiId);
    void SendAbilityUsageData(const std::string& data);
    void EmitGeneralMessage(const std::string& message);
    void SendOpponentCloseConnectionEvent(int joinOrder);

    // ---- friends ----
    bool isFriendsSocketActive = false; // the server knows this player
    bool isLoginOver = false;           // it doesn't any more
    Event<bool> socialRegister;         // that has changed
    void Connect_FriendsList_Socket();
    void Emit_ManageFriends_SingleEvents(const std::string& event, std::function<void(bool)> onComplete, Value::List parameters);
    // A time-out, or a player whom the server does not know, ends in `onFailure` after the retries.
    template <class T> void Emit_ManageFriends_SingleEvent_ResponseData(const std::string& event, std::function<void(bool, const T&)> onComplete,
                                                                        Action onFailure, uint8_t retryCount, Value::List parameters) {
        const auto again = [this, event, onComplete, onFailure, retryCount, parameters] {
            if (retryCount == 0) return onFailure ? onFailure() : void();
            const auto retry = WhileThere(this, [this, event, onComplete, onFailure, retryCount, parameters] {
                Emit_ManageFriends_SingleEvent_ResponseData<T>(event, onComplete, onFailure, uint8_t(retryCount - 1), parameters);
            });
            CallAfterReal(friendsRetryDelay, retry);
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
    // A handler of the sockets.
    template <class... Values> std::function<void(Values...)> To(void (MySocketManager::*handle)(Values...)) {
        return [this, handle](Values... values) { (this->*handle)(std::forward<Values>(values)...); };
    }

    // ---- the line ----
    void ConnectToSocket(bool isContinueFromPopup);
    void SetRaceHeaders(bool isContinueFromPopup);
    std::vector<std::string> cards;     // chosen for the race, however often it is tried
    std::optional<GameMode> modeBefore; // of the menus, which go on in it when nothing comes of an invitation or a continued race
    void ResetRaceState();
    void InitializeManager(const std::string& url);
    void DropManager();
    void LeaveRaceSocket();
    void LeaveRunningRace();
    void FollowLeftRace();
    void RememberEndOfRace();
    static void ForgetEndOfRace(); // another begins, perhaps in a room of the same name
    void ListenConnectionEvents();
    void OnConnectFailed(bool isContinueFromPopup);
    void PutOffRace();
    void OnConnected();
    void CheckInitialLatency(); // the gate: ten pings, then the server's approval
    void OnInitialLatencyChecked();
    void StartLatencyLoop(); // in place of one that still runs
    void PingInRace(int loop);
    // Kept over lost lines, or dropped when there is none. Nothing happens without a race.
    template <class... Reply> void Send(Name event, Value::List values, Reply... onReply) {
        if (_socket) _socket->Emit(event, std::move(values), std::move(onReply)...);
    }
    template <class... Reply> void SendVolatile(Name event, Value::List values, Reply... onReply) {
        if (_socket) _socket->EmitVolatile(event, std::move(values), std::move(onReply)...);
    }
    void DelayAction(RoutineHandle& handle, float seconds, Action action); // in place of what the handle still waits for

    SocketOptions options;
    std::map<std::string, std::string> requestHeaders; // of every handshake
    std::shared_ptr<SocketManager> manager;            // of the latest address
    std::shared_ptr<Socket> _socket, _socket_ManageFriends;
    std::map<std::string, std::vector<std::function<void(const Parameter&)>>> _listeningEvents;
    RoutineHandle _delayedAction; // guards the gate, then what follows a loss
    RoutineHandle _reconnectDelay, _latencyDelay, _matchFoundDelay, _resultDelay, _quitDelay, _pingDummyRoutine;
    static constexpr uint8_t Initial_LatencyCheck_Count = 10;
    uint8_t initialLatencyCheckedCount = 0;
    float initialPingTimeForMultiplePings = 0; // s, all together
    float LATENCY_CHECK_DELAY_TIME = 1;        // s
    int latencyLoop = 0;                       // answers to an older one are no news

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

    // What the server said while the race's scene was loading.
    std::string closeConnectionWhenSceneLoading;
    Action whenSceneLoaded;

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
    void EndRaceWithMessage(const std::string& message, const std::string& title, const std::string& button); // and leave it

    TrafficSendData trafficSendData;
    float dPercent = 0, rPercent = 0, tPercent = 0; // drifts, flights and near misses, at the end
    std::array<float, 6> previousExtraScore{};      // as last sent: drift, airborne, near miss, track point, damage of body and tyres
    bool lapCompletionAckReceived = true;

    // ---- lost lines ----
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
    int StartFriendsCountdown(Action onTimeOut); // one for each request
    bool EndFriendsCountdown(int request);       // false: it is over
    // Either the reply or the failure comes, once.
    template <class T> void AskFriendsServer(const std::string& event, const Value::List& parameters, Action onFailure, std::function<void(const T&)> onReply) {
        if (!isFriendsSocketActive || !_socket_ManageFriends) return onFailure ? onFailure() : void();
        const int request = StartFriendsCountdown(std::move(onFailure));
        LogFriendsRequest(event, parameters);
        _socket_ManageFriends->EmitVolatile(event, parameters, [this, request, onReply](const T& reply) {
            if (EndFriendsCountdown(request)) onReply(reply);
        });
    }
    static constexpr float friendsRetryDelay = 2; // s
    std::set<int> friendsRequests;                // still waiting
    int lastFriendsRequest = 0;

    // ---- what all of these use ----
    static void RemoveTimers(std::initializer_list<TimerEventType> timers);
    static std::string TimerOfLeftRace() { return TimerKey(TimerEventType::MultiplayerRaceCompletionTimer, "Left"); }
    static void HideLoading();
    void LeaveMatchMaking();                                        // and the connection
    static void LogMatchMaking(const std::string& what);            // for analytics
    static std::vector<std::string> Split(const std::string& text); // at "|"
};

} // namespace zento
