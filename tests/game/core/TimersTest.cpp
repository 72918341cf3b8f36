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

TEST_F(TimersTest, CountdownReportsEachSecond) {
    Wait(3.6f); // the countdown doesn't start at a full second
    timer.RegisterForTimer("a", 30, RecordSeconds("a"), RecordEnd("a"));
    Step(450, 0.07f); // 31.5 s; a second isn't a multiple of this frame length

    std::vector<std::string> expectedCalls;
    for (int seconds = 29; seconds >= 0; --seconds) expectedCalls.push_back("a" + std::to_string(seconds));
    expectedCalls.push_back("a!");
    EXPECT_EQ(calls, expectedCalls);
}

TEST_F(TimersTest, OnlyOneCountdownEndsPerSecond) {
    Wait(3.1f);
    timer.RegisterForTimer("a", 3, RecordSeconds("a"), RecordEnd("a"));
    timer.RegisterForTimer("b", 3, RecordSeconds("b"), RecordEnd("b"));
    timer.RegisterForTimer("c", 9, RecordSeconds("c"), RecordEnd("c"));
    EXPECT_EQ(timer.ExpiryTime("a"), 6);                            // 3.1 s + 3 s, without the fraction
    EXPECT_EQ(calls, (std::vector<std::string>{"a2", "b2", "c8"})); // the remaining full seconds

    calls.clear();
    Time::SetScale(0); // countdowns run in real time, so pausing the game doesn't stop them
    Wait(4.2f);        // up to 7.3 s
    Time::SetScale(1);

    EXPECT_EQ(calls, (std::vector<std::string>{
                         "a1", "b1", "c7", // at 4 s
                         "a0", "b0", "c6", // at 5 s
                         "a!",             // at 6 s; "b" is over, too, but has to wait, and "c" reports nothing meanwhile
                         "b!",             // at 7 s
                     }));
    EXPECT_EQ(timer.RemainingTime("a"), 0);
    EXPECT_EQ(timer.ExpiryTime("b"), 0);
    EXPECT_GT(timer.RemainingTime("c"), 0);
}

TEST_F(TimersTest, CountdownCallbacksCanBeAddedReplacedAndRemoved) {
    timer.RegisterForTimer("a", 1, RecordSeconds("replaced"), RecordEnd("replaced"));
    calls.clear();
    const auto restartCountdown = [this] { timer.RegisterForTimer("a", 1, {}, RecordEnd("restarted")); };
    timer.UpdateEvents("a", {}, restartCountdown); // replaces the first callbacks
    timer.SubscribeForTimer("a", {}, RecordEnd("added"));

    // These callbacks must not be called.
    const SceneObject& owner = World::CreateObject("Owner");
    timer.SubscribeForTimer("a", {}, RecordEnd("removed"), &owner);
    timer.UnSubscribeForTimer("a", &owner);
    SceneObject& destroyedOwner = World::CreateObject("Screen");
    timer.SubscribeForTimer("a", {}, RecordEnd("owner destroyed"), &destroyedOwner);
    World::DestroyNow(&destroyedOwner);
    timer.RegisterForTimer("b", 0, {}, RecordEnd("countdown removed"));
    timer.RemoveEvent("b");

    Wait(6); // until all countdowns have ended
    EXPECT_EQ(calls, (std::vector<std::string>{"added!", "restarted!"}));
}

TEST_F(TimersTest, CountdownsThatRunOutWhileTheDeviceSleepsEndASecondAfterItWakes) {
    constexpr int hour = 3600; // s
    Wait(3.6f);
    timer.RegisterForTimer("a", 30, RecordSeconds("a"), RecordEnd("a"));
    timer.RegisterForTimer("b", 60, RecordSeconds("b"), RecordEnd("b"));
    timer.RegisterForTimer("c", 2 * hour, RecordSeconds("c"), RecordEnd("c"));

    // The device sleeps between two frames. When it wakes, replies from the backend are handled before any countdown ends.
    calls.clear();
    Step(1, hour);
    EXPECT_EQ(calls, (std::vector<std::string>{"a0", "b0", "c3599"}));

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
    CoolDownTimer coolDown; // takes 0.5 s
    coolDown.GlobalContext = &timer;
    std::vector<bool> events; // values of OnCompleteGlobalAction: false at the start of a cool-down, true at its end
    coolDown.OnCompleteGlobalAction.Add([&](bool isComplete) { events.push_back(isComplete); });

    Time::SetScale(0); // pauses the game
    coolDown.StartCoolDown(timer, RecordEnd("action"));
    Wait(0.4f);
    EXPECT_FALSE(coolDown.IsCoolDownComplete());
    EXPECT_TRUE(calls.empty());

    Wait(0.2f); // up to 0.6 s
    Time::SetScale(1);
    EXPECT_TRUE(coolDown.IsCoolDownComplete());
    EXPECT_EQ(events, (std::vector<bool>{false, true}));
    EXPECT_EQ(calls, (std::vector<std::string>{"action!"}));
}

TEST_F(TimersTest, CoolDownWithoutAContextReportsItsEndAtOnce) {
    CoolDownTimer coolDown; // GlobalContext isn't set, so nothing can wait for the end
    std::vector<bool> events;
    coolDown.OnCompleteGlobalAction.Add([&](bool isComplete) { events.push_back(isComplete); });
    coolDown.StartCoolDown();
    EXPECT_FALSE(coolDown.IsCoolDownComplete());
    EXPECT_EQ(events, (std::vector<bool>{true}));
}

} // namespace zento
