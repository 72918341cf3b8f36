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

// Records which item it shows.
class TestCell : public Component, public ICell {
public:
    int item = -1;
    void ConfigureCell(int /*index*/, const Parameter& dataObject, Action) override { item = *dataObject.Get<int>(); }
};
const RegisterComponent<TestCell> testCell("TestCell");

class TestItems : public ICellDataSource {
public:
    std::vector<int> items;
    int configuredCells = 0; // how often the list has asked for the data of a cell

    explicit TestItems(int count, int firstItem = 0) { Append(count, firstItem); }
    void Append(int count, int firstItem) {
        for (int i = 0; i < count; ++i) items.push_back(firstItem + i);
    }
    int GetItemCount() override { return int(items.size()); }
    void SetCellData(ICell& cell, int index) override {
        ++configuredCells;
        cell.ConfigureCell(index, items.at(size_t(index)), {});
    }
};

} // namespace

// The cells are 100 units long. The viewport is a little longer than six cells.
class ScrollListTest : public TestWorld {
public:
    static constexpr float cellLength = 100, viewLength = 630;
    SceneObject* root = nullptr;

    void SetUp() override { AssetFiles::SetBuiltInFolder("build/content/files"); } // contains the fonts and icons
    void TearDown() override { EXPECT_EQ(complaints, std::vector<std::string>()); }

    // Creates a list. `fields` are further fields of the list's component, as JSON that begins with a comma.
    ReuseScrollList& MakeList(const std::string& fields, const std::string& type = "ReuseScrollList") {
        const std::string json = R"({"name": "Canvas", "components": [{"type": "Canvas"}], "children": [
            {"name": "Cell", "active": false, "components": [{"type": "UiRect", "size": [100, 100]}, {"type": "TestCell"}]},
            {"template": "ui/theme/buttonIcon.json", "name": "Next"}, {"template": "ui/theme/buttonIcon.json", "name": "Previous"},
            {"name": "List", "components": [{"type": "UiRect", "size": [630, 630]}, {"type": "Picture"}, {"type": "UiGroup"}, {"type": "ScrollView", "content": "Content"},
             {"type": ")" + type +
                                 R"(", "mScrollRect": ".", "mCanvasGroup": ".", "maskRT": ".")" + fields + R"(}],
             "children": [{"name": "Content", "components": [{"type": "UiRect"}]}]}]})";
        const auto listTemplate = Template::FromJson(json, "test");
        root = listTemplate ? listTemplate->Instantiate() : nullptr;
        if (!root) throw std::runtime_error("the test's template is broken");
        Step();
        auto& list = *root->Find("List")->Get<ReuseScrollList>();
        EXPECT_EQ(list.SetCellTemplate(root->Find("List")), nullptr) << "this object has no cell component";
        EXPECT_EQ(list.SetCellTemplate(root->Find("Cell")), &list);
        return list;
    }
    ScrollView& FindScrollView() { return *root->Find("List")->Get<ScrollView>(); }
    int CellCount() { return root->Find("List/Content")->ChildCount(); }
    static const TestCell* CellOf(const ReuseScrollList& list, int index) { return dynamic_cast<TestCell*>(list.GetCellAtIndex(index)); }

    // Returns the position of a cell in the viewport, in units from its centre.
    static Vector2 PositionInView(const ReuseScrollList& list, const TestCell& cell) {
        return UiRect::On(cell.object)->AnchoredPosition() + list.mContainerRT()->AnchoredPosition();
    }

    // Returns the first and the last item in view. Also checks that the cells fill the viewport without gaps.
    static std::pair<int, int> CheckItemsInView(const ReuseScrollList& list) {
        const bool isVertical = list.Direction == LIST_DIRECTION::VERTICAL;
        std::map<float, int> itemsByPosition; // position from the centre of the viewport towards the end of the list, in units
        for (const Ref<ICell>& cell : list.GetAllCellItems()) {
            const auto& testCell = dynamic_cast<const TestCell&>(*cell);
            const Vector2 positionInView = PositionInView(list, testCell);
            const float position = isVertical ? -positionInView.y : positionInView.x;
            const bool isInView = std::abs(position) < viewLength / 2 + cellLength / 2 - 0.1f;
            if (isInView) itemsByPosition[position] = testCell.item;
        }
        if (itemsByPosition.empty()) return {-1, -1};

        const auto [firstPosition, firstItem] = *itemsByPosition.begin();
        const auto [lastPosition, lastItem] = *itemsByPosition.rbegin();
        float expectedPosition = firstPosition;
        for (const auto& [position, item] : itemsByPosition) {
            EXPECT_NEAR(position, expectedPosition, 0.2f);
            expectedPosition = position + cellLength;
        }
        EXPECT_LE(firstPosition - cellLength / 2, -viewLength / 2 + 0.1f);
        EXPECT_GE(lastPosition + cellLength / 2, viewLength / 2 - 0.1f);
        return {firstItem, lastItem};
    }
};

