#pragma once
#include "engine/data/Fields.h"

#include <cstdint>
#include <string>
#include <vector>

namespace zento {

// Records when an asset was used. The times are local times, written as numbers with the digits yyyyMMddHHmmss.
struct CachedAddressableAssets {
    std::string cacheKey;       // content key of the asset
    int64_t cachedDateTime = 0; // first use
    int64_t lastUsedDateTime = 0;
    void Describe(engine::Fields& fields) { fields("cacheKey", cacheKey)("cachedDateTime", cachedDateTime)("lastUsedDateTime", lastUsedDateTime); }
};

// The record that is saved on the device.
struct CachedAddressableCollection {
    std::vector<CachedAddressableAssets> data;
    void Describe(engine::Fields& fields) { fields("data", data); }
};

} // namespace zento
