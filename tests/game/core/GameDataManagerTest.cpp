/*
 * Runs GameDataManager through the life of a race against scripted backend replies: choosing the
 * car, track and opponents, starting or repeating the race, and sending its result afterwards.
 * Replies are built from JSON text and either handed straight to the manager or served by a fake
 * NetworkManager, which answers before the call returns, so most tests read their results without
 * stepping the world. Pending results and the progress of an older game live in Preferences under
 * short keys, which the tests read and write directly. The remaining tests cover onboarding,
 * logout, saved player data and the offer of a loaned car.
 */
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/PendingResults.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/OnlineServices.h"
#include "game/race/story/StoryObjectiveTracking.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

#include <set>

namespace zento {

class GameDataManagerTest : public TestWorld {
public:
    // Members are initialised in the order of their declaration, so the GameManager exists before
    // the GameDataManager is created, and both exist when the constructor takes its first step.
    GameManager& game = World::CreateObject("Game").Add<GameManager>();
    GameDataManager& data = World::CreateObject("Data").Add<GameDataManager>();

    GameDataManagerTest() {
        AssetFiles::SetBuiltInFolder("build/content/files");
        Step();
    }
    // Wraps the parsed text as a successful HTTP reply. A request that fails is represented by a
    // null pointer instead, see TestBackend::GetApiData().
    static ResponseData MakeReply(const char* json) { return {.statusCode = 200, .jObject = ParseJson(json).value}; }
    // Reads the car that was prepared for the race, not the selected one. carGameplayData must be
    // set, so a race has to be started before this is called.
    int TopSpeedInRace() const { return int(data.carGameplayData->t_s.phy.cur_t_s); }

    // ---- cars, as the backend describes them; cur_t_s is the top speed ----
    static constexpr const char* ownCar = R"({"unit_id": "7", "races_held": 12, "attr": {"t_s": {"phy": {"cur_t_s": 210}}}})";
    // The three cars have different top speeds (210, 250 and 290), so TopSpeedInRace() is enough
    // to tell which of them was taken into the race. unit_status is what separates them: 1 for the
    // loan, 7 for the sale, and absent for the player's own car.
    static constexpr const char* loanedCar = R"({"unit_id": "8", "unit_status": 1, "races_held": 3, "attr": {"t_s": {"phy": {"cur_t_s": 250}}}})";
    static constexpr const char* carForSale = R"({"unit_id": "9", "unit_status": 7, "attr": {"t_s": {"phy": {"cur_t_s": 290}}}})";

    // A training race on the second track of the desert (1), with its second layout of barriers (2).
    static constexpr const char* raceInDesert = R"({
        "lap_count": 3, "s_id": 4, "map": "DESERT_EVENING_1_2", "map_name": "Dusk", "names": ["A", "B"],
        "traffic_data": [{"i": 2, "l": 1}], "missions": [{"drift": {"t": 10}}]
    })";
};

// Numbers of tracks in Tracks.json, as GameManager::trackIDOverride expects them.
constexpr int parkStreet = 4, depot = 6, canyon = 7;
// GameManager::trackSlot counts the layouts for multiplayer races first. Those for single-player races follow.
constexpr int multiplayerSlots = 3;

// Answers each request at once with the reply that the test has set for its endpoint. Without such a reply, the request fails.
class TestBackend : public NetworkManager {
public:
    struct Request {
        std::string endpoint;
        FormFields fields;
    };
    // In the order in which they were sent. A test that looks at a later phase on its own clears
    // the list first.
    std::vector<Request> requests;
    // A reply isn't used up. It answers further requests to its endpoint until the test replaces
    // the map.
    std::map<std::string, ResponseData> replies; // by endpoint

    // Makes this backend the one that the game talks to, so a test just has to add the component.
    void Created() override { instance = this; }
    // The request is recorded before the callback runs, because the callback may send the next
    // request from within this call. Recording it afterwards would reverse their order in the
    // list.
    RoutineHandle GetApiData(const std::string& endpoint, FormFields fields, Response response, Options) override {
        requests.push_back({endpoint, fields});
        const auto reply = replies.find(endpoint);
        // The callback gets a pointer into the map of replies, or null for a failure. It has run
        // completely when this method returns, which is why the tests can check its effects at
        // once.
        response(reply == replies.end() ? nullptr : &reply->second);
        return {};
    }
    void RegisterTimeOutErrorCallbacks(Action, Action) override {}
    void UploadAFile(const std::string&, const std::string&, const std::string&, const std::string&, std::function<void(bool)>) override {}
    void GetTexture(const std::string&, TextureDone, bool) override {}
};

