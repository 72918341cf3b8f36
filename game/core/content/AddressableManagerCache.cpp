/*
 * Keeps one record for each used key with the time of its last use, and clears downloads that have
 * become too old. UpdateCachedAddressables refreshes the records, and SaveCustomCacheList and
 * LoadCustomCacheList carry them from one run to the next. Loading also splits off the old records
 * and looks up their locations, and DeleteUnusedBundles then clears the bundles that no remaining
 * record needs.
 */
#include "engine/data/Files.h"
#include "engine/data/Preferences.h"
#include "engine/time/LocalTime.h"
#include "game/core/GameManager.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/content/AddressablesFixes.h"

#include <algorithm>
#include <chrono>

// Records when content was last used, and deletes content that isn't needed any more.
namespace zento {

// Returns the local time as a number with the digits yyyyMMddHHmmss.
static int64_t ToTimeStamp(std::chrono::system_clock::time_point time) {
    // The digits run from year to second with fixed widths, so a later local time gives a larger
    // number: 9:05:07 ends in 090507, and 10:00:00 in 100000. Comparing two numbers works, but
    // their difference isn't a duration.
    return Value(LocalTimeText("%Y%m%d%H%M%S", std::chrono::system_clock::to_time_t(time))).ToInt64();
}

void AddressableManager::UpdateCachedAddressables(const std::string& assetKey) {
    const int64_t now = ToTimeStamp(std::chrono::system_clock::now());
    const auto found = std::ranges::find(CachedAddressables, assetKey, &CachedAddressableAssets::cacheKey);
    if (found != CachedAddressables.end()) found->lastUsedDateTime = now;
    else CachedAddressables.push_back({.cacheKey = assetKey, .cachedDateTime = now, .lastUsedDateTime = now});
}

void AddressableManager::OnCacheDeleteRequest(const std::string& assetKey) {
    std::erase_if(CachedAddressables, [&assetKey](const CachedAddressableAssets& asset) { return asset.cacheKey == assetKey; });
    Content::ClearDownloads(assetKey);
}

void AddressableManager::LoadCustomCacheList() {
    CachedAddressables = LoadRecord<CachedAddressableCollection>(fileName.substr(1)).data;
    const std::chrono::hours maxUnusedTime(24 * (GameManager::instance ? GameManager::instance->AddressableCustomCacheDaysLimit : 30));
    // The days are subtracted before the conversion, because the digits of a time stamp can't be
    // used to calculate with days.
    const int64_t oldestAllowedUse = ToTimeStamp(std::chrono::system_clock::now() - maxUnusedTime);
    const auto wasUsedRecently = [oldestAllowedUse](const CachedAddressableAssets& asset) { return asset.lastUsedDateTime >= oldestAllowedUse; };

    const auto firstUnused = std::stable_partition(CachedAddressables.begin(), CachedAddressables.end(), wasUsedRecently);
    std::vector<std::string> unusedKeys;
    for (auto asset = firstUnused; asset != CachedAddressables.end(); ++asset) unusedKeys.push_back(asset->cacheKey);
    // The old records must be gone before DeleteUnusedBundles runs, because it treats every record
    // in the list as in use. Their keys were copied first for the lookup.
    CachedAddressables.erase(firstUnused, CachedAddressables.end());
    if (unusedKeys.empty()) return;
    Content::FindLocations(unusedKeys).WhenDone(this, [this](const ContentHandle<std::vector<ContentLocation>>& locations) {
        DeleteUnusedBundles(locations.Result());
    });
}

// Deletes the downloaded bundles that contain these assets, except for bundles that also contain assets in use.
void AddressableManager::DeleteUnusedBundles(const std::vector<ContentLocation>& unusedAssets) {
    std::vector<ContentLocation> usedAssets;
    // The list is read when the lookup has finished, so an asset that was requested in the
    // meantime also protects its bundles. If an old asset needs bundles A and B, and a used one
    // needs B, only A is cleared.
    for (const CachedAddressableAssets& asset : CachedAddressables)
        for (const ContentLocation& location : Content::KnownLocations(asset.cacheKey)) usedAssets.push_back(location);
    const std::vector<std::string> usedBundles = AddressablesFixes::GatherDependenciesFromLocations(usedAssets);
    for (const std::string& bundle : AddressablesFixes::GatherDependenciesFromLocations(unusedAssets)) {
        const bool isUsed = std::ranges::find(usedBundles, bundle) != usedBundles.end();
        if (!isUsed) Content::ClearBundle(bundle);
    }
}

void AddressableManager::SaveCustomCacheList() { SaveRecord(fileName.substr(1), CachedAddressableCollection{CachedAddressables}); }

void AddressableManager::CheckAndClearOldAddressablesData(Action OnComplete) {
    constexpr int firstVersionWithCatalogs = 9; // older versions of the game have left downloads that no catalog contains
    if (Preferences::GetInt("OldAppVersion") >= firstVersionWithCatalogs) {
        if (OnComplete) OnComplete();
        return;
    }
    // OnComplete runs later on this path, once the clearing has ended, and whether it succeeded
    // isn't checked. On the path above, it runs before the function returns.
    Content::ClearUnused().WhenDone([OnComplete = std::move(OnComplete)](const ContentOperation&) {
        if (OnComplete) OnComplete();
    });
}

} // namespace zento
