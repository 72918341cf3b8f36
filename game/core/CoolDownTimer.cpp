#include "game/core/CoolDownTimer.h"

#include "engine/time/Time.h"

namespace zento {

bool CoolDownTimer::IsCoolDownComplete() const { return Time::RealNow() >= m_coolDownCompleteTime; }

void CoolDownTimer::StartCoolDown() {
    if (GlobalContext) OnCompleteGlobalAction.Raise(false);
    m_coolDownCompleteTime = Time::RealNow() + coolDownAmount;
    wait.Stop();
    if (GlobalContext && GlobalContext->object.IsActive()) wait = GlobalContext->StartRoutine(TellWhenOver());
    else OnCompleteGlobalAction.Raise(true);
}

Routine CoolDownTimer::TellWhenOver() {
    co_await Until([this] { return IsCoolDownComplete(); });
    OnCompleteGlobalAction.Raise(true);
}

static Routine RunAfter(float seconds, Action action) {
    co_await RealSeconds(seconds);
    if (action) action();
}

void CoolDownTimer::StartCoolDown(Component& context, Action onComplete) {
    StartCoolDown();
    context.StartRoutine(RunAfter(coolDownAmount, std::move(onComplete)));
}

} // namespace zento
