#include "engine/time/Routine.h"

#include "engine/data/Log.h"
#include "engine/time/Time.h"

#include <vector>

namespace engine {

struct RoutineState {
    Routine::Coroutine outermost;
    Routine::Coroutine current; // the innermost one that waits
    bool isStopped = false;
    bool isResuming = false;

    detail::Resume when = detail::Resume::Frame;
    double until = 0;
    bool isRealTime = false;
    int startedInFrame = 0;
    std::function<bool()> condition;

    ~RoutineState() {
        if (outermost) outermost.destroy();
    }
    bool IsOver() const { return isStopped || !outermost || outermost.done(); }
    void End() {
        if (isResuming || !outermost) return;
        const auto finished = std::exchange(outermost, nullptr);
        condition = nullptr;
        finished.destroy();
    }
    // What runs here may stop this very routine, which then ends afterwards.
    template <class Action> auto Guarded(Action action) {
        isResuming = true;
        struct Finally {
            RoutineState& state;
            ~Finally() {
                state.isResuming = false;
                if (state.IsOver()) state.End();
            }
        } finally{*this};
        return action();
    }
    void Resume() {
        Guarded([this] { current.resume(); });
    }
    bool HasWaited(detail::Resume moment) const {
        if (IsOver() || when != moment || startedInFrame == Time::FrameCount()) return false;
        return (isRealTime ? Time::RealNow() : Time::Now()) >= until;
    }
    bool MeetsCondition() {
        return !condition || (Guarded([this] { return condition(); }) && !IsOver());
    }
};

static std::vector<std::shared_ptr<RoutineState>>& All() {
    static std::vector<std::shared_ptr<RoutineState>> all;
    return all;
}

bool RoutineHandle::IsRunning() const { return state && !state->IsOver(); }

void RoutineHandle::Stop() {
    if (!state) return;
    state->isStopped = true;
    state->End();
}

Routine& Routine::operator=(Routine&& other) noexcept {
    if (coroutine) coroutine.destroy();
    coroutine = other.Release();
    return *this;
}

Routine::~Routine() {
    if (coroutine) coroutine.destroy();
}

void detail::Wait::await_suspend(std::coroutine_handle<>) {
    state->when = when;
    state->isRealTime = isRealTime;
    state->until = seconds <= 0 ? 0 : (isRealTime ? Time::RealNow() : Time::Now()) + seconds;
    state->condition = std::move(condition);
    // Whatever is waited for comes in a later frame, but a fixed step or the end of the frame may come in this one.
    state->startedInFrame = when == Resume::Frame ? Time::FrameCount() : -1;
}

std::coroutine_handle<> Routine::promise_type::Finish::await_suspend(Coroutine finished) noexcept {
    const Coroutine caller = finished.promise().caller;
    if (!caller) return std::noop_coroutine();
    finished.promise().state->current = caller;
    return caller;
}

void Routine::promise_type::unhandled_exception() {
    try {
        throw;
    } catch (const std::exception& failure) {
        LogError("A routine ended early: ", failure.what());
    } catch (...) {
        LogError("A routine ended early.");
    }
}

std::coroutine_handle<> Routine::promise_type::Inner::await_suspend(Coroutine outer) {
    if (outer.promise().state->isStopped) return std::noop_coroutine();
    inner.promise().state = outer.promise().state;
    inner.promise().caller = outer;
    inner.promise().state->current = inner;
    return inner;
}

RoutineHandle Routines::Add(Routine routine) {
    auto state = std::make_shared<RoutineState>();
    state->outermost = state->current = routine.Release();
    state->outermost.promise().state = state.get();
    All().push_back(state);
    return RoutineHandle(state);
}

void Routines::Begin(const RoutineHandle& added) {
    const std::shared_ptr<RoutineState> state = added.state; // the handle itself may go meanwhile
    state->Resume();
}

static void RunDue(detail::Resume moment) {
    const size_t count = All().size(); // those started meanwhile have run already
    for (size_t i = 0; i < count && i < All().size(); ++i) {
        if (!All()[i]->HasWaited(moment)) continue;
        const std::shared_ptr<RoutineState> state = All()[i];
        if (state->MeetsCondition()) state->Resume();
    }
    std::erase_if(All(), [](const auto& state) { return state->IsOver() && !state->isResuming; });
}

void Routines::RunFrame() { RunDue(detail::Resume::Frame); }
void Routines::RunFixedStep() { RunDue(detail::Resume::FixedStep); }
void Routines::RunEndOfFrame() { RunDue(detail::Resume::EndOfFrame); }

void Routines::StopAll() {
    const auto routines = All();
    for (const auto& state : routines) RoutineHandle(state).Stop();
    std::erase_if(All(), [](const auto& state) { return !state->isResuming; });
}

int Routines::Count() { return int(All().size()); }

RoutineHandle RunRoutine(Routine routine) {
    const RoutineHandle started = Routines::Add(std::move(routine));
    Routines::Begin(started);
    return started;
}

static Routine CallLater(float seconds, std::function<void()> action) {
    co_await RealSeconds(seconds);
    action();
}

RoutineHandle CallAfterRealTime(float seconds, std::function<void()> action) { return RunRoutine(CallLater(seconds, std::move(action))); }

} // namespace engine
