#pragma once
#include <vector>

namespace zento {

// Which items stand on which page, and which pages are offered around the current one. Pages count from 1.
class ListPagerHelper {
public:
    ListPagerHelper(int totalItems, int selectedItem, int pageSize, int maxPages);

    int TotalItems = 0;
    int SelectedItemIndex = 0; // within its page
    int CurrentPage = 0, PageSize = 0, TotalPages = 0;
    int StartPage = 0, EndPage = 0;
    int StartIndex = 0, EndIndex = 0; // items of the current page
    std::vector<int> Pages;

    std::vector<int> GetPageData(int requiredPage) const; // its items; empty past the end
};

} // namespace zento
