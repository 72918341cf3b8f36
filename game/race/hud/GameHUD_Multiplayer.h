#pragma once
#include "game/core/RaceState.h"
#include "game/core/ui/Screen_Base.h"
#include "game/multiplayer/RaceRecords.h"
#include "game/race/CheckPointLoop.h"
#include "game/race/PlayerPosition.h"
#include "game/race/hud/RaceClock.h"
#include "game/race/hud/RaceInstruments.h"
#include "game/race/hud/RaceIntervals.h"
#include "game/race/hud/RaceMiniMap.h"
#include "game/race/hud/RaceRanking.h"

#include <map>

// SinglePlayerStart.h contains an overview of this folder.

namespace engine {
class WorldText;
}

namespace zento {

class BaseWeaponHandler;
class EmojiTaunt;

// The HUD of a multiplayer race. It ranks the racers, and shows the ranking, the map, the instruments, the remaining time and the weapon.
// Racers are identified by their join order (`jo`).
class GameHUD_Multiplayer : public Screen_Base {
public:
    std::vector<std::shared_ptr<PlayerPosition>> playerPositions; // the racers, sorted by rank
    int playersTrackPointIndex = 0;                               // index of the local racer's next checkpoint
    int playerRank = 0;                                           // rank of the local racer, starting at 1
    CheckPointLoop checkPoints;
    Ref<BaseWeaponHandler> baseWeaponHandler; // weapon of the local car
    Ref<SceneObject> bulletBtn_GO, carHealthBar_GO;
    Ref<EmojiTaunt> emojiTaunt;

    // ---- the racers ----
    // Adds a racer to the ranking. `placeLabel` is the text above the car that shows the rank; it can be null.
    void AddPlayer(const std::string& id, const std::string& name, int joinOrder, SceneObject* car, WorldText* placeLabel);
    void AddFinishersWhoLeft();                   // adds the racers who finished and left before the local player rejoined the race
    void InitializeRankingSystem();               // shows the ranking and the map; call this when all racers have been added
    void InitializeAfterAppCloseReconnection();   // prepares the ranking for a player who restarted the game after finishing the race
    void OnUserReconnectedGetTrackPointIndices(); // call this when the local player has reconnected
    void OpponentDisconnected(int jo, const std::string& id);
    void OnOpponentReconnected(const std::string& id, const std::string& name, int jo, SceneObject* car, WorldText* placeLabel);

    // ---- their progress ----
    void UpdateLapData(const LapData& data);           // stores a racer's lap and finish time, which the server has sent
    void UpdateLapData(int jo, float rc_t, int l_c);   // the same; `rc_t` is the finish time in seconds (0 before the finish), `l_c` the lap
    void GetDistanceFromStart(float distance, int jo); // stores (not gets) the distance that a racer has driven, in metres
    void CheckAndUpdatePlayersTrackPoint();            // updates the next checkpoint and the lap of all racers; call this in every frame
    void CheckAndUpdateTrackPointIndex(int jo);        // finds a racer's next checkpoint again, from the position of the car
    void AddToTrackPointsRetrieveList(int jo);         // requests that a racer's next checkpoint is found again when their position arrives
    // Finds a racer's next checkpoint if that was requested. Call this when a position has arrived. `trackPointIndex` is the checkpoint that the
    // racer reports, or -1 to find it from the position of the car.
    void CheckAndUpdateTrackPointIndexAfterUpdatePosition(int jo, int trackPointIndex);
    // Corrects a racer's next checkpoint and lap if they differ too much from what the racer reports. `lap` is 0 if the racer doesn't report it.
    void CorrectProgress(int jo, int trackPointIndex, int lap);

    // ---- the ranking ----
    void CalculatePlayerRanking();
    void InitializeForSpectateScreen(); // updates the ranking before WaitingForResultScreen shows it
    // Returns true if `racer` must be ranked behind `other`, and false if the two can keep their order.
    static bool IsBehind(const PlayerPosition& racer, const PlayerPosition& other);
    void SetAsPlayerCompletedTheRace(int& rank); // ends the local player's race; `rank` becomes their rank, or -1 if they aren't in the ranking
    // Sorts the racers when the local player has finished. `finishers` are in the order in which they finished.
    void OnRaceCompleteAcknowledgementReceivedSorting(const std::vector<RaceCompletedPlayers>& finishers);
    // Sorts the racers when the local player has restarted the game after finishing the race.
    void OnRaceCompleteAcknowledgementReceivedSorting(const std::vector<LapData>& laps);
    void TransferDataToPreResultScreenAndShow(Vector2 minimapAnchor); // opens WaitingForResultScreen

    // ---- the clock ----
    void UpdateRaceTimer(); // starts the clock with the remaining time that the server has sent
    void StopTimerudio();   // stops the warning sound

