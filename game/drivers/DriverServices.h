#pragma once
#include "game/Game.h"

// What the vehicles call of the drivers that no player steers.
namespace zento {

// Steers the local car in place of the player, or learns from how the player drives.
class AI_InputController : public Component {
public:
    static inline Ref<AI_InputController> instance;
    float accelAI = 0, steerAI = 0; // -1 to 1
    bool handbrakeAI = false;
    virtual void SetListSize() {}      // before the first sample
    virtual void ReadUserGameplay() {} // a sample of how the player drives, each frame
};

} // namespace zento
