#pragma once

namespace engine {

// Spreads slow work over several frames, so that the picture doesn't freeze. Call this function in a routine before each part of the work:
//
//     if (!TryTakeFrameTurn()) co_await Until(&TryTakeFrameTurn);
//     CreateNextPart();
//
// Returns true if the part may run in this frame. The first part of each frame may always run. Other parts may run during the next 8
// milliseconds. If a test has stopped the clock, all parts may run, because the result must not depend on the speed of the computer.
bool TryTakeFrameTurn();

} // namespace engine
