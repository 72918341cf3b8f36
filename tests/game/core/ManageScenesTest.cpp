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

    // Creates a content folder that only contains three small scenes and the settings of the controls.
    ManageScenesTest() {
        std::filesystem::copy(previousFolder + "/input", Files::DataFolder() + "/input");
        AssetFiles::SetBuiltInFolder(Files::DataFolder());
        WriteScene("Skydashrs_X", 0);
        WriteScene("LoanOrFreeCarSet", 2);
        WriteScene("Race", 0);
        ManageScenes::CurrentScene = ManageScenes::PreviousScene = Scenes::Skydashrs_X;
        World::CreateObject("Scenes").Add<ManageScenes>();
    }
    ~ManageScenesTest() override { AssetFiles::SetBuiltInFolder(previousFolder); }

    static void WriteScene(const std::string& name, int buildIndex) {
        Files::Write("scenes/" + name + ".json", Join(R"({"name": ")", name, R"(", "buildIndex": )", buildIndex, R"(, "objects": [{"name": "Root"}]})"));
    }
};

TEST_F(ManageScenesTest, CurrentSceneIsUpdatedAndSceneCallbacksAreCalledOnce) {
    InputController& controls = World::CreateObject("Input").Add<InputController>();
    const auto areRaceControlsOn = [&] {
        Input::SimulateKey("h", true); // the horn
        Step();
        const bool isHornOn = controls.horn;
        Input::SimulateKey("h", false);
        Step();
        return isHornOn;
    };
    int loadedCount = 0, unloadedCount = 0;

    ManageScenes::RegisterSceneLoadedCallBack([&] {
        ++loadedCount;
        EXPECT_EQ(ManageScenes::CurrentScene, Scenes::Game_Play);
    });
    ManageScenes::LoadScene_GamePlayScene("Race");
    Step(2);
    EXPECT_TRUE(areRaceControlsOn());

    ManageScenes::LoadScene_Additive(Scenes::LoanOrFreeCarSet);
    Step(2);
    EXPECT_EQ(loadedCount, 1);
    EXPECT_EQ(ManageScenes::CurrentScene, Scenes::Game_Play) << "adding a scene must not change the current scene";
    ManageScenes::SetAsActiveScene(Scenes::LoanOrFreeCarSet);
    EXPECT_EQ(World::ActiveScene().name, "LoanOrFreeCarSet");
    EXPECT_EQ(ManageScenes::PreviousScene, Scenes::Game_Play);

    // This scene is already the current one, so it isn't loaded again. The callback is called at once.
    bool isCallbackCalled = false;
    ManageScenes::RegisterSceneLoadedCallBack([&] { isCallbackCalled = true; });
    ManageScenes::LoadScene_Additive(Scenes::LoanOrFreeCarSet);
    EXPECT_TRUE(isCallbackCalled);

    ManageScenes::RegisterSceneUnLoadedCallBack([&] { ++unloadedCount; });
    ManageScenes::UnloadSceneAsync("LoanOrFreeCarSet");
    Step(2);
    EXPECT_EQ(unloadedCount, 1);
    EXPECT_EQ(World::FindScene("LoanOrFreeCarSet"), nullptr);

    ManageScenes::SetDummyCurrentScene(Scenes::Game_Play);
    ManageScenes::LoadScene(Scenes::Skydashrs_X);
    Step(2);
    EXPECT_EQ(ManageScenes::CurrentScene, Scenes::Skydashrs_X);
    EXPECT_EQ(ManageScenes::PreviousScene, Scenes::Game_Play);
    EXPECT_FALSE(areRaceControlsOn());
    EXPECT_EQ(unloadedCount, 1);
    EXPECT_TRUE(complaints.empty());
}

} // namespace zento
