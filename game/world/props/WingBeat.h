#pragma once
#include "game/Game.h"

namespace zento {

// Moves the wings of a bird up and down. The wings are the children "Left" and "Right".
class WingBeat : public Component {
public:
    float beats = 1.6f; // per second
    float reach = 32;   // degrees; each wing moves this far up and down

    void Created() override;
    void Frame() override;
    void Describe(Fields& fields) override;

private:
    Ref<SceneObject> left, right;
    float phase = 0; // 0 to 2π during each beat
};

} // namespace zento
