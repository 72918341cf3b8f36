#pragma once
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Up to 32 named layers, made when first named. "Default" is 0.
int LayerIndex(std::string_view name);
const std::string& LayerName(int layer);

using LayerMask = uint32_t;
inline constexpr LayerMask allLayers = 0xFFFFFFFFu;
LayerMask LayerMaskOf(std::initializer_list<std::string_view> names);
// As templates write a mask.
LayerMask LayerMaskOf(const std::vector<std::string>& names);
std::vector<std::string> LayerNames(LayerMask mask);

} // namespace engine
