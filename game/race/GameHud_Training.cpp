#include "game/race/GameHud_Training.h"

#include "engine/time/Tween.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/race/CinematicScreening.h"
#include "game/race/RaceServices.h"
#include "game/race/SinglePlayerStart.h"
#include "game/vehicle/CarControl.h"

namespace zento {

static const RegisterComponent<GameHud_Training> gameHudTraining("GameHud_Training");

void GameHud_Training::Describe(Fields& fields) {
    Screen_Base::Describe(fields);
    fields("speedText", speedText)("lapText", lapText)("timeText", timeText)("wrongWay", wrongWay)("pausePanel", pausePanel);
    fields.Operation("OnClickPause", &GameHud_Training::OnClickPause, this).Operation("Resume", &GameHud_Training::Resume, this);
    fields.Operation("OpenSettings", &GameHud_Training::OpenSettings, this).Operation("Restart", &GameHud_Training::Restart, this);
    fields.Operation("Respawn", &GameHud_Training::Respawn, this).Operation("Exit", &GameHud_Training::Exit, this);
}

void GameHud_Training::Show() {
    Screen_Base::Show();
    ShowPausePanel(gameIsPasused);
}
void GameHud_Training::ShowAgain(ScreenName prevScreen) {
    Screen_Base::ShowAgain(prevScreen);
    ShowPausePanel(gameIsPasused);
}
void GameHud_Training::ShowPausePanel(bool isShown) {
    if (pausePanel) pausePanel->SetActive(isShown);
}

void GameHud_Training::InitMiniMapAndSorting() {}

void GameHud_Training::Frame() {
    switch (GameManager::_gameStatus) {
    case GameStatus::Result:
    case GameStatus::WaitingForResult: return object.SetActive(false);
    case GameStatus::Intro:
    case GameStatus::RaceCountDown:
    case GameStatus::Recovery: return;
    default: break;
    }
    const GameManager& game = *GameManager::instance;
    if (wrongWay) wrongWay->SetActive(game.IsGoingInWrongWay);
    delayScoreTime -= Time::Delta();
    if (delayScoreTime > 0) return;
    delayScoreTime = 0.1f;
    char clock[16];
    std::snprintf(clock, sizeof clock, "%02d:%02d", int(game.overallTime) / 60, int(game.overallTime) % 60);
    if (timeText) timeText->SetText(clock);
    if (speedText) speedText->SetText(std::to_string(game.currentSpeed));
    if (lapText) lapText->SetText(game.isFreeRoamRace ? "FREE ROAM" : std::to_string(game.currentLap) + " / " + std::to_string(game.totalLap));
}

// ---- the pause ----

void GameHud_Training::OnClickPause() {
    const GameStatus status = GameManager::_gameStatus;
    const CinematicScreening* bars = GameManager::instance->cinematicScreening;
    if (gameIsPasused || status == GameStatus::Intro || status == GameStatus::RaceCountDown || status == GameStatus::GamePause) return;
    if (bars && !bars->currentPosReached) return;
    gameIsPasused = true;
    ShowPausePanel(true);
    Time::SetScale(0.0001f);
    if (AudioManager* audio = AudioManager::Instance()) audio->PlayOnGamePauseSounds(true);
    _tempGameStatus = std::exchange(GameManager::_gameStatus, GameStatus::GamePause);
}

void GameHud_Training::Resume() {
    if (!std::exchange(gameIsPasused, false)) return;
    if (AudioManager* audio = AudioManager::Instance()) audio->PlayOnGamePauseSounds(false);
    ShowPausePanel(false);
    Time::SetScale(1);
    GameManager::_gameStatus = _tempGameStatus;
}

void GameHud_Training::DeviceBack() {
    if (GameManager::_gameStatus == GameStatus::Result || GameManager::_gameStatus == GameStatus::WaitingForResult) return;
    gameIsPasused ? Resume() : OnClickPause();
}

void GameHud_Training::Respawn() {
    Resume();
    CarControl* car = GameManager::instance->carControl;
    if (car && !car->isRecovering && GameManager::_gameStatus == GameStatus::Race) car->StartRecovery();
}

void GameHud_Training::OpenSettings() {
    PlaySfx(SoundType::PopupOpen);
    ShowPausePanel(false);
    ScreensManager::instance->ShowScreen(ScreenName::Settings);
}

// ---- the ways out ----

void GameHud_Training::Restart() { ReloadScene(); }

void GameHud_Training::ReloadScene() {
    gameIsPasused = false;
    Leave();
    GameManager::_gameStatus = GameStatus::None;
    LoadSinglePlayerRace();
}

void GameHud_Training::Exit() {
    StoryObjectiveTracking::instance = nullptr;
    Leave();
    GameManager::instance->ExitFromGameScene();
}

void GameHud_Training::Continue() {
    Leave();
    GameManager::instance->ExitFromGameScene();
}

void GameHud_Training::Leave() {
    Time::SetScale(1);
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->TrainingModeExitScene();
}

void GameHud_Training::Destroyed() {
    if (gameIsPasused) Time::SetScale(1);
}

} // namespace zento
