#include "engine/time/MainThread.h"

#include <mutex>
#include <thread>
#include <utility>
#include <vector>

namespace engine {

static const std::thread::id mainThread = std::this_thread::get_id();
static std::mutex mutex;
static std::vector<std::function<void()>> posted;

void MainThread::Post(std::function<void()> action) {
    const std::lock_guard lock(mutex);
    posted.push_back(std::move(action));
}

static std::vector<std::function<void()>> TakePosted() {
    const std::lock_guard lock(mutex);
    return std::exchange(posted, {});
}

void MainThread::RunPosted() {
    for (const auto& action : TakePosted()) action();
}

void MainThread::DropPosted() { TakePosted(); }

bool MainThread::IsCurrent() { return std::this_thread::get_id() == mainThread; }

} // namespace engine
