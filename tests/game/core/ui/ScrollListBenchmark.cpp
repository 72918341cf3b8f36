#include "engine/app/App.h"
#include "engine/object/World.h"
#include "engine/ui/ScrollView.h"
#include "game/core/ui/ReuseScrollList.h"

#include <benchmark/benchmark.h>

#include <cstdlib>

namespace zento {

static constexpr float frameLength = 0.016f; // s

// Starts the demo scene and shows its lists. Returns false if there is no display or content.
static bool StartDemo(bool isDrawn) {
    const bool hasDisplay = std::getenv("DISPLAY") != nullptr;
    if (isDrawn && !hasDisplay) return false;
    AppOptions options;
    options.isHeadless = !isDrawn;
    options.scene = "scenes/controls_demo.json";
    if (!App::Start(options)) return false;
    World::Find("Demo/Safe/Controls")->SetActive(false);
    World::Find("Demo/Safe/Lists")->SetActive(true);
    App::Frame(frameLength);
    return true;
}

// Measures a frame of the demo scene while its lists, which have 10,000 rows, scroll fast. The argument is 1 if the scene is also drawn.
static void ScrollTenThousandRows(benchmark::State& state) {
    const bool isDrawn = state.range(0) == 1;
    if (!StartDemo(isDrawn)) {
        state.SkipWithError("there is no display or content");
        return;
    }

    const std::vector<ReuseScrollList*> lists = World::FindComponents<ReuseScrollList>();
    float position = 1; // 1 is the top of a list, 0 the end
    for (auto _ : state) {
        if (position > 0) position -= 0.001f;
        else position = 1;
        for (ReuseScrollList* list : lists) list->object.Get<ScrollView>()->SetVerticalPosition(position);
        App::Frame(frameLength);
    }

    int cellCount = 0;
    for (ReuseScrollList* list : lists) cellCount += list->mContainerRT()->object.ChildCount();
    state.counters["cells"] = cellCount;
    App::Stop();
}
BENCHMARK(ScrollTenThousandRows)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->UseRealTime();

} // namespace zento
