/*
 * Takes a single-player race from the menu button to the spawned car. StartSinglePlayerRace stores
 * the mode and requests the race data, and LoadSinglePlayerRace then loads the track scene with
 * three callbacks for success, failure and progress. The loading screen accompanies both stages.
 * The second stage can run by itself, since it takes the track from GameManager, and the retry
 * after a failed load relies on this.
 */
#include "game/race/start/SinglePlayerStart.h"

#include "engine/time/Tween.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/LoadingScreen.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/online/rest/NetworkManager.h"
#include "game/race/story/StoryObjectiveTracking.h"
#include "game/world/props/ADPosterManager.h"

namespace zento {

static void SetLoadingText(const std::string& text) {
    if (auto* loading = FindScreen<LoadingScreen>(ScreenName::LoadingScreen)) loading->updateCustomTxt(text);
}

// The managers used here must already exist, because their instances are used without a null
// check.
void StartSinglePlayerRace(SinglePlayerMode mode) {
    GameManager& game = *GameManager::instance;
    PlaySfx(SoundType::RaceStartButton);
    game.singlePlayerMode = int(mode);
    game.FirebaseLogEvent("zen_singleplayer", "mode", "event_id_" + std::to_string(int(mode)));
    GameManager::_gameMode = GameMode::SINGLERACE;
    ScreensManager::instance->ShowLoading(true);
    // The callback captures the mode by value, so a retry after a timeout repeats the whole start,
    // including the request, with the same mode. It is registered before the request is sent.
    NetworkManager::instance->RegisterTimeOutErrorCallbacks([mode] { StartSinglePlayerRace(mode); }, nullptr);
    GameDataManager::instance->GetTrainingModeAPI(LoadSinglePlayerRace);
}

// The car is spawned last, when the track exists, the mission data is set and old story results
// are gone.
static void OnTrackLoaded(Scene& /*scene*/) {
    GameDataManager::instance->SetMissionsDataOnSceneLoad();
    // If a story level is driven again, StoryObjectiveTracking still contains the results of the previous attempt.
    if (const auto story = StoryObjectiveTracking::instance) story->ResetResults();
    SetLoadingText("Loading Vehicle");
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->SpawnPlayerCar();
}

static void OnTrackLoadFailed(const std::string& message) {
    LogError("The race's track could not be loaded: ", message);
    // Hide the loading screen before the popup opens; a retry shows it again.
    ScreensManager::instance->HideLoading();
    const auto leaveRace = [] { GameManager::instance->ExitFromGameScene(); };
    constexpr bool showCloseButton = false;
    constexpr bool disableBack = true;
    // RETRY loads only the track again and doesn't repeat the backend request. CANCEL leaves the
    // game scene.
    PopupManager::instance->ShowPopup("The race could not be loaded. Check your Internet connection and try again.", "ALERT", "RETRY", "CANCEL",
                                      showCloseButton, LoadSinglePlayerRace, leaveRace, {}, disableBack);
}

static void ShowTrackProgress(int64_t totalBytes, int64_t /*loadedBytes*/, float fraction) {
    const bool isDownloading = totalBytes != 0;
    // The cast cuts off decimals: a fraction of 0.756 shows 75%, and 100% appears only when the
    // fraction reaches 1.
    if (isDownloading) SetLoadingText("Downloading Track (" + std::to_string(int(fraction * 100)) + "%)");
    else SetLoadingText("Loading Track");
}

void LoadSinglePlayerRace() {
    GameManager& game = *GameManager::instance;
    game.OnRaceStartedChange.Raise(true);
    if (AudioManager* audio = AudioManager::Instance()) audio->PlayOnGameIntroSounds();
    GameManager::_gameStatus = GameStatus::AssetsDownloading;
    game.SetGameModePresets();
    // Stops the running animations before the loading screen is shown, so that animations started
    // after this point aren't stopped with them.
    Tweens::StopAll();
    ScreensManager::instance->ShowLoading(false);
    SetLoadingText("Loading Track"); // a track that is already on the device doesn't report its progress
    if (ADPosterManager* posters = ADPosterManager::instance) posters->ReleaseLandingScreenPoster();
    ManageScenes::LoadScene_Addressables(Scenes::Game_Play, game.base_map, OnTrackLoaded, OnTrackLoadFailed, ShowTrackProgress);
}

} // namespace zento
