#pragma once

namespace engine {

// For work that comes in parts, such as making the assets that have arrived together: the picture goes on meanwhile.
//
//     if (!TryTakeFrameTurn()) co_await Until(&TryTakeFrameTurn);
//     MakeNextPart();
//
// One part has its turn in each frame, and more as long as there is time. While time is held all have it: then it must
// not matter how fast the machine is.
bool TryTakeFrameTurn();

} // namespace engine
