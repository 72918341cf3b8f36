#pragma once
#include <functional>

namespace engine {

// Scene objects belong to the main thread. Other threads hand their results over here.
class MainThread {
public:
    static void Post(std::function<void()> action); // from any thread; runs at the start of the next frame
    static void RunPosted();                        // for the frame loop
    static void DiscardPosted();                    // for the end: what still waits never runs
};

} // namespace engine
