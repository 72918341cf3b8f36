/*
 * Passes requests for scene objects, scenes, downloads and shared sprites on to Content, and
 * records the use of a key before it is instantiated or loaded. Work that takes several frames
 * runs in routines that wait for a Content handle, release it and then report through callbacks.
 * Shared sprites are kept in anySpriteHandlerDic with one handle for each key, so several objects
 * can wait for the same load. The records of used keys are saved when the game is paused and when
 * the registered instance is destroyed.
 */
#include "game/core/content/AddressableManager.h"

#include "engine/ui/Sprite.h"
#include "game/core/GameManager.h"

namespace zento {

static const RegisterComponent<AddressableManager> addressableManager("AddressableManager");

void AddressableManager::Created() {
    // If the registration fails, nothing below runs, so such an object doesn't replace the URL
    // function or load the records.
    if (!RegisterSingleton(*this, instance)) return;
    object.name = "AddressableManager";
    CachedAddressables.clear();
    Content::rewriteUrl = &GameManager::EditWebRequestURL;
    if (GameManager::instance) LoadCustomCacheList();
}

void AddressableManager::Destroyed() {
    // Another object that isn't the registered instance must not save, because its own list would
    // replace the records in the file.
    if (instance.Get() == this) SaveCustomCacheList();
}

void AddressableManager::ApplicationPaused(bool paused) {
    if (paused) SaveCustomCacheList(); // the device may end the game while it is in the background
}

// ---- scene objects ----

InstanceHandle AddressableManager::InstantiateAsyncHandler(const std::string& assetKey, SceneObject* parent, bool inWorldSpace, bool) {
    UpdateCachedAddressables(assetKey);
    return Content::Instantiate(assetKey, parent, inWorldSpace ? SceneObject::KeepPose::World : SceneObject::KeepPose::Local);
}

InstanceHandle AddressableManager::InstantiateAsyncHandler(const std::string& assetKey, Vector3 position, const Quaternion& rotation, SceneObject* parent,
                                                           bool) {
    UpdateCachedAddressables(assetKey);
    return Content::Instantiate(assetKey, position, rotation, parent);
}

// Turns a callback for the created object into a callback for the handle.
static auto ToHandleCallback(AddressableManager::Instantiated outputVal) {
    return [outputVal = std::move(outputVal)](const InstanceHandle& instance) {
        if (outputVal) outputVal(instance.HasSucceeded(), instance.Result());
    };
}

void AddressableManager::InstantiateAsyncGO(const std::string& assetKey, Instantiated outputVal, SceneObject* parent, bool inWorldSpace, bool trackHandle) {
    InstantiateAsyncHandler(assetKey, parent, inWorldSpace, trackHandle).WhenDone(ToHandleCallback(std::move(outputVal)));
}

void AddressableManager::InstantiateAsyncGO(const std::string& assetKey, Vector3 position, const Quaternion& rotation, Instantiated outputVal,
                                            SceneObject* parent, bool trackHandle) {
    InstantiateAsyncHandler(assetKey, position, rotation, parent, trackHandle).WhenDone(ToHandleCallback(std::move(outputVal)));
}

void AddressableManager::InstantiateAsyncGO(const Object* owner, const std::string& assetKey, Instantiated outputVal, SceneObject* parent, bool inWorldSpace) {
    InstantiateAsyncHandler(assetKey, parent, inWorldSpace).WhenDone(owner, ToHandleCallback(std::move(outputVal)));
}

// ---- releasing ----

void AddressableManager::ReleaseInstance(SceneObject* object) { Content::ReleaseInstance(object); }
void AddressableManager::Release(const ContentOperation& handle) { handle.Release(); }
void AddressableManager::RemoveResourceLocator(int catalog) { Content::RemoveCatalog(catalog); }

// ---- scenes, catalogs and downloads ----

namespace {

// Passes the progress of a download to a callback, but only if it has grown by more than 10 % since the last call.
class ProgressReporter {
public:
    explicit ProgressReporter(AddressableManager::Progress onProgress) : onProgress(std::move(onProgress)) {}
    void Report(int64_t totalBytes, const ContentDownload& download) {
        // The growth is relative to the last reported fraction. After a report at 0.5, the next
        // one needs more than 0.55. After one at 0.95 the limit is 1.045, so a report at 1.0 isn't
        // guaranteed, and the end must be taken from the success or failure callback.
        if (download.fraction <= lastFraction * 1.1f) return;
        lastFraction = download.fraction;
        if (onProgress) onProgress(totalBytes, download.downloaded, download.fraction);
    }

private:
    AddressableManager::Progress onProgress;
    float lastFraction = 0;
};

} // namespace

void AddressableManager::LoadScene(const std::string& sceneKey, std::function<void(Scene&)> onSuccess, Progress currentProgress, Failed onFail,
                                   bool isAdditive) {
    StartRoutine(LoadSceneRoutine(sceneKey, std::move(onSuccess), std::move(currentProgress), std::move(onFail), isAdditive));
}

// The parameters are values and not references, because the routine continues in later frames,
// when the caller's arguments may be gone.
Routine AddressableManager::LoadSceneRoutine(std::string sceneKey, std::function<void(Scene&)> onSuccess, Progress currentProgress, Failed onFail,
                                             bool isAdditive) {
    const auto load = Content::LoadScene(sceneKey, isAdditive ? SceneMode::Additive : SceneMode::Single);
    ProgressReporter reporter(std::move(currentProgress));
    while (!load.IsDone()) {
        const ContentDownload download = load.Download();
        reporter.Report(download.total, download);
        co_await NextFrame();
    }
    // The result must be read before the handle is released. Whether it refers to a scene then
    // decides between onSuccess and onFail.
    const Ref<Scene> scene = load.Result();
    load.Release();
    if (scene && onSuccess) onSuccess(*scene);
    if (!scene && onFail) onFail("Operation failed, Please try again!");
}

void AddressableManager::UnloadSceneAsync(Scene& scene) { Content::UnloadScene(scene); }

ContentHandle<int> AddressableManager::LoadSecendatoryContentCatalog(const std::string& secendatoryCatalogPath) {
    return Content::LoadCatalog(secendatoryCatalogPath);
}

Routine AddressableManager::GetFileSize(std::vector<std::string> assetKeys, std::function<void(int64_t)> onSuccess) {
    const auto sizeQuery = Content::DownloadSize(assetKeys);
    co_await sizeQuery;
    // A failed query gives -1, which keeps it apart from 0, the size when nothing is missing.
    // DownloadRoutine relies on this difference.
    const int64_t size = sizeQuery.HasSucceeded() ? sizeQuery.Result() : -1;
    sizeQuery.Release();
    if (onSuccess) onSuccess(size);
}

ContentOperation AddressableManager::DownloadDependenciesHandler(const std::vector<std::string>& assetKeys) { return Content::Download(assetKeys); }

void AddressableManager::DownloadDependencies(const std::vector<std::string>& assetKeys, Action onSuccess, Progress onChangeProgress, Failed onFail) {
    StartRoutine(DownloadRoutine(assetKeys, std::move(onSuccess), std::move(onChangeProgress), std::move(onFail)));
}

Routine AddressableManager::DownloadRoutine(std::vector<std::string> assetKeys, Action onSuccess, Progress onChangeProgress, Failed onFail) {
    int64_t size = -1;
    // Capturing `size` by reference works because this routine waits for GetFileSize to end, so
    // the variable still exists when the callback writes to it.
    const std::function<void(int64_t)> storeSize = [&size](int64_t missingBytes) { size = missingBytes; };
    co_await GetFileSize(assetKeys, storeSize);
    // With 0 bytes missing, this is already a success and no download starts. With -1 the download
    // is skipped too, but the routine ends in onFail.
    bool isSuccess = size == 0;
    if (size > 0) {
        const ContentOperation download = DownloadDependenciesHandler(assetKeys);
        ProgressReporter reporter(std::move(onChangeProgress));
        while (!download.IsDone()) {
            reporter.Report(size, download.Download());
            co_await NextFrame();
        }
        // The outcome is read before the release, because the handle must not be used after it.
        isSuccess = download.HasSucceeded();
        download.Release();
    }
    if (isSuccess && onSuccess) onSuccess();
    if (!isSuccess && onFail) onFail(downloadFailed);
}

ContentOperation AddressableManager::GetGroupResourceList(const std::vector<ContentOperation>& handles) { return Content::WhenAll(handles); }

std::string AddressableManager::SizeToString(int64_t size) {
    static constexpr const char* units[] = {" B", " KB", " MB", " GB", " TB", " PB", " EB"};
    uint64_t amount = size < 0 ? 0 - uint64_t(size) : uint64_t(size); // negating an int64_t could overflow
    int unit = 0;
    // Each division drops the remainder, so 1536 becomes "1 KB". The largest possible amount,
    // 2^63, is down to 8 after six divisions, so `unit` stops at " EB", the last entry.
    while (amount >= 1024) {
        amount /= 1024;
        ++unit;
    }
    return (size < 0 ? "-" : "") + std::to_string(amount) + units[unit];
}

// ---- sprites that several objects share ----

void AddressableManager::GetSpriteActionForKey(const std::string& key, SpriteAction imgAction, const Object* owner) {
    // Only the first request for a key starts a load and records its use. Later requests get the
    // same entry and share its handle, until ReleaseKey erases the entry.
    const auto [entry, isNew] = anySpriteHandlerDic.try_emplace(key);
    SharedSprite& sprite = entry->second;
    if (isNew) sprite.handle = LoadAssetHandler<Sprite>(key);
    if (!imgAction) return;
    // A load that an earlier request started and that has finished calls the action immediately,
    // and no callback is stored. IsDone doesn't mean success, so the action has to check the
    // handle itself.
    const bool wasLoadedBefore = !isNew && sprite.handle.IsDone();
    if (wasLoadedBefore) {
        const SpriteHandle handle = sprite.handle; // a copy, because the action can release the sprite
        imgAction(handle);
        return;
    }
    // `hasOwner` tells an owner that was destroyed from one that was null from the start. The
    // first case suppresses the action, while an action without an owner still runs.
    const auto callUnlessOwnerDestroyed = [imgAction = std::move(imgAction), owner = Ref<const Object>(owner),
                                           hasOwner = owner != nullptr](const SpriteHandle& handle) {
        if (owner || !hasOwner) imgAction(handle);
    };
    const int callbackId = sprite.handle.WhenDone(callUnlessOwnerDestroyed);
    // The owner's pointer is only compared later and never followed, so the entry may outlive the
    // owner.
    sprite.callbacks.emplace_back(owner, callbackId);
}

void AddressableManager::RemoveSpriteActionForKey(const std::string& key, const Object* owner) {
    const auto found = anySpriteHandlerDic.find(key);
    if (found == anySpriteHandlerDic.end()) return;
    SharedSprite& sprite = found->second;
    // The ids must go to the handle before the entries are erased, because the entries are what
    // links an owner to its ids. The sprite itself stays loaded, even if no callback is left.
    for (const auto& [callbackOwner, callbackId] : sprite.callbacks)
        if (callbackOwner == owner) sprite.handle.RemoveCallback(callbackId);
    std::erase_if(sprite.callbacks, [owner](const auto& callback) { return callback.first == owner; });
}

void AddressableManager::ReleaseKey(const std::string& key) {
    const auto found = anySpriteHandlerDic.find(key);
    if (found == anySpriteHandlerDic.end()) return;
    found->second.handle.Release();
    // Without the entry, the next request for this key counts as new and loads the sprite again.
    anySpriteHandlerDic.erase(found);
}

} // namespace zento
