/*
 * Tests how routines, which are coroutines that a component starts, run from wait to wait and how
 * they end. The routines append a word to one shared trace at their steps, and the tests compare
 * that text after a known number of frames, so both the order and the frame of a step count. Outer
 * waits for Inner on its way. A derived fixture covers routines that are stopped by their own
 * code.
 */
#include "tests/support/TestWorld.h"

namespace engine {

class RoutineTest : public TestWorld {
public:
    class Owner : public Component {};

    std::string trace; // the steps that the routines have run
    bool canOuterEnd = false;

    // Records when the routine that has this object ends or is stopped.
    struct CleanUp {
        std::string& trace;
        // Runs when the coroutine's local variables are destroyed, after its last step as well as
        // after a stop. The routine must be gone before the trace is, because this writes to it
        // through a reference.
        ~CleanUp() { trace += "cleanup "; }
    };

    Routine Inner() {
        trace += "inner1 ";
        co_await Seconds(0.05f);
        trace += "inner2 ";
    }
    Routine Outer() {
        const CleanUp cleanUp{trace};
        trace += "outer1 ";
        co_await Inner();
        trace += "outer2 ";
        co_await NextFrame();
        trace += "outer3 ";
        co_await Until([this] { return canOuterEnd; });
        trace += "outer4 ";
    }
};

TEST_F(RoutineTest, RunsImmediatelyUntilItsFirstWaitAndWaitsForInnerRoutines) {
    Component& owner = World::CreateObject("Owner").Add<Owner>();
    const RoutineHandle handle = owner.StartRoutine(Outer());
    EXPECT_EQ(trace, "outer1 inner1 ");
    Step(2, 0.02f); // shorter than the wait of the inner routine
    EXPECT_EQ(trace, "outer1 inner1 ");
    // The third frame brings the time to 0.06 s, which ends the wait of 0.05 s, and Outer goes on
    // in that frame. The fourth one ends NextFrame, so only the condition is left.
    Step(2, 0.02f);
    EXPECT_EQ(trace, "outer1 inner1 inner2 outer2 outer3 ");

    canOuterEnd = true;
    Step();
    EXPECT_EQ(trace, "outer1 inner1 inner2 outer2 outer3 outer4 cleanup ");
    EXPECT_FALSE(handle.IsRunning());
}

TEST_F(RoutineTest, EndsWhenItsObjectBecomesInactiveButNotWhenItsComponentIsDisabled) {
    SceneObject& object = World::CreateObject("Owner");
    Component& owner = object.Add<Owner>();
    owner.StartRoutine(Outer());
    owner.SetEnabled(false);
    Step(4);
    EXPECT_EQ(trace, "outer1 inner1 inner2 outer2 outer3 ");

    object.SetActive(false);
    EXPECT_EQ(trace, "outer1 inner1 inner2 outer2 outer3 cleanup ");
    EXPECT_EQ(Routines::Count(), 1); // the routine is only removed in the next frame
    Step();
    EXPECT_EQ(Routines::Count(), 0);
}

// Tests routines that stop themselves.
class SelfStoppingRoutineTest : public RoutineTest {
public:
    SceneObject& object = World::CreateObject("Owner");
    Component& owner = object.Add<Owner>();
    // Assigned when StartRoutine returns, so it doesn't refer to the new routine yet while that
    // runs up to its first wait.
    RoutineHandle handle;

    using StopFunction = std::function<void()>;
    // The functions read the handle when they are called, so one list works for each routine that
    // a test starts.
    const std::vector<StopFunction> waysToStop = {
        [this] { handle.Stop(); },
        [this] { owner.StopRoutines(); },
        [this] { object.SetActive(false); },
        [] { Routines::StopAll(); },
    };

    Routine StopBetweenWaits(StopFunction stop) {
        const CleanUp cleanUp{trace};
        co_await NextFrame();
        stop();
        trace += "until next wait ";
        // The stop takes effect here. Inner doesn't even begin: the expected trace has no
        // "inner1".
        co_await Inner();
        trace += "never ";
    }
    Routine StopInConditionOfWait(StopFunction stop) {
        const CleanUp cleanUp{trace};
        co_await NextFrame();
        const auto stopInCondition = [stop] {
            stop();
            // Even a condition that is met doesn't let a stopped routine go on.
            return true;
        };
        co_await Until(stopInCondition);
        trace += "never ";
    }
    Routine StopBeforeFirstWait() {
        const CleanUp cleanUp{trace};
        object.SetActive(false);
        co_await NextFrame();
        trace += "never ";
    }
};

TEST_F(SelfStoppingRoutineTest, RunsUntilItsNextWait) {
    for (const StopFunction& stop : waysToStop) {
        trace.clear();
        object.SetActive(true); // one of the ways deactivates the object
        handle = owner.StartRoutine(StopBetweenWaits(stop));
        Step(5); // 0.1 s, longer than all waits
        EXPECT_EQ(trace, "until next wait cleanup ");
        EXPECT_EQ(Routines::Count(), 0);
    }
}

TEST_F(SelfStoppingRoutineTest, EndsAtTheWaitWhoseConditionStopsIt) {
    for (const StopFunction& stop : waysToStop) {
        trace.clear();
        object.SetActive(true); // one of the ways deactivates the object
        handle = owner.StartRoutine(StopInConditionOfWait(stop));
        Step(5); // 0.1 s, longer than all waits
        EXPECT_EQ(trace, "cleanup ");
        EXPECT_EQ(Routines::Count(), 0);
    }
}

TEST_F(SelfStoppingRoutineTest, CanStopBeforeItsFirstWait) {
    owner.StartRoutine(StopBeforeFirstWait());
    // No frame has run: the routine is already cleaned up when StartRoutine returns.
    EXPECT_EQ(trace, "cleanup ");
}

TEST_F(RoutineTest, RealTimeCallsRunWhileGameTimeStandsStill) {
    int gameTimeCalls = 0, realTimeCalls = 0;
    Component& owner = World::CreateObject("Owner").Add<Owner>();
    owner.CallAfter(0.03f, [&] { ++gameTimeCalls; });
    CallAfterRealTime(0.03f, [&] { ++realTimeCalls; });
    owner.object.SetActive(false); // this must not cancel the delayed call

    // At this scale, frames only add to the real time, so only the second call comes due.
    Time::SetScale(0);
    Step(5); // 0.1 s
    EXPECT_EQ(gameTimeCalls, 0);
    EXPECT_EQ(realTimeCalls, 1);

    Time::SetScale(1);
    Step(5); // 0.1 s
    EXPECT_EQ(gameTimeCalls, 1);
    EXPECT_EQ(realTimeCalls, 1);
}

} // namespace engine
