#pragma once
#include "game/Game.h"
#include "game/online/records/MultiplayerRaceDetails.h"

// What the core calls of the multiplayer race. While it is missing, its `instance` is none.
namespace zento {

// The client of the race server.
class MySocketManager : public Component {
public:
    static inline Ref<MySocketManager> instance;
    std::string roomId; // of the current race
    int player_JoinOrder = 0; // the local racer's
    int activePlayers = 0, raceCompletedPlayersCount = 0;
    int maxRaceTime = 0; // s
    int extraScoreSendTime = -1; // s between reports of progress; negative: none
    virtual void EmitExtraScorePercentages(float /*drift*/, float /*airborne*/, float /*nearMiss*/, int /*trackPointIndex*/) {}
    virtual void EmitAfterLapCompletion(int /*currentLap*/) {}
    virtual void EmitPoliceTarget(int /*policeId*/, int /*joinOrder*/, float /*maxSpeed*/) {}
    virtual void EmitToServerAfterIntroComplete() {}
    std::string missionDataFinal; // JSON, sent with the end of the race
    virtual void EmitMissionsSync(const std::string& /*json*/, Action /*onAcknowledged*/) {}
    virtual void EmitFinalAchievementData(const std::string& /*json*/) {}
    bool isUserDisconnected = false;
    virtual void EmitCarFx(int /*type*/, int /*value*/) {} // "i_car_fx": 0 invisibility, 1 road flames, 2 and 3 nitrous
    virtual int GetRaceMode() const { return 0; } // as the race server counts
    virtual void CloseSocketConnection() = 0;
    virtual void Connect_FriendsList_Socket() {}
    virtual void StartMultiplayerRace(const MultiplayerRaceDetails& /*details*/, bool /*isContinueFromPopup*/, bool /*isPRHost*/) {}
};

} // namespace zento
