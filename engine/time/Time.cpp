#include "engine/time/Time.h"

#include <algorithm>
#include <cmath>
#include <ctime>

namespace engine {

float Time::delta = 0, Time::realDelta = 0, Time::fixedDelta = 0.02f, Time::scale = 1, Time::frameDelta = 0;
double Time::now = 0, Time::realNow = 0, Time::owed = 0;
int Time::frameCount = 0;

// The one clock that goes on while the device sleeps, as the backend's does.
static double WallSeconds() {
    timespec time;
    clock_gettime(CLOCK_BOOTTIME, &time);
    return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

void Time::SetScale(float newScale) { scale = std::isfinite(newScale) ? std::clamp(newScale, 0.0f, 100.0f) : 1; }

void Time::BeginFrame() {
    static double last = WallSeconds();
    const double wall = WallSeconds();
    BeginFrame(float(wall - last));
    last = wall;
}

void Time::BeginFrame(float realSeconds) {
    realDelta = std::max(realSeconds, 0.0f);
    realNow += realDelta;
    frameDelta = delta = std::min(realDelta, maxFrameSeconds) * scale;
    now += delta;
    owed += delta;
    ++frameCount;
}

bool Time::BeginFixedStep() {
    if (owed < fixedDelta) return false;
    owed -= fixedDelta;
    delta = fixedDelta;
    return true;
}

void Time::EndFixedSteps() { delta = frameDelta; }

void Time::Reset() {
    delta = realDelta = frameDelta = 0;
    fixedDelta = 0.02f;
    scale = 1;
    now = realNow = owed = 0;
    frameCount = 0;
}

} // namespace engine
