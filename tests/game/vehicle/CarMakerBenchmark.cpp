#include "engine/app/App.h"
#include "engine/content/Content.h"
#include "game/vehicle/CarMaker.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>

namespace zento {
namespace {

// A car with all that can be on it, from files on the device. Frames of the game go on meanwhile; beside the whole
// work in the main thread, the longest one counts, since the picture stands still for as long.
void BuildCarFromCache(benchmark::State& state) {
    AssetFiles::SetBuiltInFolder("build/content/files");
    Content::Reset();
    Content::Start("");
    World::CreateObject("Content").Add<AddressableManager>();
    const std::string record =
        R"({"car_type": 1, "b_car_id": 1, "body": {"c_stat": "NONE", "decal": 1, "surf": 1}, "rim": {"c": "#FF0000", "sty": 1, "surf": 1, "lin": "#FFFFFF"},
        "brake_c": "#FF0000", "spoil": 1, "rails": 1, "skirt": 1, "add_l": 1, "front_shield": 1, "wp_id": 1, "accr": {"1": 1}, "repair": {"b": {"v": 50}},
        "upgr_visualization": {"trails": 1, "ug": {"id": 1, "color": "#FF0000"}, "led": {"id": 1, "color": "#FF0000"}, "rim_lights": {"id": 1, "color": "#FF0000"}}})";
    double longestFrames = 0; // s, one of each build
    const auto build = [&] {
        bool isDone = false;
        double sum = 0, longest = 0;
        const auto maker = std::make_shared<CarMaker>();
        maker->SetCarDetails(record)
            .SetActioOnComplete([&](SceneObject&) { isDone = true; })
            .SetActioOnError([&](const std::string&, const std::string& message) {
                state.SkipWithError(message.c_str());
                isDone = true;
            });
        maker->BuildCar();
        while (!isDone) {
            const auto begin = std::chrono::steady_clock::now();
            App::Frame(0.02f);
            const double took = std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
            sum += took;
            longest = std::max(longest, took);
        }
        maker->RemoveCar();
        App::Frame(0.02f);
        longestFrames += longest;
        return sum;
    };
    build(); // brings the catalog
    longestFrames = 0;
    for (auto _ : state) state.SetIterationTime(build());
    state.counters["longest_frame_ms"] = benchmark::Counter(longestFrames * 1000, benchmark::Counter::kAvgIterations);
    Content::Reset();
    World::Clear();
}
BENCHMARK(BuildCarFromCache)->Unit(benchmark::kMillisecond)->UseManualTime();

} // namespace
} // namespace zento
