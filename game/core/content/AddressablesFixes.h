#pragma once
#include "engine/content/Content.h"
#include "game/Game.h"
#include "game/core/content/AssetReference.h"

#include <map>

namespace zento {

// Loads content that is later released by its key, without a handle. Also deletes downloaded content.
class AddressablesFixes {
public:
    template <class T> static ContentHandle<std::shared_ptr<const T>> LoadAsync(const std::string& assetKey, const AssetReference& assetReference = {}) {
        const auto handle = Content::Load<T>(assetReference ? assetReference.RuntimeKey() : assetKey);
        _handles[assetKey].push_back(handle);
        return handle;
    }
    static ContentHandle<Ref<SceneObject>> InstantiateAsync(const std::string& assetKey, const ContentLocation& location);
    static void ReleaseHandler(const std::string& assetKey); // releases what was loaded last with this key

    static ContentOperation ClearDependencyCacheForKey(const std::string& key); // deletes all bundles that the asset needs
    static void ClearCacheForBundle(const std::string& bundleName);
    static bool GetResourceLocations(const std::string& key, std::vector<ContentLocation>& locations); // returns false if the key isn't known
    // Returns the names of all bundles that the assets need.
    static std::vector<std::string> GatherDependenciesFromLocations(const std::vector<ContentLocation>& locations);

private:
    static inline std::map<std::string, std::vector<ContentOperation>> _handles;
};

} // namespace zento
