#include "engine/time/MainThread.h"
#include "engine/time/Workers.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/drivers/AI_InputController.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/multiplayer/NetworkIdentity.h"
#include "game/race/AchievementsTrackingScript.h"
#include "game/race/CinematicScreening.h"
#include "game/race/GameHUD_Multiplayer.h"
#include "game/race/TrackpointsManager.h"
#include "game/race/WaitingForResultScreen.h"
#include "game/social/EmojiTaunt.h"
#include "game/vehicle/CameraControls.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarMaker.h"

// The end of a multiplayer race up to the result, and reconnections during the race.
namespace zento {

// ---- the local car's race is over ----

void MultiplayerPlayersController::SendFinalScores() {
    if (const auto missions = MissionsTrackingScript::instance) missions->OnRaceCompleteCacheFinalMissionsData();
    if (const auto achievements = AchievementsTrackingScript::instance) achievements->OnRaceCompleteCacheFinalAchievementsData();
    float drift = 0, airborne = 0, nearMiss = 0;
    if (trackManager) trackManager->GetExtraScoreValuesAtRaceEnd(drift, airborne, nearMiss);
    MySocketManager::instance->CacheFinalScoreValues(drift, airborne, nearMiss);
}

void MultiplayerPlayersController::CompleteMultiplayerRace() {
    SendFinalScores();
    MySocketManager::instance->RaceComplete();
    int rank = -1;
    if (gameHud_Multiplayer) gameHud_Multiplayer->SetAsPlayerCompletedTheRace(rank);
    const bool isElimination = GameManager::_gameMode == GameMode::ELIMINATION;
    const bool hasWon = isElimination ? MySocketManager::instance->hasWonElimination : rank == 1;
    AudioManager* audio = AudioManager::Instance();
    if (audio && isElimination && !hasWon) audio->ambientGrp.PlaySFX(SoundType::PlayerEliminated);
    PlaySfx(hasWon ? SoundType::Winning1 : SoundType::Losing1);
}

void MultiplayerPlayersController::RaceTimeOut() {
    SendFinalScores();
    MySocketManager::instance->EmitToServerAfterTimeout();
}

void MultiplayerPlayersController::ShowWaitingFoResultScreen() {
    _waitingForResultScreen = FindScreen<WaitingForResultScreen>(ScreenName::WaitingForResult);
    if (!gameHud_Multiplayer) return;
    Vector2 anchor;
    if (trackManager) trackManager->GetMiniMapUIAnchorPosition(anchor);
    gameHud_Multiplayer->TransferDataToPreResultScreenAndShow(anchor);
    buttonCoolDown.Stop();
    EmojiTaunt* emojis = gameHud_Multiplayer->emojiTaunt;
    if (!emojis) return;
    emojis->TurnOffHandle();
    if (_waitingForResultScreen) emojis->object.SetParent(&_waitingForResultScreen->object, SceneObject::KeepPose::Local); // the HUD is hidden
}

// ---- the result ----

void MultiplayerPlayersController::OnReceiveResultShowEvent() {
    if (gameHud_Multiplayer) gameHud_Multiplayer->StopTimerudio();
}

void MultiplayerPlayersController::ShowResultScreen(bool fromWaitingForResult) {
    raceEndedResultShown = true;
    if (fromWaitingForResult) {
        StartRoutine(CloseScreen(0));
    } else {
        ScreensManager::instance->HideLoading();
        DestroyAllPlayersCar();
        ScreensManager::instance->ShowScreen(ScreenName::ResultScreen);
        CarControl::OnShowingTheResult(); // hides the letterbox, which has been there since the end of the race
        MySocketManager::instance->CloseSocketConnection();
    }
    if (TrafficCarManager* traffic = TrafficCarManager::instance) traffic->OnRaceEnded();
}

Routine MultiplayerPlayersController::CloseMultiplayerRace() {
    float seconds = 0;
    if (CinematicScreening* bars = GameManager::instance->cinematicScreening) {
        seconds = bars->moveDuration *= 2;
        bars->ChangeScreenPos(ScreenPos::CLOSE);
    }
    constexpr float spare = 0.1f;
    co_await Seconds(seconds + spare);
    DestroyAllPlayersCar();
    ScreensManager::instance->HideTopScreen(false);
    ScreensManager::instance->ShowScreen(ScreenName::ResultScreen);
    CarControl::OnShowingTheResult();
    MySocketManager::instance->CloseSocketConnection();
}

void MultiplayerPlayersController::DestroyAllPlayersCar() {
    ReleaseCamera();
    for (const auto& [jo, racer] : _playersNetwork) racer->_carMaker->RemoveCar();
    ReleaseSurroundings();
}

// ---- recordings of the player's driving ----

// Runs `save` in the background, so that writing to the disk doesn't interrupt the scene at the finish. Then runs `then` on the main thread.
static void SaveThen(std::function<void()> save, std::function<void()> then) {
    static Workers workers(1);
    workers.Run([save = std::move(save), then = std::move(then)] {
        save();
        MainThread::Post(then);
    });
}

void MultiplayerPlayersController::CheckAndPushPlotDataToServer() {
    if (!SAVE_PLOT_DATA || plotData.empty()) return;
    const std::shared_ptr<GameData> files = GameDataManager::instance->gameData;
    const auto whenSent = WhileAlive(this, [this] { plotData.clear(); });
    SaveThen([files, samples = plotData] { files->SavePlottingDataLocal(samples); },
             [files, whenSent, room = MySocketManager::instance->roomId] { files->CheckAndUploadPlottingData(room, whenSent); });
}

void MultiplayerPlayersController::CheckAndPushPlaystyleDataToServer() {
    if (!SAVE_PLAYSTYLE_DATA || GameManager::instance->isAiControlled || !AI_InputController::instance) return;
    PlaystyleRecording playstyleData;
    AI_InputController::instance->SplitSavedDataIntoCategories(playstyleData);
    const std::shared_ptr<GameData> files = GameDataManager::instance->gameData;
    SaveThen([files, playstyleData] { files->SavePlaystyleDataLocal(playstyleData); },
             [files, room = MySocketManager::instance->roomId] { files->CheckAndUploadPlaystyleData(room, nullptr); });
}

// ---- lost connections ----

void MultiplayerPlayersController::checkAndShowReconnectionPopup() {
    const auto isLost = [] { return MySocketManager::instance && MySocketManager::instance->isUserDisconnected(); };
    if (!isLost()) return;
    ScreensManager::instance->LoadScreen(ScreenName::ReconnectionPopup, [isLost] {
        if (isLost() && FindScreen<Screen_Base>(ScreenName::ReconnectionPopup)) ScreensManager::instance->ShowScreen(ScreenName::ReconnectionPopup);
    });
}

void MultiplayerPlayersController::OnUserReconnectInRace() {
    if (gameHud_Multiplayer) gameHud_Multiplayer->OnUserReconnectedGetTrackPointIndices();
    UpdatePlayersResultScreenDisconnectedStatus(true);
    checkAndPushUserPositionAfterRaceComplete();
}

void MultiplayerPlayersController::UpdatePlayersResultScreenDisconnectedStatus(bool status) {
    if (_waitingForResultScreen) _waitingForResultScreen->UpdatePlayersDisconnectionStatus(status);
}

void MultiplayerPlayersController::InitializeValuesOnReconnectionWithRaceComplete() {
    if (trackManager && _car) trackManager->GetTrackPointIndex(_car->transform.Position());
    if (!gameHud_Multiplayer) return;
    gameHud_Multiplayer->InitializeAfterAppCloseReconnection();
    for (const auto& [jo, racer] : _playersNetwork) {
        if (!racer->_car) continue;
        racer->SetPlace(racer->_car->transform.Position(), racer->_car->transform.Euler());
        racer->startTime = 0; // the first position record places the car at once
        gameHud_Multiplayer->AddPlayer(racer->pid, MySocketManager::instance->nameOfPlayer(jo), jo, racer->_car, racer->_rank3DText);
        if (jo == playerJoinOrder) continue;
        EnableBaseWeaponHandler(*racer);
        StartOpponent(*racer);
        gameHud_Multiplayer->AddToTrackPointsRetrieveList(jo);
    }
    gameHud_Multiplayer->AddFinishersWhoLeft();
    ScreensManager::instance->HideLoading();
    MySocketManager::instance->ListenUpdatePositionEvent();
}

void MultiplayerPlayersController::UpdateScoresAtReconnection(float drift, float airborne, float nearMiss) {
    if (trackManager) trackManager->UpdateScorePercentagesAtReconnection(drift, airborne, nearMiss);
}

// ---- from the HUD to the waiting screen ----

void MultiplayerPlayersController::CheckAndUpdateInWaitingForResultScreenUI_OnOpponentReconnected(int index, float finishTime) {
    if (_waitingForResultScreen) _waitingForResultScreen->UpdatePlayerFinishTimeText(index, finishTime);
}
void MultiplayerPlayersController::UpdateWaitinfForResultScreenDisconnectedStatus(int index, bool status) {
    if (_waitingForResultScreen) _waitingForResultScreen->SetConnectionStatus(index, status);
}
void MultiplayerPlayersController::AddToWaitingForResultScreenUI(int index) {
    if (_waitingForResultScreen) _waitingForResultScreen->AddtoList(index);
}

} // namespace zento
