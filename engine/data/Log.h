#pragma once
#include "engine/data/Value.h"

#include <functional>
#include <sstream>
#include <string>

namespace engine {

enum class LogLevel { Info, Warning, Error };

// Writes one line to the console and passes it to all listeners. Can be called on any thread.
void WriteLog(LogLevel level, const std::string& message);

// Adds a function that is called for each line, and returns an id for `RemoveLogListener`. The listener runs on the thread that logs, never
// on two threads at once. It must not log anything itself: that would block forever.
int AddLogListener(std::function<void(LogLevel, const std::string&)> listener);
void RemoveLogListener(int id);

namespace detail {
// Returns floating-point numbers as plain decimal text and everything else unchanged.
template <class Part> decltype(auto) ToPrintable(const Part& part) {
    if constexpr (std::is_floating_point_v<Part>) return NumberText(part);
    else return (part);
}
} // namespace detail

// Concatenates texts and numbers.
template <class... Parts> std::string Join(const Parts&... parts) {
    std::ostringstream text;
    (text << ... << detail::ToPrintable(parts));
    return text.str();
}

// Each of these functions logs one line, made of texts and numbers.
template <class... Parts> void Log(const Parts&... parts) { WriteLog(LogLevel::Info, Join(parts...)); }
template <class... Parts> void LogWarning(const Parts&... parts) { WriteLog(LogLevel::Warning, Join(parts...)); }
template <class... Parts> void LogError(const Parts&... parts) { WriteLog(LogLevel::Error, Join(parts...)); }

} // namespace engine
