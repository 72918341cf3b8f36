#include "game/multiplayer/MultiplayerPlayersController.h"

#include "engine/device/Device.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Environment.h"
#include "engine/render/SunLight.h"
#include "game/combat/PowerupManager.h"
#include "game/combat/WeaponHandler.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/content/BuiltIn.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/SpawnVehicles.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/drivers/WaypointProgressTracker.h"
#include "game/economy/ADPosterManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/multiplayer/NetworkIdentity.h"
#include "game/race/AchievementsTrackingScript.h"
#include "game/race/CinematicScreening.h"
#include "game/race/FinishLine.h"
#include "game/race/GameHUD_Multiplayer.h"
#include "game/race/GameHud_Training.h"
#include "game/race/MissionsTrackingScript.h"
#include "game/race/ScoreManager.h"
#include "game/race/StoryObjectiveTracking.h"
#include "game/race/TrackpointsManager.h"
#include "game/race/TraningModeResultScreen.h"
#include "game/vehicle/CameraControls.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarMaker.h"
#include "game/vehicle/Skidmarks.h"
#include "game/world/CustomCubeMapReflections.h"
#include "game/world/FlyingVehicleController.h"
#include "game/world/GamePlayVFX.h"

namespace zento {

static const RegisterComponent<MultiplayerPlayersController> playersController("MultiplayerPlayersController");

namespace {

// The starting grid: rows of three cars and rows of two cars take turns.
constexpr int firstRow = 3, secondRow = 2, division = firstRow + secondRow;
constexpr float gapAcross = 5, gapAlong = 7, heightAbove = 0.5f; // m
constexpr int trainingCars = 5, playersPlace = 4;

} // namespace

void MultiplayerPlayersController::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("rabbitCameraPrefab", rabbitCameraPrefab)("fullRaceTrackProps", fullRaceTrackProps)("finishLine", finishLine);
    fields("spawnPoint", spawnPoint)("skidmarks", skidmarks)("_playerNameOnCar", _playerNameOnCar)("droneObj", droneObj);
}

void MultiplayerPlayersController::Created() {
    instance = this;
    if (GameManager* game = GameManager::instance) {
        game->ResetGameplayDatas();
        SAVE_PLOT_DATA = game->plottingPosData_Multiplayer;
        SAVE_PLAYSTYLE_DATA = game->shouldReadPlaystyleData;
    }
    if (finishLine) finishLineScript = finishLine->Get<FinishLine>();
}

void MultiplayerPlayersController::FirstFrame() {
    if (!GameManager::instance) return; // the scene was opened on its own, without the game
    directionalLight = World::FindComponent<SunLight>();
    if (GameManager::instance->base_map != "DESERT_NIGHT")
        if (const auto reflections = LoadBuiltIn<CustomCubeMapReflections>("CustomCubeMap")) reflections->CustomizeCubeMap();
    GameManager::instance->OnGraphicsChange.Add(this, &MultiplayerPlayersController::OnGraphicsQualityChange);
    OnGraphicsQualityChange();
    Device::KeepAwake(true);
}

void MultiplayerPlayersController::ApplicationPaused(bool paused) {
    Device::KeepAwake(!paused);
    if (paused && GameManager::instance->Is_Multiplayer && !plotData.empty()) GameDataManager::instance->gameData->SavePlottingDataLocal(plotData);
}

void MultiplayerPlayersController::Destroyed() {
    Device::KeepAwake(false);
    MissionsTrackingScript::TearDown();
    AchievementsTrackingScript::instance = nullptr;
}

void MultiplayerPlayersController::Frame() {
    if (GameManager::instance && GameManager::instance->Is_Multiplayer) return RunRace();
    // During a recovery, the HUD is hidden and doesn't update the ranking, but the opponents keep driving.
    if (GameManager::_gameStatus == GameStatus::Recovery) {
        if (auto* hud = FindScreen<GameHud_Training>(ScreenName::GameHudTraining)) hud->CalculatePlayerRanking();
    }
    if (GameManager::_gameStatus != GameStatus::Race) return;
    if (trackManager) trackManager->UpdateMethod();
    if (const auto missions = MissionsTrackingScript::instance) missions->CheckAndSyncMissionsToServer();
}

