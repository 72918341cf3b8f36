#include "engine/app/App.h"
#include "engine/object/World.h"
#include "engine/ui/ScrollView.h"
#include "game/core/ui/ReuseScrollList.h"

#include <benchmark/benchmark.h>

#include <cstdlib>

namespace zento {

// Measures a frame of the demo scene while its lists, which have 10,000 rows, scroll fast. The argument is 1 if the scene is also drawn.
static void ScrollTenThousandRows(benchmark::State& state) {
    constexpr float frameLength = 0.016f; // s
    const bool isDrawn = state.range(0) == 1;
    const bool hasDisplay = std::getenv("DISPLAY") != nullptr;
    AppOptions options;
    options.isHeadless = !isDrawn;
    options.scene = "scenes/controls_demo.json";
    if ((isDrawn && !hasDisplay) || !App::Start(options)) {
        state.SkipWithError("there is no display or content");
        return;
    }
    World::Find("Demo/Safe/Controls")->SetActive(false);
    World::Find("Demo/Safe/Lists")->SetActive(true);
    App::Frame(frameLength);

    const std::vector<ReuseScrollList*> lists = World::FindComponents<ReuseScrollList>();
    int cellCount = 0;
    float position = 1; // 1 is the top of a list, 0 the end
    for (auto _ : state) {
        position = position > 0 ? position - 0.001f : 1;
        cellCount = 0;
        for (ReuseScrollList* list : lists) {
            list->object.Get<ScrollView>()->SetVerticalPosition(position);
            cellCount += list->mContainerRT()->object.ChildCount();
        }
        App::Frame(frameLength);
    }
    state.counters["cells"] = cellCount;
    App::Stop();
}
BENCHMARK(ScrollTenThousandRows)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->UseRealTime();

} // namespace zento
