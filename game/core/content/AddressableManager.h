#pragma once
#include "engine/content/Content.h"
#include "game/Game.h"
#include "game/core/content/AssetReference.h"
#include "game/core/content/CachedAddressableAssets.h"

#include <map>

namespace zento {

template <class T> using AssetHandle = ContentHandle<std::shared_ptr<const T>>;
using InstanceHandle = ContentHandle<Ref<SceneObject>>;

// The one way from the game to its content. It notes when each key was last used, so that what nobody uses any more
// can be removed from the device. What is loaded belongs to the caller until it is released, once.
class AddressableManager : public Component {
public:
    static inline Ref<AddressableManager> instance;
    static AddressableManager* Instance() { return instance; }

    using Progress = std::function<void(int64_t totalBytes, int64_t downloadedBytes, float percent)>;
    using Failed = std::function<void(const std::string& message)>;

    // ---- assets: T is Template, Texture, Sprite, Material, AudioClip or a described record ----
    template <class T> AssetHandle<T> LoadAssetHandler(const std::string& assetKey) {
        UpdateCachedAddressables(assetKey);
        return Content::Load<T>(assetKey);
    }
    template <class T> AssetHandle<T> LoadAssetHandler(const ContentLocation& assetLocation) {
        UpdateCachedAddressables(assetLocation.key);
        return Content::Load<T>(assetLocation);
    }
    template <class T> AssetHandle<T> LoadAssetHandler(const AssetReference& assetReference) { return LoadAssetHandler<T>(assetReference.RuntimeKey()); }
    // Their places only.
    template <class T> ContentHandle<std::vector<ContentLocation>> LoadMultipleAssetHandler(const std::vector<std::string>& assetKeys) {
        return Content::FindLocations(assetKeys, contentTypeOf<T>);
    }
    // Tells (true, asset), or (false, none) and releases the failed load.
    template <class T> void FetchAsset(const std::string& assetKey, std::function<void(bool, std::shared_ptr<const T>)> outputVal) {
        Deliver<T>(LoadAssetHandler<T>(assetKey), std::move(outputVal));
    }
    template <class T> void FetchAsset(const ContentLocation& assetLocation, std::function<void(bool, std::shared_ptr<const T>)> outputVal) {
        Deliver<T>(LoadAssetHandler<T>(assetLocation), std::move(outputVal));
    }
    template <class T> void FetchAsset(const AssetReference& assetReference, std::function<void(bool, std::shared_ptr<const T>)> outputVal) {
        Deliver<T>(LoadAssetHandler<T>(assetReference), std::move(outputVal));
    }
    // What comes when its owner has gone is released.
    template <class T, class Place> void FetchAsset(const Object* owner, const Place& place, std::function<void(bool, std::shared_ptr<const T>)> outputVal) {
        LoadAssetHandler<T>(place).WhenDone(owner, [outputVal = std::move(outputVal)](const AssetHandle<T>& done) { Tell<T>(done, outputVal); });
    }
    // All or nothing: on success the caller owns the handles.
    template <class T> using LocationsLoaded =
        std::function<void(bool isSuccess, const std::map<std::string, std::shared_ptr<const T>>& byKey, const std::vector<ContentOperation>& handles)>;
    template <class T> void LoadResourceLocations(const std::vector<std::string>& assetKeys, LocationsLoaded<T> outputVal) {
        StartRoutine(LoadAll<T>(assetKeys, std::move(outputVal)));
    }

    // ---- scene objects ----  (ReleaseInstance finds them with or without `trackHandle`)
    InstanceHandle InstantiateAsyncHandler(const std::string& assetKey, SceneObject* parent = nullptr, bool inWorldSpace = false, bool trackHandle = true);
    InstanceHandle InstantiateAsyncHandler(const std::string& assetKey, Vector3 position, const Quaternion& rotation, SceneObject* parent = nullptr,
                                           bool trackHandle = true);
    using Instantiated = std::function<void(bool isSuccess, SceneObject* object)>;
    void InstantiateAsyncGO(const std::string& assetKey, Instantiated outputVal, SceneObject* parent = nullptr, bool inWorldSpace = false,
                            bool trackHandle = true);
    void InstantiateAsyncGO(const std::string& assetKey, Vector3 position, const Quaternion& rotation, Instantiated outputVal, SceneObject* parent = nullptr,
                            bool trackHandle = true);
    void InstantiateAsyncGO(const Object* owner, const std::string& assetKey, Instantiated outputVal, SceneObject* parent = nullptr, bool inWorldSpace = false);

    // ---- releases ----
    void ReleaseInstance(SceneObject* object);
    void Release(const ContentOperation& handle);
    void RemoveResourceLocator(int catalog);

