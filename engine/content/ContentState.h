#pragma once
#include "engine/content/ContentHandle.h"

namespace engine {

// The working side of a content operation.
struct ContentOperation::State : std::enable_shared_from_this<State> {
    std::string subject; // what it is about, for the log
    ContentStatus status = ContentStatus::Running;
    bool isReleased = false;
    std::string error;
    std::any result;
    std::function<ContentDownload()> download;
    std::function<void(const std::any& result)> giveBack;
    std::vector<std::pair<int, Callback>> callbacks;
    int nextCallback = 1;

    void Succeed(std::any what = {});
    void Fail(const std::string& why);
    void RunCallbacks();
};

inline std::shared_ptr<ContentOperation::State> NewContentOperation(std::string subject) {
    auto state = std::make_shared<ContentOperation::State>();
    state->subject = std::move(subject);
    return state;
}

} // namespace engine
