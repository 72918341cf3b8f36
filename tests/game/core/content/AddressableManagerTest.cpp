/*
 * Exercises downloading, loading, caching and releasing of content against a local backend and a
 * simulated pack store. The manager answers through callbacks, so the helpers start a request,
 * step the world until an answer arrives and return it as a plain value. StartGame builds a fresh
 * world and manager, and a test can call it again to act out a restart. The state of the content
 * system and the store is static, so TearDown resets it for the next test.
 */
#include "engine/device/AssetPacks.h"
#include "engine/time/LocalTime.h"
#include "game/core/ManageScenes.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "tests/support/Backend.h"
#include "tests/support/Placeholder.h"
#include "tests/support/TestWorld.h"

namespace zento {

// The backend serves the content that the build has prepared.
class AddressableManagerTest : public TestWorld {
public:
    Backend backend;
    // Belongs to the world and is replaced by StartGame, so a copy of this pointer must not be
    // used across a restart.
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
        // The old objects go before the content state is reset, and the catalogue address is set
        // before the new manager exists.
        World::Clear();
        Content::Reset();
        Content::Start(backend.Url() + "/content/catalog.json");
        content = &World::CreateObject("Content").Add<AddressableManager>();
    }
    // Returns the number of bytes that still have to be downloaded.
    int64_t MissingBytes(const std::string& key) {
        // An optional is needed because 0 is a real answer: it means that everything is already on
        // the device.
        std::optional<int64_t> missingBytes;
        content->StartRoutine(content->GetFileSize({key}, [&](int64_t size) { missingBytes = size; }));
        EXPECT_TRUE(StepUntil([&] { return missingBytes.has_value(); }));
        // Without an answer the expectation above has already failed, and -2 also fails the
        // callers' comparisons with 0.
        return missingBytes.value_or(-2);
    }
    // Returns "ok" or the error message.
    std::string Download(const std::vector<std::string>& keys, const AddressableManager::Progress& onProgress = {}) {
        std::string result;
        // Appending instead of assigning makes repeated callbacks visible: two successes would
        // give "okok", and a success after an error would lengthen the message.
        const auto onSuccess = [&] { result += "ok"; };
        const auto onFail = [&](const std::string& error) { result += error; };
        content->DownloadDependencies(keys, onSuccess, onProgress, onFail);
        EXPECT_TRUE(StepUntil([&] { return !result.empty(); }));
        Step(3); // another callback would be an error, and would change the result
        return result;
    }
    // Exactly one of the members is set.
    struct SceneResult {
        // Turns false when the scene is destroyed, which lets a test observe the unloading.
        Ref<Scene> scene;
        std::string error;
    };
    SceneResult LoadScene(const std::string& key) {
        SceneResult result;
        const auto onSuccess = [&](Scene& loadedScene) { result.scene = &loadedScene; };
        const auto onFail = [&](const std::string& message) { result.error = message; };
        // The object that holds the manager has to survive the load, because tests call the
        // manager again afterwards.
        constexpr bool isAdditive = true;
        content->LoadScene(key, onSuccess, {}, onFail, isAdditive);
        EXPECT_TRUE(StepUntil([&] { return result.scene || !result.error.empty(); }, 30));
        return result;
    }
};

TEST_F(AddressableManagerTest, DownloadSizesAreWrittenInTheLargestFittingUnit) {
    // Sizes are cut off, not rounded: 1536 / 1024 is 1.5 and gives "1 KB", and 1048575 is one byte
    // short of 1 MB and stays at "1023 KB". INT64_MIN is -8 times 2^60, hence "-8 EB"; it is a
    // special case because its positive counterpart does not fit into int64_t.
    const struct {
        int64_t size;
        const char* text;
    } cases[] = {
        {0, "0 B"}, {1023, "1023 B"}, {1536, "1 KB"}, {1048575, "1023 KB"}, {5ll << 30, "5 GB"}, {-1536, "-1 KB"}, {INT64_MIN, "-8 EB"},
    };
    for (const auto& test : cases) EXPECT_EQ(AddressableManager::SizeToString(test.size), test.text);
}

