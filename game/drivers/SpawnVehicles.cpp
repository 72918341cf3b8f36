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
#include "game/race/GameHUD_Multiplayer.h"
#include "game/race/TrackpointsManager.h"
#include "game/world/CharacterHandler.h"
#include "game/world/ParticlesController.h"

namespace zento {

static const RegisterComponent<SpawnVehicles> spawnVehicles("SpawnVehicles");

namespace {

constexpr int mostBots = 4;
constexpr float trafficSpeed = 40; // km/h

bool IsPolice(int vehicle) { return vehicle >= 20 && vehicle <= 22; }

// The stronger the player, the stronger the models.
const std::vector<int>& BotModels(int session) {
    static const std::pair<int, std::vector<int>> tables[] = {{10, {1, 2, 4}}, {20, {3, 9}}, {30, {10, 11, 12}},
                                                              {40, {5, 8}},    {50, {6, 7}}, {std::numeric_limits<int>::max(), {6, 7, 13}}};
    return std::find_if(std::begin(tables), std::end(tables) - 1, [session](const auto& table) { return session < table.first; })->second;
}

int DrawUnused(std::set<int>& taken, int count) {
    if (int(taken.size()) >= count) taken.clear();
    int drawn = Random::Range(0, count);
    while (taken.count(drawn)) drawn = Random::Range(0, count);
    taken.insert(drawn);
    return drawn;
}

void AddTyreSmoke(AiCarContrtoller& driver) {
    const auto places = [](const std::vector<Ref<WheelCollider>>& axle) {
        std::array<Vector3, 2> under;
        for (size_t i = 0; i < std::min(axle.size(), under.size()); ++i) under[i] = SpawnVehicles::SetOffsetTyreSmoke(axle[i]->transform.Position());
        return under;
    };
    driver.particlesController = &driver.object.Add<ParticlesController>();
    driver.particlesController->InstantiateTyreSmoke(&driver.object, places(driver.frontWheels), places(driver.backWheels));
}

} // namespace

void SpawnVehicles::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("policeParent", policeParent)("trafficCarParent", trafficCarParent)("botParent", botParent)("charactersParent", charactersParent);
    fields("characters", characters)("botColors", botColors)("startSpawnIndex", startSpawnIndex);
}

void SpawnVehicles::Created() { instance = this; }

void SpawnVehicles::FirstFrame() {
    if (!GameManager::instance) return; // the scene is shown by itself
    trafficCarManager = TrafficCarManager::instance;
    const GameManager& game = *GameManager::instance;
    const std::string key = game.map_name + "_" + trafficSetName + std::to_string(game.trackID + 1) + setName;
    AddressableManager::instance->InstantiateAsyncHandler(key).WhenDone(this, [this](const InstanceHandle& done) {
        isTrackSetDone = true;
        SceneObject* made = done.Result();
        trackSet = made ? made->Get<TrackSet>() : nullptr;
        if (!trackSet) return LogError("SpawnVehicles: the track has no lanes for other drivers");
        forwardCircuit = trackSet->forwardCircuit;
        backwardCircuit = trackSet->backwardCircuit;
        botCircuit = trackSet->botCircuit;
        StartRoutine(SpawnOnTrack());
    });
}

// The road they stand on comes with the track's points.
Routine SpawnVehicles::SpawnOnTrack() {
    const auto hasRoad = [] {
        const TrackpointsManager* track = World::FindComponent<TrackpointsManager>();
        return !track || track->trackpointsData;
    };
    co_await Until(hasRoad);
    const GameManager& game = *GameManager::instance;
    if (!game.Is_Multiplayer) SpawnVehicle(game.trafficSpawnData, false);
    SpawnCharacters();
}

void SpawnVehicles::Destroyed() {
    for (const auto& decal : std::exchange(botDecalList, {})) decal.Release();
    if (GameManager::instance && GameManager::_gameStatus == GameStatus::Result) GameManager::instance->trafficSpawnData.clear();
}

void SpawnVehicles::Register(const std::string& id, AiCarContrtoller& driver) const {
    if (!driver.carCollider) return LogError(driver.object.Path(), ": the vehicle has no collider to be known by");
    driver.carCollider->name = id;
    driver.carColliderComponent = driver.carCollider->Get<Collider>();
    if (trafficCarManager) trafficCarManager->AddTrafficVehicles(id, driver);
}

// ---- traffic and police ----

