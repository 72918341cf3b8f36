#pragma once
#include "engine/object/Ref.h"

#include <concepts>
#include <coroutine>
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

namespace engine {

struct RoutineState;

// A function that can wait, and therefore runs over many frames:
//
//     Routine Blink() {
//         while (true) {
//             light->SetActive(!light->IsActiveSelf());
//             co_await Seconds(0.5f);
//         }
//     }
//
// Start it in a component with `StartRoutine(Blink())`. It runs immediately up to its first `co_await`. It ends early if the component is
// destroyed or its object becomes inactive. `RunRoutine(Blink())` starts a routine that doesn't depend on any object.
//
// Pass strings and structs by value. A reference could become invalid while the routine waits.
//
// Caution: GCC 12 destroys some temporary objects twice if they are created in a `co_await` expression. These are lambdas that capture
// strings, handles and the like, and structs in braces, such as {.url = ...}. Store them in a variable first:
//
//     const auto isReady = [car] { return car.IsDone(); };
//     co_await Until(isReady);
class Routine {
public:
    struct promise_type;
    using Coroutine = std::coroutine_handle<promise_type>;

    explicit Routine(Coroutine coroutine) : coroutine(coroutine) {}
    Routine(Routine&& other) noexcept : coroutine(std::exchange(other.coroutine, nullptr)) {}
    Routine& operator=(Routine&& other) noexcept;
    ~Routine();
    Coroutine Release() { return std::exchange(coroutine, nullptr); } // the caller must destroy the returned coroutine

private:
    Coroutine coroutine;
};

// ---- what a routine can wait for ----
// It can also wait for another Routine, for a RoutineHandle, or for any object that has the function `bool IsDone() const`.

struct Seconds { // game time
    float seconds;
};
struct RealSeconds { // real time, which also passes while the game is paused
    float seconds;
};
struct NextFrame {};
struct EndOfFrame {};    // after the frame has been drawn
struct NextFixedStep {}; // after the next physics step
// Waits until the condition is true. The condition is checked once in each frame, starting with the next one.
class Until {
public:
    template <class Condition> explicit Until(Condition&& condition) : condition(std::forward<Condition>(condition)) {
        static_assert(std::is_lvalue_reference_v<Condition> || std::is_trivially_destructible_v<Condition> || std::is_same_v<Condition, std::function<bool()>>,
                      "Store this lambda in a variable before the co_await. The comment at class Routine says why.");
    }
    std::function<bool()> condition;
};

// ---- starting and stopping ----

// Refers to a routine that was started. Copies refer to the same routine.
class RoutineHandle {
public:
    RoutineHandle() = default;
    explicit RoutineHandle(std::shared_ptr<RoutineState> state) : state(std::move(state)) {}
    bool IsRunning() const;
    bool IsDone() const { return !IsRunning(); }
    void Stop(); // a routine that stops itself continues up to its next `co_await`
    explicit operator bool() const { return IsRunning(); }

private:
    friend class Routines;
    std::shared_ptr<RoutineState> state;
};

// Starts a routine that doesn't depend on any object. It keeps running when another scene is loaded.
RoutineHandle RunRoutine(Routine routine);
// Calls the action on the main thread after some seconds of real time.
RoutineHandle CallAfterRealTime(float seconds, std::function<void()> action);

// All routines that are running. To start one, use `Component::StartRoutine` or `RunRoutine` instead of this class.
class Routines {
public:
    static RoutineHandle Add(Routine routine);                     // doesn't run the routine yet
    static void RunToFirstWait(const RoutineHandle& addedRoutine); // call this once after `Add`

    // ---- for App::Frame: these functions continue the routines whose wait is over ----
    static void RunFrame();
    static void RunFixedStep();
    static void RunEndOfFrame();

    static void StopAll();
    static int Count(); // for tests
};

// ---- implementation ----

namespace detail {

// The moment of a frame at which a waiting routine can continue.
enum class ResumePoint { Frame, FixedStep, EndOfFrame };

// The object that `co_await` uses to suspend a routine. The routine continues when the time has passed and the condition is true.
struct Wait {
    RoutineState* state;
    ResumePoint resumePoint = ResumePoint::Frame;
    float seconds = 0;
    bool isRealTime = false;
    std::function<bool()> condition = nullptr; // not set if the routine only waits for a time

    bool await_ready() const { return false; }
    void await_suspend(std::coroutine_handle<>);
    void await_resume() const {}
};

} // namespace detail

// The compiler calls the functions of this struct. Their names are given by the C++ standard.
struct Routine::promise_type {
    RoutineState* state = nullptr;
    Coroutine caller; // the routine that waits for this one; null if there is none

    Routine get_return_object() { return Routine(Coroutine::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    // At its end, a routine continues the routine that waits for it.
    struct ContinueCaller {
        bool await_ready() noexcept { return false; }
        std::coroutine_handle<> await_suspend(Coroutine finished) noexcept;
        void await_resume() noexcept {}
    };
    ContinueCaller final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception();

    detail::Wait await_transform(Seconds time) { return {.state = state, .seconds = time.seconds}; }
    detail::Wait await_transform(RealSeconds time) { return {.state = state, .seconds = time.seconds, .isRealTime = true}; }
    detail::Wait await_transform(NextFrame) { return {.state = state}; }
    detail::Wait await_transform(EndOfFrame) { return {.state = state, .resumePoint = detail::ResumePoint::EndOfFrame}; }
    detail::Wait await_transform(NextFixedStep) { return {.state = state, .resumePoint = detail::ResumePoint::FixedStep}; }
    detail::Wait await_transform(Until until) { return {.state = state, .condition = std::move(until.condition)}; }
    template <class T>
    requires requires(const T& operation) {
        { operation.IsDone() } -> std::convertible_to<bool>;
    }
    detail::Wait await_transform(T operation) {
        return {.state = state, .condition = [operation = std::move(operation)] { return bool(operation.IsDone()); }};
    }

    // Runs another routine, and continues this one when the other has ended.
    struct RunInner {
        Coroutine inner;
        ~RunInner() {
            if (inner) inner.destroy();
        }
        bool await_ready() const { return false; }
        std::coroutine_handle<> await_suspend(Coroutine outer);
        void await_resume() const {}
    };
    RunInner await_transform(Routine&& routine) { return RunInner{routine.Release()}; }
};

} // namespace engine
