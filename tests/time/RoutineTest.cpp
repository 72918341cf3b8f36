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
    Step(2, 0.02f);
    EXPECT_EQ(trace, "outer1 inner1 ");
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

TEST_F(RoutineTest, CanStopItselfInEveryWay) {
    SceneObject& object = World::CreateObject("Owner");
    Component& owner = object.Add<Owner>();
    RoutineHandle handle;
    const std::vector<std::function<void()>> waysToStop = {
        [&] { handle.Stop(); },
        [&] { owner.StopRoutines(); },
        [&] { object.SetActive(false); },
        [&] { Routines::StopAll(); },
    };
    const auto runAndStop = [&](std::function<void()> stop, bool stopsInCondition) -> Routine {
        const CleanUp cleanUp{trace};
        co_await NextFrame();
        const auto stopInCondition = [=] {
            stop();
            return true;
        };
        if (stopsInCondition) co_await Until(stopInCondition);
        else stop();
        trace += "until next wait ";
        co_await Inner();
        trace += "never ";
    };

    // A routine that stops itself still runs until its next wait. If it stops itself in the condition of a wait, it ends there.
    for (const bool stopsInCondition : {false, true}) {
        const std::string expectedTrace = stopsInCondition ? "cleanup " : "until next wait cleanup ";
        for (const std::function<void()>& stop : waysToStop) {
            trace.clear();
            object.SetActive(true);
            handle = owner.StartRoutine(runAndStop(stop, stopsInCondition));
            Step(5);
            EXPECT_EQ(trace, expectedTrace);
            EXPECT_EQ(Routines::Count(), 0);
        }
    }

    // A routine can also stop itself before its first wait.
    const auto deactivateOwnerImmediately = [](std::string& steps, SceneObject& ownerObject) -> Routine {
        const CleanUp cleanUp{steps};
        ownerObject.SetActive(false);
        co_await NextFrame();
        steps += "never ";
    };
    trace.clear();
    object.SetActive(true);
    owner.StartRoutine(deactivateOwnerImmediately(trace, object));
    EXPECT_EQ(trace, "cleanup ");
}

TEST_F(RoutineTest, RealTimeCallsRunWhileGameTimeStandsStill) {
    int gameTimeCalls = 0, realTimeCalls = 0;
    Component& owner = World::CreateObject("Owner").Add<Owner>();
    owner.CallAfter(0.03f, [&] { ++gameTimeCalls; });
    CallAfterRealTime(0.03f, [&] { ++realTimeCalls; });
    owner.object.SetActive(false); // this must not cancel the delayed call

    Time::SetScale(0);
    Step(5);
    EXPECT_EQ(gameTimeCalls, 0);
    EXPECT_EQ(realTimeCalls, 1);
    Time::SetScale(1);
    Step(5);
    EXPECT_EQ(gameTimeCalls, 1);
    EXPECT_EQ(realTimeCalls, 1);
}

} // namespace engine
