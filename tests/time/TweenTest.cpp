#include "engine/time/Tween.h"
#include "tests/support/TestWorld.h"

namespace engine {

class TweenTest : public TestWorld {
public:
    SceneObject& object = World::CreateObject("Box");
    Transform& box = object.transform;
    std::string trace; // the names of the actions that were called

    // Returns an action that adds its name to the trace.
    std::function<void()> Record(const std::string& actionName) {
        return [this, actionName] { trace += actionName + " "; };
    }
    // Runs this many frames of a quarter second. Returns the box's x position before the first frame and after each frame.
    std::vector<float> RecordX(int frames) {
        std::vector<float> positions{box.LocalPosition().x};
        for (int i = 0; i < frames; ++i) {
            Step(1, 0.25f);
            positions.push_back(box.LocalPosition().x);
        }
        return positions;
    }
};

TEST_F(TweenTest, RepeatedTweensRestartReverseOrContinue) {
    const struct {
        int times;
        Loop loop;
        float delay;
        std::vector<float> expectedX;
    } cases[] = {
        {1, Loop::Restart, 0, {0, 1, 2, 2, 2, 2, 2}},
        {2, Loop::Restart, 0.5f, {0, 0, 0, 1, 0, 1, 2}},
        {endless, Loop::Yoyo, 0, {0, 1, 2, 1, 0, 1, 2}},
        {endless, Loop::Incremental, 0, {0, 1, 2, 3, 4, 5, 6}},
    };
    for (const bool isInSequence : {false, true})
        for (const auto& [times, loop, delay, expectedX] : cases) {
            box.SetLocalPosition({0, 7, 0});
            Time::Reset();
            Step(1, 0);

            Tween tween = TweenLocalPosition(box, Axis::X, 2, 0.5f).Eased(Ease::Linear);
            if (isInSequence) tween = TweenSequence().Append(tween);
            tween.DelayedBy(delay).Repeat(times, loop);

            EXPECT_EQ(RecordX(6), expectedX) << times << " times, " << int(loop) << (isInSequence ? " in a sequence" : "");
            EXPECT_EQ(box.LocalPosition().y, 7);
            EXPECT_EQ(tween.IsDone(), times != endless);
            tween.Stop();
            Step();
            EXPECT_EQ(Tweens::Count(), 0);
        }
}

TEST_F(TweenTest, SequencePlaysInOrderThenBackwardsAndCanBeRestarted) {
    // The sequence waits for 0.25 s, moves the box to x = 2 in 0.5 s, lets it jump to x = 10, and plays the inner sequence for 0.5 s.
    Sequence inner = TweenSequence();
    inner.Append(TweenLocalPosition(box, Axis::Y, 4, 0.5f).Eased(Ease::Linear)).Call(Record("inner"));
    Sequence sequence = TweenSequence();
    sequence.Append(TweenLocalPosition(box, Axis::X, 2, 0.5f).Eased(Ease::Linear).Then(Record("moved")))
        .Join(TweenScale(box, 3, 0.25f))
        .Call(Record("middle"))
        .Append(TweenLocalPosition(box, Axis::X, 10, 0)) // jumps without an animation
        .Append(inner)
        .CallAt(0, Record("start"))
        .PrependWait(0.25f);
    sequence.Repeat(2, Loop::Yoyo).Then(Record("end"));

    EXPECT_EQ(RecordX(5), (std::vector<float>{0, 0, 1, 10, 10, 10}));
    EXPECT_EQ(trace, "start moved middle inner ");
    EXPECT_EQ(box.LocalPosition().y, 4);
    EXPECT_EQ(box.LocalScale().x, 3);

    EXPECT_EQ(RecordX(5), (std::vector<float>{10, 10, 10, 1, 0, 0}));
    EXPECT_EQ(trace, "start moved middle inner middle start end ");
    EXPECT_EQ(box.LocalScale().x, 1);
    EXPECT_TRUE(sequence.IsDone());

    // The calls are part of the sequence and repeated. The actions of Then are only called once.
    trace.clear();
    sequence.Restart();
    Step(1, 1.0f / 3);
    for (int i = 0; i < 20; ++i) Step(1, 0.3f);
    EXPECT_EQ(trace, "start middle inner middle start ");
}

TEST_F(TweenTest, TweenWithoutDurationIsInstantUnlessItIsPartOfASequence) {
    TweenLocalPosition(box, Axis::X, 5, 0).Eased(Ease::OutBack).Then(Record("end"));
    EXPECT_EQ(box.LocalPosition().x, 5);
    EXPECT_EQ(trace, "end ");

    const auto makeInstantTween = [&] { return TweenLocalPosition(box, Axis::X, 9, 0).Eased(Ease::Linear); };
    TweenSequence().Wait(0.1f).Append(makeInstantTween());
    EXPECT_EQ(box.LocalPosition().x, 5);
    Step(3, 0.1f);
    EXPECT_EQ(box.LocalPosition().x, 9);
}

TEST_F(TweenTest, CanBePausedRestartedCompletedAndStoppedAlsoByItsOwnActions) {
    Tween tween = TweenLocalPosition(box, {4, 0, 0}, 1).Eased(Ease::Linear).DelayedBy(1);
    tween.Pause();
    Step(20, 0.25f);
    EXPECT_EQ(box.LocalPosition().x, 0);
    EXPECT_FALSE(tween.IsPlaying() || tween.IsDone());

    tween.Restart(false);
    EXPECT_EQ(RecordX(2), (std::vector<float>{0, 1, 2}));

    const auto restart = [&] {
        trace += "restart ";
        tween.Restart();
        tween.Then(Record("added by restart"));
    };
    tween.Then(restart).Then(Record("end"));
    tween.Complete();
    EXPECT_EQ(trace, "restart end ");
    EXPECT_TRUE(tween.IsPlaying());
    EXPECT_EQ(box.LocalPosition().x, 0);

    tween.Stop();
    Step(20, 0.25f);
    EXPECT_EQ(trace, "restart end ");

    Sequence stopsItself = TweenSequence();
    stopsItself.Call([&] { stopsItself.Stop(); }).Call(Record("never"));
    Step(2);
    EXPECT_EQ(trace, "restart end ");
    EXPECT_EQ(Tweens::Count(), 0);
}

TEST_F(TweenTest, EndsWhenItsTargetIsDestroyedAndStopAllSparesKeptObjects) {
    SceneObject& keptObject = World::CreateObject("Kept");
    World::KeepAcrossScenes(keptObject);
    TweenLocalPosition(keptObject.transform, Axis::X, 3, 1).Repeat(endless);
    const auto never = Record("never");
    TweenSequence().Append(TweenLocalPosition(box, Axis::X, 3, 1).Then(never)).Call(never).Repeat(endless);
    const auto ignoreValue = [](float) {};
    TweenBetween(0.0f, 1.0f, 1, ignoreValue, &object).Then(never);
    Step();
    World::DestroyNow(&object);
    Step(60);
    EXPECT_EQ(Tweens::Count(), 1);

    TweenBetween(0.0f, 1.0f, 1, ignoreValue).Then(never);
    Tweens::StopAll();
    Step(60);
    EXPECT_EQ(Tweens::Count(), 1);

    Tweens::StopTweensOf(keptObject);
    Step();
    EXPECT_EQ(Tweens::Count(), 0);
    EXPECT_EQ(trace, "");
}

TEST_F(TweenTest, AnimatesNumbersRotationsPunchesAndShakes) {
    std::vector<int> numbers;
    TweenBetween(7, 10, 1, [&](int number) { numbers.push_back(number); }).Eased(Ease::Linear).InRealTime();
    TweenRotationBy(box, {0, 0, 720 + 90}, 1).Eased(Ease::Linear);
    Time::SetScale(0);
    Step(40, 0.03f);
    EXPECT_EQ(numbers, (std::vector<int>{7, 8, 9, 10}));
    EXPECT_EQ(box.LocalEuler().z, 0);

    Time::SetScale(1);
    float totalRotation = 0, previousAngle = 0;
    for (int i = 0; i < 40; ++i) {
        Step(1, 0.03f);
        const float angle = box.LocalEuler().z;
        totalRotation += DeltaAngle(previousAngle, angle);
        previousAngle = angle;
    }
    EXPECT_NEAR(totalRotation, 810, 0.1);

    // TweenRotation takes the shorter direction, so each angle stays between its start and its end.
    box.SetLocalEuler({-6.5f, 300, 0});
    TweenRotation(box, {17, 20, 0}, 1);
    for (int i = 0; i < 40; ++i) {
        Step(1, 0.03f);
        EXPECT_LT(std::abs(DeltaAngle(5.25f, box.LocalEuler().x)), 11.8f); // 5.25 is in the middle between -6.5 and 17
        EXPECT_LT(std::abs(DeltaAngle(340, box.LocalEuler().y)), 40.1f);   // 340 is in the middle between 300 and 380
    }
    EXPECT_NEAR(box.LocalEuler().x, 17, 0.01);
    box.SetLocalEuler({});

    struct Range {
        float lowest = 0, highest = 0;
    };
    const auto recordRangeOfY = [&] {
        Range range;
        for (int i = 0; i < 50; ++i) {
            range.lowest = std::min(range.lowest, box.LocalPosition().y);
            range.highest = std::max(range.highest, box.LocalPosition().y);
            Step(1, 0.0125f);
        }
        EXPECT_EQ(box.LocalPosition(), Vector3{}); // the box has returned to its original position
        return range;
    };
    PunchPosition(box, {0, 1, 0}, 0.5f, 10, 0.5f);
    const Range punch = recordRangeOfY();
    EXPECT_NEAR(punch.highest, 1, 0.1);
    EXPECT_NEAR(punch.lowest, -0.4, 0.05);
    Random::Seed(1);
    ShakePosition(box, {0, 2, 0}, 0.5f);
    const Range shake = recordRangeOfY();
    EXPECT_GT(shake.highest - shake.lowest, 0.1);
    EXPECT_LT(std::max(shake.highest, -shake.lowest), 2);
}

TEST_F(TweenTest, EasesStartAtZeroAndEndAtOne) {
    for (const EnumName& ease : NamesOf(Ease{})) {
        EXPECT_NEAR(ApplyEase(Ease(ease.value), 0.0001f), 0, 0.02) << ease.name;
        EXPECT_NEAR(ApplyEase(Ease(ease.value), 0.9999f), 1, 0.02) << ease.name;
    }
    EXPECT_GT(ApplyEase(Ease::OutBack, 0.6f), 1.05f);
    EXPECT_NEAR(ApplyEase(Ease::Default, 0.5f), 0.75f, 1e-6);
}

} // namespace engine
