#include "game/core/CoolDownTimer.h"
#include "game/core/EventTimer.h"
#include "tests/support/TestWorld.h"

namespace zento {

class TimersTest : public TestWorld {
public:
    EventTimer& timer = World::CreateObject("Timer").Add<EventTimer>();
    std::vector<std::string> told;
    EventTimer::RemainingCallback Remaining(const std::string& name) {
        return [this, name](int seconds) { told.push_back(name + std::to_string(seconds)); };
    }
    Action Done(const std::string& name) {
        return [this, name] { told.push_back(name + "!"); };
    }
    void Pass(float seconds) { Step(int(seconds / 0.05f + 0.5f), 0.05f); }
};

TEST_F(TimersTest, CountsWholeSecondsAndEndsOneCountdownATick) {
    Pass(3.6f);
    timer.RegisterForTimer("a", 30, Remaining(""), Done(""));
    Step(450, 0.07f); // of which no number makes a second
    std::vector<std::string> each;
    for (int seconds = 29; seconds >= 0; --seconds) each.push_back(std::to_string(seconds));
    each.push_back("!");
    EXPECT_EQ(told, each);
    told.clear();
    timer.RegisterForTimer("a", 3, Remaining("a"), Done("a"));
    EXPECT_EQ(timer.ExpiryTime("a"), 38);
    timer.RegisterForTimer("b", 3, Remaining("b"), Done("b"));
    timer.RegisterForTimer("c", 9, Remaining("c"), Done("c"));
    EXPECT_EQ(told, (std::vector<std::string>{"a2", "b2", "c8"}));
    told.clear();
    Time::SetScale(0); // real time goes on
    while (told.empty() || told.back() != "b!") Pass(0.05f);
    Time::SetScale(1);
    // Both end in the same second: one tick each, and nothing behind the first is told in its tick.
    const auto end = std::find(told.begin(), told.end(), "a!");
    ASSERT_NE(end, told.end());
    EXPECT_EQ(std::vector<std::string>(end, told.end()), (std::vector<std::string>{"a!", "b!"}));
    EXPECT_EQ(timer.RemainingTime("a"), 0);
    EXPECT_EQ(timer.ExpiryTime("b"), 0);
    EXPECT_GT(timer.RemainingTime("c"), 0);
}

TEST_F(TimersTest, CallbacksCanBeAddedReplacedAndTakenBack) {
    const SceneObject& owner = World::CreateObject("Owner");
    Ref<SceneObject> screen = &World::CreateObject("Screen");
    timer.RegisterForTimer("a", 1, Remaining("old"), Done("old"));
    told.clear();
    // Registered anew by its own end: it runs again.
    timer.UpdateEvents("a", {}, [this] { timer.RegisterForTimer("a", 1, {}, Done("again")); });
    timer.SubscribeForTimer("a", {}, Done("more"));
    timer.SubscribeForTimer("a", {}, Done("taken back"), &owner);
    timer.UnSubscribeForTimer("a", &owner);
    timer.SubscribeForTimer("a", {}, Done("of a screen that is gone"), screen);
    World::DestroyNow(screen);
    timer.RegisterForTimer("removed", 0, {}, Done("removed"));
    timer.RemoveEvent("removed");
    Pass(6);
    EXPECT_EQ(told, (std::vector<std::string>{"more!", "again!"}));
}

TEST_F(TimersTest, WhatRanOutWhileTheDeviceSleptIsOverASecondLater) {
    Pass(3.6f);
    timer.RegisterForTimer("a", 30, Remaining("a"), Done("a"));
    timer.RegisterForTimer("b", 60, Remaining("b"), Done("b"));
    timer.RegisterForTimer("c", 7200, Remaining("c"), Done("c"));
    told.clear();
    Step(1, 3600);
    EXPECT_EQ(told, (std::vector<std::string>{"a0", "b0", "c3599"})); // an answer that came meanwhile is heard first
    told.clear();
    Pass(1.2f);
    EXPECT_EQ(told, (std::vector<std::string>{"a!", "b!", "c3598"}));
}

TEST_F(TimersTest, OnlyTheFirstTimerStays) {
    const Ref<EventTimer> copy = &World::CreateObject("Copy").Add<EventTimer>();
    EXPECT_FALSE(copy);
    EXPECT_EQ(EventTimer::instance.Get(), &timer);
    EXPECT_TRUE(World::IsKeptAcrossScenes(timer.object));
}

TEST_F(TimersTest, CoolDownBlocksForRealTime) {
    CoolDownTimer coolDown;
    std::vector<bool> free;
    coolDown.OnCompleteGlobalAction.Add([&](bool isFree) { free.push_back(isFree); });
    coolDown.StartCoolDown(); // without a context nobody sees it as busy
    EXPECT_FALSE(coolDown.IsCoolDownComplete());
    EXPECT_EQ(free, (std::vector<bool>{true}));
    free.clear();

    coolDown.GlobalContext = &timer;
    Time::SetScale(0);
    coolDown.StartCoolDown(timer, Done("after"));
    Pass(0.4f);
    EXPECT_FALSE(coolDown.IsCoolDownComplete());
    EXPECT_TRUE(told.empty());
    Pass(0.2f);
    Time::SetScale(1);
    EXPECT_TRUE(coolDown.IsCoolDownComplete());
    EXPECT_EQ(free, (std::vector<bool>{false, true}));
    EXPECT_EQ(told, (std::vector<std::string>{"after!"}));
}

} // namespace zento