// Records the car that is offered to the player.
class TestOfferScreen : public Screen_Base {
public:
    Parameters offer; // true if the car is loaned, title, description, seconds to accept the offer
    TestOfferScreen() { _screenName = ScreenName::LoanOrFreeCarOptionScreen; }
    void OnReceiveMessage(const Parameters& message) override { offer = message; }
};

TEST_F(GameDataManagerTest, OnboardingStartsIfTheProfileRequestsIt) {
    // The default profile doesn't request the onboarding, so the first update must mark it as
    // complete.
    const auto profile = std::make_shared<ProfileDetails>();
    data.UpdateProfileDetails(profile);
    EXPECT_TRUE(data.playerData->_isOnBoardingComplete);

    // The same shared object is changed and passed again. The update must therefore look at the
    // content of the profile and not just compare pointers.
    profile->onboarding = "Y";
    data.UpdateProfileDetails(profile);
    EXPECT_FALSE(data.playerData->_isOnBoardingComplete);
    // The garage has a flag of its own, which must be reset together with the general one.
    EXPECT_FALSE(data.playerData->_isGarageOnBoardingComplete);
}

TEST_F(GameDataManagerTest, PlayerDataIsSavedUntilLogout) {
    // The records are changed directly and no save method is called, so destroying the manager has
    // to write them.
    data.playerData->_userName = "Ada";
    data.playerData->_isOnBoardingComplete = false;
    data.userSettings->Music = false;

    // The game restarts.
    World::DestroyNow(&data.object);
    // From here on, "data" refers to a destroyed component. The rest of the test must use newData.
    GameDataManager& newData = World::CreateObject("Data").Add<GameDataManager>();
    EXPECT_EQ(GameDataManager::instance.Get(), &newData);
    World::CreateObject("Copy").Add<GameDataManager>(); // is removed, and must not save its empty records
    Step();
    EXPECT_EQ(newData.playerData->_userName, "Ada");
    EXPECT_FALSE(newData.playerData->_isOnBoardingComplete);
    EXPECT_FALSE(newData.userSettings->Music);

    // The backend reports that the player has finished the onboarding on another device.
    newData.UpdateProfileDetails(std::make_shared<ProfileDetails>());
    // The saved flag was false. A profile without the request for onboarding overrides it.
    EXPECT_TRUE(newData.playerData->_isOnBoardingComplete);

    // The player logs out.
    newData.ClearAllData();
    // Both records return to their defaults: the name is empty, and the music, which was switched
    // off above, is on again.
    EXPECT_EQ(newData.playerData->_userName, "");
    EXPECT_TRUE(newData.userSettings->Music);
}

