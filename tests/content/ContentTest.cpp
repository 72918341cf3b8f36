/*
 * Tests how Content downloads, checks, stores, loads and releases game assets, with a real backend
 * and real bundle files. The fixture writes a small source folder, packs it, lets a Backend serve
 * the packed bundles, and starts Content with the served catalog. A test then starts an operation,
 * which returns a handle at once, and runs frames with WaitFor until the handle is done. Problems
 * on the network are simulated with Backend::AddFault, and problems on the device by overwriting
 * files in the folder "content". The tests observe the result through the handles, the request
 * counts, the list of stored files and the collected complaints.
 */
#include "engine/content/Content.h"
#include "engine/data/Digest.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

#include <fstream>
#include <set>

namespace engine {

namespace {
// A record that Content loads from props/tuning.json. Describe ties the JSON name "power" to the
// member. The default 0 differs from the values 12 and 13 that the tests write, so a field that
// wasn't read is noticed.
struct Tuning {
    float power = 0;
    void Describe(Fields& fields) { fields("power", power); }
};
} // namespace

// Creates some small content files, packs them like the game's content, and serves them from the real backend.
class ContentTest : public TestWorld {
public:
    static constexpr Vector3 lampPosition{1, 2, 3}; // as in lamp.json below
    std::unique_ptr<Backend> backend;
    // Read when the fixture is constructed, so before SetUp changes the folder. TearDown restores
    // it for the tests that follow.
    const std::string previousContentFolder = AssetFiles::BuiltInFolder();

    void SetUp() override {
        std::string noise; // only shrinks by half when it is compressed, so the download takes some time
        // 3000 digests of 64 hex digits are 192,000 characters. A hex digit carries 4 bits, so
        // about 96,000 bytes remain after compression. DownloadReportsItsProgress and the faults
        // that cut or damage the bundle rely on roughly this size.
        for (int i = 0; i < 3000; ++i) noise += Sha256(std::to_string(i));
        Files::Write("source/shared/noise.txt", noise);
        Files::Write("source/shared/pole.json", R"({"name": "Pole", "position": [0, 1, 0]})");
        // The child refers to a file of another bundle, so "Lamp 1" can't be created from "props"
        // alone. Many tests below put their fault on "shared" and ask for the lamp.
        Files::Write("source/props/lamp.json", R"({
            "name": "Lamp",
            "position": [1, 2, 3],
            "children": [{"template": "shared/pole.json"}]
        })");
        Files::Write("source/props/tuning.json", R"({"power": 12})");
        Files::Write("source/scenes/Island.json", R"({"objects": [{"template": "props/lamp.json"}]})");
        // "Lamp 1" stands for a template and a data record, and the requested type selects one of
        // them. "island" goes into a catalog of its own, so ISLAND stays unknown until a test
        // loads places.json.
        Files::Write("source/bundles.json", R"({
            "shared": {
                "files": ["shared"]
            },
            "props": {
                "files": ["props"],
                "keys": {"Lamp 1": {"template": "props/lamp.json", "data": "props/tuning.json"}}
            },
            "island": {
                "files": ["scenes"],
                "keys": {"ISLAND": {"scene": "scenes/Island.json"}},
                "catalog": "places"
            }
        })");
        // The order matters: packing creates the folders that the next two lines use, and
        // RestartContent needs the URL of the running backend.
        PackContent();
        AssetFiles::SetBuiltInFolder(Files::FullPath("packed/files"));
        backend = std::make_unique<Backend>(Files::FullPath("packed/served"));
        RestartContent();
    }
    void TearDown() override {
        // Content is reset while the backend still runs and the packed folder is still set, so
        // nothing of this test goes on with the restored folder.
        Content::Reset();
        AssetFiles::SetBuiltInFolder(previousContentFolder);
    }

    // ASSERT_TRUE leaves only this function. The caller continues after a failed packing, but the
    // test is marked as failed.
    static void PackContent() { ASSERT_TRUE(PackContentFolder(Files::FullPath("source"), Files::FullPath("packed"))); }
    // Loads the catalog again, as if the game had been closed and opened again. Downloaded bundles stay on the device.
    void RestartContent() {
        Content::Reset();
        ASSERT_TRUE(WaitFor(Content::Start(backend->Url() + "/content/catalog.json")));
    }

    // Runs frames until the operation has ended, and returns true if it has succeeded.
    static bool WaitFor(const ContentOperation& operation) {
        // If StepUntil gives up, that is a failure of its own. A test that expects an operation to
        // fail therefore can't pass because the operation hangs.
        EXPECT_TRUE(StepUntil([&] { return operation.IsDone(); }));
        return operation.HasSucceeded();
    }
    // Returns how much has to be downloaded before the asset can be used, or -1 if that is unknown.
    static int64_t MissingBytes(const std::string& key) {
        const auto size = Content::DownloadSize({key});
        // -1 satisfies neither "equal to 0" nor "greater than 0", so an unknown size fails the
        // checks of the callers.
        return WaitFor(size) ? size.Result() : -1;
    }
    // Returns the path of a downloaded bundle, or an empty text if it isn't on the device.
    static std::string CachedBundle(const std::string& name) {
        // The names of stored bundles begin with the bundle's name and a dash. Comparing the dash
        // too keeps a name from matching a longer one that begins with the same letters. If
        // several versions were stored, the first in the list would be returned.
        for (const std::string& file : Files::List("content"))
            if (file.starts_with(name + "-")) return "content/" + file;
        return {};
    }
};

