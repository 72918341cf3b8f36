#pragma once
#include "engine/data/Value.h"

#include <functional>
#include <string>

namespace engine {

// The service that records what players do in the game. On a desktop, each event is only a line in the log: "Analytics NAME {...}".
class Analytics {
public:
    // Calls `onDone` in the next frame. If the service isn't available, `problem` says why.
    static void Start(std::function<void(bool isAvailable, const std::string& problem)> onDone);
    static void Stop();
    static void SetUserId(const std::string& id);
    static void SetSessionTimeout(int minutes);                                          // a session ends when the player has done nothing for this long
    static void Record(const std::string& event, const Value::Members& parameters = {}); // does nothing until the service has started

    static inline std::string simulatedProblem; // for tests: if set, Start fails with this problem
};

} // namespace engine
