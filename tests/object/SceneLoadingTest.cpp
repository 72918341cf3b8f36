/*
 * Tests how scenes are loaded, replaced, added and unloaded by name. The scene files come from a
 * source in memory, which the fixture mounts before a test and unmounts after it. Components and
 * the scene events of World write to the same list of steps, so a test can compare the order of
 * both with a single expected list.
 */
#include "engine/content/Assets.h"
#include "engine/object/SceneLoading.h"
#include "tests/support/TestWorld.h"

#include <map>

namespace engine {

namespace {

using Lines = std::vector<std::string>;
Lines recordedSteps; // steps of components and events of scenes, in the order in which they happened

// Returns the steps since the last call.
Lines TakeSteps() { return std::exchange(recordedSteps, {}); }

// Read throws std::out_of_range if the path is unknown, so Has must be asked first. The returned
// text is a copy and stays valid if the map changes.
struct SceneFiles : AssetFiles::Source {
    std::map<std::string, std::string> files; // contents by path
    bool Has(const std::string& path) const override { return files.contains(path); }
    std::shared_ptr<const std::string> Read(const std::string& path) const override { return std::make_shared<const std::string>(files.at(path)); }
};

// Records its steps. If it has a next scene, it loads that scene in its first frame.
class SceneChanger : public Component {
public:
    Ref<SceneObject> partner;
    std::string nextScene;

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("partner", partner)("nextScene", nextScene);
    }
    void Created() override { Record("created"); }
    void FirstFrame() override { Record("first"); }
    void Frame() override {
        if (nextScene.empty()) return;
        // Load only requests the change. The step recorded after it shows that this object and its
        // scene still exist for the rest of the frame.
        SceneLoading::Load(nextScene);
        Record("is still in " + object.GetScene().name);
    }
    void Destroyed() override { Record("destroyed"); }

private:
    void Record(const std::string& step) { recordedSteps.push_back(object.name + " " + step); }
};
// The JSON files below use this registered name as the type, not the name of the class.
const RegisterComponent<SceneChanger> sceneChanger("TestSceneChanger");

} // namespace

class SceneLoadingTest : public TestWorld {
public:
    std::shared_ptr<SceneFiles> sceneFiles = std::make_shared<SceneFiles>();
    // The events belong to World and outlive the test. If TearDown didn't remove these listeners,
    // the next test would record its scene events twice.
    int loadedListener = 0, unloadedListener = 0;

    void SetUp() override {
        recordedSteps.clear();
        // One has no name of its own, so it is called like its file. Two is loaded as "Two", but
        // its scene is called "Second" and is unloaded by that name. The partner of B is an object
        // that comes later in the file, and the root of the pair template is called C instead of
        // P.
        sceneFiles->files = {
            {"scenes/One.json", R"({
                "objects": [{"name": "A", "components": [{"type": "TestSceneChanger", "nextScene": "Two"}]}]
            })"},
            {"scenes/Two.json", R"({
                "name": "Second",
                "buildIndex": 2,
                "objects": [
                    {"name": "B", "components": [{"type": "TestSceneChanger", "partner": "/C/Inner"}]},
                    {"name": "C", "template": "pair.json"}
                ]
            })"},
            {"pair.json", R"({
                "name": "P",
                "components": [{"type": "TestSceneChanger", "partner": "/Inner"}],
                "children": [{"name": "Inner"}]
            })"},
            {"scenes/Invalid.json", R"({
                "objects": [{"name": "X", "components": [{"type": "TestSceneChanger", "partner": "/Nobody"}]}]
            })"},
        };
        AssetFiles::Mount(sceneFiles);
        loadedListener = World::sceneLoaded.Add([](Scene& scene) { recordedSteps.push_back("loaded " + scene.name); });
        unloadedListener = World::sceneUnloaded.Add([](Scene& scene) { recordedSteps.push_back("unloaded " + scene.name); });
    }
    void TearDown() override {
        World::sceneLoaded.Remove(loadedListener);
        World::sceneUnloaded.Remove(unloadedListener);
        AssetFiles::Unmount(sceneFiles.get());
    }
};

