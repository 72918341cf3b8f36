#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/content/PreDownloadingScreen.h"
#include "game/core/ui/PopupManager.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

namespace zento {

// The panel that shows the download, and the message box for errors. The backend serves the content that the build has prepared.
class PreDownloadingScreenTest : public TestWorld {
public:
    Backend backend;
    SceneObject* panel = nullptr;
    int successCount = 0;

    void SetUp() override {
        AssetFiles::SetBuiltInFolder("build/content/files");
        StartGame();
    }
    void TearDown() override { Content::Reset(); }

    void StartGame() {
        World::Clear();
        Content::Reset();
        Content::Start(backend.Url() + "/content/catalog.json");
        World::CreateObject("Content").Add<AddressableManager>();
        constexpr const char* screensJson = R"({
            "name": "Root",
            "children": [{"template": "ui/screens/MessageBox.json"}, {"template": "ui/screens/PreDownload.json"}]
        })";
        panel = Template::FromJson(screensJson, "test")->Instantiate()->Find("PreDownload");
        Step();
        successCount = 0;
    }
    void StartDownload() {
        const std::vector<std::string> assetKeys{"DESERT_NOON", "Bot - 1"};
        const auto onSuccess = [this] { ++successCount; };
        const auto onRetry = [this] { StartDownload(); };
        panel->Get<PreDownloadingScreen>()->ShowPreDownloading(assetKeys, onSuccess, {}, onRetry);
    }
    bool IsPanelShown() { return panel->Find("Shown")->IsActive(); }
    std::string PanelTitle() { return panel->Find("Shown/Progress/Title")->Get<Label>()->Text(); }
    float Progress() { return panel->Find("Shown/Progress/Bar")->Get<Slider>()->Value(); }
    void RetryAfterError() {
        EXPECT_TRUE(StepUntil([] { return PopupManager::instance->isActive(); }, 30));
        EXPECT_EQ(PanelTitle(), "Operation failed, Please retry again!");
        Step(30); // the message box slides in
        PopupManager::instance->OnClick_Yes();
        Step(30); // it slides out
    }
};

TEST_F(PreDownloadingScreenTest, DownloadContinuesAfterErrorsAndIsNotRepeated) {
    // At first, only the start of the largest bundle arrives. The next five requests for this bundle fail.
    backend.AddFault({{"path", "/content/bots"}, {"cutAfter", "400000"}});
    backend.AddFault({{"path", "/content/bots"}, {"status", "503"}, {"times", "5"}});
    StartDownload();
    EXPECT_FALSE(IsPanelShown()) << "it isn't known yet whether anything has to be downloaded";
    EXPECT_TRUE(StepUntil([&] { return Progress() > 0; }));
    EXPECT_TRUE(IsPanelShown());
    EXPECT_TRUE(PanelTitle().starts_with("Downloading Assets ("));

    // The game tries three times before it reports an error. So the six failures are reported as two errors.
    RetryAfterError();
    RetryAfterError();
    EXPECT_TRUE(StepUntil([&] { return successCount > 0; }, 30));
    Step(5); // another success would be an error
    EXPECT_EQ(successCount, 1);
    EXPECT_FALSE(panel->IsActiveSelf());

    // At the next start of the game, there is nothing left to download.
    backend.Reset();
    StartGame();
    StartDownload();
    bool wasPanelShown = false;
    const auto hasFinished = [&] { // is called in each frame
        if (IsPanelShown()) wasPanelShown = true;
        return successCount > 0;
    };
    EXPECT_TRUE(StepUntil(hasFinished));
    EXPECT_FALSE(wasPanelShown);
    EXPECT_EQ(backend.RequestCount("/content/"), 1); // only the catalogue
}

} // namespace zento
