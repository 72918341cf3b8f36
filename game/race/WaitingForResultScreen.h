#pragma once
#include "game/core/ui/Screen_Base.h"
#include "game/multiplayer/RaceRecords.h"
#include "game/race/PlayerPosition.h"
#include "game/race/RaceClock.h"

namespace zento {

class GameHUD_Multiplayer;

// Between the player's own finish and the result: the places, the map, and a look at who still races.
class WaitingForResultScreen : public Screen_Base {
public:
    void OnReceiveRaceCompletedEventAcknowledment(const std::vector<RaceCompletedPlayers>& finishers);
    void OnReceiveRaceCompletedEventAcknowledment(const std::vector<LapData>& laps); // back in a race that was finished before
    void UpdateMethod();                                                             // every frame, by the race
    void UpdateRaceTimer();
    // The index is that of the HUD's table; a racer without a row gets one.
    void UpdatePlayerFinishTimeText(int index, float finishTime);
    void SetConnectionStatus(int index, bool status);
    void AddtoList(int index);
    void UpdatePlayersDisconnectionStatus(bool status); // of the local player
    void OnOpponentDisconnected(int jo);
    void OnClick_QuitButton();

    void OnReceiveMessage(const Parameters& message) override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override {}
    void Describe(Fields& fields) override;
    void Destroyed() override { timerElimination.Stop(); }

private:
    struct PlayersDataUI { // a row, and its icon on the map
        std::shared_ptr<PlayerPosition> racer;
        Ref<UiRect> bgRect;
        Ref<Label> rankText, playerNameText, finishTimeText, miniMapRankText;
        Ref<Picture> miniMapIcon;
        Ref<SceneObject> disconnectedImage, spectatingEyeImage;
        float sortDirection = 0; // 1 up, -1 down
    };

    void CheckAndInitialize();
    void Initialize();
    void ShowTexts();
    void PlaceFinishLine();
    void AddDataUI(const std::shared_ptr<PlayerPosition>& racer);
    PlayersDataUI* RowAt(int index);
    bool IsLocal(const PlayersDataUI& row) const;
    void ShowStatus(PlayersDataUI& row);
    void ShowRank(PlayersDataUI& row);
    void PlaceIcon(PlayersDataUI& row);

    void UpdateRacers();
    void GetRankValues();
    void DoTransistion();
    void MoveRow(PlayersDataUI& row, float y);

    bool CanBeSpectated(const PlayersDataUI& row) const;
    void ChooseSpectatedPlayer();
    void AssignSpectatePlayer(int row);
    void StopSpectating();
    void OnClickSpectateButton(int row);

    void TakeOverRaceTimer();
    void OnRaceTimer(int secondsLeft);
    void ShowEliminationTime(int secondsLeft);

    Ref<GameHUD_Multiplayer> hud;
    std::vector<PlayersDataUI> playersDataUI;
    int initializedStatus = 0; // the start delay and the server's answer: both have to have come
    bool isInitialized = false;
    float initilaizeDelayTime = 0; // s left
    Vector2 terrainDimensions;     // m
    Ref<SceneObject> terrain;

    int specListIndex = -1;                          // the row of who is watched
    static constexpr float pauseAfterSpectated = 4;  // s until the next one is chosen
    float spectateAssignDelay = pauseAfterSpectated; // the first one at once
    float sortInterval = 0;
    bool sortInProgress = false;
    float isTimerEndingBlink = 0; // as in PulseClock
    WarningSound timerElimination;
    bool isEliminationNear = false;

    Ref<Label> _msgText, _modeText, trackNameText, dayTimeText, _raceTimerText, _spectatingText, finishTimeText;
    Ref<SceneObject> _eventBadgeIcon_Obj, _raceCompletedBGObj, quitRaceButton;
    Ref<UiRect> playerEntityTransform, highLightTransform; // the row to copy, and the bar behind the local player's
    Ref<Picture> raceTrack;
    Ref<UiRect> finishLineRect;
    Ref<Picture> miniMapIconPrefab;
};

} // namespace zento
