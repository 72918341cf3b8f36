#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/content/PreDownloadingScreen.h"
#include "game/core/ui/PopupManager.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

namespace zento {

// The panel and the box as players see them, with the content as it is built and served.
class PreDownloadingScreenTest : public TestWorld {
public:
    std::unique_ptr<Backend> backend = std::make_unique<Backend>();
    SceneObject* panel = nullptr;
    int successes = 0;

    void SetUp() override {
        AssetFiles::SetBuiltInFolder("build/content/files");
        StartAgain();
    }
    void TearDown() override { Content::Reset(); }
    void StartAgain() {
        World::Clear();
        Content::Reset();
        Content::Start(backend->Url() + "/content/catalog.json");
        World::CreateObject("Content").Add<AddressableManager>();
        panel = Template::FromJson(R"({"name": "Root", "children": [{"template": "ui/screens/MessageBox.json"}, {"template": "ui/screens/PreDownload.json"}]})",
                                   "test")
                    ->Instantiate()
                    ->Find("PreDownload");
        Step();
        successes = 0;
    }
    void Download() {
        panel->Get<PreDownloadingScreen>()->ShowPreDownloading(
            {"DESERT_NOON", "Bot - 1"}, [this] { ++successes; }, {}, [this] { Download(); });
    }
    std::string Text(const std::string& path) { return panel->Find(path)->Get<Label>()->Text(); }
    float Bar() { return panel->Find("Shown/Progress/Bar")->Get<Slider>()->Value(); }
    bool IsDownloading() { return panel->Find("Shown")->IsActive(); }
    void PressOk() {
        EXPECT_TRUE(StepUntil([] { return PopupManager::instance->isActive(); }, 30));
        EXPECT_EQ(Text("Shown/Progress/Title"), "Operation failed, Please retry again!");
        Step(30); // it slides in
        PopupManager::instance->OnClick_Yes();
        Step(30);
    }
};

TEST_F(PreDownloadingScreenTest, GoesOnAfterBreaksAndDownloadsNothingTwice) {
    // Only the start of the largest bundle comes through, and then nothing at all.
    backend->Fault({{"path", "/content/bots"}, {"cutAfter", "400000"}});
    backend->Fault({{"path", "/content/bots"}, {"status", "503"}, {"times", "5"}});
    Download();
    EXPECT_FALSE(IsDownloading()); // not before it is known that something is missing
    EXPECT_TRUE(StepUntil([&] { return Bar() > 0; }));
    EXPECT_TRUE(IsDownloading());
    EXPECT_TRUE(Text("Shown/Progress/Title").starts_with("Downloading Assets ("));
    PressOk();
    PressOk();
    EXPECT_TRUE(StepUntil([&] { return successes > 0; }, 30));
    Step(5);
    EXPECT_EQ(successes, 1);
    EXPECT_FALSE(panel->IsActiveSelf());

    backend->Reset();
    StartAgain();
    Download();
    bool hasShownProgress = false;
    EXPECT_TRUE(StepUntil([&] {
        hasShownProgress = hasShownProgress || IsDownloading();
        return successes > 0;
    }));
    EXPECT_FALSE(hasShownProgress);
    EXPECT_EQ(backend->RequestCount("/content/"), 1); // the catalog
}

} // namespace zento
