/*
 * Fills a track with traffic, police cars, bots and pedestrians. FirstFrame() loads the track set,
 * whose circuits are the lanes that everything else needs. Traffic and pedestrians follow once the
 * road is loaded, except that multiplayer traffic comes through SpawnVehicles_Multiplayer(), and
 * bots come when SpawnBots() is called. Loading is asynchronous: a request is made with all its
 * settings, a callback sets up the finished object, and a routine waits wherever the whole group
 * is needed. Register() finally enters each vehicle in TrafficCarManager under an id that also
 * becomes the name of its collider.
 */
#include "game/drivers/SpawnVehicles.h"

#include "engine/math/Random.h"
#include "engine/physics/Physics.h"
#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/drivers/AiBotMaterialHandler.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/TrackSet.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/drivers/WaypointProgressTracker.h"
#include "game/race/TrackpointsManager.h"
#include "game/race/hud/GameHUD_Multiplayer.h"
#include "game/vehicle/effects/ParticlesController.h"
#include "game/world/people/CharacterHandler.h"

namespace zento {

static const RegisterComponent<SpawnVehicles> spawnVehicles("SpawnVehicles");

namespace {

constexpr int maxBots = 4;

// SpawnVehicleLocal() chooses its police models from this same range, so the two have to be
// changed together.
bool IsPoliceCar(int carIndex) { return carIndex >= 20 && carIndex <= 22; }

// Returns the bot models for a level, from the weakest to the strongest.
const std::vector<int>& BotModelsFor(int level) {
    // Level 9 still uses the first group, level 10 the second, and levels from 50 on use
    // lastModels. The strongest model must stay last in each list, because LoadBots() gives it to
    // the first bot. The lists are static, so the returned reference stays valid.
    struct Group {
        int endLevel; // the first level that doesn't use these models
        std::vector<int> models;
    };
    static const std::vector<Group> groups{{10, {1, 2, 4}}, {20, {3, 9}}, {30, {10, 11, 12}}, {40, {5, 8}}, {50, {6, 7}}};
    static const std::vector<int> lastModels{6, 7, 13};
    for (const Group& group : groups)
        if (level < group.endLevel) return group.models;
    return lastModels;
}

// Returns a random number below `count` that isn't in `usedNumbers`, and adds it there. If all numbers are used, it starts again.
int TakeUnusedNumber(std::set<int>& usedNumbers, int count) {
    // Once the set is full it is emptied, because the loop below would never end without a free
    // number. With count 4 and 0, 1 and 3 used, the loop draws until it gets 2, and the next call
    // can return any of the four again.
    if (int(usedNumbers.size()) >= count) usedNumbers.clear();
    int number = Random::Range(0, count);
    while (usedNumbers.contains(number)) number = Random::Range(0, count);
    usedNumbers.insert(number);
    return number;
}

std::array<Vector3, 2> SmokePositions(const std::vector<Ref<WheelCollider>>& axle) {
    std::array<Vector3, 2> positions;
    // Only the first two wheels of an axle get smoke. The limit also keeps the index in range for
    // an axle with fewer wheels.
    const size_t count = std::min(axle.size(), positions.size());
    for (size_t i = 0; i < count; ++i) positions[i] = SpawnVehicles::SetOffsetTyreSmoke(axle[i]->transform.Position());
    return positions;
}

void AddTyreSmoke(AiCarContrtoller& driver) {
    driver.particlesController = &driver.object.Add<ParticlesController>();
    driver.particlesController->InstantiateTyreSmoke(&driver.object, SmokePositions(driver.frontWheels), SmokePositions(driver.backWheels));
}

} // namespace

void SpawnVehicles::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("policeParent", policeParent)("trafficCarParent", trafficCarParent)("botParent", botParent)("charactersParent", charactersParent);
    fields("characters", characters)("botColors", botColors)("startSpawnIndex", startSpawnIndex);
}

// ---- set-up ----

