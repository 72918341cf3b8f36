/*
 * Drives the display and buttons of a single-player race from the global race status in
 * GameManager. Created parks the panels beside the screen, and Show sets up the buttons and the
 * tutorial once. Frame then picks by status whether to rank the racers, refresh the clock and
 * instruments, stand still or hide the screen. A pause swaps that status for GamePause and keeps
 * the old one for Resume, together with a very small time scale. Each way out of the race
 * therefore has to put the time scale back to 1. The ranking data is shared with
 * GameHud_TrainingRanking.cpp, which must fill it before UpdateRace does anything.
 */
#include "game/race/hud/GameHud_Training.h"

#include "engine/content/Content.h"
#include "engine/input/Input.h"
#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"
#include "engine/ui/UiTweens.h"
#include "game/core/ClockText.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffect.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"
#include "game/menus/OnBoardingController.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/race/MissionsTrackingScript.h"
#include "game/race/result/TraningModeResultScreen.h"
#include "game/race/start/CinematicScreening.h"
#include "game/race/start/SinglePlayerStart.h"
#include "game/race/story/StoryObjectiveTracking.h"
#include "game/shop/AdsManager.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarNitrous.h"
#include "game/vehicle/camera/CameraControls.h"
#include "game/vehicle/controls/CustomizableInputUIHandler.h"
#include "game/vehicle/controls/InputController.h"

