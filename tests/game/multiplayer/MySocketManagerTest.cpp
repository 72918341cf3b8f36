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

// Races on the real backend, from the landing scene to the result. There are no cars. The test reports to the client what cars would report.
class MySocketManagerTest : public LandingWorld {
public:
    void SetUp() override {
        // Without a controller, the race scene loads no cars.
        sceneListener = World::sceneLoaded.Add([](Scene&) { MultiplayerPlayersController::instance = nullptr; });
        LandingWorld::SetUp();
    }
    void TearDown() override {
        World::sceneLoaded.Remove(sceneListener);
        LandingWorld::TearDown();
    }

    // Returns the number of pings that the race server has received from the local player in this race.
    double CountPingsOfLocalPlayer() {
        const HttpCall call = Http::Send({.url = backend.Url() + "/admin/rooms"});
        EXPECT_TRUE(StepUntil([&] { return call.IsDone(); }));
        const Value rooms = ParseJson(call.Reply().body).value;
        for (const Value& racer : rooms[0]["racers"].Items())
            if (racer["n"].ToText() == "Ann") return racer["pings"].ToDouble();
        ADD_FAILURE() << "the local player isn't in the room";
        return 0;
    }

    // Lets the race server send a message to the local player, for example ["cc","The room was closed"].
    void SendToClient(const std::string& message) {
        const std::string eventPrefix = "2/race-1,"; // an event of the namespace /race-1
        Ask("/admin/lines", {{"player", "Ann"}, {"say", eventPrefix + message}});
    }

    // Joins a race against one computer opponent, who finishes within seconds.
    void StartRace(int matchmakingSeconds = 1) {
        const HttpFields raceSettings{
            {"event", "1"},
            {"size", "2"},                                // seats in the room
            {"bots", "1"},                                // computer opponents
            {"pace", "20"},                               // the computer opponent is 20 times as fast as people
            {"wait", std::to_string(matchmakingSeconds)}, // seconds; a computer opponent takes the free seat within this time
            {"map", "CITY_NOON"},
            {"track", "0_1"},
            {"laps", "1"},
            {"time", "60"},        // seconds on the race clock
            {"intro", "2"},        // seconds
            {"mostPing", "60000"}, // milliseconds; the server must not refuse a player whose connection was lost
        };
        Ask("/admin/race", raceSettings);
        MultiplayerRaceDetails details;
        ReadRecord(Post("get_racemodes", {{"sec", "0"}})["events"][0]["rd"], details, "test");
        GameManager::_gameMode = GameMode::QUICKRACE;
        client->UpdateScreenStatus(Status::None); // forget the status of the previous race
        constexpr bool returnsToRunningRace = false, isPrivateRaceHost = false;
        client->StartMultiplayerRace(details, returnsToRunningRace, isPrivateRaceHost);
    }

    // Runs frames until the condition is true, and simulates the cars. The game's time runs as fast as the server's. Returns false if it takes too
    // long.
    bool RaceUntil(const std::function<bool()>& condition, float maxSeconds = 40) {
        using Clock = std::chrono::steady_clock;
        Clock::time_point previousTime = Clock::now();
        const auto endTime = previousTime + std::chrono::duration<float>(maxSeconds);
        while (!condition()) {
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            const Clock::time_point now = Clock::now();
            if (now > endTime) return false;
            App::Frame(std::chrono::duration<float>(now - previousTime).count());
            previousTime = now;
            SimulateCars();
        }
        return true;
    }

    // Returns to the landing scene.
    void LeaveRace() {
        client->ExitMultiplayer();
        ASSERT_TRUE(StepUntil([] { return World::FindScene("Skydashrs_X") != nullptr; }));
        Step();
        client->Connect_FriendsList_Socket();
    }

    // Returns the text of the message box, or an empty text if it is closed.
    static std::string ShownMessage() {
        const bool isOpen = PopupManager::instance && PopupManager::instance->isActive();
        const SceneObject* message = isOpen ? PopupManager::instance->object.Find("Panel/Message") : nullptr;
        return message ? message->Get<Label>()->Text() : "";
    }

private:
    // Reports the next step to the client when the cars would have been loaded, or would have driven long enough.
    void SimulateCars() {
        constexpr double loadingTime = 0.5; // s
        constexpr double drivingTime = 4;   // s
        const double now = Time::RealNow();
        const bool isInRaceScene = ManageScenes::CurrentScene == Scenes::Game_Play && !World::FindScene("Skydashrs_X");
        switch (client->screenStatus) {
        case Status::WaitingToLoadTheGameScene:
            if (!isInRaceScene || GameManager::_gameStatus != GameStatus::AssetsDownloading) break;
            client->UpdateScreenStatus(Status::WaitingToLoadCars);
            loadingStartTime = now;
            break;
        case Status::WaitingToLoadCars:
            if (now > loadingStartTime + loadingTime) client->EmitAfterAllPlayersCarsLoaded();
            break;
        case Status::Intro:
            if (now < client->raceStartTimeApprox) break;
            client->EmitToServerAfterIntroComplete();
            client->CacheRaceStartedTime();
            client->ListenUpdatePositionEvent();
            GameManager::_gameStatus = GameStatus::Race;
            break;
        case Status::InRace:
            if (now < client->raceStartedTime + drivingTime) break;
            client->CacheFinalScoreValues(1, 2, 3);
            client->EmitToServerAfterTimeout();
            break;
        default: break;
        }
    }
    int sceneListener = 0;
    double loadingStartTime = 0; // real time in seconds
};

