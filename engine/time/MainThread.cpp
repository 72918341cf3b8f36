#include "engine/time/MainThread.h"

#include <mutex>
#include <thread>
#include <vector>

namespace engine {

static const std::thread::id mainThread = std::this_thread::get_id();
static std::mutex mutex;
static std::vector<std::function<void()>> posted;

void MainThread::Post(std::function<void()> action) {
    const std::lock_guard lock(mutex);
    posted.push_back(std::move(action));
}

void MainThread::RunPosted() {
    std::vector<std::function<void()>> actions;
    {
        const std::lock_guard lock(mutex);
        actions.swap(posted);
    }
    for (const auto& action : actions) action();
}

bool MainThread::IsCurrent() { return std::this_thread::get_id() == mainThread; }

} // namespace engine
