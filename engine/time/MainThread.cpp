/*
 * Collects actions from any thread in a locked list, which is emptied in one step to run or drop
 * them.
 */
#include "engine/time/MainThread.h"

#include <mutex>
#include <utility>
#include <vector>

namespace engine {

static std::mutex mutex; // protects `posted`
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
    // The lock is free again here, so an action may call `Post`; its action waits for the next
    // call.
    for (const auto& action : TakePosted()) action();
}

void MainThread::DiscardPosted() { TakePosted(); }

} // namespace engine
