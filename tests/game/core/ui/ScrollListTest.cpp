#include "engine/content/Content.h"
#include "engine/input/Input.h"
#include "engine/object/Template.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiGroup.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/ListPagerHelper.h"
#include "game/core/ui/PaginatedResueScrollList.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

namespace zento {

namespace {

class TestCell : public Component, public ICell {
public:
    int index = -1, item = -1;
    void ConfigureCell(int newIndex, const Parameter& dataObject, Action) override {
        index = newIndex;
        item = *dataObject.Get<int>();
    }
};
const RegisterComponent<TestCell> testCell("TestCell");

class Items : public ICellDataSource {
public:
    std::vector<int> items;
    int fills = 0;
    explicit Items(int count, int first = 0) { Append(count, first); }
    void Append(int count, int first) {
        for (int i = 0; i < count; ++i) items.push_back(first + i);
    }
    int GetItemCount() override { return int(items.size()); }
    void SetCellData(ICell& cell, int index) override {
        ++fills;
        cell.ConfigureCell(index, items.at(size_t(index)), {});
    }
};

} // namespace

// A window of six cells of 100 units, and a bit.
class ScrollListTest : public TestWorld {
public:
    SceneObject* root = nullptr;
    void SetUp() override { AssetFiles::SetBuiltInFolder("build/content/files"); } // with fonts and icons
    void TearDown() override { EXPECT_EQ(complaints, std::vector<std::string>()); }

    ReuseScrollList& Show(const std::string& fields, const char* type = "ReuseScrollList") {
        const std::string text = R"({"name": "Canvas", "components": [{"type": "Canvas"}], "children": [
            {"name": "Cell", "active": false, "components": [{"type": "UiRect", "size": [100, 100]}, {"type": "TestCell"}]},
            {"template": "ui/theme/buttonIcon.json", "name": "Next"}, {"template": "ui/theme/buttonIcon.json", "name": "Previous"},
            {"name": "List", "components": [{"type": "UiRect", "size": [630, 630]}, {"type": "Picture"}, {"type": "UiGroup"}, {"type": "ScrollView", "content": "Content"},
             {"type": ")" + std::string(type) +
                                 R"(", "mScrollRect": ".", "mCanvasGroup": ".", "maskRT": ".")" + fields + R"(}],
             "children": [{"name": "Content", "components": [{"type": "UiRect"}]}]}]})";
        const auto made = Template::FromJson(text, "test");
        root = made ? made->Instantiate() : nullptr;
        if (!root) throw std::runtime_error("the test's template is broken");
        Step();
        auto& list = *root->Find("List")->Get<ReuseScrollList>();
        EXPECT_EQ(list.SetCellTemplate(root->Find("List")), nullptr); // no cell
        EXPECT_EQ(list.SetCellTemplate(root->Find("Cell")), &list);
        return list;
    }
    ScrollView& View() { return *root->Find("List")->Get<ScrollView>(); }
    int CellObjects() { return root->Find("List/Content")->ChildCount(); }
    // The items in view from the start of the list; checks that they follow each other without a gap.
    std::pair<int, int> InView(ReuseScrollList& list) {
        std::map<float, int> places;
        const bool isVertical = list.Direction == LIST_DIRECTION::VERTICAL;
        const Vector2 offset = list.mContainerRT()->AnchoredPosition();
        for (const Ref<ICell>& cell : list.GetAllCellItems()) {
            auto* shown = dynamic_cast<TestCell*>(cell.Get());
            const Vector2 place = UiRect::On(shown->object)->AnchoredPosition() + offset;
            const float along = isVertical ? -place.y : place.x;
            if (std::abs(along) < 315 + 50 - 0.1f) places[along] = shown->item;
        }
        if (places.empty()) return {-1, -1};
        float last = places.begin()->first - 100;
        for (const auto& [place, item] : places) {
            EXPECT_NEAR(place, last + 100, 0.2f);
            last = place;
        }
        EXPECT_LE(places.begin()->first - 50, -315 + 0.1f); // filled from edge to edge
        EXPECT_GE(last + 50, 315 - 0.1f);
        return {places.begin()->second, places.rbegin()->second};
    }
};