namespace {

TEST_F(ScrollListTest, ListOfTenThousandItemsNeedsOnlyEightCells) {
    for (const char* direction : {R"(, "Direction": "VERTICAL")", R"(, "Direction": "HORIZONTAL")"}) {
        TestItems items(10000);
        ReuseScrollList& list = MakeList(direction);
        bool isComplete = false;
        list.Init(items, [&] { isComplete = true; });
        EXPECT_TRUE(isComplete);
        EXPECT_EQ(CheckItemsInView(list), std::pair(0, 6));

        const bool isVertical = list.Direction == LIST_DIRECTION::VERTICAL;
        for (int i = 0; i <= 1000; ++i) {
            const float distanceFromStart = float(i) / 1000;
            FindScrollView().SetPosition(isVertical, isVertical ? 1 - distanceFromStart : distanceFromStart);
            items.configuredCells = 0;
            Step();
            CheckItemsInView(list);
            EXPECT_LE(items.configuredCells, 8);
        }
        EXPECT_EQ(CheckItemsInView(list), std::pair(9993, 9999));
        EXPECT_EQ(CellCount(), 8);

        // After a movement of 40 units, at most one cell has to show another item.
        items.configuredCells = 0;
        constexpr float movement = 40.0f / 1000000; // a fraction of the list's length
        FindScrollView().SetPosition(isVertical, FindScrollView().Position(isVertical) + (isVertical ? movement : -movement));
        Step();
        EXPECT_LE(items.configuredCells, 1);

        list.SmoothLerpToIndex(5000);
        Step(5); // half of the animation
        EXPECT_GT(CheckItemsInView(list).first, 5100);
        Step(10);
        EXPECT_EQ(CheckItemsInView(list), std::pair(4997, 5003));
        EXPECT_EQ(CellOf(list, 5000)->item, 5000);
        EXPECT_EQ(list.GetCellAtIndex(10), nullptr);

        list.SmoothLerpToIndex(3000);
        Step();
        EXPECT_FALSE(list.GetCanvasGroup()->BlocksPointers());
        list.SmoothLerpToIndex(0); // jumps there at once, and ends the other animation
        Step();
        EXPECT_EQ(CheckItemsInView(list).first, 0);
        EXPECT_TRUE(list.GetCanvasGroup()->BlocksPointers());
        World::DestroyNow(root);
    }
}

TEST_F(ScrollListTest, GridScrollsToItsLastItemAndPlacesItInTheRightColumn) {
    ReuseScrollList& list = MakeList(R"(, "Direction": "VERTICAL", "Grid_Fixed_Cells_Count": 3, "Grid_Fixed_Cells_SPACING": 10)");
    constexpr int columnCount = 3, itemsInView = 18;
    constexpr float columnWidth = 110; // includes the spacing
    for (const int itemCount : {7, 27, 28, 29, 3000}) {
        TestItems items(itemCount);
        const int lastIndex = itemCount - 1;
        list.SetCellTemplate(root->Find("Cell"));
        list.Init(items);
        list.MoveToIndex(lastIndex);
        const TestCell* lastCell = CellOf(list, lastIndex);
        ASSERT_TRUE(lastCell);
        const int columnsFromCentre = lastIndex % columnCount - 1;
        EXPECT_NEAR(UiRect::On(lastCell->object)->AnchoredPosition().x, float(columnsFromCentre) * columnWidth, 0.1f);
        const bool canScroll = itemCount > itemsInView;
        if (canScroll) {
            EXPECT_NEAR(PositionInView(list, *lastCell).y, -viewLength / 2 + cellLength / 2, 0.1f);
        }
        list.Clear(false);
        EXPECT_EQ(list.GetCellAtIndex(0), nullptr);
    }
    EXPECT_LE(CellCount(), 24);
}

TEST_F(ScrollListTest, ListAdaptsWhenItemsAreAddedOrRemoved) {
    const struct {
        std::string alignment;
        float contentHeight;
    } cases[] = {{"CENTER_ALIGN", 300}, {"TOP_OR_LEFT_ALIGN", 630}};
    for (const auto& test : cases) {
        TestItems threeItems(3);
        ReuseScrollList& list = MakeList(R"(, "Direction": "VERTICAL", "Alignment": ")" + test.alignment + "\"");
        list.Init(threeItems);
        EXPECT_EQ(CellCount(), 3);
        EXPECT_EQ(list.mContainerRT()->Height(), test.contentHeight);
        World::DestroyNow(root);
    }

