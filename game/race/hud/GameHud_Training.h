#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/RaceState.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/Screen_Base.h"
#include "game/race/CheckPointLoop.h"
#include "game/race/hud/RaceInstruments.h"
#include "game/race/hud/RaceIntervals.h"
#include "game/race/hud/RaceMiniMap.h"
#include "game/race/hud/RaceRanking.h"

#include <array>

namespace zento {

class CustomizableInputUIHandler;

// The HUD of all single-player races: training, free roam and story levels. It ranks the racers, and shows the ranking, the map, the instruments,
// the driving buttons and the pause menu. Racers are identified by their join order: the player is 0, and the bots are 1 to 4.
class GameHud_Training : public Screen_Base {
public:
    std::vector<std::shared_ptr<PlayerPosition>> playerPositions; // the racers, sorted by rank
    std::map<int, int> playersCurrentLap;                         // each racer's lap, by join order
    CheckPointLoop checkPoints;
    int playerRank = 4;                          // rank of the player, starting at 1; the player starts the race in fourth position
    std::array<Ref<SceneObject>, 5> playerNames; // labels above the bots' cars, by join order; null for the player

    // The values are indices in gameplayBtns_GO.
    enum class DrivingButton : size_t { Accelerator, Steering, HandBrake, Brake, Nitrous, Horn };

    // ---- the ranking ----
    void InitMiniMapAndSorting(); // adds all racers; call this when the race starts
    // Adds a racer to the ranking. `placeLabel` is the text above the car that shows the rank; it can be null.
    void AddPlayer(const std::string& id, const std::string& name, int joinOrder, SceneObject& car, WorldText* placeLabel);
    void InitializeRankingSystem();
    void InstantiatePlayerItems();                      // creates the rows of the ranking and the icons on the map
    void CalculatePlayerRanking();                      // updates the progress of all racers, and their ranks
    void UpdateCurrentLapIndex(int joinOrder, int lap); // stores a racer's lap
    void CheckAndUpdateTrackPointIndex();               // finds the player's next checkpoint again; call this when the player's car has been moved
    void ResetToNormalSize();                           // ends the animations in the ranking

    // ---- instruments and buttons ----
    void PowerUpsIconDisplayer(int joinOrder); // shows GameManager::currentPowerupType
    void NitrousChangeSpeedometer(int type);   // `type` is 0 if no nitrous is used
    void TiltAndButtonModeUIUpdates();         // adapts the buttons to the player's settings
    void GameplayBtnEnable(DrivingButton button) { SetDrivingButtonVisible(size_t(button), true); }
    const SceneObject* HintTargetOf(DrivingButton button) const; // returns the button that a hint of the tutorial points at
    const SceneObject* NitrousBar() const { return nitrousBar; }
    void ShowAllButtons();
    Routine FlashThePlayer(); // blinds the player for some seconds, like the flash of a camera
    void EndFlash();
    void HornPointerDownAnimation();
    void HornPointerUpAnimation();
    void MoveCameraStart(); // the player has begun to turn the camera with a finger
    void MoveCameraStop();
    SceneObject* GetCrossHairUIParent() const { return crossHairUIParent; }

    // ---- the pause menu ----
    void OnClickPause();
    void Resume();
    void Settings();
    void Restart();     // repeats the race and keeps the progress of the missions
    void ReloadScene(); // starts the race that the backend chose last, which can be the same race again
    void Exit();        // leaves the race, after an advertisement

    // ---- leaving the race ----
    void Continue();        // leaves the race after the result; a player who hasn't completed the tutorial gets to the main menu
    void ExitToGameModes(); // leaves the race and opens the selection of game modes
    void ExitToMainMenu();

    void Show() override;
    void ShowAgain(ScreenName prevScreen) override;
    void DeviceBack() override;
    void Describe(Fields& fields) override;
    void Created() override;
    void Activated() override;
    void FirstFrame() override;
    void Frame() override;
    void Deactivated() override;
    void Destroyed() override;
    void ApplicationQuit() override;

private:
    // ---- GameHud_TrainingRanking.cpp ----
    void AddBots();
    WorldText* CreateNameLabel(SceneObject& car, int joinOrder, const std::string& name); // returns the text for the bot's rank
    void UpdateProgress(PlayerPosition& racer);
    bool IsBehind(const PlayerPosition& racer, const PlayerPosition& other) const;
    bool MustSwap(const PlayerPosition& racer, const PlayerPosition& other) const;
    void ShowStartingRanks();
    void SlidePanelsIn();

    void UpdateRace();
    void UpdateInstruments();
    void InitializeButtons();
    void SetDrivingButtonVisible(size_t index, bool isVisible);
    void SetCameraAndResetButtonsVisible(bool isVisible);
    void StartTutorial();
    void SetPausePanelVisible(bool isVisible);
    void CleanUpRace();

    // ---- the ranking ----
    Ref<RaceRanking> ranking;
    Ref<RaceMiniMap> miniMap;
    Ref<RaceInstruments> instruments;
    Ref<SceneObject> playerNameOnCar; // template for the labels above the bots' cars
    RaceIntervals intervals{2};       // the rows of the ranking move every two seconds
    bool isRankingReady = false;

    // ---- instruments and buttons ----
    Ref<Label> timeText;
    std::vector<Ref<SceneObject>> gameplayBtns_GO; // see DrivingButton; for steering, this is the button to the left
    Ref<SceneObject> steerRight_GO;                // the button to steer to the right
    Ref<SceneObject> rearCam_GO, camSwitch_GO, reSpawn_GO, nitrousButton, nitrousBar, crossHairUIParent;
    Ref<SceneObject> missionRow; // template for the rows of the missions panel
    Ref<CustomizableInputUIHandler> inputUIHandler;
    Ref<Picture> hornDefaultWave1_Img, hornDefaultWave2_Img, hornPressedWave1_Img, hornPressedWave2_Img;
    Sequence horn; // animation of the horn button
    Ref<Picture> flashImage, afterImage;
    RoutineHandle flash;

    // ---- the pause menu ----
    Ref<UiRect> topRightPanel, pauseBox;
    Ref<SceneObject> pausePanel;
    Ref<CustomButton> pauseButton;
    Sequence slideIn; // animation in which the map, the ranking and topRightPanel appear
    bool gameIsPasused = false;
    bool _shown = false;                           // true once the screen has been visible in this race
    GameStatus _tempGameStatus = GameStatus::None; // status before the pause
};

} // namespace zento
