#pragma once
#include "game/Game.h"

namespace zento {

// Raises the game manager's OnResolutionChange when the size of the screen changes.
class ScreenResChecker : public Component {
public:
    void Created() override;
    void RectSizeChanged() override;

private:
    Vector2 resolution;
};

} // namespace zento
