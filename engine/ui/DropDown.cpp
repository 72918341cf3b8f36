#include "engine/ui/DropDown.h"

#include "engine/object/World.h"
#include "engine/ui/Ui.h"

#include <algorithm>

namespace engine {

static const RegisterComponent<DropDown> dropDown("DropDown");

void DropDown::Describe(Fields& fields) {
    Selectable::Describe(fields);
    fields("options", options)("value", value)("label", label)("list", list)("item", item)("mostHeight", mostHeight)("onChange", changed);
    fields.Operation("SetValue", &DropDown::SetValue, this);
}

void DropDown::Set(int newValue, bool notifies) {
    newValue = std::clamp(newValue, 0, std::max(0, int(options.size()) - 1));
    if (newValue == value) return;
    value = newValue;
    ShowValue();
    if (notifies) changed.Raise(value);
}

void DropDown::SetOptions(std::vector<std::string> newOptions) {
    options = std::move(newOptions);
    value = std::clamp(value, 0, std::max(0, int(options.size()) - 1));
    ShowValue();
    if (!isOpen) return;
    Close();
    Open();
}

void DropDown::AddOptions(const std::vector<std::string>& more) {
    std::vector<std::string> all = options;
    all.insert(all.end(), more.begin(), more.end());
    SetOptions(std::move(all));
}

void DropDown::ShowValue() {
    if (!label) return;
    label->SetMarkup(false);
    label->SetText(ChosenText());
}

void DropDown::Open() {
    if (isOpen || !list || !item) return;
    isOpen = true;
    lastOpened = this;
    item->object.SetActive(false);
    for (int i = 0; i < int(options.size()); ++i) {
        SceneObject& copy = World::Copy(item->object, item->object.Parent());
        copy.name = "Option" + std::to_string(i + 1);
        if (Label* caption = copy.GetInChildren<Label>()) {
            caption->SetMarkup(false);
            caption->SetText(options[size_t(i)]);
        }
        copy.Get<Button>()->clicked.Add(this, [this, i] {
            Close();
            SetValue(i);
        });
        copy.SetActive(true);
        items.push_back(&copy);
    }
    list->SetActive(true);
    if (mostHeight > 0) FitList();
}

void DropDown::FitList() {
    Ui::LayOutNow(*list);
    UiRect& content = *UiRect::On(item->object)->Parent();
    UiRect& around = *UiRect::On(*list);
    const float margins = around.Height() - content.Parent()->Height();
    around.SetHeight(std::min(content.Height() + margins, mostHeight));
    content.SetAnchoredPosition({}); // from the first option
}

void DropDown::Close() {
    if (!isOpen) return;
    isOpen = false;
    if (list) list->SetActive(false);
    for (const Ref<SceneObject>& made : std::exchange(items, {})) World::Destroy(made);
}

bool DropDown::CloseCurrent() {
    if (!lastOpened || !lastOpened->isOpen) return false;
    lastOpened->Close();
    return true;
}

bool DropDown::CloseIfPressedOutside(const SceneObject* pressed) {
    const SceneObject* list = lastOpened ? lastOpened->list.Get() : nullptr;
    if (pressed && list && (pressed->IsChildOf(lastOpened->object) || pressed->IsChildOf(*list))) return false;
    return CloseCurrent();
}

void DropDown::OnSubmit() {
    if (!TakesInput()) return;
    if (isOpen) Close();
    else Open();
}

void DropDown::Activated() {
    Selectable::Activated();
    if (list && !isOpen) list->SetActive(false);
    ShowValue();
}

void DropDown::Deactivated() {
    Selectable::Deactivated();
    Close();
}

} // namespace engine
