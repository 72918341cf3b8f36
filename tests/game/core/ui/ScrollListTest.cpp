/*
 * Runs a scrolling list that reuses its cells in a small test world, and checks which items the
 * cells show, where they stand and how many cells exist. MakeList builds a canvas from JSON and
 * keeps its object in `root`, where the other helpers look things up, so it has to come first. The
 * tests hand the list a TestItems as its data source, move it, advance frames with Step and read
 * the item numbers back from the TestCells. Derived fixtures add page requests that the test
 * answers by hand, and a backend that serves cell templates. The last tests check page arithmetic
 * and need no world.
 */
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
#include "tests/support/Placeholder.h"
#include "tests/support/TestWorld.h"

namespace zento {

namespace {

// Records which item it shows.
class TestCell : public Component, public ICell {
public:
    // Stays -1 until the list configures the cell for the first time.
    int item = -1;
    // The data must hold an int, because the result of Get is dereferenced without a check.
    void ConfigureCell(int /*index*/, const Parameter& dataObject, Action) override { item = *dataObject.Get<int>(); }
};
// Makes the type name "TestCell" known, so that the JSON templates below can use it.
const RegisterComponent<TestCell> testCell("TestCell");

// Stands in for the game's data. Tests change `items` directly, and the list only learns of it
// when they call SetContentSize or the callback of a page request.
class TestItems : public ICellDataSource {
public:
    std::vector<int> items;
    // Tests set this to 0 before a movement, to count the work of that movement alone.
    int configuredCells = 0; // how often the list has asked for the data of a cell

    explicit TestItems(int count, int firstItem = 0) { Append(count, firstItem); }
    // Appends the numbers firstItem, firstItem + 1, and so on.
    void Append(int count, int firstItem) {
        for (int i = 0; i < count; ++i) items.push_back(firstItem + i);
    }
    int GetItemCount() override { return int(items.size()); }
    void SetCellData(ICell& cell, int index) override {
        ++configuredCells;
        // at() throws if the list asks for an index outside the data. A negative index becomes a
        // huge size_t and throws too, so such a request fails the test instead of reading stray
        // memory.
        cell.ConfigureCell(index, items.at(size_t(index)), {});
    }
};

} // namespace

// The cells are 100 units long. The viewport is a little longer than six cells.
class ScrollListTest : public TestWorld {
public:
    // The view is 6.3 cells long, so at most eight cells can touch it, for example 20 units of one
    // cell, six whole cells and 10 units of another. The cell counts in the tests follow from
    // this.
    static constexpr float cellLength = 100, viewLength = 630;
    // The canvas of the latest MakeList call, which overwrites it. Loops that make several lists
    // therefore destroy it at the end of each round.
    SceneObject* root = nullptr;

    void SetUp() override { AssetFiles::SetBuiltInFolder("build/content/files"); } // contains the fonts and icons
    // Each test must end without complaints. A test that provokes one on purpose has to clear the
    // list of complaints itself.
    void TearDown() override { EXPECT_EQ(complaints, std::vector<std::string>()); }

