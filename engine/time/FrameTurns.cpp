#include "engine/time/FrameTurns.h"

#include "engine/time/Time.h"

#include <chrono>

namespace engine {

static constexpr std::chrono::milliseconds timePerFrame{8};

bool TryTakeFrameTurn() {
    using Clock = std::chrono::steady_clock;
    static int lastFrame = -1; // the last frame in which a part was allowed to run
    static Clock::time_point endOfTurns;

    const bool isClockHeld = Time::RealDelta() == 0;
    if (isClockHeld) return true;

    const bool isFirstInFrame = lastFrame != Time::FrameCount();
    if (!isFirstInFrame) return Clock::now() < endOfTurns;
    lastFrame = Time::FrameCount();
    endOfTurns = Clock::now() + timePerFrame;
    return true;
}

} // namespace engine