    // ---- scenes, catalogs, sizes, downloads ----
    void LoadScene(const std::string& sceneKey, std::function<void(Scene&)> onSuccess, Progress currentProgress, Failed onFail, bool isAdditive);
    void UnloadSceneAsync(Scene& scene);
    ContentHandle<int> LoadSecendatoryContentCatalog(const std::string& secendatoryCatalogPath);
    static inline const std::string downloadFailed = "Operation failed, Please retry again!";
    // Bytes that are still to be fetched; -1 when that cannot be told.
    Routine GetFileSize(std::vector<std::string> assetKeys, std::function<void(int64_t)> onSuccess);
    ContentOperation DownloadDependenciesHandler(const std::vector<std::string>& assetKeys);
    void DownloadDependencies(const std::vector<std::string>& assetKeys, Action onSuccess, Progress onChangeProgress, Failed onFail);
    ContentOperation GetGroupResourceList(const std::vector<ContentOperation>& handles);
    static std::string SizeToString(int64_t size); // "12 MB"

    // ---- sprites that are shared by key ----
    using SpriteHandle = AssetHandle<Sprite>;
    using SpriteAction = std::function<void(const SpriteHandle&)>;
    void GetSpriteActionForKey(const std::string& key, SpriteAction imgAction, const Object* owner); // the owner names the action
    void RemoveSpriteActionForKey(const std::string& key, const Object* owner);
    void ReleaseKey(const std::string& key); // for all who use it

    // ---- what was used when ----
    std::vector<CachedAddressableAssets> CachedAddressables;
    static inline const std::string fileName = "/customCacheAdderessable.json";
    static inline const std::string timeStampFormat = "yyyyMMddHHmmss";
    void UpdateCachedAddressables(const std::string& assetKey);
    void OnCacheDeleteRequest(const std::string& assetKey);
    void LoadCustomCacheList(); // and removes what was not used for long
    void SaveCustomCacheList();

    // ---- the store's asset packs ----
    using PacksReady = std::function<void(bool isComplete)>; // false: a download begins
    using PackProgress = std::function<void(uint64_t totalBytes, float downloadedBytes, float fraction)>;
    void CheckAndClearOldAddressablesData(Action OnComplete);
    void CheckAndDownloadCustomAssetPack(PacksReady onSuccess, PackProgress onProgress, Failed onFail);
    Routine DownLoadAssetPacksFromRemote(std::vector<std::string> packs, uint64_t totalSize, PacksReady onSuccess, PackProgress onProgress, Failed onFail);
    void DownloadCustomAssetPacksData(PacksReady onSuccess, Failed onFail);
    bool InitializeBundleToAssetPackMap(const std::string& json);
    std::string AppBundleTransformFunc(const std::string& address) const; // of a bundle: where it really is
    int downloadAttemptCount = 0;
    bool assetPackbundleInitialized = false;

    void Created() override;
    void Destroyed() override;
    void ApplicationPaused(bool paused) override;

private:
    template <class T> void Deliver(AssetHandle<T> handle, std::function<void(bool, std::shared_ptr<const T>)> outputVal) {
        handle.WhenDone([outputVal = std::move(outputVal)](const AssetHandle<T>& done) { Tell<T>(done, outputVal); });
    }
    template <class T> static void Tell(const AssetHandle<T>& done, const std::function<void(bool, std::shared_ptr<const T>)>& outputVal) {
        const bool isSuccess = done.HasSucceeded();
        if (outputVal) outputVal(isSuccess, done.Result());
        if (!isSuccess) done.Release();
    }
    template <class T> Routine LoadAll(std::vector<std::string> assetKeys, LocationsLoaded<T> outputVal);
    Routine LoadSceneRoutine(std::string sceneKey, std::function<void(Scene&)> onSuccess, Progress currentProgress, Failed onFail, bool isAdditive);
    Routine DownloadRoutine(std::vector<std::string> assetKeys, Action onSuccess, Progress onChangeProgress, Failed onFail);

    void ClearUnused(const std::vector<std::string>& assetKeys);

    struct SharedSprite {
        SpriteHandle handle;
        std::vector<std::pair<const Object*, int>> waiting;
    };
    std::map<std::string, SharedSprite> anySpriteHandlerDic;
    std::map<std::string, std::string> packOfBundle, folderOfPack;
};

template <class T> Routine AddressableManager::LoadAll(std::vector<std::string> assetKeys, LocationsLoaded<T> outputVal) {
    std::map<std::string, std::shared_ptr<const T>> byKey;
    std::vector<ContentOperation> handles;
    const auto query = LoadMultipleAssetHandler<T>(assetKeys);
    co_await query;
    bool isSuccess = query.HasSucceeded();
    if (isSuccess) {
        std::vector<std::pair<std::string, AssetHandle<T>>> loads;
        for (const ContentLocation& location : query.Result()) {
            loads.emplace_back(location.key, LoadAssetHandler<T>(location));
            handles.push_back(loads.back().second);
        }
        const ContentOperation group = GetGroupResourceList(handles);
        co_await group;
        group.Release();
        for (const auto& [key, load] : loads) {
            isSuccess = isSuccess && load.HasSucceeded();
            byKey[key] = load.Result();
        }
    }
    query.Release();
    if (!isSuccess)
        for (const ContentOperation& handle : std::exchange(handles, {})) handle.Release();
    if (outputVal) outputVal(isSuccess, byKey, handles);
}

} // namespace zento