// Adjusts the view distance and the fog of the city map to the graphics quality.
void MultiplayerPlayersController::OnGraphicsQualityChange() {
    const GameManager& game = *GameManager::instance;
    if (game.map_name == "CITY") {
        struct View {
            float farClip, fogStart, fogEnd;
        };
        constexpr View night[] = {{250, 100, 250}, {400, 100, 300}, {400, 100, 320}}, day[] = {{400, 100, 375}, {500, 100, 500}, {650, 100, 1500}};
        const GameDataManager* data = GameDataManager::instance;
        const int quality = data ? Clamp(int(data->userSettings->graphics), 0, 2) : 2;
        const View& view = (game.isNightMap ? night : day)[quality];
        if (CameraControls* camera = CameraControls::instance) camera->SetFarClip(view.farClip);
        if (!Environment::running.All().empty()) {
            EnvironmentSettings& sky = Environment::running.All().back()->settings;
            sky.fogStart = view.fogStart;
            sky.fogEnd = view.fogEnd;
        }
        if (game.isNightMap && directionalLight) directionalLight->SetEnabled(quality > 0 || !game.lowEndDevice);
    }
    AdjustPostProcessVol();
}

void MultiplayerPlayersController::AdjustPostProcessVol() {
    if (_car) _car->AdjustPostProcessVol();
}

// ---- the track ----

void MultiplayerPlayersController::LoadTrackProps(Action onReady) {
    const GameManager& game = *GameManager::instance;
    ScreensManager::instance->ShowLoading(false);
    trackManager = fullRaceTrackProps->GetInChildren<TrackpointsManager>();
    if (ScoreManager::instance) ScoreManager::instance->racerScript = fullRaceTrackProps->GetInChildren<PerfectRacerScript>();
    const std::string key = "Track_0" + std::to_string(game.trackID + 1) + "_Props_" + game.map_name;
    if (ADPosterManager* posters = ADPosterManager::instance) posters->GameplayPoster();
    const auto props = AddressableManager::instance->InstantiateAsyncHandler(key, fullRaceTrackProps->transform.Position(),
                                                                             fullRaceTrackProps->transform.Rotation(), fullRaceTrackProps);
    props.WhenDone(this, [this, onReady](const InstanceHandle& done) {
        SceneObject* made = done.Result();
        if (!made) return TellThatTheRaceCannotStart();
        OnTrackPropsLoaded(*made);
        onReady();
    });
}

void MultiplayerPlayersController::OnTrackPropsLoaded(SceneObject& props) {
    const GameManager& game = *GameManager::instance;
    TrackDataStorage* points = props.GetInChildren<TrackDataStorage>();
    if (!points || !trackManager || !spawnPoint || !finishLine) return LogError(props.Path(), ": the track has no points for a race");
    points->SetTrackpointsSlot(game.trackSlot);
    if (GameManager::_gameMode == GameMode::BATTLERACE || !game.isNitrousEnabled)
        if (SceneObject* nitrous = props.Find(game.map_name + "_Nitrous_Track" + std::to_string(game.trackID + 1))) World::Destroy(nitrous);
    if (SceneObject* lamps = props.Find("LampLights")) lamps->SetActive(game.base_map.find("NOON") == std::string::npos);
    if (SceneObject* lights = props.Find("NightLights")) lights->SetActive(game.isNightMap);
    trackManager->UpdateTrackIndex_SpawPointAndFinishLineObj(game.trackID, *spawnPoint, *finishLine, *points);
}

// ---- single-player races ----

void MultiplayerPlayersController::SpawnPlayerCar() {
    LoadTrackProps([this] {
        const GameDataManager& data = *GameDataManager::instance;
        _carMaker_Training = std::make_shared<CarMaker>();
        _carMaker_Training->SetCarDetails(data.selectedCarDetails).SetPremiumUser(data.playerData->isPremiumUser).SetRetry(2, 2);
        _carMaker_Training->SetActioOnComplete(WhileAlive(this, [this](SceneObject& car) { OnCarBuilt(car); }));
        _carMaker_Training->SetActioOnError(WhileAlive(this, [this](const std::string&, const std::string&) { TellThatTheRaceCannotStart(); }));
        _carMaker_Training->BuildCar();
    });
}

void MultiplayerPlayersController::TellThatTheRaceCannotStart() {
    ScreensManager::instance->HideLoading();
    const auto leave = [] {
        MySocketManager* server = GameManager::instance->Is_Multiplayer ? MySocketManager::instance.Get() : nullptr;
        if (server) server->EmitQuitRaceEvent(); // otherwise the game would offer to continue the race, and fail again
        else GameManager::instance->ExitFromGameScene();
    };
    if (PopupManager* box = PopupManager::instance)
        box->ShowPopup("The race could not be loaded. Check your Internet connection and try again.", "ALERT", "OK", "", false, leave, leave);
    else leave();
}

