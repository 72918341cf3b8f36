#pragma once
#include "engine/data/Value.h"

#include <functional>
#include <string>

namespace engine {

// Counts what players do. Here: one log line for each event, "Analytics NAME {...}".
class Analytics {
public:
    // Answers in a later frame: whether the service can be used, and otherwise why not.
    static void Start(std::function<void(bool isAvailable, const std::string& problem)> onDone);
    static void Stop();
    static void SetUserId(const std::string& id);
    static void SetSessionTimeout(int minutes);                                          // of silence, that end a visit
    static void Record(const std::string& event, const Value::Members& parameters = {}); // dropped until started

    static inline std::string problem; // for tests: what Start then reports
};

} // namespace engine