namespace zento {

static const RegisterComponent<GameHud_Training> gameHudTraining("GameHud_Training");

void GameHud_Training::Describe(Fields& fields) {
    Screen_Base::Describe(fields);
    fields("ranking", ranking)("miniMap", miniMap)("instruments", instruments)("playerNameOnCar", playerNameOnCar)("timeText", timeText);
    fields("gameplayBtns_GO", gameplayBtns_GO)("steerRight_GO", steerRight_GO);
    fields("rearCam_GO", rearCam_GO)("camSwitch_GO", camSwitch_GO)("reSpawn_GO", reSpawn_GO);
    fields("nitrousButton", nitrousButton)("nitrousBar", nitrousBar)("crossHairUIParent", crossHairUIParent)("missionRow", missionRow);
    fields("inputUIHandler", inputUIHandler)("hornDefaultWave1_Img", hornDefaultWave1_Img)("hornDefaultWave2_Img", hornDefaultWave2_Img);
    fields("hornPressedWave1_Img", hornPressedWave1_Img)("hornPressedWave2_Img", hornPressedWave2_Img);
    fields("flashImage", flashImage)("afterImage", afterImage);
    fields("topRightPanel", topRightPanel)("pausePanel", pausePanel)("pauseBox", pauseBox)("pauseButton", pauseButton);
    // The pointer type accepts only void methods without parameters, so a handler that needs an
    // argument can't be registered through this helper.
    const auto operation = [&](const char* name, void (GameHud_Training::*call)()) { fields.Operation(name, call, this); };
    operation("OnClickPause", &GameHud_Training::OnClickPause);
    operation("Resume", &GameHud_Training::Resume);
    operation("Settings", &GameHud_Training::Settings);
    operation("Restart", &GameHud_Training::Restart);
    operation("Exit", &GameHud_Training::Exit);
    operation("HornPointerDownAnimation", &GameHud_Training::HornPointerDownAnimation);
    operation("HornPointerUpAnimation", &GameHud_Training::HornPointerUpAnimation);
    operation("MoveCameraStart", &GameHud_Training::MoveCameraStart);
    operation("MoveCameraStop", &GameHud_Training::MoveCameraStop);
}

// ---- opening and closing the screen ----

void GameHud_Training::Created() {
    // SlidePanelsIn later animates the same three panels to their places, so these values are just
    // the starting points of that movement.
    constexpr float outsideLeft = -250, outsideRight = 350; // the panels slide in when the race starts
    // Changes x and keeps y, so the height given by the layout survives.
    const auto setPanelX = [](UiRect* panel, float x) {
        if (panel) panel->SetAnchoredPosition({x, panel->AnchoredPosition().y});
    };
    if (miniMap) setPanelX(miniMap->miniMapMask, outsideLeft);
    if (ranking) setPanelX(ranking->playerSortcontent, outsideLeft);
    setPanelX(topRightPanel, outsideRight);
    Screen_Base::Created();
}

void GameHud_Training::FirstFrame() {
    AudioManager* audio = AudioManager::Instance();
    CameraControls* camera = CameraControls::instance;
    // A missing GameManager counts as not being in the city, so no city sound is played then.
    const bool isInCity = GameManager::instance && GameManager::instance->map_name == "CITY";
    if (audio && camera && isInCity) {
        SoundEffect* cityNoise = audio->ambientGrp.GetSoundEffectFor(SoundType::CityAmbience1, camera->object);
        if (cityNoise) cityNoise->Play();
    }
    if (miniMap) miniMap->LoadMapPictures();
}

// The subscription lasts while the screen is active. Deactivated removes it again with `this` as
// the key.
void GameHud_Training::Activated() { CarNitrous::nitrousUsage.Add(this, &GameHud_Training::NitrousChangeSpeedometer); }

void GameHud_Training::Deactivated() {
    // Once unsubscribed, the screen hears no further nitrous changes, so the speedometer is put
    // back to 0 (no nitrous) here.
    NitrousChangeSpeedometer(0);
    CarNitrous::nitrousUsage.Remove(this);
    EndFlash();
}

void GameHud_Training::Show() {
    Screen_Base::Show();
    // Runs on each call, before the check of _shown. When the player comes back from the settings
    // during a pause, this opens the pause panel again.
    SetPausePanelVisible(gameIsPasused);
    // What follows must happen once. A second pass would hide buttons that the tutorial has
    // already revealed, and would start the tutorial again.
    if (_shown) return;
    _shown = true;
    const GameManager& game = *GameManager::instance;
    const bool hasNitrous = game.isNitrousEnabled && GameManager::_gameMode != GameMode::BATTLERACE;
    SetActive(nitrousBar, hasNitrous);
    InitializeButtons();
    // InitializeButtons can switch on the whole button list, which has an entry for nitrous, so
    // the button is hidden after that call and not before.
    if (!hasNitrous) SetActive(nitrousButton, false);
    const auto missions = MissionsTrackingScript::instance;
    if (missions && missionRow) missions->ShowMissionsInUI(*missionRow);
    StartTutorial();
}

void GameHud_Training::ShowAgain(ScreenName) { Show(); }

// ---- the buttons ----

// In the player's first race, all buttons are hidden at first. The tutorial shows and explains them one after the other.
void GameHud_Training::InitializeButtons() {
    const GameManager& game = *GameManager::instance;
    const GameDataManager* data = GameDataManager::instance;
    // Without saved data or a tutorial controller, StartTutorial does nothing and no step would
    // reveal the buttons. These cases therefore count as having no tutorial, and the buttons are
    // visible from the start.
    const bool hasNoTutorial = !data || data->playerData->_isOnBoardingComplete || !game.onBoardingController;
    for (size_t i = 0; i < gameplayBtns_GO.size(); ++i) {
        // Relies on the order of DrivingButton: indices 0 to 3 end with Brake, while Nitrous (4)
        // and Horn (5) stay available when the AI drives. A new value has to go on the correct
        // side of Brake.
        const bool isForDriving = i <= size_t(DrivingButton::Brake); // steering, accelerator and brakes
        const bool isReplacedByAi = game.isAiControlled && isForDriving;
        SetDrivingButtonVisible(i, hasNoTutorial && !isReplacedByAi);
    }
    SetCameraAndResetButtonsVisible(hasNoTutorial);
    const bool isFreeRoam = game.singlePlayerMode == int(SinglePlayerMode::FreeRoam);
    if (pauseButton) pauseButton->SetInteractable(hasNoTutorial || isFreeRoam); // the pause menu is the only way out of free roam
}

void GameHud_Training::SetDrivingButtonVisible(size_t index, bool isVisible) {
    if (index < gameplayBtns_GO.size()) SetActive(gameplayBtns_GO[index], isVisible);
    // Steering is one entry in the list but two objects on the screen, so index 1 also switches
    // the right-hand button.
    if (index == size_t(DrivingButton::Steering)) SetActive(steerRight_GO, isVisible);
}

void GameHud_Training::SetCameraAndResetButtonsVisible(bool isVisible) {
    SetActive(rearCam_GO, isVisible);
    SetActive(camSwitch_GO, isVisible);
    SetActive(reSpawn_GO, isVisible);
}

void GameHud_Training::ShowAllButtons() {
    for (size_t i = 0; i < gameplayBtns_GO.size(); ++i) SetDrivingButtonVisible(i, true);
    SetCameraAndResetButtonsVisible(true);
}

const SceneObject* GameHud_Training::HintTargetOf(DrivingButton button) const {
    if (button == DrivingButton::Steering) return steerRight_GO; // there is space for the hint beside this button
    // If the list is shorter than the enum, the result is null instead of a read past the end, so
    // a caller has to expect null.
    return size_t(button) < gameplayBtns_GO.size() ? gameplayBtns_GO[size_t(button)].Get() : nullptr;
}

// If the player repeats their first race, the tutorial starts again, because the buttons are hidden again.
void GameHud_Training::StartTutorial() {
    const Ref<OnBoardingController>& tutorial = GameManager::instance->onBoardingController;
    const GameDataManager* data = GameDataManager::instance;
    if (tutorial && data && !data->playerData->_isOnBoardingComplete) tutorial->SetOnBoardingCore(OnBoardingCoreFlow::GameScreenFlow);
}

void GameHud_Training::TiltAndButtonModeUIUpdates() {
    if (inputUIHandler) inputUIHandler->ApplyInputChange();
}

// Two sound waves appear on the horn button, one after the other.
static Sequence ShowWaves(const Object* owner, const Ref<Picture>& first, const Ref<Picture>& second) {
    // Both waves become transparent at once, but their fades are appended. The first runs from 0
    // to 0.2 s and the second from 0.2 to 0.4 s. If a picture is missing, the other one fades in
    // without a gap.
    constexpr float fadeSeconds = 0.2f;
    Sequence animation = TweenSequence(owner);
    for (const auto& wave : {first, second}) {
        if (!wave) continue;
        wave->SetAlpha(0);
        animation.Append(TweenAlpha(*wave, 1, fadeSeconds));
    }
    return animation;
}

void GameHud_Training::HornPointerDownAnimation() {
    // A quick tap releases the button before the first animation has ended. Stopping it keeps two
    // sequences from running at the same time.
    horn.Stop();
    horn = ShowWaves(this, hornPressedWave1_Img, hornPressedWave2_Img);
}

void GameHud_Training::HornPointerUpAnimation() {
    horn.Stop();
    // The waves are passed in the opposite order to the press, so the second one appears first.
    horn = ShowWaves(this, hornDefaultWave2_Img, hornDefaultWave1_Img);
}

void GameHud_Training::MoveCameraStart() {
    // The flag stays set until MoveCameraStop clears it, so each start needs a matching stop.
    if (CameraControls* camera = CameraControls::instance) camera->touchInRegion = true;
}

void GameHud_Training::MoveCameraStop() {
    if (CameraControls* camera = CameraControls::instance) camera->touchInRegion = false;
}

// ---- every frame ----

void GameHud_Training::Frame() {
    // A flash that is still held in the handle blocks a second one, which would animate the same
    // two pictures. During a pause, the key is ignored.
    if (Input::WasKeyPressed("f") && !flash && !gameIsPasused) flash = StartRoutine(FlashThePlayer());
    switch (GameManager::_gameStatus) {
    case GameStatus::Result:
    case GameStatus::WaitingForResult: object.SetActive(false); return;
    case GameStatus::Intro:
    case GameStatus::RaceCountDown:
    // These states leave before UpdateInstruments, so the clock and the instruments keep their
    // last values.
    case GameStatus::Recovery: return;
    case GameStatus::Race: UpdateRace(); break;
    // This includes GamePause: the intervals start afresh after a pause, while the clock and the
    // instruments are still refreshed below.
    default: intervals.Reset();
    }
    UpdateInstruments();
}

void GameHud_Training::UpdateRace() {
    // The flag is set by InitMiniMapAndSorting. Before that, there are no racers to rank.
    if (!isRankingReady) return;
    const auto rankPlayers = [this] {
        CalculatePlayerRanking();
        return playerRank;
    };
    const auto moveRows = [this] {
        if (ranking) ranking->DoTransitions(playerPositions);
    };
    const auto updateMap = [this] {
        if (miniMap) miniMap->UpdateMiniMapIcons();
    };
    // The steps are handed over as callbacks, so RaceIntervals decides when they run. The first
    // one also reports the player's rank to it.
    intervals.Update(rankPlayers, moveRows, updateMap);
}

void GameHud_Training::UpdateInstruments() {
    // The conversion cuts off the fraction and doesn't round: 83.9 becomes 83.
    SetText(timeText, ClockText(int(GameManager::instance->overallTime)));
    if (instruments) instruments->UiUpdateWithTimeDelay();
}

void GameHud_Training::NitrousChangeSpeedometer(int type) {
    if (instruments) instruments->NitrousChangeSpeedometer(type);
}

void GameHud_Training::PowerUpsIconDisplayer(int joinOrder) {
    // The type isn't a parameter, so currentPowerupType must be set before this call.
    const PowerUpType type = GameManager::instance->currentPowerupType;
    if (ranking) ranking->ShowPowerUp(joinOrder, type);
    if (instruments) instruments->ShowPowerUp(type);
}

// ---- the flash ----

// The screen turns white. Then the white fades, together with an image of what the player saw before the flash.
Routine GameHud_Training::FlashThePlayer() {
    if (!flashImage || !afterImage) co_return;
    constexpr float flashAppearSeconds = 0.5f, imageAppearSeconds = 0.1f;
    constexpr float blindSeconds = 2; // the screen stays white until this time has passed
    constexpr float flashFadeSeconds = 7, imageFadeSeconds = 5;
    // The picture is read when the frame is complete, and before the fades start, so that it shows
    // the race without the white.
    co_await EndOfFrame();
    auto screenshot = Renderer::ReadScreen();
    TweenAlpha(*flashImage, 1, flashAppearSeconds);
    TweenAlpha(*afterImage, 1, imageAppearSeconds);

    co_await Seconds(blindSeconds);
    // The screenshot is moved into the picture, so the local variable must not be used after this
    // line.
    afterImage->SetTexture(std::move(screenshot));
    // Counted from the start of the fades, the white is full at 0.5 s, begins to fade at 2 s and
    // is gone at 9 s. The image is gone at 7 s.
    TweenAlpha(*flashImage, 0, flashFadeSeconds);
    TweenAlpha(*afterImage, 0, imageFadeSeconds);

    // Waits for the longer of the two fades, so the image is already invisible when it is removed.
    co_await Seconds(flashFadeSeconds);
    afterImage->SetSprite(nullptr);
}

void GameHud_Training::EndFlash() {
    // The order matters: a running routine could start new fades, and a running fade would
    // overwrite the alpha that is set below.
    flash.Stop();
    for (Picture* image : {flashImage.Get(), afterImage.Get()}) {
        if (!image) continue;
        Tweens::StopTweensOf(*image);
        image->SetAlpha(0);
    }
    if (afterImage) afterImage->SetSprite(nullptr);
}

// ---- the pause menu ----

void GameHud_Training::SetPausePanelVisible(bool isVisible) {
    if (!pausePanel) return;
    // The old state must be read before SetActive changes it. The box slides in when the panel
    // goes from hidden to visible, not when it is already open.
    const bool isOpening = isVisible && !pausePanel->IsActiveSelf();
    pausePanel->SetActive(isVisible);
    if (!isOpening || !pauseBox) return;
    constexpr float aboveScreen = 900, slideSeconds = 0.3f;
    pauseBox->SetAnchoredPosition({0, aboveScreen});
    // The animation needs real time: at a time scale of 0.0001, 0.3 s of game time would take 3000
    // s.
    TweenAnchoredPosition(*pauseBox, Axis::Y, 0, slideSeconds).InRealTime();
}

void GameHud_Training::OnClickPause() {
    const GameStatus status = GameManager::_gameStatus;
    const bool isIntro = status == GameStatus::Intro || status == GameStatus::RaceCountDown;
    // If the status were already GamePause, it would be saved as the status to return to, and
    // Resume would leave the game paused.
    if (gameIsPasused || isIntro || status == GameStatus::GamePause) return;
    const CinematicScreening* bars = GameManager::instance->cinematicScreening;
    // No pause is possible while the cinematic bars are still moving.
    if (bars && !bars->currentPosReached) return;

    gameIsPasused = true;
    SetPausePanelVisible(true);
    Time::SetScale(0.0001f); // the race almost stands still
    if (AudioManager* audio = AudioManager::Instance()) audio->PlayOnGamePauseSounds(true);
    _tempGameStatus = status;
    GameManager::_gameStatus = GameStatus::GamePause;
    if (InputController* input = InputController::instance) input->SetRaceInputEnabled(false);
}

void GameHud_Training::Resume() {
    // Without a pause of its own, _tempGameStatus holds None or an old status, which must not
    // replace the current one.
    if (!gameIsPasused) return;
    gameIsPasused = false;
    // The settings can be opened from the pause menu, so the controls may have changed since the
    // race was paused.
    TiltAndButtonModeUIUpdates();
    if (AudioManager* audio = AudioManager::Instance()) audio->PlayOnGamePauseSounds(false);
    SetPausePanelVisible(false);
    Time::SetScale(1);
    GameManager::_gameStatus = _tempGameStatus;
    if (InputController* input = InputController::instance) input->SetRaceInputEnabled(true);
}

void GameHud_Training::DeviceBack() {
    const GameStatus status = GameManager::_gameStatus;
    // OnClickPause doesn't turn these two states away itself, so the back button is blocked here.
    if (status == GameStatus::Result || status == GameStatus::WaitingForResult) return;
    if (gameIsPasused) Resume();
    else OnClickPause();
}

void GameHud_Training::Settings() {
    PlaySfx(SoundType::PopupOpen);
    // Hides just the panel. gameIsPasused stays true, so the race remains paused and Show can
    // bring the panel back.
    SetPausePanelVisible(false);
    ScreensManager::instance->ShowScreen(ScreenName::Settings);
}

// ---- leaving the race ----

void GameHud_Training::Restart() {
    // Has to be set before ReloadScene starts to take the race down.
    if (const auto missions = MissionsTrackingScript::instance) missions->SetToIgnoreDestroy();
    ReloadScene();
}

void GameHud_Training::ReloadScene() {
    // The pause is dropped without Resume, which would restore the old race status. The new race
    // starts from None instead.
    gameIsPasused = false;
    CleanUpRace();
    GameManager::_gameStatus = GameStatus::None;
    LoadSinglePlayerRace();
}

void GameHud_Training::CleanUpRace() {
    // The time scale is global. If the player leaves from the pause menu, the next scene would
    // otherwise run at 0.0001.
    Time::SetScale(1);
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->TrainingModeExitScene();
}

// Opens the selection of game modes when the player is back in the main menu, if the content includes that screen.
static void OpenGameModesAfterRace() {
    constexpr ScreenName gameModes = ScreenName::GameModesSelectionScreen;
    const bool exists = !Content::KnownLocations(ContentKeyOf(gameModes)).empty();
    // The target is stored in a static member, so it outlives this screen. Without the content,
    // nothing is stored and the player just arrives in the main menu.
    if (exists) ScreensManager::deepLinkScreen = {gameModes, {}};
}

void GameHud_Training::Exit() {
    ShowInterstitialAd();
    ExitToGameModes();
}

void GameHud_Training::ExitToGameModes() {
    // The target must be stored before ExitToMainMenu starts to leave the scene.
    OpenGameModesAfterRace();
    ExitToMainMenu();
}

void GameHud_Training::ExitToMainMenu() {
    CleanUpRace();
    GameManager::instance->ExitFromGameScene();
}

void GameHud_Training::Continue() {
    const bool isTutorialComplete = GameDataManager::instance->playerData->_isOnBoardingComplete;
    if (isTutorialComplete) ExitToGameModes();
    else ExitToMainMenu();
}

// A player who closes the game during their first race doesn't have to repeat the tutorial.
void GameHud_Training::ApplicationQuit() {
    GameDataManager* data = GameDataManager::instance;
    // If the tutorial is already complete, nothing changes, so nothing is saved.
    if (!data || data->playerData->_isOnBoardingComplete) return;
    data->playerData->_isOnBoardingComplete = true;
    data->saveData();
}

void GameHud_Training::Destroyed() {
    // Covers the case that the screen is destroyed during a pause without passing through
    // CleanUpRace.
    if (gameIsPasused) Time::SetScale(1);
}

} // namespace zento
