#include "engine/content/Content.h"

#include "engine/app/App.h"
#include "engine/content/BundleCache.h"
#include "engine/content/ContentState.h"
#include "engine/data/Digest.h"
#include "engine/data/Files.h"
#include "engine/data/Log.h"
#include "engine/render/Renderer.h"
#include "engine/render/ImageDecodeJob.h"
#include "engine/time/FrameTurns.h"

#include <algorithm>
#include <map>
#include <set>

namespace engine {

std::function<std::string(const std::string&)> Content::rewriteUrl;
std::function<std::string(const std::string&, const std::string&)> Content::locateBundle;

namespace {

using State = std::shared_ptr<ContentOperation::State>;

constexpr float catalogTimeout = 10; // seconds
const std::string builtInCatalog = "catalog.json";

// The newest first: that of the start, number 0, may be from before an update, and nobody serves its bundles any more.
std::map<int, std::shared_ptr<const Catalog>, std::greater<>> catalogs;
int nextCatalog = 1;
std::set<int> oldCatalogs; // as an earlier run has kept them: their servers did not answer
ContentOperation start;

// Marks what Instantiate made, and keeps its template loaded for as long.
class ContentInstance : public Component {
public:
    std::any source;
};
const RegisterComponent<ContentInstance> contentInstance("ContentInstance");

Until Started() {
    if (!start.IsValid() || start.Status() == ContentStatus::Failed) // there may be a connection by now
        Content::Start(App::Options().backend.empty() ? "" : App::Options().backend + "/content/catalog.json");
    return Until([] { return start.IsDone(); });
}

// ---- catalogs ----

// Its server may have another address each time; what it serves is kept under the same name.
std::string firstServer;
std::string ServerOf(const std::string& url) {
    const size_t host = url.find("://");
    return host == std::string::npos ? "" : url.substr(0, url.find('/', host + 3));
}
std::string StoredName(const std::string& url) {
    const bool isAtFirstServer = !firstServer.empty() && url.starts_with(firstServer + "/");
    return "content/" + Md5(isAtFirstServer ? url.substr(firstServer.size()) : url) + ".json";
}

// Brings the catalog from its server or, when that cannot be, as it was the last time.
Routine FetchCatalog(std::string url, std::shared_ptr<const Catalog>& catalog, std::string& error) {
    const HttpCall call = Http::Send({.url = Content::RewrittenUrl(url), .timeout = catalogTimeout});
    co_await call;
    const HttpReply& reply = call.Reply();
    error = reply.error;
    if (reply.IsSuccess()) {
        catalog = Catalog::Read(reply.body, url);
        error = catalog ? "" : "the catalog " + url + " is broken";
        if (catalog) Files::Write(StoredName(url), reply.body);
    }
    if (catalog) co_return;
    if (const auto stored = Files::Read(StoredName(url))) catalog = Catalog::Read(*stored, url);
    if (catalog) LogWarning("The catalog ", url, " is used as it was before: ", error);
}

std::vector<ContentBundle> KnownBundles() {
    std::vector<ContentBundle> all;
    for (const auto& [number, catalog] : catalogs) all.insert(all.end(), catalog->bundles.begin(), catalog->bundles.end());
    return all;
}

Routine StartWith(State state, std::string url) {
    co_await NextFrame{};
    firstServer = ServerOf(url);
    std::shared_ptr<const Catalog> own, first;
    if (const auto text = AssetFiles::Exists(builtInCatalog) ? AssetFiles::Read(builtInCatalog) : nullptr) own = Catalog::Read(*text, url);
    std::vector<ContentBundle> present;
    for (const ContentBundle& bundle : own ? own->bundles : std::vector<ContentBundle>{})
        if (bundle.isBuiltIn) present.push_back(bundle);
    BundleCache::SetBuiltIn(present);

    std::string error = "there is no address of a catalog, and no built-in one";
    if (!url.empty()) co_await FetchCatalog(url, first, error);
    if (!first && own && !url.empty()) LogWarning("The built-in catalog is used instead of ", url, ": ", error);
    if (!first) first = own;
    if (state->isReleased) co_return;
    if (!first) co_return state->Fail(error);
    catalogs[0] = first;
    if (!url.empty() && !error.empty()) oldCatalogs.insert(0);
    if (first != own) BundleCache::ClearOlder(KnownBundles());
    state->Succeed();
}

Routine AddCatalog(State state, std::string place) {
    co_await Started();
    std::shared_ptr<const Catalog> catalog;
    std::string error;
    const std::string base = catalogs.contains(0) ? catalogs[0]->address : "";
    if (AssetFiles::Exists(place)) {
        catalog = Catalog::Read(*AssetFiles::Read(place), ResolveAddress(base, place));
        error = "the catalog is broken";
    } else {
        co_await FetchCatalog(ResolveAddress(base, place), catalog, error);
    }
    if (state->isReleased) co_return;
    if (!catalog) co_return state->Fail(error);
    catalogs[nextCatalog] = catalog;
    if (!AssetFiles::Exists(place) && !error.empty()) oldCatalogs.insert(nextCatalog);
    BundleCache::ClearOlder(KnownBundles());
    state->Succeed(nextCatalog++);
}

// For the next try, when a bundle cannot be had: those of old catalogs may have been replaced since.
Routine RenewCatalogs() {
    for (const int number : std::exchange(oldCatalogs, {})) {
        if (!catalogs.contains(number)) continue;
        std::shared_ptr<const Catalog> renewed;
        std::string error;
        co_await FetchCatalog(catalogs[number]->address, renewed, error);
        if (!error.empty()) oldCatalogs.insert(number);
        else if (catalogs.contains(number)) catalogs[number] = renewed;
    }
}

// ---- from keys to bundles ----

const ContentBundle* FindBundle(const std::string& name) {
    for (const auto& [number, catalog] : catalogs)
        if (const ContentBundle* bundle = catalog->FindBundle(name)) return bundle;
    return nullptr;
}

// Adds a bundle and all that it needs, once each.
void Gather(const std::string& name, std::vector<ContentBundle>& bundles, std::string& error) {
    if (name.empty() || std::any_of(bundles.begin(), bundles.end(), [&](const ContentBundle& known) { return known.name == name; })) return;
    const ContentBundle* bundle = FindBundle(name);
    if (!bundle) {
        error = "no catalog describes the bundle \"" + name + "\"";
        return;
    }
    bundles.push_back(*bundle);
    for (const std::string& needed : bundle->needs) Gather(needed, bundles, error);
}

std::vector<ContentBundle> BundlesOf(const std::vector<ContentLocation>& locations, std::string& error) {
    std::vector<ContentBundle> bundles;
    for (const ContentLocation& location : locations) Gather(location.bundle, bundles, error);
    return bundles;
}

std::vector<ContentLocation> FindAll(const std::vector<std::string>& keys, std::optional<ContentType> type, std::string& error) {
    std::vector<ContentLocation> all;
    std::string unknown;
    for (const std::string& key : keys) {
        const std::vector<ContentLocation> found = Content::KnownLocations(key, type);
        if (found.empty()) unknown += (unknown.empty() ? "\"" : ", \"") + key + "\"";
        for (const ContentLocation& location : found)
            if (std::find(all.begin(), all.end(), location) == all.end()) all.push_back(location);
    }
    if (all.empty() && !keys.empty()) error = "no catalog knows " + unknown;
    else if (!unknown.empty()) LogWarning("Content: no catalog knows ", unknown, ".");
    return all;
}

// ---- bringing bundles ----

ContentDownload Sum(const std::vector<std::shared_ptr<BundleCache::Fetch>>& fetches) {
    ContentDownload sum;
    for (const auto& fetch : fetches) {
        sum.total += fetch->bundle.size;
        sum.downloaded += fetch->Downloaded();
    }
    return sum;
}

Routine FetchMissing(State state, const std::vector<ContentBundle>& bundles, std::string& error) {
    std::vector<std::shared_ptr<BundleCache::Fetch>> fetches;
    for (const ContentBundle& bundle : bundles)
        if (!BundleCache::Has(bundle)) fetches.push_back(BundleCache::Get(bundle));
    if (fetches.empty()) co_return;
    state->download = [fetches] { return Sum(fetches); };
    const auto areDone = [fetches] { return std::all_of(fetches.begin(), fetches.end(), [](const auto& fetch) { return fetch->isDone; }); };
    co_await Until(areDone);
    for (const auto& fetch : fetches)
        if (!fetch->error.empty()) error = fetch->error;
    if (!error.empty()) RunRoutine(RenewCatalogs());
}

// Finds the asset and makes its bundles available.
Routine Provide(State state, ContentLocation& location, ContentType type, std::string& error) {
    co_await Started();
    if (location.path.empty()) {
        const std::vector<ContentLocation> found = Content::KnownLocations(location.key, type);
        if (found.empty()) {
            error = !start.HasSucceeded() ? start.Error() : std::string("no catalog knows a ") + NamesOf(type)[size_t(type)].name + " of this key";
            co_return;
        }
        location = found.front();
    }
    const std::vector<ContentBundle> bundles = BundlesOf({location}, error);
    // One that turns out to be damaged on the device is removed, and fetched once more.
    for (int attempt = 0; attempt < 2 && error.empty(); ++attempt) {
        co_await FetchMissing(state, bundles, error);
        if (!error.empty()) co_return;
        if (std::all_of(bundles.begin(), bundles.end(), BundleCache::Open)) co_return;
    }
    if (error.empty()) error = "its bundle cannot be opened";
}

// ---- operations ----

Routine LoadAsset(State state, ContentLocation location, ContentType type, std::any (*make)(const std::string&)) {
    std::string error;
    co_await Provide(state, location, type, error);
    if (!error.empty()) co_return state->Fail(error);
    if (!TryTakeFrameTurn()) co_await Until(&TryTakeFrameTurn);
    if (state->isReleased) co_return;
    std::any asset = make(location.path);
    if (asset.has_value()) state->Succeed(std::move(asset));
    else state->Fail("\"" + location.path + "\" cannot be used");
}

using Pictures = std::vector<std::shared_ptr<ImageDecodeJob>>;

// Those that a template names.
void BeginPictures(const Value& tree, Pictures& pictures) {
    if (const std::string text = tree.IsText() ? tree.ToText() : ""; text.ends_with(".png") || text.ends_with(".jpg"))
        if (auto picture = ImageDecodeJob::Begin(text)) pictures.push_back(std::move(picture));
    for (const Value& item : tree.Items()) BeginPictures(item, pictures);
    for (const Value::Member& member : tree.Entries()) BeginPictures(member.value, pictures);
}

using Place = std::function<void(SceneObject& made)>;

Routine MakeInstance(State state, std::string key, Ref<SceneObject> parent, bool hasParent, Place place) {
    ContentLocation location{key};
    std::string error;
    co_await Provide(state, location, ContentType::Template, error);
    if (!error.empty()) co_return state->Fail(error);
    if (!TryTakeFrameTurn()) co_await Until(&TryTakeFrameTurn);
    if (state->isReleased) co_return;
    const auto source = Template::Load(location.path);
    Pictures pictures;
    if (source && Renderer::IsRunning()) BeginPictures(source->Tree(), pictures); // nothing stands still otherwise
    const auto areDone = [&pictures] { return std::ranges::all_of(pictures, &ImageDecodeJob::IsDone); };
    if (!areDone()) co_await Until(areDone);
    if (state->isReleased) co_return;
    if (hasParent && !parent) co_return state->Fail("its parent is gone");
    Ref<SceneObject> instance;
    if (source) {
        const World::ConstructionScope construction;
        instance = source->Instantiate(parent.Get());
        if (instance) {
            instance->Add<ContentInstance>().source = source;
            if (place) place(*instance);
        }
    }
    if (!source || !instance) co_return state->Fail("\"" + location.path + "\" cannot be used");
    state->giveBack = [](const std::any& result) { World::Destroy(std::any_cast<Ref<SceneObject>>(result).Get()); };
    state->Succeed(instance);
}

Routine BringScene(State state, std::string key, SceneMode mode) {
    ContentLocation location{key};
    std::string error;
    co_await Provide(state, location, ContentType::Scene, error);
    if (!error.empty()) co_return state->Fail(error);
    if (state->isReleased) co_return;
    const SceneLoad load = SceneLoading::LoadInBackground(location.path, mode);
    co_await load;
    if (load.Result()) state->Succeed(Ref<Scene>(load.Result()));
    else state->Fail("\"" + location.path + "\" cannot be used");
}

// Waits for the catalogs and finds what the keys stand for; then `work` goes on with the bundles.
template <class Work> Routine WithLocations(State state, std::vector<std::string> keys, std::optional<ContentType> type, Work work) {
    co_await Started();
    std::string error = start.HasSucceeded() ? "" : start.Error();
    const std::vector<ContentLocation> locations = error.empty() ? FindAll(keys, type, error) : std::vector<ContentLocation>{};
    const std::vector<ContentBundle> bundles = BundlesOf(locations, error);
    if (error.empty()) work(locations, bundles);
    else state->Fail(error);
}

Routine DownloadAll(State state, std::vector<ContentBundle> bundles) {
    std::string error;
    co_await FetchMissing(state, bundles, error);
    if (error.empty()) state->Succeed();
    else state->Fail(error);
}

std::string Listed(const std::vector<std::string>& keys) {
    std::string text = keys.empty() ? "no keys" : "\"" + keys.front() + "\"";
    if (keys.size() > 1) text += " and " + std::to_string(keys.size() - 1) + " more";
    return text;
}

} // namespace

// ---- catalogs ----

ContentOperation Content::Start(const std::string& catalogUrl) {
    const State state = NewContentOperation("the first catalog");
    start = ContentOperation(state);
    RunRoutine(StartWith(state, catalogUrl));
    return start;
}

ContentHandle<int> Content::LoadCatalog(const std::string& urlOrPath) {
    const State state = NewContentOperation("the catalog \"" + urlOrPath + "\"");
    state->giveBack = [](const std::any& number) { RemoveCatalog(std::any_cast<int>(number)); };
    RunRoutine(AddCatalog(state, urlOrPath));
    return ContentHandle<int>(state);
}

void Content::RemoveCatalog(int catalog) {
    if (catalog != 0) catalogs.erase(catalog);
}

std::vector<ContentLocation> Content::KnownLocations(const std::string& key, std::optional<ContentType> type) {
    std::vector<ContentLocation> found;
    for (const auto& [number, catalog] : catalogs)
        for (const ContentLocation& location : catalog->keys)
            if (location.key == key && (!type || location.type == *type) && std::find(found.begin(), found.end(), location) == found.end())
                found.push_back(location);
    return found;
}

std::vector<std::string> Content::BundlesOf(const ContentLocation& location) {
    std::string error;
    std::vector<std::string> names;
    for (const ContentBundle& bundle : engine::BundlesOf({location}, error)) names.push_back(bundle.name);
    return names;
}

// ---- assets and scenes ----

ContentOperation Content::LoadAny(const ContentLocation& location, ContentType type, std::any (*make)(const std::string&)) {
    const State state = NewContentOperation("\"" + location.key + "\"");
    RunRoutine(LoadAsset(state, location, type, make));
    return ContentOperation(state);
}

ContentHandle<Ref<SceneObject>> Content::Instantiate(const std::string& key, SceneObject* parent, SceneObject::KeepPose keep) {
    const State state = NewContentOperation("\"" + key + "\"");
    Place place;
    if (keep == SceneObject::KeepPose::World && parent)
        place = [](SceneObject& made) { // its own pose is meant in the world
            SceneObject* above = made.Parent();
            made.SetParent(nullptr, SceneObject::KeepPose::Local);
            made.SetParent(above, SceneObject::KeepPose::World);
        };
    RunRoutine(MakeInstance(state, key, parent, parent != nullptr, place));
    return ContentHandle<Ref<SceneObject>>(state);
}

ContentHandle<Ref<SceneObject>> Content::Instantiate(const std::string& key, Vector3 position, const Quaternion& rotation, SceneObject* parent) {
    const State state = NewContentOperation("\"" + key + "\"");
    const Place place = [position, rotation](SceneObject& made) { made.transform.SetPose(position, rotation); };
    RunRoutine(MakeInstance(state, key, parent, parent != nullptr, place));
    return ContentHandle<Ref<SceneObject>>(state);
}

bool Content::ReleaseInstance(SceneObject* object) {
    if (!object || !object->Get<ContentInstance>()) return false;
    World::Destroy(object);
    return true;
}

ContentHandle<Ref<Scene>> Content::LoadScene(const std::string& key, SceneMode mode) {
    const State state = NewContentOperation("the scene \"" + key + "\"");
    RunRoutine(BringScene(state, key, mode));
    return ContentHandle<Ref<Scene>>(state);
}

// ---- what keys need ----

ContentHandle<std::vector<ContentLocation>> Content::FindLocations(const std::vector<std::string>& keys, std::optional<ContentType> type) {
    const State state = NewContentOperation(Listed(keys));
    RunRoutine(WithLocations(state, keys, type, [state](const auto& locations, const auto&) { state->Succeed(locations); }));
    return ContentHandle<std::vector<ContentLocation>>(state);
}

ContentHandle<int64_t> Content::DownloadSize(const std::vector<std::string>& keys) {
    const State state = NewContentOperation(Listed(keys));
    RunRoutine(WithLocations(state, keys, {}, [state](const auto&, const std::vector<ContentBundle>& bundles) {
        int64_t missing = 0;
        for (const ContentBundle& bundle : bundles)
            if (!BundleCache::Has(bundle)) missing += bundle.size;
        state->Succeed(missing);
    }));
    return ContentHandle<int64_t>(state);
}

ContentOperation Content::Download(const std::vector<std::string>& keys) {
    const State state = NewContentOperation(Listed(keys));
    RunRoutine(WithLocations(state, keys, {}, [state](const auto&, const auto& bundles) { RunRoutine(DownloadAll(state, bundles)); }));
    return ContentOperation(state);
}

ContentOperation Content::WhenAll(const std::vector<ContentOperation>& operations) {
    const State state = NewContentOperation("a group of " + std::to_string(operations.size()));
    state->download = [operations] {
        ContentDownload sum;
        for (const ContentOperation& operation : operations) {
            const ContentDownload part = operation.Download();
            sum.total += part.total;
            sum.downloaded += part.downloaded;
        }
        return sum;
    };
    RunRoutine([](State state, std::vector<ContentOperation> operations) -> Routine {
        for (const ContentOperation& operation : operations)
            if (!operation.IsDone()) co_await operation;
        co_await NextFrame{};
        const auto failed = std::find_if(operations.begin(), operations.end(), [](const auto& operation) { return !operation.HasSucceeded(); });
        if (failed == operations.end()) state->Succeed();
        else state->Fail(failed->Error());
    }(state, operations));
    return ContentOperation(state);
}

// ---- what is kept on the device ----

ContentOperation Content::ClearDownloads(const std::string& key) {
    const State state = NewContentOperation("\"" + key + "\"");
    RunRoutine(WithLocations(state, {key}, {}, [state](const auto&, const std::vector<ContentBundle>& bundles) {
        for (const ContentBundle& bundle : bundles) ClearBundle(bundle.name);
        state->Succeed();
    }));
    return ContentOperation(state);
}

ContentOperation Content::ClearUnused() {
    const State state = NewContentOperation("clearing unused bundles");
    RunRoutine([](State state) -> Routine {
        co_await Started();
        if (!start.HasSucceeded()) co_return state->Fail(start.Error()); // nothing would count as used
        BundleCache::ClearOthers(KnownBundles());
        state->Succeed();
    }(state));
    return ContentOperation(state);
}

bool Content::ClearBundle(const std::string& name) { return BundleCache::Clear(name); }

void Content::Reset() {
    catalogs.clear();
    oldCatalogs.clear();
    firstServer.clear();
    start = {};
    rewriteUrl = nullptr;
    locateBundle = nullptr;
    BundleCache::Reset();
}

} // namespace engine
