#pragma once
#include "engine/content/Content.h"
#include "game/Game.h"
#include "game/core/content/AssetReference.h"
#include "game/core/content/CachedAddressableAssets.h"

#include <map>

namespace zento {

template <class T> using AssetHandle = ContentHandle<std::shared_ptr<const T>>;
using InstanceHandle = ContentHandle<Ref<SceneObject>>;

// Loads the game's content, and downloads it first if necessary. Every asset has a key, for example "Bot - 1". The functions return immediately. Their
// handles and callbacks report the result in a later frame. The caller owns what a handle has loaded and must release it once.
//
// AddressableManagerCache.cpp records when each key was last used, and deletes content that wasn't used for a long time. AddressableManagerPacks.cpp
// handles content that the app store delivers together with the game.
class AddressableManager : public Component {
public:
    static inline Ref<AddressableManager> instance;
    static AddressableManager* Instance() { return instance; }

    using Progress = std::function<void(int64_t totalBytes, int64_t downloadedBytes, float fraction)>;
    using Failed = std::function<void(const std::string& message)>;
    template <class T> using AssetLoaded = std::function<void(bool isSuccess, std::shared_ptr<const T> asset)>; // the asset is null after a failure

    // ---- assets ----
    // T is Template, Texture, Sprite, Material, AudioClip, or a record with a Describe function.
    template <class T> AssetHandle<T> LoadAssetHandler(const std::string& assetKey) {
        UpdateCachedAddressables(assetKey);
        return Content::Load<T>(assetKey);
    }
    template <class T> AssetHandle<T> LoadAssetHandler(const ContentLocation& assetLocation) {
        UpdateCachedAddressables(assetLocation.key);
        return Content::Load<T>(assetLocation);
    }
    template <class T> AssetHandle<T> LoadAssetHandler(const AssetReference& assetReference) { return LoadAssetHandler<T>(assetReference.RuntimeKey()); }

    // Finds the locations of the assets. Doesn't load the assets.
    template <class T> ContentHandle<std::vector<ContentLocation>> LoadMultipleAssetHandler(const std::vector<std::string>& assetKeys) {
        return Content::FindLocations(assetKeys, contentTypeOf<T>);
    }

    // Loads an asset and passes it to the callback.
    template <class T> void FetchAsset(const std::string& assetKey, AssetLoaded<T> outputVal) {
        ReportWhenLoaded<T>(LoadAssetHandler<T>(assetKey), std::move(outputVal));
    }
    template <class T> void FetchAsset(const ContentLocation& assetLocation, AssetLoaded<T> outputVal) {
        ReportWhenLoaded<T>(LoadAssetHandler<T>(assetLocation), std::move(outputVal));
    }
    template <class T> void FetchAsset(const AssetReference& assetReference, AssetLoaded<T> outputVal) {
        ReportWhenLoaded<T>(LoadAssetHandler<T>(assetReference), std::move(outputVal));
    }
    // If the owner is destroyed before the asset is loaded, releases the asset and doesn't call the callback. `source` is a key, a location or a reference.
    template <class T, class Source> void FetchAsset(const Object* owner, const Source& source, AssetLoaded<T> outputVal) {
        LoadAssetHandler<T>(source).WhenDone(owner, [outputVal = std::move(outputVal)](const AssetHandle<T>& load) { ReportAsset<T>(load, outputVal); });
    }

    // Loads several assets. The callback receives the assets by their keys. After a success, the caller owns the handles. If an asset is missing, the load
    // fails and there are no handles.
    template <class T> using LocationsLoaded =
        std::function<void(bool isSuccess, const std::map<std::string, std::shared_ptr<const T>>& assetsByKey, const std::vector<ContentOperation>& handles)>;
    template <class T> void LoadResourceLocations(const std::vector<std::string>& assetKeys, LocationsLoaded<T> outputVal) {
        StartRoutine(LoadSeveralAssets<T>(assetKeys, std::move(outputVal)));
    }

