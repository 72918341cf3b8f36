#pragma once
#include "engine/time/Time.h"

namespace zento {

// Returns how many frames a game at 60 fps would draw in this time. Some values in templates are changes per frame, and were chosen at 60 fps.
// Multiply them by this number, so that they have the same effect at any frame rate.
inline float FramesAt60Fps(float seconds = engine::Time::Delta()) { return seconds * 60; }

} // namespace zento
