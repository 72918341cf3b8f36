#pragma once
#include "engine/net/SocketIo.h"
#include "engine/time/Routine.h"
#include "game/Game.h"
#include "game/core/RaceState.h"
#include "game/multiplayer/FriendRecords.h"
#include "game/multiplayer/RaceRecords.h"

#include <map>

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
class MySocketManager : public Component {
public:
    static inline Ref<MySocketManager> instance;

    // ---- the race ----
    MultiplayerRaceDetails raceDetails;
    bool isPrivateRaceHost = false;
    std::string private_betAmount, private_betCurrency;
    int maxPlayers = 0; // of the room
    bool powerUps = false; // allowed in the private race
    std::string unit_id; // the car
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
    float raceStartedTime = 0, raceStartTimeApprox = 0, raceCompletedTime = 0; // s; the first two in real time
    int nextEliminationTime = 1000; // s left on the race's clock
    int extraScoreSendTime = -1;    // s between reports of progress; negative: none
    int trackDownloadedPercent = 0;
    std::string missionDataFinal;   // JSON, sent with the end of the race
    std::string tournamentTitle;
    UserRaceCompletedAckData tempEliminationackData;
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
    void StartMultiplayerRace(bool isContinueFromPopup); // once more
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
    void EmitEmojiData(int emojiId);
    void SendAbilityUsageData(const std::string& data);
    void EmitGeneralMessage(const std::string& message);
    void SendOpponentCloseConnectionEvent(int joinOrder);

    // ---- friends ----
    bool isFriendsSocketActive = false; // the server knows this player
    Event<bool> socialRegister;         // that has changed
    void Connect_FriendsList_Socket();
    void Emit_ManageFriends_SingleEvents(const std::string& event, std::function<void(bool)> onComplete, Value::List parameters);
    // A time-out, or a player whom the server does not know, ends in `onFailure` after the retries.
    template <class T>
    void Emit_ManageFriends_SingleEvent_ResponseData(const std::string& event, std::function<void(bool, const T&)> onComplete, Action onFailure,
                                                     uint8_t retryCount, Value::List parameters);
    template <class T>
    void GetFriendsList(const std::string& event, std::function<void(const Friends_ListData<T>&)> onComplete, Action onRetry, Value::List parameters);
    void EmitInviteReject(const std::string& invitedRoomId, std::function<void(bool)> onComplete);
};

} // namespace zento
