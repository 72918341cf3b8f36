#pragma once
#include "game/Game.h"

namespace zento {

// Sets up the levels of detail of a car's wheel when the car is built. They are separate from those of the car's body.
class AddLod : public Component {
public:
    void FirstFrame() override;

private:
    Routine SetUpWhenCarIsBuilt();
    void SetUpLodGroup(bool hasRimStrip);
};

} // namespace zento