    // Creates a list. `settings` are the fields of its component, as a JSON object.
    ReuseScrollList& MakeList(const std::string& settings, const std::string& type = "ReuseScrollList") {
        // The caller's fields are parsed first and the common ones are added to them. The path "."
        // refers to the list's own object, which carries the scroll view and the group.
        Value listComponent = ParseJson(settings).value;
        listComponent.Set("type", type);
        listComponent.Set("mScrollRect", ".");
        listComponent.Set("mCanvasGroup", ".");
        listComponent.Set("maskRT", ".");
        // LIST_COMPONENT is a placeholder, so this text is only valid JSON after the replacement
        // below. The cell template lies outside "Content" and is inactive, so CellCount doesn't
        // include it.
        const char* canvasJson = R"({
            "name": "Canvas",
            "components": [{"type": "Canvas"}],
            "children": [
                {"name": "Cell", "active": false, "components": [{"type": "UiRect", "size": [100, 100]}, {"type": "TestCell"}]},
                {"template": "ui/theme/buttonIcon.json", "name": "Next"},
                {"template": "ui/theme/buttonIcon.json", "name": "Previous"},
                {
                    "name": "List",
                    "children": [{"name": "Content", "components": [{"type": "UiRect"}]}],
                    "components": [
                        {"type": "UiRect", "size": [630, 630]}, {"type": "Picture"}, {"type": "UiGroup"}, {"type": "ScrollView", "content": "Content"},
                        LIST_COMPONENT
                    ]
                }
            ]
        })";
        const auto listTemplate = Template::FromJson(ReplacePlaceholder(canvasJson, "LIST_COMPONENT", WriteJson(listComponent)), "test");
        root = listTemplate ? listTemplate->Instantiate() : nullptr;
        // The method returns a reference and can't report a failure with a null pointer, so it
        // throws.
        if (!root) throw std::runtime_error("the test's template is broken");
        Step();
        auto& list = *root->Find("List")->Get<ReuseScrollList>();
        // Both outcomes of SetCellTemplate are checked here: null for an object without a cell
        // component, otherwise the list itself. The refused call comes first, so the list ends up
        // with the proper template.
        EXPECT_EQ(list.SetCellTemplate(root->Find("List")), nullptr) << "this object has no cell component";
        EXPECT_EQ(list.SetCellTemplate(root->Find("Cell")), &list);
        return list;
    }
    ScrollView& FindScrollView() { return *root->Find("List")->Get<ScrollView>(); }
    int CellCount() { return root->Find("List/Content")->ChildCount(); }
    // Returns null if no cell currently shows the index, since a dynamic_cast of null gives null.
    // Callers that dereference the result must first bring the item into view.
    static const TestCell* CellOf(const ReuseScrollList& list, int index) { return dynamic_cast<TestCell*>(list.GetCellAtIndex(index)); }

    // Returns the position of a cell in the viewport, in units from its centre.
    static Vector2 PositionInView(const ReuseScrollList& list, const TestCell& cell) {
        // A cell's position is relative to the content, which itself moves when the list scrolls.
        // Only the sum tells where the cell appears, even if the list shifts both at once.
        return UiRect::On(cell.object)->AnchoredPosition() + list.mContainerRT()->AnchoredPosition();
    }

    // Scrolls to a position between 0 (the start of the list) and 1 (its end). The cells follow in the next frame.
    void ScrollTo(const ReuseScrollList& list, float position) {
        // For a horizontal list 0 is already the start. For a vertical one, position 0.25 becomes
        // 0.75.
        if (list.Direction == LIST_DIRECTION::HORIZONTAL) FindScrollView().SetHorizontalPosition(position);
        else FindScrollView().SetVerticalPosition(1 - position); // a vertical scroll view counts from its end
    }

    // Returns the items in view. The keys are the positions of their cells, in units from the centre of the viewport towards the end of the list.
    static std::map<float, int> FindItemsInView(const ReuseScrollList& list) {
        const bool isVertical = list.Direction == LIST_DIRECTION::VERTICAL;
        std::map<float, int> itemsByPosition;
        for (const Ref<ICell>& cell : list.GetAllCellItems()) {
            const auto& testCell = dynamic_cast<const TestCell&>(*cell);
            const Vector2 positionInView = PositionInView(list, testCell);
            // y grows upwards but a vertical list runs downwards. With the sign changed, positions
            // grow towards the end in both directions, and the map sorts the items in list order.
            const float position = isVertical ? -positionInView.y : positionInView.x;
            // A cell is in view while its centre is less than 315 + 50 = 365 units from the centre
            // of the view. The 0.1 leaves out a cell that merely touches the edge, despite
            // rounding.
            const bool isInView = std::abs(position) < viewLength / 2 + cellLength / 2 - 0.1f;
            if (isInView) itemsByPosition[position] = testCell.item;
        }
        return itemsByPosition;
    }
    // Checks that the cells fill the viewport.
    static void ExpectNoGaps(const ReuseScrollList& list) {
        const std::map<float, int> itemsByPosition = FindItemsInView(list);
        // Ends only this method, not the test that called it. It protects begin() and rbegin()
        // below, which need at least one entry.
        ASSERT_FALSE(itemsByPosition.empty());
        const float firstPosition = itemsByPosition.begin()->first;
        const float lastPosition = itemsByPosition.rbegin()->first;
        // At the start of a list the first centre is at -265, so the cell's edge is at -315,
        // exactly the edge of the view. The tolerance allows for rounding.
        EXPECT_LE(firstPosition - cellLength / 2, -viewLength / 2 + 0.1f);
        EXPECT_GE(lastPosition + cellLength / 2, viewLength / 2 - 0.1f);

        float expectedPosition = firstPosition;
        for (const auto& entry : itemsByPosition) {
            const float position = entry.first;
            EXPECT_NEAR(position, expectedPosition, 0.2f);
            // Continues from the measured position and not from the expected one, so small
            // rounding errors don't add up over the cells.
            expectedPosition = position + cellLength;
        }
    }
    // Returns the first and the last item in view. Also checks that there are no gaps.
    static std::pair<int, int> ItemsInView(const ReuseScrollList& list) {
        const std::map<float, int> itemsByPosition = FindItemsInView(list);
        // The pair -1, -1 can't equal any range the tests expect, so a list without visible cells
        // still fails the comparison in the caller.
        if (itemsByPosition.empty()) return {-1, -1};
        ExpectNoGaps(list);
        return {itemsByPosition.begin()->second, itemsByPosition.rbegin()->second};
    }
};

