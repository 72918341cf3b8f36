#pragma once
#include "game/core/RaceState.h"
#include "game/core/ui/Screen_Base.h"
#include "game/multiplayer/RaceRecords.h"
#include "game/race/PlayerPosition.h"

#include <map>

namespace engine { class WorldText; }

namespace zento {

class BaseWeaponHandler;

// The screen of a race against others: instruments, places, the map and the race's clock.
class GameHUD_Multiplayer : public Screen_Base {
public:
    std::vector<std::shared_ptr<PlayerPosition>> playerPositions; // by place
    int playersTrackPointIndex = 0; // the local racer's checkpoint
    int playerRank = 0;
    Ref<BaseWeaponHandler> baseWeaponHandler; // the local car's
    Ref<SceneObject> bulletBtn_GO, carHealthBar_GO;

    // ---- places ----
    void AddPlayer(const std::string& id, const std::string& name, int joinOrder, SceneObject* car, WorldText* placeLabel);
    void InitializeRankingSystem();
    void UpdateLapData(const LapData& data);
    void UpdateLapData(int jo, float rc_t, int l_c);
    void SetAsPlayerCompletedTheRace(int& rank); // -1: it is not there
    void GetDistanceFromStart(float distance, int jo); // keeps it
    void OpponentDisconnected(int jo, const std::string& id);
    void OnOpponentReconnected(const std::string& id, const std::string& name, int jo, SceneObject* car, WorldText* placeLabel);
    void OnUserReconnectedGetTrackPointIndices();
    void InitializeAfterAppCloseReconnection();
    void AddToTrackPointsRetrieveList(int jo);
    void CheckAndUpdateTrackPointIndexAfterUpdatePosition(int jo, int trackPointIndex); // -1: to be looked for
    void CheckAndUpdateTrackPointIndex(int jo);
    void InitializeForSpectateScreen();
    void CheckAndUpdatePlayersTrackPoint();
    void CalculatePlayerRanking();
    void OnRaceCompleteAcknowledgementReceivedSorting(const std::vector<RaceCompletedPlayers>& finishers);
    void OnRaceCompleteAcknowledgementReceivedSorting(const std::vector<LapData>& laps); // back in a race that was finished before
    void TransferDataToPreResultScreenAndShow(Vector2 minimapAnchor);

    // ---- the clock ----
    void UpdateRaceTimer();
    void StopTimerudio();

    // ---- what the racers do ----
    void PowerUpsIconDisplayer(int jo, PowerUpType type);
    void PlayersPingVisualization(int jo, int ping); // ms
    void EnableEmoji(int jo, int emojiID);
    void DisableEmoji(int jo);
    void NitrousChangeSpeedometer(int type);
    void UpdateBulletCounterUI(int bulletInMag, int ammoCount, bool setActive, float timerToCoolDown);
    void DamagePlayerHealth(float health);
    void SetBulletButtonState();
    void OnClickShoot();
    void MoveCameraStart();
    void MoveCameraStop();
    void ResetToNormalSize();
    void CheckAndRegisterPoliceCarMiniMapIcons();
    void UpdateEmojiCheckPointTransform(int index);
    SceneObject* GetCrossHairUIParent() const;
    UiRect* GetCrossHairUIImage() const;
};

} // namespace zento