TEST_F(ContentTest, DownloadReportsItsProgress) {
    const int64_t size = MissingBytes("Lamp 1");
    EXPECT_GT(size, 90000); // includes the bundle "shared", which the lamp needs
    // About 96,000 bytes at 100,000 bytes per second take around one second, so the download spans
    // many frames.
    backend->AddFault({{"path", "/content/shared"}, {"bytesPerSecond", "100000"}});

    const ContentOperation download = Content::Download({"Lamp 1"});
    std::vector<float> fractions; // the progress in each frame, without the frames before the first byte arrives
    // Records the progress before it reports whether the download is done, so the final value of 1
    // is included.
    const auto recordProgress = [&] {
        const float fraction = download.Download().fraction;
        if (fraction > 0) fractions.push_back(fraction);
        return download.IsDone();
    };
    EXPECT_TRUE(StepUntil(recordProgress));

    EXPECT_TRUE(download.HasSucceeded());
    EXPECT_EQ(download.Download().total, size);
    // Equal neighbours count as sorted, because a frame in which no data arrives repeats the last
    // value. Progress that jumped straight to 1 would pass this check and the next, but gives a
    // single different value and fails the last one.
    EXPECT_TRUE(std::is_sorted(fractions.begin(), fractions.end()));
    EXPECT_EQ(fractions.back(), 1);
    const std::set<float> differentFractions(fractions.begin(), fractions.end());
    EXPECT_GT(differentFractions.size(), 3u);
}

TEST_F(ContentTest, DownloadedContentIsUsedAfterARestartAndWithoutABackend) {
    ASSERT_TRUE(WaitFor(Content::Download({"Lamp 1"})));

    // After a restart, only the catalog is downloaded again.
    backend->Reset();
    RestartContent();
    EXPECT_EQ(MissingBytes("Lamp 1"), 0);
    EXPECT_TRUE(WaitFor(Content::Instantiate("Lamp 1")));
    // The count starts anew at the Reset above. The path covers the catalog and the bundles, so a
    // count of 1 means that no bundle was requested.
    EXPECT_EQ(backend->RequestCount("/content/"), 1);

    // Without a backend, the saved catalog is used.
    const std::string catalogUrl = backend->Url() + "/content/catalog.json";
    // From here on the pointer is null, which is why the URL was copied first.
    backend.reset();
    Content::Reset();
    ASSERT_TRUE(WaitFor(Content::Start(catalogUrl)));
    EXPECT_TRUE(WaitFor(Content::Instantiate("Lamp 1")));
    EXPECT_EQ(complaints.size(), 1u); // a warning that the catalog may be old
}

