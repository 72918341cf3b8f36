#pragma once
#include "engine/data/Fields.h"

#include <cstdint>
#include <string>
#include <vector>

namespace zento {

// When a content key was used. Times are local ones, written as the number yyyyMMddHHmmss.
struct CachedAddressableAssets {
    std::string cacheKey;
    int64_t cachedDateTime = 0;
    int64_t lastUsedDateTime = 0;
    void Describe(engine::Fields& fields) { fields("cacheKey", cacheKey)("cachedDateTime", cachedDateTime)("lastUsedDateTime", lastUsedDateTime); }
};

struct CachedAddressableCollection {
    std::vector<CachedAddressableAssets> data;
    void Describe(engine::Fields& fields) { fields("data", data); }
};

} // namespace zento