namespace {

constexpr const char* verticalList = R"({"Direction": "VERTICAL"})";
constexpr const char* horizontalList = R"({"Direction": "HORIZONTAL"})";

TEST_F(ScrollListTest, ListOfTenThousandItemsNeedsOnlyEightCells) {
    for (const char* settings : {verticalList, horizontalList}) {
        SCOPED_TRACE(settings);
        TestItems items(10000);
        ReuseScrollList& list = MakeList(settings);
        bool isComplete = false;
        list.Init(items, [&] { isComplete = true; });
        EXPECT_TRUE(isComplete);
        // At the start the view covers 0 to 630 units. Item 6 begins at 600 and is partly visible,
        // item 7 begins at 700 and isn't.
        EXPECT_EQ(ItemsInView(list), std::pair(0, 6));

        // The list can scroll by 1,000,000 - 630 units, so each step moves it by about ten cells.
        // No cell stays in view, yet each may be configured only once per frame.
        for (int i = 0; i <= 1000; ++i) {
            ScrollTo(list, float(i) / 1000);
            items.configuredCells = 0;
            Step();
            ExpectNoGaps(list);
            EXPECT_LE(items.configuredCells, 8);
        }
        EXPECT_EQ(ItemsInView(list), std::pair(9993, 9999));
        EXPECT_EQ(CellCount(), 8);

        // After a small movement, at most one cell has to show another item.
        constexpr float listLength = 10000 * cellLength;
        constexpr float movement = 40; // units
        items.configuredCells = 0;
        // 40 units are 0.00004 of the list. The view then starts at about 999,330, which is still
        // within item 9993, so hardly anything has to change.
        ScrollTo(list, 1 - movement / listLength);
        Step();
        EXPECT_LE(items.configuredCells, 1);
        // Destroys the list before `items` goes out of scope, so the list can't outlive its data
        // source.
        World::DestroyNow(root);
    }
}

TEST_F(ScrollListTest, ListScrollsSmoothlyToAnItemInTheMiddle) {
    for (const char* settings : {verticalList, horizontalList}) {
        SCOPED_TRACE(settings);
        TestItems items(10000);
        ReuseScrollList& list = MakeList(settings);
        list.Init(items);
        // Starts from the far end, so the animation has to cross about 5,000 items.
        ScrollTo(list, 1);
        Step();

        list.SmoothLerpToIndex(5000); // takes 0.2 s
        Step(5);                      // 0.1 s
        // The animation runs backwards from item 9993, so a number above 5100 means that the
        // target is still well ahead.
        EXPECT_GT(ItemsInView(list).first, 5100) << "only half of the animation is over";
        Step(10); // until the animation is over
        // Item 5000 ends up in the centre: its middle is at 500,050, so the view covers 499,735 to
        // 500,365, which are the items 4997 to 5003.
        EXPECT_EQ(ItemsInView(list), std::pair(4997, 5003));
        EXPECT_EQ(CellOf(list, 5000)->item, 5000);
        EXPECT_EQ(list.GetCellAtIndex(10), nullptr) << "this item isn't in view";

        // The list jumps to its first item at once. This ends another animation.
        list.SmoothLerpToIndex(3000);
        Step();
        // The list ignores pointers while it is animated. The jump to item 0 must turn them on
        // again, although the animation to item 3000 never reached its end.
        EXPECT_FALSE(list.GetCanvasGroup()->BlocksPointers());
        list.SmoothLerpToIndex(0);
        Step();
        EXPECT_EQ(ItemsInView(list).first, 0);
        EXPECT_TRUE(list.GetCanvasGroup()->BlocksPointers());
        World::DestroyNow(root);
    }
}

TEST_F(ScrollListTest, GridScrollsToItsLastItemAndPlacesItInTheRightColumn) {
    ReuseScrollList& list = MakeList(R"({"Direction": "VERTICAL", "Grid_Fixed_Cells_Count": 3, "Grid_Fixed_Cells_SPACING": 10})");
    constexpr int columnCount = 3, rowsInView = 6;
    constexpr float columnWidth = cellLength + 10;
    // 27, 28 and 29 items end in the right, the left and the middle column. 7 items don't fill the
    // view, and 3000 need many rows.
    for (const int itemCount : {7, 27, 28, 29, 3000}) {
        TestItems items(itemCount);
        const int lastIndex = itemCount - 1;
        // Set again in every round, because Clear ends the previous use of the list.
        list.SetCellTemplate(root->Find("Cell"));
        list.Init(items);
        list.MoveToIndex(lastIndex);
        // There is no Step before this, so MoveToIndex must place the cells at once, unlike
        // ScrollTo.
        const TestCell* lastCell = CellOf(list, lastIndex);
        ASSERT_TRUE(lastCell);
        // For 29 items the last index is 28, and 28 % 3 - 1 = 0 is the middle column. For 28 items
        // it is -1, which is 110 units to the left.
        const int columnsFromCentre = lastIndex % columnCount - 1; // -1, 0 or 1
        EXPECT_NEAR(UiRect::On(lastCell->object)->AnchoredPosition().x, float(columnsFromCentre) * columnWidth, 0.1f);
        // 18 items make six rows of 100 units, which fit into 630. Only with a seventh row can the
        // last one be scrolled to the lower edge.
        const bool canScroll = itemCount > rowsInView * columnCount;
        if (canScroll) {
            EXPECT_NEAR(PositionInView(list, *lastCell).y, -viewLength / 2 + cellLength / 2, 0.1f) << "the last row must be at the lower edge";
        }
        // `items` ends with this round while the list lives on, so the list has to let go of it
        // first.
        list.Clear(false);
        EXPECT_EQ(list.GetCellAtIndex(0), nullptr);
    }
    // Eight rows of three cells are enough for all five item counts together, so the cells of a
    // cleared list must be used again.
    EXPECT_LE(CellCount(), 24);
}

TEST_F(ScrollListTest, AlignmentDeterminesTheLengthOfAListThatDoesNotFillTheView) {
    // Three cells take 300 of the 630 units. Centred content is only as long as its cells, while
    // content aligned to the top is stretched to the whole view.
    const struct {
        const char* settings;
        float contentHeight;
    } cases[] = {
        {.settings = R"({"Direction": "VERTICAL", "Alignment": "CENTER_ALIGN"})", .contentHeight = 3 * cellLength},
        {.settings = R"({"Direction": "VERTICAL", "Alignment": "TOP_OR_LEFT_ALIGN"})", .contentHeight = viewLength},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.settings);
        TestItems threeItems(3);
        ReuseScrollList& list = MakeList(test.settings);
        list.Init(threeItems);
        EXPECT_EQ(CellCount(), 3);
        EXPECT_EQ(list.mContainerRT()->Height(), test.contentHeight);
        World::DestroyNow(root);
    }
}

