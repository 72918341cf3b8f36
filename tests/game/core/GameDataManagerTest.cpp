#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/PendingResults.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/OnlineServices.h"
#include "game/race/StoryObjectiveTracking.h"
#include "game/vehicle/CarMaker.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

#include <set>

namespace zento {

class GameDataManagerTest : public TestWorld {
public:
    GameManager& game = World::CreateObject("Game").Add<GameManager>();
    GameDataManager& data = World::CreateObject("Data").Add<GameDataManager>();

    GameDataManagerTest() {
        AssetFiles::SetBuiltInFolder("build/content/files");
        Step();
    }
    static ResponseData Reply(const char* json) { return {.statusCode = 200, .jObject = ParseJson(json).value}; }
};

// A backend that answers at once, with what a test gives it.
class FakeBackend : public NetworkManager {
public:
    std::vector<std::pair<std::string, FormFields>> requests;
    std::map<std::string, ResponseData> replies;

    void Created() override { instance = this; }
    void RegisterTimeOutErrorCallbacks(Action, Action) override {}
    RoutineHandle GetApiData(const std::string& endpoint, FormFields fields, Response response, Options) override {
        requests.emplace_back(endpoint, fields);
        response(replies.contains(endpoint) ? &replies[endpoint] : nullptr);
        return {};
    }
    void UploadAFile(const std::string&, const std::string&, const std::string&, const std::string&, std::function<void(bool)>) override {}
    void GetTexture(const std::string&, TextureDone, bool) override {}
};

class OfferScreen : public Screen_Base {
public:
    Parameters offer;
    OfferScreen() { _screenName = ScreenName::LoanOrFreeCarOptionScreen; }
    void OnReceiveMessage(const Parameters& message) override { offer = message; }
};

TEST_F(GameDataManagerTest, RecordsOutliveTheRun) {
    data.playerData->_userName = "Ada";
    data.userSettings->Music = false;
    const auto profile = std::make_shared<ProfileDetails>();
    data.UpdateProfileDetails(profile);
    EXPECT_TRUE(data.playerData->_isOnBoardingComplete);
    profile->onboarding = "Y";
    data.UpdateProfileDetails(profile);
    EXPECT_FALSE(data.playerData->_isOnBoardingComplete || data.playerData->_isGarageOnBoardingComplete);

    World::DestroyNow(&data.object);
    GameDataManager& next = World::CreateObject("Data").Add<GameDataManager>();
    EXPECT_EQ(GameDataManager::instance.Get(), &next);
    World::CreateObject("Copy").Add<GameDataManager>(); // must not save its empty record
    Step();
    EXPECT_EQ(next.playerData->_userName, "Ada");
    EXPECT_FALSE(next.userSettings->Music);
    EXPECT_FALSE(next.playerData->_isOnBoardingComplete);
    next.UpdateProfileDetails(std::make_shared<ProfileDetails>()); // the tour was finished elsewhere
    EXPECT_TRUE(next.playerData->_isOnBoardingComplete);
    next.ClearAllData();
    EXPECT_EQ(next.playerData->_userName, "");
    EXPECT_TRUE(next.userSettings->Music);
}

TEST_F(GameDataManagerTest, TrainingRacesAreSetUp) {
    data.CachedCarDetailsDump = R"({"unit_id": "7", "races_held": 12, "attr": {"t_s": {"phy": {"cur_t_s": 210}}}})";
    const char* reply = R"({"lap_count": 3, "s_id": 4, "map": "DESERT_EVENING_1_2", "map_name": "Dusk", "names": ["A", "B"],
                            "traffic_data": [{"i": 2, "l": 1}], "missions": [{"drift": {"t": 10}}]})";
    const struct {
        const char* reply;
        int chosen, chosenSlot;
        bool isFirst;
        const char *base, *map;
        int track, slot;
        const char* shown;
        size_t traffic;
    } cases[] = {
        {reply, 0, 0, false, "DESERT_EVENING", "DESERT", 1, 5, "Dusk", 1},
        {reply, 6, 0, false, "DESERT_EVENING", "DESERT", 1, 5, "Depot", 1},
        {reply, 4, 3, false, "CITY_EVENING", "CITY", 3, 6, "Park Street", 1},
        {reply, 0, 0, true, "CITY_NOON", "CITY", 0, 4, "DREAM DOWNTOWN EVENING", 10},
        {R"({"map": "DESERT_NIGHT", "map_name": "?", "traffic_data": []})", 0, 0, false, "DESERT_NIGHT", "DESERT", 0, 4, "?", 0},
        {R"({})", 0, 0, false, "CITY_NOON", "CITY", 0, 4, "", 0},
    };
    for (const auto& one : cases) {
        game.trackIDOverride = one.chosen;
        game.trackSlotOverride = one.chosenSlot;
        data.playerData->_isOnBoardingComplete = !one.isFirst;
        data.ProceedToTrainingMode(Reply(one.reply));
        EXPECT_EQ(game.base_map, one.base);
        EXPECT_EQ(game.map_name, one.map);
        EXPECT_EQ(game.trackID, one.track);
        EXPECT_EQ(game.trackSlot, one.slot);
        EXPECT_EQ(game.displayMapName, one.shown);
        EXPECT_EQ(game.trafficSpawnData.size(), one.traffic);
        EXPECT_EQ(game.isNightMap, game.base_map == "DESERT_NIGHT");
        EXPECT_EQ(data.numberOfRaces, 12);
        ASSERT_TRUE(data.carGameplayData);
        EXPECT_EQ(data.carGameplayData->t_s.phy.cur_t_s, 210);
    }
    // Again where the player wanted to drive, not where the reply would lead.
    game.trackIDOverride = 7;
    game.trackSlotOverride = 2;
    data.playerData->_isOnBoardingComplete = true;
    data.tempTrainingModeResponseData = std::make_shared<ResponseData>(Reply(reply));
    data.ProceedToTrainingMode(*data.tempTrainingModeResponseData);
    const auto place = [this] { return std::tuple(game.base_map, game.trackID, game.trackSlot, game.displayMapName); };
    const auto chosen = place();
    data.RaceAgain({});
    EXPECT_EQ(place(), chosen);
    EXPECT_EQ(game.displayMapName, "Canyon");
    // A borrowed car is driven as itself, not as the owned one that is kept.
    data.UpdateCarDetails(R"({"unit_id": "8", "unit_status": 1, "races_held": 3, "attr": {"t_s": {"phy": {"cur_t_s": 250}}}})");
    data.ProceedToTrainingMode(Reply(reply));
    EXPECT_EQ(data.carGameplayData->t_s.phy.cur_t_s, 250);
    EXPECT_EQ(data.numberOfRaces, 3);
    // One that is still to be bought is only looked at.
    data.UpdateCarDetails(R"({"unit_id": "9", "unit_status": 7, "attr": {"t_s": {"phy": {"cur_t_s": 290}}}})");
    EXPECT_EQ(data.CarToRaceWith()->unit_id, "7");
    data.ProceedToTrainingMode(Reply(reply));
    EXPECT_EQ(data.selectedCarDetails->unit_id, "7");
    EXPECT_EQ(data.carGameplayData->t_s.phy.cur_t_s, 210);
}

