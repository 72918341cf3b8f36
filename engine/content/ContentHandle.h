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
    int64_t total = 0; // bytes; 0: all was on the device
    int64_t downloaded = 0;
    float fraction = 0; // 0 to 1
};

// One asynchronous operation on content. Copies name the same one; a routine can wait for it.
// It always ends in a later frame than it was begun, and never by an exception.
class ContentOperation {
public:
    struct State;
    using Callback = std::function<void(const ContentOperation&)>;

    ContentOperation() = default;
    explicit ContentOperation(std::shared_ptr<State> state) : state(std::move(state)) {}

    bool IsValid() const; // names an operation that is not released
    bool IsDone() const;  // true also when it is not valid
    ContentStatus Status() const;
    bool HasSucceeded() const { return Status() == ContentStatus::Succeeded; }
    std::string Error() const;
    ContentDownload Download() const;

    // Called once, also when the operation has ended already: then in the next frame.
    int WhenDone(Callback callback) const;
    void RemoveCallback(int id) const;

    // Gives back what was loaded: an asset goes when nobody holds it any more, an instance is destroyed. One that still
    // runs is given up, without a call back.
    void Release() const;

    bool operator==(const ContentOperation&) const = default;

protected:
    const std::any& AnyResult() const;
    std::shared_ptr<State> state;
};

// An operation with a result.
template <class R> class ContentHandle : public ContentOperation {
public:
    using ContentOperation::ContentOperation;
    explicit ContentHandle(const ContentOperation& operation) : ContentOperation(operation) {}

    R Result() const { // empty until it has succeeded, and when it is released
        const R* result = std::any_cast<R>(&AnyResult());
        return result ? *result : R{};
    }
    int WhenDone(std::function<void(const ContentHandle&)> callback) const {
        return ContentOperation::WhenDone([callback = std::move(callback)](const ContentOperation& done) { callback(ContentHandle(done)); });
    }
    // What comes when its owner has gone is released.
    int WhenDone(const Object* owner, std::function<void(const ContentHandle&)> callback) const {
        return WhenDone([owner = Ref<const Object>(owner), callback = std::move(callback)](const ContentHandle& done) {
            if (owner) callback(done);
            else done.Release();
        });
    }
};

} // namespace engine
