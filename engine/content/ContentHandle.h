#pragma once
#include "engine/object/Ref.h"

#include <any>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace engine {

enum class ContentStatus { Running, Succeeded, Failed };

struct ContentDownload {
    int64_t total = 0;      // bytes; 0 if everything is on the device already
    int64_t downloaded = 0; // bytes
    float fraction = 0;     // 0 to 1
};

// Loading, downloading or deleting content takes several frames. This handle shows how far it is. All copies of a handle belong to the same
// operation. Routines can wait for it with co_await. An operation never ends in the frame in which it was started.
class ContentOperation {
public:
    struct State;
    using Callback = std::function<void(const ContentOperation&)>;

    ContentOperation() = default;
    explicit ContentOperation(std::shared_ptr<State> state) : state(std::move(state)) {}

    bool IsValid() const; // false for an empty handle and after `Release`
    bool IsDone() const;  // true if the operation has succeeded or failed, or if the handle is not valid
    ContentStatus Status() const;
    bool HasSucceeded() const { return Status() == ContentStatus::Succeeded; }
    std::string Error() const;
    ContentDownload Download() const;

    // Calls a function once when the operation has ended. If it has already ended, calls the function in the next frame.
    // Returns an id for `RemoveCallback`.
    int WhenDone(Callback callback) const;
    void RemoveCallback(int id) const;

    // Gives up the result. An instance is destroyed, a catalog is removed, and an asset is unloaded if nothing else uses it. If the operation is
    // still running, its callbacks are not called, and it won't have a result.
    void Release() const;

    bool operator==(const ContentOperation&) const = default;

protected:
    const std::any& AnyResult() const;
    std::shared_ptr<State> state;
};

// An operation with a result of type R.
template <class R> class ContentHandle : public ContentOperation {
public:
    using ContentOperation::ContentOperation;
    explicit ContentHandle(const ContentOperation& operation) : ContentOperation(operation) {}

    // Returns a default value unless the operation has succeeded and was not released.
    R Result() const {
        const R* result = std::any_cast<R>(&AnyResult());
        return result ? *result : R{};
    }
    int WhenDone(std::function<void(const ContentHandle&)> callback) const {
        return ContentOperation::WhenDone([callback = std::move(callback)](const ContentOperation& operation) { callback(ContentHandle(operation)); });
    }
    // If the owner has been destroyed by then, releases the result instead of calling the function.
    int WhenDone(const Object* owner, std::function<void(const ContentHandle&)> callback) const {
        return WhenDone([owner = Ref<const Object>(owner), callback = std::move(callback)](const ContentHandle& handle) {
            if (owner) callback(handle);
            else handle.Release();
        });
    }
};

} // namespace engine
