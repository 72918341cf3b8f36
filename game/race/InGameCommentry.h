#pragma once
#include "game/Game.h"

namespace zento {

// A caption beside the local car that praises a stunt.
class InGameCommentry : public Component {
public:
    static inline Event<int> commentaryType; // 1 drift, 2 airborne, 3 top speed, 4 near miss, 5 near miss of the police
};

} // namespace zento