    // ---- scene objects ----
    // These functions load a template and create an object from it. `trackHandle` has no effect.
    InstanceHandle InstantiateAsyncHandler(const std::string& assetKey, SceneObject* parent = nullptr, bool inWorldSpace = false, bool trackHandle = true);
    InstanceHandle InstantiateAsyncHandler(const std::string& assetKey, Vector3 position, const Quaternion& rotation, SceneObject* parent = nullptr,
                                           bool trackHandle = true);
    using Instantiated = std::function<void(bool isSuccess, SceneObject* object)>;
    void InstantiateAsyncGO(const std::string& assetKey, Instantiated outputVal, SceneObject* parent = nullptr, bool inWorldSpace = false,
                            bool trackHandle = true);
    void InstantiateAsyncGO(const std::string& assetKey, Vector3 position, const Quaternion& rotation, Instantiated outputVal, SceneObject* parent = nullptr,
                            bool trackHandle = true);
    void InstantiateAsyncGO(const Object* owner, const std::string& assetKey, Instantiated outputVal, SceneObject* parent = nullptr, bool inWorldSpace = false);

    // ---- releasing ----
    void ReleaseInstance(SceneObject* object); // destroys an object that one of the functions above has created
    void Release(const ContentOperation& handle);
    void RemoveResourceLocator(int catalog);

    // ---- scenes, catalogs and downloads ----
    void LoadScene(const std::string& sceneKey, std::function<void(Scene&)> onSuccess, Progress currentProgress, Failed onFail, bool isAdditive);
    void UnloadSceneAsync(Scene& scene);
    ContentHandle<int> LoadSecendatoryContentCatalog(const std::string& secendatoryCatalogPath); // loads a further catalog of assets
    static inline const std::string downloadFailed = "Operation failed, Please retry again!";
    // Calls onSuccess with the number of bytes that still have to be downloaded, or with -1 if the number isn't known.
    Routine GetFileSize(std::vector<std::string> assetKeys, std::function<void(int64_t)> onSuccess);
    ContentOperation DownloadDependenciesHandler(const std::vector<std::string>& assetKeys); // downloads assets without loading them
    void DownloadDependencies(const std::vector<std::string>& assetKeys, Action onSuccess, Progress onChangeProgress, Failed onFail);
    ContentOperation GetGroupResourceList(const std::vector<ContentOperation>& handles); // returns an operation that ends when all handles are done
    static std::string SizeToString(int64_t size);                                       // returns a text like "12 MB"

    // ---- sprites that several objects share ----
    using SpriteHandle = AssetHandle<Sprite>;
    using SpriteAction = std::function<void(const SpriteHandle&)>;
    // Loads a sprite if it isn't loaded yet, and then calls the action. `owner` identifies the action for RemoveSpriteActionForKey().
    void GetSpriteActionForKey(const std::string& key, SpriteAction imgAction, const Object* owner);
    void RemoveSpriteActionForKey(const std::string& key, const Object* owner);
    void ReleaseKey(const std::string& key); // releases the sprite for all objects that use it

    // ---- when content was last used ----
    std::vector<CachedAddressableAssets> CachedAddressables;
    static inline const std::string fileName = "/customCacheAdderessable.json";
    static inline const std::string timeStampFormat = "yyyyMMddHHmmss";
    void UpdateCachedAddressables(const std::string& assetKey); // records that the asset is used now
    void OnCacheDeleteRequest(const std::string& assetKey);     // deletes the downloaded content
    void LoadCustomCacheList();                                 // loads the records, and deletes content that wasn't used for a long time
    void SaveCustomCacheList();

