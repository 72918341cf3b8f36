#include "engine/app/App.h"
#include "engine/content/Assets.h"
#include "engine/object/SceneLoading.h"
#include "engine/object/World.h"
#include "engine/ui/ScrollView.h"
#include "game/core/ui/ReuseScrollList.h"

#include <benchmark/benchmark.h>

namespace zento {

// A frame of the demo scene's two lists of 10,000 cells while both are thrown through, without the renderer.
static void ScrollTenThousandRows(benchmark::State& state) {
    AssetFiles::SetBuiltInFolder("build/content/files");
    SceneLoading::LoadNow("scenes/controls_demo.json");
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
    World::Clear();
}
BENCHMARK(ScrollTenThousandRows)->Unit(benchmark::kMicrosecond);

} // namespace zento
