#include "engine/app/App.h"
#include "engine/content/Content.h"
#include "game/vehicle/appearance/CarMaker.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>

namespace zento {
namespace {

struct FrameTimes {
    double total = 0, longest = 0; // seconds
};

// Builds a car and removes it again. The game continues meanwhile, so this takes several frames.
FrameTimes BuildAndRemoveCar(const std::string& carDetails, benchmark::State& state) {
    bool isDone = false;
    const auto maker = std::make_shared<CarMaker>();
    maker->SetCarDetails(carDetails);
    maker->SetActioOnComplete([&](SceneObject&) { isDone = true; });
    maker->SetActioOnError([&](const std::string&, const std::string& message) {
        state.SkipWithError(message.c_str());
        isDone = true;
    });

    FrameTimes times;
    maker->BuildCar();
    while (!isDone) {
        const auto startTime = std::chrono::steady_clock::now();
        App::Frame(0.02f);
        const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - startTime).count();
        times.total += seconds;
        times.longest = std::max(times.longest, seconds);
    }
    maker->RemoveCar();
    App::Frame(0.02f);
    return times;
}

// Builds a car with many add-ons from files on the device. Besides the total time, this also reports the longest frame: the picture
// freezes for this long.
void BuildCarFromCache(benchmark::State& state) {
    AssetFiles::SetBuiltInFolder("build/content/files");
    Content::Reset();
    Content::Start("");
    World::CreateObject("Content").Add<AddressableManager>();
    const std::string carDetails = R"({
        "car_type": 1,
        "b_car_id": 1,
        "body": {"c_stat": "NONE", "decal": 1, "surf": 1},
        "rim": {"c": "#FF0000", "sty": 1, "surf": 1, "lin": "#FFFFFF"},
        "brake_c": "#FF0000",
        "spoil": 1, "rails": 1, "skirt": 1, "add_l": 1,
        "front_shield": 1,
        "accr": {"1": 1},
        "wp_id": 1,
        "repair": {"b": {"v": 50}},
        "upgr_visualization": {
            "trails": 1,
            "ug": {"id": 1, "color": "#FF0000"},
            "led": {"id": 1, "color": "#FF0000"},
            "rim_lights": {"id": 1, "color": "#FF0000"}
        }
    })";
    BuildAndRemoveCar(carDetails, state); // the first car takes longer, because the catalog is loaded

    double sumOfLongestFrames = 0; // seconds
    for (auto _ : state) {
        const FrameTimes times = BuildAndRemoveCar(carDetails, state);
        state.SetIterationTime(times.total);
        sumOfLongestFrames += times.longest;
    }

    state.counters["longest_frame_ms"] = benchmark::Counter(sumOfLongestFrames * 1000, benchmark::Counter::kAvgIterations);
    Content::Reset();
    World::Clear();
}
BENCHMARK(BuildCarFromCache)->Unit(benchmark::kMillisecond)->UseManualTime();

} // namespace
} // namespace zento
