#pragma once
#include "game/Game.h"

namespace zento {

// Keeps its object through all scenes.
class LoadingScreenController : public Component {
public:
    void Created() override;
};

} // namespace zento
