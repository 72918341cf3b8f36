#pragma once
#include "game/Game.h"

namespace zento {

// Beats the wings of a bird, the children "Left" and "Right".
class WingBeat : public Component {
public:
    float beats = 1.6f, reach = 32; // a second; degrees
    void Created() override;
    void Frame() override;
    void Describe(Fields& fields) override;

private:
    Ref<SceneObject> left, right;
    float phase = 0; // radians
};

} // namespace zento
