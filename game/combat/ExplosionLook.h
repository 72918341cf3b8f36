#pragma once
#include "engine/math/Vector.h"

namespace zento {

// Tints the screen for a moment after an explosion. The tint is stronger if the explosion is close to the camera. The colours are set in
// the camera's explosion profile.
void FlashScreen(engine::Vector3 explosionPosition);

} // namespace zento
