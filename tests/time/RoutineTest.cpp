#include "tests/support/TestWorld.h"

namespace engine {

class RoutineTest : public TestWorld {
public:
    class Owner : public Component {};
    std::string text;
    struct Guard { // shows that a stopped routine cleans up
        std::string& text;
        ~Guard() { text += "~"; }
    };
    Routine Inner() {
        text += "i";
        co_await Seconds(0.05f);
        text += "j";
    }
    Routine Outer() {
        const Guard guard{text};
        text += "a";
        co_await Inner();
        text += "b";
        co_await NextFrame();
        text += "c";
        co_await Until([this] { return text.ends_with("!"); });
        text += "d";
    }
};

TEST_F(RoutineTest, RunsAtOnceToItsFirstWaitAndOnThroughInnerOnes) {
    Component& owner = World::CreateObject("O").Add<Owner>();
    const RoutineHandle handle = owner.StartRoutine(Outer());
    EXPECT_EQ(text, "ai");
    Step(2, 0.02f);
    EXPECT_EQ(text, "ai");
    Step(2, 0.02f);
    EXPECT_EQ(text, "aijbc");
    text += "!";
    Step();
    EXPECT_EQ(text, "aijbc!d~");
    EXPECT_FALSE(handle.IsRunning());
}

TEST_F(RoutineTest, EndsWithItsOwnersActivityButSurvivesDisabling) {
    SceneObject& object = World::CreateObject("O");
    Component& owner = object.Add<Owner>();
    owner.StartRoutine(Outer());
    owner.SetEnabled(false);
    Step(4);
    EXPECT_EQ(text, "aijbc");
    object.SetActive(false);
    EXPECT_EQ(text, "aijbc~");
    EXPECT_EQ(Routines::Count(), 1); // forgotten in the next frame
    Step();
    EXPECT_EQ(Routines::Count(), 0);
}

TEST_F(RoutineTest, MayEndItselfInEveryWay) {
    SceneObject& object = World::CreateObject("O");
    Component& owner = object.Add<Owner>();
    RoutineHandle handle;
    const auto run = [&](std::function<void()> end, bool whileItIsAskedFor) -> Routine {
        const Guard guard{text};
        co_await NextFrame();
        const auto endItself = [=] {
            end();
            return true;
        };
        if (whileItIsAskedFor) co_await Until(endItself);
        else end();
        text += ".";
        co_await Inner();
        text += "never";
    };
    for (const bool whileItIsAskedFor : {false, true}) {
        const std::string expected = whileItIsAskedFor ? "~" : ".~";
        for (const std::function<void()>& end : std::vector<std::function<void()>>{[&] { handle.Stop(); }, [&] { owner.StopRoutines(); },
                                                                                   [&] { object.SetActive(false); }, [&] { Routines::StopAll(); }}) {
            text.clear();
            object.SetActive(true);
            handle = owner.StartRoutine(run(end, whileItIsAskedFor));
            Step(5);
            EXPECT_EQ(text, expected);
            EXPECT_EQ(Routines::Count(), 0);
        }
    }
    text.clear();
    object.SetActive(true);
    owner.StartRoutine([](RoutineTest& test, SceneObject& object) -> Routine { // already before its first wait
        const Guard guard{test.text};
        object.SetActive(false);
        co_await NextFrame();
        test.text += "never";
    }(*this, object));
    EXPECT_EQ(text, "~");
}

TEST_F(RoutineTest, RealTimeGoesOnWhileTheGameStands) {
    int calls = 0;
    Component& owner = World::CreateObject("O").Add<Owner>();
    owner.CallAfter(0.03f, [&] { calls += 1; });
    CallAfterRealTime(0.03f, [&] { calls += 10; });
    owner.object.SetActive(false); // a delayed call only ends with its component
    Time::SetScale(0);
    Step(5);
    EXPECT_EQ(calls, 10);
    Time::SetScale(1);
    Step(5);
    EXPECT_EQ(calls, 11);
}

} // namespace engine