// In a map such as DESERT_EVENING_1_2, the last two numbers are the index of the track and the
// layout of the barriers. They are cut off to get the base map DESERT_EVENING, and the map DESERT
// also loses the time of day. Layout 2 becomes slot 3 + 2 = 5, because the three multiplayer
// layouts are counted first.
TEST_F(GameDataManagerTest, TrainingRaceUsesTheTrackThatTheBackendOrThePlayerHasChosen) {
    struct Race {
        std::string baseMap, map, trackName;
        int trackId = 0; // index of the track within its map
        // The first layout for single-player races, 3 + 1 = 4. It is expected when the reply has
        // no numbers after the map, and in the player's first race.
        int slot = multiplayerSlots + 1;
        size_t trafficCount = 0;
        bool isAtNight = false;
    };
    // The order of the cases matters, because they share the same managers. The last reply has no
    // traffic_data, so it keeps the traffic of the case before it, whose list is empty. After the
    // first case, one vehicle would be left instead of none.
    const struct {
        const char* description;
        const char* reply;
        int chosenTrack = 0, chosenSlot = 0; // by the player; 0 if the backend chooses
        bool isFirstRace = false;
        Race race; // the expected one
    } cases[] = {
        {
            .description = "the backend chooses the track",
            .reply = raceInDesert,
            .race = {.baseMap = "DESERT_EVENING", .map = "DESERT", .trackName = "Dusk", .trackId = 1, .slot = multiplayerSlots + 2, .trafficCount = 1},
        },
        {
            .description = "the player chooses the track",
            .reply = raceInDesert,
            .chosenTrack = depot,
            .race = {.baseMap = "DESERT_EVENING", .map = "DESERT", .trackName = "Depot", .trackId = 1, .slot = multiplayerSlots + 2, .trafficCount = 1},
        },
        {
            .description = "the player chooses the track and the slot",
            .reply = raceInDesert,
            .chosenTrack = parkStreet,
            .chosenSlot = 3,
            .race = {.baseMap = "CITY_EVENING", .map = "CITY", .trackName = "Park Street", .trackId = 3, .slot = multiplayerSlots + 3, .trafficCount = 1},
        },
        {
            .description = "the player's first race always has the same track and traffic",
            .reply = raceInDesert,
            .isFirstRace = true,
            .race = {.baseMap = "CITY_NOON", .map = "CITY", .trackName = "DREAM DOWNTOWN EVENING", .trafficCount = 10},
        },
        {
            .description = "a race at night, without traffic",
            .reply = R"({"map": "DESERT_NIGHT", "map_name": "?", "traffic_data": []})",
            .race = {.baseMap = "DESERT_NIGHT", .map = "DESERT", .trackName = "?", .isAtNight = true},
        },
        {
            .description = "an empty reply doesn't change the traffic of the previous race",
            .reply = "{}",
            .race = {.baseMap = "CITY_NOON", .map = "CITY"},
        },
    };
    // No car is selected with UpdateCarDetails() in this test, so the race has to fall back on the
    // cached description.
    data.CachedCarDetailsDump = ownCar;
    for (const auto& test : cases) {
        SCOPED_TRACE(test.description);
        // The override counts the tracks of all maps from 1, with the city first. Depot is 6,
        // which is index 1 in the desert, and Park Street is 4, which is index 3 in the city. A
        // chosen track can thus change the map, but the time of day still comes from the reply:
        // DESERT_EVENING becomes CITY_EVENING.
        game.trackIDOverride = test.chosenTrack;
        game.trackSlotOverride = test.chosenSlot;
        // An unfinished onboarding is what makes this the first race. The track and traffic of the
        // reply are then ignored: ten vehicles are expected although the reply lists one.
        data.playerData->_isOnBoardingComplete = !test.isFirstRace;

        data.ProceedToTrainingMode(MakeReply(test.reply));

        EXPECT_EQ(game.base_map, test.race.baseMap);
        EXPECT_EQ(game.map_name, test.race.map);
        EXPECT_EQ(game.trackID, test.race.trackId);
        EXPECT_EQ(game.trackSlot, test.race.slot);
        EXPECT_EQ(game.displayMapName, test.race.trackName);
        EXPECT_EQ(game.trafficSpawnData.size(), test.race.trafficCount);
        EXPECT_EQ(game.isNightMap, test.race.isAtNight);
        // The car doesn't depend on the track.
        ASSERT_TRUE(data.carGameplayData);
        EXPECT_EQ(TopSpeedInRace(), 210);
        EXPECT_EQ(data.numberOfRaces, 12);
    }
}

TEST_F(GameDataManagerTest, RepeatedTrainingRaceKeepsTheTrackThatThePlayerHasChosen) {
    // RaceAgain() isn't given a reply, so the test stores the one that it has to reuse.
    data.tempTrainingModeResponseData = std::make_shared<ResponseData>(MakeReply(raceInDesert));
    game.trackIDOverride = canyon;
    game.trackSlotOverride = 2;
    data.ProceedToTrainingMode(*data.tempTrainingModeResponseData);
    // These are copies, because the repeated race writes to the same fields of the GameManager.
    const std::string baseMap = game.base_map;
    const int trackId = game.trackID;
    const int trackSlot = game.trackSlot;
    EXPECT_EQ(game.displayMapName, "Canyon");

    data.RaceAgain({});

    EXPECT_EQ(game.base_map, baseMap);
    EXPECT_EQ(game.trackID, trackId);
    EXPECT_EQ(game.trackSlot, trackSlot);
    // The stored reply calls its track "Dusk". This name would appear if the repeated race ignored
    // the player's choice.
    EXPECT_EQ(game.displayMapName, "Canyon");
}

