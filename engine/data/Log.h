#pragma once
#include "engine/data/Value.h"

#include <functional>
#include <sstream>
#include <string>

namespace engine {

enum class LogLevel { Info, Warning, Error };

// Writes one line to the console and to the listeners. Any thread may call it.
void WriteLog(LogLevel level, const std::string& message);
// Listeners are called on the thread that logs, one call at a time; they must not log.
int AddLogListener(std::function<void(LogLevel, const std::string&)> listener);
void RemoveLogListener(int id);

template <class Part> decltype(auto) Shown(const Part& part) {
    if constexpr (std::is_floating_point_v<Part>) return NumberText(part);
    else return (part);
}
template <class... Parts> std::string Join(const Parts&... parts) {
    std::ostringstream text;
    (text << ... << Shown(parts));
    return text.str();
}
template <class... Parts> void Log(const Parts&... parts) { WriteLog(LogLevel::Info, Join(parts...)); }
template <class... Parts> void LogWarning(const Parts&... parts) { WriteLog(LogLevel::Warning, Join(parts...)); }
template <class... Parts> void LogError(const Parts&... parts) { WriteLog(LogLevel::Error, Join(parts...)); }

} // namespace engine