void MultiplayerPlayersController::SwitchLightsOn(const CarMaker& car) {
    if (!GameManager::instance->isNightMap) return;
    for (SceneObject* light : {car.headLightEmissionGO.Get(), car.focusLightsGlowGO.Get(), car.lampsGO.Get()})
        if (light) light->SetActive(true);
}

void MultiplayerPlayersController::OnCarBuilt(SceneObject& car) {
    Log("CAR LOADED");
    if (trackManager) trackManager->AssignTrackpoints(car);
    _car = &car.Add<CarControl>();
    _car->carMaker = _carMaker_Training;
    _car->Initialize(rabbitCameraPrefab, skidmarks);
    SwitchLightsOn(*_carMaker_Training);
    if (PowerupManager* powerups = PowerupManager::FindOrCreate()) powerups->EnablePowerups();
    if (droneObj && GameManager::instance->map_name == "CITY" && Random::Range(0, 10) < 3) drone = droneObj->Instantiate(car.transform.Position(), {});

    GetSpawnDivisionsCount(trainingCars);
    UpdateSpawnPosition(playersPlace, car);
    if (trackManager) trackManager->GetTrackPointIndex(car.transform.Position());
    if (SpawnVehicles* spawner = SpawnVehicles::instance) spawner->SpawnBots(WhileAlive(this, [this] { PlaceBots(); }));
    else ShowHud();
}

void MultiplayerPlayersController::PlaceBots() {
    const auto& bots = SpawnVehicles::instance->bots;
    for (size_t i = 0; i < bots.size(); ++i) {
        AiCarContrtoller& bot = *bots[i];
        UpdateSpawnPosition(int(i), bot.object);
        bot.vehicleRigidBody->Stop();
        bot.waypointTracker->ResetProgress(bot, 0); // the tracker has counted the bot's move to the grid as progress
    }
    ShowHud();
}

void MultiplayerPlayersController::ShowHud() {
    ScreensManager::instance->LoadScreen(ScreenName::GameHudTraining, WhileAlive(this, [this] {
                                             if (!_car) return;
                                             ScreensManager::instance->HideLoading();
                                             _carMaker_Training->ToggleCharacVisiblity(true);
                                             GameManager::_gameStatus = GameStatus::Intro;
                                             onPlayerCarLoaded.Raise(_car->object);
                                             onPlayerCarLoaded.Clear();
                                         }));
}

// ---- the grid ----

void MultiplayerPlayersController::GetSpawnDivisionsCount(int maxPlayers) {
    totalSpawningDivisions = maxPlayers / division;
    lastSpawnDivisionCount = maxPlayers % division;
    if (lastSpawnDivisionCount > 0) ++totalSpawningDivisions;
    else lastSpawnDivisionCount = division;
}

void MultiplayerPlayersController::UpdateSpawnPosition(int jo, SceneObject& car) {
    if (!spawnPoint) return;
    const int group = jo / division, row = jo % division / firstRow;
    int inRow = row == 0 ? firstRow : secondRow;
    if (group == totalSpawningDivisions - 1) inRow = row == 0 ? std::min(lastSpawnDivisionCount, firstRow) : std::max(lastSpawnDivisionCount - firstRow, 1);
    const Vector3 offset{float(jo % inRow) * gapAcross - gapAcross * float(inRow - 1) / 2, heightAbove, -gapAlong * float(row + 2 * group)};
    car.transform.SetPose(spawnPoint->transform.Position() + spawnPoint->transform.ToWorldDirection(offset), spawnPoint->transform.Rotation());
}

// ---- the race ----

void MultiplayerPlayersController::OnRaceStarted() {
    if (TrafficCarManager* traffic = TrafficCarManager::instance) traffic->OnRaceStarted();
    if (finishLineScript) finishLineScript->GetHUDRef();
    ArmLauncher();
}

// Activates the local car's launcher. If the race server counts the ammunition of the car's weapon, `BaseWeaponHandler` fires it instead.
void MultiplayerPlayersController::ArmLauncher() {
    WeaponHandler* launcher = _car ? _car->object.GetInChildren<WeaponHandler>() : nullptr;
    const auto* weapon = _car ? _car->object.GetInChildren<BaseWeaponHandler>() : nullptr;
    if (launcher && !(weapon && weapon->weaponProperties.maxAmmoCapacity > 0)) launcher->object.SetActive(true);
}

