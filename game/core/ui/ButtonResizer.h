#pragma once
#include "game/Game.h"

namespace zento {

// Makes a button ignore clicks on the transparent parts of its picture.
class ButtonResizer : public Component {
public:
    void FirstFrame() override;
};

} // namespace zento