TEST_F(AddressableManagerTest, BundleIsDownloadedOnceAndProgressIsReportedInLargeSteps) {
    backend.AddFault({{"path", "/content/bots"}, {"bytesPerSecond", "250000"}}); // slow enough for several reports
    // The size has to be taken before the download, as it would be 0 afterwards.
    const int64_t size = MissingBytes("Bot - 1");
    std::vector<float> progressReports; // 1 is the whole download
    const auto recordProgress = [&](int64_t totalBytes, int64_t, float fraction) {
        EXPECT_EQ(totalBytes, size);
        progressReports.push_back(fraction);
    };
    EXPECT_EQ(Download({"Bot - 1"}, recordProgress), "ok");
    EXPECT_GT(progressReports.size(), 3u);
    // Each report must exceed the previous one by more than a tenth: after 0.50, the next has to
    // be above 0.55. This keeps the number of callbacks small however often the progress is
    // polled.
    constexpr float minGrowth = 1.1f; // from one report to the next
    for (size_t i = 1; i < progressReports.size(); ++i) EXPECT_GT(progressReports[i], progressReports[i - 1] * minGrowth);

    // The second time, there is nothing to download.
    progressReports.clear();
    EXPECT_EQ(Download({"Bot - 1"}, recordProgress), "ok");
    EXPECT_TRUE(progressReports.empty());
}

TEST_F(AddressableManagerTest, MissingContentReportsAnErrorWhenItIsDownloaded) {
    // Two different causes must lead to the same message: here the key is known but the server
    // refuses the bundle, and below the key is not in the catalogue at all.
    backend.AddFault({{"path", "/content/traffic"}, {"status", "404"}});
    EXPECT_EQ(Download({"CITY_Traffic Vehicle - 1"}), "Operation failed, Please retry again!");
    EXPECT_EQ(Download({"Nobody knows this"}), "Operation failed, Please retry again!");
}

TEST_F(AddressableManagerTest, LoadingSeveralAssetsFailsIfOneOfThemIsMissing) {
    const std::string bot = "Bot - 1", trafficCar = "CITY_Traffic Vehicle - 1";
    struct Result {
        bool isSuccess, hasBot, hasTrafficCar;
        size_t assetCount, handleCount;
    };
    const auto loadBoth = [&] {
        std::optional<Result> result;
        const auto onLoaded = [&](bool isSuccess, const auto& assetsByKey, const auto& handles) {
            // The function at() throws for an absent key, so this also requires that a failed
            // asset stays in the map with a null pointer.
            result = {
                .isSuccess = isSuccess,
                .hasBot = assetsByKey.at(bot) != nullptr,
                .hasTrafficCar = assetsByKey.at(trafficCar) != nullptr,
                .assetCount = assetsByKey.size(),
                .handleCount = handles.size(),
            };
        };
        content->LoadResourceLocations<Template>({bot, trafficCar}, onLoaded);
        EXPECT_TRUE(StepUntil([&] { return result.has_value(); }));
        return result.value();
    };

    backend.AddFault({{"path", "/content/traffic"}, {"status", "404"}}); // only affects one request
    const Result firstResult = loadBoth();
    EXPECT_FALSE(firstResult.isSuccess);
    EXPECT_TRUE(firstResult.hasBot);
    EXPECT_FALSE(firstResult.hasTrafficCar);
    EXPECT_EQ(firstResult.assetCount, 2u);
    // A failed call hands over no handles, not even for the bot that did load, so the caller has
    // nothing to release.
    EXPECT_EQ(firstResult.handleCount, 0u);

    // The fault is used up by now. Success here shows that the earlier failure is not remembered
    // and that the bundle is requested again.
    const Result secondResult = loadBoth();
    EXPECT_TRUE(secondResult.isSuccess);
    EXPECT_TRUE(secondResult.hasBot);
    EXPECT_TRUE(secondResult.hasTrafficCar);
    EXPECT_EQ(secondResult.assetCount, 2u);
    EXPECT_EQ(secondResult.handleCount, 2u);
}

TEST_F(AddressableManagerTest, ContentSceneIsLoadedAndUnloaded) {
    // CurrentScene is static, so the scene sees this value while it loads and during its first two
    // frames, until it is changed below.
    ManageScenes::CurrentScene = Scenes::Game_Play;
    const Ref<Scene> scene = LoadScene("DESERT_NOON").scene;
    // The test has to stop here if the load failed, because the scene is dereferenced from now on.
    ASSERT_TRUE(scene);
    EXPECT_TRUE(scene->Find("Race/TrackProps"));
    Step(2);
    ManageScenes::CurrentScene = Scenes::Skydashrs_X;

    // Each race scene contains the screens for a race.
    ASSERT_TRUE(ScreensManager::instance);
    EXPECT_TRUE(ScreensManager::instance->vignette_Single);
    EXPECT_TRUE(PopupManager::instance);
    constexpr int fullOverlay = 2;
    EXPECT_EQ(ScreensManager::instance->GetMiniOrFullLoadingShowing(), fullOverlay);

    content->UnloadSceneAsync(*scene);
    Step(2);
    // The reference was not cleared by the test, so it can only be false because the scene itself
    // is gone.
    EXPECT_FALSE(scene);
}

