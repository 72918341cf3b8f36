#pragma once
#include "engine/math/Vector.h"

namespace zento {

// The race camera's picture glares for a moment, as its explosion profile says; the less, the further away that is.
void FlashPicture(engine::Vector3 explosion);

} // namespace zento
