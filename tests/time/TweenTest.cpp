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

    struct Range {
        float lowest = 0, highest = 0;
    };
    // Runs frames for 0.625 seconds, and returns the range of the box's y position.
    Range RecordRangeOfY() {
        Range range;
        for (int i = 0; i < 50; ++i) {
            range.lowest = std::min(range.lowest, box.LocalPosition().y);
            range.highest = std::max(range.highest, box.LocalPosition().y);
            Step(1, 0.0125f);
        }
        return range;
    }
};

TEST_F(TweenTest, RepeatedTweensRestartReverseOrContinue) {
    // Each cycle moves the box from x = 0 to x = 2 in half a second.
    const struct {
        int times;
        Loop loop;
        float delay = 0;              // seconds
        std::vector<float> expectedX; // see RecordX
    } cases[] = {
        {.times = 1, .loop = Loop::Restart, .expectedX = {0, 1, 2, 2, 2, 2, 2}},
        {.times = 2, .loop = Loop::Restart, .delay = 0.5f, .expectedX = {0, 0, 0, 1, 0, 1, 2}},
        {.times = endless, .loop = Loop::Yoyo, .expectedX = {0, 1, 2, 1, 0, 1, 2}},
        {.times = endless, .loop = Loop::Incremental, .expectedX = {0, 1, 2, 3, 4, 5, 6}},
    };
    for (const bool isInSequence : {false, true})
        for (const auto& [times, loop, delay, expectedX] : cases) {
            box.SetLocalPosition({0, 7, 0});
            Tween tween = TweenLocalPosition(box, Axis::X, 2, 0.5f).Eased(Ease::Linear);
            if (isInSequence) tween = TweenSequence().Append(tween);
            tween.DelayedBy(delay).Repeat(times, loop);

            EXPECT_EQ(RecordX(6), expectedX) << times << " times, " << int(loop) << (isInSequence ? " in a sequence" : "");
            EXPECT_EQ(box.LocalPosition().y, 7); // only x is animated
            EXPECT_EQ(tween.IsDone(), times != endless);

            tween.Stop();
            Step();
            EXPECT_EQ(Tweens::Count(), 0);
        }
}

TEST_F(TweenTest, SequencePlaysInOrderThenBackwardsAndCanBeRestarted) {
    // What happens at each time, in seconds:
    //   0 to 0.25     the sequence waits
    //   0.25          "start"
    //   0.25 to 0.5   the box grows to three times its size
    //   0.25 to 0.75  the box moves from x = 0 to x = 2
    //   0.75          "moved", "middle", and the box jumps to x = 10
    //   0.75 to 1.25  the inner sequence moves the box to y = 4
    //   1.25          "inner"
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

    // The first cycle plays forwards.
    EXPECT_EQ(RecordX(5), (std::vector<float>{0, 0, 1, 10, 10, 10}));
    EXPECT_EQ(trace, "start moved middle inner ");
    EXPECT_EQ(box.LocalPosition().y, 4);
    EXPECT_EQ(box.LocalScale().x, 3);

    // The second cycle plays backwards. It calls neither "moved", which belongs to a tween, nor "inner", where the sequence turns around.
    trace.clear();
    EXPECT_EQ(RecordX(5), (std::vector<float>{10, 10, 10, 1, 0, 0}));
    EXPECT_EQ(trace, "middle start end ");
    EXPECT_EQ(box.LocalScale().x, 1);
    EXPECT_TRUE(sequence.IsDone());

    // After a restart, the actions of Call are called again, but not those of Then. The frames now have other lengths.
    trace.clear();
    sequence.Restart();
    Step(1, 1.0f / 3);
    Step(20, 0.3f);
    EXPECT_EQ(trace, "start middle inner middle start ");
}

