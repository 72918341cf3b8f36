#pragma once
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace engine {

// Threads for slow work, such as decoding images. The work must not use scene objects or anything else that another thread may change. To
// use its result, call `MainThread::Post`.
class Workers {
public:
    explicit Workers(int threadCount);
    ~Workers();                           // waits until all work is done
    void Run(std::function<void()> work); // adds the work to a queue and returns immediately

private:
    void RunQueue(); // each thread runs this function

    std::mutex mutex; // protects `queue` and `isEnding`
    std::condition_variable changed;
    std::deque<std::function<void()>> queue;
    bool isEnding = false;             // true if the threads should end as soon as the queue is empty
    std::vector<std::jthread> threads; // must be the last member, so that the threads end before the other members are destroyed
};

} // namespace engine
