#include "engine/data/Log.h"

#include <cstdio>
#include <map>
#include <mutex>

namespace engine {

namespace {
struct LogState {
    std::mutex mutex;
    std::map<int, std::function<void(LogLevel, const std::string&)>> listeners;
    int nextId = 1;
};
LogState& State() {
    static LogState state;
    return state;
}
} // namespace

void WriteLog(LogLevel level, const std::string& message) {
    const std::lock_guard lock(State().mutex);
    const char* mark = level == LogLevel::Error ? "error: " : level == LogLevel::Warning ? "warning: " : "";
    std::FILE* out = level == LogLevel::Info ? stdout : stderr;
    std::fprintf(out, "%s%s\n", mark, message.c_str());
    std::fflush(out);
    for (const auto& [id, listener] : State().listeners) listener(level, message);
}

int AddLogListener(std::function<void(LogLevel, const std::string&)> listener) {
    const std::lock_guard lock(State().mutex);
    State().listeners[State().nextId] = std::move(listener);
    return State().nextId++;
}

void RemoveLogListener(int id) {
    const std::lock_guard lock(State().mutex);
    State().listeners.erase(id);
}

} // namespace engine
