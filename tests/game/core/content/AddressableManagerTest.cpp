#include "engine/device/AssetPacks.h"
#include "engine/time/LocalTime.h"
#include "game/core/ManageScenes.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

namespace zento {

// The backend serves the content that the build has prepared.
class AddressableManagerTest : public TestWorld {
public:
    Backend backend;
    AddressableManager* content = nullptr;

    void SetUp() override {
        AssetFiles::SetBuiltInFolder("build/content/files");
        StartGame();
    }
    void TearDown() override {
        Content::Reset();
        AssetPacks::packs.clear();
        AssetPacks::downloads.clear();
        AssetPacks::allowsMobileData = true;
    }

    void StartGame() {
        World::Clear();
        Content::Reset();
        Content::Start(backend.Url() + "/content/catalog.json");
        content = &World::CreateObject("Content").Add<AddressableManager>();
    }
    // Returns the number of bytes that still have to be downloaded.
    int64_t MissingBytes(const std::string& key) {
        std::optional<int64_t> missingBytes;
        content->StartRoutine(content->GetFileSize({key}, [&](int64_t size) { missingBytes = size; }));
        EXPECT_TRUE(StepUntil([&] { return missingBytes.has_value(); }));
        return missingBytes.value_or(-2);
    }
    // Returns "ok" or the error message.
    std::string Download(const std::vector<std::string>& keys, const AddressableManager::Progress& onProgress = {}) {
        std::string result;
        const auto onSuccess = [&] { result += "ok"; };
        const auto onFail = [&](const std::string& error) { result += error; };
        content->DownloadDependencies(keys, onSuccess, onProgress, onFail);
        EXPECT_TRUE(StepUntil([&] { return !result.empty(); }));
        Step(3); // another callback would be an error, and would change the result
        return result;
    }
};

TEST_F(AddressableManagerTest, DownloadSizesAreWrittenInTheLargestFittingUnit) {
    const struct {
        int64_t size;
        const char* text;
    } cases[] = {
        {0, "0 B"}, {1023, "1023 B"}, {1536, "1 KB"}, {1048575, "1023 KB"}, {5ll << 30, "5 GB"}, {-1536, "-1 KB"}, {INT64_MIN, "-8 EB"},
    };
    for (const auto& test : cases) EXPECT_EQ(AddressableManager::SizeToString(test.size), test.text);
}

TEST_F(AddressableManagerTest, BundleIsDownloadedOnceAndProgressIsReportedInLargeSteps) {
    backend.AddFault({{"path", "/content/bots"}, {"bytesPerSecond", "250000"}});
    std::vector<float> progressReports;
    const int64_t size = MissingBytes("Bot - 1");
    const auto recordProgress = [&](int64_t totalBytes, int64_t, float fraction) {
        EXPECT_EQ(totalBytes, size);
        progressReports.push_back(fraction);
    };
    EXPECT_EQ(Download({"Bot - 1"}, recordProgress), "ok");
    EXPECT_GT(progressReports.size(), 3u);
    for (size_t i = 1; i < progressReports.size(); ++i) EXPECT_GT(progressReports[i], progressReports[i - 1] * 1.1f);

    progressReports.clear();
    EXPECT_EQ(Download({"Bot - 1"}, recordProgress), "ok");
    EXPECT_TRUE(progressReports.empty());

    backend.AddFault({{"path", "/content/traffic"}, {"status", "404"}});
    EXPECT_EQ(Download({"CITY_Traffic Vehicle - 1"}), "Operation failed, Please retry again!");
    EXPECT_EQ(Download({"Nobody knows this"}), "Operation failed, Please retry again!");
}

TEST_F(AddressableManagerTest, LoadingSeveralAssetsFailsIfOneOfThemIsMissing) {
    const std::vector<std::string> keys{"Bot - 1", "CITY_Traffic Vehicle - 1"};
    for (const bool isComplete : {false, true}) {
        if (!isComplete) backend.AddFault({{"path", "/content/traffic"}, {"status", "404"}});
        bool isDone = false;
        const auto onLoaded = [&](bool isSuccess, const auto& assetsByKey, const auto& handles) {
            EXPECT_EQ(isSuccess, isComplete);
            EXPECT_EQ(assetsByKey.size(), 2u);
            EXPECT_TRUE(assetsByKey.at(keys[0]));
            EXPECT_EQ(bool(assetsByKey.at(keys[1])), isComplete);
            EXPECT_EQ(handles.size(), isComplete ? 2u : 0u);
            isDone = true;
        };
        content->LoadResourceLocations<Template>(keys, onLoaded);
        EXPECT_TRUE(StepUntil([&] { return isDone; }));
    }
}

TEST_F(AddressableManagerTest, ContentSceneIsLoadedAndUnloaded) {
    Ref<Scene> scene;
    std::string error;
    const auto loadScene = [&](const std::string& key) {
        const auto onSuccess = [&](Scene& loadedScene) { scene = &loadedScene; };
        const auto onFail = [&](const std::string& message) { error = message; };
        constexpr bool isAdditive = true;
        content->LoadScene(key, onSuccess, {}, onFail, isAdditive);
        EXPECT_TRUE(StepUntil([&] { return scene || !error.empty(); }, 30));
    };
    ManageScenes::CurrentScene = Scenes::Game_Play;
    loadScene("DESERT_NOON");
    ASSERT_TRUE(scene);
    EXPECT_TRUE(scene->Find("Race/TrackProps"));
    Step(2);
    ManageScenes::CurrentScene = Scenes::Skydashrs_X;
    ASSERT_TRUE(ScreensManager::instance); // each race scene contains the screens for a race
    EXPECT_TRUE(ScreensManager::instance->vignette_Single && PopupManager::instance);
    EXPECT_EQ(ScreensManager::instance->GetMiniOrFullLoadingShowing(), 2);

    content->UnloadSceneAsync(*scene);
    Step(2);
    EXPECT_FALSE(scene);
    loadScene("Nowhere");
    EXPECT_EQ(error, "Operation failed, Please try again!");
}

TEST_F(AddressableManagerTest, EveryTemplateInTheCatalogueCanBeInstantiated) {
    const auto catalog = Catalog::Read(*AssetFiles::Read("catalog.json"), "");
    ASSERT_TRUE(catalog);
    auto& screens = World::CreateObject("Screens").Add<ScreensManager>(); // some templates are screens, which register here
    screens.screensHolder = &World::CreateObject("Holder");
    ScreensManager::instance = &screens;
    std::vector<InstanceHandle> instances;
    for (const ContentLocation& location : catalog->keys)
        if (location.type == ContentType::Template) instances.push_back(content->InstantiateAsyncHandler(location.key));
    EXPECT_GT(instances.size(), 40u);

    const auto areAllDone = [&] { return std::ranges::all_of(instances, [](const InstanceHandle& instance) { return instance.IsDone(); }); };
    EXPECT_TRUE(StepUntil(areAllDone, 60));
    EXPECT_EQ(complaints, std::vector<std::string>());
    for (const InstanceHandle& instance : instances) instance.Release();
}

TEST_F(AddressableManagerTest, ObjectsThatNeedTheSameSpriteShareOneLoad) {
    SceneObject& first = World::CreateObject("First");
    SceneObject& second = World::CreateObject("Second");
    SceneObject& destroyedOwner = World::CreateObject("Gone");
    std::string calls; // the name of each callback that was called
    const auto recordCall = [&](const char* name) { return [&calls, name](const AddressableManager::SpriteHandle&) { calls += name; }; };
    const std::string missingSprite = "No such picture"; // failed loads are shared, too
    content->GetSpriteActionForKey(missingSprite, recordCall("1"), &first);
    content->GetSpriteActionForKey(missingSprite, recordCall("2"), &second);
    content->GetSpriteActionForKey(missingSprite, recordCall("x"), &destroyedOwner);
    World::DestroyNow(&destroyedOwner);
    EXPECT_TRUE(StepUntil([&] { return calls.size() == 2; }));
    content->GetSpriteActionForKey(missingSprite, recordCall("3"), &first);
    EXPECT_EQ(calls, "123");
    EXPECT_EQ(complaints.size(), 1u) << "there was more than one load";

    content->ReleaseKey(missingSprite);
    content->ReleaseKey("Never requested");
    content->GetSpriteActionForKey(missingSprite, recordCall("4"), &first);
    content->GetSpriteActionForKey(missingSprite, recordCall("y"), &second);
    content->RemoveSpriteActionForKey(missingSprite, &second);
    EXPECT_TRUE(StepUntil([&] { return calls.size() == 4; }));
    Step(3);
    EXPECT_EQ(calls, "1234");
}

// Returns a time in the format of CachedAddressableAssets.
static int64_t TimeStampDaysAgo(int days) { return std::stoll(LocalTimeText("%Y%m%d%H%M%S", std::time(nullptr) - days * 86400)); }

TEST_F(AddressableManagerTest, ContentIsDeletedIfItWasNotUsedFor30Days) {
    EXPECT_EQ(Download({"Bot - 1", "CITY_Traffic Vehicle - 1"}), "ok");
    content->CachedAddressables = {
        {"Bot - 1", TimeStampDaysAgo(60), TimeStampDaysAgo(31)},
        {"CITY_Traffic Vehicle - 1", TimeStampDaysAgo(60), TimeStampDaysAgo(29)},
        {"CITY_Traffic Vehicle - 2", TimeStampDaysAgo(60), TimeStampDaysAgo(31)}, // in the same bundle as vehicle 1
    };
    World::NotifyPaused(true); // the records are saved, because the system may close a paused game
    World::NotifyPaused(false);
    const std::string recordsFile = AddressableManager::fileName.substr(1); // without the slash at the start
    const std::string savedRecords = *Files::Read(recordsFile);

    StartGame();
    Files::Write(recordsFile, savedRecords);
    content->LoadCustomCacheList();
    ASSERT_EQ(content->CachedAddressables.size(), 1u);
    EXPECT_GT(MissingBytes("Bot - 1"), 0);
    EXPECT_EQ(MissingBytes("CITY_Traffic Vehicle - 1"), 0);

    World::CreateObject("Second").Add<AddressableManager>(); // is removed, and must not save its empty records
    EXPECT_EQ(AddressableManager::Instance(), content);
    EXPECT_EQ(*Files::Read(recordsFile), savedRecords);

    const int64_t firstUse = content->CachedAddressables[0].cachedDateTime;
    content->UpdateCachedAddressables("CITY_Traffic Vehicle - 1");
    EXPECT_EQ(content->CachedAddressables.size(), 1u);
    EXPECT_EQ(content->CachedAddressables[0].cachedDateTime, firstUse);
    EXPECT_GE(content->CachedAddressables[0].lastUsedDateTime, TimeStampDaysAgo(1));
}

TEST_F(AddressableManagerTest, StorePacksAreDownloadedAndFailuresAreReported) {
    using Pack = AssetPacks::Pack;
    using Status = AssetPacks::Status;
    const Pack missingPack{.status = Status::NotInstalled, .size = 1000};
    const Pack completedPack{.status = Status::Completed, .size = 1000, .folder = "/packs/scenes"};
    const auto downloading = [](uint64_t downloadedBytes) { return Pack{.status = Status::Downloading, .size = 1000, .downloaded = downloadedBytes}; };
    const Pack transferring{.status = Status::Transferring, .size = 1000, .downloaded = 1000};
    constexpr int insufficientStorage = -10;
    const struct {
        const char* description;
        Pack initialState;
        std::vector<Pack> downloadStates; // one per frame
        bool allowsMobileData;
        const char* callbacks; // "starts", the progress in percent, "ready", or an error message
    } cases[] = {
        {"already on the device", completedPack, {}, true, "ready "},
        {"downloaded", missingPack, {downloading(500), downloading(510), transferring, completedPack}, true, "starts 50% 100% ready "},
        {"no space", missingPack, {{Status::Failed, insufficientStorage}}, true, "starts Assets download failed due to insufficient storage. "},
        {"cancelled", missingPack, {{Status::Canceled}}, true, "starts Download cancelled, try again to continue. "},
        {"completed without a folder", missingPack, {{Status::Completed}}, true, "starts Operation failed, Please try again! "},
        {"needs Wi-Fi", {.status = Status::WaitingForWifi}, {}, false, "starts Request to use mobile data was denied. "},
        {"Wi-Fi is lost", missingPack, {{Status::WaitingForWifi}}, false, "starts Request to use mobile data was denied. "},
    };
    for (const auto& test : cases) {
        AssetPacks::packs = {{"Scenes", test.initialState}};
        AssetPacks::downloads = {{"Scenes", test.downloadStates}};
        AssetPacks::allowsMobileData = test.allowsMobileData;
        std::string callbacks;
        const auto onSuccess = [&](bool isComplete) { callbacks += isComplete ? "ready " : "starts "; };
        const auto onProgress = [&](uint64_t, float, float fraction) { callbacks += std::to_string(int(fraction * 100)) + "% "; };
        const auto onFail = [&](const std::string& error) { callbacks += error + " "; };
        content->CheckAndDownloadCustomAssetPack(onSuccess, onProgress, onFail);
        Step(12);
        EXPECT_EQ(callbacks, test.callbacks) << test.description;
    }
}

TEST_F(AddressableManagerTest, BundleInAStorePackIsNotDownloadedFromTheBackend) {
    const std::string packFolder = std::filesystem::absolute("build/content/served");
    const std::string catalog = *AssetFiles::Read("catalog.json");
    const size_t nameStart = catalog.find("bots-");
    const std::string bundleName = catalog.substr(nameStart, catalog.find(".bundle", nameStart) - nameStart);
    AssetPacks::packs = {{"BotCars", {.status = AssetPacks::Status::Completed, .folder = packFolder}}};
    EXPECT_TRUE(content->InitializeBundleToAssetPackMap(R"({"Entries": [{"AssetPackName": "BotCars", "AssetBundles": [")" + bundleName + R"("]}]})"));

    bool arePacksReady = false;
    content->CheckAndDownloadCustomAssetPack([&](bool isComplete) { arePacksReady = isComplete; }, {}, {});
    EXPECT_TRUE(StepUntil([&] { return arePacksReady; }));
    EXPECT_EQ(MissingBytes("Bot - 1"), 0);
    EXPECT_GT(MissingBytes("CITY_Traffic Vehicle - 1"), 0);
    bool isBotLoaded = false;
    content->InstantiateAsyncGO("Bot - 1", [&](bool isSuccess, SceneObject* bot) { isBotLoaded = isSuccess && bot; });
    EXPECT_TRUE(StepUntil([&] { return isBotLoaded; }));
    EXPECT_EQ(backend.RequestCount("/content/bots"), 0);
}

} // namespace zento
