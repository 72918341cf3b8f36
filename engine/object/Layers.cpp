#include "engine/object/Layers.h"

#include "engine/data/Log.h"

#include <algorithm>
#include <vector>

namespace engine {

static std::vector<std::string>& Names() {
    static std::vector<std::string> names{"Default"};
    return names;
}

int LayerIndex(std::string_view name) {
    const auto found = std::find(Names().begin(), Names().end(), name);
    if (found != Names().end()) return int(found - Names().begin());
    if (Names().size() >= 32) {
        LogError("There are 32 layers already; \"", name, "\" becomes Default.");
        return 0;
    }
    Names().emplace_back(name);
    return int(Names().size()) - 1;
}

const std::string& LayerName(int layer) { return Names()[layer >= 0 && size_t(layer) < Names().size() ? size_t(layer) : 0]; }

LayerMask LayerMaskOf(std::initializer_list<std::string_view> names) {
    LayerMask mask = 0;
    for (const std::string_view name : names) mask |= 1u << LayerIndex(name);
    return mask;
}

LayerMask LayerMaskOf(const std::vector<std::string>& names) {
    LayerMask mask = 0;
    for (const std::string& name : names) mask |= 1u << LayerIndex(name);
    return mask;
}

std::vector<std::string> LayerNames(LayerMask mask) {
    std::vector<std::string> names;
    for (int layer = 0; layer < int(Names().size()); ++layer)
        if (mask >> layer & 1) names.push_back(LayerName(layer));
    return names;
}

} // namespace engine