void SpawnVehicles::Created() { instance = this; }

void SpawnVehicles::FirstFrame() {
    const bool isSceneShownWithoutGame = !GameManager::instance;
    if (isSceneShownWithoutGame) return;
    trafficCarManager = TrafficCarManager::instance;
    const GameManager& game = *GameManager::instance;
    // Track IDs start at 0 but the content keys at 1, so trackID 0 loads the set numbered 1.
    const std::string trackSetKey = game.map_name + "_" + trafficSetName + std::to_string(game.trackID + 1) + setName;
    const InstanceHandle load = AddressableManager::instance->InstantiateAsyncHandler(trackSetKey);
    load.WhenDone(this, [this](const InstanceHandle& finishedLoad) { OnTrackSetLoaded(finishedLoad.Result()); });
}

void SpawnVehicles::OnTrackSetLoaded(SceneObject* trackSetObject) {
    // Set even if loading has failed, because LoadBots() waits for it. Otherwise the routine would
    // wait forever and its callback would never be called.
    isTrackSetDone = true;
    trackSet = trackSetObject ? trackSetObject->Get<TrackSet>() : nullptr;
    if (!trackSet) return LogError("SpawnVehicles: the track has no lanes for bots and traffic");
    forwardCircuit = trackSet->forwardCircuit;
    backwardCircuit = trackSet->backwardCircuit;
    botCircuit = trackSet->botCircuit;
    StartRoutine(SpawnWhenRoadIsLoaded());
}

Routine SpawnVehicles::SpawnWhenRoadIsLoaded() {
    const auto isRoadLoaded = [] {
        const TrackpointsManager* track = World::FindComponent<TrackpointsManager>();
        // A scene without a TrackpointsManager counts as loaded, since there is nothing to wait
        // for.
        return !track || track->trackpointsData; // the road is loaded together with the trackpoints
    };
    co_await Until(isRoadLoaded);
    const GameManager& game = *GameManager::instance;
    constexpr bool isMultReconnection = false;
    // In multiplayer, the list is passed to SpawnVehicles_Multiplayer() instead.
    if (!game.Is_Multiplayer) SpawnVehicle(game.trafficSpawnData, isMultReconnection);
    SpawnCharacters();
}

void SpawnVehicles::Destroyed() {
    for (const AssetHandle<Texture>& decal : botDecalList) decal.Release();
    botDecalList.clear();
    // The list is kept if the scene is closed before the result, so the same traffic can be
    // spawned again.
    if (GameManager::instance && GameManager::_gameStatus == GameStatus::Result) GameManager::instance->trafficSpawnData.clear();
}

void SpawnVehicles::Register(const std::string& id, AiCarContrtoller& driver) const {
    if (!driver.carCollider) return LogError(driver.object.Path(), ": the vehicle can't be registered without a collider");
    // PoliceCar uses this name too: it looks up bots by it, and turns it into a number to tell
    // other clients which police car is chasing.
    driver.carCollider->name = id;
    driver.carColliderComponent = driver.carCollider->Get<Collider>();
    if (trafficCarManager) trafficCarManager->AddTrafficVehicles(id, driver);
}

// ---- traffic and police ----

