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
    static ResponseData MakeReply(const char* json) { return {.statusCode = 200, .jObject = ParseJson(json).value}; }
};

// Answers each request at once with the reply that the test has set for its endpoint. Without such a reply, the request fails.
class TestBackend : public NetworkManager {
public:
    struct Request {
        std::string endpoint;
        FormFields fields;
    };
    std::vector<Request> requests;
    std::map<std::string, ResponseData> replies; // by endpoint

    void Created() override { instance = this; }
    RoutineHandle GetApiData(const std::string& endpoint, FormFields fields, Response response, Options) override {
        requests.push_back({endpoint, fields});
        response(replies.contains(endpoint) ? &replies[endpoint] : nullptr);
        return {};
    }
    void RegisterTimeOutErrorCallbacks(Action, Action) override {}
    void UploadAFile(const std::string&, const std::string&, const std::string&, const std::string&, std::function<void(bool)>) override {}
    void GetTexture(const std::string&, TextureDone, bool) override {}
};

// Records the car that is offered to the player.
class TestOfferScreen : public Screen_Base {
public:
    Parameters offer;
    TestOfferScreen() { _screenName = ScreenName::LoanOrFreeCarOptionScreen; }
    void OnReceiveMessage(const Parameters& message) override { offer = message; }
};

TEST_F(GameDataManagerTest, PlayerDataIsSavedUntilLogout) {
    data.playerData->_userName = "Ada";
    data.userSettings->Music = false;
    const auto profile = std::make_shared<ProfileDetails>();
    data.UpdateProfileDetails(profile);
    EXPECT_TRUE(data.playerData->_isOnBoardingComplete);
    profile->onboarding = "Y";
    data.UpdateProfileDetails(profile);
    EXPECT_FALSE(data.playerData->_isOnBoardingComplete || data.playerData->_isGarageOnBoardingComplete);

    World::DestroyNow(&data.object);
    GameDataManager& newData = World::CreateObject("Data").Add<GameDataManager>();
    EXPECT_EQ(GameDataManager::instance.Get(), &newData);
    World::CreateObject("Copy").Add<GameDataManager>(); // is removed, and must not save its empty records
    Step();
    EXPECT_EQ(newData.playerData->_userName, "Ada");
    EXPECT_FALSE(newData.userSettings->Music);
    EXPECT_FALSE(newData.playerData->_isOnBoardingComplete);

    newData.UpdateProfileDetails(std::make_shared<ProfileDetails>()); // the player has finished the onboarding on another device
    EXPECT_TRUE(newData.playerData->_isOnBoardingComplete);
    newData.ClearAllData();
    EXPECT_EQ(newData.playerData->_userName, "");
    EXPECT_TRUE(newData.userSettings->Music);
}

