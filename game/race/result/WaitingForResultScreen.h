#pragma once
#include "game/core/ui/Screen_Base.h"
#include "game/multiplayer/RaceRecords.h"
#include "game/race/PlayerPosition.h"
#include "game/race/hud/RaceClock.h"

namespace zento {

class GameHUD_Multiplayer;

// Shown in a multiplayer race after the local player has finished, until the result arrives. Shows the ranking and a map. The camera follows
// another racer, whom the player can choose.
//
// The screen shares its racers with GameHUD_Multiplayer. It is set up when two things have happened: the finish was visible for a while, and
// the race server has sent the racers who have finished.
class WaitingForResultScreen : public Screen_Base {
public:
    // Called when the race server has sent the racers who have finished.
    void OnReceiveRaceCompletedEventAcknowledment(const std::vector<RaceCompletedPlayers>& finishers);
    // Called instead if the player has restarted the game after finishing the race.
    void OnReceiveRaceCompletedEventAcknowledment(const std::vector<LapData>& laps);
    void UpdateMethod();    // called in each frame
    void UpdateRaceTimer(); // called when the race server has changed the time of the race

    // These functions update the row of one racer. `index` is the racer's index in GameHUD_Multiplayer::playerPositions. If the racer has no
    // row yet, it is added.
    void UpdatePlayerFinishTimeText(int index, float finishTime);
    void SetConnectionStatus(int index, bool status);
    void AddtoList(int index);

    void UpdatePlayersDisconnectionStatus(bool status); // shows whether the local player is connected
    void OnOpponentDisconnected(int jo);                // call this before the opponent's car is destroyed
    void OnClick_QuitButton();

    void OnReceiveMessage(const Parameters& message) override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override {}
    void Describe(Fields& fields) override;
    void Destroyed() override { timerElimination.Stop(); }

private:
    // One racer's row in the ranking, and the racer's icon on the map.
    struct PlayersDataUI {
        std::shared_ptr<PlayerPosition> racer;
        Ref<UiRect> bgRect; // the row
        Ref<Label> rankText, playerNameText, finishTimeText, miniMapRankText;
        Ref<Picture> miniMapIcon;
        Ref<SceneObject> disconnectedImage, spectatingEyeImage;
        float sortDirection = 0; // direction in which the row slides. 1: up, -1: down, 0: stays
    };

    // ---- set-up ----
    void ShowHeadline();
    void CheckAndInitialize();
    void Initialize();
    void ShowRaceDetails();

    // ---- rows ----
    void AddDataUI(const std::shared_ptr<PlayerPosition>& racer); // adds a row
    void AddMapIcon(PlayersDataUI& row);
    void MarkLocalRow(PlayersDataUI& row);
    PlayersDataUI* FindOrAddRow(int hudIndex); // returns null if there is no such racer
    bool IsLocal(const PlayersDataUI& row) const;
    void ShowStatus(PlayersDataUI& row);
    void ShowRank(PlayersDataUI& row);

    // ---- map ----
    Vector2 MapPositionOf(Vector3 worldPosition) const; // relative to the middle of the map
    void PlaceFinishLine();
    void PlaceIcon(PlayersDataUI& row);

    // ---- each frame ----
    void UpdateRacers();
    void GetRankValues(); // updates the ranks
    static void UpdateSlideDirection(PlayersDataUI& row);
    void DoTransistion(); // slides the rows to the positions of their ranks
    void MoveRow(PlayersDataUI& row, float y);

    // ---- the racer whom the camera follows ----
    bool CanBeSpectated(const PlayersDataUI& row) const;
    int SpectatedLap() const; // returns 0 if no racer is being watched
    void ChooseSpectatedPlayer();
    void AssignSpectatePlayer(int rowIndex);
    void StopSpectating();
    void OnClickSpectateButton(int rowIndex);
    void EndPauseAfterSpectated() { spectateAssignDelay = pauseAfterSpectated; } // the next racer is chosen in this frame or the next one

    // ---- clock ----
    void TakeOverRaceTimer();
    void OnRaceTimer(int secondsLeft);
    void ShowEliminationTime(int secondsLeft);

    Ref<GameHUD_Multiplayer> hud;
    std::vector<PlayersDataUI> playersDataUI;
    int initializedStatus = 0; // how many of the two conditions for the set-up are met
    bool isInitialized = false;
    float initilaizeDelayTime = 0; // seconds that the finish stays visible before the ranking appears
    Vector2 terrainDimensions;     // size of the area that the map shows, in metres
    Ref<SceneObject> terrain;

    int specListIndex = -1;                          // row of the racer who is being watched; -1: no racer
    static constexpr float pauseAfterSpectated = 4;  // seconds until another racer is chosen automatically
    float spectateAssignDelay = pauseAfterSpectated; // seconds without a racer to watch; starts high, so that the first one is chosen at once

    float sortInterval = 0;      // seconds since the rows last slid to their positions
    bool sortInProgress = false; // true while the rows slide

    float isTimerEndingBlink = 0; // see the blinkFactor of PulseClock
    WarningSound timerElimination;
    bool isEliminationNear = false;

    Ref<Label> _msgText, _modeText, trackNameText, dayTimeText, _raceTimerText, _spectatingText;
    Ref<Label> finishTimeText; // the heading above the finish times
    Ref<SceneObject> _eventBadgeIcon_Obj, _raceCompletedBGObj, quitRaceButton;
    Ref<UiRect> playerEntityTransform; // the row to copy
    Ref<UiRect> highLightTransform;    // the highlight behind the local player's row
    Ref<Picture> raceTrack;            // the map
    Ref<UiRect> finishLineRect;
    Ref<Picture> miniMapIconPrefab; // the icon to copy
};

} // namespace zento