TEST_F(GameDataManagerTest, ResultsThatWaitGoFirst) {
    auto& backend = World::CreateObject("Backend").Add<FakeBackend>();
    data.UpdateCarDetails(R"({"unit_id": "7"})");
    int started = 0;
    const auto start = [&] { ++started; };

    PendingResults::Store({{"type", "1"}, {"position", "2"}});
    EXPECT_EQ(Preferences::GetText("T_R"), R"({"type":"1","position":"2"})");
    PendingResults::Store({{"type", "1"}, {"position", "1"}});
    data.GetTrainingModeAPI(start); // nobody answers
    EXPECT_TRUE(Preferences::Has("T_R"));
    EXPECT_EQ(backend.requests.size(), 1u);

    backend.replies = {{"trainingmode_result", Reply("{}")}, {"get_trainingmode", Reply(R"({"response_code": 1})")}};
    data.GetTrainingModeAPI(start);
    EXPECT_FALSE(Preferences::Has("T_R"));
    ASSERT_EQ(backend.requests.size(), 4u);
    EXPECT_EQ(backend.requests[1].second, (FormFields{{"type", "1"}, {"position", "2"}}));
    EXPECT_EQ(backend.requests[2].second, (FormFields{{"type", "1"}, {"position", "1"}}));
    EXPECT_EQ(backend.requests[3].second, (FormFields{{"unit_id", "7"}, {"car_type", "0"}}));
    EXPECT_EQ(started, 1);

    // They outlast a logout, and wait for the account that has driven.
    data.playerData->_patronId = "g1";
    PendingResults::Store({{"type", "2"}});
    data.ClearAllData();
    data.playerData->_patronId = "g2";
    backend.requests.clear();
    data.SendPendingResults(true, start);
    EXPECT_TRUE(backend.requests.empty());
    data.playerData->_patronId = "g1";
    const auto answer = std::exchange(backend.replies, {});
    data.SendPendingResults(true, start); // nobody answers, and the game goes on
    EXPECT_EQ(started, 3);
    backend.replies = answer;
    data.SendPendingResults(true, start);
    ASSERT_EQ(backend.requests.size(), 2u);
    EXPECT_EQ(backend.requests.back().second, (FormFields{{"type", "2"}}));
    EXPECT_FALSE(Preferences::Has("T_R"));
    started = 1;
    data.UpdateCarDetails(R"({"unit_id": "7"})");

    Preferences::SetText("T_R", "{broken");
    data.GetTrainingModeAPI(start);
    EXPECT_EQ(started, 2);
    backend.replies["get_trainingmode"] = Reply(R"({"response_code": 1, "carsoldout": "Y"})");
    data.GetTrainingModeAPI(start);
    EXPECT_EQ(started, 2);
}