void SpawnVehicles::SpawnVehicle(const std::vector<TrafficSpawnData>& list, bool isMultReconnection) {
    if (!forwardCircuit || !backwardCircuit) return;
    constexpr float maxSpeed = 40; // km/h
    const auto isInFrontLane = [](const TrafficSpawnData& vehicle) { return vehicle.l == 1; };
    noOfVehicles = int(list.size());
    const int frontCount = int(std::count_if(list.begin(), list.end(), isInFrontLane));
    const int backCount = noOfVehicles - frontCount;

    // The vehicles are distributed evenly over the waypoints of their lane.
    const auto waypointsPerVehicle = [this](const WaypointCircuit& circuit, int vehicleCount) {
        // With 110 waypoints, startSpawnIndex 10 and 20 vehicles, the step is 5, so they stand at
        // 10, 15 and so on up to 105. The check for 0 avoids a division by zero when a lane has no
        // vehicles.
        return vehicleCount == 0 ? 0 : (circuit.wayPointLength - startSpawnIndex) / vehicleCount;
    };
    const int frontStep = waypointsPerVehicle(*forwardCircuit, frontCount);
    const int backStep = waypointsPerVehicle(*backwardCircuit, backCount);
    int frontIndex = startSpawnIndex;
    int backIndex = startSpawnIndex;
    for (const TrafficSpawnData& vehicle : list) {
        const int carIndex = vehicle.i;
        const bool isPolice = IsPoliceCar(carIndex);
        if (isInFrontLane(vehicle)) {
            // A vehicle that is skipped here doesn't use up an id, because ids are counted in
            // InitializeTrafficVehicles().
            if (frontIndex >= forwardCircuit->wayPointLength) continue;
            InitializeTrafficVehicles(*forwardCircuit, LaneID::FrontLane, frontIndex, carIndex, maxSpeed, isPolice, isMultReconnection);
            frontIndex += frontStep;
        } else {
            if (backIndex >= backwardCircuit->wayPointLength) continue;
            InitializeTrafficVehicles(*backwardCircuit, LaneID::BackLane, backIndex, carIndex, maxSpeed, isPolice, isMultReconnection);
            backIndex += backStep;
        }
    }
}

void SpawnVehicles::InitializeTrafficVehicles(WaypointCircuit& circuit, LaneID laneId, int spawnIndex, int carIndex, float maxSpeed, bool police,
                                              bool isMultReconnection) {
    // Police cars have one set of content, stored under the CITY keys, and use it on every map.
    const std::string mapName = police ? "CITY" : GameManager::instance->map_name;
    // Everything the callback needs is collected in one object and copied into it, because the
    // arguments and trafficId may have changed by the time loading ends.
    const TrafficVehicleSetup setup{
        .id = std::to_string(trafficId),
        .contentKey = mapName + "_" + trafficCarName + std::to_string(carIndex),
        .circuit = &circuit,
        .laneId = laneId,
        .spawnIndex = spawnIndex,
        .maxSpeed = maxSpeed,
        .isPolice = police,
        .isPlacedByServer = isMultReconnection,
    };
    ++trafficId; // count here, not after loading, so that all clients use the same ids
    const InstanceHandle load = AddressableManager::instance->InstantiateAsyncHandler(setup.contentKey, police ? policeParent : trafficCarParent);
    // Only the multiplayer routine waits for these loads. In other races the callback is enough.
    if (GameManager::instance->Is_Multiplayer) trafficCarHandles.push_back(load);
    load.WhenDone(this, [this, setup](const InstanceHandle& finishedLoad) { SetUpTrafficVehicle(finishedLoad.Result(), setup); });
}

void SpawnVehicles::SetUpTrafficVehicle(SceneObject* vehicle, const TrafficVehicleSetup& setup) const {
    // The circuit can disappear while the vehicle is loading, for example with the track set.
    if (!setup.circuit) return;
    AiCarContrtoller* driver = vehicle ? vehicle->Get<AiCarContrtoller>() : nullptr;
    if (!driver) return LogError("SpawnVehicles: couldn't load ", setup.contentKey);
    driver->laneType = setup.laneId;
    driver->maxSpeed = setup.maxSpeed;
    WaypointProgressTracker& tracker = *vehicle->Get<WaypointProgressTracker>();
    tracker.circuit = setup.circuit;
    // After a reconnection, the vehicles get their places from UpdateTrafficCarsPosition() once
    // all are loaded, so no starting place is set here.
    if (!setup.isPlacedByServer) {
        constexpr float heightAboveRoad = 0.5f; // m
        tracker.ResetProgress(*driver, setup.spawnIndex);
        const Vector3 position = setup.circuit->GetCurrentPoint(setup.spawnIndex);
        // The vehicle looks from its own waypoint towards the next one, so it faces along its
        // lane.
        const Vector3 roadDirection = setup.circuit->GetNextPoint(setup.spawnIndex) - position;
        vehicle->transform.SetPose(position + Vector3::Up() * heightAboveRoad, Quaternion::LookRotation(roadDirection));
    }
    // The vehicle is activated only after its lane, speed and place are set, so it doesn't start
    // to drive with unset values.
    vehicle->SetActive(true);
    if (setup.isPolice) AddTyreSmoke(*driver);
    Register(setup.id, *driver);
}

