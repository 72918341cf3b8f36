#include "engine/time/Time.h"

#include <algorithm>
#include <cmath>
#include <ctime>

namespace engine {

static constexpr float physicsStepSeconds = 0.02f;

float Time::delta = 0, Time::realDelta = 0, Time::fixedDelta = physicsStepSeconds, Time::scale = 1, Time::frameDelta = 0;
double Time::now = 0, Time::realNow = 0, Time::unsimulatedSeconds = 0;
int Time::frameCount = 0;

// Returns the seconds since the device was started, including the time in which it was asleep. Otherwise countdowns, for example to the end
// of a tournament, would fall behind.
static double SecondsSinceBoot() {
    timespec time;
    clock_gettime(CLOCK_BOOTTIME, &time);
    return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

void Time::SetScale(float newScale) { scale = std::isfinite(newScale) ? std::clamp(newScale, 0.0f, 100.0f) : 1; }

void Time::BeginFrame() {
    static double previousFrameStart = SecondsSinceBoot();
    const double frameStart = SecondsSinceBoot();
    BeginFrame(float(frameStart - previousFrameStart));
    previousFrameStart = frameStart;
}

void Time::BeginFrame(float realSeconds) {
    realDelta = std::max(realSeconds, 0.0f);
    realNow += realDelta;
    frameDelta = std::min(realDelta, maxFrameSeconds) * scale;
    delta = frameDelta;
    now += delta;
    unsimulatedSeconds += delta;
    ++frameCount;
}

bool Time::BeginFixedStep() {
    if (unsimulatedSeconds < fixedDelta) return false;
    unsimulatedSeconds -= fixedDelta;
    delta = fixedDelta;
    return true;
}

void Time::EndFixedSteps() { delta = frameDelta; }

void Time::Reset() {
    delta = realDelta = frameDelta = 0;
    fixedDelta = physicsStepSeconds;
    scale = 1;
    now = realNow = unsimulatedSeconds = 0;
    frameCount = 0;
}

} // namespace engine
