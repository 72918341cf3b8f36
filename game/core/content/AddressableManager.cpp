#include "game/core/content/AddressableManager.h"

#include "engine/ui/Sprite.h"
#include "game/core/GameManager.h"

namespace zento {

static const RegisterComponent<AddressableManager> addressableManager("AddressableManager");

void AddressableManager::Created() {
    if (!RegisterSingleton(*this, instance)) return;
    object.name = "AddressableManager";
    CachedAddressables.clear();
    Content::rewriteUrl = &GameManager::EditWebRequestURL;
    if (GameManager::instance) LoadCustomCacheList();
}

void AddressableManager::Destroyed() {
    if (instance.Get() == this) SaveCustomCacheList();
}

void AddressableManager::ApplicationPaused(bool paused) {
    if (paused) SaveCustomCacheList(); // the system may end the program in the background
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

static auto Telling(AddressableManager::Instantiated outputVal) {
    return [outputVal = std::move(outputVal)](const InstanceHandle& done) {
        if (outputVal) outputVal(done.HasSucceeded(), done.Result());
    };
}

void AddressableManager::InstantiateAsyncGO(const std::string& assetKey, Instantiated outputVal, SceneObject* parent, bool inWorldSpace, bool trackHandle) {
    InstantiateAsyncHandler(assetKey, parent, inWorldSpace, trackHandle).WhenDone(Telling(std::move(outputVal)));
}

void AddressableManager::InstantiateAsyncGO(const std::string& assetKey, Vector3 position, const Quaternion& rotation, Instantiated outputVal,
                                            SceneObject* parent, bool trackHandle) {
    InstantiateAsyncHandler(assetKey, position, rotation, parent, trackHandle).WhenDone(Telling(std::move(outputVal)));
}

void AddressableManager::InstantiateAsyncGO(const Object* owner, const std::string& assetKey, Instantiated outputVal, SceneObject* parent, bool inWorldSpace) {
    InstantiateAsyncHandler(assetKey, parent, inWorldSpace).WhenDone(owner, Telling(std::move(outputVal)));
}

// ---- releases ----

void AddressableManager::ReleaseInstance(SceneObject* object) { Content::ReleaseInstance(object); }
void AddressableManager::Release(const ContentOperation& handle) { handle.Release(); }
void AddressableManager::RemoveResourceLocator(int catalog) { Content::RemoveCatalog(catalog); }

// ---- scenes, catalogs, sizes, downloads ----

namespace {

// Passes on a progress that has grown by more than a tenth.
class Reporter {
public:
    explicit Reporter(AddressableManager::Progress progress) : progress(std::move(progress)) {}
    void Report(int64_t total, const ContentDownload& now) {
        if (last * 1.1f >= now.fraction) return;
        last = now.fraction;
        if (progress) progress(total, now.downloaded, now.fraction);
    }

private:
    AddressableManager::Progress progress;
    float last = 0;
};

} // namespace

void AddressableManager::LoadScene(const std::string& sceneKey, std::function<void(Scene&)> onSuccess, Progress currentProgress, Failed onFail,
                                   bool isAdditive) {
    StartRoutine(LoadSceneRoutine(sceneKey, std::move(onSuccess), std::move(currentProgress), std::move(onFail), isAdditive));
}

Routine AddressableManager::LoadSceneRoutine(std::string sceneKey, std::function<void(Scene&)> onSuccess, Progress currentProgress, Failed onFail,
                                             bool isAdditive) {
    const auto load = Content::LoadScene(sceneKey, isAdditive ? SceneMode::Additive : SceneMode::Single);
    Reporter reporter(std::move(currentProgress));
    while (!load.IsDone()) {
        const ContentDownload now = load.Download();
        reporter.Report(now.total, now);
        co_await NextFrame();
    }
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
    const auto query = Content::DownloadSize(assetKeys);
    co_await query;
    const int64_t size = query.HasSucceeded() ? query.Result() : -1;
    query.Release();
    if (onSuccess) onSuccess(size);
}

ContentOperation AddressableManager::DownloadDependenciesHandler(const std::vector<std::string>& assetKeys) { return Content::Download(assetKeys); }

void AddressableManager::DownloadDependencies(const std::vector<std::string>& assetKeys, Action onSuccess, Progress onChangeProgress, Failed onFail) {
    StartRoutine(DownloadRoutine(assetKeys, std::move(onSuccess), std::move(onChangeProgress), std::move(onFail)));
}

Routine AddressableManager::DownloadRoutine(std::vector<std::string> assetKeys, Action onSuccess, Progress onChangeProgress, Failed onFail) {
    int64_t size = -1;
    const std::function<void(int64_t)> keep = [&size](int64_t found) { size = found; };
    co_await GetFileSize(assetKeys, keep);
    bool isSuccess = size == 0;
    if (size > 0) {
        const ContentOperation download = DownloadDependenciesHandler(assetKeys);
        Reporter reporter(std::move(onChangeProgress));
        while (!download.IsDone()) {
            reporter.Report(size, download.Download());
            co_await NextFrame();
        }
        isSuccess = download.HasSucceeded();
        download.Release();
    }
    if (isSuccess && onSuccess) onSuccess();
    if (!isSuccess && onFail) onFail(downloadFailed);
}

ContentOperation AddressableManager::GetGroupResourceList(const std::vector<ContentOperation>& handles) { return Content::WhenAll(handles); }

std::string AddressableManager::SizeToString(int64_t size) {
    static constexpr const char* units[] = {" B", " KB", " MB", " GB", " TB", " PB", " EB"};
    uint64_t number = size < 0 ? 0 - uint64_t(size) : uint64_t(size);
    int unit = 0;
    for (; number >= 1024; number /= 1024) ++unit;
    return (size < 0 ? "-" : "") + std::to_string(number) + units[unit];
}

// ---- sprites that are shared by key ----

void AddressableManager::GetSpriteActionForKey(const std::string& key, SpriteAction imgAction, const Object* owner) {
    const auto known = anySpriteHandlerDic.find(key);
    if (known != anySpriteHandlerDic.end() && known->second.handle.IsDone()) {
        const SpriteHandle handle = known->second.handle; // the action may release the key
        if (imgAction) imgAction(handle);
        return;
    }
    SharedSprite& shared = anySpriteHandlerDic[key];
    if (known == anySpriteHandlerDic.end()) shared.handle = LoadAssetHandler<Sprite>(key);
    if (!imgAction) return;
    const Ref<Object> asker = const_cast<Object*>(owner);
    const int id = shared.handle.WhenDone([imgAction = std::move(imgAction), asker, isOwned = owner != nullptr](const SpriteHandle& done) {
        if (asker || !isOwned) imgAction(done);
    });
    shared.waiting.emplace_back(owner, id);
}

void AddressableManager::RemoveSpriteActionForKey(const std::string& key, const Object* owner) {
    const auto known = anySpriteHandlerDic.find(key);
    if (known == anySpriteHandlerDic.end()) return;
    std::erase_if(known->second.waiting, [&](const auto& waiting) {
        if (waiting.first != owner) return false;
        known->second.handle.RemoveCallback(waiting.second);
        return true;
    });
}

void AddressableManager::ReleaseKey(const std::string& key) {
    const auto known = anySpriteHandlerDic.find(key);
    if (known == anySpriteHandlerDic.end()) return;
    known->second.handle.Release();
    anySpriteHandlerDic.erase(known);
}

} // namespace zento
