#include "engine/device/AssetPacks.h"
#include "engine/time/LocalTime.h"
#include "game/core/ManageScenes.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

namespace zento {

// With the content as it is built and served.
class AddressableManagerTest : public TestWorld {
public:
    Backend backend;
    AddressableManager* content = nullptr;

    void SetUp() override {
        AssetFiles::SetBuiltInFolder("build/content/files");
        StartAgain();
    }
    void TearDown() override {
        Content::Reset();
        AssetPacks::packs.clear();
        AssetPacks::downloads.clear();
        AssetPacks::allowsMobileData = true;
    }
    void StartAgain() {
        World::Clear();
        Content::Reset();
        Content::Start(backend.Url() + "/content/catalog.json");
        content = &World::CreateObject("Content").Add<AddressableManager>();
    }
    int64_t MissingBytes(const std::string& key) {
        std::optional<int64_t> size;
        content->StartRoutine(content->GetFileSize({key}, [&](int64_t found) { size = found; }));
        EXPECT_TRUE(StepUntil([&] { return size.has_value(); }));
        return size.value_or(-2);
    }
    // "ok" or the error.
    std::string Download(const std::vector<std::string>& keys, AddressableManager::Progress progress = {}) {
        std::string outcome;
        content->DownloadDependencies(
            keys, [&] { outcome += "ok"; }, progress, [&](const std::string& error) { outcome += error; });
        EXPECT_TRUE(StepUntil([&] { return !outcome.empty(); }));
        Step(3);
        return outcome;
    }
};

TEST_F(AddressableManagerTest, WritesSizesForPlayers) {
    const std::pair<int64_t, const char*> cases[] = {{0, "0 B"},          {1023, "1023 B"}, {1536, "1 KB"},      {1048575, "1023 KB"},
                                                     {5ll << 30, "5 GB"}, {-1536, "-1 KB"}, {INT64_MIN, "-8 EB"}};
    for (const auto& [size, text] : cases) EXPECT_EQ(AddressableManager::SizeToString(size), text);
}

TEST_F(AddressableManagerTest, DownloadsOnceAndTellsOnlyWhatPlayersNotice) {
    backend.Fault({{"path", "/content/bots"}, {"bytesPerSecond", "250000"}});
    std::vector<float> percents;
    const int64_t size = MissingBytes("Bot - 1");
    EXPECT_EQ(Download({"Bot - 1"},
                       [&](int64_t total, int64_t, float percent) {
                           EXPECT_EQ(total, size);
                           percents.push_back(percent);
                       }),
              "ok");
    EXPECT_GT(percents.size(), 3u);
    for (size_t i = 1; i < percents.size(); ++i) EXPECT_GT(percents[i], percents[i - 1] * 1.1f);

    percents.clear();
    EXPECT_EQ(Download({"Bot - 1"}, [&](int64_t, int64_t, float percent) { percents.push_back(percent); }), "ok");
    EXPECT_TRUE(percents.empty());

    backend.Fault({{"path", "/content/traffic"}, {"status", "404"}});
    EXPECT_EQ(Download({"CITY_Traffic Vehicle - 1"}), "Operation failed, Please retry again!");
    EXPECT_EQ(Download({"Nobody knows this"}), "Operation failed, Please retry again!");
}

TEST_F(AddressableManagerTest, LoadsSeveralOrNone) {
    const std::vector<std::string> keys{"Bot - 1", "CITY_Traffic Vehicle - 1"};
    for (const bool isWhole : {false, true}) {
        if (!isWhole) backend.Fault({{"path", "/content/traffic"}, {"status", "404"}});
        bool isDone = false;
        content->LoadResourceLocations<Template>(keys, [&](bool isSuccess, const auto& byKey, const auto& handles) {
            EXPECT_EQ(isSuccess, isWhole);
            EXPECT_EQ(byKey.size(), 2u);
            EXPECT_TRUE(byKey.at(keys[0]));
            EXPECT_EQ(bool(byKey.at(keys[1])), isWhole);
            EXPECT_EQ(handles.size(), isWhole ? 2u : 0u);
            isDone = true;
        });
        EXPECT_TRUE(StepUntil([&] { return isDone; }));
    }
}

TEST_F(AddressableManagerTest, LoadsAndLeavesContentScenes) {
    Ref<Scene> scene;
    std::string error;
    const auto load = [&](const std::string& key) {
        content->LoadScene(
            key, [&](Scene& loaded) { scene = &loaded; }, {}, [&](const std::string& why) { error = why; }, true);
        EXPECT_TRUE(StepUntil([&] { return scene || !error.empty(); }, 30));
    };
    ManageScenes::CurrentScene = Scenes::Game_Play;
    load("DESERT_NOON");
    ASSERT_TRUE(scene);
    EXPECT_TRUE(scene->Find("Race/TrackProps"));
    Step(2);
    ManageScenes::CurrentScene = Scenes::Skydashrs_X;
    ASSERT_TRUE(ScreensManager::instance); // with what every race has
    EXPECT_TRUE(ScreensManager::instance->vignette_Single && PopupManager::instance);
    EXPECT_EQ(ScreensManager::instance->GetMiniOrFullLoadingShowing(), 2);
    content->UnloadSceneAsync(*scene);
    Step(2);
    EXPECT_FALSE(scene);
    load("Nowhere");
    EXPECT_EQ(error, "Operation failed, Please try again!");
}

TEST_F(AddressableManagerTest, EveryAuthoredTemplateCanBeUsed) {
    const auto catalog = Catalog::Read(*AssetFiles::Read("catalog.json"), "");
    ASSERT_TRUE(catalog);
    auto& screens = World::CreateObject("Screens").Add<ScreensManager>(); // where those among them register
    screens.screensHolder = &World::CreateObject("Holder");
    ScreensManager::instance = &screens;
    std::vector<InstanceHandle> made;
    for (const ContentLocation& location : catalog->keys)
        if (location.type == ContentType::Template) made.push_back(content->InstantiateAsyncHandler(location.key));
    EXPECT_GT(made.size(), 40u);
    EXPECT_TRUE(StepUntil([&] { return std::all_of(made.begin(), made.end(), [](const auto& one) { return one.IsDone(); }); }, 60));
    EXPECT_EQ(complaints, std::vector<std::string>());
    for (const InstanceHandle& one : made) one.Release();
}

TEST_F(AddressableManagerTest, SharesSpritesByKey) {
    SceneObject& first = World::CreateObject("First");
    SceneObject& second = World::CreateObject("Second");
    SceneObject& gone = World::CreateObject("Gone");
    std::string heard;
    const auto hear = [&](const char* who) { return [&heard, who](const AddressableManager::SpriteHandle&) { heard += who; }; };
    content->GetSpriteActionForKey("No such picture", hear("1"), &first); // a failed load is shared as well
    content->GetSpriteActionForKey("No such picture", hear("2"), &second);
    content->GetSpriteActionForKey("No such picture", hear("x"), &gone);
    World::DestroyNow(&gone);
    EXPECT_TRUE(StepUntil([&] { return heard.size() == 2; }));
    content->GetSpriteActionForKey("No such picture", hear("3"), &first);
    EXPECT_EQ(heard, "123");
    EXPECT_EQ(complaints.size(), 1u); // one load

    content->ReleaseKey("No such picture");
    content->ReleaseKey("Never asked for");
    content->GetSpriteActionForKey("No such picture", hear("4"), &first);
    content->GetSpriteActionForKey("No such picture", hear("y"), &second);
    content->RemoveSpriteActionForKey("No such picture", &second);
    EXPECT_TRUE(StepUntil([&] { return heard.size() == 4; }));
    Step(3);
    EXPECT_EQ(heard, "1234");
}

static int64_t DaysAgo(int days) { return std::stoll(LocalTimeText("%Y%m%d%H%M%S", std::time(nullptr) - days * 86400)); }

TEST_F(AddressableManagerTest, RemovesWhatNobodyHasUsedForLong) {
    EXPECT_EQ(Download({"Bot - 1", "CITY_Traffic Vehicle - 1"}), "ok");
    content->CachedAddressables = {{"Bot - 1", DaysAgo(60), DaysAgo(31)},
                                   {"CITY_Traffic Vehicle - 1", DaysAgo(60), DaysAgo(29)},
                                   {"CITY_Traffic Vehicle - 2", DaysAgo(60), DaysAgo(31)}}; // of the same bundle
    World::NotifyPaused(true);                                                              // the system may end the program now
    World::NotifyPaused(false);
    const std::string file = AddressableManager::fileName.substr(1);
    const std::string saved = *Files::Read(file);

    StartAgain();
    Files::Write(file, saved);
    content->LoadCustomCacheList();
    ASSERT_EQ(content->CachedAddressables.size(), 1u);
    EXPECT_GT(MissingBytes("Bot - 1"), 0);
    EXPECT_EQ(MissingBytes("CITY_Traffic Vehicle - 1"), 0);

    World::CreateObject("Second").Add<AddressableManager>(); // ends itself, and saves nothing
    EXPECT_EQ(AddressableManager::Instance(), content);
    EXPECT_EQ(*Files::Read(file), saved);
    const int64_t firstUse = content->CachedAddressables[0].cachedDateTime;
    content->UpdateCachedAddressables("CITY_Traffic Vehicle - 1");
    EXPECT_EQ(content->CachedAddressables.size(), 1u);
    EXPECT_EQ(content->CachedAddressables[0].cachedDateTime, firstUse);
    EXPECT_GE(content->CachedAddressables[0].lastUsedDateTime, DaysAgo(1));
}

TEST_F(AddressableManagerTest, GetsPacksFromTheStore) {
    using Pack = AssetPacks::Pack;
    using Status = AssetPacks::Status;
    const Pack missing{.status = Status::NotInstalled, .size = 1000};
    const Pack here{.status = Status::Completed, .size = 1000, .folder = "/packs/scenes"};
    struct Case {
        const char* name;
        Pack scenes;
        std::vector<Pack> changes;
        bool allowsMobileData;
        const char* expected;
    };
    const Case cases[] = {
        {"present", here, {}, true, "ready "},
        {"downloads",
         missing,
         {{Status::Downloading, 0, 1000, 500}, {Status::Downloading, 0, 1000, 510}, {Status::Transferring, 0, 1000, 1000}, here},
         true,
         "begins 50% 100% ready "},
        {"is full", missing, {{Status::Failed, -10}}, true, "begins Assets download failed due to insufficient storage. "},
        {"cancelled", missing, {{Status::Canceled}}, true, "begins Download cancelled, try again to continue. "},
        {"no folder", missing, {{Status::Completed}}, true, "begins Operation failed, Please try again! "},
        {"Wi-Fi only", {.status = Status::WaitingForWifi}, {}, false, "begins Request to use mobile data was denied. "},
        {"Wi-Fi lost", missing, {{Status::WaitingForWifi}}, false, "begins Request to use mobile data was denied. "},
    };
    for (const Case& one : cases) {
        AssetPacks::packs = {{"Scenes", one.scenes}};
        AssetPacks::downloads = {{"Scenes", one.changes}};
        AssetPacks::allowsMobileData = one.allowsMobileData;
        std::string heard;
        content->CheckAndDownloadCustomAssetPack([&](bool isComplete) { heard += isComplete ? "ready " : "begins "; },
                                                 [&](uint64_t, float, float fraction) { heard += std::to_string(int(fraction * 100)) + "% "; },
                                                 [&](const std::string& error) { heard += error + " "; });
        Step(12);
        EXPECT_EQ(heard, one.expected) << one.name;
    }
}

TEST_F(AddressableManagerTest, ReadsBundlesWhereThePacksAre) {
    const std::string served = std::filesystem::absolute("build/content/served");
    const std::string catalog = *AssetFiles::Read("catalog.json");
    const size_t start = catalog.find("bots-");
    const std::string bundle = catalog.substr(start, catalog.find(".bundle", start) - start);
    AssetPacks::packs = {{"BotCars", {.status = AssetPacks::Status::Completed, .folder = served}}};
    EXPECT_TRUE(content->InitializeBundleToAssetPackMap(R"({"Entries": [{"AssetPackName": "BotCars", "AssetBundles": [")" + bundle + R"("]}]})"));
    bool isReady = false;
    content->CheckAndDownloadCustomAssetPack([&](bool isComplete) { isReady = isComplete; }, {}, {});
    EXPECT_TRUE(StepUntil([&] { return isReady; }));
    EXPECT_EQ(MissingBytes("Bot - 1"), 0);
    EXPECT_GT(MissingBytes("CITY_Traffic Vehicle - 1"), 0);
    bool isThere = false;
    content->InstantiateAsyncGO("Bot - 1", [&](bool isSuccess, SceneObject* bot) { isThere = isSuccess && bot; });
    EXPECT_TRUE(StepUntil([&] { return isThere; }));
    EXPECT_EQ(backend.RequestCount("/content/bots"), 0);
}

} // namespace zento