TEST_F(ScrollListTest, ListFillsItsViewportAfterTheWindowWasResized) {
    constexpr float shorterLength = 230;
    for (const char* settings : {verticalList, horizontalList}) {
        SCOPED_TRACE(settings);
        TestItems items(20);
        ReuseScrollList& list = MakeList(settings);
        UiRect& viewport = *UiRect::On(list.object);
        viewport.SetSize({shorterLength, shorterLength});
        list.Init(items);
        list.MoveToIndex(10);
        Step();
        // ItemsInView can't be used here, because it also checks that the cells fill 630 units,
        // and the viewport has only 230 now.
        const int firstItem = FindItemsInView(list).begin()->second;

        viewport.SetSize({viewLength, viewLength});
        Step();
        EXPECT_EQ(CellCount(), 8);
        // The larger view must be filled with further cells without moving the list away from the
        // item it started with.
        EXPECT_EQ(ItemsInView(list).first, firstItem);
        viewport.SetSize({shorterLength, shorterLength});
        Step();
        list.MoveToIndex(19);
        EXPECT_EQ(CellOf(list, 19)->item, 19);
        World::DestroyNow(root);
    }
}

TEST_F(ScrollListTest, ListAdaptsWhenItemsAreAddedOrRemoved) {
    constexpr int anyItemMayHaveChanged = -1; // for SetContentSize
    TestItems items(8);
    ReuseScrollList& list = MakeList(verticalList);
    list.Init(items);

    // Index 0 showed item 0 before. Seeing 40 there proves that the remaining cell was configured
    // again and not just kept.
    items.items = {40, 41};
    list.SetContentSize(anyItemMayHaveChanged);
    EXPECT_EQ(list.GetAllCellItems().size(), 2u);
    EXPECT_EQ(CellOf(list, 0)->item, 40);

    // An empty list must give up all its cells and still be able to grow again afterwards.
    items.items.clear();
    list.SetContentSize(anyItemMayHaveChanged);
    EXPECT_TRUE(list.GetAllCellItems().empty());

    items.Append(100, 0);
    list.SetContentSize(anyItemMayHaveChanged);
    Step();
    EXPECT_EQ(ItemsInView(list), std::pair(0, 6));
    EXPECT_EQ(CellCount(), 8);
}