namespace {

TEST_F(ScrollListTest, TenThousandRowsNeedEightCells) {
    for (const char* direction : {R"(, "Direction": "VERTICAL")", R"(, "Direction": "HORIZONTAL")"}) {
        Items items(10000);
        ReuseScrollList& list = Show(direction);
        bool isComplete = false;
        list.Init(items, [&] { isComplete = true; });
        EXPECT_TRUE(isComplete);
        EXPECT_EQ(InView(list), std::pair(0, 6));
        const bool isVertical = list.Direction == LIST_DIRECTION::VERTICAL;
        for (int i = 0; i <= 1000; ++i) {
            View().SetPosition(isVertical, isVertical ? 1 - float(i) / 1000 : float(i) / 1000);
            items.fills = 0;
            Step();
            InView(list);
            EXPECT_LE(items.fills, 8);
        }
        EXPECT_EQ(InView(list), std::pair(9993, 9999));
        EXPECT_EQ(CellObjects(), 8);

        items.fills = 0;
        View().SetPosition(isVertical, View().Position(isVertical) + (isVertical ? 1 : -1) * 40.0f / 1000000);
        Step();
        EXPECT_LE(items.fills, 1); // only what changes is filled

        list.SmoothLerpToIndex(5000);
        Step(5); // half of its time
        EXPECT_GT(InView(list).first, 5100);
        Step(10);
        EXPECT_EQ(InView(list), std::pair(4997, 5003));
        EXPECT_EQ(dynamic_cast<TestCell*>(list.GetCellAtIndex(5000))->item, 5000);
        EXPECT_EQ(list.GetCellAtIndex(10), nullptr);
        list.SmoothLerpToIndex(3000);
        Step();
        EXPECT_FALSE(list.GetCanvasGroup()->BlocksPointers());
        list.SmoothLerpToIndex(0); // jumps, in the middle of the other move
        Step();
        EXPECT_EQ(InView(list).first, 0);
        EXPECT_TRUE(list.GetCanvasGroup()->BlocksPointers());
        World::DestroyNow(root);
    }
}

TEST_F(ScrollListTest, AGridFillsItsRows) {
    ReuseScrollList& list = Show(R"(, "Direction": "VERTICAL", "Grid_Fixed_Cells_Count": 3, "Grid_Fixed_Cells_SPACING": 10)");
    for (const int count : {7, 27, 28, 29, 3000}) {
        Items items(count);
        list.SetCellTemplate(root->Find("Cell"));
        list.Init(items);
        list.MoveToIndex(count - 1);
        const auto* last = dynamic_cast<TestCell*>(list.GetCellAtIndex(count - 1));
        ASSERT_TRUE(last);
        const int column = (count - 1) % 3;
        EXPECT_NEAR(UiRect::On(last->object)->AnchoredPosition().x, float(column - 1) * 110, 0.1f);
        if (count > 18) {
            EXPECT_NEAR(list.mContainerRT()->AnchoredPosition().y + UiRect::On(last->object)->AnchoredPosition().y, -315 + 50, 0.1f);
        }
        list.Clear(false);
        EXPECT_EQ(list.GetCellAtIndex(0), nullptr);
    }
    EXPECT_LE(CellObjects(), 24);
}

TEST_F(ScrollListTest, ItemsComeAndGo) {
    struct {
        const char* alignment;
        float length;
    } const cases[] = {{"CENTER_ALIGN", 300}, {"TOP_OR_LEFT_ALIGN", 630}};
    for (const auto& [alignment, length] : cases) {
        Items few(3);
        ReuseScrollList& list = Show(R"(, "Direction": "VERTICAL", "Alignment": ")" + std::string(alignment) + "\"");
        list.Init(few);
        EXPECT_EQ(CellObjects(), 3);
        EXPECT_EQ(list.mContainerRT()->Height(), length);
        World::DestroyNow(root);
    }

