#include "engine/time/Workers.h"

#include <utility>

namespace engine {

Workers::Workers(int threadCount) {
    for (int i = 0; i < threadCount; ++i) threads.emplace_back([this] { RunQueue(); });
}

Workers::~Workers() {
    const std::lock_guard lock(mutex);
    isEnding = true;
    changed.notify_all();
}

void Workers::Run(std::function<void()> work) {
    const std::lock_guard lock(mutex);
    queue.push_back(std::move(work));
    changed.notify_one();
}

void Workers::RunQueue() {
    std::unique_lock lock(mutex);
    while (true) {
        changed.wait(lock, [this] { return isEnding || !queue.empty(); });
        if (queue.empty()) return;
        std::function<void()> work = std::move(queue.front());
        queue.pop_front();

        lock.unlock();
        work();
        work = nullptr; // destroys the captured objects while the mutex is unlocked, because their destructors may call `Run`
        lock.lock();
    }
}

} // namespace engine