TEST_F(ScrollListTest, ClearedListReturnsItsCellsAndCanBeUsedAgain) {
    TestItems items(100);
    ReuseScrollList& list = MakeList(verticalList);
    list.Init(items);
    int returnedCells = 0;
    // The action runs once for each cell that Clear takes back: the seven in view and the spare
    // one.
    list.SetOnClearAction([&](SceneObject*) { ++returnedCells; });
    list.Clear(false);
    EXPECT_EQ(returnedCells, 8);

    TestItems noItems(0);
    list.SetCellTemplate(root->Find("Cell"));
    list.Init(noItems);
    list.SmoothLerpToIndex(3); // an invalid index must do no harm
    Step(3);
}

// A list with ten items, of which the sixth is selected. There are more pages before and after these items.
class PagedListTest : public ScrollListTest {
public:
    // Keeps the callback of a request, so that a test can decide when to answer it, and can also
    // answer twice or too late.
    struct PageRequest {
        bool isNext; // false: the previous page
        FetchComplete onComplete;
    };
    static constexpr int itemCount = 10, selectedIndex = 5;
    TestItems items{itemCount, 100}; // 100 to 109
    PaginatedResueScrollList* list = nullptr;
    std::vector<PageRequest> requests;
    int reportedIndex = -1;                                      // of the selected item
    static constexpr bool nextPage = true, previousPage = false; // for onComplete

