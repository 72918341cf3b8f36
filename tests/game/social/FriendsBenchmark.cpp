/*
 * Measures how long a frame takes while a list of friends scrolls, for a short and a long list.
 * ScrollFriends starts the app, fills a ManyFriends with made-up players and lets ShowList build
 * the scene from listJson. The list is given this ManyFriends as the source of its item count and
 * cell contents. As a local variable of the benchmark, the source still exists when App::Stop
 * runs.
 */
#include "engine/app/App.h"
#include "engine/object/Template.h"
#include "engine/ui/ScrollView.h"
#include "game/core/ui/PaginatedResueScrollList.h"
#include "game/social/FriendDetails.h"

#include <benchmark/benchmark.h>

namespace zento {

struct ManyFriends : ICellDataSource {
    std::vector<std::shared_ptr<FriendInfo>> friends;

    explicit ManyFriends(int count) {
        for (int i = 0; i < count; ++i) {
            auto info = std::make_shared<FriendInfo>();
            info->name = "Friend " + std::to_string(i);
            info->user_id = 100000 + i;
            // Cycles through 0, 1 and 2, so neighbouring rows differ: friend 4 gets 1.
            info->active_status = i % 3;
            info->connection_status = FriendConnectionStatus::Friend;
            friends.push_back(std::move(info));
        }
    }
    int GetItemCount() override { return int(friends.size()); }
    // The index isn't checked here, so it must be from 0 to GetItemCount() - 1.
    void SetCellData(ICell& cell, int index) override { cell.ConfigureCell(index, friends[size_t(index)], {}); }
};

// ShowList looks up "Items" and "Row" by name, so renaming them here means changing it too.
static constexpr const char* listJson = R"({
    "name": "Friends",
    "components": [{"type": "Canvas", "referenceSize": [1920, 1080]}],
    "children": [
        {
            "name": "Items",
            "components": [
                {"type": "UiRect", "size": [800, 700]}, {"type": "UiGroup"},
                {"type": "ScrollView", "content": "Viewport/Content", "scrollsHorizontally": false, "scrollsVertically": true},
                {
                    "type": "PaginatedResueScrollList", "mScrollRect": ".", "maskRT": "Viewport", "mCanvasGroup": ".",
                    "Direction": "VERTICAL", "Alignment": "TOP_OR_LEFT_ALIGN", "Spacing": 10
                }
            ],
            "children": [{
                "name": "Viewport",
                "components": [{"type": "UiRect", "anchor": "stretch"}, {"type": "UiMask"}],
                "children": [{"name": "Content", "components": [{"type": "UiRect", "size": [100, 100]}]}]
            }]
        },
        {"template": "ui/social/friendRow.json", "name": "Row", "active": false}
    ]
})";

static constexpr float frameLength = 0.02f; // s

// Creates the list of friends as the friends screen shows it.
static PaginatedResueScrollList& ShowList(ManyFriends& friends) {
    SceneObject& root = *Template::FromJson(listJson, "benchmark")->Instantiate();
    auto& list = *root.Find("Items")->Get<PaginatedResueScrollList>();
    list.SetCellTemplate(root.Find("Row"));
    list.Init(friends);
    for (int i = 0; i < 5; ++i) App::Frame(frameLength); // the first frames are slower
    return list;
}

// Measures a frame while the list of friends scrolls fast. In most frames, a row changes to another friend.
static void ScrollFriends(benchmark::State& state) {
    App::Start({});
    ManyFriends friends(int(state.range(0)));
    const PaginatedResueScrollList& list = ShowList(friends);
    auto& scrollView = *list.object.Get<ScrollView>();

    constexpr float rowHeight = 98, unitsPerFrame = 60; // units of the canvas
    const float listHeight = float(friends.GetItemCount()) * rowHeight;
    // The position is a fraction of the list, so the step shrinks as the list grows, and both
    // sizes scroll at about the same speed: 50 friends give 60 / 4900 = 0.012 per frame, 500 give
    // 0.0012.
    const float step = unitsPerFrame / listHeight;
    float position = 1; // 1 is the top of the list, 0 the end
    for (auto _ : state) {
        // Jumps back to the top when another step would bring the position to 0 or below.
        const bool isAtEnd = position <= step;
        position = isAtEnd ? 1 : position - step;
        scrollView.SetVerticalPosition(position);
        App::Frame(frameLength);
    }
    state.counters["rows"] = list.mContainerRT()->object.ChildCount();
    App::Stop();
}
BENCHMARK(ScrollFriends)->Arg(50)->Arg(500)->Unit(benchmark::kMillisecond);

} // namespace zento