    TestItems items(8);
    ReuseScrollList& list = MakeList(R"(, "Direction": "VERTICAL")");
    list.Init(items);
    items.items = {40, 41};
    list.SetContentSize(-1);
    EXPECT_EQ(list.GetAllCellItems().size(), 2u);
    EXPECT_EQ(CellOf(list, 0)->item, 40);
    items.items.clear();
    list.SetContentSize(-1);
    EXPECT_TRUE(list.GetAllCellItems().empty());
    items.Append(100, 0);
    list.SetContentSize(-1);
    Step();
    EXPECT_EQ(CheckItemsInView(list), std::pair(0, 6));
    EXPECT_EQ(CellCount(), 8);

    int returnedCells = 0;
    list.SetOnClearAction([&](SceneObject*) { ++returnedCells; });
    list.Clear(false);
    EXPECT_EQ(returnedCells, 8);
    TestItems noItems(0);
    list.SetCellTemplate(root->Find("Cell"));
    list.Init(noItems);
    list.SmoothLerpToIndex(3); // an invalid index must do no harm
    Step(3);
}

TEST_F(ScrollListTest, NewPagesDoNotMoveTheItemsInView) {
    TestItems items(10, 100);
    auto& list = static_cast<PaginatedResueScrollList&>(
        MakeList(R"(, "Direction": "HORIZONTAL", "nextButton": "../Next", "prevButton": "../Previous")", "PaginatedResueScrollList"));
    list.StartPage = 1;
    list.EndPage = 5;
    list.SetNextPage(4);
    list.SetPrevPage(2);
    struct PageRequest {
        bool isNext;
        FetchComplete onComplete;
    };
    std::vector<PageRequest> requests;
    list.OnPagingChanged.Add([&](bool isNext, FetchComplete onComplete) { requests.push_back({isNext, onComplete}); });
    int reportedIndex = -1;
    list.OnSelectedIndexChanged.Add([&](int index) { reportedIndex = index; });
    list.SetSelectedIndexWithoutNotify(5);
    list.Init(items);
    EXPECT_EQ(reportedIndex, 5);
    Step(15);
    EXPECT_TRUE(requests.empty());
    EXPECT_TRUE(root->Find("Next")->IsActive() && root->Find("Previous")->IsActive());

    // A finger drags the list to its start and stays on the screen.
    Vector2 fingerPosition = UiRect::On(FindScrollView().object)->ScreenRect().Centre();
    const auto touch = [&](Touch::Phase phase, float movement) {
        fingerPosition.x += movement;
        Input::SimulateTouch(1, phase, fingerPosition);
        Step();
    };
    touch(Touch::Phase::Began, 0);
    for (int i = 0; i < 20 && requests.empty(); ++i) touch(Touch::Phase::Moved, 20);
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_FALSE(requests[0].isNext);
    EXPECT_TRUE(list.IsLoadingNow());

    const std::pair<int, int> itemsInView = CheckItemsInView(list);
    const float positionOfThirdItem = PositionInView(list, *CellOf(list, 3)).x;
    const std::vector<int> previousPage{97, 98, 99}; // fewer items than there are cells
    items.items.insert(items.items.begin(), previousPage.begin(), previousPage.end());
    list.SetPrevPage(0);
    requests[0].onComplete(3, false);
    EXPECT_EQ(CheckItemsInView(list), itemsInView);
    EXPECT_NEAR(PositionInView(list, *CellOf(list, 3 + 3)).x, positionOfThirdItem, 0.1f);
    EXPECT_EQ(list.SelectedIndex(), 8);
    EXPECT_EQ(reportedIndex, 5);
    requests[0].onComplete(3, false); // a second call must do nothing
    EXPECT_EQ(list.SelectedIndex(), 8);
    Step(10);
    EXPECT_FALSE(list.CanLoadLeftOrTop());
    touch(Touch::Phase::Moved, -1);
    EXPECT_EQ(CheckItemsInView(list), itemsInView);
    touch(Touch::Phase::Ended, 0);

    // Selecting the index after the last item loads the next page.
    list.SetSelectedIndex(13);
    ASSERT_EQ(requests.size(), 2u);
    EXPECT_TRUE(requests[1].isNext);
    EXPECT_EQ(list.SelectedIndex(), 8);
    items.Append(10, 110);
    requests[1].onComplete(10, true);
    Step(10);
    list.SetSelectedIndex(13);
    EXPECT_EQ(reportedIndex, 13);
    list.SetSelectedIndex(99); // there is no such item
    EXPECT_EQ(reportedIndex, 13);

    list.Clear(true);
    requests[1].onComplete(10, true); // too late
    Step(5);
    EXPECT_EQ(CellCount(), 0);
}

