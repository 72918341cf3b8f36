#pragma once
#include <cstdint>

namespace zento {

enum class AssetType : uint8_t { NonTradableCars = 1, TradableCars = 2, Maps = 3 };

} // namespace zento