    // ---- what the racers do ----
    void PowerUpsIconDisplayer(int jo, PowerUpType type);
    void PlayersPingVisualization(int jo, int ping); // marks racers with a slow connection; `ping` is in milliseconds
    void EnableEmoji(int jo, int emojiID);
    void DisableEmoji(int jo);
    void UpdateEmojiCheckPointTransform(int index); // lets the emojis float above the road that leads to this checkpoint
    void ResetToNormalSize();                       // ends the animations in the ranking
    void CheckAndRegisterPoliceCarMiniMapIcons();

    // ---- the local car ----
    void NitrousChangeSpeedometer(int type); // `type` is 0 if no nitrous is used
    // Shows the ammunition. `timerToCoolDown` is the time in seconds until the weapon can fire again. `setActive` is ignored.
    void UpdateBulletCounterUI(int bulletInMag, int ammoCount, bool setActive, float timerToCoolDown);
    void SetBulletButtonState();           // shows the ammunition counter
    void DamagePlayerHealth(float health); // updates the health bar
    void OnClickShoot();
    void MoveCameraStart(); // the player has begun to turn the camera with a finger
    void MoveCameraStop();
    SceneObject* GetCrossHairUIParent() const { return crossHairUIParent; }
    UiRect* GetCrossHairUIImage() const { return crossHairUIImage; }

    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override {} // multiplayer races can't be paused
    void Describe(Fields& fields) override;
    void Created() override;
    void Activated() override;
    void FirstFrame() override;
    void Frame() override;
    void Deactivated() override;
    void Destroyed() override;

private:
    // ---- GameHUD_MultiplayerRanking.cpp ----
    int IndexOf(int jo) const;               // index in playerPositions; -1 if there is no such racer
    PlayerPosition* FindRacer(int jo) const; // returns null if there is no such racer
    bool IsLocal(const PlayerPosition& racer) const;
    void InstantiatePlayerItems();
    void SetUpTrack();
    void GamePlayUIAnimation();
    void ApplyLapData(PlayerPosition& racer, const LapData& data);
    void UpdateProgress(PlayerPosition& racer);
    void StartNextLap(PlayerPosition& racer);
    void ShowConnectionStatus(int jo, bool isConnected);
    void MarkRowAsFinished(int jo);
    void UpdateMiniMapIcons();

    // ---- GameHUD_MultiplayerClock.cpp ----
    void OnRaceTimerTick(int secondsLeft);
    void ShowTimeUntilElimination(int secondsLeft);
    void StartEliminationWarning();
    void ShowTimeLeft(int secondsLeft);
    void OpenTimeLeftPanel();
    void OnRaceTimeOut();
    void StopTimeWarning();

    void UpdateRace();
    void UpdateWeapon();
    void ReloadMag(); // hides the reloading animation
    void ShowBulletCoolDown(bool isShown);
    void CallAfterCoolDown(float seconds, const Action& action);

    // ---- the ranking ----
    Ref<RaceRanking> ranking;
    Ref<RaceMiniMap> miniMap;
    Ref<RaceInstruments> instruments;
    std::map<int, LapData> playersLapData;               // data of racers who haven't been added yet, by join order
    std::vector<int> trackPointToBeUpdatedPlayerIndices; // join orders of the racers whose next checkpoint must be found again
    RaceIntervals intervals{1};                          // the rows of the ranking move once per second
    bool hasRows = false;                                // true once the rows of the ranking exist
    bool shown = false;                                  // true once the screen has been visible in this race
    Sequence slideIn;                                    // animation in which the map and the ranking appear

    // ---- the clock ----
    Ref<Label> gameTimer, timeLeft, timeLeftTitle, timeLeftElimination_text;
    Ref<SceneObject> timeLeft_GO, timeLeftElimination_GO, lapPlate;
    Ref<UiRect> timeLeft_Rect;
    float blinkFactor = 0;          // state of PulseClock; 0 while there is enough time left
    bool isTimeLeftON = false;      // true while the player is warned that little time is left
    Sequence eliminationTimerColor; // lets the time until the next elimination flash
    WarningSound timerEndAudio;

    // ---- the local car ----
    Ref<SceneObject> nitrousButton, nitrousBar, crossHairUIParent;
    Ref<SceneObject> missionRow; // template for the rows of the missions panel
    std::vector<Ref<SceneObject>> objectsToDisableForAIControls;
    Ref<UiRect> crossHairUIImage;
    Ref<Label> bulletsInMagText, totalBulletsText;
    Ref<SceneObject> bulletCounterText;
    Ref<Picture> bulletCoolDown, playerHealthBar, playerHealthBarGlow;
    bool canReloadBullets = false; // true during the reloading animation
    Sequence coolDown;             // waits until the weapon is ready
};

} // namespace zento
