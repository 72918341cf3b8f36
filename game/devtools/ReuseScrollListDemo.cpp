/*
 * Fills a list with numbered cells and scrolls it with the number keys. The list gets the number
 * of items and the cell contents from ReuseScrollListDemo, which passes each index on to
 * ConfigureCell. ShowList sets up the list, at first and again when items are added.
 */
#include "game/devtools/ReuseScrollListDemo.h"

#include "engine/input/Input.h"
#include "game/core/ui/CustomButtonNormal.h"

namespace zento {

static const RegisterComponent<CellItem> cellItem("CellItem");
static const RegisterComponent<ReuseScrollListDemo> demo("ReuseScrollListDemo");

// ---- the cells ----

void CellItem::Created() {
    // Reads `onClicked` at the time of the click. ConfigureCell can therefore replace the action
    // when a cell is reused, without adding another handler to the button.
    const auto callClickAction = [this] {
        if (onClicked) onClicked();
    };
    if (button) button->onClick.Add(this, callClickAction);
}

void CellItem::ConfigureCell(int index, const Parameter& dataObject, Action OnClickAction) {
    const bool* isSelected = dataObject.Get<bool>();
    if (button) button->SetText(std::to_string(index));
    // Without a bool in `dataObject`, the pointer is null and the mark is hidden.
    if (mark) mark->SetActive(isSelected && *isSelected);
    onClicked = std::move(OnClickAction);
}

void CellItem::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("button", button)("mark", mark);
}

// ---- the list ----

std::optional<int> PressedNumberKey() {
    // If several keys are pressed in the same frame, the lowest number wins.
    for (int number = 1; number <= 9; ++number)
        if (Input::WasKeyPressed(std::to_string(number))) return number;
    return {};
}

void ReuseScrollListDemo::SetCellData(ICell& cell, int index) {
    cell.ConfigureCell(index, {}, [] {});
}

void ReuseScrollListDemo::FirstFrame() { ShowList(); }

void ReuseScrollListDemo::ShowList() {
    if (list && list->SetCellTemplate(cellTemplate)) list->Init(*this);
}

void ReuseScrollListDemo::Frame() {
    const std::optional<int> key = PressedNumberKey();
    if (!key || !list) return;
    if (*key == 7) {
        // Raised before ShowList, so that the list is set up with the new count, such as 1500
        // instead of 500.
        maxItemsCount += 1000;
        ShowList();
    } else if (*key == 9) {
        list->Clear(false);
    } else {
        // With 500 items at first, 777 and 999 exist after one press of the 7 key, and 1777 after
        // two.
        constexpr int itemsByKey[] = {100, 120, 234, 30, 999, 777, 0, 1777}; // for the keys 1 to 8; the 7 key has another function
        list->SmoothLerpToIndex(itemsByKey[*key - 1]);
    }
}

void ReuseScrollListDemo::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("maxItemsCount", maxItemsCount)("list", list)("cellTemplate", cellTemplate);
}

} // namespace zento