    void SetUp() override {
        ScrollListTest::SetUp();
        constexpr const char* settings = R"({"Direction": "HORIZONTAL", "nextButton": "../Next", "prevButton": "../Previous"})";
        // The cast is valid only because the type name passed to MakeList creates this very class.
        // The button paths lead from the list to its siblings.
        list = static_cast<PaginatedResueScrollList*>(&MakeList(settings, "PaginatedResueScrollList"));
        list->StartPage = 1;
        list->EndPage = 5;
        // With page 2 before and page 4 after it, the list holds page 3 of 1 to 5, so both buttons
        // have to be active.
        list->SetPrevPage(2);
        list->SetNextPage(4);
        list->OnPagingChanged.Add([&](bool isNext, FetchComplete onComplete) { requests.push_back({isNext, onComplete}); });
        // The handlers are added before Init, because the selected index must have been reported
        // by the time Init returns.
        list->OnSelectedIndexChanged.Add([&](int index) { reportedIndex = index; });
        list->SetSelectedIndexWithoutNotify(selectedIndex);
        list->Init(items);
        EXPECT_EQ(reportedIndex, selectedIndex);
        Step(15); // until the list has scrolled to the selected item
        // Scrolling to the selected item on its own must not request a page.
        EXPECT_TRUE(requests.empty());
        EXPECT_TRUE(root->Find("Next")->IsActive());
        EXPECT_TRUE(root->Find("Previous")->IsActive());
    }
};

TEST_F(PagedListTest, PreviousPageDoesNotMoveTheItemsInView) {
    Vector2 fingerPosition = UiRect::On(FindScrollView().object)->ScreenRect().Centre();
    const auto touch = [&](Touch::Phase phase, float movement) {
        // The position is kept between calls, so each movement is relative to the last one. Every
        // touch gets a frame of its own, in which the list can react.
        fingerPosition.x += movement;
        Input::SimulateTouch(1, phase, fingerPosition);
        Step();
    };

    // A finger drags the list to its start and stays on the screen.
    touch(Touch::Phase::Began, 0);
    // Stops at the first request, with the finger still down. The limit of 20 keeps a list that
    // never asks from looping forever.
    for (int i = 0; i < 20 && requests.empty(); ++i) touch(Touch::Phase::Moved, 20);
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_FALSE(requests[0].isNext);
    EXPECT_TRUE(list->IsLoadingNow());

    // The new page has fewer items than there are cells.
    constexpr int newItemCount = 3;
    const std::vector<int> newItems{97, 98, 99};
    // Both values are taken before the items change, since afterwards the same indices mean other
    // items.
    const std::pair<int, int> itemsInView = ItemsInView(*list);
    const float positionOfItem103 = PositionInView(*list, *CellOf(*list, 3)).x;
    // The data must be in place before onComplete, after which the list configures cells from it.
    // The three items in front move every old index up by 3.
    items.items.insert(items.items.begin(), newItems.begin(), newItems.end());
    list->SetPrevPage(0); // there is no page before the new one
    requests[0].onComplete(newItemCount, previousPage);
    EXPECT_EQ(ItemsInView(*list), itemsInView);
    // Item 103 was at index 3 and is now at index 6. Its place in the view is checked without a
    // Step, so no frame can show the list in a wrong position.
    EXPECT_NEAR(PositionInView(*list, *CellOf(*list, 3 + newItemCount)).x, positionOfItem103, 0.1f);
    EXPECT_EQ(list->SelectedIndex(), selectedIndex + newItemCount);
    // The selected index goes from 5 to 8, but it is still item 105, so no change is reported.
    EXPECT_EQ(reportedIndex, selectedIndex) << "the same item is still selected";

    // If the list counted the page again, the index would become 11.
    requests[0].onComplete(newItemCount, previousPage); // a second call must do nothing
    EXPECT_EQ(list->SelectedIndex(), selectedIndex + newItemCount);

    // The finger can go on dragging the list.
    Step(10); // the list pauses after it has loaded a page
    EXPECT_FALSE(list->CanLoadLeftOrTop());
    // The finger moves by just one unit. If the drag went on from the position before the page was
    // added, the list would jump by three cells.
    touch(Touch::Phase::Moved, -1);
    EXPECT_EQ(ItemsInView(*list), itemsInView);
    touch(Touch::Phase::Ended, 0);
}