TEST_F(TweenTest, TweenWithoutDurationIsInstantUnlessItIsPartOfASequence) {
    TweenLocalPosition(box, Axis::X, 5, 0).Eased(Ease::OutBack).Then(Record("end"));
    EXPECT_EQ(box.LocalPosition().x, 5);
    EXPECT_EQ(trace, "end ");

    // The box must not jump yet when a function creates the tween and returns it.
    const auto makeJump = [&] { return TweenLocalPosition(box, Axis::X, 9, 0).Eased(Ease::Linear); };
    TweenSequence().Wait(0.1f).Append(makeJump());
    EXPECT_EQ(box.LocalPosition().x, 5);
    Step(3, 0.1f);
    EXPECT_EQ(box.LocalPosition().x, 9);
}

TEST_F(TweenTest, PausedTweenStandsStillUntilItIsRestarted) {
    Tween tween = TweenLocalPosition(box, {4, 0, 0}, 1).Eased(Ease::Linear).DelayedBy(1);
    tween.Pause();
    Step(20, 0.25f); // longer than the delay and the tween
    EXPECT_EQ(box.LocalPosition().x, 0);
    EXPECT_FALSE(tween.IsPlaying());
    EXPECT_FALSE(tween.IsDone());

    const bool withDelay = false;
    tween.Restart(withDelay);
    EXPECT_EQ(RecordX(2), (std::vector<float>{0, 1, 2}));
}

TEST_F(TweenTest, ActionAtTheEndCanRestartTheTween) {
    Tween tween = TweenLocalPosition(box, {4, 0, 0}, 1).Eased(Ease::Linear).DelayedBy(1);
    const auto restart = [&] {
        trace += "restart ";
        tween.Restart();
        tween.Then(Record("added by restart"));
    };
    tween.Then(restart).Then(Record("end"));
    Step(6, 0.25f); // the delay, and half of the movement

    tween.Complete();
    EXPECT_EQ(trace, "restart end "); // the action that was added meanwhile belongs to the next end
    EXPECT_TRUE(tween.IsPlaying());
    EXPECT_EQ(box.LocalPosition().x, 0);

    // A stopped tween doesn't call its actions.
    tween.Stop();
    Step(20, 0.25f);
    EXPECT_EQ(trace, "restart end ");
    EXPECT_EQ(Tweens::Count(), 0);
}

TEST_F(TweenTest, SequenceCanStopItself) {
    Sequence sequence = TweenSequence();
    sequence.Call([&] { sequence.Stop(); }).Call(Record("never"));
    Step(2);
    EXPECT_EQ(trace, "");
    EXPECT_EQ(Tweens::Count(), 0);
}

TEST_F(TweenTest, EndsWithoutCallingActionsWhenItsTargetIsDestroyed) {
    const auto never = Record("never");
    const auto ignoreValue = [](float) {};
    TweenSequence().Append(TweenLocalPosition(box, Axis::X, 3, 1).Then(never)).Call(never).Repeat(endless);
    TweenBetween(0.0f, 1.0f, 1, ignoreValue, &object).Then(never);
    Step();

    World::DestroyNow(&object);
    Step(60); // 1.2 s, longer than the tweens
    EXPECT_EQ(Tweens::Count(), 0);
    EXPECT_EQ(trace, "");
}

TEST_F(TweenTest, StopAllSparesTheTweensOfObjectsThatAreKeptAcrossScenes) {
    SceneObject& keptObject = World::CreateObject("Kept");
    World::KeepAcrossScenes(keptObject);
    TweenLocalPosition(keptObject.transform, Axis::X, 3, 1).Repeat(endless);
    const auto ignoreValue = [](float) {};
    TweenBetween(0.0f, 1.0f, 1, ignoreValue).Then(Record("never"));

    Tweens::StopAll();
    Step(60); // 1.2 s, longer than the tweens
    EXPECT_EQ(Tweens::Count(), 1);
    EXPECT_EQ(trace, "");

    Tweens::StopTweensOf(keptObject);
    Step();
    EXPECT_EQ(Tweens::Count(), 0);
}

