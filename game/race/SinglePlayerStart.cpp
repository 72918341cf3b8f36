/*
 * Takes the player from a menu into a single-player race in two halves joined by callbacks. The
 * first records the mode and asks the backend for the race; its answer starts the second, which
 * loads the track scene and then spawns the car. Each half can be repeated by itself: a timed-out
 * request starts again from the first, a failed track load only from the second. The loading
 * screen's text follows the progress.
 */
#include "game/race/SinglePlayerStart.h"

#include "engine/time/Tween.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/LoadingScreen.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/ADPosterManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/online/rest/NetworkManager.h"
#include "game/race/StoryObjectiveTracking.h"

namespace zento {

static void ShowProgress(const std::string& text) {
    // Does nothing while there is no loading screen, so progress can be reported at any time.
    if (auto* loading = FindScreen<LoadingScreen>(ScreenName::LoadingScreen)) loading->updateCustomTxt(text);
}

void StartSinglePlayerRace(SinglePlayerMode mode) {
    GameManager& game = *GameManager::instance;
    PlaySfx(SoundType::RaceStartButton);
    game.singlePlayerMode = int(mode);
    game.FirebaseLogEvent("zen_singleplayer", "mode", "event_id_" + std::to_string(int(mode)));
    GameManager::_gameMode = GameMode::SINGLERACE;
    ScreensManager::instance->ShowLoading(true);
    // Registered before the request goes out, so that a timeout finds its retry. The lambda copies
    // the mode, because it runs after this function has returned.
    NetworkManager::instance->RegisterTimeOutErrorCallbacks([mode] { StartSinglePlayerRace(mode); }, nullptr);
    GameDataManager::instance->GetTrainingModeAPI(LoadSinglePlayerRace);
}

void LoadSinglePlayerRace() {
    GameManager& game = *GameManager::instance;
    game.OnRaceStartedChange.Raise(true);
    if (AudioManager* audio = AudioManager::Instance()) audio->PlayOnGameIntroSounds();
    GameManager::_gameStatus = GameStatus::AssetsDownloading;
    game.SetGameModePresets();
    // Stops what is animating at this point, so tweens meant to last through the loading have to
    // start after it.
    Tweens::StopAll();
    ScreensManager::instance->ShowLoading(false);
    ShowProgress("Loading Track"); // what is on the device already reports none
    if (ADPosterManager* posters = ADPosterManager::instance) posters->ReleaseLandingScreenPoster();
    ManageScenes::LoadScene_Addressables(
        Scenes::Game_Play, game.base_map,
        [](Scene&) {
            // The mission data is set before the story tracking starts again and before the car
            // appears, so both come into a scene that has its missions.
            GameDataManager::instance->SetMissionsDataOnSceneLoad();
            if (const auto story = StoryObjectiveTracking::instance) story->StartAgain(); // it stays when the level is driven again
            ShowProgress("Loading Vehicle");
            if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->SpawnPlayerCar();
        },
        [](const std::string& message) {
            LogError("The race's track could not be loaded: ", message);
            // The loading screen makes way for the popup; RETRY runs this function again, which
            // brings it back.
            ScreensManager::instance->HideLoading();
            const auto leave = [] { GameManager::instance->ExitFromGameScene(); };
            PopupManager::instance->ShowPopup("The race could not be loaded. Check your Internet connection and try again.", "ALERT", "RETRY", "CANCEL", false,
                                              LoadSinglePlayerRace, leave, {}, true);
        },
        [](int64_t totalBytes, int64_t, float percent) {
            // The percent argument is a fraction: 0.42 is shown as 42%. A total of 0 bytes means
            // there is nothing to download, so no percentage appears.
            ShowProgress(totalBytes != 0 ? "Downloading Track (" + std::to_string(int(percent * 100)) + "%)" : "Loading Track");
        });
}

} // namespace zento
