#include "tests/game/drivers/DriversRace.h"

#include <benchmark/benchmark.h>

namespace zento {

// 4 opponents and 21 others, without the picture. "speed" is game time over real time; a step is 0.02 s.
static void RaceThroughTraffic(benchmark::State& state) {
    World::Clear();
    Time::Reset();
    DriversRace race("CITY", 1, 4, 21, 1);
    if (!race.isReady) return state.SkipWithError("the vehicles were not loaded");
    race.Run(5);
    for (auto _ : state) App::Frame(0.02f);
    state.counters["speed"] = benchmark::Counter(double(state.iterations()) * 0.02, benchmark::Counter::kIsRate);
}
BENCHMARK(RaceThroughTraffic)->Unit(benchmark::kMicrosecond)->UseRealTime();

} // namespace zento
