#pragma once
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace engine {

// Work beside the main thread. It touches nothing that another thread changes.
class Workers {
public:
    explicit Workers(int count);
    ~Workers();                           // does first what it was asked for
    void Run(std::function<void()> work); // begun in this order, as many at a time as there are workers

private:
    void Work();

    std::mutex mutex;
    std::condition_variable changed;
    std::deque<std::function<void()>> waiting;
    bool isEnding = false;
    std::vector<std::jthread> threads; // last: they use the others
};

} // namespace engine
