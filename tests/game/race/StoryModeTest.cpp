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

    static Value Post(const std::string& url, HttpFields form, const std::string& token = {}) {
        const HttpCall call = Http::Send({.url = url, .headers = {{"Authorization", token}}, .form = std::move(form), .isPost = true});
        StepUntil([&] { return call.IsDone(); });
        return ParseJson(call.Reply().body).value;
    }
};

TEST_F(StoryModeTest, TheStoryCanBePlayedToItsEnd) {
    const auto content = LoadAsset<StoryModeSO>("story/story.json");
    ASSERT_TRUE(content);
    EXPECT_TRUE(complaints.empty()) << complaints.front();
    // With a newcomer's car, and as worn as it can be.
    const Backend backend;
    const std::string token = Post(backend.Url() + "/api/play_as_guest", {{"device_id", "phone"}})["token"].ToText();
    Post(backend.Url() + "/admin/account", {{"car.repair.b.v", "100"}, {"car.repair.t.v", "100"}});
    const Value menu = Post(backend.Url() + "/api/get_dashboarddetails", {}, token);
    World::CreateObject("Game").Add<GameManager>().SetEnabled(false);
    GameDataManager& data = World::CreateObject("Data").Add<GameDataManager>();
    data.UpdateCarDetails(WriteJson(menu["selected_car"]["car_details"]));

    std::set<std::pair<bool, StoryTrackID>> tracks;
    for (const StoryModeChapterSO& chapter : content->data) {
        EXPECT_TRUE(chapter.bossImg.value);
        EXPECT_EQ(chapter.lvlDetails.empty(), &chapter == &content->data.back());
        for (const StoryModeLevelDetails& level : chapter.lvlDetails) {
            EXPECT_EQ(level.isBossLvl, &level == &chapter.lvlDetails.back());
            EXPECT_EQ(level.isBossLvl, level.starData[0].objectiveType == StoryObjectiveType::BOSS);
            data.StartStoryRace(level, chapter.bossName, {});
            ASSERT_TRUE(data.carGameplayData);
            if (level.starData[0].objectiveType == StoryObjectiveType::STAY_ON_SPEED)
                EXPECT_LE(level.starData[0].objectiveTarget, data.carGameplayData->t_s.phy.cur_t_s);
            tracks.emplace(level.trackData.map < StoryMap::DESERT_NOON, level.trackData.trackID);
        }
    }
    EXPECT_EQ(tracks.size(), 7u);
}

TEST_F(StoryModeTest, TheFirstLevelWithoutAStarIsOpen) {
    const auto content = LoadAsset<StoryModeSO>("story/story.json");
    const struct {
        const char* reply;
        int chapter, level;
    } cases[] = {
        {"[]", 0, 0},
        {R"([{"chapter": 1, "data": [3, 1, 2]}])", 0, 3},
        {R"([{"chapter": 1, "data": [3, 3, 3, 3, 3, 3]}, {"chapter": 2, "data": [3, 2, 1]}])", 1, 3},
        {R"([{"chapter": 1, "data": [1, 1, 1, 1, 1, 3, 3, 3]}, {"chapter": 9, "data": [1]}, {"chapter": 0, "data": [1]}])", 1, 0}, // more than there is
    };
    for (const auto& one : cases) {
        StoryModeLvlStarData progress = StoryModeGraphGenerator::ParseProgress(ParseJson(one.reply).value, *content);
        StoryModeGraphGenerator::SetCurrentLevel(progress, *content);
        EXPECT_EQ(progress.currentLvlIndex, one.chapter) << one.reply;
        EXPECT_EQ(progress.lastUnlockedNodeIndex, one.level) << one.reply;
    }
}

TEST_F(StoryModeTest, OnlyNewStarsAreRewarded) {
    StoryModeLevelDetails level;
    for (int i = 0; i < 3; ++i) level.starData[size_t(i)].rewardsValues[StoryRewardType::ZC] = i == 0 ? 100 : i == 1 ? 20 : 3;
    const auto reward = [&](int oldStars, int stars) { return level.RewardForNewStars(StoryRewardType::ZC, oldStars, stars); };
    EXPECT_EQ(reward(0, 3), 123);
    EXPECT_EQ(reward(1, 3), 23);
    EXPECT_EQ(reward(3, 2), 0);
    level.isBossLvl = true;
    EXPECT_EQ(reward(0, 3), 100);
    EXPECT_EQ(reward(3, 3), 0);
    EXPECT_EQ(reward(0, 0), 0);
}

} // namespace zento