    // ---- content that the app store delivers in packs ----
    using PacksReady = std::function<void(bool isComplete)>; // called with false when a download starts, and with true when all packs are available
    using PackProgress = std::function<void(uint64_t totalBytes, float downloadedBytes, float fraction)>;
    void CheckAndClearOldAddressablesData(Action OnComplete); // deletes downloads that only older versions of the game have used
    void CheckAndDownloadCustomAssetPack(PacksReady onSuccess, PackProgress onProgress, Failed onFail);
    Routine DownLoadAssetPacksFromRemote(std::vector<std::string> packs, uint64_t totalSize, PacksReady onSuccess, PackProgress onProgress, Failed onFail);
    void DownloadCustomAssetPacksData(PacksReady onSuccess, Failed onFail); // makes the content of the downloaded packs available
    bool InitializeBundleToAssetPackMap(const std::string& json);
    std::string AppBundleTransformFunc(const std::string& address) const; // returns the path of the bundle if a pack contains it, otherwise the address
    int downloadAttemptCount = 0;
    bool assetPackbundleInitialized = false;

    void Created() override;
    void Destroyed() override;
    void ApplicationPaused(bool paused) override;

private:
    template <class T> void ReportWhenLoaded(AssetHandle<T> load, AssetLoaded<T> outputVal) {
        load.WhenDone([outputVal = std::move(outputVal)](const AssetHandle<T>& finishedLoad) { ReportAsset<T>(finishedLoad, outputVal); });
    }
    template <class T> static void ReportAsset(const AssetHandle<T>& load, const AssetLoaded<T>& outputVal) {
        const bool isSuccess = load.HasSucceeded();
        if (outputVal) outputVal(isSuccess, load.Result());
        if (!isSuccess) load.Release();
    }
    template <class T> Routine LoadSeveralAssets(std::vector<std::string> assetKeys, LocationsLoaded<T> outputVal);
    Routine LoadSceneRoutine(std::string sceneKey, std::function<void(Scene&)> onSuccess, Progress currentProgress, Failed onFail, bool isAdditive);
    Routine DownloadRoutine(std::vector<std::string> assetKeys, Action onSuccess, Progress onChangeProgress, Failed onFail);

    void DeleteUnusedBundles(const std::vector<ContentLocation>& unusedAssets);

    struct PackDownloadRequest {
        std::vector<std::string> packs;
        uint64_t totalSize = 0;       // bytes
        bool needsMobileData = false; // true if the player must allow the use of mobile data first
    };
    void RequestPackDownload(const PackDownloadRequest& request, PacksReady onSuccess, PackProgress onProgress, Failed onFail);

    struct SharedSprite {
        SpriteHandle handle;
        std::vector<std::pair<const Object*, int>> callbacks; // owner and id of each callback
    };
    std::map<std::string, SharedSprite> anySpriteHandlerDic;
    std::map<std::string, std::string> packOfBundle; // name of the pack that contains a bundle
    std::map<std::string, std::string> folderOfPack; // folder of each pack that is on the device
};

template <class T> Routine AddressableManager::LoadSeveralAssets(std::vector<std::string> assetKeys, LocationsLoaded<T> outputVal) {
    const auto locations = LoadMultipleAssetHandler<T>(assetKeys);
    co_await locations;
    bool isSuccess = locations.HasSucceeded();
    std::map<std::string, std::shared_ptr<const T>> assetsByKey;
    std::vector<ContentOperation> handles;
    if (isSuccess) {
        std::vector<std::pair<std::string, AssetHandle<T>>> loads;
        for (const ContentLocation& location : locations.Result()) {
            const AssetHandle<T> load = LoadAssetHandler<T>(location);
            loads.emplace_back(location.key, load);
            handles.push_back(load);
        }
        const ContentOperation allLoads = GetGroupResourceList(handles);
        co_await allLoads;
        allLoads.Release();
        for (const auto& [key, load] : loads) {
            isSuccess = isSuccess && load.HasSucceeded();
            assetsByKey[key] = load.Result();
        }
    }
    locations.Release();
    if (!isSuccess) {
        for (const ContentOperation& handle : handles) handle.Release();
        handles.clear();
    }
    if (outputVal) outputVal(isSuccess, assetsByKey, handles);
}

} // namespace zento