void SpawnVehicles::SpawnVehicle(const std::vector<TrafficSpawnData>& list, bool isMulReconnection) {
    if (!forwardCircuit || !backwardCircuit) return;
    struct Lane {
        WaypointCircuit& circuit;
        LaneID id;
        int place, step;
    };
    noOfVehicles = int(list.size());
    const auto isFront = [](const TrafficSpawnData& entry) { return entry.l == 1; };
    const int frontCount = int(std::count_if(list.begin(), list.end(), isFront));
    const auto laneOf = [this](WaypointCircuit& circuit, LaneID id, int count) {
        return Lane{circuit, id, startSpawnIndex, count == 0 ? 0 : (circuit.wayPointLength - startSpawnIndex) / count};
    };
    Lane front = laneOf(*forwardCircuit, LaneID::FrontLane, frontCount);
    Lane back = laneOf(*backwardCircuit, LaneID::BackLane, noOfVehicles - frontCount);
    for (const TrafficSpawnData& entry : list) {
        Lane& lane = isFront(entry) ? front : back;
        if (lane.place >= lane.circuit.wayPointLength) continue;
        InitializeTrafficVehicles(lane.circuit, lane.id, lane.place, entry.i, trafficSpeed, IsPolice(entry.i), isMulReconnection);
        lane.place += lane.step;
    }
}

void SpawnVehicles::InitializeTrafficVehicles(WaypointCircuit& circuit, LaneID laneId, int spawnIndex, int carIndex, float maxSpeed, bool police,
                                              bool isMultReconnection) {
    const std::string id = std::to_string(trafficId++); // by the list, in whatever order they are loaded
    const std::string key = (police ? "CITY" : GameManager::instance->map_name) + "_" + trafficCarName + std::to_string(carIndex);
    const InstanceHandle load = AddressableManager::instance->InstantiateAsyncHandler(key, police ? policeParent : trafficCarParent);
    if (GameManager::instance->Is_Multiplayer) trafficCarHandles.push_back(load);
    load.WhenDone(this, [=, this, lane = Ref(&circuit)](const InstanceHandle& done) {
        SceneObject* made = done.Result();
        AiCarContrtoller* driver = made ? made->Get<AiCarContrtoller>() : nullptr;
        if (!lane) return;
        if (!driver) return LogError("SpawnVehicles: left out ", key);
        driver->laneType = laneId;
        driver->maxSpeed = maxSpeed;
        WaypointProgressTracker& tracker = *made->Get<WaypointProgressTracker>();
        tracker.circuit = lane;
        if (!isMultReconnection) {
            constexpr float above = 0.5f; // m
            tracker.ResetProgress(*driver, spawnIndex);
            const Vector3 place = lane->GetCurrentPoint(spawnIndex);
            made->transform.SetPose(place + Vector3::Up() * above, Quaternion::LookRotation(lane->GetNextPoint(spawnIndex) - place));
        }
        made->SetActive(true);
        if (police) AddTyreSmoke(*driver);
        Register(id, *driver);
    });
}

void SpawnVehicles::SpawnVehicles_Multiplayer(std::vector<TrafficSpawnData>& list, std::vector<std::string>& positions) {
    trafficCarHandles.clear();
    SpawnVehicle(std::exchange(list, {}), !positions.empty());
    StartRoutine(CheckAndUpdateTrafficCarPositionsInMultiplayer(std::exchange(positions, {})));
}

Routine SpawnVehicles::CheckAndUpdateTrafficCarPositionsInMultiplayer(std::vector<std::string> positions) {
    for (size_t i = 0; i < trafficCarHandles.size(); ++i) {
        const InstanceHandle load = trafficCarHandles[i];
        co_await load;
    }
    if (!trafficCarManager) co_return;
    trafficCarManager->SortDictionaryOrderForMultiplayerSunc();
    if (!positions.empty()) trafficCarManager->UpdateTrafficCarsPosition(positions);
    if (auto* hud = FindScreen<GameHUD_Multiplayer>(ScreenName::GameHudMultiplayer)) hud->CheckAndRegisterPoliceCarMiniMapIcons();
}

void SpawnVehicles::SpawnVehicleLocal() {
    if (!forwardCircuit || !backwardCircuit) return;
    static const std::vector<int> city{1, 2, 3, 7, 9, 10, 15, 5}, desert{1, 2, 3, 4, 5, 6, 7};
    constexpr int frontCount = 7, backCount = 8, policeCount = 4;
    const std::vector<int>& models = GameManager::instance->map_name == "CITY" ? city : desert;
    noOfVehicles = frontCount + backCount;
    const int frontStep = (forwardCircuit->wayPointLength - startSpawnIndex - 3) / frontCount;
    const int backStep = (backwardCircuit->wayPointLength - startSpawnIndex) / backCount;
    for (int i = 0; i < noOfVehicles; ++i) {
        const int model = models[size_t(i) % models.size()], inLane = i / 2;
        const float speed = float(Random::Range(40, 60));
        if (i % 2 == 0) {
            InitializeTrafficVehicles(*backwardCircuit, LaneID::BackLane, startSpawnIndex + inLane * backStep, model, speed, false, false);
            continue;
        }
        const bool isPolice = inLane < policeCount;
        InitializeTrafficVehicles(*forwardCircuit, LaneID::FrontLane, startSpawnIndex + inLane * frontStep, isPolice ? 20 + inLane % 3 : model, speed, isPolice,
                                  false);
    }
}

// ---- bots ----

void SpawnVehicles::SpawnBots(Action callback) { StartRoutine(LoadBots(std::move(callback))); }

