#include "engine/app/App.h"
#include "engine/object/World.h"
#include "engine/ui/ScrollView.h"
#include "game/core/ui/ReuseScrollList.h"

#include <benchmark/benchmark.h>

#include <cstdlib>

namespace zento {

// Frames of the demo scene while its row list and its grid are thrown from end to end. Argument: is there a picture?
static void ScrollTenThousandRows(benchmark::State& state) {
    AppOptions options;
    options.isHeadless = state.range(0) == 0;
    options.scene = "scenes/controls_demo.json";
    if ((!options.isHeadless && !std::getenv("DISPLAY")) || !App::Start(options)) return state.SkipWithError("there is no display or content");
    World::Find("Demo/Safe/Controls")->SetActive(false);
    World::Find("Demo/Safe/Lists")->SetActive(true);
    App::Frame(0.016f);
    const std::vector<ReuseScrollList*> lists = World::FindComponents<ReuseScrollList>();
    int cells = 0;
    float place = 1;
    for (auto _ : state) {
        place = place > 0 ? place - 0.001f : 1;
        cells = 0;
        for (ReuseScrollList* list : lists) {
            list->object.Get<ScrollView>()->SetVerticalPosition(place);
            cells += list->mContainerRT()->object.ChildCount();
        }
        App::Frame(0.016f);
    }
    state.counters["cells"] = cells;
    App::Stop();
}
BENCHMARK(ScrollTenThousandRows)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->UseRealTime();

} // namespace zento
