/*
 * Checks the levels of the story, the search for the player's current level, and the reward for
 * new stars. The first test loads the story asset, takes a guest's worn car from a backend and
 * starts a race for each level, so the speed targets are compared with the top speed that the game
 * data holds for that race. The second turns replies with star counts into progress for the same
 * story. The third needs neither, because it builds its level itself.
 */
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/race/StoryModeGraphGenerator.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

#include <set>

namespace zento {

class StoryModeTest : public TestWorld {
public:
    StoryModeTest() { AssetFiles::SetBuiltInFolder("build/content/files"); }

    // Steps the world until the call is done, because the reply's body can be read only then.
    static Value Post(const std::string& url, HttpFields form, const std::string& token = {}) {
        const HttpCall call = Http::Send({.url = url, .headers = {{"Authorization", token}}, .form = std::move(form), .isPost = true});
        StepUntil([&] { return call.IsDone(); });
        return ParseJson(call.Reply().body).value;
    }
};

TEST_F(StoryModeTest, AllLevelsAreValidAndSpeedTargetsCanBeReachedWithAWornCar) {
    const auto story = LoadAsset<StoryModeSO>("story/story.json");
    ASSERT_TRUE(story);
    // GoogleTest evaluates the message only if the check fails, so front() isn't called on an
    // empty list.
    EXPECT_TRUE(complaints.empty()) << complaints.front();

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

    std::set<std::pair<bool, StoryTrackID>> usedTracks; // true: a track in the city; false: a track in the desert
    for (const StoryModeChapterSO& chapter : story->data) {
        // Compares addresses, so the loop variable has to be a reference; a copy would never
        // match.
        const bool isLastChapter = &chapter == &story->data.back();
        EXPECT_TRUE(chapter.bossImg.value);
        EXPECT_EQ(chapter.lvlDetails.empty(), isLastChapter);
        for (const StoryModeLevelDetails& level : chapter.lvlDetails) {
            const StarData& hardestObjective = level.starData[0];
            const bool isLastLevel = &level == &chapter.lvlDetails.back();
            EXPECT_EQ(level.isBossLvl, isLastLevel);
            EXPECT_EQ(level.isBossLvl, hardestObjective.objectiveType == StoryObjectiveType::BOSS);

            data.StartStoryRace(level, chapter.bossName, {});
            ASSERT_TRUE(data.carGameplayData);
            const float topSpeed = data.carGameplayData->t_s.phy.cur_t_s;
            if (hardestObjective.objectiveType == StoryObjectiveType::STAY_ON_SPEED) {
                EXPECT_LE(float(hardestObjective.objectiveTarget), topSpeed);
            }
            // Relies on the order of the enum: the maps before DESERT_NOON count as city.
            const bool isInCity = level.trackData.map < StoryMap::DESERT_NOON;
            usedTracks.emplace(isInCity, level.trackData.trackID);
        }
    }
    // A track that several levels use counts once, but the same ID in the city and in the desert
    // counts twice.
    EXPECT_EQ(usedTracks.size(), 7u);
}

TEST_F(StoryModeTest, CurrentLevelIsTheFirstOneWithoutStars) {
    const auto story = LoadAsset<StoryModeSO>("story/story.json");
    const struct {
        const char* reply; // the stars of each level, as the backend sends them
        // Both count from 0, while the replies number chapters from 1. Stars for three levels of
        // chapter 1 therefore give 0 and 3.
        int chapterIndex, levelIndex;
    } cases[] = {
        {"[]", 0, 0},
        {R"([{"chapter": 1, "data": [3, 1, 2]}])", 0, 3},
        {R"([{"chapter": 1, "data": [3, 3, 3, 3, 3, 3]}, {"chapter": 2, "data": [3, 2, 1]}])", 1, 3},
        // with levels and chapters that don't exist
        {R"([{"chapter": 1, "data": [1, 1, 1, 1, 1, 3, 3, 3]}, {"chapter": 9, "data": [1]}, {"chapter": 0, "data": [1]}])", 1, 0},
    };
    for (const auto& test : cases) {
        StoryModeLvlStarData progress = StoryModeGraphGenerator::ParseProgress(ParseJson(test.reply).value, *story);
        StoryModeGraphGenerator::SetCurrentLevel(progress, *story);
        EXPECT_EQ(progress.currentLvlIndex, test.chapterIndex) << test.reply;
        EXPECT_EQ(progress.lastUnlockedNodeIndex, test.levelIndex) << test.reply;
    }
}

TEST_F(StoryModeTest, OnlyNewStarsAreRewarded) {
    StoryModeLevelDetails level;
    const int rewards[] = {100, 20, 3}; // for the first, second and third star
    for (size_t i = 0; i < 3; ++i) level.starData[i].rewardsValues[StoryRewardType::ZC] = rewards[i];
    const auto rewardFor = [&](int oldStars, int stars) { return level.RewardForNewStars(StoryRewardType::ZC, oldStars, stars); };
    // Adds up the stars above the old count: 100 + 20 + 3 from none, 20 + 3 from one.
    EXPECT_EQ(rewardFor(0, 3), 123);
    EXPECT_EQ(rewardFor(1, 3), 23);
    EXPECT_EQ(rewardFor(3, 2), 0);

    level.isBossLvl = true;
    // A boss level pays only the 100, and only if there were no stars before.
    EXPECT_EQ(rewardFor(0, 3), 100);
    EXPECT_EQ(rewardFor(3, 3), 0);
    EXPECT_EQ(rewardFor(0, 0), 0);
}

} // namespace zento
