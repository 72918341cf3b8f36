#include "engine/time/FrameTurns.h"

#include "engine/time/Time.h"

#include <chrono>

namespace engine {

static constexpr std::chrono::milliseconds timeForParts{8}; // of a frame

bool TryTakeFrameTurn() {
    using Clock = std::chrono::steady_clock;
    if (Time::RealDelta() == 0) return true;
    static int frame = -1;
    static Clock::time_point end;
    if (frame == Time::FrameCount()) return Clock::now() < end;
    frame = Time::FrameCount();
    end = Clock::now() + timeForParts;
    return true;
}

} // namespace engine
