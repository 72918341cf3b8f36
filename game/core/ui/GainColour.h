#pragma once
#include "engine/ui/Label.h"

namespace zento {

// Of a change that has a sign: teal when something was won, red when it was lost.
inline void SetGainOrLossColour(const Ref<Label>& label, bool isLost) {
    constexpr Colour won{0.184f, 0.902f, 0.824f}, lost{1, 0.478f, 0.522f};
    if (label) label->SetColour(isLost ? lost : won);
}

} // namespace zento
