#pragma once
#include "game/core/GameDataManager.h"
#include "game/core/ManageScenes.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/vehicle/CarControl.h"
#include "tests/game/drivers/DriversRace.h"
#include "tests/support/TestWorld.h"

namespace zento {

// Records the positions that the client sends to the other players.
struct TestPositionSocket : MySocketManager {
    struct SentRecord {
        double time; // seconds in real time
        std::string text;
    };
    std::vector<SentRecord> records;
    void SendPositionData(const std::string& record) override { records.push_back({Time::RealNow(), record}); }
};

// The scene of a multiplayer race on a track of the sample content. There is no server and no rendering.
class MultiplayerRaceWorld : public TestWorld {
public:
    std::shared_ptr<const WholeCatalog> catalog = std::make_shared<WholeCatalog>();
    GameManager* game = nullptr;
    TestPositionSocket* socket = nullptr;
    MultiplayerPlayersController* players = nullptr;

    ~MultiplayerRaceWorld() override { EndRace(); }

    static PlayersData MakePlayer(int joinOrder, int carModel) {
        PlayersData player;
        player.n = Join("Racer ", joinOrder);
        player.id = Join("id-", joinOrder);
        player.jo = joinOrder;
        player.isActive = true;
        player.car.unit_id = Join("u", joinOrder);
        player.car.b_car_id = carModel;
        player.car.body = Body{.c_stat = "COLORED", .c = "#FF3300", .surf = 1};
        player.car.rim = Rim{.c = "#CCCCCC", .sty = 1, .surf = 1, .lin = "NONE"};
        player.car.brake_c = "NONE";
        return player;
    }

    // Loads the track and places the racers' cars on the grid. The first racer is the local player.
    void StartRace(const std::string& map, int track, const std::vector<PlayersData>& racers) {
        StartContent();
        CreateGame(map, track);
        CreateSocket(racers);

        const auto raceTemplate = LoadAsset<Template>("race/race.json");
        players = raceTemplate->Instantiate()->GetInChildren<MultiplayerPlayersController>();
        Step(2);
        players->SpawnAllPlayers(socket->_playersData);
        const auto hasCar = [&](const PlayersData& racer) { return players->GetOpponentTransform(racer.jo) != nullptr; };
        ASSERT_TRUE(StepUntil([&] { return std::ranges::all_of(racers, hasCar); }, 60));
    }

    // Adds the car of a player who joins the running race or returns to it.
    SceneObject* JoinRunningRace(PlayersData player) {
        players->OnOpponentReconnectedAtCarsLoading(player.jo, player);
        StepUntil([&] { return players->GetOpponentTransform(player.jo) != nullptr; }, 60);
        return players->GetOpponentTransform(player.jo);
    }

    void EndRace() {
        GameManager::_gameStatus = GameStatus::None;
        ManageScenes::CurrentScene = Scenes{};
        World::Clear();
        Content::Reset();
        AssetFiles::Unmount(catalog.get());
    }

private:
    void StartContent() {
        AssetFiles::SetBuiltInFolder("build/content/all");
        AssetFiles::Mount(catalog);
        Content::Reset();
        Content::Start("");
        World::CreateObject("Content").Add<AddressableManager>();
    }

    void CreateGame(const std::string& map, int track) {
        game = &World::CreateObject("Game").Add<GameManager>();
        game->SetEnabled(false); // the test only needs its values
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
    }

    // Creates the client of the race server, which knows these racers.
    void CreateSocket(const std::vector<PlayersData>& racers) {
        socket = &World::CreateObject("Server").Add<TestPositionSocket>();
        MySocketManager::instance = socket;
        socket->player_JoinOrder = racers.front().jo;
        // One player more than there are. Otherwise, the race would start as soon as all cars are loaded.
        const int playerCount = int(racers.size()) + 1;
        socket->maxPlayers = playerCount;
        socket->activePlayers = playerCount;
        for (const PlayersData& racer : racers) socket->_playersData[racer.jo] = racer;
    }
};

} // namespace zento
