#include "game/core/CoolDownTimer.h"
#include "game/core/EventTimer.h"
#include "tests/support/TestWorld.h"

#include <cmath>

namespace zento {

class TimersTest : public TestWorld {
public:
    EventTimer& timer = World::CreateObject("Timer").Add<EventTimer>();
    // The calls of the callbacks below: "a5" if countdown "a" has reported 5 remaining seconds, "a!" if it has ended.
    std::vector<std::string> calls;

    EventTimer::RemainingCallback RecordSeconds(const std::string& name) {
        return [this, name](int seconds) { calls.push_back(name + std::to_string(seconds)); };
    }
    Action RecordEnd(const std::string& name) {
        return [this, name] { calls.push_back(name + "!"); };
    }
    void Wait(float seconds) {
        constexpr float frameLength = 0.05f; // s
        Step(int(std::round(seconds / frameLength)), frameLength);
    }
};

TEST_F(TimersTest, CountdownReportsEachSecondAndOnlyOneCountdownEndsPerSecond) {
    Wait(3.6f);
    timer.RegisterForTimer("a", 30, RecordSeconds(""), RecordEnd(""));
    Step(450, 0.07f); // a second isn't a multiple of this frame length
    std::vector<std::string> expectedCalls;
    for (int seconds = 29; seconds >= 0; --seconds) expectedCalls.push_back(std::to_string(seconds));
    expectedCalls.push_back("!");
    EXPECT_EQ(calls, expectedCalls);

    calls.clear();
    timer.RegisterForTimer("a", 3, RecordSeconds("a"), RecordEnd("a"));
    EXPECT_EQ(timer.ExpiryTime("a"), 38);
    timer.RegisterForTimer("b", 3, RecordSeconds("b"), RecordEnd("b"));
    timer.RegisterForTimer("c", 9, RecordSeconds("c"), RecordEnd("c"));
    EXPECT_EQ(calls, (std::vector<std::string>{"a2", "b2", "c8"}));

    // "a" and "b" are over in the same second. "b" has to wait for the next second, and "c" reports nothing in between.
    calls.clear();
    Time::SetScale(0); // countdowns run in real time, so pausing the game doesn't stop them
    while (calls.empty() || calls.back() != "b!") Wait(0.05f);
    Time::SetScale(1);
    const auto endOfA = std::ranges::find(calls, "a!");
    ASSERT_NE(endOfA, calls.end());
    EXPECT_EQ(std::vector<std::string>(endOfA, calls.end()), (std::vector<std::string>{"a!", "b!"}));
    EXPECT_EQ(timer.RemainingTime("a"), 0);
    EXPECT_EQ(timer.ExpiryTime("b"), 0);
    EXPECT_GT(timer.RemainingTime("c"), 0);
}

TEST_F(TimersTest, CountdownCallbacksCanBeAddedReplacedAndRemoved) {
    const SceneObject& owner = World::CreateObject("Owner");
    const Ref<SceneObject> destroyedOwner = &World::CreateObject("Screen");
    timer.RegisterForTimer("a", 1, RecordSeconds("replaced"), RecordEnd("replaced"));
    calls.clear();
    timer.UpdateEvents("a", {}, [this] { timer.RegisterForTimer("a", 1, {}, RecordEnd("restarted")); });
    timer.SubscribeForTimer("a", {}, RecordEnd("added"));
    timer.SubscribeForTimer("a", {}, RecordEnd("removed"), &owner);
    timer.UnSubscribeForTimer("a", &owner);
    timer.SubscribeForTimer("a", {}, RecordEnd("owner destroyed"), destroyedOwner);
    World::DestroyNow(destroyedOwner);
    timer.RegisterForTimer("b", 0, {}, RecordEnd("countdown removed"));
    timer.RemoveEvent("b");

    Wait(6);
    EXPECT_EQ(calls, (std::vector<std::string>{"added!", "restarted!"}));
}

TEST_F(TimersTest, CountdownsThatRunOutWhileTheDeviceSleepsEndASecondAfterItWakes) {
    Wait(3.6f);
    timer.RegisterForTimer("a", 30, RecordSeconds("a"), RecordEnd("a"));
    timer.RegisterForTimer("b", 60, RecordSeconds("b"), RecordEnd("b"));
    timer.RegisterForTimer("c", 7200, RecordSeconds("c"), RecordEnd("c"));
    calls.clear();
    Step(1, 3600);                                                     // the device sleeps for an hour between two frames
    EXPECT_EQ(calls, (std::vector<std::string>{"a0", "b0", "c3599"})); // replies from the backend are handled first
    calls.clear();
    Wait(1.2f);
    EXPECT_EQ(calls, (std::vector<std::string>{"a!", "b!", "c3598"}));
}

TEST_F(TimersTest, OnlyTheFirstEventTimerIsKept) {
    const Ref<EventTimer> anotherTimer = &World::CreateObject("Copy").Add<EventTimer>();
    EXPECT_FALSE(anotherTimer);
    EXPECT_EQ(EventTimer::instance.Get(), &timer);
    EXPECT_TRUE(World::IsKeptAcrossScenes(timer.object));
}

TEST_F(TimersTest, CoolDownAlsoEndsWhileTheGameIsPaused) {
    CoolDownTimer coolDown;
    std::vector<bool> events; // values of OnCompleteGlobalAction
    coolDown.OnCompleteGlobalAction.Add([&](bool isComplete) { events.push_back(isComplete); });
    coolDown.StartCoolDown(); // nothing waits for the end, because GlobalContext isn't set
    EXPECT_FALSE(coolDown.IsCoolDownComplete());
    EXPECT_EQ(events, (std::vector<bool>{true}));

    events.clear();
    coolDown.GlobalContext = &timer;
    Time::SetScale(0);
    coolDown.StartCoolDown(timer, RecordEnd("action"));
    Wait(0.4f);
    EXPECT_FALSE(coolDown.IsCoolDownComplete());
    EXPECT_TRUE(calls.empty());
    Wait(0.2f);
    Time::SetScale(1);
    EXPECT_TRUE(coolDown.IsCoolDownComplete());
    EXPECT_EQ(events, (std::vector<bool>{false, true}));
    EXPECT_EQ(calls, (std::vector<std::string>{"action!"}));
}

} // namespace zento
