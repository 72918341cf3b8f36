/*
 * Prints log lines to the console and hands them to the registered listeners. One mutex guards
 * both steps and the list of listeners, so lines from several threads don't mix.
 */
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
// The state is created on first use, so other files can log even while their global variables are
// being initialized.
LogState& State() {
    static LogState state;
    return state;
}

const char* PrefixOf(LogLevel level) {
    switch (level) {
    case LogLevel::Error: return "error: ";
    case LogLevel::Warning: return "warning: ";
    default: return "";
    }
}
} // namespace

void WriteLog(LogLevel level, const std::string& message) {
    const std::lock_guard lock(State().mutex);
    std::FILE* console = level == LogLevel::Info ? stdout : stderr;
    std::fprintf(console, "%s%s\n", PrefixOf(level), message.c_str());
    std::fflush(console);
    // The mutex is still locked here, so a listener must not add or remove listeners either.
    for (const auto& [id, listener] : State().listeners) listener(level, message);
}

int AddLogListener(std::function<void(LogLevel, const std::string&)> listener) {
    const std::lock_guard lock(State().mutex);
    const int id = State().nextId;
    ++State().nextId;
    State().listeners[id] = std::move(listener);
    return id;
}

void RemoveLogListener(int id) {
    const std::lock_guard lock(State().mutex);
    State().listeners.erase(id);
}

} // namespace engine
