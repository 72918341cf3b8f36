#pragma once
#include "game/Game.h"

namespace zento {

// Lets clicks through where its picture is see-through.
class ButtonResizer : public Component {
public:
    void FirstFrame() override;
};

} // namespace zento
