#pragma once
#include "engine/time/Time.h"

namespace zento {

// What is authored by the frame was tuned at 60 a second: so many of those this one stands for.
inline float FramesAt60Fps(float seconds = engine::Time::Delta()) { return seconds * 60; }

} // namespace zento
