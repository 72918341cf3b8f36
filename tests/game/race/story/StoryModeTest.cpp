/*
 * Checks the story data and the rules that decide the current level and the rewards. The first two
 * tests walk through the chapters of story.json, one for its structure and one to compare speed
 * targets with the car of a guest account on a test backend. The other two use small inputs
 * written in the test: progress replies that are parsed against the loaded story, and a level that
 * is filled in by hand. The tests share only the asset folder, so each one that needs the story
 * loads it again.
 */
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/race/story/StoryModeGraphGenerator.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

#include <set>

namespace zento {

class StoryModeTest : public TestWorld {
public:
    // The path is relative, so the tests depend on the working directory. It has to be set before
    // the first LoadAsset() call of a test.
    StoryModeTest() { AssetFiles::SetBuiltInFolder("build/content/files"); }

    // Steps the world until the reply has arrived, so callers can use the result like that of an
    // ordinary function. Without a token, the Authorization header is sent with an empty value.
    static Value Post(const std::string& url, HttpFields form, const std::string& token = {}) {
        const HttpCall call = Http::Send({.url = url, .headers = {{"Authorization", token}}, .form = std::move(form), .isPost = true});
        StepUntil([&] { return call.IsDone(); });
        return ParseJson(call.Reply().body).value;
    }
};

TEST_F(StoryModeTest, EachChapterEndsWithABoss) {
    const auto story = LoadAsset<StoryModeSO>("story/story.json");
    ASSERT_TRUE(story);
    // The message is only evaluated if the check fails, so front() isn't called on an empty list.
    EXPECT_TRUE(complaints.empty()) << complaints.front();

    // The same track ID counts twice if it is used in both the city and the desert.
    std::set<std::pair<bool, StoryTrackID>> usedTracks; // true: a track in the city; false: a track in the desert
    for (const StoryModeChapterSO& chapter : story->data) {
        EXPECT_TRUE(chapter.bossImg.value);
        for (const StoryModeLevelDetails& level : chapter.lvlDetails) {
            // Compares addresses, so both loops must iterate by reference. A copy of a level would
            // never be recognised as the last one.
            const bool isLastLevel = &level == &chapter.lvlDetails.back();
            const bool hasBossAsObjective = level.starData[0].objectiveType == StoryObjectiveType::BOSS;
            EXPECT_EQ(level.isBossLvl, isLastLevel);
            EXPECT_EQ(hasBossAsObjective, isLastLevel);
            // Relies on the order of the enumerators: all city maps must come before DESERT_NOON.
            const bool isInCity = level.trackData.map < StoryMap::DESERT_NOON;
            usedTracks.emplace(isInCity, level.trackData.trackID);
        }
    }
    EXPECT_EQ(usedTracks.size(), 7u);

    // The last chapter only marks the end of the story.
    for (size_t i = 0; i + 1 < story->data.size(); ++i) EXPECT_FALSE(story->data[i].lvlDetails.empty());
    EXPECT_TRUE(story->data.back().lvlDetails.empty());
}

TEST_F(StoryModeTest, SpeedTargetsCanBeReachedWithAWornCar) {
    // Use a new player's car with maximum wear.
    const Backend backend;
    const std::string token = Post(backend.Url() + "/api/play_as_guest", {{"device_id", "phone"}})["token"].ToText();
    // The wear must be set before the dashboard is requested, because the car details come from
    // that reply.
    Post(backend.Url() + "/admin/account", {{"car.repair.b.v", "100"}, {"car.repair.t.v", "100"}});
    const Value dashboard = Post(backend.Url() + "/api/get_dashboarddetails", {}, token);
    World::CreateObject("Game").Add<GameManager>().SetEnabled(false);
    GameDataManager& data = World::CreateObject("Data").Add<GameDataManager>();
    data.UpdateCarDetails(WriteJson(dashboard["selected_car"]["car_details"]));

    const auto story = LoadAsset<StoryModeSO>("story/story.json");
    ASSERT_TRUE(story);
    for (const StoryModeChapterSO& chapter : story->data)
        for (const StoryModeLevelDetails& level : chapter.lvlDetails) {
            // The top speed is read again after each start, so every target is compared with the
            // car data of its own race.
            data.StartStoryRace(level, chapter.bossName, {});
            ASSERT_TRUE(data.carGameplayData);
            const float topSpeed = data.carGameplayData->t_s.phy.cur_t_s;
            const StarData& hardestObjective = level.starData[0];
            if (hardestObjective.objectiveType == StoryObjectiveType::STAY_ON_SPEED) {
                // A target equal to the top speed still counts as reachable.
                EXPECT_LE(float(hardestObjective.objectiveTarget), topSpeed);
            }
        }
}

TEST_F(StoryModeTest, CurrentLevelIsTheFirstOneWithoutStars) {
    const auto story = LoadAsset<StoryModeSO>("story/story.json");
    // Each chapter except the last has six levels. The backend counts chapters from 1.
    const struct {
        const char* reply; // the stars of each level, as the backend sends them
        int chapterIndex, levelIndex;
    } cases[] = {
        {.reply = "[]", .chapterIndex = 0, .levelIndex = 0},
        {.reply = R"([{"chapter": 1, "data": [3, 1, 2]}])", .chapterIndex = 0, .levelIndex = 3},
        {
            .reply = R"([{"chapter": 1, "data": [3, 3, 3, 3, 3, 3]}, {"chapter": 2, "data": [3, 2, 1]}])",
            .chapterIndex = 1,
            .levelIndex = 3,
        },
        {
            // Some of these levels and chapters don't exist.
            .reply = R"([{"chapter": 1, "data": [1, 1, 1, 1, 1, 3, 3, 3]}, {"chapter": 9, "data": [1]}, {"chapter": 0, "data": [1]}])",
            .chapterIndex = 1,
            .levelIndex = 0,
        },
    };
    for (const auto& test : cases) {
        StoryModeLvlStarData progress = StoryModeGraphGenerator::ParseProgress(ParseJson(test.reply).value, *story);
        // Works on the parsed stars, so it must follow ParseProgress(). In the third case, all six
        // levels of chapter 1 have stars and so do three of chapter 2, which gives chapter index 1
        // and level index 3.
        StoryModeGraphGenerator::SetCurrentLevel(progress, *story);
        // Despite its name, currentLvlIndex holds the index of the chapter. The index of the level
        // is in lastUnlockedNodeIndex.
        EXPECT_EQ(progress.currentLvlIndex, test.chapterIndex) << test.reply;
        EXPECT_EQ(progress.lastUnlockedNodeIndex, test.levelIndex) << test.reply;
    }
}

TEST_F(StoryModeTest, OnlyNewStarsAreRewarded) {
    StoryModeLevelDetails level;
    const int rewards[] = {100, 20, 3}; // for the first, second and third star
    for (size_t i = 0; i < 3; ++i) level.starData[i].rewardsValues[StoryRewardType::ZC] = rewards[i];
    // Captures the level by reference, so the change of isBossLvl below also affects this
    // function.
    const auto rewardFor = [&](int oldStars, int stars) { return level.RewardForNewStars(StoryRewardType::ZC, oldStars, stars); };
    EXPECT_EQ(rewardFor(0, 3), 100 + 20 + 3);
    // The first star was rewarded before, so only the entries 1 and 2 count.
    EXPECT_EQ(rewardFor(1, 3), 20 + 3);
    // A worse result than before must not lead to a negative reward.
    EXPECT_EQ(rewardFor(3, 2), 0);

    // Beating a boss gives the whole reward at once. A boss level only uses the first entry.
    level.isBossLvl = true;
    EXPECT_EQ(rewardFor(0, 3), 100);
    EXPECT_EQ(rewardFor(3, 3), 0);
    EXPECT_EQ(rewardFor(0, 0), 0);
}

} // namespace zento