Routine SpawnVehicles::LoadBots(Action callback) {
    GameManager& game = *GameManager::instance;
    const auto hasTrack = [this] { return isTrackSetDone; };
    co_await Until(hasTrack);
    noOfBots = game.isFreeRoamRace || !botCircuit ? 0 : int(game.trainingMode_BotNames.size());
    if (noOfBots > mostBots) {
        LogWarning("SpawnVehicles: ", noOfBots, " opponents are named; the grid has places for ", mostBots);
        noOfBots = mostBots;
    }
    createdTextureIds.clear();
    storePrevIndex.clear();
    bots.assign(size_t(noOfBots), nullptr);

    const std::vector<int>& models = BotModels(game.currentSessionNumber);
    std::vector<InstanceHandle> loads;
    for (int i = 0; i < noOfBots; ++i) {
        const int strongest = int(models.size()) - 1;
        const int model = game.aiBots[size_t(i)] = i == 0 ? strongest : Random::Range(0, strongest + 1);
        loads.push_back(AddressableManager::instance->InstantiateAsyncHandler(aiBotName + std::to_string(models[size_t(model)]), botParent));
        loads.back().WhenDone(this, [this, i](const InstanceHandle& done) {
            if (SceneObject* made = done.Result()) LoadBot(i, *made);
            else LogError("SpawnVehicles: left out bot ", i);
        });
    }
    for (size_t i = 0; i < loads.size(); ++i) {
        const InstanceHandle load = loads[i];
        co_await load;
    }
    co_await NextFrame(); // whoever waits for them has been told
    std::erase_if(bots, [](const Ref<AiCarContrtoller>& bot) { return !bot; });
    CallOnce(callback);
}

void SpawnVehicles::LoadBot(int i, SceneObject& made) {
    AiCarContrtoller* bot = made.Get<AiCarContrtoller>();
    WaypointProgressTracker* tracker = made.Get<WaypointProgressTracker>();
    if (!bot || !tracker) return LogError(made.Path(), ": the bot has no driver");
    bot->UpdateNumberPlateText(GameManager::instance->trainingMode_BotNames[size_t(i)]);
    tracker->circuit = botCircuit;
    bot->laneType = LaneID::BotLane;
    bot->AssignBotFeatures(i);
    tracker->ResetProgress(*bot, 0);
    made.SetActive(true);
    made.name = aiBotName + std::to_string(i + 1);
    PaintBot(i, *bot);
    AddTyreSmoke(*bot);
    static constexpr std::array<float, mostBots> lines{-10, -5, 0, 5}; // m to the right
    tracker->offsetAmount = lines[size_t(i)];
    Register(std::to_string(i), *bot);
    bots[size_t(i)] = bot;
}

void SpawnVehicles::PaintBot(int i, AiCarContrtoller& bot) {
    GameManager& game = *GameManager::instance;
    const Ref<AiBotMaterialHandler> paint = bot.materialHandler;
    int& colour = game.decalIndex[size_t(i)];
    game.tempRan[size_t(i)] = GetBotDecalStyleIndex();
    if (!paint) return;
    if (game.tempRan[size_t(i)] == 0 && !botColors.empty()) {
        colour = Random::Range(0, int(botColors.size()));
        paint->ChangeMaterials(botColors[size_t(colour)]);
        botColors.erase(botColors.begin() + colour);
        return;
    }
    colour = GetBotDecalUniqueTextureID();
    const AssetHandle<Texture> load = AddressableManager::instance->LoadAssetHandler<Texture>(botDecals + std::to_string(colour));
    botDecalList.push_back(load);
    load.WhenDone([paint](const AssetHandle<Texture>& done) {
        if (!paint || !paint->decalMaterial || !done.Result()) return;
        const std::shared_ptr<Material> livery = paint->decalMaterial->Copy();
        livery->SetTexture("_BaseMap", done.Result());
        paint->ChangeMaterials(livery);
    });
}

int SpawnVehicles::GetBotDecalStyleIndex() { return DrawUnused(storePrevIndex, mostBots); }
int SpawnVehicles::GetBotDecalUniqueTextureID() { return DrawUnused(createdTextureIds, botDecalsCount); }

int SpawnVehicles::RandomIntExcept(int min, int max, int except) {
    const int drawn = Random::Range(min, max);
    return drawn == except && except != -1 ? drawn + 1 : drawn;
}

// ---- pedestrians ----

void SpawnVehicles::SpawnCharacters() {
    static constexpr int order[] = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 14, 15, 16, 17, 18, 19};
    trackSet->SetSlot();
    const auto& places = trackSet->walkablePathsSet();
    for (size_t k = 0; k < places.size(); ++k) {
        const size_t character = size_t(order[k % std::size(order)]);
        if (character >= characters.size() || !characters[character]) continue;
        if (SceneObject* made = characters[character]->Instantiate(charactersParent)) places[k]->AssignCharacters(*made);
    }
}

} // namespace zento