TEST_F(GameDataManagerTest, StoryRacesAreSetUp) {
    StoryModeLevelDetails level{.trackData = {StoryMap::DESERT_NOON, StoryTrackID::TRACK_2, StorySlotID::SLOT_3}};
    data.StartStoryRace(level, "", {});
    EXPECT_EQ(game.displayMapName, "Depot");
    EXPECT_EQ(game.trackID, 1);
    EXPECT_EQ(game.trackSlot, 6);
    EXPECT_EQ(std::set<std::string>(game.trainingMode_BotNames.begin(), game.trainingMode_BotNames.end()).size(), 4u);
    level = {.isBossLvl = true, .trackData = {StoryMap::DESERT_EVENING, StoryTrackID::TRACK_4, StorySlotID::SLOT_1}}; // there is no such track
    data.StartStoryRace(level, "Vex", {});
    EXPECT_EQ(game.displayMapName, "Canyon");
    EXPECT_EQ(game.trainingMode_BotNames, std::vector<std::string>{"Vex"});

    EXPECT_EQ(std::set<std::string>(data.botNames.begin(), data.botNames.end()).size(), 499u);
    EXPECT_EQ(data.GetRandomNames(5, {"A", "B", "A"}).size(), 2u); // more than there are
}

TEST_F(GameDataManagerTest, ACarIsOffered) {
    World::CreateObject("Screens").Add<ScreensManager>();
    Step();
    auto& screen = World::CreateObject("Offer").Add<OfferScreen>();
    EXPECT_FALSE(data.CheckAndShowLoanOrFreeCar());
    data.CacheLoanOrFreeCarScreenDetails(LandingTypeEnum::Loan_Car, Reply(R"({"l_content": {"s": "Yours", "d": "For a week"},
        "landing": {"loan": {"tenure": 7, "d_time": 60}},
        "car_details": {"unit_id": "5", "b_car_id": 1, "rim": {"sty": 1, "lin": "NONE"}, "brake_c": "NONE"}})")
                                                                        .jObject);
    Content::Reset();
    Content::Start(""); // the built-in content
    World::CreateObject("Content").Add<AddressableManager>();
    EXPECT_TRUE(data.CheckAndShowLoanOrFreeCar());
    EXPECT_TRUE(StepUntil([] { return ScreensManager::instance->currentScreen == ScreenName::LoanOrFreeCarOptionScreen; }, 30));
    EXPECT_TRUE(ParameterAt<bool>(screen.offer, 0));
    EXPECT_EQ(ParameterAt<std::string>(screen.offer, 1), "Yours");
    EXPECT_EQ(ParameterAt<int>(screen.offer, 3), 60);
    EXPECT_TRUE(World::Find("BaseCar_1"));
    data.ReleaseLoanOrFreeCar();
    Step();
    EXPECT_FALSE(data.selectedCarMaker || World::Find("BaseCar_1"));
    Content::Reset();
}

TEST_F(GameDataManagerTest, TheEarlierGamesProgressIsHandedOver) {
    Preferences::SetInt("C3L", 1);
    Preferences::SetFloat("UTDIOW1", 12.5f);
    EXPECT_EQ(data.GetDunemarDataDump(), "{}");
    Preferences::SetInt("BC", 9);
    const Value dump = ParseJson(data.GetDunemarDataDump()).value["data"];
    EXPECT_EQ(dump.Size(), 59u);
    EXPECT_EQ(dump["carsUnlocked"].ToText(), "0|0|0|1|0|0|0|0|0|0|0|0|0|0|0");
    EXPECT_EQ(dump["wheelsUnlocked"].ToText(), std::string(14, '-'));
    EXPECT_EQ(dump["longestDistanceInOneWay"].ToText(), "0|12.5|0|0|0");
    EXPECT_EQ(dump["bundleCode"], Value(9));
    Preferences::SetText("fcmToken", "push");
    Preferences::SetFloat("CamXAngle", 22.5f);
    Preferences::SetInt("LN1", 7);
    data.SetAsDunemarrPortedUserPrefs();
    EXPECT_FALSE(Preferences::Has("BC"));
    EXPECT_EQ(Preferences::GetText("fcmToken"), "push");
    EXPECT_EQ(Preferences::GetFloat("CamXAngle"), 22.5f);
    EXPECT_EQ(Preferences::GetInt("LN1"), 7);
}

} // namespace zento