// Packs two templates with the content builder, and serves them from the real backend.
TEST_F(ScrollListTest, ListLoadsItsCellTemplateFromTheContent) {
    Files::Write("source/cells/cell.json", R"({"name": "Fetched", "components": [{"type": "UiRect", "size": [100, 100]}, {"type": "TestCell"}]})");
    Files::Write("source/cells/plain.json", R"({"name": "Plain"})");
    Files::Write("source/bundles.json", R"({"cells": {"files": ["cells"], "keys": {
        "Cell": {"template": "cells/cell.json"}, "Plain": {"template": "cells/plain.json"}}}})");
    const std::string sourceFolder = Files::FullPath("source");
    const std::string outputFolder = Files::FullPath("packed");
    const std::string packer = std::filesystem::absolute("content/builder/pack.mjs");
    const std::string script =
        "import('" + packer + "').then(({pack}) => pack({files: '" + sourceFolder + "', content: '" + sourceFolder + "', out: '" + outputFolder + "'}))";
    ASSERT_EQ(std::system(("node -e \"" + script + "\" > /dev/null").c_str()), 0);
    const Backend backend(outputFolder + "/served");
    Content::Reset();
    Content::Start(backend.Url() + "/content/catalog.json");
    World::CreateObject("Content").Add<AddressableManager>();

    TestItems items(50), threeItems(3, 100);
    ReuseScrollList& list = MakeList(R"(, "Direction": "VERTICAL")");
    int completeCount = 0;
    const auto countComplete = [&] { ++completeCount; };
    list.InitAsync(threeItems, "Cell", countComplete); // is replaced by the next call before the template has loaded
    list.InitAsync(items, "Cell", countComplete);
    EXPECT_EQ(CellCount(), 0);
    EXPECT_TRUE(StepUntil([&] { return completeCount > 0; }));
    Step(2);
    EXPECT_EQ(completeCount, 1);
    EXPECT_EQ(CellCount(), 8);
    EXPECT_EQ(CheckItemsInView(list), std::pair(0, 6));
    list.MoveToIndex(49);
    Step(2);
    EXPECT_EQ(CheckItemsInView(list).second, 49);
    EXPECT_EQ(CellCount(), 8);

    // The list still has unused cells, so it doesn't need to load the template.
    list.Clear(false);
    list.InitAsync(threeItems, "Nobody knows this", countComplete);
    EXPECT_EQ(completeCount, 2);
    EXPECT_EQ(list.GetAllCellItems().size(), 3u);
    list.Clear(true);
    Step(2);
    EXPECT_EQ(CellCount(), 0);
    EXPECT_TRUE(complaints.empty());

    list.InitAsync(items, "Plain", countComplete); // this template has no cell component
    EXPECT_TRUE(StepUntil([&] { return !complaints.empty(); }));
    Step(2);
    EXPECT_EQ(completeCount, 2);
    EXPECT_EQ(CellCount(), 0);
    complaints.clear();
    Content::Reset();
}

TEST(ListPagerHelperTest, PageOfTheSelectedItemAndItsNeighboursAreFound) {
    const ListPagerHelper pager(50, 23, 10, 100);
    EXPECT_EQ(pager.TotalPages, 5);
    EXPECT_EQ(pager.CurrentPage, 3);
    EXPECT_EQ(pager.StartIndex, 20);
    EXPECT_EQ(pager.EndIndex, 29);
    EXPECT_EQ(pager.SelectedItemIndex, 3);
    EXPECT_EQ(pager.Pages, (std::vector{1, 2, 3, 4, 5}));
    EXPECT_EQ(ListPagerHelper(23, 0, 10, 9).GetPageData(3), (std::vector{20, 21, 22}));
    EXPECT_TRUE(pager.GetPageData(6).empty());

    constexpr int maxPages = 5;
    const struct {
        int itemCount, selectedItem, pageSize;
        int startPage, endPage;
    } cases[] = {
        {.itemCount = 1000, .selectedItem = 0, .pageSize = 10, .startPage = 1, .endPage = 5},
        {.itemCount = 1000, .selectedItem = 499, .pageSize = 10, .startPage = 48, .endPage = 52},
        {.itemCount = 1000, .selectedItem = 995, .pageSize = 10, .startPage = 96, .endPage = 100},
        {.itemCount = 0, .selectedItem = 0, .pageSize = 10, .startPage = 1, .endPage = 0},
        {.itemCount = 3, .selectedItem = 0, .pageSize = 0, .startPage = 1, .endPage = 3},
    };
    for (const auto& test : cases) {
        const ListPagerHelper casePager(test.itemCount, test.selectedItem, test.pageSize, maxPages);
        EXPECT_EQ(casePager.StartPage, test.startPage) << test.itemCount << ' ' << test.selectedItem;
        EXPECT_EQ(casePager.EndPage, test.endPage) << test.itemCount << ' ' << test.selectedItem;
    }
}

} // namespace
} // namespace zento
