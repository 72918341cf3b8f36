#pragma once
#include "game/Game.h"

namespace zento {

// Blocks repeated actions for a short real time: whoever acts tests IsCoolDownComplete first, and then starts it.
class CoolDownTimer {
public:
    float coolDownAmount = 0.5f;        // seconds
    double m_coolDownCompleteTime = 0;  // real time
    Event<bool> OnCompleteGlobalAction; // false: it has begun; true: it is over
    Ref<Component> GlobalContext;       // runs the wait; without one the end is told at once

    bool IsCoolDownComplete() const;
    void StartCoolDown();
    void StartCoolDown(Component& context, Action onComplete); // the action runs when it is over

    // A copy has only the length.
    CoolDownTimer() = default;
    CoolDownTimer(const CoolDownTimer& other) : coolDownAmount(other.coolDownAmount) {}
    CoolDownTimer& operator=(const CoolDownTimer& other) {
        coolDownAmount = other.coolDownAmount;
        return *this;
    }
    ~CoolDownTimer() { wait.Stop(); }
    void Describe(Fields& fields) { fields("coolDownAmount", coolDownAmount); }

private:
    Routine TellWhenOver();
    RoutineHandle wait;
};

} // namespace zento
