#pragma once
#include <functional>
#include <memory>

namespace engine {

// The app store's own dialog, in which players rate the game. First call Request, then Launch with the result. On a desktop there is no dialog,
// only a line in the log. Errors are the store's codes; 0 means success.
class AppReview {
public:
    struct Info; // the store's permission to open the dialog once

    static void Request(std::function<void(std::shared_ptr<Info> info, int error)> onDone); // `info` is null if there is an error
    static void Launch(const std::shared_ptr<Info>& info, std::function<void(int error)> onDone);

    // For tests.
    static inline int simulatedRequestError = 0, simulatedLaunchError = 0;
    static inline float answerDelay = 0; // real seconds until `onDone` is called
};

} // namespace engine
