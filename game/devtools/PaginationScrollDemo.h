#pragma once
#include "game/core/ui/ListPagerHelper.h"
#include "game/core/ui/PaginatedResueScrollList.h"

namespace zento {

// Pages numbers, ten at a time, from a random one on. Keys: 1 to 5 go to items, 6 ends loading past the end.
class PaginationScrollDemo : public Component, public ICellDataSource {
public:
    int maxItemsCount = 50;
    int GetItemCount() override { return int(items.size()); }
    void SetCellData(ICell& cell, int index) override;
    void FirstFrame() override;
    void Frame() override;
    void Describe(Fields& fields) override;

private:
    void LoadPage(bool isNext, FetchComplete onLoaded);
    Ref<PaginatedResueScrollList> list;
    Ref<SceneObject> cellTemplate;
    ListPagerHelper pager{0, 0, 1, 1};
    std::vector<int> items; // that are loaded
};

} // namespace zento
