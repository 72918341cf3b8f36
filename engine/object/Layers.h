#pragma once
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Each scene object is in one layer. Cameras and ray casts can ignore the objects of some layers. There are up to 32 layers. Each has a
// name and an index from 0 to 31. Layer 0 is "Default".

// Returns the index of a layer. Creates the layer if there is none with this name.
int LayerIndex(std::string_view name);
const std::string& LayerName(int layer); // returns "Default" if there is no such layer

// A set of layers. Bit 0 stands for layer 0, and so on.
using LayerMask = uint32_t;
inline constexpr LayerMask allLayers = 0xFFFFFFFFu;
LayerMask LayerMaskOf(std::initializer_list<std::string_view> names);
LayerMask LayerMaskOf(const std::vector<std::string>& names);
std::vector<std::string> LayerNames(LayerMask mask);

} // namespace engine
