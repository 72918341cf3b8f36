/*
 * Lets the game drive the local car through story races and prints how each one went. Levels loops
 * over chapters, levels and seeds and calls Drive, which builds the race scene and runs frames
 * until the result or a limit of 300 s. Meanwhile a Bumps component on the car records collisions,
 * and Tell prints them before EndRace clears the world. Outcomes are printed, not judged: the one
 * assertion is that the story loads. Much of the game's state is static, so it has to be reset
 * between races.
 */
#include "engine/physics/ContactListener.h"
#include "game/core/GameDataManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/ui/ScreensManager.h"
#include "game/race/StoryObjectiveTracking.h"
#include "game/vehicle/CarControl.h"
#include "tests/game/drivers/DriversRace.h"
#include "tests/support/TestWorld.h"

#include <cstdio>

namespace zento {

// Counts the other vehicles that the car runs into, or that run into it.
struct Bumps : Component, ContactListener {
    struct Hit {
        std::string name;
        float time = 0, speed = 0, bearing = 0; // s, m/s, degrees from the car's nose
    };
    std::vector<Hit> hits;
    // Time of the latest contact, whether or not it became a hit. The name is the key, so vehicles
    // with the same name count as one.
    std::map<std::string, float> last; // by vehicle
    float time = 0;

    void FixedStep() override { time += Time::Delta(); }
    void ContactEntered(const Contact& contact) override {
        const int layer = contact.other.object.layer;
        if (layer != Layer("TrafficVehicle") && layer != Layer("Bots")) return;
        constexpr float oneAccident = 2; // s
        const std::string& name = contact.other.object.name;
        // Must be worked out before the time is overwritten. Each contact with a vehicle renews
        // that time, so contacts at 10, 11.5 and 13 s give a single hit at 10 s.
        const bool isNew = !last.contains(name) || time - last[name] > oneAccident;
        last[name] = time;
        const Vector3 there = transform.ToLocalPoint(contact.Point());
        // Only the speed along the contact normal is kept, so a scrape along another car gives a
        // small value even at high speed. The bearing is 0 ahead and near 180 or -180 behind; a
        // point at x 1, z 1 gives 45.
        if (isNew) hits.push_back({name, time, std::abs(Dot(contact.Normal(), contact.relativeVelocity)), std::atan2(there.x, there.z) * 57.3f});
    }
};
static const RegisterComponent<Bumps> bumps("TestBumps");

// The local car in the real scene of a race by oneself, driven by the game.
class AutopilotTest : public TestWorld {
public:
    std::shared_ptr<const WholeCatalog> catalog = std::make_shared<WholeCatalog>();
    GameManager* game = nullptr;
    Bumps* bumps = nullptr;
    float raced = 0; // s

    // Also cleans up when an assertion has ended the test early. After a full run, EndRace has
    // already been called for the last race and runs once more.
    ~AutopilotTest() override { EndRace(); }

