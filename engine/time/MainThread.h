#pragma once
#include <functional>

namespace engine {

// Runs actions on the main thread. Only this thread may use scene objects, so other threads pass their results to it with `Post`.
class MainThread {
public:
    static void Post(std::function<void()> action); // runs the action at the start of the next frame; can be called on any thread
    static void RunPosted();                        // called by App::Frame
    static void DiscardPosted();                    // called when the game ends; the waiting actions never run
};

} // namespace engine
