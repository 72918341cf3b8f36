#include "engine/content/Content.h"
#include "engine/data/Digest.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

#include <cstdlib>
#include <fstream>

namespace engine {

namespace {
struct Tuning {
    float power = 0;
    void Describe(Fields& fields) { fields("power", power); }
};
} // namespace

// A small content, packed by the real packer and served by the real backend.
class ContentTest : public TestWorld {
public:
    std::unique_ptr<Backend> backend;
    const std::string previousContent = AssetFiles::BuiltInFolder();

    void SetUp() override {
        std::string noise; // does not get smaller when it is packed
        for (int i = 0; i < 3000; ++i) noise += Sha256(std::to_string(i));
        Files::Write("source/shared/noise.txt", noise);
        Files::Write("source/shared/pole.json", R"({"name": "Pole", "position": [0, 1, 0]})");
        Files::Write("source/props/lamp.json", R"({"name": "Lamp", "position": [1, 2, 3], "children": [{"template": "shared/pole.json"}]})");
        Files::Write("source/props/tuning.json", R"({"power": 12})");
        Files::Write("source/scenes/Island.json", R"({"objects": [{"template": "props/lamp.json"}]})");
        Files::Write("source/bundles.json", R"({
            "shared": {"files": ["shared"]},
            "props": {"files": ["props"], "keys": {"Lamp 1": {"template": "props/lamp.json", "data": "props/tuning.json"}}},
            "island": {"files": ["scenes"], "keys": {"ISLAND": {"scene": "scenes/Island.json"}}, "catalog": "places"}})");
        Pack();
        AssetFiles::SetBuiltInFolder(Files::FullPath("packed/files"));
        backend = std::make_unique<Backend>(Files::FullPath("packed/served"));
        StartAgain();
    }
    void TearDown() override {
        Content::Reset();
        AssetFiles::SetBuiltInFolder(previousContent);
    }
    static void Pack() {
        const std::string packer = std::filesystem::absolute("content/builder/pack.mjs");
        const std::string source = Files::FullPath("source"), out = Files::FullPath("packed");
        const std::string script = "import('" + packer + "').then(({pack}) => pack({files: '" + source + "', content: '" + source + "', out: '" + out + "'}))";
        ASSERT_EQ(std::system(("node -e \"" + script + "\" > /dev/null").c_str()), 0);
    }
    // As a new run of the program does.
    void StartAgain() {
        Content::Reset();
        ASSERT_TRUE(Wait(Content::Start(backend->Url() + "/content/catalog.json")));
    }
    static bool Wait(const ContentOperation& operation) {
        EXPECT_TRUE(StepUntil([&] { return operation.IsDone(); }));
        return operation.HasSucceeded();
    }
    static int64_t MissingBytes(const std::string& key) {
        const auto size = Content::DownloadSize({key});
        return Wait(size) ? size.Result() : -1;
    }
    static std::string CachedBundle(const std::string& name) {
        for (const std::string& file : Files::List("content"))
            if (file.starts_with(name + "-")) return "content/" + file;
        return {};
    }
};

TEST_F(ContentTest, DownloadsOnceWithProgressAndThenNeedsNoNetwork) {
    const int64_t size = MissingBytes("Lamp 1");
    EXPECT_GT(size, 90000); // with what it refers to
    backend->Fault({{"path", "/content/shared"}, {"bytesPerSecond", "100000"}});
    const ContentOperation download = Content::Download({"Lamp 1"});
    std::vector<float> percents;
    EXPECT_TRUE(StepUntil([&] {
        const ContentDownload now = download.Download();
        if (now.fraction > 0 && (percents.empty() || percents.back() != now.fraction)) percents.push_back(now.fraction);
        return download.IsDone();
    }));
    EXPECT_TRUE(download.HasSucceeded());
    EXPECT_GT(percents.size(), 3u);
    EXPECT_TRUE(std::is_sorted(percents.begin(), percents.end()));
    EXPECT_EQ(percents.back(), 1);
    EXPECT_EQ(download.Download().total, size);

    backend->Reset();
    StartAgain();
    EXPECT_EQ(MissingBytes("Lamp 1"), 0);
    EXPECT_TRUE(Wait(Content::Instantiate("Lamp 1")));
    EXPECT_EQ(backend->RequestCount("/content/"), 1); // the catalog

    const std::string url = backend->Url();
    backend.reset();
    Content::Reset();
    ASSERT_TRUE(Wait(Content::Start(url + "/content/catalog.json")));
    EXPECT_TRUE(Wait(Content::Instantiate("Lamp 1")));
    EXPECT_EQ(complaints.size(), 1u); // that it uses the catalog of before
}

