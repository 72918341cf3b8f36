#pragma once
#include "game/Game.h"

namespace zento {

// Prevents an action from being repeated too quickly. Before the action, check IsCoolDownComplete() and then call StartCoolDown(). The cool-down
// runs in real time.
class CoolDownTimer {
public:
    float coolDownAmount = 0.5f;        // duration in seconds
    double m_coolDownCompleteTime = 0;  // end of the cool-down (Time::RealNow)
    Event<bool> OnCompleteGlobalAction; // raised with false when the cool-down starts, and with true when it ends
    // The component that waits for the end of the cool-down. If it is null or inactive, the event is raised with true at the start.
    Ref<Component> GlobalContext;

    bool IsCoolDownComplete() const;
    void StartCoolDown();
    void StartCoolDown(Component& context, Action onComplete); // runs the action after the cool-down, unless `context` is destroyed first

    // A copy only takes over the duration.
    CoolDownTimer() = default;
    CoolDownTimer(const CoolDownTimer& other) : coolDownAmount(other.coolDownAmount) {}
    CoolDownTimer& operator=(const CoolDownTimer& other) {
        coolDownAmount = other.coolDownAmount;
        return *this;
    }
    ~CoolDownTimer() { waitingForEnd.Stop(); }
    void Describe(Fields& fields) { fields("coolDownAmount", coolDownAmount); }

private:
    Routine RaiseEventAtEnd();
    RoutineHandle waitingForEnd;
};

} // namespace zento
