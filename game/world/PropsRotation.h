#pragma once
#include "game/Game.h"

namespace zento {

// What passes by behind the podium of the landing scene. Its object is the whole set.
class PropsRotation : public Component {};

} // namespace zento
