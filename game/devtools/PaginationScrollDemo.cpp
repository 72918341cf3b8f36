/*
 * Fills a list from a pager and lets it grow in both directions. FirstFrame puts the start page
 * into `items` and gives the list its page numbers and handlers. From then on, LoadPage adds pages
 * at either end, and SetCellData reads from `items`. An index is therefore a position among the
 * loaded items, not among all items.
 */
#include "game/devtools/PaginationScrollDemo.h"

#include "engine/math/Random.h"
#include "game/devtools/ReuseScrollListDemo.h"

namespace zento {

static const RegisterComponent<PaginationScrollDemo> registration("PaginationScrollDemo");

void PaginationScrollDemo::FirstFrame() {
    if (!list || !list->SetCellTemplate(cellTemplate)) return;
    constexpr int pageSize = 10, maxPages = 100;
    pager = ListPagerHelper(maxItemsCount, Random::Range(0, maxItemsCount), pageSize, maxPages);
    items = pager.GetPageData(pager.CurrentPage);
    list->TotalPages = pager.TotalPages;
    list->StartPage = pager.StartPage;
    list->EndPage = pager.EndPage;
    list->PageSize = pager.PageSize;

    int selectedIndex = pager.SelectedItemIndex;
    int previousPage = pager.CurrentPage - 1;
    // With ten items a page, a last page of 4 items is too short, and one of 5 isn't.
    const bool isPageTooShort = int(items.size()) < pageSize / 2; // its items don't fill the list's viewport
    if (previousPage > 0 && isPageTooShort) {
        const std::vector<int> previousItems = pager.GetPageData(previousPage);
        items.insert(items.begin(), previousItems.begin(), previousItems.end());
        // The items inserted in front move the selected one: index 2 becomes 12 after a page of
        // ten.
        selectedIndex += int(previousItems.size());
        --previousPage;
    }
    list->SetSelectedIndexWithoutNotify(selectedIndex);
    list->SetNextPage(pager.CurrentPage + 1);
    list->SetPrevPage(previousPage);
    list->OnPagingChanged.Add(this, &PaginationScrollDemo::LoadPage);
    // The mark of a cell is worked out in SetCellData, so the cells must be filled again when the
    // selection changes.
    list->OnSelectedIndexChanged.Add(this, [this](int) { list->ForceUpdateCellData(); });
    list->Init(*this);
}

void PaginationScrollDemo::LoadPage(bool isNext, FetchComplete onLoaded) {
    const int page = isNext ? list->NextPage() : list->PrevPage();
    const std::vector<int> newItems = pager.GetPageData(page);
    if (isNext) {
        items.insert(items.end(), newItems.begin(), newItems.end());
        // Moves on, so that the next request doesn't load the same page again.
        list->SetNextPage(page + 1);
    } else {
        // This raises the index of every item loaded before. The callback below gets the number of
        // new items and the direction.
        items.insert(items.begin(), newItems.begin(), newItems.end());
        list->SetPrevPage(page - 1);
    }
    onLoaded(int(newItems.size()), isNext);
}

void PaginationScrollDemo::SetCellData(ICell& cell, int index) {
    const bool isSelected = index == list->SelectedIndex();
    cell.ConfigureCell(items[size_t(index)], isSelected, [this, index] { list->SetSelectedIndex(index); });
}

void PaginationScrollDemo::Frame() {
    const std::optional<int> key = PressedNumberKey();
    if (!key || !list) return;
    constexpr int itemsByKey[] = {100, 120, 234, 30, 999}; // for the keys 1 to 5
    if (*key <= 5) list->SetSelectedIndex(itemsByKey[*key - 1]);
    else if (*key == 6) list->SetCanLoadRightOrBottom(false);
}

void PaginationScrollDemo::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("maxItemsCount", maxItemsCount)("list", list)("cellTemplate", cellTemplate);
}

} // namespace zento