// In each race, the connection is lost in several phases. The client must reconnect and reach the result. Don't rename this test: a tool outside
// this repository uses the name.
TEST_F(MySocketManagerTest, GoesOnWhereverTheLineBreaks) {
    constexpr int longMatchmaking = 10, shortMatchmaking = 1; // seconds; reconnecting during the matchmaking can take up to 6 s
    const struct {
        int matchmakingSeconds;
        std::vector<Status> phases; // the connection is lost in each of them
    } races[] = {
        {
            .matchmakingSeconds = longMatchmaking,
            .phases = {Status::Matching, Status::WaitingToLoadCars, Status::WaitingToStartIntro, Status::InRace},
        },
        {
            .matchmakingSeconds = shortMatchmaking,
            .phases = {Status::WaitingForMatchFoundAck, Status::WaitingToLoadCarsAcknowledgement, Status::Intro, Status::TimeOutWaitingForResult},
        },
        {
            .matchmakingSeconds = shortMatchmaking,
            .phases = {Status::WaitingToGetSpawnData, Status::WaitingToLoadTheGameScene},
        },
    };
    for (const auto& race : races) {
        StartRace(race.matchmakingSeconds);
        const double startTime = Time::RealNow();
        for (const Status phase : race.phases) {
            ASSERT_TRUE(RaceUntil([&] { return client->screenStatus >= phase; })) << int(phase);
            ASSERT_TRUE(CloseConnectionsAndWaitUntil([&] { return client->isUserDisconnected(); })) << int(phase);
            ASSERT_TRUE(RaceUntil([&] { return !client->isUserDisconnected(); })) << int(phase);
        }
        ASSERT_TRUE(RaceUntil([&] { return client->screenStatus == Status::ResultReceived; }))
            << "after status " << int(client->screenStatus) << " " << ShownMessage();
        EXPECT_EQ(GameManager::_gameStatus, GameStatus::Result);
        EXPECT_EQ(client->_playersData.size(), 2u);

        // In the room, the client sends at most one ping per second, and another one after each reconnection. There would be more if an old
        // connection went on sending pings.
        const double pingCount = CountPingsOfLocalPlayer();
        const double secondsInRace = Time::RealNow() - startTime;
        EXPECT_LT(pingCount, secondsInRace + double(race.phases.size()) + 1);
        LeaveRace();
    }
}

TEST_F(MySocketManagerTest, EndOfTheRaceIsShownEvenIfItArrivesWhileTheSceneLoads) {
    const struct {
        const char* serverMessage; // its name and its content
        const char* shownText;
    } cases[] = {
        {.serverMessage = R"(["cc","The room was closed"])", .shownText = "The room was closed"},
        {.serverMessage = R"(["nr","The race was cancelled"])", .shownText = "The race was cancelled"},
        // This is the result, so there is no message box.
        {.serverMessage = R"(["fr",{"jo":1}])", .shownText = ""},
    };
    for (const auto& test : cases) {
        StartRace();
        ASSERT_TRUE(RaceUntil([&] { return client->screenStatus == Status::WaitingToLoadTheGameScene; }));
        SendToClient(test.serverMessage);
        ASSERT_TRUE(RaceUntil([&] { return GameManager::_gameStatus == GameStatus::Result; })) << test.serverMessage;
        EXPECT_FALSE(World::FindScene("Skydashrs_X"));
        EXPECT_EQ(ShownMessage(), test.shownText);
        LeaveRace();
    }
}

// ---- the friends server ----

static std::string Outcome(const std::string& request, bool isAccepted) { return request + (isAccepted ? " yes" : " no"); }

TEST_F(MySocketManagerTest, EachFriendsRequestIsAnsweredOnceOrTimesOut) {
    constexpr int unknownPlayer = 7;
    std::vector<std::string> outcomes;
    const auto recordPage = [&](const Friends_ListData<FriendInfo>& page) { outcomes.push_back(Join("page with ", page.data.size(), " friends")); };
    client->Emit_ManageFriends_SingleEvents("nobody answers this", [&](bool isAccepted) { outcomes.push_back(Outcome("unanswered", isAccepted)); }, {1});
    client->Emit_ManageFriends_SingleEvents("request", [&](bool isAccepted) { outcomes.push_back(Outcome("request", isAccepted)); }, {unknownPlayer});
    client->GetFriendsList<FriendInfo>("get_frds", recordPage, {}, {0});

    ASSERT_TRUE(StepUntil([&] { return outcomes.size() == 2; }));
    Step(400, 0.05f); // 20 s, so that the first request times out
    const std::vector<std::string> expectedOutcomes{
        "request no",          // the server refuses a request to an unknown player
        "page with 0 friends", // a new player has no friends
        "unanswered no",       // was sent first, but only failed after the time-out
    };
    EXPECT_EQ(outcomes, expectedOutcomes);
}

TEST_F(MySocketManagerTest, AnswerThatArrivesAfterTheTimeOutIsIgnored) {
    std::vector<std::string> outcomes;
    Ask("/admin/lines", {{"delay", "500"}}); // milliseconds of real time
    client->Emit_ManageFriends_SingleEvents("accept", [&](bool isAccepted) { outcomes.push_back(Outcome("accept", isAccepted)); }, {7});

    // The request times out after 20 s of game time. This takes much less than 500 ms of real time.
    Step(40, 0.5f);
    EXPECT_EQ(outcomes, std::vector<std::string>{"accept no"});

    StepUntil([] { return false; }, 0.8f); // the answer arrives
    EXPECT_EQ(outcomes.size(), 1u);
}

TEST_F(MySocketManagerTest, FriendsRequestFailsAtOnceWithoutALogin) {
    bool hasFailed = false;
    client->isFriendsSocketActive = false;
    client->Emit_ManageFriends_SingleEvent_ResponseData<int64_t>("send_msg", {}, [&] { hasFailed = true; }, 0, {7, "Hi"});
    EXPECT_TRUE(hasFailed);
}

} // namespace zento