TEST_F(GameDataManagerTest, TrainingRaceUsesTheSelectedCarUnlessItIsForSale) {
    data.CachedCarDetailsDump = ownCar;
    data.UpdateCarDetails(loanedCar);
    // Both a cached and a selected car are present now, and the selected one takes precedence: 250
    // and 3 races instead of 210 and 12.
    data.ProceedToTrainingMode(MakeReply(raceInDesert));
    EXPECT_EQ(TopSpeedInRace(), 250);
    EXPECT_EQ(data.numberOfRaces, 3);

    // The player can look at a car that is for sale, but races with their own car.
    data.UpdateCarDetails(carForSale);
    EXPECT_EQ(data.CarToRaceWith()->unit_id, "7");
    data.ProceedToTrainingMode(MakeReply(raceInDesert));
    // Starting the race also replaces the selection, so that the selected car and the one on the
    // track are the same.
    EXPECT_EQ(data.selectedCarDetails->unit_id, "7");
    EXPECT_EQ(TopSpeedInRace(), 210);
}

TEST_F(GameDataManagerTest, PendingRaceResultsAreSentBeforeTheNextRace) {
    auto& backend = World::CreateObject("Backend").Add<TestBackend>();
    data.UpdateCarDetails(ownCar);
    int preparedRaces = 0;
    // Counts how often the game gets as far as the next race. TestBackend answers immediately, so
    // the count is up to date as soon as GetTrainingModeAPI() returns.
    const auto countPreparedRace = [&] { ++preparedRaces; };
    // The first result is stored alone to check its text form. The second must be added to it and
    // not replace it, as the requests below show.
    PendingResults::Store({{"type", "1"}, {"position", "2"}});
    EXPECT_EQ(Preferences::GetText("T_R"), R"({"type":"1","position":"2"})");
    PendingResults::Store({{"type", "1"}, {"position", "1"}});

    // The backend doesn't answer. The results must be kept.
    data.GetTrainingModeAPI(countPreparedRace);
    // Two results are waiting, but the failure of the first one stops the sequence. Neither the
    // second result nor the request for the next race may follow.
    EXPECT_EQ(backend.requests.size(), 1u);
    EXPECT_TRUE(Preferences::Has("T_R"));
    EXPECT_EQ(preparedRaces, 0);

    // Now the backend answers.
    backend.requests.clear();
    backend.replies = {{"trainingmode_result", MakeReply("{}")}, {"get_trainingmode", MakeReply(R"({"response_code": 1})")}};
    data.GetTrainingModeAPI(countPreparedRace);
    // Two results and the request for the next race. The test must stop here if the number
    // differs, because the next lines access the requests by index.
    ASSERT_EQ(backend.requests.size(), 3u);
    EXPECT_EQ(backend.requests[0].fields, (FormFields{{"type", "1"}, {"position", "2"}}));
    EXPECT_EQ(backend.requests[1].fields, (FormFields{{"type", "1"}, {"position", "1"}}));
    EXPECT_EQ(backend.requests[2].fields, (FormFields{{"unit_id", "7"}, {"car_type", "0"}})); // prepares the next race
    // The results are removed once the backend has accepted them. Otherwise they would be sent
    // again before the next race.
    EXPECT_FALSE(Preferences::Has("T_R"));
    EXPECT_EQ(preparedRaces, 1);
}

