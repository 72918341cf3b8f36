#pragma once
#include "engine/object/Ref.h"

#include <concepts>
#include <coroutine>
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

namespace engine {

// What a routine can wait for, besides another Routine, a RoutineHandle or anything with `bool IsDone() const`.
struct Seconds {
    float seconds;
}; // of game time
struct RealSeconds {
    float seconds;
}; // also while the game stands still
struct NextFrame {};
struct EndOfFrame {}; // after the picture is drawn
struct NextFixedStep {};
class Until {
public:
    template <class Condition> explicit Until(Condition&& condition) : condition(std::forward<Condition>(condition)) {
        static_assert(std::is_lvalue_reference_v<Condition> || std::is_trivially_destructible_v<Condition> || std::is_same_v<Condition, std::function<bool()>>,
                      "Give this function a name before the co_await; see Routine.");
    }
    std::function<bool()> condition;
};

struct RoutineState;

// Names a started routine. Copies name the same one.
class RoutineHandle {
public:
    RoutineHandle() = default;
    explicit RoutineHandle(std::shared_ptr<RoutineState> state) : state(std::move(state)) {}
    bool IsRunning() const;
    bool IsDone() const { return !IsRunning(); }
    void Stop(); // also from within the routine: it then ends at its next wait
    explicit operator bool() const { return IsRunning(); }

private:
    friend class Routines;
    std::shared_ptr<RoutineState> state;
};

// A function that goes on over many frames:
//
//     Routine Blink() {
//         while (true) {
//             light->SetActive(!light->IsActiveSelf());
//             co_await Seconds(0.5f);
//         }
//     }
//
// Started through a component (`StartRoutine(Blink())`) it ends with it; started with RunRoutine it stands alone.
// Parameters are copied into the routine: take strings and records by value, not by reference.
//
// A trap of GCC 12: inside a co_await expression, a lambda that captures strings, handles and the like, and a record in
// braces ({.url = ...}), are destroyed twice. Make them in a line of their own, and wait for the result:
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
    Coroutine Release() { return std::exchange(coroutine, nullptr); }

private:
    Coroutine coroutine;
};

// Runs on, whatever happens to the objects in the scene.
RoutineHandle RunRoutine(Routine routine);
// After real time, on the main thread.
RoutineHandle CallAfterRealTime(float seconds, std::function<void()> action);

class Routines {
public:
    static RoutineHandle Add(Routine routine);
    static void Begin(const RoutineHandle& added); // runs it to its first wait
    // For the frame loop.
    static void RunFrame();
    static void RunFixedStep();
    static void RunEndOfFrame();
    static void StopAll();
    static int Count();
};

// ---- how waiting works ----

namespace detail {

enum class Resume { Frame, FixedStep, EndOfFrame };

struct Wait {
    RoutineState* state;
    Resume when = Resume::Frame;
    float seconds = 0;
    bool isRealTime = false;
    std::function<bool()> condition;
    bool await_ready() const { return false; }
    void await_suspend(std::coroutine_handle<>);
    void await_resume() const {}
};

} // namespace detail

struct Routine::promise_type {
    RoutineState* state = nullptr;
    Coroutine caller; // the routine that waits for this one

    Routine get_return_object() { return Routine(Coroutine::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    struct Finish {
        bool await_ready() noexcept { return false; }
        std::coroutine_handle<> await_suspend(Coroutine finished) noexcept;
        void await_resume() noexcept {}
    };
    Finish final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception();

    detail::Wait await_transform(Seconds wait) { return {state, detail::Resume::Frame, wait.seconds, false, {}}; }
    detail::Wait await_transform(RealSeconds wait) { return {state, detail::Resume::Frame, wait.seconds, true, {}}; }
    detail::Wait await_transform(NextFrame) { return {state, detail::Resume::Frame, 0, false, {}}; }
    detail::Wait await_transform(EndOfFrame) { return {state, detail::Resume::EndOfFrame, 0, false, {}}; }
    detail::Wait await_transform(NextFixedStep) { return {state, detail::Resume::FixedStep, 0, false, {}}; }
    detail::Wait await_transform(Until wait) { return {state, detail::Resume::Frame, 0, false, std::move(wait.condition)}; }
    template <class T>
    requires requires(const T& t) {
        { t.IsDone() } -> std::convertible_to<bool>;
    }
    detail::Wait await_transform(T waited) {
        return {state, detail::Resume::Frame, 0, false, [waited = std::move(waited)] { return bool(waited.IsDone()); }};
    }
    struct Inner { // another routine, as part of this one
        Coroutine inner;
        ~Inner() {
            if (inner) inner.destroy();
        }
        bool await_ready() const { return false; }
        std::coroutine_handle<> await_suspend(Coroutine outer);
        void await_resume() const {}
    };
    Inner await_transform(Routine&& routine) { return Inner{routine.Release()}; }
};

} // namespace engine
