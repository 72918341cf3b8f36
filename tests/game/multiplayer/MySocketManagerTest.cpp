#include "game/multiplayer/MySocketManager.h"

#include "engine/net/Http.h"
#include "engine/ui/Label.h"
#include "game/core/GameManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "tests/support/LandingWorld.h"

#include <chrono>
#include <thread>

namespace zento {

using Status = MultiplayerScreenStatus;

// Races on the real backend, from the landing scene into the race's own. The test does what the cars would.
class MySocketManagerTest : public LandingWorld {
public:
    void SetUp() override {
        listener = World::sceneLoaded.Add([](Scene&) { MultiplayerPlayersController::instance = nullptr; });
        LandingWorld::SetUp();
    }
    void TearDown() override {
        World::sceneLoaded.Remove(listener);
        LandingWorld::TearDown();
    }
    Value Get(const std::string& path) {
        const HttpCall call = Http::Send({.url = backend.Url() + path});
        EXPECT_TRUE(StepUntil([&] { return call.IsDone(); }));
        return ParseJson(call.Reply().body).value;
    }

    // One against a driver of the server, who is home within seconds. Its clock waits for lines that take long to be back.
    void StartRace(int secondsInLobby = 1) {
        const HttpFields race{{"event", "1"},   {"size", "2"},  {"bots", "1"},        {"wait", std::to_string(secondsInLobby)},
                              {"laps", "1"},    {"intro", "2"}, {"time", "60"},       {"map", "CITY_NOON"},
                              {"track", "0_1"}, {"pace", "20"}, {"mostPing", "60000"}};
        Ask("/admin/race", race);
        MultiplayerRaceDetails details;
        ReadRecord(Post("get_racemodes", {{"sec", "0"}})["events"][0]["rd"], details, "test");
        GameManager::_gameMode = GameMode::QUICKRACE;
        client->UpdateScreenStatus(Status::None); // not that of the race before
        client->StartMultiplayerRace(details, false, false);
    }
    // Runs frames until it holds; the cars are built and driven on the way.
    bool Race(const std::function<bool()>& isReached, float seconds = 40) {
        using Clock = std::chrono::steady_clock;
        auto before = Clock::now();
        const auto end = before + std::chrono::duration<float>(seconds);
        while (!isReached()) {
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            const auto now = Clock::now();
            if (now > end) return false;
            App::Frame(std::chrono::duration<float>(now - std::exchange(before, now)).count()); // as fast as the server's time
            DoWhatTheCarsDo();
        }
        return true;
    }
    void DoWhatTheCarsDo() {
        const bool isInRaceScene = ManageScenes::CurrentScene == Scenes::Game_Play && !World::FindScene("Skydashrs_X");
        switch (client->screenStatus) {
        case Status::WaitingToLoadTheGameScene:
            if (!isInRaceScene || GameManager::_gameStatus != GameStatus::AssetsDownloading) break;
            client->UpdateScreenStatus(Status::WaitingToLoadCars);
            loadedAt = Time::RealNow();
            break;
        case Status::WaitingToLoadCars:
            if (Time::RealNow() > loadedAt + 0.5) client->EmitAfterAllPlayersCarsLoaded();
            break;
        case Status::Intro:
            if (Time::RealNow() < client->raceStartTimeApprox) break;
            client->EmitToServerAfterIntroComplete();
            client->CacheRaceStartedTime();
            client->ListenUpdatePositionEvent();
            GameManager::_gameStatus = GameStatus::Race;
            break;
        case Status::InRace:
            if (Time::RealNow() < client->raceStartedTime + timeDriven) break;
            client->CacheFinalScoreValues(1, 2, 3);
            client->EmitToServerAfterTimeout();
            break;
        default: break;
        }
    }
    void GoHome() {
        client->ExitMultiplayer();
        ASSERT_TRUE(StepUntil([] { return World::FindScene("Skydashrs_X") != nullptr; }));
        Step();
        client->Connect_FriendsList_Socket();
    }
    static std::string Message() {
        const SceneObject* box = PopupManager::instance && PopupManager::instance->isActive() ? PopupManager::instance->object.Find("Panel/Message") : nullptr;
        return box ? box->Get<Label>()->Text() : "";
    }

private:
    static constexpr float timeDriven = 4; // s until the car's time is out
    int listener = 0;
    double loadedAt = 0;
};

TEST_F(MySocketManagerTest, GoesOnWhereverTheLineBreaks) {
    const std::vector<Status> cuts[] = {
        {Status::Matching, Status::WaitingToLoadCars, Status::WaitingToStartIntro, Status::InRace},
        {Status::WaitingForMatchFoundAck, Status::WaitingToLoadCarsAcknowledgement, Status::Intro, Status::TimeOutWaitingForResult},
        {Status::WaitingToGetSpawnData, Status::WaitingToLoadTheGameScene},
    };
    for (const auto& cutAt : cuts) {
        StartRace(cutAt.front() == Status::Matching ? 10 : 1); // a line needs up to 6 s to be back
        const double start = Time::RealNow();
        for (const Status status : cutAt) {
            ASSERT_TRUE(Race([&] { return client->screenStatus >= status; })) << int(status);
            ASSERT_TRUE(CutLines([&] { return client->isUserDisconnected(); })) << int(status);
            ASSERT_TRUE(Race([&] { return !client->isUserDisconnected(); })) << int(status);
        }
        ASSERT_TRUE(Race([&] { return client->screenStatus == Status::ResultReceived; })) << "after status " << int(client->screenStatus) << " " << Message();
        EXPECT_EQ(GameManager::_gameStatus, GameStatus::Result);
        EXPECT_EQ(client->_playersData.size(), 2u);
        // One ping a second, and one for each new line: no loop outlives its line.
        const Value room = Get("/admin/rooms")[0]["racers"];
        EXPECT_LT(room[room[0]["n"].ToText() == "Ann" ? 0 : 1]["pings"].ToDouble(), Time::RealNow() - start + double(cutAt.size()) + 1);
        GoHome();
    }
}

TEST_F(MySocketManagerTest, TellsWhatCameWhileTheSceneWasLoading) {
    const struct {
        const char* said;
        const char* message; // to the player; none for a result
    } cases[] = {{R"(["cc","The room was closed"])", "The room was closed"},
                 {R"(["nr","The race was cancelled"])", "The race was cancelled"},
                 {R"(["fr",{"jo":1}])", ""}};
    for (const auto& [said, message] : cases) {
        StartRace();
        ASSERT_TRUE(Race([&] { return client->screenStatus == Status::WaitingToLoadTheGameScene; }));
        Ask("/admin/lines", {{"player", "Ann"}, {"say", std::string("2/race-1,") + said}});
        ASSERT_TRUE(Race([&] { return GameManager::_gameStatus == GameStatus::Result; })) << said;
        EXPECT_FALSE(World::FindScene("Skydashrs_X"));
        EXPECT_EQ(Message(), message);
        GoHome();
    }
}

TEST_F(MySocketManagerTest, AsksTheFriendsServerOneByOne) {
    std::vector<std::string> told;
    const auto tell = [&](const std::string& what) { return [&told, what](bool isDone) { told.push_back(what + (isDone ? " yes" : " no")); }; };
    client->Emit_ManageFriends_SingleEvents("nobody answers this", tell("lost"), {1});
    client->Emit_ManageFriends_SingleEvents("request", tell("request"), {7});
    client->GetFriendsList<FriendInfo>("get_frds",
                                       [&](const Friends_ListData<FriendInfo>& page) { told.push_back("page " + std::to_string(page.data.size())); }, {}, {0});
    ASSERT_TRUE(StepUntil([&] { return told.size() == 2; }));
    Step(20 * 20, 0.05f); // the answers of the others don't save the lost one
    EXPECT_EQ(told, (std::vector<std::string>{"request no", "page 0", "lost no"}));

    // A late answer is no news after the failure.
    told.clear();
    Ask("/admin/lines", {{"delay", "500"}});
    client->Emit_ManageFriends_SingleEvents("accept", tell("late"), {7});
    Step(40, 0.5f); // far fewer than come within a second
    EXPECT_EQ(told, std::vector<std::string>{"late no"});
    StepUntil([] { return false; }, 0.8f);
    EXPECT_EQ(told.size(), 1u);

    // Whoever is not registered gets nowhere, and does not wait.
    bool hasFailed = false;
    client->isFriendsSocketActive = false;
    client->Emit_ManageFriends_SingleEvent_ResponseData<int64_t>("send_msg", {}, [&] { hasFailed = true; }, 0, {7, "Hi"});
    EXPECT_TRUE(hasFailed);
}

} // namespace zento
