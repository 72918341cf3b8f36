/*
 * Drives the scene manager through loading, adding, activating and unloading scenes, using tiny
 * scenes that the fixture writes into the data folder. Each test starts an operation, steps two
 * frames so that it can finish, and then compares the static CurrentScene and PreviousScene, the
 * scenes of the world or the number of callbacks with what it expects. The built-in folder and
 * both static scenes outlive a test, so the fixture sets them at the start and restores the folder
 * at the end.
 */
#include "engine/content/Assets.h"
#include "engine/input/Input.h"
#include "game/core/ManageScenes.h"
#include "game/vehicle/controls/InputController.h"
#include "tests/support/TestWorld.h"

#include <filesystem>
#include <fstream>

namespace zento {

class ManageScenesTest : public TestWorld {
public:
    // Read before the constructor body redirects the built-in folder, because the destructor needs
    // the old value.
    std::string previousFolder = AssetFiles::BuiltInFolder();

    // Creates a content folder that only contains three small scenes and the settings of the controls.
    ManageScenesTest() {
        // Copies just the files directly inside the folder, not its subfolders, and throws if it
        // fails.
        std::filesystem::copy(previousFolder + "/input", Files::DataFolder() + "/input");
        AssetFiles::SetBuiltInFolder(Files::DataFolder());
        WriteScene("Skydashrs_X");
        WriteScene("LoanOrFreeCarSet", int(Scenes::LoanOrFreeCarSet));
        WriteScene("Race");
        // Both are static and would otherwise keep the values of the previous test.
        ManageScenes::CurrentScene = ManageScenes::PreviousScene = Scenes::Skydashrs_X;
        World::CreateObject("Scenes").Add<ManageScenes>();
    }
    ~ManageScenesTest() override { AssetFiles::SetBuiltInFolder(previousFolder); }

    static void WriteScene(const std::string& name, int buildIndex = 0) {
        Value scene = ParseJson(R"({"objects": [{"name": "Root"}]})").value;
        scene.Set("name", name);
        scene.Set("buildIndex", buildIndex);
        Files::Write("scenes/" + name + ".json", WriteJson(scene));
    }
    void TearDown() override { EXPECT_EQ(complaints, std::vector<std::string>()); }

    void LoadRace() {
        ManageScenes::LoadScene_GamePlayScene("Race");
        Step(2);
    }
    void AddOfferScene() {
        ManageScenes::LoadScene_Additive(Scenes::LoanOrFreeCarSet);
        Step(2);
    }
};

TEST_F(ManageScenesTest, RaceControlsAreOnlyOnDuringARace) {
    InputController& controls = World::CreateObject("Input").Add<InputController>();
    // Reads the horn while the key is still down, then releases the key and steps again, so that
    // the next call starts with the key up.
    const auto pressHorn = [&] {
        Input::SimulateKey("h", true);
        Step();
        const bool isHornOn = controls.horn;
        Input::SimulateKey("h", false);
        Step();
        return isHornOn;
    };
    LoadRace();
    EXPECT_TRUE(pressHorn());

    // The same controller is used after both loads, so it has to survive the change of scenes.
    ManageScenes::LoadScene(Scenes::Skydashrs_X);
    Step(2);
    EXPECT_FALSE(pressHorn());
}

TEST_F(ManageScenesTest, CallbackForTheNextSceneIsCalledOnceAfterTheCurrentSceneHasChanged) {
    int loadedCount = 0;
    const auto onSceneLoaded = [&] {
        ++loadedCount;
        EXPECT_EQ(ManageScenes::CurrentScene, Scenes::Game_Play);
    };
    ManageScenes::RegisterSceneLoadedCallBack(onSceneLoaded);
    LoadRace();
    // Finishes a second load. A callback that was still registered would raise the count to 2.
    AddOfferScene();
    EXPECT_EQ(loadedCount, 1);
    EXPECT_EQ(ManageScenes::CurrentScene, Scenes::Game_Play) << "adding a scene must not change the current scene";
}

TEST_F(ManageScenesTest, AddedSceneCanBecomeTheCurrentSceneAndIsNotLoadedAgain) {
    LoadRace();
    AddOfferScene();
    ManageScenes::SetAsActiveScene(Scenes::LoanOrFreeCarSet);
    EXPECT_EQ(World::ActiveScene().name, "LoanOrFreeCarSet");
    EXPECT_EQ(ManageScenes::PreviousScene, Scenes::Game_Play);

    bool isCallbackCalled = false;
    ManageScenes::RegisterSceneLoadedCallBack([&] { isCallbackCalled = true; });
    // No frame is stepped after this call, so the callback has to run inside it.
    ManageScenes::LoadScene_Additive(Scenes::LoanOrFreeCarSet);
    EXPECT_TRUE(isCallbackCalled) << "there is nothing to load, so the callback must be called at once";
}

TEST_F(ManageScenesTest, CallbackForTheNextUnloadedSceneIsCalledOnce) {
    int unloadedCount = 0;
    LoadRace();
    AddOfferScene();
    ManageScenes::SetAsActiveScene(Scenes::LoanOrFreeCarSet);
    ManageScenes::RegisterSceneUnLoadedCallBack([&] { ++unloadedCount; });
    ManageScenes::UnloadSceneAsync("LoanOrFreeCarSet");
    Step(2);
    EXPECT_EQ(unloadedCount, 1);
    EXPECT_EQ(World::FindScene("LoanOrFreeCarSet"), nullptr);

    // The player returns to the race, and then to the main menu. This also unloads the race.
    ManageScenes::SetDummyCurrentScene(Scenes::Game_Play);
    ManageScenes::LoadScene(Scenes::Skydashrs_X);
    Step(2);
    EXPECT_EQ(unloadedCount, 1);
    EXPECT_EQ(ManageScenes::CurrentScene, Scenes::Skydashrs_X);
    // LoadScene has moved the scene that SetDummyCurrentScene made current into PreviousScene.
    EXPECT_EQ(ManageScenes::PreviousScene, Scenes::Game_Play);
}

} // namespace zento
