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

TEST_F(RoutineTest, RealTimeGoesOnWhileTheGameStands) {
    int calls = 0;
    Component& owner = World::CreateObject("O").Add<Owner>();
    owner.CallAfter(0.03f, [&] { calls += 1; });
    CallAfterReal(0.03f, [&] { calls += 10; });
    Time::SetScale(0);
    Step(5);
    EXPECT_EQ(calls, 10);
    Time::SetScale(1);
    Step(5);
    EXPECT_EQ(calls, 11);
}

} // namespace engine