TEST_F(TweenTest, OnlyRealTimeTweensRunWhileTheGameIsPaused) {
    std::vector<int> numbers;
    TweenBetween(7, 10, 1, [&](int number) { numbers.push_back(number); }).Eased(Ease::Linear).InRealTime();
    TweenRotationBy(box, {0, 0, 90}, 1);

    Time::SetScale(0);
    Step(40, 0.03f); // 1.2 s, longer than the tweens
    EXPECT_EQ(numbers, (std::vector<int>{7, 8, 9, 10}));
    EXPECT_EQ(box.LocalEuler().z, 0);
}

TEST_F(TweenTest, RotationCanBeMoreThanAFullTurn) {
    constexpr float degrees = 720 + 90;
    TweenRotationBy(box, {0, 0, degrees}, 1).Eased(Ease::Linear);

    float totalRotation = 0, previousAngle = 0;
    for (int i = 0; i < 40; ++i) {
        Step(1, 0.03f);
        const float angle = box.LocalEuler().z;
        totalRotation += DeltaAngle(previousAngle, angle);
        previousAngle = angle;
    }
    EXPECT_NEAR(totalRotation, degrees, 0.1);
}

TEST_F(TweenTest, RotationTakesTheShorterDirection) {
    // Each angle has to stay between its start and its end. Here, 380 degrees are the same as 20.
    const Vector3 start{-6.5f, 300, 0}, end{17, 380, 0};
    const Vector3 middle = (start + end) / 2;
    const Vector3 maxDifference = (end - start) / 2 + Vector3{0.05f, 0.1f, 0}; // with a small tolerance
    box.SetLocalEuler(start);
    TweenRotation(box, {17, 20, 0}, 1);

    for (int i = 0; i < 40; ++i) {
        Step(1, 0.03f);
        EXPECT_LT(std::abs(DeltaAngle(middle.x, box.LocalEuler().x)), maxDifference.x);
        EXPECT_LT(std::abs(DeltaAngle(middle.y, box.LocalEuler().y)), maxDifference.y);
    }
    EXPECT_NEAR(box.LocalEuler().x, end.x, 0.01);
}

TEST_F(TweenTest, PunchSwingsBackAndForthAndReturns) {
    constexpr int vibrato = 10; // so there are 5 swings in half a second
    constexpr float elasticity = 0.5f;
    PunchPosition(box, {0, 1, 0}, 0.5f, vibrato, elasticity);

    const Range range = RecordRangeOfY();
    EXPECT_NEAR(range.highest, 1, 0.1);
    EXPECT_NEAR(range.lowest, -elasticity * 4 / 5, 0.05); // each of the 5 swings is weaker by a fifth, and this is the second one
    EXPECT_EQ(box.LocalPosition(), Vector3{});
}

TEST_F(TweenTest, ShakeStaysWithinItsStrengthAndReturns) {
    constexpr float strength = 2;
    ShakePosition(box, {0, strength, 0}, 0.5f);

    const Range range = RecordRangeOfY();
    EXPECT_GT(range.highest - range.lowest, 0.1);
    EXPECT_LT(range.highest, strength);
    EXPECT_GT(range.lowest, -strength);
    EXPECT_EQ(box.LocalPosition(), Vector3{});
}

TEST_F(TweenTest, EasesStartAtZeroAndEndAtOne) {
    for (const EnumName& ease : NamesOf(Ease{})) {
        EXPECT_NEAR(ApplyEase(Ease(ease.value), 0.0001f), 0, 0.02) << ease.name;
        EXPECT_NEAR(ApplyEase(Ease(ease.value), 0.9999f), 1, 0.02) << ease.name;
    }

    // In between, they move at different speeds.
    EXPECT_GT(ApplyEase(Ease::OutBack, 0.6f), 1.05f); // goes past the end before it returns
    EXPECT_NEAR(ApplyEase(Ease::Default, 0.5f), 0.75f, 1e-6);
}

} // namespace engine
