/*
 * Files the handles of loaded and instantiated content under an asset key, so that callers can
 * release content without keeping a handle. LoadAsync and InstantiateAsync append to the shared
 * map _handles, and ReleaseHandler takes the newest handle off again, so each load needs its own
 * release. The other functions query content or delete downloads and don't touch the map.
 */
#include "game/core/content/AddressablesFixes.h"

#include <algorithm>

namespace zento {

ContentHandle<Ref<SceneObject>> AddressablesFixes::InstantiateAsync(const std::string& assetKey, const ContentLocation& location) {
    // The content is found by location.key but filed under assetKey, which is the key that
    // ReleaseHandler needs.
    const auto handle = Content::Instantiate(location.key);
    _handles[assetKey].push_back(handle);
    return handle;
}

void AddressablesFixes::ReleaseHandler(const std::string& assetKey) {
    const auto found = _handles.find(assetKey);
    if (found == _handles.end()) return;
    std::vector<ContentOperation>& handles = found->second;
    // back() is valid because a list is erased as soon as it becomes empty. The handle is copied,
    // as pop_back destroys the element.
    const ContentOperation latestHandle = handles.back();
    handles.pop_back();
    if (handles.empty()) _handles.erase(found);
    latestHandle.Release();
}

ContentOperation AddressablesFixes::ClearDependencyCacheForKey(const std::string& key) { return Content::ClearDownloads(key); }
void AddressablesFixes::ClearCacheForBundle(const std::string& bundleName) { Content::ClearBundle(bundleName); }

bool AddressablesFixes::GetResourceLocations(const std::string& key, std::vector<ContentLocation>& locations) {
    locations = Content::KnownLocations(key);
    return !locations.empty();
}

std::vector<std::string> AddressablesFixes::GatherDependenciesFromLocations(const std::vector<ContentLocation>& locations) {
    std::vector<std::string> bundles;
    // Keeps the order of first appearance: bundles A, B and then B, C give A, B, C.
    for (const ContentLocation& location : locations)
        for (const std::string& bundle : Content::BundleNamesOf(location))
            if (std::find(bundles.begin(), bundles.end(), bundle) == bundles.end()) bundles.push_back(bundle);
    return bundles;
}

} // namespace zento