TEST_F(GameDataManagerTest, TrainingRaceUsesTheChosenTrackAndCar) {
    data.CachedCarDetailsDump = R"({"unit_id": "7", "races_held": 12, "attr": {"t_s": {"phy": {"cur_t_s": 210}}}})";
    const char* reply = R"({"lap_count": 3, "s_id": 4, "map": "DESERT_EVENING_1_2", "map_name": "Dusk", "names": ["A", "B"],
                            "traffic_data": [{"i": 2, "l": 1}], "missions": [{"drift": {"t": 10}}]})";
    const char* nightReply = R"({"map": "DESERT_NIGHT", "map_name": "?", "traffic_data": []})";
    const struct {
        const char* reply;
        int chosenTrack = 0, chosenSlot = 0; // by the player; 0 if the backend chooses
        bool isFirstRace = false;            // the player's first race is always the same

        // The expected race:
        const char* baseMap;
        const char* map;
        int trackId = 0, slot = 4;
        const char* trackName;
        size_t trafficCount = 1;
    } cases[] = {
        {.reply = reply, .baseMap = "DESERT_EVENING", .map = "DESERT", .trackId = 1, .slot = 5, .trackName = "Dusk"},
        {.reply = reply, .chosenTrack = 6, .baseMap = "DESERT_EVENING", .map = "DESERT", .trackId = 1, .slot = 5, .trackName = "Depot"},
        {.reply = reply, .chosenTrack = 4, .chosenSlot = 3, .baseMap = "CITY_EVENING", .map = "CITY", .trackId = 3, .slot = 6, .trackName = "Park Street"},
        {.reply = reply, .isFirstRace = true, .baseMap = "CITY_NOON", .map = "CITY", .trackName = "DREAM DOWNTOWN EVENING", .trafficCount = 10},
        {.reply = nightReply, .baseMap = "DESERT_NIGHT", .map = "DESERT", .trackName = "?", .trafficCount = 0},
        {.reply = "{}", .baseMap = "CITY_NOON", .map = "CITY", .trackName = "", .trafficCount = 0},
    };
    for (const auto& test : cases) {
        game.trackIDOverride = test.chosenTrack;
        game.trackSlotOverride = test.chosenSlot;
        data.playerData->_isOnBoardingComplete = !test.isFirstRace;
        data.ProceedToTrainingMode(MakeReply(test.reply));
        EXPECT_EQ(game.base_map, test.baseMap);
        EXPECT_EQ(game.map_name, test.map);
        EXPECT_EQ(game.trackID, test.trackId);
        EXPECT_EQ(game.trackSlot, test.slot);
        EXPECT_EQ(game.displayMapName, test.trackName);
        EXPECT_EQ(game.trafficSpawnData.size(), test.trafficCount);
        EXPECT_EQ(game.isNightMap, game.base_map == "DESERT_NIGHT");
        EXPECT_EQ(data.numberOfRaces, 12);
        ASSERT_TRUE(data.carGameplayData);
        EXPECT_EQ(data.carGameplayData->t_s.phy.cur_t_s, 210);
    }

    // When the player repeats the race, it must be on the track that the player had chosen, not on the one in the reply.
    game.trackIDOverride = 7;
    game.trackSlotOverride = 2;
    data.playerData->_isOnBoardingComplete = true;
    data.tempTrainingModeResponseData = std::make_shared<ResponseData>(MakeReply(reply));
    data.ProceedToTrainingMode(*data.tempTrainingModeResponseData);
    const auto currentTrack = [this] { return std::tuple(game.base_map, game.trackID, game.trackSlot, game.displayMapName); };
    const auto chosenTrack = currentTrack();
    data.RaceAgain({});
    EXPECT_EQ(currentTrack(), chosenTrack);
    EXPECT_EQ(game.displayMapName, "Canyon");

    constexpr const char* loanedCar = R"({"unit_id": "8", "unit_status": 1, "races_held": 3, "attr": {"t_s": {"phy": {"cur_t_s": 250}}}})";
    data.UpdateCarDetails(loanedCar);
    data.ProceedToTrainingMode(MakeReply(reply));
    EXPECT_EQ(data.carGameplayData->t_s.phy.cur_t_s, 250);
    EXPECT_EQ(data.numberOfRaces, 3);

    // The player can look at a car that is for sale, but races with the car that was selected before.
    constexpr const char* carForSale = R"({"unit_id": "9", "unit_status": 7, "attr": {"t_s": {"phy": {"cur_t_s": 290}}}})";
    data.UpdateCarDetails(carForSale);
    EXPECT_EQ(data.CarToRaceWith()->unit_id, "7");
    data.ProceedToTrainingMode(MakeReply(reply));
    EXPECT_EQ(data.selectedCarDetails->unit_id, "7");
    EXPECT_EQ(data.carGameplayData->t_s.phy.cur_t_s, 210);
}

TEST_F(GameDataManagerTest, PendingRaceResultsAreSentBeforeTheNextRace) {
    auto& backend = World::CreateObject("Backend").Add<TestBackend>();
    data.UpdateCarDetails(R"({"unit_id": "7"})");
    int callbackCount = 0;
    const auto countCallback = [&] { ++callbackCount; };

    PendingResults::Store({{"type", "1"}, {"position", "2"}});
    EXPECT_EQ(Preferences::GetText("T_R"), R"({"type":"1","position":"2"})");
    PendingResults::Store({{"type", "1"}, {"position", "1"}});
    data.GetTrainingModeAPI(countCallback); // the backend doesn't answer
    EXPECT_TRUE(Preferences::Has("T_R"));
    EXPECT_EQ(backend.requests.size(), 1u);

    backend.replies = {{"trainingmode_result", MakeReply("{}")}, {"get_trainingmode", MakeReply(R"({"response_code": 1})")}};
    data.GetTrainingModeAPI(countCallback);
    EXPECT_FALSE(Preferences::Has("T_R"));
    ASSERT_EQ(backend.requests.size(), 4u);
    EXPECT_EQ(backend.requests[1].fields, (FormFields{{"type", "1"}, {"position", "2"}}));
    EXPECT_EQ(backend.requests[2].fields, (FormFields{{"type", "1"}, {"position", "1"}}));
    EXPECT_EQ(backend.requests[3].fields, (FormFields{{"unit_id", "7"}, {"car_type", "0"}}));
    EXPECT_EQ(callbackCount, 1);

    // After a logout, the results are kept. They are only sent for the account that has driven the race.
    data.playerData->_patronId = "g1";
    PendingResults::Store({{"type", "2"}});
    data.ClearAllData();
    data.playerData->_patronId = "g2";
    backend.requests.clear();
    data.SendPendingResults(true, countCallback);
    EXPECT_TRUE(backend.requests.empty());
    data.playerData->_patronId = "g1";
    const auto replies = std::exchange(backend.replies, {});
    data.SendPendingResults(true, countCallback); // the backend doesn't answer, but the game must go on
    EXPECT_EQ(callbackCount, 3);
    backend.replies = replies;
    data.SendPendingResults(true, countCallback);
    ASSERT_EQ(backend.requests.size(), 2u);
    EXPECT_EQ(backend.requests.back().fields, (FormFields{{"type", "2"}}));
    EXPECT_FALSE(Preferences::Has("T_R"));

    callbackCount = 0;
    data.UpdateCarDetails(R"({"unit_id": "7"})");
    Preferences::SetText("T_R", "{broken"); // must not prevent the race
    data.GetTrainingModeAPI(countCallback);
    EXPECT_EQ(callbackCount, 1);
    backend.replies["get_trainingmode"] = MakeReply(R"({"response_code": 1, "carsoldout": "Y"})");
    data.GetTrainingModeAPI(countCallback);
    EXPECT_EQ(callbackCount, 1) << "the race must not start, because the car was sold";
}

