#include "tests/game/drivers/DriversRace.h"

#include <benchmark/benchmark.h>

namespace zento {

// Measures a frame of a race with 4 bots and 21 traffic vehicles, without rendering. "speed" is the game time per real time.
static void RaceThroughTraffic(benchmark::State& state) {
    World::Clear();
    Time::Reset();
    DriversRace race({.map = "CITY", .trackId = 1, .botCount = 4, .trafficCount = 21});
    if (!race.isReady) {
        state.SkipWithError("the vehicles were not loaded");
        return;
    }
    race.Run(5);

    constexpr float frameLength = 0.02f; // s
    for (auto _ : state) App::Frame(frameLength);
    const double gameTime = double(state.iterations()) * double(frameLength);
    state.counters["speed"] = benchmark::Counter(gameTime, benchmark::Counter::kIsRate);
}
BENCHMARK(RaceThroughTraffic)->Unit(benchmark::kMicrosecond)->UseRealTime();

} // namespace zento
