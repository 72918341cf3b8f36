/*
 * Prepares a race scene and takes the race from the starting grid to the result. In a
 * single-player race, the steps form a chain: the track's props are loaded, the player's car is
 * built, the bots are placed, and the HUD and the intro follow. Each step starts in the callback
 * of the one before, since loading takes several frames. Until the car is built, `_car` is empty,
 * so the methods that can run earlier check it. The size of the grid has to be computed before a
 * car is placed on it. Multiplayer races branch off to methods of their own for the frame update
 * and the finish.
 */
#include "game/multiplayer/MultiplayerPlayersController.h"

#include "engine/device/Device.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Environment.h"
#include "engine/render/SunLight.h"
#include "game/combat/missiles/WeaponHandler.h"
#include "game/combat/pickups/PowerupManager.h"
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
#include "game/multiplayer/MySocketManager.h"
#include "game/multiplayer/NetworkIdentity.h"
#include "game/race/AchievementsTrackingScript.h"
#include "game/race/FinishLine.h"
#include "game/race/MissionsTrackingScript.h"
#include "game/race/ScoreManager.h"
#include "game/race/TrackpointsManager.h"
#include "game/race/hud/GameHUD_Multiplayer.h"
#include "game/race/hud/GameHud_Training.h"
#include "game/race/result/TraningModeResultScreen.h"
#include "game/race/start/CinematicScreening.h"
#include "game/race/start/CountdownCamera_Multiplayer.h"
#include "game/race/story/StoryObjectiveTracking.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "game/vehicle/camera/CameraControls.h"
#include "game/vehicle/effects/GamePlayVFX.h"
#include "game/vehicle/effects/Skidmarks.h"
#include "game/world/effects/CustomCubeMapReflections.h"
#include "game/world/flying/FlyingVehicleController.h"
#include "game/world/props/ADPosterManager.h"

namespace zento {

static const RegisterComponent<MultiplayerPlayersController> playersController("MultiplayerPlayersController");

// The starting grid has rows of three cars and rows of two cars in turn. One row of each kind is a division.
static constexpr int carsInFrontRow = 3, carsInBackRow = 2;
// Slots 0 to 2 of a division form its front row, and slots 3 and 4 its back row. Slot 5 begins the
// next division.
static constexpr int carsInDivision = carsInFrontRow + carsInBackRow;

// In a single-player race, four bots take the first slots of the starting grid, and the player the last one.
static constexpr int singlePlayerCars = 5, singlePlayerSlot = 4;

void MultiplayerPlayersController::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("rabbitCameraPrefab", rabbitCameraPrefab)("fullRaceTrackProps", fullRaceTrackProps)("finishLine", finishLine);
    fields("spawnPoint", spawnPoint)("skidmarks", skidmarks)("_playerNameOnCar", _playerNameOnCar)("droneObj", droneObj);
}