// The wording differs from that of a failed download, which says "retry again" instead of "try
// again".
TEST_F(AddressableManagerTest, MissingSceneReportsAnError) { EXPECT_EQ(LoadScene("Nowhere").error, "Operation failed, Please try again!"); }

TEST_F(AddressableManagerTest, EveryTemplateInTheCatalogueCanBeInstantiated) {
    const auto catalog = Catalog::Read(*AssetFiles::Read("catalog.json"), "");
    ASSERT_TRUE(catalog);
    auto& screens = World::CreateObject("Screens").Add<ScreensManager>(); // some templates are screens, which register here
    // The holder and the instance are set before the first template is created, so that screens
    // find them when they register.
    screens.screensHolder = &World::CreateObject("Holder");
    ScreensManager::instance = &screens;
    std::vector<InstanceHandle> instances;
    // All templates are requested before any waiting begins, so their loads overlap and templates
    // from the same bundle compete for it.
    for (const ContentLocation& location : catalog->keys)
        if (location.type == ContentType::Template) instances.push_back(content->InstantiateAsyncHandler(location.key));
    // Guards against a catalogue that is empty or cut short: all_of is true for an empty list, and
    // the test would pass without creating anything.
    EXPECT_GT(instances.size(), 40u);

    const auto areAllDone = [&] { return std::ranges::all_of(instances, [](const InstanceHandle& instance) { return instance.IsDone(); }); };
    EXPECT_TRUE(StepUntil(areAllDone, 60));
    // Being done is not enough; a template that logs a problem on the way fails the test as well.
    EXPECT_EQ(complaints, std::vector<std::string>());
    for (const InstanceHandle& instance : instances) instance.Release();
}

TEST_F(AddressableManagerTest, ObjectsThatNeedTheSameSpriteShareOneLoad) {
    SceneObject& firstObject = World::CreateObject("First");
    SceneObject& secondObject = World::CreateObject("Second");
    SceneObject& destroyedObject = World::CreateObject("Destroyed");
    std::vector<std::string> calls; // the names of the callbacks that were called
    const auto recordCall = [&](const char* name) { return [&calls, name](const AddressableManager::SpriteHandle&) { calls.push_back(name); }; };
    const std::string missingSprite = "No such picture"; // failed loads are shared, too
    content->GetSpriteActionForKey(missingSprite, recordCall("first"), &firstObject);
    content->GetSpriteActionForKey(missingSprite, recordCall("second"), &secondObject);
    content->GetSpriteActionForKey(missingSprite, recordCall("destroyed"), &destroyedObject);
    // The load is still pending, so the manager must drop this callback instead of calling it for
    // an object that no longer exists.
    World::DestroyNow(&destroyedObject);
    EXPECT_TRUE(StepUntil([&] { return calls.size() == 2; }));
    // The result is already known, so the callback has to run inside this call: the next line
    // checks it without a step in between.
    content->GetSpriteActionForKey(missingSprite, recordCall("after the load"), &firstObject);
    EXPECT_EQ(calls, (std::vector<std::string>{"first", "second", "after the load"}));
    // A failed load leaves one complaint, so the number of complaints counts the loads.
    EXPECT_EQ(complaints.size(), 1u) << "there was more than one load";

    // After the sprite was released, it is loaded again.
    calls.clear();
    content->ReleaseKey(missingSprite);
    content->ReleaseKey("Never requested"); // must do no harm
    content->GetSpriteActionForKey(missingSprite, recordCall("first"), &firstObject);
    content->GetSpriteActionForKey(missingSprite, recordCall("removed"), &secondObject);
    // Only the callback of the second object is withdrawn. The load goes on, because the first
    // object still waits for it.
    content->RemoveSpriteActionForKey(missingSprite, &secondObject);
    EXPECT_TRUE(StepUntil([&] { return calls.size() == 1; }));
    Step(3); // another callback would be an error
    EXPECT_EQ(calls, std::vector<std::string>{"first"});
}

// Returns a time in the format of CachedAddressableAssets.
static int64_t TimeStampDaysAgo(int days) { return std::stoll(LocalTimeText("%Y%m%d%H%M%S", std::time(nullptr) - days * 86400)); }