TEST_F(ContentTest, BrokenDownloadsAreFetchedAnew) {
    struct Case {
        HttpFields fault;
        int requests; // for the one bundle
    };
    const Case cases[] = {{{{"cutAfter", "50000"}}, 2}, {{{"corrupt", "1"}}, 2}, {{{"status", "503"}}, 2}};
    for (Case one : cases) {
        backend->Reset();
        one.fault.emplace_back("path", "/content/shared");
        backend->Fault(one.fault);
        const auto lamp = Content::Instantiate("Lamp 1");
        EXPECT_TRUE(Wait(lamp)) << lamp.Error();
        EXPECT_EQ(backend->RequestCount("/content/shared"), one.requests);
        EXPECT_TRUE(Wait(Content::ClearDownloads("Lamp 1")));
        EXPECT_GT(MissingBytes("Lamp 1"), 0);
    }
    EXPECT_TRUE(complaints.empty());

    backend->Fault({{"path", "/content/shared"}, {"corrupt", "1"}, {"times", "0"}});
    const auto refused = Content::Download({"Lamp 1"});
    EXPECT_FALSE(Wait(refused));
    EXPECT_NE(refused.Error().find("not the file that the catalog promises"), std::string::npos);
    EXPECT_EQ(CachedBundle("shared"), "");

    // Damaged on the device, with the right size.
    backend->Reset();
    EXPECT_TRUE(Wait(Content::Download({"Lamp 1"})));
    const std::string bundle = CachedBundle("shared");
    const size_t size = Files::Read(bundle)->size();
    Files::Write(bundle, std::string(size, 'x'));
    StartAgain();
    EXPECT_TRUE(Wait(Content::Instantiate("Lamp 1")));
}

