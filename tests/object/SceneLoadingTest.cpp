#include "engine/content/Assets.h"
#include "engine/object/SceneLoading.h"
#include "tests/support/TestWorld.h"

#include <map>

namespace engine {

namespace {

std::vector<std::string> diary;

struct SceneFiles : AssetFiles::Source {
    std::map<std::string, std::string> files;
    bool Has(const std::string& path) const override { return files.contains(path); }
    std::shared_ptr<const std::string> Read(const std::string& path) const override { return std::make_shared<const std::string>(files.at(path)); }
};

class Visitor : public Component {
public:
    Ref<SceneObject> partner;
    std::string goesTo;
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("partner", partner)("goesTo", goesTo);
    }
    void Created() override { Note("created"); }
    void FirstFrame() override { Note("first"); }
    void Frame() override {
        if (goesTo.empty()) return;
        SceneLoading::Load(goesTo);
        Note("left " + object.GetScene().name); // its world still stands
    }
    void Destroyed() override { Note("destroyed"); }

private:
    void Note(const std::string& what) { diary.push_back(object.name + " " + what); }
};
const RegisterComponent<Visitor> visitor("TestVisitor");

using Lines = std::vector<std::string>;
Lines TakeDiary() { return std::exchange(diary, {}); }

} // namespace

class SceneLoadingTest : public TestWorld {
public:
    std::shared_ptr<SceneFiles> files = std::make_shared<SceneFiles>();
    int loaded = 0, unloaded = 0;

    void SetUp() override {
        diary.clear();
        files->files = {
            {"scenes/One.json", R"({"objects": [{"name": "A", "components": [{"type": "TestVisitor", "goesTo": "Two"}]}]})"},
            {"scenes/Two.json", R"({"name": "Second", "buildIndex": 2, "objects": [
                {"name": "B", "components": [{"type": "TestVisitor", "partner": "/C/Inner"}]},
                {"template": "pair.json", "name": "C"}]})"},
            {"pair.json", R"({"name": "P", "components": [{"type": "TestVisitor", "partner": "/Inner"}], "children": [{"name": "Inner"}]})"},
            {"scenes/Broken.json", R"({"objects": [{"name": "X", "components": [{"type": "TestVisitor", "partner": "/Nobody"}]}]})"},
        };
        AssetFiles::Mount(files);
        loaded = World::sceneLoaded.Add([](Scene& scene) { diary.push_back("loaded " + scene.name); });
        unloaded = World::sceneUnloaded.Add([](Scene& scene) { diary.push_back("unloaded " + scene.name); });
    }
    void TearDown() override {
        World::sceneLoaded.Remove(loaded);
        World::sceneUnloaded.Remove(unloaded);
        AssetFiles::Unmount(files.get());
    }
};

TEST_F(SceneLoadingTest, AStepMayLeaveItsOwnSceneForAnother) {
    ASSERT_TRUE(SceneLoading::LoadNow("One"));
    World::KeepAcrossScenes(World::CreateObject("Kept one"));
    Step(2);
    EXPECT_EQ(TakeDiary(), (Lines{"A created", "loaded One", "A first", "A left One", "A destroyed", "unloaded One", "B created", "C created", "loaded Second",
                                  "B first", "C first"}));
    EXPECT_EQ(World::ActiveScene().name, "Second");
    EXPECT_EQ(World::ActiveScene().buildIndex, 2);
    EXPECT_TRUE(World::Find("Kept one"));
    SceneObject* inner = World::Find("/C/Inner");
    ASSERT_TRUE(inner);
    EXPECT_EQ(World::Find("B")->Get<Visitor>()->partner.Get(), inner);
    EXPECT_EQ(World::Find("C")->Get<Visitor>()->partner.Get(), inner); // a template keeps its own top when it is included
}

TEST_F(SceneLoadingTest, ScenesJoinInTheBackgroundAndLeaveByName) {
    World::CreateObject("Resident");
    const SceneLoadOperation load = SceneLoading::LoadInBackground("Two", SceneMode::Additive);
    float progress = 0;
    for (int i = 0; i < 20 && !load.IsDone(); ++i) {
        Step();
        EXPECT_GE(load.Progress(), progress);
        progress = load.Progress();
    }
    ASSERT_TRUE(load.Result());
    EXPECT_EQ(World::ActiveScene().name, "Main");
    TakeDiary();
    SceneLoading::Unload("Second", [] { diary.push_back("done"); });
    Step();
    EXPECT_EQ(TakeDiary(), (Lines{"B first", "C first", "C destroyed", "B destroyed", "unloaded Second", "done"}));
    EXPECT_FALSE(load.Result());
    SceneLoading::Unload("Second", [] { diary.push_back("done again"); });
    Step();
    EXPECT_EQ(TakeDiary(), (Lines{"done again"}));
    EXPECT_TRUE(World::Find("Resident"));
}

TEST_F(SceneLoadingTest, ABrokenSceneChangesNothing) {
    World::CreateObject("Resident");
    EXPECT_FALSE(SceneLoading::LoadNow("Broken"));
    EXPECT_FALSE(SceneLoading::LoadNow("Absent"));
    EXPECT_EQ(complaints,
              (Lines{"scenes/Broken.json: /Broken/X: TestVisitor.partner: there is no object \"/Nobody\"", "scenes/Absent.json: there is no such scene"}));
    EXPECT_TRUE(World::Find("Resident"));
    EXPECT_EQ(World::ActiveScene().name, "Main");
    EXPECT_TRUE(TakeDiary().empty());
}

} // namespace engine
