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

// The catalogue of the built content. It marks all bundles as built in, so that nothing has to be downloaded.
struct WholeCatalog : AssetFiles::Source {
    bool Has(const std::string& path) const override { return path == "catalog.json"; }
    std::shared_ptr<const std::string> Read(const std::string& path) const override {
        if (!Has(path)) return nullptr;
        std::ifstream file("build/content/served/catalog.json");
        std::string text(std::istreambuf_iterator<char>(file), {});
        const std::string notBuiltIn = "\"isBuiltIn\": false";
        const std::string builtIn = "\"isBuiltIn\": true";
        for (size_t position = text.find(notBuiltIn); position != std::string::npos; position = text.find(notBuiltIn, position))
            text.replace(position, notBuiltIn.size(), builtIn);
        return std::make_shared<std::string>(text);
    }
};

// A race of bots through traffic, without a player. It takes place on a track of the sample content and records how the vehicles drive.
class DriversRace {
public:
    struct Settings {
        std::string map;
        int trackId = 0;
        int botCount = 0;
        int trafficCount = 0; // number of traffic vehicles and police cars
        uint64_t seed = 1;    // for the random numbers; also selects one of the three sets of track points
    };
    struct Vehicle {
        Ref<AiCarContrtoller> driver;
        Vector3 position;            // position in the last frame
        Vector3 stopPosition;        // the vehicle has stayed near this position since `stopStartTime`
        float stopStartTime = 0;     // s
        float longestStop = 0;       // s
        std::vector<float> lapTimes; // s
        float lapStartTime = 0;      // s
        float DistanceDriven() const { return driver->waypointTracker->progressDistance; }
    };
    std::vector<Vehicle> bots, traffic;
    float time = 0;            // seconds since the start
    float frameLength = 0.02f; // s
    int respawnCount = 0;
    int framesBelowTrack = 0; // number of frames in which a vehicle was far below the track
    int overtakingCount = 0;  // how often a bot has overtaken another one
    bool isReady = false;     // false if the track or the vehicles could not be loaded