TEST_F(PagedListTest, SelectingTheIndexAfterTheLastItemLoadsTheNextPage) {
    constexpr int firstIndexOfNextPage = itemCount;
    // The indices are 0 to 9, so 10 is the first one beyond the data. It counts as a request for
    // the next page and not as an invalid index.
    list->SetSelectedIndex(firstIndexOfNextPage);
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_TRUE(requests[0].isNext);
    EXPECT_EQ(list->SelectedIndex(), selectedIndex) << "the item isn't there yet";

    // The next page arrives.
    constexpr int newItemCount = 10;
    items.Append(newItemCount, 110);
    requests[0].onComplete(newItemCount, nextPage);
    Step(10); // the list pauses after it has loaded a page
    // The first attempt was not remembered, so the index is selected again now that the item
    // exists.
    list->SetSelectedIndex(firstIndexOfNextPage);
    EXPECT_EQ(reportedIndex, firstIndexOfNextPage);
    list->SetSelectedIndex(99); // there is no such item
    EXPECT_EQ(reportedIndex, firstIndexOfNextPage);

    list->Clear(true);
    // An answer that arrives after Clear must not bring any cells back.
    requests[0].onComplete(newItemCount, nextPage); // too late
    Step(5);
    EXPECT_EQ(CellCount(), 0);
}

// The backend serves two templates: "Cell", and "Plain", which has no cell component.
class DownloadedCellTest : public ScrollListTest {
public:
    std::unique_ptr<Backend> backend;

    void SetUp() override {
        ScrollListTest::SetUp();
        Files::Write("source/cells/cell.json", R"({"name": "Fetched", "components": [{"type": "UiRect", "size": [100, 100]}, {"type": "TestCell"}]})");
        Files::Write("source/cells/plain.json", R"({"name": "Plain"})");
        Files::Write("source/bundles.json", R"({
            "cells": {
                "files": ["cells"],
                "keys": {"Cell": {"template": "cells/cell.json"}, "Plain": {"template": "cells/plain.json"}}
            }
        })");
        // If packing fails, this ends SetUp, and the test body doesn't run.
        ASSERT_TRUE(PackContentFolder(Files::FullPath("source"), Files::FullPath("packed")));
        backend = std::make_unique<Backend>(Files::FullPath("packed/served"));
        // Drops the content state from before, so that the list can only get its templates from
        // this backend's catalog.
        Content::Reset();
        Content::Start(backend->Url() + "/content/catalog.json");
        World::CreateObject("Content").Add<AddressableManager>();
    }
    void TearDown() override {
        // The backend is a member and lives until the fixture is destroyed, so the content is
        // reset while its server still exists.
        Content::Reset();
        ScrollListTest::TearDown();
    }
};

