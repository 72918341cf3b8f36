#pragma once
#include "game/Game.h"

namespace zento {

// Raises OnResolutionChange of the GameManager when the size of the window changes.
class ScreenResChecker : public Component {
public:
    void Created() override;
    void RectSizeChanged() override;

private:
    Vector2 resolution; // the last known size of the window in pixels
};

} // namespace zento