    explicit DriversRace(const Settings& settings) {
        StartContent();
        Random::Seed(settings.seed);
        CreateGame(settings);
        if (!LoadTrack(settings)) return;

        const TrafficCarManager& trafficManager = World::CreateObject("Registry").Add<TrafficCarManager>();
        SpawnVehicles& spawner = World::CreateObject("Spawner").Add<SpawnVehicles>();
        bool hasBots = false;
        spawner.SpawnBots([&] { hasBots = true; });
        const size_t vehicleCount = size_t(settings.botCount + settings.trafficCount);
        isReady = StepUntil([&] { return hasBots && trafficManager.trafficVehicles.size() == vehicleCount; }, maxLoadingTime, 0);
        if (!isReady) return;
        PlaceBotsOnGrid(spawner);
        for (const auto& [id, driver] : trafficManager.trafficVehicles) {
            const bool isBot = driver->vehicleModel == VehicleType::Bot;
            (isBot ? bots : traffic).push_back({.driver = driver});
        }
        leaders.assign(bots.size() * bots.size(), Leader::Unknown);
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

    bool HasEachBotFinishedALap() const {
        return std::ranges::none_of(bots, [](const Vehicle& bot) { return bot.lapTimes.empty(); });
    }

    void Run(float seconds) {
        for (const float endTime = time + seconds; time < endTime; time += frameLength) {
            App::Frame(frameLength);
            for (Vehicle& vehicle : bots) RecordMovement(vehicle);
            for (Vehicle& vehicle : traffic) RecordMovement(vehicle);
            CountOvertakings();
        }
    }

private:
    enum class Leader { Unknown, First, Second }; // which of two bots is ahead
    static constexpr float maxLoadingTime = 300;  // seconds; enough for the slowest machine

    void StartContent() {
        AssetFiles::SetBuiltInFolder("build/content/all");
        AssetFiles::Mount(catalog);
        Content::Reset();
        Content::Start("");
        World::CreateObject("Content").Add<AddressableManager>();
    }

    static void CreateGame(const Settings& settings) {
        GameManager& game = World::CreateObject("Game").Add<GameManager>();
        game.SetEnabled(false); // the test only needs its values
        game.map_name = settings.map;
        game.trackID = settings.trackId;
        game.totalLap = 100;
        game.trainingMode_BotNames = {"Ann", "Ben", "Cem", "Dan"};
        game.trainingMode_BotNames.resize(size_t(settings.botCount));
        game.trafficSpawnData = ChooseTraffic(settings);
        GameManager::_gameStatus = GameStatus::AssetsDownloading;
    }

    // Of ten vehicles, two are heavy, one is a police car and one is a motorbike.
    static std::vector<TrafficSpawnData> ChooseTraffic(const Settings& settings) {
        static const std::vector<int> cityModels{1, 12, 3, 5, 7, 9, 10, 15, 8, 21};
        static const std::vector<int> desertModels{1, 2, 3, 4, 5, 6, 7, 8, 11, 21};
        const std::vector<int>& models = settings.map == "CITY" ? cityModels : desertModels;
        std::vector<TrafficSpawnData> vehicles;
        for (int i = 0; i < settings.trafficCount; ++i) {
            const int drivesInRaceDirection = i % 2;
            vehicles.push_back({models[size_t(i) % models.size()], drivesInRaceDirection});
        }
        return vehicles;
    }

    static bool LoadTrack(const Settings& settings) {
        const std::string key = "Track_0" + std::to_string(settings.trackId + 1) + "_Props_" + settings.map;
        const InstanceHandle track = AddressableManager::instance->InstantiateAsyncHandler(key);
        if (!StepUntil([&] { return track.IsDone(); }, maxLoadingTime, 0) || !track.Result()) return false;
        const int trackVariant = 4 + int(settings.seed % 3); // 4 to 6
        track.Result()->GetInChildren<TrackDataStorage>()->SetTrackpointsSlot(trackVariant);
        return true;
    }

    static void PlaceBotsOnGrid(SpawnVehicles& spawner) {
        constexpr float distanceBehindLine = 45; // metres from the start line to the front row of the grid
        MultiplayerPlayersController& players = World::CreateObject("Players").Add<MultiplayerPlayersController>();
        players.SetEnabled(false);
        const WaypointCircuit& circuit = *spawner.botCircuit;
        const Vector3 startLine = circuit.GetCurrentPoint(0);
        const Vector3 direction = (circuit.GetCurrentPoint(1) - startLine).Normalized();
        SceneObject& frontRow = World::CreateObject("Start");
        frontRow.transform.SetPose(startLine - direction * distanceBehindLine, Quaternion::LookRotation(direction));
        players.spawnPoint = &frontRow;
        for (size_t i = 0; i < spawner.bots.size(); ++i) {
            AiCarContrtoller& bot = *spawner.bots[i];
            players.UpdateSpawnPosition(int(i), bot.object);
            bot.vehicleRigidBody->Stop();
            bot.waypointTracker->ResetProgress(bot, 0);
            bot.playerPos = std::make_shared<PlayerPosition>();
        }
    }

    void RecordMovement(Vehicle& vehicle) {
        constexpr float minRespawnHeight = 2; // metres; a respawned vehicle appears this far above its last position
        constexpr float maxStopDistance = 5;  // metres; a vehicle that moves less counts as stopped
        constexpr float minHeight = -20;      // metres; a vehicle below this height has fallen off the track
        if (!vehicle.driver) return;
        const Vector3 position = vehicle.driver->transform.Position();
        if (time > 0 && position.y - vehicle.position.y > minRespawnHeight) ++respawnCount;
        if (position.y < minHeight) ++framesBelowTrack;
        vehicle.position = position;

        if (Distance(position, vehicle.stopPosition) > maxStopDistance) {
            vehicle.stopPosition = position;
            vehicle.stopStartTime = time;
        }
        vehicle.longestStop = std::max(vehicle.longestStop, time - vehicle.stopStartTime);

        const float lapLength = vehicle.driver->waypointTracker->circuit->distances.back();
        const bool hasFinishedLap = vehicle.DistanceDriven() >= lapLength * float(vehicle.lapTimes.size() + 1);
        if (!hasFinishedLap) return;
        vehicle.lapTimes.push_back(time - vehicle.lapStartTime);
        vehicle.lapStartTime = time;
    }

    // Each pair of bots is compared in both orders. An overtaking only counts in the order in which the first bot is the new leader.
    void CountOvertakings() {
        constexpr float minLead = 5; // metres; a bot with a smaller lead doesn't count as ahead
        for (size_t first = 0; first < bots.size(); ++first)
            for (size_t second = 0; second < bots.size(); ++second) {
                const float lead = bots[first].DistanceDriven() - bots[second].DistanceDriven();
                if (std::abs(lead) < minLead) continue;
                Leader& leader = leaders[first * bots.size() + second];
                if (lead > 0 && leader == Leader::Second) ++overtakingCount;
                leader = lead > 0 ? Leader::First : Leader::Second;
            }
    }

    std::shared_ptr<const WholeCatalog> catalog = std::make_shared<WholeCatalog>();
    std::vector<Leader> leaders; // the last known leader of each pair of bots
};

} // namespace zento