void SpawnVehicles::SpawnVehicles_Multiplayer(std::vector<TrafficSpawnData>& list, std::vector<std::string>& positions) {
    trafficCarHandles.clear();
    // This has to be read before `positions` is moved into the routine below. Both of the caller's
    // lists are empty afterwards.
    const bool isMultReconnection = !positions.empty();
    SpawnVehicle(std::exchange(list, {}), isMultReconnection);
    StartRoutine(CheckAndUpdateTrafficCarPositionsInMultiplayer(std::exchange(positions, {})));
}

// The parameter is a value, not a reference, because the routine goes on after its caller has
// returned.
Routine SpawnVehicles::CheckAndUpdateTrafficCarPositionsInMultiplayer(std::vector<std::string> positions) {
    for (size_t i = 0; i < trafficCarHandles.size(); ++i) {
        const InstanceHandle load = trafficCarHandles[i]; // a copy, because the list can change while this routine waits
        co_await load;
    }
    if (!trafficCarManager) co_return;
    // Each vehicle is registered when its own load ends, so the order can differ between clients.
    // It is therefore sorted after the last load and before the positions are applied.
    trafficCarManager->SortDictionaryOrderForMultiplayerSunc();
    if (!positions.empty()) trafficCarManager->UpdateTrafficCarsPosition(positions);
    if (auto* hud = FindScreen<GameHUD_Multiplayer>(ScreenName::GameHudMultiplayer)) hud->CheckAndRegisterPoliceCarMiniMapIcons();
}

void SpawnVehicles::SpawnVehicleLocal() {
    if (!forwardCircuit || !backwardCircuit) return;
    static const std::vector<int> cityModels{1, 2, 3, 7, 9, 10, 15, 5}, desertModels{1, 2, 3, 4, 5, 6, 7};
    constexpr int frontCount = 7, backCount = 8, policeCount = 4;
    constexpr bool isMultReconnection = false;
    const std::vector<int>& models = GameManager::instance->map_name == "CITY" ? cityModels : desertModels;
    noOfVehicles = frontCount + backCount;
    // With 143 waypoints and startSpawnIndex 10, the step is 130 / 7 = 18 and the last vehicle of
    // this lane stands at 10 + 6 * 18 = 118.
    const int frontStep = (forwardCircuit->wayPointLength - startSpawnIndex - 3) / frontCount;
    const int backStep = (backwardCircuit->wayPointLength - startSpawnIndex) / backCount;
    for (int i = 0; i < noOfVehicles; ++i) {
        // The index wraps around because there are more vehicles than models. With the seven
        // desert models, vehicle 7 gets the first model again.
        const int model = models[size_t(i) % models.size()];
        const float maxSpeed = float(Random::Range(40, 60)); // km/h
        const int indexInLane = i / 2;
        // Even numbers go to the back lane and odd ones to the front lane. Of the 15 vehicles,
        // this puts 8 in the back and 7 in front, which has to match the counts used for the
        // steps.
        const bool isInBackLane = i % 2 == 0;
        if (isInBackLane) {
            const int spawnIndex = startSpawnIndex + indexInLane * backStep;
            constexpr bool isPolice = false;
            InitializeTrafficVehicles(*backwardCircuit, LaneID::BackLane, spawnIndex, model, maxSpeed, isPolice, isMultReconnection);
        } else {
            const int spawnIndex = startSpawnIndex + indexInLane * frontStep;
            const bool isPolice = indexInLane < policeCount;
            // The first four vehicles of the front lane are police cars and get the models 20, 21,
            // 22 and 20.
            const int carIndex = isPolice ? 20 + indexInLane % 3 : model;
            InitializeTrafficVehicles(*forwardCircuit, LaneID::FrontLane, spawnIndex, carIndex, maxSpeed, isPolice, isMultReconnection);
        }
    }
}