TEST_F(SceneLoadingTest, ComponentCanLoadASceneThatReplacesItsOwn) {
    ASSERT_TRUE(SceneLoading::LoadNow("One"));
    // Made while One is active, so it would be destroyed together with One if it weren't kept.
    World::KeepAcrossScenes(World::CreateObject("Kept"));
    EXPECT_EQ(TakeSteps(), (Lines{"A created", "loaded One"}));

    // A loads the second scene, which replaces the first one at the end of the frame.
    Step();
    EXPECT_EQ(TakeSteps(), (Lines{"A first", "A is still in One", "A destroyed", "unloaded One", "B created", "C created", "loaded Second"}));
    EXPECT_EQ(World::ActiveScene().name, "Second");
    EXPECT_EQ(World::ActiveScene().buildIndex, 2);
    EXPECT_TRUE(World::Find("Kept"));

    Step();
    // B and C have no next scene, so their Frame returns before it records anything.
    EXPECT_EQ(TakeSteps(), (Lines{"B first", "C first"}));
    SceneObject* inner = World::Find("/C/Inner");
    ASSERT_TRUE(inner);
    EXPECT_EQ(World::Find("B")->Get<SceneChanger>()->partner.Get(), inner);
    EXPECT_EQ(World::Find("C")->Get<SceneChanger>()->partner.Get(), inner); // in an included template, "/" is the template's own root
}

TEST_F(SceneLoadingTest, SceneCanBeAddedInTheBackgroundAndUnloadedByName) {
    World::CreateObject("ObjectOfFirstScene");
    const SceneLoadOperation load = SceneLoading::LoadInBackground("Two", SceneMode::Additive);
    float previousProgress = 0;
    // The limit of 20 steps lets the test fail below instead of running forever if the load never
    // finishes.
    for (int i = 0; i < 20 && !load.IsDone(); ++i) {
        Step();
        EXPECT_GE(load.Progress(), previousProgress);
        previousProgress = load.Progress();
    }
    ASSERT_TRUE(load.Result());
    EXPECT_EQ(World::ActiveScene().name, "Main");

    // Drops the steps of the loading, which the test doesn't compare.
    recordedSteps.clear();
    SceneLoading::Unload("Second", [] { recordedSteps.push_back("done"); });
    Step();
    // The unloading waits for the end of the frame, so B and C still get their first frame. They
    // are destroyed in the reverse order of their creation, and the callback comes after the
    // unloaded event.
    EXPECT_EQ(TakeSteps(), (Lines{"B first", "C first", "C destroyed", "B destroyed", "unloaded Second", "done"}));
    // The operation doesn't keep its scene alive: its result becomes empty once the scene is
    // unloaded.
    EXPECT_FALSE(load.Result());

    // The callback is called even if the scene is no longer loaded.
    SceneLoading::Unload("Second", [] { recordedSteps.push_back("done again"); });
    Step();
    EXPECT_EQ(TakeSteps(), (Lines{"done again"}));
    EXPECT_TRUE(World::Find("ObjectOfFirstScene"));
}

TEST_F(SceneLoadingTest, CurrentSceneStaysIfTheNewOneIsInvalidOrMissing) {
    World::CreateObject("ObjectOfFirstScene");
    EXPECT_FALSE(SceneLoading::LoadNow("Invalid"));
    EXPECT_FALSE(SceneLoading::LoadNow("Missing"));
    // Comparing the whole list also proves that a failed load logs one complaint and no more.
    EXPECT_EQ(complaints, (Lines{"scenes/Invalid.json: /Invalid/X: TestSceneChanger.partner: there is no object \"/Nobody\"",
                                 "scenes/Missing.json: there is no such scene"}));
    EXPECT_TRUE(World::Find("ObjectOfFirstScene"));
    EXPECT_EQ(World::ActiveScene().name, "Main");
    // X would have recorded "created", so the missing partner is found before any component of the
    // scene starts.
    EXPECT_TRUE(TakeSteps().empty());
}

} // namespace engine
