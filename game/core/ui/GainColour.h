#pragma once
#include "engine/ui/Label.h"

namespace zento {

// Colours the text of a gain or loss: teal for a gain, red for a loss.
inline void SetGainOrLossColour(const Ref<Label>& label, bool isLost) {
    constexpr Colour gainColour{0.184f, 0.902f, 0.824f}, lossColour{1, 0.478f, 0.522f};
    if (label) label->SetColour(isLost ? lossColour : gainColour);
}

} // namespace zento
