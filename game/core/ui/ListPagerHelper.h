#pragma once
#include <vector>

namespace zento {

// Calculates which items are on which page of a list, and which page numbers to show around the current page. The first page has the
// number 1, and the first item has the index 0.
class ListPagerHelper {
public:
    // The current page is the one with the selected item. `maxPages` is the maximum number of page numbers to show.
    ListPagerHelper(int totalItems, int selectedItem, int pageSize, int maxPages);

    int TotalItems = 0;
    int SelectedItemIndex = 0; // index of the selected item within the current page
    int CurrentPage = 0, PageSize = 0, TotalPages = 0;
    int StartPage = 0, EndPage = 0;   // the first and last page number to show
    int StartIndex = 0, EndIndex = 0; // the first and last item of the current page
    std::vector<int> Pages;           // all page numbers from StartPage to EndPage

    std::vector<int> GetPageData(int requiredPage) const; // returns the items of a page; empty if there is no such page
};

} // namespace zento