    // Up to the result. False when it does not come.
    bool Drive(const std::function<void(GameDataManager&)>& prepare, uint64_t seed) {
        AssetFiles::SetBuiltInFolder("build/content/all");
        AssetFiles::Mount(catalog);
        Content::Reset();
        Content::Start("");
        Random::Seed(seed);
        World::CreateObject("Content").Add<AddressableManager>();
        game = &World::CreateObject("Game").Add<GameManager>();
        game->SetEnabled(false); // only the race's values are needed
        GameDataManager& data = World::CreateObject("Data").Add<GameDataManager>();
        data.UpdateCarDetails(R"({"unit_id": "u", "unit_status": 0, "b_car_id": 1, "body": {"c_stat": "COLORED", "c": "#FF3300", "surf": 1},
            "rim": {"c": "#CCCCCC", "sty": 1, "surf": 1, "lin": "NONE"}, "brake_c": "NONE", "attr": {"t_s": {"phy": {"cur_t_s": 220, "cur_rpm": 3000}},
            "a": {"phy": {"cur_accl": 1.4}}, "h": {"phy": {"cur_s": 5, "cur_n_d_fev": 1.5, "cur_d_fev": 1.39}}, "b": {"phy": {"cur_s": 2.8, "cur_b_p": 8000}}, "wgt": 1150}})");
        game->isAiControlled = true;
        GameManager::_gameMode = GameMode::SINGLERACE;
        game->SetGameModePresets();
        // Comes after the presets, so that they can't overwrite the mode and lap count chosen by
        // the caller.
        prepare(data);
        GameManager::_gameStatus = GameStatus::AssetsDownloading;
        ManageScenes::CurrentScene = Scenes::Game_Play;
        const auto scene = LoadAsset<Template>("race/race.json");
        MultiplayerPlayersController& players = *scene->Instantiate()->GetInChildren<MultiplayerPlayersController>();
        Step(2);
        if (const auto story = StoryObjectiveTracking::instance) story->StartAgain();
        players.SpawnPlayerCar();
        if (!StepUntil([] { return GameManager::_gameStatus == GameStatus::Race; }, 120, 0.02f)) return false;
        // Added only now, so contacts before the start aren't recorded and the times of hits count
        // from here. If the race doesn't begin, bumps isn't set.
        bumps = &World::FindComponent<CarControl>()->object.Add<Bumps>();
        constexpr float frame = 0.02f, longest = 300; // s
        for (raced = 0; raced < longest && GameManager::_gameStatus != GameStatus::Result; raced += frame) App::Frame(frame);
        return raced < longest;
    }
    // The catalog is unmounted last, after the objects and content loaded from it. Clearing the
    // world leaves game and bumps pointing at destroyed objects: Drive renews game, but the caller
    // has to reset bumps.
    void EndRace() {
        GameManager::_gameStatus = GameStatus::None;
        ManageScenes::CurrentScene = Scenes{};
        World::Clear();
        Content::Reset();
        AssetFiles::Unmount(catalog.get());
    }
    void Tell(const char* what) const {
        std::printf("%s: %.0f s, %d hits:", what, raced, int(bumps->hits.size()));
        for (const auto& hit : bumps->hits) std::printf(" %s@%.0f %.0fm/s %.0f", hit.name.c_str(), hit.time, hit.speed, hit.bearing);
        std::printf("\n");
    }
};

TEST_F(AutopilotTest, Levels) {
    AssetFiles::SetBuiltInFolder("build/content/files");
    const auto content = LoadAsset<StoryModeSO>("story/story.json");
    ASSERT_TRUE(content);
    // SEEDS sets how many races each level gets, and LEVEL picks one level by name, such as 2-3. A
    // SEEDS text that isn't a number becomes 0, and then no race runs.
    const int seeds = std::getenv("SEEDS") ? std::atoi(std::getenv("SEEDS")) : 1;
    const char* only = std::getenv("LEVEL");
    // Leaves out the last chapter. Adding 1 to the index, rather than subtracting it from the
    // unsigned size, keeps an empty story from giving a huge count.
    for (size_t chapter = 0; chapter + 1 < content->data.size(); ++chapter)
        for (size_t level = 0; level < content->data[chapter].lvlDetails.size(); ++level)
            for (int seed = 1; seed <= seeds; ++seed) {
                const std::string name = engine::Join(chapter + 1, "-", level + 1);
                if (only && name != only) continue;
                const bool isDone = Drive([&](GameDataManager& data) {
                    game->singlePlayerMode = 2;
                    game->totalLap = 1;
                    // Chapter index 1 and level index 2 give 11 + 10 + 2 = 23, the digits of the
                    // name 2-3.
                    game->currentSessionNumber = int(11 + 10 * chapter + level);
                    data.StartStoryRace(content->data[chapter].lvlDetails[level], content->data[chapter].bossName, {});
                    StoryObjectiveTracking::instance = std::make_shared<StoryObjectiveTracking>();
                    StoryObjectiveTracking::instance->InitializeTracking(content->data[chapter], int(chapter), int(level));
                }, uint64_t(seed));
                // Keeps the tracking alive after the instance is reset below. It exists even if
                // the race never began, because Drive calls the lambda before it can return.
                const auto story = StoryObjectiveTracking::instance;
                std::printf("LEVEL %s kind %d done %d stars %d place %d time %d nitrous %d action %.1f speed %.1f\n", name.c_str(), int(story->lvlDetails.starData[0].objectiveType), isDone,
                            story->starsGained, story->achievedPosition, story->finishTime, story->nitrousCount, story->actionTimerValue, story->speedTimerValue);
                if (bumps) Tell(name.c_str());
                // Otherwise, if the next race didn't begin, Tell would read a component that went
                // with the old world.
                bumps = nullptr;
                StoryObjectiveTracking::instance = nullptr;
                EndRace();
            }
}

} // namespace zento