TEST_F(AddressableManagerTest, ContentIsDeletedIfItWasNotUsedFor30Days) {
    // Both bundles have to be on the device first, otherwise missing bytes later would not prove
    // that anything was deleted.
    EXPECT_EQ(Download({"Bot - 1", "CITY_Traffic Vehicle - 1"}), "ok");
    const int64_t firstUse = TimeStampDaysAgo(60);
    // The ages lie on both sides of the limit, at 29 and 31 days. The first use is 60 days ago
    // everywhere, so a check of the wrong time would delete all three.
    content->CachedAddressables = {
        {.cacheKey = "Bot - 1", .cachedDateTime = firstUse, .lastUsedDateTime = TimeStampDaysAgo(31)},
        {.cacheKey = "CITY_Traffic Vehicle - 1", .cachedDateTime = firstUse, .lastUsedDateTime = TimeStampDaysAgo(29)},
        // Vehicle 2 is in the same bundle as vehicle 1, so the bundle must be kept.
        {.cacheKey = "CITY_Traffic Vehicle - 2", .cachedDateTime = firstUse, .lastUsedDateTime = TimeStampDaysAgo(31)},
    };
    World::NotifyPaused(true); // the records are saved, because the system may close a paused game
    World::NotifyPaused(false);
    const std::string recordsFile = AddressableManager::fileName.substr(1); // without the slash at the start
    const std::string savedRecords = *Files::Read(recordsFile);

    StartGame();
    // Written after the restart, so that the new manager reads exactly the records saved during
    // the pause, whatever the restart did to the file.
    Files::Write(recordsFile, savedRecords);
    content->LoadCustomCacheList();
    // Two of the three records were too old. The record of vehicle 2 goes although its bundle
    // stays, so records and bundles are decided separately.
    ASSERT_EQ(content->CachedAddressables.size(), 1u);
    EXPECT_GT(MissingBytes("Bot - 1"), 0);
    EXPECT_EQ(MissingBytes("CITY_Traffic Vehicle - 1"), 0);

    World::CreateObject("Second").Add<AddressableManager>(); // is removed, and must not save its empty records
    EXPECT_EQ(AddressableManager::Instance(), content);
    EXPECT_EQ(*Files::Read(recordsFile), savedRecords);
}

TEST_F(AddressableManagerTest, UsingContentAgainKeepsTheTimeOfItsFirstUse) {
    const int64_t firstUse = TimeStampDaysAgo(60);
    content->CachedAddressables = {{.cacheKey = "Bot - 1", .cachedDateTime = firstUse, .lastUsedDateTime = TimeStampDaysAgo(29)}};
    content->UpdateCachedAddressables("Bot - 1");
    // The existing record has to be updated; a second one for the same key would make the size 2.
    ASSERT_EQ(content->CachedAddressables.size(), 1u);
    EXPECT_EQ(content->CachedAddressables[0].cachedDateTime, firstUse);
    // Comparing with yesterday instead of now leaves room for the seconds that pass during the
    // test, while the old value of 29 days still fails.
    EXPECT_GE(content->CachedAddressables[0].lastUsedDateTime, TimeStampDaysAgo(1));
}