TEST_F(GameDataManagerTest, PendingRaceResultIsOnlySentForTheAccountThatHasDrivenTheRace) {
    auto& backend = World::CreateObject("Backend").Add<TestBackend>();
    constexpr bool isSilent = true; // the game must go on even if the result can't be sent
    int continuedCount = 0;
    const auto countContinued = [&] { ++continuedCount; };
    // The account must be set before the result is stored. Store() receives just the fields of the
    // race, so it has to take the owner from the current player.
    data.playerData->_patronId = "Ann";
    PendingResults::Store({{"type", "2"}});
    // Logging out clears the player's data, but the pending result has to survive it.
    data.ClearAllData(); // Ann logs out

    data.playerData->_patronId = "Ben";
    data.SendPendingResults(isSilent, countContinued);
    EXPECT_TRUE(backend.requests.empty());
    // A result of another account is skipped silently: there is no request, but the game still
    // continues.
    EXPECT_EQ(continuedCount, 1);

    // Ann logs in again, but the backend doesn't answer.
    data.playerData->_patronId = "Ann";
    data.SendPendingResults(isSilent, countContinued);
    EXPECT_EQ(backend.requests.size(), 1u);
    // The request was sent and failed. In silent mode the callback runs nevertheless, whereas in
    // GetTrainingModeAPI() such a failure holds back the race.
    EXPECT_EQ(continuedCount, 2);

    // Now the backend answers.
    backend.replies = {{"trainingmode_result", MakeReply("{}")}};
    data.SendPendingResults(isSilent, countContinued);
    ASSERT_EQ(backend.requests.size(), 2u);
    // The backend must get exactly the fields that were stored, without a note about the account.
    // This is the second request because the failed one is still in the list.
    EXPECT_EQ(backend.requests[1].fields, (FormFields{{"type", "2"}}));
    EXPECT_FALSE(Preferences::Has("T_R"));
}

TEST_F(GameDataManagerTest, RaceStartsUnlessTheCarWasSold) {
    auto& backend = World::CreateObject("Backend").Add<TestBackend>();
    data.UpdateCarDetails(ownCar);
    Preferences::SetText("T_R", "{broken"); // damaged results must not prevent the race
    int preparedRaces = 0;
    const auto countPreparedRace = [&] { ++preparedRaces; };

    // There is no reply for trainingmode_result, so an attempt to send the damaged text would fail
    // and block the race. A count of 1 shows that it was skipped.
    backend.replies = {{"get_trainingmode", MakeReply(R"({"response_code": 1})")}};
    data.GetTrainingModeAPI(countPreparedRace);
    EXPECT_EQ(preparedRaces, 1);

    // The response code still reports success, so the sale must be recognised by its own field.
    backend.replies = {{"get_trainingmode", MakeReply(R"({"response_code": 1, "carsoldout": "Y"})")}};
    data.GetTrainingModeAPI(countPreparedRace);
    EXPECT_EQ(preparedRaces, 1);
}

TEST_F(GameDataManagerTest, StoryRaceUsesTheTrackAndOpponentsOfItsLevel) {
    // Tracks and slots are numbered from 1 in these enumerations. TRACK_2 becomes index 1, which
    // is Depot in the desert, and SLOT_3 becomes slot 3 + 3 = 6.
    const StoryModeLevelDetails normalLevel{.trackData = {StoryMap::DESERT_NOON, StoryTrackID::TRACK_2, StorySlotID::SLOT_3}};
    data.StartStoryRace(normalLevel, "", {});
    EXPECT_EQ(game.displayMapName, "Depot");
    EXPECT_EQ(game.trackID, 1);
    EXPECT_EQ(game.trackSlot, multiplayerSlots + 3);
    // The set drops repeated names, so four different opponents are needed to pass.
    const std::set<std::string> opponentNames(game.trainingMode_BotNames.begin(), game.trainingMode_BotNames.end());
    EXPECT_EQ(opponentNames.size(), 4u);

    // The desert has only three tracks, so the last one is used instead of the fourth.
    const StoryModeLevelDetails bossLevel{.isBossLvl = true, .trackData = {StoryMap::DESERT_EVENING, StoryTrackID::TRACK_4, StorySlotID::SLOT_1}};
    data.StartStoryRace(bossLevel, "Vex", {});
    EXPECT_EQ(game.displayMapName, "Canyon");
    // A boss is the single opponent. The four names of the previous race must be gone.
    EXPECT_EQ(game.trainingMode_BotNames, std::vector<std::string>{"Vex"});
}

TEST_F(GameDataManagerTest, OpponentNamesAreDifferent) {
    const std::set<std::string> distinctNames(data.botNames.begin(), data.botNames.end());
    EXPECT_EQ(distinctNames.size(), 499u); // all names in BotNames.cpp
    const std::vector<std::string> twoNames{"A", "B", "A"};
    // Five names are requested, but the list has just two different ones. The result is shorter
    // than requested instead of repeating a name.
    EXPECT_EQ(data.GetRandomNames(5, twoNames).size(), 2u);
}

