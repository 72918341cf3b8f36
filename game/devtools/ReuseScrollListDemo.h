#pragma once
#include "game/core/ui/ReuseScrollList.h"

#include <optional>

namespace zento {

class CustomButtonNormal;

// A cell of the demos: its item's number on a button.
class CellItem : public Component, public ICell {
public:
    void ConfigureCell(int index, const Parameter& dataObject, Action OnClickAction) override;
    void Created() override;
    void Describe(Fields& fields) override;

private:
    Ref<CustomButtonNormal> button;
    Ref<SceneObject> mark; // shown on the selected item: dataObject is true
    Action onClicked;
};

// The number that was pressed in this frame, on the keyboard's upper row.
std::optional<int> PressedNumberKey();

// Shows a long list of numbers. Keys: 1 to 6 and 8 go to items, 7 adds a thousand, 9 clears.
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