TEST_F(ContentTest, DamageInAnOpenBundleIsMendedByTheNextUse) {
    ASSERT_TRUE(Wait(Content::Instantiate("Lamp 1")));
    std::fstream file(Files::FullPath(CachedBundle("shared")), std::ios::binary | std::ios::in | std::ios::out);
    file.seekp(20'000) << "damage";
    file.close();
    EXPECT_FALSE(AssetFiles::Read("shared/noise.txt"));
    EXPECT_TRUE(Wait(Content::Instantiate("Lamp 1")));
    EXPECT_TRUE(AssetFiles::Read("shared/noise.txt"));
}

TEST_F(ContentTest, OneKeyHoldsSeveralTypesAndInstancesGoWithTheirObject) {
    SceneObject& parent = World::CreateObject("Parent");
    parent.transform.SetPosition({10, 0, 0});
    const auto near = Content::Instantiate("Lamp 1", &parent);
    const auto far = Content::Instantiate("Lamp 1", &parent, SceneObject::KeepPose::World);
    const auto posed = Content::Instantiate("Lamp 1", Vector3{7, 8, 9}, Quaternion::FromEuler(0, 90, 0));
    const auto tuning = Content::Load<Tuning>("Lamp 1");
    EXPECT_FALSE(near.IsDone());
    EXPECT_TRUE(Wait(Content::WhenAll({near, far, posed, tuning})));
    EXPECT_EQ(near.Result()->transform.Position(), (Vector3{11, 2, 3}));
    EXPECT_EQ(far.Result()->transform.Position(), (Vector3{1, 2, 3}));
    EXPECT_EQ(far.Result()->Parent(), &parent);
    EXPECT_EQ(posed.Result()->transform.Position(), (Vector3{7, 8, 9}));
    EXPECT_EQ(tuning.Result()->power, 12);

    const Ref<SceneObject> first = near.Result(), second = far.Result();
    EXPECT_TRUE(Content::ReleaseInstance(first)); // without its handle
    EXPECT_FALSE(Content::ReleaseInstance(&parent));
    far.Release();
    Step();
    EXPECT_FALSE(first || second || far.IsValid() || far.Result());

    // Two loads share the asset until the last one gives it back.
    const std::weak_ptr<const Tuning> asset = tuning.Result();
    const auto again = Content::Load<Tuning>("Lamp 1");
    Wait(again);
    EXPECT_EQ(again.Result(), asset.lock());
    tuning.Release();
    EXPECT_FALSE(asset.expired());
    again.Release();
    EXPECT_TRUE(asset.expired());
}

TEST_F(ContentTest, CallbacksComeOnceAlsoAfterTheEnd) {
    int calls = 0;
    const auto load = Content::Load<Template>("Lamp 1");
    const auto count = [&](const ContentHandle<std::shared_ptr<const Template>>& done) { calls += done.Result() ? 1 : 100; };
    load.WhenDone(count);
    load.RemoveCallback(load.WhenDone(count));
    Wait(load);
    EXPECT_EQ(calls, 1);
    load.WhenDone(count);
    EXPECT_EQ(calls, 1);
    Step(2);
    EXPECT_EQ(calls, 2);
    Ref<SceneObject> parent = &World::CreateObject("Parent");
    const auto orphan = Content::Instantiate("Lamp 1", parent);
    World::DestroyNow(parent.Get());
    EXPECT_FALSE(Wait(orphan));
    const auto givenUp = Content::Instantiate("Lamp 1");
    givenUp.WhenDone([&](const auto&) { calls += 1000; });
    givenUp.Release();
    Step(10);
    EXPECT_FALSE(World::Find("Lamp"));
    EXPECT_EQ(calls, 2);
}

TEST_F(ContentTest, ScenesAndFurtherCatalogs) {
    const auto unknown = Content::LoadScene("ISLAND");
    EXPECT_FALSE(Wait(unknown));
    EXPECT_EQ(unknown.Error(), "no catalog knows a scene of this key");
    const auto places = Content::LoadCatalog("places.json");
    ASSERT_TRUE(Wait(places));
    World::CreateObject("Resident");
    const auto island = Content::LoadScene("ISLAND", SceneMode::Additive); // its lamp comes from the first catalog
    ASSERT_TRUE(Wait(island)) << island.Error();
    EXPECT_TRUE(island.Result()->Find("Lamp/Pole"));
    Content::UnloadScene(*island.Result());
    Step();
    EXPECT_FALSE(World::Find("Lamp"));
    ASSERT_TRUE(Wait(Content::LoadScene("ISLAND")));
    EXPECT_FALSE(World::Find("Resident"));

    // Bundles that no catalog names are of no more use.
    EXPECT_TRUE(Wait(Content::ClearUnused()));
    EXPECT_NE(CachedBundle("island"), "");
    Content::RemoveCatalog(places.Result());
    EXPECT_TRUE(Wait(Content::ClearUnused()));
    EXPECT_EQ(CachedBundle("island"), "");
    EXPECT_NE(CachedBundle("shared"), "");
}

TEST_F(ContentTest, ANewVersionTakesThePlaceOfTheOldOneWhereverItIsServed) {
    ASSERT_TRUE(Wait(Content::Instantiate("Lamp 1")));
    const size_t files = Files::List("content").size();
    const std::string old = CachedBundle("props"), same = CachedBundle("shared");
    Files::Write("source/props/tuning.json", R"({"power": 13})");
    Pack();
    backend = std::make_unique<Backend>(Files::FullPath("packed/served")); // at another port
    StartAgain();
    EXPECT_EQ(CachedBundle("props"), "");
    const auto tuning = Content::Load<Tuning>("Lamp 1");
    ASSERT_TRUE(Wait(tuning));
    EXPECT_EQ(tuning.Result()->power, 13);
    EXPECT_NE(CachedBundle("props"), old);
    EXPECT_EQ(CachedBundle("shared"), same);
    EXPECT_EQ(Files::List("content").size(), files);

    // Without a line at the start, the next one is known only from a further catalog.
    Files::Write("source/props/tuning.json", R"({"power": 14})");
    Pack();
    backend->Fault({{"path", "/content/catalog.json"}, {"status", "503"}});
    StartAgain();
    tuning.Release();
    ASSERT_TRUE(Wait(Content::LoadCatalog(backend->Url() + "/content/catalog.json")));
    const auto next = Content::Load<Tuning>("Lamp 1");
    ASSERT_TRUE(Wait(next));
    EXPECT_EQ(next.Result()->power, 14);
}

TEST_F(ContentTest, HooksChangeWhereBundlesComeFrom) {
    std::vector<std::string> asked;
    Content::rewriteUrl = [&](const std::string& url) {
        asked.push_back(url.substr(url.rfind('/') + 1, 5));
        return url + "?tag=value";
    };
    std::filesystem::path served = Files::FullPath("packed/served");
    Content::locateBundle = [&](const std::string& bundle, const std::string& address) {
        return bundle == "shared" ? served / std::filesystem::path(address).filename() : std::filesystem::path(address);
    };
    EXPECT_TRUE(Wait(Content::Instantiate("Lamp 1")));
    EXPECT_EQ(asked, std::vector<std::string>{"props"});
    EXPECT_EQ(CachedBundle("shared"), "");
}

TEST_F(ContentTest, ADamagedCatalogInABundleIsAnError) {
    struct DamagedBundle : AssetFiles::Source {
        bool Has(const std::string& path) const override { return path == "damaged.json"; }
        std::shared_ptr<const std::string> Read(const std::string&) const override { return nullptr; }
    };
    const auto bundle = std::make_shared<DamagedBundle>();
    AssetFiles::Mount(bundle);
    const auto catalog = Content::LoadCatalog("damaged.json");
    EXPECT_FALSE(Wait(catalog));
    EXPECT_EQ(catalog.Error(), "the catalog is broken");
    AssetFiles::Unmount(bundle.get());
}

TEST_F(ContentTest, CatalogsAreNotTrusted) {
    const std::string digest(64, 'a');
    const std::string bundles[] = {
        R"({"name": "../x", "file": "x", "size": 1, "sha256": ")" + digest + R"("})",
        R"({"name": "x", "file": "/etc/passwd", "size": 1, "sha256": ")" + digest + R"("})",
        R"({"name": "x", "file": "x", "size": 1, "sha256": "../../../../x"})",
        R"({"name": "x", "file": "x", "size": -1, "sha256": ")" + digest + R"("})",
    };
    std::vector<std::string> catalogs = {"{", "[]", R"({"keys": [{"key": "K", "type": "scene", "path": "../x"}]})",
                                         R"({"keys": [{"key": "K", "type": "ghost", "path": "x"}]})"};
    for (const std::string& bundle : bundles) catalogs.push_back(R"({"bundles": [)" + bundle + "]}");
    for (const std::string& catalog : catalogs) {
        Files::Write("packed/served/bad.json", catalog);
        complaints.clear();
        EXPECT_FALSE(Wait(Content::LoadCatalog("bad.json"))) << catalog;
        ASSERT_EQ(complaints.size(), 2u) << catalog; // what is wrong where, and who asked
        EXPECT_NE(complaints[0].find("/content/bad.json"), std::string::npos) << complaints[0];
    }
}

} // namespace engine
