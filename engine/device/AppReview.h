#pragma once
#include <functional>
#include <memory>

namespace engine {

// The store's own dialog that asks for a rating. Here it is a log line.
class AppReview {
public:
    struct Info; // serves one launch
    // Errors are the store's codes; 0 is none.
    static void Request(std::function<void(std::shared_ptr<Info> info, int error)> onDone);
    static void Launch(const std::shared_ptr<Info>& info, std::function<void(int error)> onDone);

    // For tests.
    static inline int requestError = 0, launchError = 0;
    static inline float answerTime = 0; // real seconds
};

} // namespace engine
