#pragma once
#include <cstdint>

namespace zento {

// `NonTradableCars` are sold by the game for ZC or LI. `TradableCars` come from the marketplace and are sold for QP.
enum class AssetType : uint8_t { NonTradableCars = 1, TradableCars = 2, Maps = 3 };

} // namespace zento
