/*
 * Tracks work that runs over several frames and tells waiting code when it ends. Handles are thin
 * views of one shared state, so what is done through one copy shows in the others. The state
 * leaves `Running` at most once, through `Succeed` or `Fail`, which then run the callbacks.
 * `Release` drops the callbacks and hands an existing result back for disposal.
 */
#include "engine/content/ContentHandle.h"

#include "engine/content/ContentState.h"
#include "engine/data/Log.h"
#include "engine/time/MainThread.h"

namespace engine {

bool ContentOperation::IsValid() const { return state && !state->isReleased; }
bool ContentOperation::IsDone() const { return !IsValid() || state->status != ContentStatus::Running; }
// `Release` leaves the status as it was, so a released operation can still report `Succeeded`
// although its result is gone.
ContentStatus ContentOperation::Status() const { return state ? state->status : ContentStatus::Failed; }
std::string ContentOperation::Error() const { return state ? state->error : "there is no such operation"; }

ContentDownload ContentOperation::Download() const {
    ContentDownload download;
    if (state && state->getDownload) download = state->getDownload();
    // Success counts as fully downloaded, whatever the last progress was: 50 of 200 bytes gives
    // 0.25 while running, but 1 after success.
    if (HasSucceeded()) download.downloaded = download.total;
    if (download.total > 0) download.fraction = float(double(download.downloaded) / double(download.total));
    else download.fraction = HasSucceeded() ? 1.0f : 0.0f;
    return download;
}

const std::any& ContentOperation::AnyResult() const {
    static const std::any noResult;
    return state ? state->result : noResult;
}

int ContentOperation::WhenDone(Callback callback) const {
    // Ids start at 1, so 0 matches no callback in `RemoveCallback`.
    if (!IsValid()) return 0;
    const int id = state->nextCallbackId;
    ++state->nextCallbackId;
    state->callbacks.emplace_back(id, std::move(callback));
    // The posted function shares ownership of the state, so the callbacks can run even if the
    // handles are gone by then.
    if (IsDone()) MainThread::Post([state = state] { state->RunCallbacks(); });
    return id;
}

void ContentOperation::RemoveCallback(int id) const {
    if (state) std::erase_if(state->callbacks, [&](const auto& entry) { return entry.first == id; });
}

void ContentOperation::Release() const {
    if (!IsValid()) return;
    const std::shared_ptr<State> releasedState = state; // the functions below can destroy this handle, and with it `state`
    // Set before any outside code can run, so that a nested `Release` returns at once and the
    // result is given up only once.
    releasedState->isReleased = true;
    releasedState->callbacks.clear();
    const std::any result = std::exchange(releasedState->result, {});
    if (releasedState->onResultReleased && result.has_value()) releasedState->onResultReleased(result);
}

void ContentOperation::State::Succeed(std::any operationResult) {
    if (isReleased || status != ContentStatus::Running) return;
    result = std::move(operationResult);
    // Result and status must be set before the callbacks run, because callbacks read both through
    // their handle.
    status = ContentStatus::Succeeded;
    RunCallbacks();
}

void ContentOperation::State::Fail(const std::string& reason) {
    if (isReleased || status != ContentStatus::Running) return;
    LogError("Content, ", subject, ": ", reason);
    error = reason;
    status = ContentStatus::Failed;
    RunCallbacks();
}

void ContentOperation::State::RunCallbacks() {
    const auto self = shared_from_this(); // a callback can destroy the last handle, and with it this object
    // Each callback is removed before it is called: it can add and remove callbacks, or release the operation.
    while (!callbacks.empty()) {
        const Callback callback = std::move(callbacks.front().second);
        callbacks.erase(callbacks.begin());
        callback(ContentOperation(self));
    }
}

} // namespace engine
