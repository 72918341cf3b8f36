#pragma once
#include "engine/ui/Picture.h"
#include "game/Game.h"

namespace zento {

// A picture that is only drawn outside the shape of the UiMask that contains it.
class CustomInvertedMaskImage : public engine::Picture {
public:
    CustomInvertedMaskImage() { drawsOutsideMask = true; }
};

} // namespace zento
