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
    int selected = pager.SelectedItemIndex, previousPage = pager.CurrentPage - 1;
    if (previousPage > 0 && int(items.size()) < pageSize / 2) { // too few to fill the view
        const std::vector<int> before = pager.GetPageData(previousPage--);
        items.insert(items.begin(), before.begin(), before.end());
        selected += int(before.size());
    }
    list->SetSelectedIndexWithoutNotify(selected);
    list->SetNextPage(pager.CurrentPage + 1);
    list->SetPrevPage(previousPage);
    list->OnPagingChanged.Add(this, &PaginationScrollDemo::LoadPage);
    list->OnSelectedIndexChanged.Add(this, [this](int) { list->ForceUpdateCellData(); });
    list->Init(*this);
}

void PaginationScrollDemo::LoadPage(bool isNext, FetchComplete onLoaded) {
    const std::vector<int> page = pager.GetPageData(isNext ? list->NextPage() : list->PrevPage());
    items.insert(isNext ? items.end() : items.begin(), page.begin(), page.end());
    if (isNext) list->SetNextPage(list->NextPage() + 1);
    else list->SetPrevPage(list->PrevPage() - 1);
    onLoaded(int(page.size()), isNext);
}

void PaginationScrollDemo::SetCellData(ICell& cell, int index) {
    cell.ConfigureCell(items[size_t(index)], index == list->SelectedIndex(), [this, index] { list->SetSelectedIndex(index); });
}

void PaginationScrollDemo::Frame() {
    const std::optional<int> key = PressedNumberKey();
    if (!key || !list) return;
    constexpr int targets[] = {100, 120, 234, 30, 999};
    if (*key <= 5) list->SetSelectedIndex(targets[*key - 1]);
    else if (*key == 6) list->SetCanLoadRightOrBottom(false);
}

void PaginationScrollDemo::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("maxItemsCount", maxItemsCount)("list", list)("cellTemplate", cellTemplate);
}

} // namespace zento