TEST_F(GameDataManagerTest, StoryRaceUsesTheTrackAndOpponentsOfItsLevel) {
    StoryModeLevelDetails level{.trackData = {StoryMap::DESERT_NOON, StoryTrackID::TRACK_2, StorySlotID::SLOT_3}};
    data.StartStoryRace(level, "", {});
    EXPECT_EQ(game.displayMapName, "Depot");
    EXPECT_EQ(game.trackID, 1);
    EXPECT_EQ(game.trackSlot, 6);
    const std::set<std::string> opponentNames(game.trainingMode_BotNames.begin(), game.trainingMode_BotNames.end());
    EXPECT_EQ(opponentNames.size(), 4u);

    // The desert has only three tracks, so the last one is used.
    level = {.isBossLvl = true, .trackData = {StoryMap::DESERT_EVENING, StoryTrackID::TRACK_4, StorySlotID::SLOT_1}};
    data.StartStoryRace(level, "Vex", {});
    EXPECT_EQ(game.displayMapName, "Canyon");
    EXPECT_EQ(game.trainingMode_BotNames, std::vector<std::string>{"Vex"});

    const std::set<std::string> allNames(data.botNames.begin(), data.botNames.end());
    EXPECT_EQ(allNames.size(), 499u);
    EXPECT_EQ(data.GetRandomNames(5, {"A", "B", "A"}).size(), 2u); // there are only two different names
}

TEST_F(GameDataManagerTest, LoanedCarIsBuiltAndOffered) {
    World::CreateObject("Screens").Add<ScreensManager>();
    Step();
    const auto& offerScreen = World::CreateObject("Offer").Add<TestOfferScreen>();
    EXPECT_FALSE(data.CheckAndShowLoanOrFreeCar());

    constexpr const char* offerJson = R"({"l_content": {"s": "Yours", "d": "For a week"},
        "landing": {"loan": {"tenure": 7, "d_time": 60}},
        "car_details": {"unit_id": "5", "b_car_id": 1, "rim": {"sty": 1, "lin": "NONE"}, "brake_c": "NONE"}})";
    data.CacheLoanOrFreeCarScreenDetails(LandingTypeEnum::Loan_Car, MakeReply(offerJson).jObject);
    Content::Reset();
    Content::Start(""); // uses the built-in content
    World::CreateObject("Content").Add<AddressableManager>();
    EXPECT_TRUE(data.CheckAndShowLoanOrFreeCar());
    EXPECT_TRUE(StepUntil([] { return ScreensManager::instance->currentScreen == ScreenName::LoanOrFreeCarOptionScreen; }, 30));
    const bool isLoanedCar = ParameterAt<bool>(offerScreen.offer, 0);
    const std::string title = ParameterAt<std::string>(offerScreen.offer, 1);
    const int secondsToAccept = ParameterAt<int>(offerScreen.offer, 3);
    EXPECT_TRUE(isLoanedCar);
    EXPECT_EQ(title, "Yours");
    EXPECT_EQ(secondsToAccept, 60);
    EXPECT_TRUE(World::Find("BaseCar_1"));

    data.ReleaseLoanOrFreeCar();
    Step();
    EXPECT_FALSE(data.selectedCarMaker || World::Find("BaseCar_1"));
    Content::Reset();
}

TEST_F(GameDataManagerTest, ProgressOfTheOlderGameIsExportedAndThenDeleted) {
    Preferences::SetInt("C3L", 1);
    Preferences::SetFloat("UTDIOW1", 12.5f);
    EXPECT_EQ(data.GetDunemarDataDump(), "{}"); // without the entry "BC", the older game was never played
    Preferences::SetInt("BC", 9);
    const Value progress = ParseJson(data.GetDunemarDataDump()).value["data"];
    EXPECT_EQ(progress.Size(), 59u);
    EXPECT_EQ(progress["carsUnlocked"].ToText(), "0|0|0|1|0|0|0|0|0|0|0|0|0|0|0");
    EXPECT_EQ(progress["wheelsUnlocked"].ToText(), std::string(14, '-'));
    EXPECT_EQ(progress["longestDistanceInOneWay"].ToText(), "0|12.5|0|0|0");
    EXPECT_EQ(progress["bundleCode"], Value(9));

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
