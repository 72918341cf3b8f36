#include "engine/time/Workers.h"

#include <utility>

namespace engine {

Workers::Workers(int count) {
    for (int i = 0; i < count; ++i) threads.emplace_back([this] { Work(); });
}

Workers::~Workers() {
    const std::lock_guard lock(mutex);
    isEnding = true;
    changed.notify_all();
}

void Workers::Run(std::function<void()> work) {
    const std::lock_guard lock(mutex);
    waiting.push_back(std::move(work));
    changed.notify_one();
}

void Workers::Work() {
    std::unique_lock lock(mutex);
    while (true) {
        changed.wait(lock, [this] { return isEnding || !waiting.empty(); });
        if (waiting.empty()) return;
        auto work = std::exchange(waiting.front(), nullptr);
        waiting.pop_front();
        lock.unlock();
        work();
        work = nullptr; // with all that it holds
        lock.lock();
    }
}

} // namespace engine
