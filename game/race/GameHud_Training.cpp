/*
 * Runs the screen of a race driven alone, from parking its panels outside the picture to leaving
 * the scene. The first Show decides which controls are visible, and Frame then lets
 * GameManager::_gameStatus choose between hiding the screen, standing still and updating the race.
 * A pause swaps that status for GamePause and slows time, and Resume puts both back. The ways out
 * all pass through Leave, which restores the time scale before another scene is loaded. The first
 * race is special: its controls stay hidden until the tour explains them.
 */
#include "game/race/GameHud_Training.h"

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
#include "game/economy/AdsManager.h"
#include "game/menus/OnBoardingController.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/race/CinematicScreening.h"
#include "game/race/MissionsTrackingScript.h"
#include "game/race/SinglePlayerStart.h"
#include "game/race/StoryObjectiveTracking.h"
#include "game/race/TraningModeResultScreen.h"
#include "game/vehicle/CameraControls.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarNitrous.h"
#include "game/vehicle/CustomizableInputUIHandler.h"
#include "game/vehicle/InputController.h"

namespace zento {

static const RegisterComponent<GameHud_Training> gameHudTraining("GameHud_Training");

void GameHud_Training::Describe(Fields& fields) {
    Screen_Base::Describe(fields);
    fields("ranking", ranking)("miniMap", miniMap)("instruments", instruments)("playerNameOnCar", playerNameOnCar)("timeText", timeText);
    fields("gameplayBtns_GO", gameplayBtns_GO)("steerRight_GO", steerRight_GO)("rearCam_GO", rearCam_GO)("camSwitch_GO", camSwitch_GO)("reSpawn_GO",
                                                                                                                                       reSpawn_GO);
    fields("nitrousButton", nitrousButton)("nitrousBar", nitrousBar)("crossHairUIParent", crossHairUIParent)("missionRow", missionRow);
    fields("inputUIHandler", inputUIHandler)("hornDefaultWave1_Img", hornDefaultWave1_Img)("hornDefaultWave2_Img", hornDefaultWave2_Img);
    fields("hornPressedWave1_Img", hornPressedWave1_Img)("hornPressedWave2_Img", hornPressedWave2_Img);
    fields("flashImage", flashImage)("afterImage", afterImage);
    fields("topRightPanel", topRightPanel)("pausePanel", pausePanel)("pauseBox", pauseBox)("pauseButton", pauseButton);
    // The pointer type admits only methods without arguments or result, so ShowAgain, for example,
    // could not be offered this way.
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

// ---- showing it ----

void GameHud_Training::Created() {
    constexpr float left = -250, right = 350; // out of the picture, until the race begins
    // Only x is replaced; the height stays as the layout has it.
    const auto moveTo = [](UiRect* panel, float x) {
        if (panel) panel->SetAnchoredPosition({x, panel->AnchoredPosition().y});
    };
    if (miniMap) moveTo(miniMap->miniMapMask, left);
    if (ranking) moveTo(ranking->playerSortcontent, left);
    moveTo(topRightPanel, right);
    Screen_Base::Created();
}

void GameHud_Training::FirstFrame() {
    AudioManager* audio = AudioManager::Instance();
    CameraControls* camera = CameraControls::instance;
    const bool isInCity = GameManager::instance && GameManager::instance->map_name == "CITY";
    // The whole chain of conditions guards the lookup: without audio, a camera or the city map,
    // hum is null and nothing plays.
    if (SoundEffect* hum = audio && camera && isInCity ? audio->ambientGrp.GetSoundEffectFor(SoundType::CityAmbience1, camera->object) : nullptr) hum->Play();
    if (miniMap) miniMap->LoadMapPictures();
}

// Paired with the removal in Deactivated, which finds the subscription by this same pointer.
// Without it, nitrous events would still reach a screen that has been switched off.
void GameHud_Training::Activated() { CarNitrous::nitrousUsage.Add(this, &GameHud_Training::NitrousChangeSpeedometer); }
void GameHud_Training::Deactivated() {
    NitrousChangeSpeedometer(0);
    CarNitrous::nitrousUsage.Remove(this);
    EndFlash();
}

void GameHud_Training::Show() {
    Screen_Base::Show();
    // Repeated at each Show, so that coming back from the settings during a pause opens the pause
    // menu again.
    ShowPausePanel(gameIsPasused);
    // The exchange gives false the first time and true afterwards. The set-up below therefore runs
    // once, and buttons that the tour has revealed are not hidden again by a later Show.
    if (std::exchange(_shown, true)) return;
    const GameManager& game = *GameManager::instance;
    const bool hasNitrous = game.isNitrousEnabled && GameManager::_gameMode != GameMode::BATTLERACE;
    SetActive(nitrousBar, hasNitrous);
    ShowDrivingButtons();
    // Follows ShowDrivingButtons, which may just have switched on the nitrous entry of
    // gameplayBtns_GO; hiding it earlier could be undone.
    if (!hasNitrous) SetActive(nitrousButton, false);
    if (const auto missions = MissionsTrackingScript::instance; missions && missionRow) missions->ShowMissionsInUI(*missionRow);
    ShowTour();
}

// The first race shows the controls one by one, if there is somebody to do so.
void GameHud_Training::ShowDrivingButtons() {
    const GameManager& game = *GameManager::instance;
    const GameDataManager* data = GameDataManager::instance;
    // The controls are free without saved data, after the tour has been completed, or when no
    // controller exists to give it. The null test has to stay in front of the read of playerData.
    const bool isFree = !data || data->playerData->_isOnBoardingComplete || !game.onBoardingController;
    constexpr size_t steeringAndPedals = 4;
    // With the car driven by the computer, indices 0 to 3 (up to Brake) stay hidden, while 4
    // (Nitrous) and 5 (Horn) are shown. When isFree is false, all of them are hidden.
    for (size_t i = 0; i < gameplayBtns_GO.size(); ++i) ShowDrivingButton(i, isFree && !(game.isAiControlled && i < steeringAndPedals));
    ShowOtherButtons(isFree);
    if (pauseButton) pauseButton->SetInteractable(isFree || game.singlePlayerMode == int(SinglePlayerMode::FreeRoam)); // which has no other end
}

// Steering is one entry in the list but two objects on the screen, so index 1 also switches
// steerRight_GO. An index beyond the list is ignored, which allows a layout with fewer buttons.
void GameHud_Training::ShowDrivingButton(size_t index, bool isShown) {
    if (index < gameplayBtns_GO.size()) SetActive(gameplayBtns_GO[index], isShown);
    if (index == size_t(DrivingButton::Steering)) SetActive(steerRight_GO, isShown);
}

void GameHud_Training::ShowOtherButtons(bool isShown) {
    for (const auto& button : {rearCam_GO, camSwitch_GO, reSpawn_GO}) SetActive(button, isShown);
}

void GameHud_Training::ShowAllButtons() {
    for (size_t i = 0; i < gameplayBtns_GO.size(); ++i) ShowDrivingButton(i, true);
    ShowOtherButtons(true);
}

// Gives null for a button that the layout does not have, so callers must test the result.
const SceneObject* GameHud_Training::ControlOf(DrivingButton button) const {
    if (button == DrivingButton::Steering) return steerRight_GO; // the hint stands at its free side
    return size_t(button) < gameplayBtns_GO.size() ? gameplayBtns_GO[size_t(button)].Get() : nullptr;
}

// From its beginning, also when the race is driven again: the controls are hidden until they are explained.
void GameHud_Training::ShowTour() {
    const Ref<OnBoardingController>& tour = GameManager::instance->onBoardingController;
    const GameDataManager* data = GameDataManager::instance;
    // This is the exact opposite of isFree in ShowDrivingButtons: controls are hidden just when
    // the tour is there to reveal them. Change both conditions together, or a player may be left
    // without controls.
    if (tour && data && !data->playerData->_isOnBoardingComplete) tour->SetOnBoardingCore(OnBoardingCoreFlow::GameScreenFlow);
}

// The previous screen makes no difference, since Show itself tells a first showing from a return.
void GameHud_Training::ShowAgain(ScreenName) { Show(); }

void GameHud_Training::ShowPausePanel(bool isShown) {
    if (!pausePanel) return;
    // Read before SetActive, which would make the panel look open already. The box slides in only
    // on the change from hidden to shown.
    const bool slides = isShown && !pausePanel->IsActiveSelf();
    pausePanel->SetActive(isShown);
    if (!slides || !pauseBox) return;
    constexpr float above = 900, seconds = 0.3f;
    pauseBox->SetAnchoredPosition({0, above});
    // Game time nearly stands still during a pause: at a scale of 0.0001, these 0.3 s would last
    // 3000 s.
    TweenAnchoredPosition(*pauseBox, Axis::Y, 0, seconds).InRealTime();
}

// ---- every frame ----

void GameHud_Training::Frame() {
    // A press is ignored while a flash is still running, so two routines never fade the same
    // pictures against each other.
    if (Input::WasKeyPressed("f") && !flash && !gameIsPasused) flash = StartRoutine(FlashThePlayer());
    switch (GameManager::_gameStatus) {
    case GameStatus::Result:
    // Switches off the whole screen and returns, so the clock and instruments are not refreshed
    // either.
    case GameStatus::WaitingForResult: return object.SetActive(false);
    case GameStatus::Intro:
    case GameStatus::RaceCountDown:
    case GameStatus::Recovery: return;
    case GameStatus::Race: UpdateRace(); break;
    // GamePause and None end up here: the intervals start afresh, but the instruments are still
    // refreshed below.
    default: intervals.Reset();
    }
    ShowInstruments();
}

void GameHud_Training::UpdateRace() {
    // The status can be Race before the ranking has been set up; until then there are no places to
    // work out.
    if (!isRankingReady) return;
    const auto rankPlayers = [this] {
        CalculatePlayerRanking();
        return playerRank;
    };
    const auto showPlaces = [this] {
        if (ranking) ranking->DoTransitions(playerPositions);
    };
    // These are handed over as callables, and intervals decides when they run. None of them should
    // be counted on to happen in each frame.
    intervals.Update(rankPlayers, showPlaces, [this] {
        if (miniMap) miniMap->UpdateMiniMapIcons();
    });
}

void GameHud_Training::ShowInstruments() {
    // The cast drops the fraction, so 83.9 s is shown as 83 s.
    SetText(timeText, ClockText(int(GameManager::instance->overallTime)));
    if (instruments) instruments->UiUpdateWithTimeDelay();
}

void GameHud_Training::NitrousChangeSpeedometer(int type) {
    if (instruments) instruments->NitrousChangeSpeedometer(type);
}

void GameHud_Training::PowerUpsIconDisplayer(int joinOrder) {
    // The type is taken from GameManager at the moment of the call, so it has to be set there
    // beforehand. The ranking shows it in the row of joinOrder, the instruments without regard to
    // who that is.
    const PowerUpType type = GameManager::instance->currentPowerupType;
    if (ranking) ranking->ShowPowerUp(joinOrder, type);
    if (instruments) instruments->ShowPowerUp(type);
}

// ---- controls ----

void GameHud_Training::TiltAndButtonModeUIUpdates() {
    if (inputUIHandler) inputUIHandler->ApplyInputChange();
}

// Both waves become transparent at once and then fade in one after the other: the first from 0 to
// 0.2 s, the second from 0.2 to 0.4 s. A missing picture is left out and takes no time.
static Sequence ShowWaves(const Object* owner, const Ref<Picture>& first, const Ref<Picture>& second) {
    constexpr float seconds = 0.2f;
    Sequence waves = TweenSequence(owner);
    for (const auto& wave : {first, second}) {
        if (!wave) continue;
        wave->SetAlpha(0);
        waves.Append(TweenAlpha(*wave, 1, seconds));
    }
    return waves;
}
void GameHud_Training::HornPointerDownAnimation() {
    // Press and release share the one sequence in horn, so a quick release cuts off a press that
    // is still fading in.
    horn.Stop();
    horn = ShowWaves(this, hornPressedWave1_Img, hornPressedWave2_Img);
}
void GameHud_Training::HornPointerUpAnimation() {
    horn.Stop();
    // The waves come in the opposite order to a press, the second before the first.
    horn = ShowWaves(this, hornDefaultWave2_Img, hornDefaultWave1_Img);
}

Routine GameHud_Training::FlashThePlayer() {
    if (!flashImage || !afterImage) co_return;
    // The screen is read once the frame is drawn and before the tweens begin, so the picture does
    // not contain the flash itself.
    co_await EndOfFrame();
    auto seen = Renderer::ReadScreen();
    TweenAlpha(*flashImage, 1, 0.5f);
    TweenAlpha(*afterImage, 1, 0.1f);
    // The flash reaches full strength after 0.5 s, and the captured picture is put in at 2 s,
    // while it is still at its height.
    co_await Seconds(2);
    afterImage->SetTexture(std::move(seen));
    TweenAlpha(*flashImage, 0, 7);
    TweenAlpha(*afterImage, 0, 5);
    // The after-image has faded 5 s into this wait, but the flash needs all 7 s. The captured
    // picture is thus let go 9 s after it was taken.
    co_await Seconds(7);
    afterImage->SetSprite(nullptr);
}

void GameHud_Training::EndFlash() {
    // The routine goes first, since it could otherwise start new fades after the pictures have
    // been cleared. Calling this with no flash running does no harm.
    flash.Stop();
    for (Picture* image : {flashImage.Get(), afterImage.Get()}) {
        if (!image) continue;
        // A tween still running would overwrite the alpha set next.
        Tweens::StopTweensOf(*image);
        image->SetAlpha(0);
    }
    if (afterImage) afterImage->SetSprite(nullptr);
}

void GameHud_Training::MoveCameraStart() {
    if (CameraControls* camera = CameraControls::instance) camera->touchInRegion = true;
}
void GameHud_Training::MoveCameraStop() {
    if (CameraControls* camera = CameraControls::instance) camera->touchInRegion = false;
}

// ---- the pause ----

void GameHud_Training::OnClickPause() {
    const GameStatus status = GameManager::_gameStatus;
    const CinematicScreening* bars = GameManager::instance->cinematicScreening;
    // A second pause must be refused: it would save GamePause as the status to return to, and
    // Resume would then leave the race paused.
    if (gameIsPasused || status == GameStatus::Intro || status == GameStatus::RaceCountDown || status == GameStatus::GamePause) return;
    // The cinematic bars have to reach their place before a pause is accepted.
    if (bars && !bars->currentPosReached) return;
    gameIsPasused = true;
    ShowPausePanel(true);
    // Time crawls rather than stops: a real minute moves the game on by 0.006 s.
    Time::SetScale(0.0001f);
    if (AudioManager* audio = AudioManager::Instance()) audio->PlayOnGamePauseSounds(true);
    // The old status is kept for Resume. From now on Frame takes its default branch and no longer
    // updates the race.
    _tempGameStatus = std::exchange(GameManager::_gameStatus, GameStatus::GamePause);
    if (InputController* input = InputController::instance) input->SetRaceInputEnabled(false); // what is typed meanwhile is none of the car's
}

void GameHud_Training::Resume() {
    // Does nothing unless paused, so a stray call cannot overwrite the current status with an old
    // one.
    if (!std::exchange(gameIsPasused, false)) return;
    // The settings can be opened from the pause menu, so a changed choice of controls is applied
    // before driving goes on.
    TiltAndButtonModeUIUpdates();
    if (AudioManager* audio = AudioManager::Instance()) audio->PlayOnGamePauseSounds(false);
    ShowPausePanel(false);
    Time::SetScale(1);
    GameManager::_gameStatus = _tempGameStatus;
    if (InputController* input = InputController::instance) input->SetRaceInputEnabled(true);
}

void GameHud_Training::DeviceBack() {
    if (GameManager::_gameStatus == GameStatus::Result || GameManager::_gameStatus == GameStatus::WaitingForResult) return;
    gameIsPasused ? Resume() : OnClickPause();
}

void GameHud_Training::Settings() {
    PlaySfx(SoundType::PopupOpen);
    // Only the panel closes. gameIsPasused and the slowed time remain, and Show relies on that
    // flag to bring the menu back.
    ShowPausePanel(false);
    ScreensManager::instance->ShowScreen(ScreenName::Settings);
}

// ---- the ways out ----

void GameHud_Training::Restart() {
    // Has to be said before the reload begins to take the scene down.
    if (const auto missions = MissionsTrackingScript::instance) missions->SetToIgnoreDestroy();
    ReloadScene();
}

void GameHud_Training::ReloadScene() {
    gameIsPasused = false;
    Leave();
    // The status is static and outlives the scene; left alone, the next race would start with
    // GamePause or Result.
    GameManager::_gameStatus = GameStatus::None;
    LoadSinglePlayerRace();
}

// Back to where races are chosen, if there is such a screen.
static void ReturnToGameModes() {
    constexpr ScreenName modes = ScreenName::GameModesSelectionScreen;
    // This only notes the screen to open, so it must come before ExitFromGameScene. If no content
    // is known for that screen, the note is left as it was.
    if (!Content::KnownLocations(ContentKeyOf(modes)).empty()) ScreensManager::deepLinkScreen = {modes, {}};
}

void GameHud_Training::Exit() {
    ShowInterstitialAd();
    ExitToGameModes();
}

void GameHud_Training::ExitToGameModes() {
    ReturnToGameModes();
    ExitToMainMenu();
}

void GameHud_Training::ExitToMainMenu() {
    Leave();
    GameManager::instance->ExitFromGameScene();
}

void GameHud_Training::Continue() {
    // Before the first race's tour is complete, the choice of modes is not asked for.
    if (GameDataManager::instance->playerData->_isOnBoardingComplete) ReturnToGameModes();
    Leave();
    GameManager::instance->ExitFromGameScene();
}

void GameHud_Training::Leave() {
    // The scale is global, so a race left from the pause menu would otherwise slow down whatever
    // is loaded next.
    Time::SetScale(1);
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->TrainingModeExitScene();
}

// Whoever has come this far needs no first race again.
void GameHud_Training::ApplicationQuit() {
    GameDataManager* data = GameDataManager::instance;
    // Sets the flag and looks at its old value in one step: if it was already true, nothing has
    // changed and nothing is saved.
    if (!data || std::exchange(data->playerData->_isOnBoardingComplete, true)) return;
    data->saveData();
}

void GameHud_Training::Destroyed() {
    // Covers a screen that is destroyed during a pause without passing through Leave.
    if (gameIsPasused) Time::SetScale(1);
}

} // namespace zento
