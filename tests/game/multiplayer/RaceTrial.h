/*
 * Runs the real race scene with several racers while nothing is sent to a server. StartRace mounts
 * the catalog, sets the race's global values, hands the racers to a server object that records
 * position data, and then instantiates the scene and spawns the cars. Tests work with the public
 * members afterwards. EndRace, which the destructor calls, takes back the shared state: game
 * status, current scene, world, content and mounted catalog.
 */
#pragma once
#include "game/core/GameDataManager.h"
#include "game/core/ManageScenes.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/vehicle/CarControl.h"
#include "tests/game/drivers/DriversRace.h"
#include "tests/support/TestWorld.h"

namespace zento {

// Keeps what the others would be told.
struct SilentServer : MySocketManager {
    std::vector<std::pair<double, std::string>> records; // when, and what
    void SendPositionData(const std::string& record) override { records.emplace_back(Time::RealNow(), record); }
};

// The real scene of a race against others on a sample track, without picture, sound and server.
class RaceTrial : public TestWorld {
public:
    // EndRace unmounts by this pointer, so it must refer to the same object from StartRace until
    // the end.
    std::shared_ptr<const WholeCatalog> catalog = std::make_shared<WholeCatalog>();
    GameManager* game = nullptr;
    SilentServer* server = nullptr;
    MultiplayerPlayersController* players = nullptr;

    ~RaceTrial() override { EndRace(); }

    static PlayersData MakePlayer(int jo, int model) {
        PlayersData player;
        player.n = Join("Racer ", jo);
        player.id = Join("id-", jo);
        player.jo = jo;
        player.isActive = true;
        player.car.unit_id = Join("u", jo);
        player.car.b_car_id = model;
        player.car.body = Body{.c_stat = "COLORED", .c = "#FF3300", .surf = 1};
        player.car.rim = Rim{.c = "#CCCCCC", .sty = 1, .surf = 1, .lin = "NONE"};
        player.car.brake_c = "NONE";
        return player;
    }

    // The cars of the racers on the grid of a track. The first is the local one.
    void StartRace(const std::string& map, int track, std::vector<PlayersData> racers) {
        AssetFiles::SetBuiltInFolder("build/content/all");
        AssetFiles::Mount(catalog);
        Content::Reset();
        Content::Start("");
        World::CreateObject("Content").Add<AddressableManager>();
        game = &World::CreateObject("Game").Add<GameManager>();
        game->SetEnabled(false); // only the race's values are needed
        game->map_name = map;
        game->base_map = map + "_NOON";
        game->trackID = track;
        game->trackSlot = 1;
        game->totalLap = 3;
        game->Is_Multiplayer = true;
        game->isAiControlled = true;
        GameManager::_gameMode = GameMode::QUICKRACE;
        GameManager::_gameStatus = GameStatus::AssetsDownloading;
        ManageScenes::CurrentScene = Scenes::Game_Play;
        server = &World::CreateObject("Server").Add<SilentServer>();
        MySocketManager::instance = server;
        // The list needs at least one racer, because front() of an empty vector is undefined.
        server->player_JoinOrder = racers.front().jo;
        // With three racers both counts become 4, one more than the entries in _playersData.
        server->maxPlayers = server->activePlayers = int(racers.size()) + 1; // so that the race waits for its start
        // The join order is the key, so two racers with the same one would leave a single entry.
        for (const PlayersData& racer : racers) server->_playersData[racer.jo] = racer;
        const auto scene = LoadAsset<Template>("race/race.json");
        players = scene->Instantiate()->GetInChildren<MultiplayerPlayersController>();
        Step(2);
        players->SpawnAllPlayers(server->_playersData);
        const auto isThere = [&] {
            return std::all_of(racers.begin(), racers.end(), [&](const PlayersData& racer) { return players->GetOpponentTransform(racer.jo) != nullptr; });
        };
        // A failed assertion returns from this method but not from the calling test, which would
        // go on without all cars.
        ASSERT_TRUE(StepUntil(isThere, 60));
    }
    void EndRace() {
        GameManager::_gameStatus = GameStatus::None;
        ManageScenes::CurrentScene = Scenes{};
        // The scene's objects go before the catalog that the scene was loaded from is unmounted.
        World::Clear();
        Content::Reset();
        AssetFiles::Unmount(catalog.get());
    }
};

} // namespace zento