TEST_F(AddressableManagerTest, StorePacksAreDownloadedAndFailuresAreReported) {
    using Pack = AssetPacks::Pack;
    using Status = AssetPacks::Status;
    const Pack missingPack{.status = Status::NotInstalled, .size = 1000};
    // The folder is what makes a completed pack usable: one of the cases below has the same status
    // without a folder and must fail.
    const Pack completedPack{.status = Status::Completed, .size = 1000, .folder = "/packs/scenes"};
    const auto downloading = [](uint64_t downloadedBytes) { return Pack{.status = Status::Downloading, .size = 1000, .downloaded = downloadedBytes}; };
    const Pack transferring{.status = Status::Transferring, .size = 1000, .downloaded = 1000};
    constexpr int insufficientStorage = -10; // error code of the store
    // Each case names the state in which the store starts, the states it then goes through, and
    // the exact callbacks in order. In the "downloaded" case, 500 of 1000 bytes are reported as
    // 50%, 510 bytes are too small a step for another report, and the transfer with all 1000 bytes
    // gives 100%. A pack that is already complete skips "starts". Wi-Fi can be missing from the
    // beginning or be lost later, and both must end with the same message.
    const struct {
        const char* description;
        Pack initialState;
        std::vector<Pack> downloadStates; // one per frame
        bool allowsMobileData = true;
        std::vector<std::string> callbacks; // "starts", the progress in percent, "ready", or an error message
    } cases[] = {
        {
            .description = "already on the device",
            .initialState = completedPack,
            .callbacks = {"ready"},
        },
        {
            .description = "downloaded",
            .initialState = missingPack,
            .downloadStates = {downloading(500), downloading(510), transferring, completedPack},
            .callbacks = {"starts", "50%", "100%", "ready"},
        },
        {
            .description = "no space",
            .initialState = missingPack,
            .downloadStates = {{.status = Status::Failed, .error = insufficientStorage}},
            .callbacks = {"starts", "Assets download failed due to insufficient storage."},
        },
        {
            .description = "cancelled",
            .initialState = missingPack,
            .downloadStates = {{.status = Status::Canceled}},
            .callbacks = {"starts", "Download cancelled, try again to continue."},
        },
        {
            .description = "completed without a folder",
            .initialState = missingPack,
            .downloadStates = {{.status = Status::Completed}},
            .callbacks = {"starts", "Operation failed, Please try again!"},
        },
        {
            .description = "needs Wi-Fi",
            .initialState = {.status = Status::WaitingForWifi},
            .allowsMobileData = false,
            .callbacks = {"starts", "Request to use mobile data was denied."},
        },
        {
            .description = "Wi-Fi is lost",
            .initialState = missingPack,
            .downloadStates = {{.status = Status::WaitingForWifi}},
            .allowsMobileData = false,
            .callbacks = {"starts", "Request to use mobile data was denied."},
        },
    };
    for (const auto& test : cases) {
        // The store is static, so its packs, downloads and permission are all replaced; otherwise
        // a case would begin with the final state of the one before.
        AssetPacks::packs = {{"Scenes", test.initialState}};
        AssetPacks::downloads = {{"Scenes", test.downloadStates}};
        AssetPacks::allowsMobileData = test.allowsMobileData;
        std::vector<std::string> callbacks;
        // This callback can come twice: with false when a download begins, and with true when the
        // packs can be used.
        const auto onSuccess = [&](bool isComplete) { callbacks.push_back(isComplete ? "ready" : "starts"); };
        const auto onProgress = [&](uint64_t, float, float fraction) { callbacks.push_back(std::to_string(int(fraction * 100)) + "%"); };
        const auto onFail = [&](const std::string& error) { callbacks.push_back(error); };
        content->CheckAndDownloadCustomAssetPack(onSuccess, onProgress, onFail);
        // The longest case has four states. The extra frames would expose callbacks that come
        // after the final one.
        Step(12); // more frames than the longest download has
        EXPECT_EQ(callbacks, test.callbacks) << test.description;
    }
}

TEST_F(AddressableManagerTest, BundleInAStorePackIsNotDownloadedFromTheBackend) {
    // The store delivers the folder that the backend would serve.
    const std::string packFolder = std::filesystem::absolute("build/content/served");
    AssetPacks::packs = {{"BotCars", {.status = AssetPacks::Status::Completed, .folder = packFolder}}};

    // The name of the bundle contains a hash, such as "bots-1a2b3c". Find the name in the catalogue.
    const std::string catalog = *AssetFiles::Read("catalog.json");
    const size_t nameStart = catalog.find("bots-");
    const size_t nameEnd = catalog.find(".bundle", nameStart);
    // The extension is left out, because the pack map lists bundles without it:
    // "bots-1a2b3c.bundle" gives "bots-1a2b3c".
    const std::string bundleName = catalog.substr(nameStart, nameEnd - nameStart);
    const char* packMap = R"({"Entries": [{"AssetPackName": "BotCars", "AssetBundles": ["BUNDLE"]}]})";
    EXPECT_TRUE(content->InitializeBundleToAssetPackMap(ReplacePlaceholder(packMap, "BUNDLE", bundleName)));

    bool arePacksReady = false;
    // The value is copied from the callback, so the call that only announces a start leaves it
    // false and the wait goes on.
    content->CheckAndDownloadCustomAssetPack([&](bool isComplete) { arePacksReady = isComplete; }, {}, {});
    EXPECT_TRUE(StepUntil([&] { return arePacksReady; }));
    // The bot's bundle is listed in the pack map and counts as present. The traffic bundle is not
    // listed, so it still has to come from the backend.
    EXPECT_EQ(MissingBytes("Bot - 1"), 0);
    EXPECT_GT(MissingBytes("CITY_Traffic Vehicle - 1"), 0);

    bool isBotLoaded = false;
    content->InstantiateAsyncGO("Bot - 1", [&](bool isSuccess, SceneObject* bot) { isBotLoaded = isSuccess && bot; });
    EXPECT_TRUE(StepUntil([&] { return isBotLoaded; }));
    // The missing size alone would not prove where the bot came from. Zero requests show that its
    // bundle was read from the pack folder.
    EXPECT_EQ(backend.RequestCount("/content/bots"), 0);
}

} // namespace zento