// ---- bots ----

void SpawnVehicles::SpawnBots(Action callback) { StartRoutine(LoadBots(std::move(callback))); }

// Requests all bots at once, waits until each load has ended, and then calls the callback. It is
// called even if there are no bots, so the caller can rely on it to go on.
Routine SpawnVehicles::LoadBots(Action callback) {
    GameManager& game = *GameManager::instance;
    const auto isTrackSetLoaded = [this] { return isTrackSetDone; };
    co_await Until(isTrackSetLoaded);
    noOfBots = game.isFreeRoamRace || !botCircuit ? 0 : int(game.trainingMode_BotNames.size());
    if (noOfBots > maxBots) {
        LogWarning("SpawnVehicles: there are names for ", noOfBots, " bots, but the grid has room for ", maxBots);
        noOfBots = maxBots;
    }
    createdTextureIds.clear();
    storePrevIndex.clear();
    // Each bot has its slot before loading starts, so LoadBot() can store it by number whichever
    // load ends first.
    bots.assign(size_t(noOfBots), nullptr);

    const std::vector<int>& models = BotModelsFor(game.currentSessionNumber);
    std::vector<InstanceHandle> loads;
    for (int i = 0; i < noOfBots; ++i) {
        // The first bot always has the strongest model.
        const int strongestModel = int(models.size()) - 1;
        const int modelIndex = i == 0 ? strongestModel : Random::Range(0, strongestModel + 1);
        // This is the position in the list for the level, not the model number. At level 12 the
        // list is 3 and 9, so the first bot stores 1 and loads model 9.
        game.aiBots[size_t(i)] = modelIndex;
        const std::string contentKey = aiBotName + std::to_string(models[size_t(modelIndex)]);
        const InstanceHandle load = AddressableManager::instance->InstantiateAsyncHandler(contentKey, botParent);
        loads.push_back(load);
        load.WhenDone(this, [this, i](const InstanceHandle& finishedLoad) {
            if (SceneObject* botObject = finishedLoad.Result()) LoadBot(i, *botObject);
            else LogError("SpawnVehicles: couldn't load bot ", i);
        });
    }
    for (size_t i = 0; i < loads.size(); ++i) {
        const InstanceHandle load = loads[i];
        co_await load;
    }
    co_await NextFrame(); // by then, LoadBot has been called for every bot
    // Bots that failed to load leave a null slot. After the removal, a position in `bots` can
    // differ from the bot's number: if bot 1 is missing, bot 2 moves to position 1 but keeps its
    // id "2".
    std::erase_if(bots, [](const Ref<AiCarContrtoller>& bot) { return !bot; });
    CallOnce(callback);
}

void SpawnVehicles::LoadBot(int i, SceneObject& botObject) {
    AiCarContrtoller* bot = botObject.Get<AiCarContrtoller>();
    WaypointProgressTracker* tracker = botObject.Get<WaypointProgressTracker>();
    // The slot in `bots` stays null, so LoadBots() removes it later.
    if (!bot || !tracker) return LogError(botObject.Path(), ": the bot has no driver");
    bot->UpdateNumberPlateText(GameManager::instance->trainingMode_BotNames[size_t(i)]);
    tracker->circuit = botCircuit;
    bot->laneType = LaneID::BotLane;
    bot->AssignBotFeatures(i);
    tracker->ResetProgress(*bot, 0);
    botObject.SetActive(true);
    botObject.name = aiBotName + std::to_string(i + 1);
    PaintBot(i, *bot);
    AddTyreSmoke(*bot);
    // Bots start at the same waypoint, and the offsets keep them apart. There is one for each of
    // the maxBots places, so LoadBots() has to limit the number of bots.
    static constexpr std::array<float, maxBots> offsets{-10, -5, 0, 5}; // m
    tracker->offsetAmount = offsets[size_t(i)];
    Register(std::to_string(i), *bot);
    bots[size_t(i)] = bot;
}