TEST_F(GameDataManagerTest, LoanedCarIsBuiltAndOffered) {
    // The manager takes its first step before the offer screen is created.
    World::CreateObject("Screens").Add<ScreensManager>();
    Step();
    const auto& offerScreen = World::CreateObject("Offer").Add<TestOfferScreen>();
    // Nothing has been cached yet, so there is nothing to offer.
    EXPECT_FALSE(data.CheckAndShowLoanOrFreeCar());

    constexpr const char* offerJson = R"({
        "l_content": {"s": "Yours", "d": "For a week"},
        "landing": {"loan": {"tenure": 7, "d_time": 60}},
        "car_details": {"unit_id": "5", "b_car_id": 1, "rim": {"sty": 1, "lin": "NONE"}, "brake_c": "NONE"}
    })";
    data.CacheLoanOrFreeCarScreenDetails(LandingTypeEnum::Loan_Car, MakeReply(offerJson).jObject);

    // Content is global, so it is restarted here. It must be available before the offer is
    // checked, because the car is built from it.
    Content::Reset();
    Content::Start(""); // uses the built-in content
    World::CreateObject("Content").Add<AddressableManager>();
    EXPECT_TRUE(data.CheckAndShowLoanOrFreeCar());
    // The call above merely starts the process. The screen appears in a later step, when the car
    // has been built.
    EXPECT_TRUE(StepUntil([] { return ScreensManager::instance->currentScreen == ScreenName::LoanOrFreeCarOptionScreen; }, 30));
    // The parameters are read by their position, so a change of their order or types in the game
    // has to be repeated here.
    const bool isLoanedCar = ParameterAt<bool>(offerScreen.offer, 0);
    const std::string title = ParameterAt<std::string>(offerScreen.offer, 1);
    const int secondsToAccept = ParameterAt<int>(offerScreen.offer, 3);
    EXPECT_TRUE(isLoanedCar);
    EXPECT_EQ(title, "Yours");
    EXPECT_EQ(secondsToAccept, 60);
    // The number in the name of the object is the b_car_id of the offer.
    EXPECT_TRUE(World::Find("BaseCar_1"));

    data.ReleaseLoanOrFreeCar();
    // The object of the car disappears during the next step, not within the call.
    Step();
    EXPECT_FALSE(data.selectedCarMaker || World::Find("BaseCar_1"));
    Content::Reset();
}

// The progress consists of many preferences. "BC" always exists if the older game was played. "C3L" is 1 if its fourth car was unlocked.
TEST_F(GameDataManagerTest, ProgressOfTheOlderGameIsExported) {
    Preferences::SetInt("C3L", 1);
    Preferences::SetFloat("UTDIOW1", 12.5f);
    // Other preferences of the older game exist by now, but without "BC" they must not be taken
    // for progress.
    EXPECT_EQ(data.GetDunemarDataDump(), "{}"); // "BC" is missing, so the older game was never played

    Preferences::SetInt("BC", 9);
    const Value progress = ParseJson(data.GetDunemarDataDump()).value["data"];
    EXPECT_EQ(progress.Size(), 59u); // one value for each entry in EarlierGame.cpp
    // One flag for each of 15 cars. The 3 in "C3L" is an index from 0, so the fourth flag is set.
    // Cars without a preference count as locked.
    EXPECT_EQ(progress["carsUnlocked"].ToText(), "0|0|0|1|0|0|0|0|0|0|0|0|0|0|0");
    EXPECT_EQ(progress["wheelsUnlocked"].ToText(), std::string(14, '-')); // 15 empty values
    // The 1 in "UTDIOW1" is an index from 0 as well, so 12.5 is the second of five values. Missing
    // numbers are exported as 0.
    EXPECT_EQ(progress["longestDistanceInOneWay"].ToText(), "0|12.5|0|0|0");
    EXPECT_EQ(progress["bundleCode"], Value(9));
}

// Both games keep their values in the same Preferences. Deleting everything would also lose the
// push token and the settings of this game, so its keys have to be spared.
TEST_F(GameDataManagerTest, ProgressOfTheOlderGameIsDeletedWithoutThePreferencesOfThisGame) {
    Preferences::SetInt("BC", 9); // belongs to the older game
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
