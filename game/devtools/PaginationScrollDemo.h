#pragma once
#include "game/core/ui/ListPagerHelper.h"
#include "game/core/ui/PaginatedResueScrollList.h"

namespace zento {

// Tests a list that loads its items page by page. The items are numbers. At first, the list shows the page of a randomly chosen number. The
// keys 1 to 5 select certain items. The 6 key stops the list from loading more pages at its end.
class PaginationScrollDemo : public Component, public ICellDataSource {
public:
    int maxItemsCount = 50;
    int GetItemCount() override { return int(items.size()); }
    void SetCellData(ICell& cell, int index) override;
    void FirstFrame() override;
    void Frame() override;
    void Describe(Fields& fields) override;

private:
    void LoadPage(bool isNext, FetchComplete onLoaded); // loads the next or the previous page
    Ref<PaginatedResueScrollList> list;
    Ref<SceneObject> cellTemplate;
    ListPagerHelper pager{0, 0, 1, 1}; // replaced in the first frame
    std::vector<int> items;            // the items of the loaded pages
};

} // namespace zento
