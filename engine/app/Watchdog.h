#pragma once
#include <atomic>
#include <functional>
#include <thread>

namespace engine {

// Ends the process if the game hangs: if NoteFrame isn't called for `timeout` seconds, calls `onHang` on another thread and exits.
class Watchdog {
public:
    Watchdog(float timeout, std::function<void()> onHang);
    void NoteFrame() { ++frameCount; } // call this in every frame

private:
    void Watch(std::stop_token stop) const;

    const float timeout;
    const std::function<void()> onHang;
    std::atomic<int> frameCount = 0;
    std::jthread thread; // declared last, because the thread uses the other members
};

} // namespace engine