void SpawnVehicles::PaintBot(int botIndex, AiCarContrtoller& bot) {
    GameManager& game = *GameManager::instance;
    const int style = GetBotDecalStyleIndex();
    game.tempRan[size_t(botIndex)] = style;
    const Ref<AiBotMaterialHandler> materialHandler = bot.materialHandler;
    if (!materialHandler) return;

    // There are four styles and none repeats until all are used, so in a full grid one bot gets
    // style 0 and the others get decals. If no colours are left, style 0 gets a decal too.
    const bool hasPlainColour = style == 0 && !botColors.empty();
    if (hasPlainColour) {
        const int colourIndex = Random::Range(0, int(botColors.size()));
        game.decalIndex[size_t(botIndex)] = colourIndex;
        materialHandler->ChangeMaterials(botColors[size_t(colourIndex)]);
        // Removed from the list so that no other bot gets the same colour.
        botColors.erase(botColors.begin() + colourIndex);
        return;
    }
    const int decalId = GetBotDecalUniqueTextureID();
    game.decalIndex[size_t(botIndex)] = decalId;
    const AssetHandle<Texture> load = AddressableManager::instance->LoadAssetHandler<Texture>(botDecals + std::to_string(decalId));
    // Kept so that Destroyed() can release the texture. Until then the bot's material uses it.
    botDecalList.push_back(load);
    // The reference is captured by value and checked again, because the bot can be gone before its
    // texture is loaded.
    load.WhenDone([materialHandler](const AssetHandle<Texture>& finishedLoad) {
        if (!materialHandler || !materialHandler->decalMaterial || !finishedLoad.Result()) return;
        // Changing decalMaterial itself could put this texture on other bots that share it, so
        // each bot gets a copy.
        const std::shared_ptr<Material> material = materialHandler->decalMaterial->Copy();
        material->SetTexture("_BaseMap", finishedLoad.Result());
        materialHandler->ChangeMaterials(material);
    });
}

int SpawnVehicles::GetBotDecalStyleIndex() {
    constexpr int styleCount = 4;
    return TakeUnusedNumber(storePrevIndex, styleCount);
}

int SpawnVehicles::GetBotDecalUniqueTextureID() { return TakeUnusedNumber(createdTextureIds, botDecalsCount); }

// Returns a random number from `min` to max - 1. If it is `except`, returns the next number. Pass -1 to allow all numbers.
int SpawnVehicles::RandomIntExcept(int min, int max, int except) {
    const int number = Random::Range(min, max);
    return number == except && except != -1 ? number + 1 : number;
}

// ---- pedestrians ----

void SpawnVehicles::SpawnCharacters() {
    static constexpr std::array characterOrder{0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 14, 15, 16, 17, 18, 19}; // 13 isn't used
    trackSet->SetSlot();
    const auto& places = trackSet->walkablePathsSet();
    for (size_t i = 0; i < places.size(); ++i) {
        // After 19 places the order starts again. Place 13 gets character 14, and place 19 gets
        // character 0 like the first one.
        const size_t characterIndex = size_t(characterOrder[i % characterOrder.size()]);
        // A character without a template leaves its place empty, and no other character is put
        // there.
        if (characterIndex >= characters.size() || !characters[characterIndex]) continue;
        if (SceneObject* pedestrian = characters[characterIndex]->Instantiate(charactersParent)) places[i]->AssignCharacters(*pedestrian);
    }
}

} // namespace zento
