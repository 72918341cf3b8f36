#include "engine/data/Files.h"
#include "engine/data/Preferences.h"
#include "engine/time/LocalTime.h"
#include "game/core/GameManager.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/content/AddressablesFixes.h"

#include <algorithm>
#include <chrono>

namespace zento {

// Local time as the number yyyyMMddHHmmss.
static int64_t TimeStamp(std::chrono::system_clock::time_point moment) {
    return Value(LocalTimeText("%Y%m%d%H%M%S", std::chrono::system_clock::to_time_t(moment))).ToInt64();
}

void AddressableManager::UpdateCachedAddressables(const std::string& assetKey) {
    const int64_t now = TimeStamp(std::chrono::system_clock::now());
    const auto known = std::find_if(CachedAddressables.begin(), CachedAddressables.end(), [&](const auto& used) { return used.cacheKey == assetKey; });
    if (known != CachedAddressables.end()) known->lastUsedDateTime = now;
    else CachedAddressables.push_back({assetKey, now, now});
}

void AddressableManager::OnCacheDeleteRequest(const std::string& assetKey) {
    std::erase_if(CachedAddressables, [&](const auto& used) { return used.cacheKey == assetKey; });
    Content::ClearDownloads(assetKey);
}

void AddressableManager::LoadCustomCacheList() {
    CachedAddressables = LoadRecord<CachedAddressableCollection>(fileName.substr(1)).data;
    const std::chrono::hours limit(24 * (GameManager::instance ? GameManager::instance->AddressableCustomCacheDaysLimit : 30));
    const int64_t cutOff = TimeStamp(std::chrono::system_clock::now() - limit);
    const auto expired =
        std::stable_partition(CachedAddressables.begin(), CachedAddressables.end(), [&](const auto& used) { return used.lastUsedDateTime >= cutOff; });
    std::vector<std::string> unused;
    for (auto one = expired; one != CachedAddressables.end(); ++one) unused.push_back(one->cacheKey);
    CachedAddressables.erase(expired, CachedAddressables.end());
    if (!unused.empty()) ClearUnused(unused);
}

// Many keys share a bundle: it stays while one of them is in use.
void AddressableManager::ClearUnused(const std::vector<std::string>& assetKeys) {
    Content::FindLocations(assetKeys).WhenDone(this, [this](const ContentHandle<std::vector<ContentLocation>>& found) {
        std::vector<ContentLocation> inUse;
        for (const CachedAddressableAssets& used : CachedAddressables)
            for (const ContentLocation& location : Content::KnownLocations(used.cacheKey)) inUse.push_back(location);
        const std::vector<std::string> kept = AddressablesFixes::GatherDependenciesFromLocations(inUse);
        for (const std::string& bundle : AddressablesFixes::GatherDependenciesFromLocations(found.Result()))
            if (std::find(kept.begin(), kept.end(), bundle) == kept.end()) Content::ClearBundle(bundle);
    });
}

void AddressableManager::SaveCustomCacheList() { SaveRecord(fileName.substr(1), CachedAddressableCollection{CachedAddressables}); }

void AddressableManager::CheckAndClearOldAddressablesData(Action OnComplete) {
    constexpr int firstWithCatalogs = 9; // versions before it left bundles that nothing uses now
    if (Preferences::GetInt("OldAppVersion") >= firstWithCatalogs) {
        if (OnComplete) OnComplete();
        return;
    }
    Content::ClearUnused().WhenDone([OnComplete = std::move(OnComplete)](const ContentOperation&) {
        if (OnComplete) OnComplete();
    });
}

} // namespace zento
