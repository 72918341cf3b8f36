/*
 * Watches a frame counter from a thread of its own and ends the process if the counter stands
 * still for too long. Destroying the object requests a stop and joins the thread.
 */
#include "engine/app/Watchdog.h"

#include <chrono>
#include <condition_variable>
#include <cstdlib>
#include <mutex>

namespace engine {

Watchdog::Watchdog(float timeout, std::function<void()> onHang)
    : timeout(timeout), onHang(std::move(onHang)), thread([this](std::stop_token stop) { Watch(stop); }) {}

void Watchdog::Watch(std::stop_token stop) const {
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::milliseconds checkInterval(200);
    int lastFrameCount = frameCount;
    Clock::time_point lastFrameTime = Clock::now();

    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any stopRequest;
    while (true) {
        // The condition is never true, so this sleeps for 200 ms unless a stop request wakes it
        // early.
        stopRequest.wait_for(lock, stop, checkInterval, [] { return false; });
        if (stop.stop_requested()) return;

        const int currentFrameCount = frameCount;
        if (currentFrameCount != lastFrameCount) {
            lastFrameCount = currentFrameCount;
            lastFrameTime = Clock::now();
        }
        const std::chrono::duration<float> timeWithoutFrame = Clock::now() - lastFrameTime;
        if (timeWithoutFrame.count() < timeout) continue;
        onHang();
        // Skips destructors and exit handlers, which could wait for the hanging thread.
        std::_Exit(1);
    }
}

} // namespace engine
