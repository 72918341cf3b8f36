/*
 * Takes the local player from the finish or the timeout to the result screen. The final scores are
 * handed to MySocketManager before the end of the race is reported. ShowWaitingFoResultScreen then
 * stores the waiting screen in _waitingForResultScreen, and the small functions at the end pass
 * news on to it. Before the result appears, the cars are removed, and afterwards the connection is
 * closed. Recordings are written by a worker and uploaded from the main thread. After a
 * reconnection, the HUD and the opponents are set up again before position updates are received.
 */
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
#include "game/race/TrackpointsManager.h"
#include "game/race/hud/GameHUD_Multiplayer.h"
#include "game/race/result/WaitingForResultScreen.h"
#include "game/race/start/CinematicScreening.h"
#include "game/social/EmojiTaunt.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "game/vehicle/camera/CameraControls.h"

// The end of a multiplayer race up to the result. Also shows the local player when their connection is lost or restored.
namespace zento {

// ---- the local player's race is over ----

// Collects the values that MySocketManager sends to the server afterwards.
void MultiplayerPlayersController::CollectFinalScores() {
    if (const auto missions = MissionsTrackingScript::instance) missions->OnRaceCompleteCacheFinalMissionsData();
    if (const auto achievements = AchievementsTrackingScript::instance) achievements->OnRaceCompleteCacheFinalAchievementsData();
    // These stay zero if there is no trackManager, so MySocketManager still receives a complete
    // set of values.
    float drift = 0, airborne = 0, nearMiss = 0;
    if (trackManager) trackManager->GetExtraScoreValuesAtRaceEnd(drift, airborne, nearMiss);
    MySocketManager::instance->CacheFinalScoreValues(drift, airborne, nearMiss);
}

void MultiplayerPlayersController::CompleteMultiplayerRace() {
    // Collect the scores before RaceComplete, which would otherwise report the finish while
    // MySocketManager doesn't have the final values yet.
    CollectFinalScores();
    MySocketManager::instance->RaceComplete();
    // The HUD fills in the rank. Without a HUD it stays -1, which counts as a defeat outside
    // elimination mode.
    int rank = -1;
    if (gameHud_Multiplayer) gameHud_Multiplayer->SetAsPlayerCompletedTheRace(rank);
    const bool isElimination = GameManager::_gameMode == GameMode::ELIMINATION;
    // In elimination mode the flag of MySocketManager decides and the rank is ignored. In the
    // other modes only rank 1 wins, so rank 2 plays Losing1.
    const bool hasWon = isElimination ? MySocketManager::instance->hasWonElimination : rank == 1;
    AudioManager* audio = AudioManager::Instance();
    // This sound is played in addition to Losing1 below, not instead of it.
    if (audio && isElimination && !hasWon) audio->ambientGrp.PlaySFX(SoundType::PlayerEliminated);
    PlaySfx(hasWon ? SoundType::Winning1 : SoundType::Losing1);
}

// Keeps the same order as CompleteMultiplayerRace, scores first and then the message, but
// determines no rank and plays no sound.
void MultiplayerPlayersController::RaceTimeOut() {
    CollectFinalScores();
    MySocketManager::instance->EmitToServerAfterTimeout();
}

void MultiplayerPlayersController::ShowWaitingFoResultScreen() {
    // Look for the screen before the test for the HUD, so that later updates reach it even if
    // there is no HUD.
    _waitingForResultScreen = FindScreen<WaitingForResultScreen>(ScreenName::WaitingForResult);
    if (!gameHud_Multiplayer) return;
    Vector2 mapAnchor;
    if (trackManager) trackManager->GetMiniMapUIAnchorPosition(mapAnchor);
    gameHud_Multiplayer->TransferDataToPreResultScreenAndShow(mapAnchor);
    buttonCoolDown.Stop();
    EmojiTaunt* emojis = gameHud_Multiplayer->emojiTaunt;
    if (!emojis) return;
    emojis->TurnOffHandle();
    // The HUD is hidden now. Move the emojis to the screen that is visible.
    if (_waitingForResultScreen) emojis->object.SetParent(&_waitingForResultScreen->object, SceneObject::KeepPose::Local);
}

// ---- the result ----

void MultiplayerPlayersController::OnReceiveResultShowEvent() {
    if (gameHud_Multiplayer) gameHud_Multiplayer->StopTimerudio();
}

void MultiplayerPlayersController::ShowResultScreen(bool fromWaitingForResult) {
    raceEndedResultShown = true;
    // Coming from the waiting screen, a routine takes over and the result appears later.
    // Otherwise, everything happens within this call.
    if (fromWaitingForResult) {
        StartRoutine(CloseScreen(0));
    } else {
        ScreensManager::instance->HideLoading();
        // Remove the cars before the result screen is shown, and close the connection only after
        // that, as in CloseBarsAndShowResult.
        DestroyAllPlayersCar();
        ScreensManager::instance->ShowScreen(ScreenName::ResultScreen);
        CarControl::OnShowingTheResult(); // hides the black bars above and below the picture
        MySocketManager::instance->CloseSocketConnection();
    }
    // Runs in both cases, and doesn't wait for the routine to end.
    if (TrafficCarManager* traffic = TrafficCarManager::instance) traffic->OnRaceEnded();
}

// The cars may only disappear once the bars cover them. If there is no cinematic screen, only the
// short margin passes before the result.
Routine MultiplayerPlayersController::CloseBarsAndShowResult() {
    float closingTime = 0; // seconds until the black bars cover the whole picture
    if (CinematicScreening* cinematicScreen = GameManager::instance->cinematicScreening) {
        // Double the duration before reading it, so that the wait matches the slower movement: a
        // moveDuration of 1.5 becomes 3, and the result follows after 3.1 seconds.
        cinematicScreen->moveDuration *= 2;
        closingTime = cinematicScreen->moveDuration;
        cinematicScreen->ChangeScreenPos(ScreenPos::CLOSE);
    }
    constexpr float margin = 0.1f; // seconds
    co_await Seconds(closingTime + margin);
    DestroyAllPlayersCar();
    ScreensManager::instance->HideTopScreen(false);
    ScreensManager::instance->ShowScreen(ScreenName::ResultScreen);
    CarControl::OnShowingTheResult(); // hides the black bars
    MySocketManager::instance->CloseSocketConnection();
}

void MultiplayerPlayersController::DestroyAllPlayersCar() {
    // Release the camera first, so that it isn't tied to a car that is about to be removed.
    DetachCamera();
    // Only the cars go. The entries stay in _playersNetwork, so FindRacer still finds the racers
    // afterwards.
    for (const auto& [jo, racer] : _playersNetwork) racer->_carMaker->RemoveCar();
    ReleaseAdvertisementsAndJet();
}

// ---- recordings of the player's driving ----

// Saves a recording in the background, because writing to the disk would interrupt the scene at the finish. Then uploads it from the main thread.
static void SaveThenUpload(std::function<void()> save, std::function<void()> upload) {
    // Both kinds of recordings share this single worker, so their files are written one after the
    // other. It is created at the first use and then kept.
    static Workers workers(1);
    workers.Run([save = std::move(save), upload = std::move(upload)] {
        save();
        // The upload is posted only after `save` has returned, because it needs the complete file.
        MainThread::Post(upload);
    });
}

void MultiplayerPlayersController::CheckAndPushPlotDataToServer() {
    if (!SAVE_PLOT_DATA || plotData.empty()) return;
    const std::shared_ptr<GameData> files = GameDataManager::instance->gameData;
    // The samples stay in plotData until the upload calls back.
    const auto onUploaded = WhileAlive(this, [this] { plotData.clear(); });
    // The worker gets its own copy of the samples, since plotData belongs to the main thread and
    // could change during the writing.
    const auto save = [files, samples = plotData] { files->SavePlottingDataLocal(samples); };
    // The room is read now, because MySocketManager may have left it by the time the file is
    // saved.
    const auto upload = [files, onUploaded, room = MySocketManager::instance->roomId] { files->CheckAndUploadPlottingData(room, onUploaded); };
    SaveThenUpload(save, upload);
}

void MultiplayerPlayersController::CheckAndPushPlaystyleDataToServer() {
    // Laps driven by the AI say nothing about the player's style, so they aren't recorded.
    if (!SAVE_PLAYSTYLE_DATA || GameManager::instance->isAiControlled || !AI_InputController::instance) return;
    PlaystyleRecording recording;
    AI_InputController::instance->SplitSavedDataIntoCategories(recording);
    const std::shared_ptr<GameData> files = GameDataManager::instance->gameData;
    const auto save = [files, recording] { files->SavePlaystyleDataLocal(recording); };
    // No callback is needed: `recording` is a local copy, and there is nothing to clear after the
    // upload.
    const auto upload = [files, room = MySocketManager::instance->roomId] { files->CheckAndUploadPlaystyleData(room, nullptr); };
    SaveThenUpload(save, upload);
}

// ---- lost connections ----

static bool IsConnectionLost() { return MySocketManager::instance && MySocketManager::instance->isUserDisconnected(); }

void MultiplayerPlayersController::checkAndShowReconnectionPopup() {
    if (!IsConnectionLost()) return;
    // Loading the popup can take a while and the connection may return in the meantime. The state
    // is therefore tested again before the popup is shown.
    ScreensManager::instance->LoadScreen(ScreenName::ReconnectionPopup, [] {
        const bool isLoaded = FindScreen<Screen_Base>(ScreenName::ReconnectionPopup);
        if (isLoaded && IsConnectionLost()) ScreensManager::instance->ShowScreen(ScreenName::ReconnectionPopup);
    });
}

void MultiplayerPlayersController::OnUserReconnectInRace() {
    if (gameHud_Multiplayer) gameHud_Multiplayer->OnUserReconnectedGetTrackPointIndices();
    UpdatePlayersResultScreenDisconnectedStatus(true);
    checkAndPushUserPositionAfterRaceComplete();
}

// Like the functions at the end of the file, this does nothing until ShowWaitingFoResultScreen has
// found the screen.
void MultiplayerPlayersController::UpdatePlayersResultScreenDisconnectedStatus(bool status) {
    if (_waitingForResultScreen) _waitingForResultScreen->UpdatePlayersDisconnectionStatus(status);
}

// Rebuilds what the HUD knows about the racers from the cars in _playersNetwork. Without a HUD it
// stops early, and then position updates aren't requested either.
void MultiplayerPlayersController::InitializeValuesOnReconnectionWithRaceComplete() {
    if (trackManager && _car) trackManager->GetTrackPointIndex(_car->transform.Position());
    if (!gameHud_Multiplayer) return;
    gameHud_Multiplayer->InitializeAfterAppCloseReconnection();
    for (const auto& [jo, racer] : _playersNetwork) {
        // An entry can outlast its car. Such a racer has no pose to start from and is left out of
        // the HUD here.
        if (!racer->_car) continue;
        racer->ResetToStandstill(racer->_car->transform.Position(), racer->_car->transform.Euler());
        racer->startTime = 0; // the first position record places the car at once
        gameHud_Multiplayer->AddPlayer(racer->pid, MySocketManager::instance->nameOfPlayer(jo), jo, racer->_car, racer->_rank3DText);
        // The local player belongs in the HUD's list too, but the steps below are for cars that
        // are moved by records.
        if (jo == playerJoinOrder) continue;
        EnableBaseWeaponHandler(*racer);
        StartOpponent(*racer);
        gameHud_Multiplayer->AddToTrackPointsRetrieveList(jo);
    }
    gameHud_Multiplayer->AddFinishersWhoLeft();
    ScreensManager::instance->HideLoading();
    // Listen only now, when the opponents have been started and added to the HUD. Earlier records
    // would meet racers who aren't ready for them.
    MySocketManager::instance->ListenUpdatePositionEvent();
}

void MultiplayerPlayersController::UpdateScoresAtReconnection(float drift, float airborne, float nearMiss) {
    if (trackManager) trackManager->UpdateScorePercentagesAtReconnection(drift, airborne, nearMiss);
}

// ---- passed on from the HUD to the screen that waits for the result ----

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
