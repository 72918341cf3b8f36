#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/RaceState.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/Screen_Base.h"
#include "game/race/CheckPointLoop.h"
#include "game/race/RaceInstruments.h"
#include "game/race/RaceIntervals.h"
#include "game/race/RaceMiniMap.h"
#include "game/race/RaceRanking.h"

#include <array>

namespace zento {

class CustomizableInputUIHandler;

// The screen of a race by oneself: instruments, controls, places, the map, and the pause menu.
class GameHud_Training : public Screen_Base {
public:
    std::vector<std::shared_ptr<PlayerPosition>> playerPositions; // by place
    std::map<int, int> playersCurrentLap;                         // by join order
    CheckPointLoop checkPoints;
    int playerRank = 4;                          // 1 is the first
    std::array<Ref<SceneObject>, 5> playerNames; // over the cars, by join order

    // By its place in gameplayBtns_GO.
    enum class DrivingButton : size_t { Accelerator, Steering, HandBrake, Brake, Nitrous, Horn };

    // ---- places ----
    void InitMiniMapAndSorting(); // at the start of the race
    void AddPlayer(const std::string& id, const std::string& name, int joinOrder, SceneObject& car, WorldText* placeLabel);
    void InitializeRankingSystem();
    void InstantiatePlayerItems();
    void CalculatePlayerRanking();
    void UpdateCurrentLapIndex(int joinOrder, int lap);
    void CheckAndUpdateTrackPointIndex(); // the player's car has been put elsewhere
    void ResetToNormalSize();

    // ---- instruments and controls ----
    void PowerUpsIconDisplayer(int joinOrder);
    void NitrousChangeSpeedometer(int type);
    void TiltAndButtonModeUIUpdates();
    void GameplayBtnEnable(DrivingButton button) { ShowDrivingButton(size_t(button), true); }
    const SceneObject* ControlOf(DrivingButton button) const;
    void ShowAllButtons();    // when a first race has explained enough
    Routine FlashThePlayer(); // dazzled, with what was seen last burnt in
    void EndFlash();
    void HornPointerDownAnimation();
    void HornPointerUpAnimation();
    void MoveCameraStart();
    void MoveCameraStop();
    SceneObject* GetCrossHairUIParent() const { return crossHairUIParent; }

    // ---- the pause, and the ways out ----
    void OnClickPause();
    void Resume();
    void Settings();
    void Restart();
    void ReloadScene();
    void Exit();            // leaves the race
    void Continue();        // leaves after the result
    void ExitToGameModes(); // the same after a level of the story
    void ExitToMainMenu();  // and for the main menu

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
    // GameHud_TrainingRanking.cpp
    void AddBots();
    void AdvanceOnTrack(PlayerPosition& racer);
    bool IsBehind(const PlayerPosition& racer, const PlayerPosition& other) const;
    void SlidePanelsIn();

    void UpdateRace();
    void ShowInstruments();
    void ShowDrivingButtons();
    void ShowDrivingButton(size_t index, bool isShown);
    void ShowOtherButtons(bool isShown); // those that a first race begins without
    void ShowTour();
    void ShowPausePanel(bool isShown);
    void Leave();

    Ref<RaceRanking> ranking;
    Ref<RaceMiniMap> miniMap;
    Ref<RaceInstruments> instruments;
    Ref<SceneObject> playerNameOnCar;
    RaceIntervals intervals{2}; // s between moves of the rows
    bool isRankingReady = false;

    Ref<Label> timeText;
    std::vector<Ref<SceneObject>> gameplayBtns_GO; // steering and pedals first
    Ref<SceneObject> steerRight_GO;                // goes with the one to the left
    Ref<SceneObject> rearCam_GO, camSwitch_GO, reSpawn_GO, nitrousButton, nitrousBar, crossHairUIParent, missionRow;
    Ref<CustomizableInputUIHandler> inputUIHandler;
    Ref<Picture> hornDefaultWave1_Img, hornDefaultWave2_Img, hornPressedWave1_Img, hornPressedWave2_Img;
    Sequence horn;
    Ref<Picture> flashImage, afterImage;
    RoutineHandle flash;

    Ref<UiRect> topRightPanel, pauseBox;
    Ref<SceneObject> pausePanel;
    Ref<CustomButton> pauseButton;
    Sequence sq;
    bool gameIsPasused = false;
    bool _shown = false;
    GameStatus _tempGameStatus = GameStatus::None; // before the pause
};

} // namespace zento