    Items items(8);
    ReuseScrollList& list = Show(R"(, "Direction": "VERTICAL")");
    list.Init(items);
    items.items = {40, 41};
    list.SetContentSize(-1);
    EXPECT_EQ(list.GetAllCellItems().size(), 2u);
    EXPECT_EQ(dynamic_cast<TestCell*>(list.GetCellAtIndex(0))->item, 40);
    items.items.clear();
    list.SetContentSize(-1);
    EXPECT_TRUE(list.GetAllCellItems().empty());
    items.Append(100, 0); // more than it ever had
    list.SetContentSize(-1);
    Step();
    EXPECT_EQ(InView(list), std::pair(0, 6));
    EXPECT_EQ(CellObjects(), 8);

    int given = 0;
    list.SetOnClearAction([&](SceneObject*) { ++given; });
    list.Clear(false);
    EXPECT_EQ(given, 8);
    Items none(0);
    list.SetCellTemplate(root->Find("Cell"));
    list.Init(none);
    list.SmoothLerpToIndex(3);
    Step(3);
}

TEST_F(ScrollListTest, PagesArriveWithoutMovingTheView) {
    Items items(10, 100);
    auto& list = static_cast<PaginatedResueScrollList&>(
        Show(R"(, "Direction": "HORIZONTAL", "nextButton": "../Next", "prevButton": "../Previous")", "PaginatedResueScrollList"));
    list.StartPage = 1;
    list.EndPage = 5;
    list.SetNextPage(4);
    list.SetPrevPage(2);
    std::vector<std::pair<bool, FetchComplete>> asked;
    list.OnPagingChanged.Add([&](bool isNext, FetchComplete done) { asked.emplace_back(isNext, done); });
    int selected = -1;
    list.OnSelectedIndexChanged.Add([&](int index) { selected = index; });
    list.SetSelectedIndexWithoutNotify(5);
    list.Init(items);
    EXPECT_EQ(selected, 5);
    Step(15);
    EXPECT_TRUE(asked.empty());
    EXPECT_TRUE(root->Find("Next")->IsActive() && root->Find("Previous")->IsActive());

    // A finger drags on to the end, and stays.
    Vector2 finger = UiRect::On(View().object)->ScreenRect().Centre();
    const auto drag = [&](Touch::Phase phase, float pixels) {
        finger.x += pixels;
        Input::SimulateTouch(1, phase, finger);
        Step();
    };
    drag(Touch::Phase::Began, 0);
    for (int i = 0; i < 20 && asked.empty(); ++i) drag(Touch::Phase::Moved, 20);
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_FALSE(asked[0].first);
    EXPECT_TRUE(list.IsLoadingNow());
    const auto before = InView(list);
    const float place = list.mContainerRT()->AnchoredPosition().x + UiRect::On(dynamic_cast<TestCell*>(list.GetCellAtIndex(3))->object)->AnchoredPosition().x;
    std::vector<int> page{97, 98, 99}; // fewer than there are cells
    items.items.insert(items.items.begin(), page.begin(), page.end());
    list.SetPrevPage(0);
    asked[0].second(3, false);
    EXPECT_EQ(InView(list), before);
    EXPECT_NEAR(list.mContainerRT()->AnchoredPosition().x + UiRect::On(dynamic_cast<TestCell*>(list.GetCellAtIndex(6))->object)->AnchoredPosition().x, place,
                0.1f);
    EXPECT_EQ(list.SelectedIndex(), 8);
    EXPECT_EQ(selected, 5);
    asked[0].second(3, false); // told twice
    EXPECT_EQ(list.SelectedIndex(), 8);
    Step(10);
    EXPECT_FALSE(list.CanLoadLeftOrTop());
    drag(Touch::Phase::Moved, -1);
    EXPECT_EQ(InView(list), before);
    drag(Touch::Phase::Ended, 0);

    list.SetSelectedIndex(13); // one past the last
    ASSERT_EQ(asked.size(), 2u);
    EXPECT_TRUE(asked[1].first);
    EXPECT_EQ(list.SelectedIndex(), 8);
    items.Append(10, 110);
    asked[1].second(10, true);
    Step(10);
    list.SetSelectedIndex(13);
    EXPECT_EQ(selected, 13);
    list.SetSelectedIndex(99);
    EXPECT_EQ(selected, 13);
    list.Clear(true);
    asked[1].second(10, true);
    Step(5);
    EXPECT_EQ(CellObjects(), 0);
}

