#include "engine/content/ContentHandle.h"

#include "engine/content/ContentState.h"
#include "engine/data/Log.h"
#include "engine/time/MainThread.h"

namespace engine {

bool ContentOperation::IsValid() const { return state && !state->isReleased; }
bool ContentOperation::IsDone() const { return !IsValid() || state->status != ContentStatus::Running; }
ContentStatus ContentOperation::Status() const { return state ? state->status : ContentStatus::Failed; }
std::string ContentOperation::Error() const { return state ? state->error : "there is no such operation"; }

ContentDownload ContentOperation::Download() const {
    ContentDownload download = state && state->download ? state->download() : ContentDownload{};
    if (HasSucceeded()) download.downloaded = download.total;
    download.fraction = download.total > 0 ? float(double(download.downloaded) / double(download.total)) : HasSucceeded() ? 1.0f : 0.0f;
    return download;
}

const std::any& ContentOperation::AnyResult() const {
    static const std::any none;
    return state ? state->result : none;
}

int ContentOperation::WhenDone(Callback callback) const {
    if (!IsValid()) return 0;
    const int id = state->nextCallback++;
    state->callbacks.emplace_back(id, std::move(callback));
    if (IsDone()) MainThread::Post([state = state] { state->RunCallbacks(); });
    return id;
}

void ContentOperation::RemoveCallback(int id) const {
    if (state) std::erase_if(state->callbacks, [&](const auto& entry) { return entry.first == id; });
}

void ContentOperation::Release() const {
    if (!IsValid()) return;
    const auto held = state; // giving back may end the last handle
    held->isReleased = true;
    held->callbacks.clear();
    const std::any result = std::exchange(held->result, {});
    if (held->giveBack && result.has_value()) held->giveBack(result);
}

void ContentOperation::State::Succeed(std::any what) {
    if (isReleased || status != ContentStatus::Running) return;
    result = std::move(what);
    status = ContentStatus::Succeeded;
    RunCallbacks();
}

void ContentOperation::State::Fail(const std::string& why) {
    if (isReleased || status != ContentStatus::Running) return;
    LogError("Content, ", subject, ": ", why);
    error = why;
    status = ContentStatus::Failed;
    RunCallbacks();
}

void ContentOperation::State::RunCallbacks() {
    const auto self = shared_from_this();
    while (!callbacks.empty()) { // one at a time: it may remove or release
        const Callback callback = std::move(callbacks.front().second);
        callbacks.erase(callbacks.begin());
        callback(ContentOperation(self));
    }
}

} // namespace engine
