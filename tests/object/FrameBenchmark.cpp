#include "engine/app/App.h"
#include "engine/object/World.h"
#include "engine/time/Time.h"
#include "engine/time/Tween.h"

#include <benchmark/benchmark.h>

namespace engine {

namespace {

class Turner : public Component {
public:
    float speed = 30; // degrees a second
    void Frame() override { transform.Rotate(Vector3::Up(), speed * Time::Delta()); }
};

void MakeTurners(int count) {
    SceneObject* parent = nullptr;
    for (int i = 0; i < count; ++i) {
        if (i % 10 == 0) parent = &World::CreateObject("Group");
        World::CreateObject("Turner " + std::to_string(i), parent).Add<Turner>();
    }
}

} // namespace

static void FrameOfActiveObjects(benchmark::State& state) {
    World::Clear();
    MakeTurners(int(state.range(0)));
    App::Frame(0.02f);
    for (auto _ : state) App::Frame(0.02f);
    World::Clear();
}
BENCHMARK(FrameOfActiveObjects)->Arg(10'000)->Unit(benchmark::kMillisecond);

static Routine WaitLong() { co_await Seconds(1e6f); }

static void TweensAndWaitingRoutines(benchmark::State& state) {
    World::Clear();
    MakeTurners(1000);
    for (Turner* turner : World::FindComponents<Turner>()) {
        turner->SetEnabled(false);
        TweenLocalPosition(turner->transform, {1, 2, 3}, 0.5f).Repeat(endless, Loop::Yoyo);
        turner->StartRoutine(WaitLong());
    }
    App::Frame(0.02f);
    for (auto _ : state) App::Frame(0.02f);
    World::Clear();
}
BENCHMARK(TweensAndWaitingRoutines)->Unit(benchmark::kMillisecond);

static void FindLastObjectByName(benchmark::State& state) {
    World::Clear();
    MakeTurners(10'000);
    for (auto _ : state) benchmark::DoNotOptimize(World::Find("Turner 9999"));
    World::Clear();
}
BENCHMARK(FindLastObjectByName)->Unit(benchmark::kMillisecond);

// A screen full of objects that comes and goes while much else is running.
static void HideAndShowAThousandObjects(benchmark::State& state) {
    World::Clear();
    MakeTurners(10'000);
    for (Turner* turner : World::FindComponents<Turner>()) turner->StartRoutine(WaitLong());
    SceneObject& screen = World::CreateObject("Screen");
    for (int i = 0; i < 1000; ++i) World::CreateObject("Part", &screen).Add<Turner>();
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
        for (int i = 0; i < 1000; ++i) World::CreateObject("Part", &screen).Add<Turner>();
        World::Destroy(&screen);
        App::Frame(0.02f);
    }
    World::Clear();
}
BENCHMARK(MakeAndDestroyAThousandObjects)->Unit(benchmark::kMillisecond);

} // namespace engine