// The cells' template is packed by the real packer and comes from the real backend.
TEST_F(ScrollListTest, FetchesTheTemplateOfItsCells) {
    Files::Write("source/cells/cell.json", R"({"name": "Fetched", "components": [{"type": "UiRect", "size": [100, 100]}, {"type": "TestCell"}]})");
    Files::Write("source/cells/plain.json", R"({"name": "Plain"})");
    Files::Write("source/bundles.json", R"({"cells": {"files": ["cells"], "keys": {
        "Cell": {"template": "cells/cell.json"}, "Plain": {"template": "cells/plain.json"}}}})");
    const std::string source = Files::FullPath("source"), out = Files::FullPath("packed");
    const std::string packer = std::filesystem::absolute("content/builder/pack.mjs");
    const std::string script = "import('" + packer + "').then(({pack}) => pack({files: '" + source + "', content: '" + source + "', out: '" + out + "'}))";
    ASSERT_EQ(std::system(("node -e \"" + script + "\" > /dev/null").c_str()), 0);
    const Backend backend(Files::FullPath("packed/served"));
    Content::Reset();
    Content::Start(backend.Url() + "/content/catalog.json");
    World::CreateObject("Content").Add<AddressableManager>();

    Items items(50), others(3, 100);
    ReuseScrollList& list = Show(R"(, "Direction": "VERTICAL")");
    int completions = 0;
    const auto count = [&] { ++completions; };
    list.InitAsync(others, "Cell", count); // overtaken by the next one
    list.InitAsync(items, "Cell", count);
    EXPECT_EQ(CellObjects(), 0);
    EXPECT_TRUE(StepUntil([&] { return completions > 0; }));
    Step(2);
    EXPECT_EQ(completions, 1);
    EXPECT_EQ(CellObjects(), 8);
    EXPECT_EQ(InView(list), std::pair(0, 6));
    list.MoveToIndex(49);
    Step(2);
    EXPECT_EQ(InView(list).second, 49);
    EXPECT_EQ(CellObjects(), 8);

    // Its spare cells are the template the next time.
    list.Clear(false);
    list.InitAsync(others, "Nobody knows this", count);
    EXPECT_EQ(completions, 2);
    EXPECT_EQ(list.GetAllCellItems().size(), 3u);
    list.Clear(true);
    Step(2);
    EXPECT_EQ(CellObjects(), 0);
    EXPECT_TRUE(complaints.empty());

    list.InitAsync(items, "Plain", count);
    EXPECT_TRUE(StepUntil([&] { return !complaints.empty(); }));
    Step(2);
    EXPECT_EQ(completions, 2);
    EXPECT_EQ(CellObjects(), 0);
    complaints.clear();
    Content::Reset();
}

TEST(ListPagerHelperTest, FindsThePageOfAnItem) {
    const ListPagerHelper helper(50, 23, 10, 100);
    EXPECT_EQ((std::vector{helper.TotalPages, helper.CurrentPage, helper.StartIndex, helper.EndIndex, helper.SelectedItemIndex}),
              (std::vector{5, 3, 20, 29, 3}));
    EXPECT_EQ(helper.Pages, (std::vector{1, 2, 3, 4, 5}));
    EXPECT_EQ(ListPagerHelper(23, 0, 10, 9).GetPageData(3), (std::vector{20, 21, 22}));
    EXPECT_TRUE(helper.GetPageData(6).empty());
    struct {
        int total, selected, size, start, end;
    } const cases[] = {{1000, 0, 10, 1, 5}, {1000, 499, 10, 48, 52}, {1000, 995, 10, 96, 100}, {0, 0, 10, 1, 0}, {3, 0, 0, 1, 3}};
    for (const auto& [total, selected, size, start, end] : cases) {
        const ListPagerHelper pager(total, selected, size, 5);
        EXPECT_EQ(std::pair(pager.StartPage, pager.EndPage), std::pair(start, end)) << total << ' ' << selected;
    }
}

} // namespace
} // namespace zento
