#include "engine/time/Routine.h"

#include "engine/data/Log.h"
#include "engine/time/Time.h"

#include <vector>

namespace engine {

// A started routine, together with the routines that it waits for.
struct RoutineState {
    Routine::Coroutine outermost; // the routine that was started; null after it was destroyed
    Routine::Coroutine innermost; // the routine that is waiting or running; the others wait for it to end
    bool isStopped = false;
    bool isExecuting = false; // true while code of the routine runs, so that it can't be destroyed yet

    // ---- what the innermost routine waits for ----
    detail::ResumePoint resumePoint = detail::ResumePoint::Frame;
    bool isRealTime = false;
    double resumeTime = 0;                     // game time, or real time if `isRealTime` is true
    int excludedFrame = 0;                     // the frame in which the wait can't end yet; -1 if there is none
    std::function<bool()> condition = nullptr; // not set if the routine only waits for a time

    ~RoutineState() {
        if (outermost) outermost.destroy();
    }

    bool IsOver() const { return isStopped || !outermost || outermost.done(); }

    void DestroyCoroutines() {
        if (isExecuting || !outermost) return;
        const Routine::Coroutine destroyed = std::exchange(outermost, nullptr);
        condition = nullptr;
        destroyed.destroy(); // also destroys the inner routines
    }

    // Exists while code of the routine runs. If this code stops or ends the routine, the routine is destroyed afterwards.
    class ExecutionScope {
    public:
        explicit ExecutionScope(RoutineState& state) : state(state) { state.isExecuting = true; }
        ~ExecutionScope() {
            state.isExecuting = false;
            if (state.IsOver()) state.DestroyCoroutines();
        }

    private:
        RoutineState& state;
    };

    void Continue() {
        const ExecutionScope scope(*this);
        innermost.resume();
    }

    // Returns true if the routine has waited long enough. If it also waits for a condition, the caller must check this condition.
    bool IsDue(detail::ResumePoint currentPoint) const {
        if (IsOver() || resumePoint != currentPoint) return false;
        if (excludedFrame == Time::FrameCount()) return false;
        const double now = isRealTime ? Time::RealNow() : Time::Now();
        return now >= resumeTime;
    }

    bool IsConditionFulfilled() {
        if (!condition) return true;
        bool isTrue = false;
        {
            const ExecutionScope scope(*this);
            isTrue = condition();
        }
        return isTrue && !IsOver(); // the condition may have stopped the routine
    }
};

static std::vector<std::shared_ptr<RoutineState>>& StartedRoutines() {
    static std::vector<std::shared_ptr<RoutineState>> routines;
    return routines;
}

// ---- Routine and RoutineHandle ----

Routine& Routine::operator=(Routine&& other) noexcept {
    if (coroutine) coroutine.destroy();
    coroutine = other.Release();
    return *this;
}

Routine::~Routine() {
    if (coroutine) coroutine.destroy();
}

bool RoutineHandle::IsRunning() const { return state && !state->IsOver(); }

void RoutineHandle::Stop() {
    if (!state) return;
    state->isStopped = true;
    state->DestroyCoroutines();
}

// ---- waiting ----

void detail::Wait::await_suspend(std::coroutine_handle<>) {
    const double now = isRealTime ? Time::RealNow() : Time::Now();
    state->resumePoint = resumePoint;
    state->isRealTime = isRealTime;
    state->resumeTime = seconds <= 0 ? 0 : now + seconds;
    state->condition = std::move(condition);
    // A wait lasts at least until the next frame. Only a wait for a physics step or for the end of the frame can already end in this frame.
    state->excludedFrame = resumePoint == ResumePoint::Frame ? Time::FrameCount() : -1;
}

std::coroutine_handle<> Routine::promise_type::RunInner::await_suspend(Coroutine outer) {
    RoutineState* state = outer.promise().state;
    if (state->isStopped) return std::noop_coroutine();
    inner.promise().state = state;
    inner.promise().caller = outer;
    state->innermost = inner;
    return inner; // runs the inner routine now
}

std::coroutine_handle<> Routine::promise_type::ContinueCaller::await_suspend(Coroutine finished) noexcept {
    const Coroutine caller = finished.promise().caller;
    if (!caller) return std::noop_coroutine();
    finished.promise().state->innermost = caller;
    return caller; // continues the caller now
}

void Routine::promise_type::unhandled_exception() {
    try {
        throw;
    } catch (const std::exception& exception) {
        LogError("A routine ended early: ", exception.what());
    } catch (...) {
        LogError("A routine ended early.");
    }
}

// ---- starting and running ----

RoutineHandle Routines::Add(Routine routine) {
    auto state = std::make_shared<RoutineState>();
    state->outermost = routine.Release();
    state->innermost = state->outermost;
    state->outermost.promise().state = state.get();
    StartedRoutines().push_back(state);
    return RoutineHandle(state);
}

void Routines::RunToFirstWait(const RoutineHandle& addedRoutine) {
    const std::shared_ptr<RoutineState> state = addedRoutine.state; // a copy, because the routine may destroy the handle
    state->Continue();
}

static void ContinueDueRoutines(detail::ResumePoint currentPoint) {
    std::vector<std::shared_ptr<RoutineState>>& routines = StartedRoutines();
    // Routines that are started in this loop have already run to their first wait, so they are excluded. The list can also become shorter,
    // because a routine may call `StopAll`.
    const size_t count = routines.size();
    for (size_t i = 0; i < count && i < routines.size(); ++i) {
        if (!routines[i]->IsDue(currentPoint)) continue;
        const std::shared_ptr<RoutineState> state = routines[i]; // a copy, because the list may change
        if (state->IsConditionFulfilled()) state->Continue();
    }
    std::erase_if(routines, [](const auto& state) { return state->IsOver() && !state->isExecuting; });
}

void Routines::RunFrame() { ContinueDueRoutines(detail::ResumePoint::Frame); }
void Routines::RunFixedStep() { ContinueDueRoutines(detail::ResumePoint::FixedStep); }
void Routines::RunEndOfFrame() { ContinueDueRoutines(detail::ResumePoint::EndOfFrame); }

void Routines::StopAll() {
    const std::vector<std::shared_ptr<RoutineState>> routines = StartedRoutines();
    for (const auto& state : routines) RoutineHandle(state).Stop();
    std::erase_if(StartedRoutines(), [](const auto& state) { return !state->isExecuting; });
}

int Routines::Count() { return int(StartedRoutines().size()); }

RoutineHandle RunRoutine(Routine routine) {
    const RoutineHandle handle = Routines::Add(std::move(routine));
    Routines::RunToFirstWait(handle);
    return handle;
}

static Routine WaitAndCall(float seconds, std::function<void()> action) {
    co_await RealSeconds(seconds);
    action();
}

RoutineHandle CallAfterRealTime(float seconds, std::function<void()> action) { return RunRoutine(WaitAndCall(seconds, std::move(action))); }

} // namespace engine
