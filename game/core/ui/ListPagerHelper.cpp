#include "game/core/ui/ListPagerHelper.h"

#include <algorithm>
#include <numeric>

namespace zento {

static std::vector<int> Numbers(int first, int count) {
    std::vector<int> numbers(size_t(std::max(0, count)));
    std::iota(numbers.begin(), numbers.end(), first);
    return numbers;
}

ListPagerHelper::ListPagerHelper(int totalItems, int selectedItem, int pageSize, int maxPages)
    : TotalItems(std::max(0, totalItems)), PageSize(std::max(1, pageSize)) {
    TotalPages = (TotalItems + PageSize - 1) / PageSize;
    CurrentPage = std::min(1, TotalPages);
    if (selectedItem > 0) CurrentPage = std::min(selectedItem / PageSize + 1, TotalPages);

    const int before = maxPages / 2, after = (maxPages + 1) / 2 - 1;
    StartPage = 1;
    EndPage = std::min(TotalPages, maxPages);
    if (TotalPages > maxPages && CurrentPage > before) {
        EndPage = std::min(CurrentPage + after, TotalPages);
        StartPage = EndPage - maxPages + 1;
    }

    StartIndex = std::max(0, PageSize * (CurrentPage - 1));
    EndIndex = std::min(PageSize * CurrentPage, TotalItems) - 1;
    SelectedItemIndex = selectedItem - StartIndex;
    Pages = Numbers(StartPage, EndPage - StartPage + 1);
}

std::vector<int> ListPagerHelper::GetPageData(int requiredPage) const {
    const int start = (requiredPage - 1) * PageSize;
    return start < 0 ? std::vector<int>() : Numbers(start, std::min(PageSize, TotalItems - start));
}

} // namespace zento
