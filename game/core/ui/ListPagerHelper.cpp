/*
 * Does all the paging arithmetic once in the constructor; GetPageData then only reads the clamped
 * totals. An empty list has 0 pages and current page 0.
 */
#include "game/core/ui/ListPagerHelper.h"

#include <algorithm>
#include <numeric>

namespace zento {

static std::vector<int> ConsecutiveNumbers(int first, int count) {
    std::vector<int> numbers(size_t(std::max(0, count)));
    std::iota(numbers.begin(), numbers.end(), first);
    return numbers;
}

ListPagerHelper::ListPagerHelper(int totalItems, int selectedItem, int pageSize, int maxPages)
    : TotalItems(std::max(0, totalItems)), PageSize(std::max(1, pageSize)) {
    // Rounds up: 21 items with 10 per page make 3 pages.
    TotalPages = (TotalItems + PageSize - 1) / PageSize;
    CurrentPage = std::min(1, TotalPages);
    if (selectedItem > 0) CurrentPage = std::min(selectedItem / PageSize + 1, TotalPages);

    const int pagesBefore = maxPages / 2, pagesAfter = (maxPages + 1) / 2 - 1;
    StartPage = 1;
    EndPage = std::min(TotalPages, maxPages);
    if (TotalPages > maxPages && CurrentPage > pagesBefore) {
        // With 10 pages and maxPages 5, current page 5 shows 3 to 7, and page 9 shows 6 to 10.
        EndPage = std::min(CurrentPage + pagesAfter, TotalPages);
        StartPage = EndPage - maxPages + 1;
    }

    StartIndex = std::max(0, PageSize * (CurrentPage - 1));
    // In an empty list, this is -1, one less than StartIndex.
    EndIndex = std::min(PageSize * CurrentPage, TotalItems) - 1;
    SelectedItemIndex = selectedItem - StartIndex;
    Pages = ConsecutiveNumbers(StartPage, EndPage - StartPage + 1);
}

std::vector<int> ListPagerHelper::GetPageData(int requiredPage) const {
    const int firstItem = (requiredPage - 1) * PageSize;
    if (firstItem < 0) return {};
    // Beyond the last page the count is negative, which ConsecutiveNumbers turns into an empty
    // list.
    return ConsecutiveNumbers(firstItem, std::min(PageSize, TotalItems - firstItem));
}

} // namespace zento
