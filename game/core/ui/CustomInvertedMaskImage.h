#pragma once
#include "engine/ui/Picture.h"
#include "game/Game.h"

namespace zento {

// A picture that is drawn only where the mask above it is not.
class CustomInvertedMaskImage : public engine::Picture {
public:
    CustomInvertedMaskImage() { drawsOutsideMask = true; }
};

} // namespace zento
