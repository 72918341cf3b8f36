#pragma once
#include "game/core/ui/ReuseScrollList.h"

#include <optional>

namespace zento {

class CustomButtonNormal;

// A cell of a demo list. It is a button that shows the number of its item.
class CellItem : public Component, public ICell {
public:
    // `dataObject` is true if the item is selected. It may be empty.
    void ConfigureCell(int index, const Parameter& dataObject, Action OnClickAction) override;
    void Created() override;
    void Describe(Fields& fields) override;

private:
    Ref<CustomButtonNormal> button;
    Ref<SceneObject> mark; // only visible if the item is selected
    Action onClicked;
};

// Returns the number key from 1 to 9 that was pressed in this frame.
std::optional<int> PressedNumberKey();

// Tests a long list that reuses its cells. The keys 1 to 6 and 8 scroll to certain items. The 7 key adds 1000 items, and the 9 key clears the
// list.
class ReuseScrollListDemo : public Component, public ICellDataSource {
public:
    int maxItemsCount = 500;
    int GetItemCount() override { return maxItemsCount; }
    void SetCellData(ICell& cell, int index) override;
    void FirstFrame() override;
    void Frame() override;
    void Describe(Fields& fields) override;

private:
    void ShowList();
    Ref<ReuseScrollList> list;
    Ref<SceneObject> cellTemplate;
};

} // namespace zento
