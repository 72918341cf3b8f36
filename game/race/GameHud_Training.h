#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/RaceState.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/Screen_Base.h"
#include "game/race/MiniMapIcon.h"
#include "game/race/PlayerPosition.h"
#include "game/race/PlayerRankItem.h"

#include <array>
#include <map>

namespace zento {

class CheckPoint;
class CustomizableInputUIHandler;

// The screen of a race by oneself: instruments, controls, places, the map, and the pause menu.
class GameHud_Training : public Screen_Base {
public:
    std::vector<std::shared_ptr<PlayerPosition>> playerPositions; // by place
    std::map<int, Ref<PlayerRankItem>> playerRanks;               // the rows, by join order
    std::map<int, int> playersCurrentLap;                         // by join order
    std::vector<Ref<CheckPoint>> checkPoints;
    int playerRank = 4; // 1 is the first
    std::array<Ref<SceneObject>, 5> playerNames; // over the cars, by join order

    // ---- places ----
    void InitMiniMapAndSorting(); // at the start of the race
    void AddPlayer(const std::string& id, const std::string& name, int joinOrder, SceneObject& car, WorldText* placeLabel);
    void InitializeRankingSystem();
    void InstantiatePlayerItems();
    void CalculatePlayerRanking();
    void DoTransitions(); // of the rows
    void UpdateCurrentLapIndex(int joinOrder, int lap);
    void CheckAndUpdateTrackPointIndex(); // the player's car has been put elsewhere
    int GetTrackPointIndex(Vector3 position) const;
    void ResetToNormalSize();

    // ---- the map ----
    void RegisterMiniMapWorldObject(const std::string& id, const std::string& name, SceneObject& followed);
    void CalculateTransformationMatrix();
    Vector2 WorldPositionToMapPosition(Vector3 position) const;
    void UpdateMiniMapIcons();

    // ---- instruments and controls ----
    void PowerUpsIconDisplayer(int joinOrder);
    void NitrousChangeSpeedometer(int type);
    void TiltAndButtonModeUIUpdates();
    Routine FlashThePlayer(); // dazzled, with what was seen last burnt in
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
    void Exit();     // leaves the race
    void Continue(); // leaves after the result
    void LeaveForHome(); // the same, for the main menu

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

    // GameHud_TrainingMiniMap.cpp
    void LoadMapPicture(Picture* picture, const std::string& name);
    void RegisterPolice();

    void UpdateRace();
    void ShowInstruments();
    void ShowSpeedometer(const Colour& ground, const Colour& text);
    void ShowDrivingButtons();
    void ShowPausePanel(bool isShown);
    void Leave();

    Ref<PlayerRankItem> rankItem;
    Ref<UiRect> playerSortcontent;
    std::vector<Vector3> defaultRankPositions; // of the row for each place
    Ref<SceneObject> playerNameOnCar;
    float playerRankingInterval = 0, transitionCheckInterval = 0, miniMapInterval = 0; // s since the last time
    float maxTransitionCheckInterval = 2, maxMiniMapInterval = 0.05f;
    Vector3 zoomInOffset{1.25f, 1.4f, 1};
    bool isRankingReady = false;

    std::map<std::string, MiniMapItem> miniMapWorldObjectsLookup;
    Ref<UiRect> miniMapMask, miniMapRect, contentRectTransform;
    Ref<Picture> miniMapPicture, surroundings, raceTrack; // from the lowest
    Ref<MiniMapIcon> miniMapIcon;
    Asset<Sprite> playerIcon, oppIcon, finishIcon, policeIcon;
    Ref<SceneObject> terrain;
    int terrainDimension_index = 0;
    Vector2 mapScale; // units a metre

    Ref<Label> speedText, kmphText, lapText, timeText;
    Ref<Picture> speedometerBg_Img;
    Colour speedNormalBg, boosterBg, draggersBg, speedometerBg_Textcolor, boostermeterBg_Textcolor, draggersBg_Textcolor;
    std::vector<Asset<Sprite>> powerUpsIcon_Sprite; // from the booster on
    bool boostActive = false, nitrousActive = false;
    float delayScoreTime = 0;
    Ref<SceneObject> wrongWay;

    std::vector<Ref<SceneObject>> gameplayBtns_GO; // steering and pedals first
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
