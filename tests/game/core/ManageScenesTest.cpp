#include "engine/content/Assets.h"
#include "engine/input/Input.h"
#include "game/core/ManageScenes.h"
#include "game/vehicle/InputController.h"
#include "tests/support/TestWorld.h"

#include <filesystem>
#include <fstream>

namespace zento {

class ManageScenesTest : public TestWorld {
public:
    std::string previousFolder = AssetFiles::BuiltInFolder();
    ManageScenesTest() {
        std::filesystem::copy(previousFolder + "/input", Files::DataFolder() + "/input"); // the controls
        AssetFiles::SetBuiltInFolder(Files::DataFolder());
        for (const char* name : {"Skydashrs_X", "LoanOrFreeCarSet", "Race"})
            Files::Write(std::string("scenes/") + name + ".json",
                         std::string(R"({"name": ")") + name + R"(", "buildIndex": )" + (name[0] == 'L' ? "2" : "0") + R"(, "objects": [{"name": "Root"}]})");
        ManageScenes::CurrentScene = ManageScenes::PreviousScene = Scenes::Skydashrs_X;
        World::CreateObject("Scenes").Add<ManageScenes>();
    }
    ~ManageScenesTest() override { AssetFiles::SetBuiltInFolder(previousFolder); }
};

TEST_F(ManageScenesTest, RecordsScenesAndRunsActionsOnce) {
    InputController& controls = World::CreateObject("Input").Add<InputController>();
    const auto isListening = [&] { // to the controls of a race
        Input::SimulateKey("h", true);
        Step();
        const bool isHeard = controls.horn;
        Input::SimulateKey("h", false);
        Step();
        return isHeard;
    };
    int loaded = 0, unloaded = 0;
    const auto count = [&] {
        ++loaded;
        EXPECT_EQ(ManageScenes::CurrentScene, Scenes::Game_Play);
    };

    ManageScenes::RegisterSceneLoadedCallBack(count);
    ManageScenes::LoadScene_GamePlayScene("Race");
    Step(2);
    EXPECT_TRUE(isListening());

    ManageScenes::LoadScene_Additive(Scenes::LoanOrFreeCarSet);
    Step(2);
    EXPECT_EQ(loaded, 1);
    EXPECT_EQ(ManageScenes::CurrentScene, Scenes::Game_Play); // additive scenes are not recorded
    ManageScenes::SetAsActiveScene(Scenes::LoanOrFreeCarSet);
    EXPECT_EQ(World::ActiveScene().name, "LoanOrFreeCarSet");
    EXPECT_EQ(ManageScenes::PreviousScene, Scenes::Game_Play);

    // It is there already: only the action runs.
    bool isCalled = false;
    ManageScenes::RegisterSceneLoadedCallBack([&] { isCalled = true; });
    ManageScenes::LoadScene_Additive(Scenes::LoanOrFreeCarSet);
    EXPECT_TRUE(isCalled);

    ManageScenes::RegisterSceneUnLoadedCallBack([&] { ++unloaded; });
    ManageScenes::UnloadSceneAsync("LoanOrFreeCarSet");
    Step(2);
    EXPECT_EQ(unloaded, 1);
    EXPECT_EQ(World::FindScene("LoanOrFreeCarSet"), nullptr);

    ManageScenes::SetDummyCurrentScene(Scenes::Game_Play);
    ManageScenes::LoadScene(Scenes::Skydashrs_X);
    Step(2);
    EXPECT_EQ(ManageScenes::CurrentScene, Scenes::Skydashrs_X);
    EXPECT_EQ(ManageScenes::PreviousScene, Scenes::Game_Play);
    EXPECT_FALSE(isListening());
    EXPECT_EQ(unloaded, 1);
    EXPECT_TRUE(complaints.empty());
}

} // namespace zento