void MultiplayerPlayersController::OnExitTeleportUpdateTrackPointIndex() {
    if (trackManager && _car) trackManager->GetTrackPointIndex(_car->transform.Position());
    UpdateOwnCheckPoint();
}

void MultiplayerPlayersController::UpdateOwnCheckPoint() {
    if (_car && _car->raceCompleted) return; // the final rank is already certain
    if (GameManager::instance->Is_Multiplayer) {
        if (gameHud_Multiplayer) gameHud_Multiplayer->CheckAndUpdateTrackPointIndex(playerJoinOrder);
        return;
    }
    if (auto* hud = FindScreen<GameHud_Training>(ScreenName::GameHudTraining)) hud->CheckAndUpdateTrackPointIndex();
}

void MultiplayerPlayersController::OnRaceComplete() {
    if (GameManager::instance->Is_Multiplayer) CompleteMultiplayerRace();
    else CompleteOwnRace();
    if (!_car || !_car->gVfx || !finishLine) return;
    constexpr float pastTheLine = 80; // m; the finish line's forward axis points back along the track
    Vector3 place = finishLine->transform.Position() - finishLine->transform.Forward() * pastTheLine;
    place.y -= FinishLine::bannerHeight;
    _car->gVfx->Celebration(place, finishLine->transform.Rotation(), finishLine);
}

void MultiplayerPlayersController::CompleteOwnRace() {
    const GameManager& game = *GameManager::instance;
    GameDataManager::instance->carGameplayData.reset();
    const auto story = StoryObjectiveTracking::instance;
    const bool hasWon = game.singlePlayerMode == int(SinglePlayerMode::Story) ? !story || story->starsGained != 0 : singlePlayerRankOnFinish == 1;
    PlaySfx(hasWon ? SoundType::Winning1 : SoundType::Losing1);
    GameManager::_gameStatus = GameStatus::Result;
    ScreensManager::instance->LoadScreen(ScreenName::TrainingModeResultScreen, [place = singlePlayerRankOnFinish] {
        if (const auto missions = MissionsTrackingScript::instance) missions->OnRaceCompleteCacheFinalMissionsData();
        if (auto* result = FindScreen<TraningModeResultScreen>(ScreenName::TrainingModeResultScreen)) result->StoreResult(place);
    });
    constexpr float timeForTheFinish = 5; // s
    StartRoutine(CloseScreen(timeForTheFinish));
    if (TrafficCarManager* traffic = TrafficCarManager::instance) traffic->OnRaceEnded();
}

Routine MultiplayerPlayersController::CloseScreen(float delay) {
    co_await Seconds(delay);
    const GameManager& game = *GameManager::instance;
    if (game.Is_Multiplayer) {
        co_await CloseMultiplayerRace();
        co_return;
    }
    if (game.cinematicScreening)
        game.cinematicScreening->ChangeScreenPos(game.singlePlayerMode == int(SinglePlayerMode::Story) ? ScreenPos::CLOSE : ScreenPos::MID);
    ScreensManager::instance->ShowScreen(ScreenName::TrainingModeResultScreen);
    if (AudioManager* audio = AudioManager::Instance()) audio->PlayOnGameFinishSounds();
}

void MultiplayerPlayersController::ReleaseCamera() {
    if (CameraControls* camera = CameraControls::instance) {
        camera->finishLineCinematics = false;
        camera->object.SetParent(nullptr); // the camera may be attached to the car, which is about to be removed
    }
}

// Releases the advertisements that were shown along the track, and the jet.
void MultiplayerPlayersController::ReleaseSurroundings() {
    if (ADPosterManager* posters = ADPosterManager::instance) posters->ReleaseAdPosters();
    if (FlyingVehicleController* vehicles = FlyingVehicleController::instance) {
        vehicles->ReleaseBlimpMaterial();
        vehicles->ReleaseAirBallonMaterial();
    }
    World::Destroy(jetObj);
}

void MultiplayerPlayersController::TrainingModeExitScene() {
    ReleaseCamera();
    if (_carMaker_Training) _carMaker_Training->RemoveCar();
    World::Destroy(drone);
    ReleaseSurroundings();
}

} // namespace zento