TEST_F(DownloadedCellTest, ListLoadsItsCellTemplateFromTheContent) {
    TestItems items(50), threeItems(3, 100);
    ReuseScrollList& list = MakeList(verticalList);
    int completeCount = 0;
    const auto countComplete = [&] { ++completeCount; };
    list.InitAsync(threeItems, "Cell", countComplete); // is replaced by the next call before the template has loaded
    list.InitAsync(items, "Cell", countComplete);
    EXPECT_EQ(CellCount(), 0);
    EXPECT_TRUE(StepUntil([&] { return completeCount > 0; }));
    // The extra frames give the replaced first call a chance to complete as well, which would
    // raise the count to 2.
    Step(2);
    EXPECT_EQ(completeCount, 1);
    EXPECT_EQ(CellCount(), 8);
    EXPECT_EQ(ItemsInView(list), std::pair(0, 6));

    // Scrolling doesn't create further cells.
    list.MoveToIndex(49);
    Step(2);
    EXPECT_EQ(ItemsInView(list).second, 49);
    EXPECT_EQ(CellCount(), 8);

    // The list still has unused cells, so it doesn't need to load the template.
    list.Clear(false);
    list.InitAsync(threeItems, "Nobody knows this", countComplete);
    // The count rises without a Step, and the unknown key causes no complaint, so the list didn't
    // try to load anything.
    EXPECT_EQ(completeCount, 2);
    EXPECT_EQ(list.GetAllCellItems().size(), 3u);
    // Unlike Clear(false), this also removes the unused cells, so the next InitAsync has to load
    // its template.
    list.Clear(true);
    Step(2);
    EXPECT_EQ(CellCount(), 0);
    EXPECT_TRUE(complaints.empty());

    // A template without a cell component is refused.
    list.InitAsync(items, "Plain", countComplete);
    EXPECT_TRUE(StepUntil([&] { return !complaints.empty(); }));
    Step(2);
    // The count is unchanged, because a refused template must not be reported as complete.
    EXPECT_EQ(completeCount, 2);
    EXPECT_EQ(CellCount(), 0);
    // This complaint was expected, and TearDown would fail on it.
    complaints.clear();
}

TEST(ListPagerHelperTest, CurrentPageIsTheOneWithTheSelectedItem) {
    constexpr int itemCount = 50, selectedItem = 23, pageSize = 10, maxPages = 100;
    const ListPagerHelper pager(itemCount, selectedItem, pageSize, maxPages);
    EXPECT_EQ(pager.TotalPages, 5);
    // Pages count from 1 and items from 0: 23 / 10 = 2, so item 23 is on page 3, which holds the
    // indices 20 to 29.
    EXPECT_EQ(pager.CurrentPage, 3);
    EXPECT_EQ(pager.StartIndex, 20);
    EXPECT_EQ(pager.EndIndex, 29);
    EXPECT_EQ(pager.SelectedItemIndex, 3); // within the page
    EXPECT_EQ(pager.Pages, (std::vector{1, 2, 3, 4, 5}));
    EXPECT_TRUE(pager.GetPageData(6).empty());
}

TEST(ListPagerHelperTest, LastPageCanHaveFewerItems) {
    constexpr int itemCount = 23, selectedItem = 0, pageSize = 10, maxPages = 9;
    // Page 3 begins at index 20 and would end at 29, but it is cut off at the last item, 22.
    EXPECT_EQ(ListPagerHelper(itemCount, selectedItem, pageSize, maxPages).GetPageData(3), (std::vector{20, 21, 22}));
}

TEST(ListPagerHelperTest, PageNumbersAroundTheCurrentPageAreShown) {
    constexpr int maxPages = 5;
    // Item 499 is on page 50, and five pages centred on it are 48 to 52. Near either end the
    // window is shifted to stay within the pages, so page 100 gives 96 to 100. Without items the
    // end lies before the start, which means no pages.
    const struct {
        int itemCount, selectedItem, pageSize;
        int startPage, endPage;
    } cases[] = {
        {.itemCount = 1000, .selectedItem = 0, .pageSize = 10, .startPage = 1, .endPage = 5},
        {.itemCount = 1000, .selectedItem = 499, .pageSize = 10, .startPage = 48, .endPage = 52},
        {.itemCount = 1000, .selectedItem = 995, .pageSize = 10, .startPage = 96, .endPage = 100},
        {.itemCount = 0, .selectedItem = 0, .pageSize = 10, .startPage = 1, .endPage = 0},
        {.itemCount = 3, .selectedItem = 0, .pageSize = 0, .startPage = 1, .endPage = 3}, // an invalid page size counts as 1
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(Join(test.itemCount, " items, item ", test.selectedItem, " is selected"));
        const ListPagerHelper pager(test.itemCount, test.selectedItem, test.pageSize, maxPages);
        EXPECT_EQ(pager.StartPage, test.startPage);
        EXPECT_EQ(pager.EndPage, test.endPage);
    }
}

} // namespace
} // namespace zento
