#pragma once
#include "engine/content/ContentHandle.h"

namespace engine {

// The state behind a ContentOperation. The code that carries out the operation calls `Succeed` or `Fail` at the end.
struct ContentOperation::State : std::enable_shared_from_this<State> {
    std::string subject; // what is being loaded, for the log
    ContentStatus status = ContentStatus::Running;
    bool isReleased = false;
    std::string error;
    std::any result;
    std::function<ContentDownload()> getDownload;                 // returns the download's progress; null if nothing has to be downloaded
    std::function<void(const std::any& result)> onResultReleased; // called when an operation with a result is released; can be null
    std::vector<std::pair<int, Callback>> callbacks;              // not called yet; each has an id
    int nextCallbackId = 1;

    // Both do nothing if the operation has already ended or was released.
    void Succeed(std::any operationResult = {});
    void Fail(const std::string& reason);

    void RunCallbacks();
};

inline std::shared_ptr<ContentOperation::State> NewOperationState(std::string subject) {
    auto state = std::make_shared<ContentOperation::State>();
    state->subject = std::move(subject);
    return state;
}

} // namespace engine
