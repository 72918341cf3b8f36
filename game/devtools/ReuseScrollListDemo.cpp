#include "game/devtools/ReuseScrollListDemo.h"

#include "engine/input/Input.h"
#include "game/core/ui/CustomButtonNormal.h"

namespace zento {

static const RegisterComponent<CellItem> cellItem("CellItem");
static const RegisterComponent<ReuseScrollListDemo> demo("ReuseScrollListDemo");

// ---- cells ----

void CellItem::Created() {
    if (button)
        button->onClick.Add(this, [this] {
            if (onClicked) onClicked();
        });
}

void CellItem::ConfigureCell(int index, const Parameter& dataObject, Action OnClickAction) {
    const bool* isSelected = dataObject.Get<bool>();
    if (button) button->SetText(std::to_string(index));
    if (mark) mark->SetActive(isSelected && *isSelected);
    onClicked = std::move(OnClickAction);
}

void CellItem::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("button", button)("mark", mark);
}

// ---- list ----

std::optional<int> PressedNumberKey() {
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
        maxItemsCount += 1000;
        ShowList();
    } else if (*key == 9) {
        list->Clear(false);
    } else {
        constexpr int items[] = {100, 120, 234, 30, 999, 777, 0, 1777};
        list->SmoothLerpToIndex(items[*key - 1]);
    }
}

void ReuseScrollListDemo::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("maxItemsCount", maxItemsCount)("list", list)("cellTemplate", cellTemplate);
}

} // namespace zento
