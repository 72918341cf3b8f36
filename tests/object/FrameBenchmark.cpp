/*
 * Measures the time of whole frames, of a lookup by name, and of hiding, creating and destroying
 * objects in worlds with a thousand objects or more. The benchmarks share one World, so they clear
 * it before they fill it and again at the end. Frames are stepped by hand with a fixed 0.02 s, so
 * the simulated time doesn't depend on the speed of the machine.
 */
#include "engine/app/App.h"
#include "engine/object/World.h"
#include "engine/time/Time.h"
#include "engine/time/Tween.h"

#include <benchmark/benchmark.h>

namespace engine {

namespace {

class RotatingObject : public Component {
public:
    float speed = 30; // degrees per second
    void Frame() override { transform.Rotate(Vector3::Up(), speed * Time::Delta()); }
};

void MakeRotatingObjects(int count) {
    constexpr int objectsPerGroup = 10;
    SceneObject* group = nullptr;
    for (int i = 0; i < count; ++i) {
        // Index 0 makes the first group, so the pointer is set before it is used below. A count of
        // 10,000 gives 1,000 groups, so 11,000 objects in total.
        if (i % objectsPerGroup == 0) group = &World::CreateObject("Group");
        World::CreateObject("Object " + std::to_string(i), group).Add<RotatingObject>();
    }
}

} // namespace

static void FrameOfActiveObjects(benchmark::State& state) {
    World::Clear();
    MakeRotatingObjects(int(state.range(0)));
    // The first frame also runs the FirstFrame steps, so it stays outside the measurement.
    App::Frame(0.02f);
    for (auto _ : state) App::Frame(0.02f);
    World::Clear();
}
BENCHMARK(FrameOfActiveObjects)->Arg(10'000)->Unit(benchmark::kMillisecond);

// 1e6 s are 50 million frames of 0.02 s, so the routine is still waiting when the measurement
// ends.
static Routine WaitLong() { co_await Seconds(1e6f); }

static void TweensAndWaitingRoutines(benchmark::State& state) {
    World::Clear();
    MakeRotatingObjects(1000);
    for (RotatingObject* rotatingObject : World::FindComponents<RotatingObject>()) {
        rotatingObject->SetEnabled(false); // only measure the tweens and routines
        // Endless, because 0.5 s are over after 25 frames.
        TweenLocalPosition(rotatingObject->transform, {1, 2, 3}, 0.5f).Repeat(endless, Loop::Yoyo);
        rotatingObject->StartRoutine(WaitLong());
    }
    App::Frame(0.02f);
    for (auto _ : state) App::Frame(0.02f);
    World::Clear();
}
BENCHMARK(TweensAndWaitingRoutines)->Unit(benchmark::kMillisecond);

static void FindLastObjectByName(benchmark::State& state) {
    World::Clear();
    MakeRotatingObjects(10'000);
    for (auto _ : state) benchmark::DoNotOptimize(World::Find("Object 9999"));
    World::Clear();
}
BENCHMARK(FindLastObjectByName)->Unit(benchmark::kMillisecond);

// Hides and shows a screen with 1000 objects, while 10,000 other objects and their routines are running.
static void HideAndShowAThousandObjects(benchmark::State& state) {
    World::Clear();
    MakeRotatingObjects(10'000);
    for (RotatingObject* rotatingObject : World::FindComponents<RotatingObject>()) rotatingObject->StartRoutine(WaitLong());
    SceneObject& screen = World::CreateObject("Screen");
    for (int i = 0; i < 1000; ++i) World::CreateObject("Part", &screen).Add<RotatingObject>();
    for (auto _ : state) {
        screen.SetActive(false);
        App::Frame(0.02f);
        screen.SetActive(true);
        App::Frame(0.02f);
    }
    World::Clear();
}
BENCHMARK(HideAndShowAThousandObjects)->Unit(benchmark::kMillisecond);

static void MakeAndDestroyAThousandObjects(benchmark::State& state) {
    World::Clear();
    for (auto _ : state) {
        SceneObject& screen = World::CreateObject("Screen");
        for (int i = 0; i < 1000; ++i) World::CreateObject("Part", &screen).Add<RotatingObject>();
        // The objects exist until the end of the frame, so without the frame below they would pile
        // up over the iterations.
        World::Destroy(&screen);
        App::Frame(0.02f);
    }
    World::Clear();
}
BENCHMARK(MakeAndDestroyAThousandObjects)->Unit(benchmark::kMillisecond);

} // namespace engine
