#pragma once
#include "game/Game.h"

namespace zento {

// Keeps its object when the scene changes.
class LoadingScreenController : public Component {
public:
    void Created() override;
};

} // namespace zento