void MultiplayerPlayersController::Created() {
    instance = this;
    if (GameManager* game = GameManager::instance) {
        // The reset comes before the two flags are read, so they hold the values that are valid
        // for this race.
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
    // The event reports later changes, so the current quality has to be applied once by hand. The
    // sun must have been looked up by then, because this call may switch it off.
    OnGraphicsQualityChange();
    CameraControls::moved.Add(this, &MultiplayerPlayersController::UpdateNamePlates);
    Device::KeepAwake(true);
}

void MultiplayerPlayersController::ApplicationPaused(bool paused) {
    Device::KeepAwake(!paused);
    // The system can end a paused app without another call, so the recorded data is saved now.
    if (paused && GameManager::instance->Is_Multiplayer && !plotData.empty()) GameDataManager::instance->gameData->SavePlottingDataLocal(plotData);
}

void MultiplayerPlayersController::Destroyed() {
    Device::KeepAwake(false);
    MissionsTrackingScript::TearDown();
    // The pointer is static and would outlive the scene. The next race must not find the tracker
    // of this one.
    AchievementsTrackingScript::instance = nullptr;
}

void MultiplayerPlayersController::Frame() {
    // A multiplayer race has its own update, so nothing below runs for it. The manager is missing
    // if the scene was opened on its own.
    if (GameManager::instance && GameManager::instance->Is_Multiplayer) return UpdateMultiplayerRace();
    // While the car is put back onto the track, the HUD is hidden and doesn't update the ranking itself.
    if (GameManager::_gameStatus == GameStatus::Recovery) {
        if (auto* hud = FindScreen<GameHud_Training>(ScreenName::GameHudTraining)) hud->CalculatePlayerRanking();
    }
    // Progress on the track and in the missions counts only during the race itself, and not in the
    // intro, during a recovery or after the finish.
    if (GameManager::_gameStatus != GameStatus::Race) return;
    if (trackManager) trackManager->UpdateMethod();
    if (const auto missions = MissionsTrackingScript::instance) missions->CheckAndSyncMissionsToServer();
}

// Adjusts the view distance and the fog of the city map to the graphics quality.
void MultiplayerPlayersController::OnGraphicsQualityChange() {
    const GameManager& game = *GameManager::instance;
    if (game.map_name == "CITY") {
        struct View {
            float farClip, fogStart, fogEnd; // metres
        };
        // one entry for each graphics quality, from low to high
        constexpr View nightViews[] = {{250, 100, 250}, {400, 100, 300}, {400, 100, 320}};
        constexpr View dayViews[] = {{400, 100, 375}, {500, 100, 500}, {650, 100, 1500}};
        const GameDataManager* data = GameDataManager::instance;
        // The clamp keeps the index inside the tables, and without saved settings the highest
        // quality is used. For example, quality 1 at night gives a far clip of 400 metres and fog
        // from 100 to 300 metres.
        const int quality = data ? Clamp(int(data->userSettings->graphics), 0, 2) : 2;
        const View& view = game.isNightMap ? nightViews[quality] : dayViews[quality];
        if (CameraControls* camera = CameraControls::instance) camera->SetFarClip(view.farClip);
        // The list can be empty, and calling back() on an empty list is undefined.
        if (!Environment::running.All().empty()) {
            EnvironmentSettings& sky = Environment::running.All().back()->settings;
            sky.fogStart = view.fogStart;
            sky.fogEnd = view.fogEnd;
        }
        // The light goes off only at the lowest quality on a low-end device. It is set in both
        // directions, so it comes back when the player raises the quality during the race.
        if (game.isNightMap && directionalLight) directionalLight->SetEnabled(quality > 0 || !game.lowEndDevice);
    }
    // Stands outside the condition, since it applies to each map and not just to the city.
    AdjustPostProcessVol();
}

void MultiplayerPlayersController::AdjustPostProcessVol() {
    if (_car) _car->AdjustPostProcessVol();
}

// ---- the track ----

void MultiplayerPlayersController::LoadTrackProps(Action onReady) {
    const GameManager& game = *GameManager::instance;
    // This loading display stays up through the whole chain. StartSinglePlayerIntro or
    // ShowLoadingError takes it down.
    ScreensManager::instance->ShowLoading(false);
    trackManager = fullRaceTrackProps->GetInChildren<TrackpointsManager>();
    if (ScoreManager::instance) ScoreManager::instance->racerScript = fullRaceTrackProps->GetInChildren<PerfectRacerScript>();
    // Track IDs start at 0 but the names of the assets at 1, so track 0 in the city gives
    // "Track_01_Props_CITY". The zero is a fixed part of the name and not padding: track 9 gives
    // "Track_010".
    const std::string key = "Track_0" + std::to_string(game.trackID + 1) + "_Props_" + game.map_name;
    if (ADPosterManager* posters = ADPosterManager::instance) posters->GameplayPoster();
    const auto props = AddressableManager::instance->InstantiateAsyncHandler(key, fullRaceTrackProps->transform.Position(),
                                                                             fullRaceTrackProps->transform.Rotation(), fullRaceTrackProps);
    props.WhenDone(this, [this, onReady](const InstanceHandle& handle) {
        SceneObject* loadedProps = handle.Result();
        // `onReady` is not called after a failed load, so no car is built for a track without
        // props.
        if (!loadedProps) return ShowLoadingError();
        OnTrackPropsLoaded(*loadedProps);
        onReady();
    });
}

void MultiplayerPlayersController::OnTrackPropsLoaded(SceneObject& props) {
    const GameManager& game = *GameManager::instance;
    TrackDataStorage* points = props.GetInChildren<TrackDataStorage>();
    if (!points || !trackManager || !spawnPoint || !finishLine) return LogError(props.Path(), ": the track has no points for a race");
    // The slot is chosen first, because the track manager receives these points at the end of this
    // method.
    points->SetTrackpointsSlot(game.trackSlot);
    // Battle races have no nitrous pickups, even if nitrous is switched on. The name searched for
    // below has the form "CITY_Nitrous_Track1" for track 0.
    const bool hasNitrous = game.isNitrousEnabled && GameManager::_gameMode != GameMode::BATTLERACE;
    SceneObject* nitrousPickups = props.Find(game.map_name + "_Nitrous_Track" + std::to_string(game.trackID + 1));
    if (nitrousPickups && !hasNitrous) World::Destroy(nitrousPickups);
    // The lamps depend on the name of the map and the lights on the night flag. A map that is
    // neither noon nor night therefore has its lamps on and its night lights off.
    if (SceneObject* lamps = props.Find("LampLights")) lamps->SetActive(game.base_map.find("NOON") == std::string::npos);
    if (SceneObject* lights = props.Find("NightLights")) lights->SetActive(game.isNightMap);
    trackManager->UpdateTrackIndex_SpawPointAndFinishLineObj(game.trackID, *spawnPoint, *finishLine, *points);
}

// ---- single-player races ----

void MultiplayerPlayersController::SpawnPlayerCar() {
    // The car has to wait for the track, since OnSinglePlayerCarBuilt assigns the track's points
    // to it.
    LoadTrackProps([this] {
        const GameDataManager& data = *GameDataManager::instance;
        // Kept as a member, because the maker is still needed after the build: the intro shows the
        // driver through it, and TrainingModeExitScene removes the car with it.
        _carMaker_Training = std::make_shared<CarMaker>();
        _carMaker_Training->SetCarDetails(data.selectedCarDetails).SetPremiumUser(data.playerData->isPremiumUser).SetRetry(2, 2);
        _carMaker_Training->SetActioOnComplete(WhileAlive(this, [this](SceneObject& car) { OnSinglePlayerCarBuilt(car); }));
        _carMaker_Training->SetActioOnError(WhileAlive(this, [this](const std::string&, const std::string&) { ShowLoadingError(); }));
        _carMaker_Training->BuildCar();
    });
}

void MultiplayerPlayersController::ShowLoadingError() {
    ScreensManager::instance->HideLoading();
    // Captures nothing, so it still works if this controller is gone when the popup is answered.
    // It is passed for both answers, and it runs at once if there is no popup to show.
    const auto leave = [] {
        const bool isMultiplayer = GameManager::instance->Is_Multiplayer && MySocketManager::instance;
        if (isMultiplayer) MySocketManager::instance->EmitQuitRaceEvent(); // otherwise, the game would offer to continue the race, and fail again
        else GameManager::instance->ExitFromGameScene();
    };
    if (PopupManager* box = PopupManager::instance)
        box->ShowPopup("The race could not be loaded. Check your Internet connection and try again.", "ALERT", "OK", "", false, leave, leave);
    else leave();
}

void MultiplayerPlayersController::SwitchLightsOnAtNight(const CarMaker& car) {
    if (!GameManager::instance->isNightMap) return;
    // A car may lack some of these lights, so each one is checked.
    for (SceneObject* light : {car.headLightEmissionGO.Get(), car.focusLightsGlowGO.Get(), car.lampsGO.Get()})
        if (light) light->SetActive(true);
}

void MultiplayerPlayersController::OnSinglePlayerCarBuilt(SceneObject& car) {
    Log("CAR LOADED");
    if (trackManager) trackManager->AssignTrackpoints(car);
    _car = &car.Add<CarControl>();
    _car->carMaker = _carMaker_Training;
    _car->Initialize(rabbitCameraPrefab, skidmarks);
    SwitchLightsOnAtNight(*_carMaker_Training);
    if (PowerupManager* powerups = PowerupManager::FindOrCreate()) powerups->EnablePowerups();
    const bool canHaveDrone = droneObj && GameManager::instance->map_name == "CITY";
    // Range gives 0 to 9 here, so a drone appears in about three of ten races in the city.
    if (canHaveDrone && Random::Range(0, 10) < 3) drone = droneObj->Instantiate(car.transform.Position(), {});

    // Must come before the first call of UpdateSpawnPosition, including those in PlaceBots. Five
    // cars make exactly one full division, and the player's slot 4 is in its back row.
    GetSpawnDivisionsCount(singlePlayerCars);
    UpdateSpawnPosition(singlePlayerSlot, car);
    // Looks up the track point from the car's position, so the car must already stand on the grid.
    if (trackManager) trackManager->GetTrackPointIndex(car.transform.Position());
    if (SpawnVehicles* spawner = SpawnVehicles::instance) spawner->SpawnBots(WhileAlive(this, [this] { PlaceBots(); }));
    else StartSinglePlayerIntro();
}

void MultiplayerPlayersController::PlaceBots() {
    const auto& bots = SpawnVehicles::instance->bots;
    // The bot's index is also its slot. Four bots fill slots 0 to 3, and a fifth one would land on
    // the player's slot 4.
    for (size_t i = 0; i < bots.size(); ++i) {
        AiCarContrtoller& bot = *bots[i];
        UpdateSpawnPosition(int(i), bot.object);
        // Speed left over from before the move would carry the bot away from its slot.
        bot.vehicleRigidBody->Stop();
        bot.waypointTracker->ResetProgress(bot, 0); // the tracker has counted the move to the starting grid as progress
    }
    StartSinglePlayerIntro();
}

void MultiplayerPlayersController::StartSinglePlayerIntro() {
    const auto onHudLoaded = [this] {
        // The HUD loads over several frames, and the car may be gone by then.
        if (!_car) return;
        ScreensManager::instance->HideLoading();
        _carMaker_Training->ToggleCharacVisiblity(true);
        // The status changes before the event is raised, so that listeners already find the intro
        // under way.
        GameManager::_gameStatus = GameStatus::Intro;
        onPlayerCarLoaded.Raise(_car->object);
        // The event is meant for one car only. Listeners have to register again to hear of the
        // next one.
        onPlayerCarLoaded.Clear();
        // A free drive has no intro. Skip it at once, because this frame already shows the race.
        CountdownCamera_Multiplayer* introCamera = _car->cinema.countdown;
        if (GameManager::instance->isFreeRoamRace && introCamera) introCamera->SkipIntro();
    };
    ScreensManager::instance->LoadScreen(ScreenName::GameHudTraining, WhileAlive(this, onHudLoaded));
}

// ---- the starting grid ----

void MultiplayerPlayersController::GetSpawnDivisionsCount(int maxPlayers) {
    // Seven cars make two divisions with two cars in the last one. Five cars leave no remainder,
    // so the last division counts as full with five cars instead of empty.
    totalSpawningDivisions = maxPlayers / carsInDivision;
    lastSpawnDivisionCount = maxPlayers % carsInDivision;
    if (lastSpawnDivisionCount > 0) ++totalSpawningDivisions;
    else lastSpawnDivisionCount = carsInDivision;
}

void MultiplayerPlayersController::UpdateSpawnPosition(int jo, SceneObject& car) {
    if (!spawnPoint) return;
    const int division = jo / carsInDivision;
    // Within a division, slots 0 to 2 divided by 3 give row 0, and slots 3 and 4 give row 1.
    const int row = jo % carsInDivision / carsInFrontRow; // 0: the front row of the division, 1: the back row
    const bool isFrontRow = row == 0;
    const bool isLastDivision = division == totalSpawningDivisions - 1;
    int carsInRow = isFrontRow ? carsInFrontRow : carsInBackRow;
    // A row that isn't full closes up, so that it stays centred. With seven cars, the last front
    // row holds two. The lower limit of 1 matters for slots beyond the counted cars, because
    // `carsInRow` is a divisor below.
    if (isLastDivision) carsInRow = isFrontRow ? std::min(lastSpawnDivisionCount, carsInFrontRow) : std::max(lastSpawnDivisionCount - carsInFrontRow, 1);

    constexpr float carSpacing = 5, rowSpacing = 7, heightAboveRoad = 0.5f; // metres
    // Centres the row on the spawn point: three cars stand at -5, 0 and 5 metres, two cars at -2.5
    // and 2.5, and a single car at 0.
    const float leftmostX = -carSpacing * float(carsInRow - 1) / 2;
    // Neighbouring slots of a row have different remainders, so no two cars share a place. The
    // order can differ from the slot numbers, though: in the back row, slot 3 gives 1 and slot 4
    // gives 0.
    const int slotInRow = jo % carsInRow;
    // Each earlier division adds two rows. Slot 8 is in the back row of the second division, so
    // three rows are ahead of it and it starts 21 metres behind the front.
    const int rowsAhead = row + 2 * division;
    const Vector3 offset{leftmostX + float(slotInRow) * carSpacing, heightAboveRoad, -rowSpacing * float(rowsAhead)};
    const Transform& grid = spawnPoint->transform;
    // The offset is relative to the grid, so it is turned into the grid's direction before it is
    // added. The cars also take over the grid's rotation and thus face down the track.
    car.transform.SetPose(grid.Position() + grid.ToWorldDirection(offset), grid.Rotation());
}

// ---- the race ----

void MultiplayerPlayersController::OnRaceStarted() {
    if (TrafficCarManager* traffic = TrafficCarManager::instance) traffic->OnRaceStarted();
    // The finish line was found when the scene was created, but the HUD is loaded later, so the
    // line can pick it up only now.
    if (finishLineScript) finishLineScript->GetHUDRef();
    ActivateLauncher();
}

// Activates the weapon of the local car, unless the race server counts its ammunition. In that case, BaseWeaponHandler fires the weapon.
void MultiplayerPlayersController::ActivateLauncher() {
    if (!_car) return;
    WeaponHandler* launcher = _car->object.GetInChildren<WeaponHandler>();
    const auto* weapon = _car->object.GetInChildren<BaseWeaponHandler>();
    const bool isCountedByServer = weapon && weapon->weaponProperties.maxAmmoCapacity > 0;
    if (launcher && !isCountedByServer) launcher->object.SetActive(true);
}

void MultiplayerPlayersController::OnExitTeleportUpdateTrackPointIndex() {
    // A teleport moves the car past track points that it never touched. The index is therefore
    // looked up again from the new position before the HUD checks it.
    if (trackManager && _car) trackManager->GetTrackPointIndex(_car->transform.Position());
    UpdateOwnCheckPoint();
}

void MultiplayerPlayersController::UpdateOwnCheckPoint() {
    if (_car && _car->raceCompleted) return; // the final rank doesn't change any more
    if (GameManager::instance->Is_Multiplayer) {
        // In a multiplayer race, the HUD follows several cars, so it has to be told which one is
        // the local player's.
        if (gameHud_Multiplayer) gameHud_Multiplayer->CheckAndUpdateTrackPointIndex(playerJoinOrder);
        return;
    }
    if (auto* hud = FindScreen<GameHud_Training>(ScreenName::GameHudTraining)) hud->CheckAndUpdateTrackPointIndex();
}

void MultiplayerPlayersController::OnRaceComplete() {
    if (GameManager::instance->Is_Multiplayer) CompleteMultiplayerRace();
    else CompleteSinglePlayerRace();
    // The result is already on its way at this point. A missing car, effect or finish line only
    // skips the celebration.
    if (!_car || !_car->gVfx || !finishLine) return;
    constexpr float distanceBehindLine = 80;                           // metres
    const Vector3 drivingDirection = -finishLine->transform.Forward(); // the finish line faces the cars that arrive
    // The spot lies beyond the line as seen by the arriving cars. If the line stands at z = 100
    // and faces +z, the cars drive towards -z, and the celebration takes place at z = 20.
    Vector3 celebrationPosition = finishLine->transform.Position() + drivingDirection * distanceBehindLine;
    celebrationPosition.y -= FinishLine::bannerHeight;
    _car->gVfx->Celebration(celebrationPosition, finishLine->transform.Rotation(), finishLine);
}

bool MultiplayerPlayersController::HasWonSinglePlayerRace() const {
    const bool isStory = GameManager::instance->singlePlayerMode == int(SinglePlayerMode::Story);
    // Outside the story, only first place wins. In the story, the rank doesn't matter: at least
    // one star is needed, and a race without objective tracking counts as won.
    if (!isStory) return singlePlayerRankOnFinish == 1;
    const auto story = StoryObjectiveTracking::instance;
    return !story || story->starsGained != 0;
}

void MultiplayerPlayersController::CompleteSinglePlayerRace() {
    GameDataManager::instance->carGameplayData.reset();
    PlaySfx(HasWonSinglePlayerRace() ? SoundType::Winning1 : SoundType::Losing1);
    GameManager::_gameStatus = GameStatus::Result;
    // The result screen loads during the finish scene, and CloseScreen shows it later. The rank is
    // copied into the callback, so this doesn't depend on the controller still being there.
    ScreensManager::instance->LoadScreen(ScreenName::TrainingModeResultScreen, [rank = singlePlayerRankOnFinish] {
        // The final mission data is cached before the result is handed to the screen.
        if (const auto missions = MissionsTrackingScript::instance) missions->OnRaceCompleteCacheFinalMissionsData();
        if (auto* resultScreen = FindScreen<TraningModeResultScreen>(ScreenName::TrainingModeResultScreen)) resultScreen->StoreResult(rank);
    });
    constexpr float finishSceneDuration = 5; // seconds
    StartRoutine(CloseScreen(finishSceneDuration));
    if (TrafficCarManager* traffic = TrafficCarManager::instance) traffic->OnRaceEnded();
}

Routine MultiplayerPlayersController::CloseScreen(float delay) {
    co_await Seconds(delay);
    const GameManager& game = *GameManager::instance;
    // A multiplayer race closes its bars and shows its result in a routine of its own. The rest of
    // this method is for single-player races.
    if (game.Is_Multiplayer) {
        co_await CloseBarsAndShowResult();
        co_return;
    }
    const bool isStory = game.singlePlayerMode == int(SinglePlayerMode::Story);
    if (game.cinematicScreening) game.cinematicScreening->ChangeScreenPos(isStory ? ScreenPos::CLOSE : ScreenPos::MID);
    ScreensManager::instance->ShowScreen(ScreenName::TrainingModeResultScreen);
    if (AudioManager* audio = AudioManager::Instance()) audio->PlayOnGameFinishSounds();
}

void MultiplayerPlayersController::DetachCamera() {
    CameraControls* camera = CameraControls::instance;
    if (!camera) return;
    camera->finishLineCinematics = false;
    // The camera may be attached to the car, and an object's children are removed together with
    // it.
    camera->object.SetParent(nullptr);
}

void MultiplayerPlayersController::ReleaseAdvertisementsAndJet() {
    if (ADPosterManager* posters = ADPosterManager::instance) posters->ReleaseAdPosters();
    if (FlyingVehicleController* vehicles = FlyingVehicleController::instance) {
        vehicles->ReleaseBlimpMaterial();
        vehicles->ReleaseAirBallonMaterial();
    }
    World::Destroy(jetObj);
}

void MultiplayerPlayersController::TrainingModeExitScene() {
    // Has to come before the car is removed, or the camera could disappear with it.
    DetachCamera();
    if (_carMaker_Training) _carMaker_Training->RemoveCar();
    // Most races have no drone, so Destroy must accept an empty reference here.
    World::Destroy(drone);
    ReleaseAdvertisementsAndJet();
}

} // namespace zento
