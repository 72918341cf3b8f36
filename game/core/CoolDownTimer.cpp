/*
 * Stores the end of the cool-down as a point in real time, so the check is a plain comparison,
 * while a routine on GlobalContext reports the end through the event.
 */
#include "game/core/CoolDownTimer.h"

#include "engine/time/Time.h"

namespace zento {

bool CoolDownTimer::IsCoolDownComplete() const { return Time::RealNow() >= m_coolDownCompleteTime; }

void CoolDownTimer::StartCoolDown() {
    if (GlobalContext) OnCompleteGlobalAction.Raise(false);
    m_coolDownCompleteTime = Time::RealNow() + coolDownAmount;
    // After a restart, the earlier routine must not raise true as well.
    waitingForEnd.Stop();
    const bool canWait = GlobalContext && GlobalContext->object.IsActive();
    if (canWait) waitingForEnd = GlobalContext->StartRoutine(RaiseEventAtEnd());
    else OnCompleteGlobalAction.Raise(true);
}

Routine CoolDownTimer::RaiseEventAtEnd() {
    co_await Until([this] { return IsCoolDownComplete(); });
    OnCompleteGlobalAction.Raise(true);
}

// Takes the action by value, so the routine keeps its own copy while it waits.
static Routine RunAfter(float seconds, Action action) {
    co_await RealSeconds(seconds);
    if (action) action();
}

void CoolDownTimer::StartCoolDown(Component& context, Action onComplete) {
    StartCoolDown();
    context.StartRoutine(RunAfter(coolDownAmount, std::move(onComplete)));
}

} // namespace zento
