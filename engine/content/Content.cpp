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

// Most public functions start a routine. At its end, the routine calls `Succeed` or `Fail` on the state of the operation.
// Routines can't return values. Some of them write their result to a reference parameter, and the caller waits for them with co_await.
namespace engine {

std::function<std::string(const std::string&)> Content::rewriteUrl;
std::function<std::string(const std::string&, const std::string&)> Content::locateBundle;

namespace {

using State = std::shared_ptr<ContentOperation::State>;

constexpr float catalogTimeout = 10; // seconds
const std::string builtInCatalogPath = "catalog.json";
constexpr int firstCatalogId = 0;

// All loaded catalogs by id. The newest catalog has the highest id and is searched first. The catalog with `firstCatalogId` is searched last: it can
// be an old copy, whose bundles are no longer on the server.
std::map<int, std::shared_ptr<const Catalog>, std::greater<>> catalogs;
int nextCatalogId = firstCatalogId + 1;
ContentOperation startOperation; // loads the first catalog

// Ids of the catalogs whose latest version could not be downloaded. Older copies of them are used.
std::set<int> possiblyOutdatedCatalogs;

// Marks objects that `Content::Instantiate` has created, and keeps their template in memory.
class ContentInstance : public Component {
public:
    std::any source;
};
const RegisterComponent<ContentInstance> contentInstance("ContentInstance");

// Starts to load the first catalog, unless it is loaded or being loaded. `co_await StartIfNeeded();` also waits for the end of loading.
Until StartIfNeeded() {
    const bool mustStart = !startOperation.IsValid() || startOperation.Status() == ContentStatus::Failed;
    if (mustStart) {
        const std::string& backend = App::Options().backend;
        Content::Start(backend.empty() ? "" : backend + "/content/catalog.json");
    }
    return Until([] { return startOperation.IsDone(); });
}

// ---- catalogs ----

std::string firstServer; // server of the first catalog, such as "https://example.com:8080"

std::string ServerOf(const std::string& url) {
    const size_t schemeEnd = url.find("://");
    if (schemeEnd == std::string::npos) return {};
    return url.substr(0, url.find('/', schemeEnd + 3));
}

// Returns the name of the file in which a catalog is saved for later runs. For catalogs from the first server, the name doesn't depend on the
// server's address: the address can be different in each run.
std::string SavedCatalogName(const std::string& url) {
    const bool isFromFirstServer = !firstServer.empty() && url.starts_with(firstServer + "/");
    return "content/" + Md5(isFromFirstServer ? url.substr(firstServer.size()) : url) + ".json";
}

struct CatalogDownload {
    std::shared_ptr<const Catalog> catalog; // from the server, or else as an earlier run has saved it; null if there is neither
    std::string error;                      // why the server's catalog can't be used; empty if it is used
};

Routine DownloadCatalog(std::string url, CatalogDownload& result) {
    const HttpCall call = Http::Send({.url = Content::RewrittenUrl(url), .timeout = catalogTimeout});
    co_await call;
    const HttpReply& reply = call.Reply();
    result.error = reply.error;
    if (reply.IsSuccess()) {
        result.catalog = Catalog::Read(reply.body, url);
        if (result.catalog) Files::Write(SavedCatalogName(url), reply.body);
        else result.error = "the catalog " + url + " is broken";
    }
    if (result.catalog) co_return;

    const auto savedCatalog = Files::Read(SavedCatalogName(url));
    if (savedCatalog) result.catalog = Catalog::Read(*savedCatalog, url);
    if (result.catalog) LogWarning("The catalog ", url, " is used as it was before: ", result.error);
}

std::vector<ContentBundle> BundlesOfAllCatalogs() {
    std::vector<ContentBundle> bundles;
    for (const auto& [id, catalog] : catalogs) bundles.insert(bundles.end(), catalog->bundles.begin(), catalog->bundles.end());
    return bundles;
}

// Reads a catalog from the built-in files. Returns null if there is no such file, or if it can't be read.
std::shared_ptr<const Catalog> ReadBuiltInCatalog(const std::string& path, const std::string& url) {
    const auto json = AssetFiles::Read(path);
    return json ? Catalog::Read(*json, url) : nullptr;
}

std::vector<ContentBundle> BuiltInBundlesOf(const Catalog& catalog) {
    std::vector<ContentBundle> bundles;
    for (const ContentBundle& bundle : catalog.bundles)
        if (bundle.isBuiltIn) bundles.push_back(bundle);
    return bundles;
}

Routine LoadFirstCatalog(State state, std::string url) {
    co_await NextFrame{};
    firstServer = ServerOf(url);
    const std::shared_ptr<const Catalog> builtInCatalog = ReadBuiltInCatalog(builtInCatalogPath, url);
    BundleCache::SetBuiltInBundles(builtInCatalog ? BuiltInBundlesOf(*builtInCatalog) : std::vector<ContentBundle>());

    CatalogDownload download;
    if (!url.empty()) co_await DownloadCatalog(url, download);
    const bool usesBuiltInCatalog = !download.catalog && builtInCatalog;
    if (usesBuiltInCatalog && !url.empty()) LogWarning("The built-in catalog is used instead of ", url, ": ", download.error);
    if (state->isReleased) co_return;

    const std::shared_ptr<const Catalog> catalog = usesBuiltInCatalog ? builtInCatalog : download.catalog;
    if (!catalog) {
        const std::string reason = url.empty() ? "there is no address of a catalog, and no built-in one" : download.error;
        co_return state->Fail(reason);
    }
    catalogs[firstCatalogId] = catalog;
    if (!download.error.empty()) possiblyOutdatedCatalogs.insert(firstCatalogId);
    if (!usesBuiltInCatalog) BundleCache::DeleteOtherVersions(BundlesOfAllCatalogs());
    state->Succeed();
}

Routine LoadFurtherCatalog(State state, std::string urlOrPath) {
    co_await StartIfNeeded();
    const std::string firstUrl = catalogs.contains(firstCatalogId) ? catalogs[firstCatalogId]->url : "";
    const std::string url = ResolveUrl(firstUrl, urlOrPath);
    const bool isBuiltIn = AssetFiles::Exists(urlOrPath);

    CatalogDownload download;
    if (isBuiltIn) download.catalog = ReadBuiltInCatalog(urlOrPath, url);
    else co_await DownloadCatalog(url, download);
    if (state->isReleased) co_return;
    if (!download.catalog) {
        const std::string reason = isBuiltIn ? "the catalog is broken" : download.error;
        co_return state->Fail(reason);
    }

    const int id = nextCatalogId++;
    catalogs[id] = download.catalog;
    if (!download.error.empty()) possiblyOutdatedCatalogs.insert(id);
    BundleCache::DeleteOtherVersions(BundlesOfAllCatalogs());
    state->Succeed(id);
}

// Tries again to download the catalogs that are only available as old copies. Called when a bundle can't be downloaded: if the server has replaced
// the bundle, only the new catalog knows the new version. The next attempt to load the asset uses the new catalog.
Routine UpdateOutdatedCatalogs() {
    const std::set<int> outdatedCatalogs = std::exchange(possiblyOutdatedCatalogs, {});
    for (const int id : outdatedCatalogs) {
        if (!catalogs.contains(id)) continue;
        CatalogDownload download;
        co_await DownloadCatalog(catalogs[id]->url, download);
        if (!download.error.empty()) possiblyOutdatedCatalogs.insert(id);
        else if (catalogs.contains(id)) catalogs[id] = download.catalog;
    }
}

// ---- from keys to bundles ----

const ContentBundle* FindBundle(const std::string& name) {
    for (const auto& [id, catalog] : catalogs)
        if (const ContentBundle* bundle = catalog->FindBundle(name)) return bundle;
    return nullptr;
}

struct NeededBundles {
    std::vector<ContentBundle> bundles; // without duplicates
    std::string error;                  // empty if all bundles were found in the catalogs
};

// Adds a bundle and the bundles that its assets refer to. Does nothing if the name is empty, which means that the asset is built in.
void AddWithDependencies(const std::string& bundleName, NeededBundles& needed) {
    if (bundleName.empty()) return;
    const auto hasSameName = [&](const ContentBundle& bundle) { return bundle.name == bundleName; };
    const bool isAlreadyAdded = std::any_of(needed.bundles.begin(), needed.bundles.end(), hasSameName);
    if (isAlreadyAdded) return;
    const ContentBundle* bundle = FindBundle(bundleName);
    if (!bundle) {
        needed.error = "no catalog describes the bundle \"" + bundleName + "\"";
        return;
    }
    needed.bundles.push_back(*bundle);
    for (const std::string& dependency : bundle->dependencies) AddWithDependencies(dependency, needed);
}

NeededBundles FindNeededBundles(const std::vector<ContentLocation>& locations) {
    NeededBundles needed;
    for (const ContentLocation& location : locations) AddWithDependencies(location.bundle, needed);
    return needed;
}

constexpr std::optional<ContentType> anyType;

// The assets with certain keys, and everything that has to be downloaded for them.
struct FoundContent {
    std::vector<ContentLocation> locations;
    std::vector<ContentBundle> bundles;
    std::string error; // empty if everything was found
};

FoundContent FindInLoadedCatalogs(const std::vector<std::string>& keys, std::optional<ContentType> type) {
    FoundContent content;
    std::string unknownKeys;
    for (const std::string& key : keys) {
        const std::vector<ContentLocation> found = Content::KnownLocations(key, type);
        if (found.empty()) {
            if (!unknownKeys.empty()) unknownKeys += ", ";
            unknownKeys += "\"" + key + "\"";
        }
        for (const ContentLocation& location : found) {
            const bool isNew = std::find(content.locations.begin(), content.locations.end(), location) == content.locations.end();
            if (isNew) content.locations.push_back(location);
        }
    }
    if (content.locations.empty() && !keys.empty()) {
        content.error = "no catalog knows " + unknownKeys;
        return content;
    }
    if (!unknownKeys.empty()) LogWarning("Content: no catalog knows ", unknownKeys, ".");

    const NeededBundles needed = FindNeededBundles(content.locations);
    content.bundles = needed.bundles;
    content.error = needed.error;
    return content;
}

// Waits for the first catalog before it looks for the keys.
Routine WaitAndFindContent(std::vector<std::string> keys, std::optional<ContentType> type, FoundContent& result) {
    co_await StartIfNeeded();
    if (startOperation.HasSucceeded()) result = FindInLoadedCatalogs(keys, type);
    else result.error = startOperation.Error();
}

// ---- downloading bundles ----

using BundleDownloads = std::vector<std::shared_ptr<BundleCache::Download>>;

bool AreAllDone(const BundleDownloads& downloads) {
    return std::all_of(downloads.begin(), downloads.end(), [](const auto& download) { return download->isDone; });
}

ContentDownload TotalProgress(const BundleDownloads& downloads) {
    ContentDownload progress;
    for (const auto& download : downloads) {
        progress.total += download->bundle.size;
        progress.downloaded += download->DownloadedBytes();
    }
    return progress;
}

// Downloads the bundles that are not on the device yet. If a download fails, sets `error`.
Routine DownloadMissingBundles(State state, const std::vector<ContentBundle>& bundles, std::string& error) {
    BundleDownloads downloads;
    for (const ContentBundle& bundle : bundles)
        if (!BundleCache::Has(bundle)) downloads.push_back(BundleCache::StartDownload(bundle));
    if (downloads.empty()) co_return;

    state->getDownload = [downloads] { return TotalProgress(downloads); };
    const auto areAllDone = [downloads] { return AreAllDone(downloads); };
    co_await Until(areAllDone);
    for (const auto& download : downloads)
        if (!download->error.empty()) error = download->error;
    if (!error.empty()) RunRoutine(UpdateOutdatedCatalogs());
}

// Says why no asset of this type was found.
std::string DescribeMissingAsset(ContentType type) {
    if (!startOperation.HasSucceeded()) return startOperation.Error();
    const std::string typeName = NamesOf(type)[size_t(type)].name;
    return "no catalog knows a " + typeName + " of this key";
}

// Finds an asset, and downloads and opens the bundles that it needs. If the location only has a key, fills in the other values. If the asset can't
// be made available, sets `error`.
Routine MakeAssetAvailable(State state, ContentLocation& location, ContentType type, std::string& error) {
    co_await StartIfNeeded();
    if (location.path.empty()) {
        const std::vector<ContentLocation> found = Content::KnownLocations(location.key, type);
        if (found.empty()) {
            error = DescribeMissingAsset(type);
            co_return;
        }
        location = found.front();
    }
    const NeededBundles needed = FindNeededBundles({location});
    error = needed.error;
    if (!error.empty()) co_return;

    // A bundle that is damaged is deleted when it is opened. The second attempt downloads it again.
    constexpr int maxAttempts = 2;
    for (int attempt = 1; attempt <= maxAttempts; ++attempt) {
        co_await DownloadMissingBundles(state, needed.bundles, error);
        if (!error.empty()) co_return;
        const bool areAllOpen = std::all_of(needed.bundles.begin(), needed.bundles.end(), &BundleCache::Open);
        if (areAllOpen) co_return;
    }
    error = "its bundle cannot be opened";
}

// ---- loading assets, objects and scenes ----

Routine LoadAssetRoutine(State state, ContentLocation location, ContentType type, std::any (*loadAsset)(const std::string&)) {
    std::string error;
    co_await MakeAssetAvailable(state, location, type, error);
    if (!error.empty()) co_return state->Fail(error);
    if (!TryTakeFrameTurn()) co_await Until(&TryTakeFrameTurn); // spreads the work over several frames
    if (state->isReleased) co_return;
    std::any asset = loadAsset(location.path);
    if (asset.has_value()) state->Succeed(std::move(asset));
    else state->Fail("\"" + location.path + "\" cannot be used");
}

using ImageDecodeJobs = std::vector<std::shared_ptr<ImageDecodeJob>>;

// Starts to decode all images that are mentioned in a template, on other threads.
void StartDecodingImages(const Value& templateTree, ImageDecodeJobs& jobs) {
    const std::string text = templateTree.IsText() ? templateTree.ToText() : "";
    const bool isImagePath = text.ends_with(".png") || text.ends_with(".jpg");
    if (isImagePath) {
        if (auto job = ImageDecodeJob::Begin(text)) jobs.push_back(std::move(job));
    }
    for (const Value& item : templateTree.Items()) StartDecodingImages(item, jobs);
    for (const Value::Member& member : templateTree.Entries()) StartDecodingImages(member.value, jobs);
}

using PoseSetter = std::function<void(SceneObject& instance)>;

// Returns null if the template can't be used.
Ref<SceneObject> CreateInstance(const std::shared_ptr<const Template>& source, SceneObject* parent, const PoseSetter& setPose) {
    // The components' `Created` functions run when this scope ends. The object then has its final pose.
    const World::ConstructionScope constructionScope;
    const Ref<SceneObject> instance = source->Instantiate(parent);
    if (!instance) return {};
    instance->Add<ContentInstance>().source = source;
    if (setPose) setPose(*instance);
    return instance;
}

// `hasParent` is true if the instance was requested with a parent. The parent can be destroyed while the routine waits.
Routine InstantiateRoutine(State state, std::string key, Ref<SceneObject> parent, bool hasParent, PoseSetter setPose) {
    ContentLocation location{key};
    std::string error;
    co_await MakeAssetAvailable(state, location, ContentType::Template, error);
    if (!error.empty()) co_return state->Fail(error);
    if (!TryTakeFrameTurn()) co_await Until(&TryTakeFrameTurn); // spreads the work over several frames
    if (state->isReleased) co_return;

    // Decode the images on other threads first. Otherwise they would be decoded while the instance is created, and the game would freeze for a moment.
    // The textures of the instance take their pixels from these jobs, so the jobs must exist until the instance has been created.
    const auto source = Template::Load(location.path);
    ImageDecodeJobs decodeJobs;
    if (source && Renderer::IsRunning()) StartDecodingImages(source->Tree(), decodeJobs);
    const auto areAllDecoded = [&decodeJobs] { return std::ranges::all_of(decodeJobs, &ImageDecodeJob::IsDone); };
    if (!areAllDecoded()) co_await Until(areAllDecoded);

    if (state->isReleased) co_return;
    if (hasParent && !parent) co_return state->Fail("its parent is gone");
    const Ref<SceneObject> instance = source ? CreateInstance(source, parent.Get(), setPose) : Ref<SceneObject>();
    if (!instance) co_return state->Fail("\"" + location.path + "\" cannot be used");
    state->onResultReleased = [](const std::any& result) { World::Destroy(std::any_cast<Ref<SceneObject>>(result).Get()); };
    state->Succeed(instance);
}

Routine LoadSceneRoutine(State state, std::string key, SceneMode mode) {
    ContentLocation location{key};
    std::string error;
    co_await MakeAssetAvailable(state, location, ContentType::Scene, error);
    if (!error.empty()) co_return state->Fail(error);
    if (state->isReleased) co_return;
    const SceneLoadOperation load = SceneLoading::LoadInBackground(location.path, mode);
    co_await load;
    if (load.Result()) state->Succeed(Ref<Scene>(load.Result()));
    else state->Fail("\"" + location.path + "\" cannot be used");
}

// ---- other operations ----

Routine FindLocationsRoutine(State state, std::vector<std::string> keys, std::optional<ContentType> type) {
    FoundContent content;
    co_await WaitAndFindContent(keys, type, content);
    if (content.error.empty()) state->Succeed(content.locations);
    else state->Fail(content.error);
}

Routine DownloadSizeRoutine(State state, std::vector<std::string> keys) {
    FoundContent content;
    co_await WaitAndFindContent(keys, anyType, content);
    if (!content.error.empty()) co_return state->Fail(content.error);
    int64_t missingBytes = 0;
    for (const ContentBundle& bundle : content.bundles)
        if (!BundleCache::Has(bundle)) missingBytes += bundle.size;
    state->Succeed(missingBytes);
}

Routine DownloadBundlesRoutine(State state, std::vector<ContentBundle> bundles) {
    std::string error;
    co_await DownloadMissingBundles(state, bundles, error);
    if (error.empty()) state->Succeed();
    else state->Fail(error);
}

Routine DownloadRoutine(State state, std::vector<std::string> keys) {
    FoundContent content;
    co_await WaitAndFindContent(keys, anyType, content);
    if (!content.error.empty()) co_return state->Fail(content.error);
    // Wait for the bundles in a new routine. In each frame, routines continue in the order in which they were started. Operations that use the same
    // bundle therefore end in the order in which they began to wait for it.
    RunRoutine(DownloadBundlesRoutine(state, content.bundles));
}

Routine ClearDownloadsRoutine(State state, std::string key) {
    FoundContent content;
    const std::vector<std::string> keys{key};
    co_await WaitAndFindContent(keys, anyType, content);
    if (!content.error.empty()) co_return state->Fail(content.error);
    for (const ContentBundle& bundle : content.bundles) BundleCache::Delete(bundle.name);
    state->Succeed();
}

Routine ClearUnusedRoutine(State state) {
    co_await StartIfNeeded();
    // Without a catalog, every bundle would count as unused.
    if (!startOperation.HasSucceeded()) co_return state->Fail(startOperation.Error());
    BundleCache::DeleteAllExcept(BundlesOfAllCatalogs());
    state->Succeed();
}

Routine WhenAllRoutine(State state, std::vector<ContentOperation> operations) {
    for (const ContentOperation& operation : operations)
        if (!operation.IsDone()) co_await operation;
    co_await NextFrame{};
    const auto hasFailed = [](const ContentOperation& operation) { return !operation.HasSucceeded(); };
    const auto failedOperation = std::find_if(operations.begin(), operations.end(), hasFailed);
    if (failedOperation == operations.end()) state->Succeed();
    else state->Fail(failedOperation->Error());
}

// Describes keys in the log, for example: "CITY_NOON" and 2 more
std::string DescribeKeys(const std::vector<std::string>& keys) {
    if (keys.empty()) return "no keys";
    std::string text = "\"" + keys.front() + "\"";
    if (keys.size() > 1) text += " and " + std::to_string(keys.size() - 1) + " more";
    return text;
}

} // namespace

// ---- catalogs ----

ContentOperation Content::Start(const std::string& catalogUrl) {
    const State state = NewOperationState("the first catalog");
    startOperation = ContentOperation(state);
    RunRoutine(LoadFirstCatalog(state, catalogUrl));
    return startOperation;
}

ContentHandle<int> Content::LoadCatalog(const std::string& urlOrPath) {
    const State state = NewOperationState("the catalog \"" + urlOrPath + "\"");
    state->onResultReleased = [](const std::any& catalogId) { RemoveCatalog(std::any_cast<int>(catalogId)); };
    RunRoutine(LoadFurtherCatalog(state, urlOrPath));
    return ContentHandle<int>(state);
}

void Content::RemoveCatalog(int catalogId) {
    if (catalogId != firstCatalogId) catalogs.erase(catalogId);
}

// ---- assets ----

ContentOperation Content::StartLoading(const ContentLocation& location, ContentType type, std::any (*loadAsset)(const std::string&)) {
    const State state = NewOperationState("\"" + location.key + "\"");
    RunRoutine(LoadAssetRoutine(state, location, type, loadAsset));
    return ContentOperation(state);
}

// Moves the object so that its pose in the world becomes equal to its present local pose.
static void UseLocalPoseAsWorldPose(SceneObject& instance) {
    SceneObject* const parent = instance.Parent();
    instance.SetParent(nullptr, SceneObject::KeepPose::Local);
    instance.SetParent(parent, SceneObject::KeepPose::World);
}

ContentHandle<Ref<SceneObject>> Content::Instantiate(const std::string& key, SceneObject* parent, SceneObject::KeepPose keep) {
    const State state = NewOperationState("\"" + key + "\"");
    PoseSetter setPose;
    if (keep == SceneObject::KeepPose::World && parent) setPose = &UseLocalPoseAsWorldPose;
    RunRoutine(InstantiateRoutine(state, key, parent, parent != nullptr, setPose));
    return ContentHandle<Ref<SceneObject>>(state);
}

ContentHandle<Ref<SceneObject>> Content::Instantiate(const std::string& key, Vector3 position, const Quaternion& rotation, SceneObject* parent) {
    const State state = NewOperationState("\"" + key + "\"");
    const PoseSetter setPose = [position, rotation](SceneObject& instance) { instance.transform.SetPose(position, rotation); };
    RunRoutine(InstantiateRoutine(state, key, parent, parent != nullptr, setPose));
    return ContentHandle<Ref<SceneObject>>(state);
}

bool Content::ReleaseInstance(SceneObject* object) {
    const bool isInstance = object && object->Get<ContentInstance>();
    if (!isInstance) return false;
    World::Destroy(object);
    return true;
}

// ---- scenes ----

ContentHandle<Ref<Scene>> Content::LoadScene(const std::string& key, SceneMode mode) {
    const State state = NewOperationState("the scene \"" + key + "\"");
    RunRoutine(LoadSceneRoutine(state, key, mode));
    return ContentHandle<Ref<Scene>>(state);
}

// ---- downloads ----

ContentHandle<std::vector<ContentLocation>> Content::FindLocations(const std::vector<std::string>& keys, std::optional<ContentType> type) {
    const State state = NewOperationState(DescribeKeys(keys));
    RunRoutine(FindLocationsRoutine(state, keys, type));
    return ContentHandle<std::vector<ContentLocation>>(state);
}

std::vector<ContentLocation> Content::KnownLocations(const std::string& key, std::optional<ContentType> type) {
    std::vector<ContentLocation> found;
    for (const auto& [id, catalog] : catalogs) {
        for (const ContentLocation& location : catalog->keys) {
            const bool isWanted = location.key == key && (!type || location.type == *type);
            if (!isWanted) continue;
            const bool isNew = std::find(found.begin(), found.end(), location) == found.end();
            if (isNew) found.push_back(location);
        }
    }
    return found;
}

std::vector<std::string> Content::BundleNamesOf(const ContentLocation& location) {
    const NeededBundles needed = FindNeededBundles({location});
    std::vector<std::string> names;
    for (const ContentBundle& bundle : needed.bundles) names.push_back(bundle.name);
    return names;
}

ContentHandle<int64_t> Content::DownloadSize(const std::vector<std::string>& keys) {
    const State state = NewOperationState(DescribeKeys(keys));
    RunRoutine(DownloadSizeRoutine(state, keys));
    return ContentHandle<int64_t>(state);
}

ContentOperation Content::Download(const std::vector<std::string>& keys) {
    const State state = NewOperationState(DescribeKeys(keys));
    RunRoutine(DownloadRoutine(state, keys));
    return ContentOperation(state);
}

ContentOperation Content::WhenAll(const std::vector<ContentOperation>& operations) {
    const State state = NewOperationState("a group of " + std::to_string(operations.size()));
    state->getDownload = [operations] {
        ContentDownload progress;
        for (const ContentOperation& operation : operations) {
            const ContentDownload download = operation.Download();
            progress.total += download.total;
            progress.downloaded += download.downloaded;
        }
        return progress;
    };
    RunRoutine(WhenAllRoutine(state, operations));
    return ContentOperation(state);
}

// ---- deleting downloads ----

ContentOperation Content::ClearDownloads(const std::string& key) {
    const State state = NewOperationState("\"" + key + "\"");
    RunRoutine(ClearDownloadsRoutine(state, key));
    return ContentOperation(state);
}

ContentOperation Content::ClearUnused() {
    const State state = NewOperationState("clearing unused bundles");
    RunRoutine(ClearUnusedRoutine(state));
    return ContentOperation(state);
}

bool Content::ClearBundle(const std::string& name) { return BundleCache::Delete(name); }

void Content::Reset() {
    catalogs.clear();
    possiblyOutdatedCatalogs.clear();
    firstServer.clear();
    startOperation = {};
    rewriteUrl = nullptr;
    locateBundle = nullptr;
    BundleCache::Reset();
}

} // namespace engine
