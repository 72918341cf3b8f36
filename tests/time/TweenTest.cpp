#include "engine/time/Tween.h"
#include "tests/support/TestWorld.h"

namespace engine {

class TweenTest : public TestWorld {
public:
    SceneObject& object = World::CreateObject("Box");
    Transform& box = object.transform;
    std::string told;
    std::function<void()> Tell(std::string what) {
        return [this, what] { told += what; };
    }
    // Where x is now and after each of so many steps of a quarter second.
    std::vector<float> Trace(int steps) {
        std::vector<float> places{box.LocalPosition().x};
        for (int i = 0; i < steps; ++i) {
            Step(1, 0.25f);
            places.push_back(box.LocalPosition().x);
        }
        return places;
    }
};
using Places = std::vector<float>;

TEST_F(TweenTest, RepeatsRestartTurnRoundOrGoOn) {
    const struct {
        int times;
        Loop loop;
        float delay;
        Places expected;
    } cases[] = {
        {1, Loop::Restart, 0, {0, 1, 2, 2, 2, 2, 2}},
        {2, Loop::Restart, 0.5f, {0, 0, 0, 1, 0, 1, 2}},
        {endless, Loop::Yoyo, 0, {0, 1, 2, 1, 0, 1, 2}},
        {endless, Loop::Incremental, 0, {0, 1, 2, 3, 4, 5, 6}},
    };
    for (const bool inSequence : {false, true})
        for (const auto& [times, loop, delay, expected] : cases) {
            box.SetLocalPosition({0, 7, 0});
            Time::Reset();
            Step(1, 0);
            Tween tween = TweenLocalPosition(box, Axis::X, 2, 0.5f).Eased(Ease::Linear);
            if (inSequence) tween = TweenSequence().Append(tween);
            tween.DelayedBy(delay).Repeat(times, loop);
            EXPECT_EQ(Trace(6), expected) << times << " times, " << int(loop) << (inSequence ? " in a sequence" : "");
            EXPECT_EQ(box.LocalPosition().y, 7);
            EXPECT_EQ(tween.IsDone(), times != endless);
            tween.Stop();
            Step();
            EXPECT_EQ(Tweens::Count(), 0);
        }
}

TEST_F(TweenTest, SequencesKeepTheirOrderForwardsBackwardsAndAgain) {
    Sequence inner = TweenSequence();
    inner.Append(TweenLocalPosition(box, Axis::Y, 4, 0.5f).Eased(Ease::Linear)).Call(Tell("i"));
    Sequence all = TweenSequence();
    all.Append(TweenLocalPosition(box, Axis::X, 2, 0.5f).Eased(Ease::Linear).Then(Tell("x")))
        .Join(TweenScale(box, 3, 0.25f))
        .Call(Tell("a"))
        .Append(TweenLocalPosition(box, Axis::X, 10, 0)) // a jump
        .Append(inner)
        .CallAt(0, Tell("0"))
        .PrependWait(0.25f);
    all.Repeat(2, Loop::Yoyo).Then(Tell("!"));
    EXPECT_EQ(Trace(5), (Places{0, 0, 1, 10, 10, 10}));
    EXPECT_EQ(told, "0xai");
    EXPECT_EQ(box.LocalPosition().y, 4);
    EXPECT_EQ(box.LocalScale().x, 3);
    EXPECT_EQ(Trace(5), (Places{10, 10, 10, 1, 0, 0}));
    EXPECT_EQ(told, "0xaia0!");
    EXPECT_EQ(box.LocalScale().x, 1);
    EXPECT_TRUE(all.IsDone());
    told.clear();
    all.Restart();
    Step(1, 1.0f / 3);
    for (int i = 0; i < 20; ++i) Step(1, 0.3f);
    EXPECT_EQ(told, "0aia0");
}

TEST_F(TweenTest, JumpsAreInstantUnlessTheyArePartOfSomething) {
    TweenLocalPosition(box, Axis::X, 5, 0).Eased(Ease::OutBack).Then(Tell("j"));
    EXPECT_EQ(box.LocalPosition().x, 5);
    EXPECT_EQ(told, "j");
    const auto helper = [&] { return TweenLocalPosition(box, Axis::X, 9, 0).Eased(Ease::Linear); };
    TweenSequence().Wait(0.1f).Append(helper());
    EXPECT_EQ(box.LocalPosition().x, 5);
    Step(3, 0.1f);
    EXPECT_EQ(box.LocalPosition().x, 9);
}

TEST_F(TweenTest, ControlsWorkFromOutsideAndFromTheirOwnActions) {
    Tween tween = TweenLocalPosition(box, {4, 0, 0}, 1).Eased(Ease::Linear).DelayedBy(1);
    tween.Pause();
    Step(20, 0.25f);
    EXPECT_EQ(box.LocalPosition().x, 0);
    EXPECT_FALSE(tween.IsPlaying() || tween.IsDone());
    tween.Restart(false);
    EXPECT_EQ(Trace(2), (Places{0, 1, 2}));
    tween
        .Then([&] {
            told += "a";
            tween.Restart();
            tween.Then(Tell("b"));
        })
        .Then(Tell("c")); // added while it runs
    tween.Complete();
    EXPECT_EQ(told, "ac");
    EXPECT_TRUE(tween.IsPlaying());
    EXPECT_EQ(box.LocalPosition().x, 0);
    tween.Stop();
    Step(20, 0.25f);
    EXPECT_EQ(told, "ac");

    Sequence stopsItself = TweenSequence();
    stopsItself.Call([&] { stopsItself.Stop(); }).Call(Tell("never"));
    Step(2);
    EXPECT_EQ(told, "ac");
    EXPECT_EQ(Tweens::Count(), 0);
}

TEST_F(TweenTest, EndsWithItsTargetAndSparesKeptObjects) {
    SceneObject& kept = World::CreateObject("Kept");
    World::KeepAcrossScenes(kept);
    TweenLocalPosition(kept.transform, Axis::X, 3, 1).Repeat(endless);
    TweenSequence().Append(TweenLocalPosition(box, Axis::X, 3, 1).Then(Tell("dead"))).Call(Tell("dead")).Repeat(endless);
    TweenBetween(
        0.0f, 1.0f, 1, [](float) {}, &object)
        .Then(Tell("dead"));
    Step();
    World::DestroyNow(&object);
    Step(60);
    EXPECT_EQ(Tweens::Count(), 1);
    TweenBetween(0.0f, 1.0f, 1, [](float) {}).Then(Tell("stopped"));
    Tweens::StopAll();
    Step(60);
    EXPECT_EQ(Tweens::Count(), 1);
    Tweens::StopTweensOf(kept);
    Step();
    EXPECT_EQ(Tweens::Count(), 0);
    EXPECT_EQ(told, "");
}

TEST_F(TweenTest, CountsTurnsPunchesAndShakes) {
    std::vector<int> counted;
    TweenBetween(7, 10, 1, [&](int value) { counted.push_back(value); }).Eased(Ease::Linear).InRealTime();
    TweenRotationBy(box, {0, 0, 720 + 90}, 1).Eased(Ease::Linear);
    Time::SetScale(0);
    Step(40, 0.03f);
    EXPECT_EQ(counted, (std::vector<int>{7, 8, 9, 10}));
    EXPECT_EQ(box.LocalEuler().z, 0);
    Time::SetScale(1);
    float turned = 0, last = 0;
    for (int i = 0; i < 40; ++i) {
        Step(1, 0.03f);
        turned += DeltaAngle(last, box.LocalEuler().z);
        last = box.LocalEuler().z;
    }
    EXPECT_NEAR(turned, 810, 0.1);

    box.SetLocalEuler({-6.5f, 300, 0});
    TweenRotation(box, {17, 20, 0}, 1);
    for (int i = 0; i < 40; ++i) {
        Step(1, 0.03f);
        EXPECT_LT(std::abs(DeltaAngle(5.25f, box.LocalEuler().x)), 11.8f); // never outside of the two
        EXPECT_LT(std::abs(DeltaAngle(340, box.LocalEuler().y)), 40.1f);
    }
    EXPECT_NEAR(box.LocalEuler().x, 17, 0.01);
    box.SetLocalEuler({});

    const auto reach = [&] { // lowest and highest y, and whether it comes back
        Vector2 ends;
        for (int i = 0; i < 50; ++i, Step(1, 0.0125f)) ends = {std::min(ends.x, box.LocalPosition().y), std::max(ends.y, box.LocalPosition().y)};
        EXPECT_EQ(box.LocalPosition(), Vector3{});
        return ends;
    };
    PunchPosition(box, {0, 1, 0}, 0.5f, 10, 0.5f);
    const Vector2 punch = reach();
    EXPECT_NEAR(punch.y, 1, 0.1);
    EXPECT_NEAR(punch.x, -0.4, 0.05);
    Random::Seed(1);
    ShakePosition(box, {0, 2, 0}, 0.5f);
    const Vector2 shake = reach();
    EXPECT_GT(shake.y - shake.x, 0.1);
    EXPECT_LT(std::max(shake.y, -shake.x), 2);
}

TEST_F(TweenTest, EasesMeetTheirEnds) {
    for (const EnumName& name : NamesOf(Ease{})) {
        EXPECT_NEAR(ApplyEase(Ease(name.value), 0.0001f), 0, 0.02) << name.name;
        EXPECT_NEAR(ApplyEase(Ease(name.value), 0.9999f), 1, 0.02) << name.name;
    }
    EXPECT_GT(ApplyEase(Ease::OutBack, 0.6f), 1.05f);
    EXPECT_NEAR(ApplyEase(Ease::Default, 0.5f), 0.75f, 1e-6);
}

} // namespace engine
