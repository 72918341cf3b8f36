#pragma once
#include "engine/app/App.h"
#include "engine/content/Content.h"
#include "engine/math/Random.h"
#include "engine/physics/RigidBody.h"
#include "game/core/GameManager.h"
#include "game/core/content/AddressableManager.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/SpawnVehicles.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/drivers/VehicleSensor.h"
#include "game/drivers/WaypointProgressTracker.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/race/PlayerPosition.h"
#include "game/race/TrackpointsManager.h"
#include "tests/support/Backend.h"

#include <fstream>

namespace zento {

// All content as it is built, as if the program had brought every bundle along.
struct WholeCatalog : AssetFiles::Source {
    bool Has(const std::string& path) const override { return path == "catalog.json"; }
    std::shared_ptr<const std::string> Read(const std::string& path) const override {
        if (!Has(path)) return nullptr;
        std::ifstream file("build/content/served/catalog.json");
        std::string text(std::istreambuf_iterator<char>(file), {});
        const std::string no = "\"isBuiltIn\": false", yes = "\"isBuiltIn\": true";
        for (size_t at = 0; (at = text.find(no, at)) != std::string::npos;) text.replace(at, no.size(), yes);
        return std::make_shared<std::string>(text);
    }
};

// A race without a player, on a sample track and with the vehicles of the content.
class DriversRace {
public:
    struct Vehicle {
        Ref<AiCarContrtoller> driver;
        Vector3 place, restPlace;
        float restSince = 0;     // s; it has not left `restPlace` since
        float longestRest = 0;   // s
        std::vector<float> laps; // s
        float lapBegan = 0;
        float Progress() const { return driver->waypointTracker->progressDistance; }
    };
    std::vector<Vehicle> bots, traffic;
    float time = 0;      // s since the start
    float frame = 0.02f; // s
    int respawns = 0, falls = 0, overtakings = 0;
    bool isReady = false;

    // A fifth of the traffic's vehicles are heavy, each tenth is the police, and each tenth a motorbike.
    DriversRace(const std::string& map, int trackId, int botCount, int trafficCount, uint64_t seed) {
        AssetFiles::SetBuiltInFolder("build/content/all");
        AssetFiles::Mount(catalog);
        Content::Reset();
        Content::Start("");
        World::CreateObject("Content").Add<AddressableManager>();
        Random::Seed(seed);
        GameManager& game = World::CreateObject("Game").Add<GameManager>();
        game.SetEnabled(false); // only the race's values are needed
        game.map_name = map;
        game.trackID = trackId;
        game.totalLap = 100;
        game.trainingMode_BotNames = {"Ann", "Ben", "Cem", "Dan"};
        game.trainingMode_BotNames.resize(size_t(botCount));
        const std::vector<int> models = map == "CITY" ? std::vector<int>{1, 12, 3, 5, 7, 9, 10, 15, 8, 21} : std::vector<int>{1, 2, 3, 4, 5, 6, 7, 8, 11, 21};
        for (int i = 0; i < trafficCount; ++i) game.trafficSpawnData.push_back({models[size_t(i) % models.size()], i % 2});
        GameManager::_gameStatus = GameStatus::AssetsDownloading;
        constexpr float timeToLoad = 300; // s, on the slowest machine
        const InstanceHandle track = AddressableManager::instance->InstantiateAsyncHandler("Track_0" + std::to_string(trackId + 1) + "_Props_" + map);
        if (!StepUntil([&] { return track.IsDone(); }, timeToLoad, 0) || !track.Result()) return;
        track.Result()->GetInChildren<TrackDataStorage>()->SetTrackpointsSlot(4 + int(seed % 3));
        const TrafficCarManager& registry = World::CreateObject("Registry").Add<TrafficCarManager>();
        SpawnVehicles& spawner = World::CreateObject("Spawner").Add<SpawnVehicles>();
        bool hasBots = false;
        spawner.SpawnBots([&] { hasBots = true; });
        const auto isComplete = [&] { return hasBots && int(registry.trafficVehicles.size()) == botCount + trafficCount; };
        isReady = StepUntil(isComplete, timeToLoad, 0);
        if (!isReady) return;
        PlaceOnGrid(spawner);
        for (const auto& [id, driver] : registry.trafficVehicles) (driver->vehicleModel == VehicleType::Bot ? bots : traffic).push_back({.driver = driver});
        isAhead.assign(bots.size() * bots.size(), 0);
        GameManager::_gameStatus = GameStatus::Race;
    }
    ~DriversRace() {
        GameManager::_gameStatus = GameStatus::None;
        World::Clear();
        Content::Reset();
        AssetFiles::Unmount(catalog.get());
        AssetFiles::SetBuiltInFolder({});
    }
    DriversRace(const DriversRace&) = delete;
    DriversRace& operator=(const DriversRace&) = delete;

    void Run(float seconds) {
        for (const float end = time + seconds; time < end; time += frame) {
            App::Frame(frame);
            for (Vehicle& vehicle : bots) Follow(vehicle);
            for (Vehicle& vehicle : traffic) Follow(vehicle);
            CountOvertakings();
        }
    }

private:
    static void PlaceOnGrid(SpawnVehicles& spawner) {
        MultiplayerPlayersController& players = World::CreateObject("Players").Add<MultiplayerPlayersController>();
        players.SetEnabled(false);
        const WaypointCircuit& line = *spawner.botCircuit;
        SceneObject& start = World::CreateObject("Start");
        constexpr float behind = 45; // m
        const Vector3 way = (line.GetCurrentPoint(1) - line.GetCurrentPoint(0)).Normalized();
        start.transform.SetPose(line.GetCurrentPoint(0) - way * behind, Quaternion::LookRotation(way));
        players.spawnPoint = &start;
        for (size_t i = 0; i < spawner.bots.size(); ++i) {
            players.UpdateSpawnPosition(int(i), spawner.bots[i]->object);
            spawner.bots[i]->vehicleRigidBody->Stop();
            spawner.bots[i]->waypointTracker->ResetProgress(*spawner.bots[i], 0);
            spawner.bots[i]->playerPos = std::make_shared<PlayerPosition>();
        }
    }

    void Follow(Vehicle& vehicle) {
        if (!vehicle.driver) return;
        const Vector3 place = vehicle.driver->transform.Position();
        if (time > 0 && place.y - vehicle.place.y > 2) ++respawns;
        if (place.y < -20) ++falls;
        vehicle.place = place;
        if (Distance(place, vehicle.restPlace) > 5) {
            vehicle.restPlace = place;
            vehicle.restSince = time;
        }
        vehicle.longestRest = std::max(vehicle.longestRest, time - vehicle.restSince);
        const float lap = vehicle.driver->waypointTracker->circuit->distances.back();
        if (vehicle.Progress() < lap * float(vehicle.laps.size() + 1)) return;
        vehicle.laps.push_back(time - vehicle.lapBegan);
        vehicle.lapBegan = time;
    }

    void CountOvertakings() {
        constexpr float clear = 5; // m
        for (size_t i = 0; i < bots.size(); ++i)
            for (size_t k = 0; k < bots.size(); ++k) {
                const float lead = bots[i].Progress() - bots[k].Progress();
                int& known = isAhead[i * bots.size() + k];
                if (std::abs(lead) < clear) continue;
                if (lead > 0 && known < 0) ++overtakings;
                known = lead > 0 ? 1 : -1;
            }
    }

    std::shared_ptr<const WholeCatalog> catalog = std::make_shared<WholeCatalog>();
    std::vector<int> isAhead; // of each pair: 1, -1, or 0 while it is not known
};

} // namespace zento