TEST_F(ContentTest, FailedAndDamagedDownloadsAreRepeated) {
    const std::pair<std::string, std::string> faults[] = {{"cutAfter", "50000"}, {"corrupt", "1"}, {"status", "503"}};
    for (const auto& fault : faults) {
        // Starts the request count at zero for each fault, so that the 2 below means one failed
        // request and one repetition.
        backend->Reset();
        backend->AddFault({fault, {"path", "/content/shared"}}); // only affects the first request for this bundle
        const auto lamp = Content::Instantiate("Lamp 1");
        EXPECT_TRUE(WaitFor(lamp)) << lamp.Error();
        EXPECT_EQ(backend->RequestCount("/content/shared"), 2);

        // Without this, the next round would find the bundle on the device and request nothing,
        // and its fault would have no effect.
        EXPECT_TRUE(WaitFor(Content::ClearDownloads("Lamp 1")));
        EXPECT_GT(MissingBytes("Lamp 1"), 0);
    }
    // A download that succeeds when repeated isn't worth a complaint.
    EXPECT_TRUE(complaints.empty());
}

TEST_F(ContentTest, BundleThatIsDamagedInEveryDownloadIsNotStored) {
    backend->AddFault({{"path", "/content/shared"}, {"corrupt", "1"}, {"times", "0"}}); // 0: affects all requests
    const auto download = Content::Download({"Lamp 1"});
    EXPECT_FALSE(WaitFor(download));
    EXPECT_NE(download.Error().find("not the file that the catalog promises"), std::string::npos);
    EXPECT_EQ(CachedBundle("shared"), "");
}

TEST_F(ContentTest, BundleDamagedOnTheDeviceIsDownloadedAgain) {
    ASSERT_TRUE(WaitFor(Content::Download({"Lamp 1"})));
    const std::string bundle = CachedBundle("shared");
    // Keeping the size means that a comparison of sizes can't detect the damage; the content
    // itself has to be checked.
    const size_t size = Files::Read(bundle)->size();
    Files::Write(bundle, std::string(size, 'x')); // has the right size, but the wrong content

    RestartContent();
    EXPECT_TRUE(WaitFor(Content::Instantiate("Lamp 1")));
}

