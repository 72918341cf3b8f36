#pragma once
#include "game/core/RaceState.h"
#include "game/core/ui/Screen_Base.h"
#include "game/multiplayer/RaceRecords.h"
#include "game/race/CheckPointLoop.h"
#include "game/race/PlayerPosition.h"
#include "game/race/RaceClock.h"
#include "game/race/RaceInstruments.h"
#include "game/race/RaceIntervals.h"
#include "game/race/RaceMiniMap.h"
#include "game/race/RaceRanking.h"

#include <map>

namespace engine {
class WorldText;
}

namespace zento {

class BaseWeaponHandler;
class EmojiTaunt;

// The screen of a race against others: instruments, places, the map and the race's clock.
class GameHUD_Multiplayer : public Screen_Base {
public:
    std::vector<std::shared_ptr<PlayerPosition>> playerPositions; // by place
    int playersTrackPointIndex = 0;                               // the local racer's checkpoint
    int playerRank = 0;
    CheckPointLoop checkPoints;
    Ref<BaseWeaponHandler> baseWeaponHandler; // the local car's
    Ref<SceneObject> bulletBtn_GO, carHealthBar_GO;
    Ref<EmojiTaunt> emojiTaunt;

    // ---- places ----
    void AddPlayer(const std::string& id, const std::string& name, int joinOrder, SceneObject* car, WorldText* placeLabel);
    void AddFinishersWhoLeft();
    void InitializeRankingSystem();
    void UpdateLapData(const LapData& data);
    void UpdateLapData(int jo, float rc_t, int l_c);
    void SetAsPlayerCompletedTheRace(int& rank);       // -1: it is not there
    void GetDistanceFromStart(float distance, int jo); // keeps it
    void OpponentDisconnected(int jo, const std::string& id);
    void OnOpponentReconnected(const std::string& id, const std::string& name, int jo, SceneObject* car, WorldText* placeLabel);
    void OnUserReconnectedGetTrackPointIndices();
    void InitializeAfterAppCloseReconnection();
    void AddToTrackPointsRetrieveList(int jo);
    void CheckAndUpdateTrackPointIndexAfterUpdatePosition(int jo, int trackPointIndex); // -1: to be looked for
    void CorrectProgress(int jo, int trackPointIndex, int lap);                         // with what the racer says; 0: no lap is told
    void CheckAndUpdateTrackPointIndex(int jo);
    void InitializeForSpectateScreen();
    void CheckAndUpdatePlayersTrackPoint();
    void CalculatePlayerRanking();
    static bool IsBehind(const PlayerPosition& racer, const PlayerPosition& other); // though it was ahead so far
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
    SceneObject* GetCrossHairUIParent() const { return crossHairUIParent; }
    UiRect* GetCrossHairUIImage() const { return crossHairUIImage; }

    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override {} // a race goes on
    void Describe(Fields& fields) override;
    void Created() override;
    void Activated() override;
    void FirstFrame() override;
    void Frame() override;
    void Deactivated() override;
    void Destroyed() override;

private:
    // GameHUD_MultiplayerRanking.cpp
    int IndexOf(int jo) const; // in the table; -1: not there
    PlayerPosition* Racer(int jo) const;
    bool IsLocal(const PlayerPosition& racer) const;
    void InstantiatePlayerItems();
    void SetUpTrack();
    void GamePlayUIAnimation();
    void ApplyLapData(PlayerPosition& racer, const LapData& data);
    void Advance(PlayerPosition& racer);
    void ShowConnected(int jo, bool isConnected);
    void ShowFinished(int jo);
    void UpdateMiniMapIcons();

    // GameHUD_MultiplayerClock.cpp
    void OnRaceTimer(int secondsLeft);
    void ShowEliminationTime(int secondsLeft);
    void ShowTimeLeft(int secondsLeft);
    void OnRaceTimeOut();
    void EndWarning();

    void UpdateRace();
    void UpdateWeapon();
    void ReloadMag();
    void ShowBulletCoolDown(bool isShown);

    Ref<RaceRanking> ranking;
    Ref<RaceMiniMap> miniMap;
    Ref<RaceInstruments> instruments;
    std::map<int, LapData> playersLapData;               // of racers who are not there yet, by join order
    std::vector<int> trackPointToBeUpdatedPlayerIndices; // join orders whose checkpoint has to be looked for
    RaceIntervals intervals{1};                          // s between moves of the rows
    bool hasRows = false;
    bool shown = false; // once in this race
    Sequence sq;

    Ref<Label> gameTimer, timeLeft, timeLeftTitle, timeLeftElimination_text;
    Ref<SceneObject> timeLeft_GO, timeLeftElimination_GO, lapPlate;
    Ref<UiRect> timeLeft_Rect;
    float blinkFactor = 0;
    bool isTimeLeftON = false; // the panel, or the warning before an elimination
    Sequence eliminationTimerColor;
    WarningSound timerEndAudio;

    Ref<SceneObject> nitrousButton, nitrousBar, crossHairUIParent, missionRow;
    std::vector<Ref<SceneObject>> objectsToDisableForAIControls;
    Ref<UiRect> crossHairUIImage;
    Ref<Label> bulletsInMagText, totalBulletsText;
    Ref<SceneObject> bulletCounterText;
    Ref<Picture> bulletCoolDown, playerHealthBar, playerHealthBarGlow;
    bool canReloadBullets = false; // the cool-down runs
    Sequence coolDown;
};

} // namespace zento
