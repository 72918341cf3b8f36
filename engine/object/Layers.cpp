/*
 * Keeps one list of layer names for the whole program, where a name's position is its index and
 * its bit in a mask. Names are only appended, so an index stays valid. Looking up an unknown name
 * adds it, so even building a mask can take one of the 32 places.
 */
#include "engine/object/Layers.h"

#include "engine/data/Log.h"

#include <algorithm>
#include <vector>

namespace engine {

static constexpr size_t maxLayerCount = 32; // bits in a LayerMask

static std::vector<std::string>& AllLayerNames() {
    static std::vector<std::string> names{"Default"};
    return names;
}

int LayerIndex(std::string_view name) {
    const auto found = std::find(AllLayerNames().begin(), AllLayerNames().end(), name);
    if (found != AllLayerNames().end()) return int(found - AllLayerNames().begin());
    if (AllLayerNames().size() >= maxLayerCount) {
        LogError("There are 32 layers already; \"", name, "\" becomes Default.");
        return 0;
    }
    AllLayerNames().emplace_back(name);
    return int(AllLayerNames().size()) - 1;
}

const std::string& LayerName(int layer) {
    const bool exists = layer >= 0 && size_t(layer) < AllLayerNames().size();
    return AllLayerNames()[exists ? size_t(layer) : 0];
}

template <class NameList> static LayerMask MaskOf(const NameList& names) {
    LayerMask mask = 0;
    // Layers 0 and 2 give 1 | 4 = 5. If the list is full, an unknown name sets bit 0.
    for (const auto& name : names) mask |= 1u << LayerIndex(name);
    return mask;
}

LayerMask LayerMaskOf(std::initializer_list<std::string_view> names) { return MaskOf(names); }
LayerMask LayerMaskOf(const std::vector<std::string>& names) { return MaskOf(names); }

std::vector<std::string> LayerNames(LayerMask mask) {
    std::vector<std::string> names;
    // Bits without a layer are skipped, so `allLayers` gives just the existing names.
    for (int layer = 0; layer < int(AllLayerNames().size()); ++layer)
        if (mask >> layer & 1) names.push_back(LayerName(layer));
    return names;
}

} // namespace engine