TEST_F(ContentTest, BundleDamagedWhileOpenIsDownloadedAgainWhenNextUsed) {
    ASSERT_TRUE(WaitFor(Content::Instantiate("Lamp 1")));
    // Opening for both reading and writing keeps the existing content. With std::ios::out alone,
    // the file would be emptied first.
    std::fstream file(Files::FullPath(CachedBundle("shared")), std::ios::binary | std::ios::in | std::ios::out);
    // Overwrites six bytes in place, so the size stays the same. The position lies well inside the
    // bundle of about 96,000 bytes, nearly all of which is noise.txt.
    file.seekp(20'000) << "damage";
    // Closing writes the buffered bytes to the file, which must happen before the next read.
    file.close();

    // The read has to fail instead of returning damaged data. The next Instantiate then gets an
    // intact bundle, after which the same read succeeds.
    EXPECT_FALSE(AssetFiles::Read("shared/noise.txt"));
    EXPECT_TRUE(WaitFor(Content::Instantiate("Lamp 1")));
    EXPECT_TRUE(AssetFiles::Read("shared/noise.txt"));
}

TEST_F(ContentTest, InstantiatePlacesObjectsRelativeToTheirParentOrTheWorld) {
    SceneObject& parent = World::CreateObject("Parent");
    parent.transform.SetPosition({10, 0, 0});
    const Vector3 givenPosition{7, 8, 9};

    const auto relativeToParent = Content::Instantiate("Lamp 1", &parent);
    const auto relativeToWorld = Content::Instantiate("Lamp 1", &parent, SceneObject::KeepPose::World);
    const auto atGivenPose = Content::Instantiate("Lamp 1", givenPosition, Quaternion::FromEuler(0, 90, 0));
    // An operation never ends inside the call that starts it here, so callers have time to add
    // callbacks or release the handle.
    EXPECT_FALSE(relativeToParent.IsDone());
    EXPECT_TRUE(WaitFor(Content::WhenAll({relativeToParent, relativeToWorld, atGivenPose})));

    // (10, 0, 0) + (1, 2, 3) gives (11, 2, 3). With KeepPose::World, the lamp stays at (1, 2, 3)
    // although it has the same parent. A given position replaces the template's position and isn't
    // added to it.
    EXPECT_EQ(relativeToParent.Result()->transform.Position(), parent.transform.Position() + lampPosition);
    EXPECT_EQ(relativeToWorld.Result()->transform.Position(), lampPosition);
    EXPECT_EQ(relativeToWorld.Result()->Parent(), &parent);
    EXPECT_EQ(atGivenPose.Result()->transform.Position(), givenPosition);
}

TEST_F(ContentTest, InstanceIsReleasedByItsObjectOrItsHandle) {
    const auto first = Content::Instantiate("Lamp 1");
    const auto second = Content::Instantiate("Lamp 1");
    ASSERT_TRUE(WaitFor(Content::WhenAll({first, second})));
    // The references are taken before the release, because a released handle no longer returns its
    // result. They become empty when their objects are destroyed, which the Step below completes.
    const Ref<SceneObject> firstLamp = first.Result();
    const Ref<SceneObject> secondLamp = second.Result();

    EXPECT_TRUE(Content::ReleaseInstance(firstLamp));
    second.Release();
    Step();
    EXPECT_FALSE(firstLamp);
    EXPECT_FALSE(secondLamp);
    EXPECT_FALSE(second.IsValid());
    EXPECT_FALSE(second.Result());

    // ReleaseInstance refuses objects that Content hasn't created.
    SceneObject& otherObject = World::CreateObject("Other");
    EXPECT_FALSE(Content::ReleaseInstance(&otherObject));
}

TEST_F(ContentTest, AssetIsUnloadedWhenAllItsOperationsAreReleased) {
    // The key "Lamp 1" stands for a template and for this record.
    const auto first = Content::Load<Tuning>("Lamp 1");
    ASSERT_TRUE(WaitFor(first));
    EXPECT_EQ(first.Result()->power, 12);
    // A weak pointer observes the asset without keeping it loaded, so it expires as soon as the
    // last owner lets go.
    const std::weak_ptr<const Tuning> asset = first.Result();

    const auto second = Content::Load<Tuning>("Lamp 1");
    WaitFor(second);
    // Both operations share one object. The first release therefore must not unload it, and the
    // second does so at once, without another frame.
    EXPECT_EQ(second.Result(), asset.lock());

    first.Release();
    EXPECT_FALSE(asset.expired());
    second.Release();
    EXPECT_TRUE(asset.expired());
}

TEST_F(ContentTest, EachCallbackIsCalledOnceUnlessItIsRemoved) {
    int calls = 0;
    const auto load = Content::Load<Template>("Lamp 1");
    const auto countCall = [&](const ContentHandle<std::shared_ptr<const Template>>& finishedLoad) {
        EXPECT_TRUE(finishedLoad.Result());
        ++calls;
    };
    load.WhenDone(countCall);
    // Adding the same function twice gives two registrations. Removing one by its number leaves
    // the other, so the count is 1 instead of 0 or 2.
    const int removedCallback = load.WhenDone(countCall);
    load.RemoveCallback(removedCallback);
    WaitFor(load);
    EXPECT_EQ(calls, 1);

    // A callback that is added after the end is called in the next frame.
    load.WhenDone(countCall);
    EXPECT_EQ(calls, 1);
    // The second frame would reveal a callback that is called repeatedly. The earlier callback
    // isn't called again either, so the count rises from 1 to 2.
    Step(2);
    EXPECT_EQ(calls, 2);
}

TEST_F(ContentTest, InstantiateFailsIfTheParentIsDestroyedMeanwhile) {
    SceneObject& parent = World::CreateObject("Parent");
    const auto lamp = Content::Instantiate("Lamp 1", &parent);
    // No frame has run since the call, so the parent disappears while the operation is still under
    // way. The operation must fail rather than create a lamp without its parent.
    World::DestroyNow(&parent);
    EXPECT_FALSE(WaitFor(lamp));
}

TEST_F(ContentTest, ReleasedOperationCreatesNothingAndCallsNoCallback) {
    // With the bundles already on the device, creating the lamp needs no download. Otherwise ten
    // frames might be too few, and the test would pass without proving anything.
    ASSERT_TRUE(WaitFor(Content::Download({"Lamp 1"})));
    const auto lamp = Content::Instantiate("Lamp 1");
    lamp.WhenDone([](const auto&) { ADD_FAILURE() << "The operation was released."; });
    lamp.Release();
    Step(10); // enough to create the lamp if the operation went on
    EXPECT_FALSE(World::Find("Lamp"));
}

TEST_F(ContentTest, LoadsScenesFromAnAdditionalCatalog) {
    const auto unknownScene = Content::LoadScene("ISLAND");
    EXPECT_FALSE(WaitFor(unknownScene));
    EXPECT_EQ(unknownScene.Error(), "no catalog knows a scene of this key");

    // The scene can be added to the current one, and unloaded again.
    const auto placesCatalog = Content::LoadCatalog("places.json");
    ASSERT_TRUE(WaitFor(placesCatalog));
    const auto island = Content::LoadScene("ISLAND", SceneMode::Additive); // the lamp in it comes from the first catalog
    ASSERT_TRUE(WaitFor(island)) << island.Error();
    EXPECT_TRUE(island.Result()->Find("Lamp/Pole"));
    Content::UnloadScene(*island.Result());
    Step();
    EXPECT_FALSE(World::Find("Lamp"));

    // It can also replace the current scene.
    World::CreateObject("ObjectOfPreviousScene");
    // Without a mode, LoadScene replaces the current scene, unlike the additive call above.
    ASSERT_TRUE(WaitFor(Content::LoadScene("ISLAND")));
    EXPECT_FALSE(World::Find("ObjectOfPreviousScene"));

    // ClearUnused only deletes bundles that aren't in any loaded catalog.
    EXPECT_TRUE(WaitFor(Content::ClearUnused()));
    EXPECT_NE(CachedBundle("island"), "");
    // The scene from this bundle is still loaded. Its bundle is deleted all the same, because the
    // loaded catalogs decide and not the current use. "shared" stays, as the first catalog lists
    // it.
    Content::RemoveCatalog(placesCatalog.Result());
    EXPECT_TRUE(WaitFor(Content::ClearUnused()));
    EXPECT_EQ(CachedBundle("island"), "");
    EXPECT_NE(CachedBundle("shared"), "");
}

TEST_F(ContentTest, NewBundleVersionReplacesTheOldOneEvenFromAnotherServer) {
    ASSERT_TRUE(WaitFor(Content::Instantiate("Lamp 1")));
    const size_t fileCount = Files::List("content").size();
    const std::string oldProps = CachedBundle("props");
    const std::string unchangedShared = CachedBundle("shared");

    Files::Write("source/props/tuning.json", R"({"power": 13})");
    PackContent();
    // The new backend is created before the assignment destroys the old one, so both run for a
    // moment and can't share an address.
    backend = std::make_unique<Backend>(Files::FullPath("packed/served")); // the new backend has another URL
    RestartContent();
    // The outdated bundle is already gone after the start, before its new version has been
    // downloaded.
    EXPECT_EQ(CachedBundle("props"), "");

    const auto tuning = Content::Load<Tuning>("Lamp 1");
    ASSERT_TRUE(WaitFor(tuning));
    EXPECT_EQ(tuning.Result()->power, 13);
    EXPECT_NE(CachedBundle("props"), oldProps);
    EXPECT_EQ(CachedBundle("shared"), unchangedShared);
    // The same number of files shows that the new version took the place of the old one and that
    // nothing extra was stored for the new URL.
    EXPECT_EQ(Files::List("content").size(), fileCount);
}

TEST_F(ContentTest, NewCatalogCanBeLoadedLaterIfTheServerFailsAtTheStart) {
    ASSERT_TRUE(WaitFor(Content::Instantiate("Lamp 1")));
    Files::Write("source/props/tuning.json", R"({"power": 13})");
    PackContent();
    // The fault hits one request, the one at the restart. The LoadCatalog below asks for the same
    // URL again and gets the new catalog.
    backend->AddFault({{"path", "/content/catalog.json"}, {"status", "503"}});
    RestartContent(); // uses the old catalog, which was saved

    ASSERT_TRUE(WaitFor(Content::LoadCatalog(backend->Url() + "/content/catalog.json")));
    const auto tuning = Content::Load<Tuning>("Lamp 1");
    ASSERT_TRUE(WaitFor(tuning));
    EXPECT_EQ(tuning.Result()->power, 13);
}

TEST_F(ContentTest, HooksCanChangeUrlsAndLocateBundlesOnTheDevice) {
    std::vector<std::string> requestedFiles;
    // Records the part after the last slash, before the query is added. SetUp loaded the catalog
    // before this hook was set, so the catalog isn't in the list.
    Content::rewriteUrl = [&](const std::string& url) {
        requestedFiles.push_back(url.substr(url.rfind('/') + 1));
        return url + "?tag=value";
    };
    const std::filesystem::path servedFolder = Files::FullPath("packed/served");
    // Returning the URL unchanged lets the bundle be downloaded as usual, while returning a path
    // makes Content read the file from there. "shared" therefore never reaches rewriteUrl, and one
    // request remains, for "props".
    Content::locateBundle = [&](const std::string& bundle, const std::string& url) {
        if (bundle != "shared") return url;
        const std::filesystem::path fileName = std::filesystem::path(url).filename();
        return (servedFolder / fileName).string();
    };

    EXPECT_TRUE(WaitFor(Content::Instantiate("Lamp 1")));

    ASSERT_EQ(requestedFiles.size(), 1u);
    EXPECT_TRUE(requestedFiles[0].starts_with("props"));
    EXPECT_EQ(CachedBundle("shared"), ""); // the bundle was read from its folder instead of being copied
}

TEST_F(ContentTest, LoadingADamagedCatalogFromABundleReportsAnError) {
    // Claims to have the file but can't read it, which is how a damaged file in a mounted bundle
    // appears to the reader.
    struct DamagedBundle : AssetFiles::Source {
        bool Has(const std::string& path) const override { return path == "damaged.json"; }
        std::shared_ptr<const std::string> Read(const std::string&) const override { return nullptr; }
    };
    const auto bundle = std::make_shared<DamagedBundle>();
    AssetFiles::Mount(bundle);

    const auto catalog = Content::LoadCatalog("damaged.json");
    EXPECT_FALSE(WaitFor(catalog));
    EXPECT_EQ(catalog.Error(), "the catalog is broken");

    // The list of mounted sources outlives this test, so the source has to be removed here.
    AssetFiles::Unmount(bundle.get());
}

TEST_F(ContentTest, CatalogsWithUnsafePathsOrInvalidValuesAreRejected) {
    // The first two texts are incomplete JSON and an array instead of an object. Each of the
    // others has a single invalid value among valid ones, so nothing else can cause the rejection.
    const char* invalidCatalogs[] = {
        "{",
        "[]",
        R"({"keys": [{"key": "K", "type": "scene", "path": "../x"}]})",
        R"({"keys": [{"key": "K", "type": "ghost", "path": "x"}]})",
        R"({"bundles": [{
            "name": "../x", "file": "x", "size": 1, "sha256": "0123456789abcdef0123456789abcdef0123456789abcdef0123456789abcdef"
        }]})",
        R"({"bundles": [{
            "name": "x", "file": "/etc/passwd", "size": 1, "sha256": "0123456789abcdef0123456789abcdef0123456789abcdef0123456789abcdef"
        }]})",
        R"({"bundles": [{
            "name": "x", "file": "x", "size": 1, "sha256": "../../../../x"
        }]})",
        R"({"bundles": [{
            "name": "x", "file": "x", "size": -1, "sha256": "0123456789abcdef0123456789abcdef0123456789abcdef0123456789abcdef"
        }]})",
    };
    for (const char* catalog : invalidCatalogs) {
        // Written directly into the served folder, so the running backend delivers it without
        // packing.
        Files::Write("packed/served/bad.json", catalog);
        complaints.clear();
        EXPECT_FALSE(WaitFor(Content::LoadCatalog("bad.json"))) << catalog;
        // Stops the test if the number is wrong, because the next line reads the first complaint.
        // The list is cleared for each catalog, so the count doesn't include earlier ones.
        ASSERT_EQ(complaints.size(), 2u) << catalog; // the fault in the catalog, and the failed operation
        EXPECT_NE(complaints[0].find("/content/bad.json"), std::string::npos) << complaints[0];
    }
}

} // namespace engine
