/*
 * Lets the player choose one option from a list that is built anew each time it opens. Open copies
 * the template button once per option. A click on a copy closes the list and passes its index to
 * SetValue, which raises the event if the value changes. Close destroys the copies. The shared
 * reference to the last opened drop-down stays set after closing, so the static functions also
 * check `isOpen`.
 */
#include "engine/ui/DropDown.h"

#include "engine/object/World.h"
#include "engine/ui/Ui.h"

#include <algorithm>

namespace engine {

static const RegisterComponent<DropDown> dropDown("DropDown");

void DropDown::Describe(Fields& fields) {
    Selectable::Describe(fields);
    fields("options", options)("value", value)("label", label)("list", list)("item", item)("mostHeight", maxListHeight)("onChange", changed);
    fields.Operation("SetValue", &DropDown::SetValue, this);
}

// ---- the chosen option ----

int DropDown::ClampToOptions(int index) const { return std::clamp(index, 0, std::max(0, int(options.size()) - 1)); }

// An index outside the options becomes the nearest valid one: with three options, 7 becomes 2.
// Without options, it becomes 0.
void DropDown::SetValueWithoutNotify(int newValue) {
    const int validValue = ClampToOptions(newValue);
    if (validValue == value) return;
    value = validValue;
    ShowChosenText();
}

void DropDown::SetValue(int newValue) {
    const int previousValue = value;
    SetValueWithoutNotify(newValue);
    if (value != previousValue) changed.Raise(value);
}

// The value can drop here, for example from 4 to 2 when three options remain, but `changed` isn't
// raised.
void DropDown::SetOptions(std::vector<std::string> newOptions) {
    options = std::move(newOptions);
    value = ClampToOptions(value);
    ShowChosenText();
    if (isOpen) { // show the new options
        Close();
        Open();
    }
}

void DropDown::AddOptions(const std::vector<std::string>& addedOptions) {
    std::vector<std::string> allOptions = options;
    allOptions.insert(allOptions.end(), addedOptions.begin(), addedOptions.end());
    SetOptions(std::move(allOptions));
}

void DropDown::ShowChosenText() {
    if (!label) return;
    label->SetMarkupEnabled(false);
    label->SetText(ChosenText());
}

// ---- the list ----

void DropDown::Open() {
    if (isOpen || !list || !item) return;
    isOpen = true;
    lastOpened = this;
    item->object.SetActive(false);
    for (int i = 0; i < int(options.size()); ++i) CreateListItem(i);
    list->SetActive(true);
    if (maxListHeight > 0) FitListHeight();
}

void DropDown::CreateListItem(int optionIndex) {
    SceneObject& listItem = World::Copy(item->object, item->object.Parent());
    listItem.name = "Option" + std::to_string(optionIndex + 1);
    if (Label* caption = listItem.GetInChildren<Label>()) {
        caption->SetMarkupEnabled(false);
        caption->SetText(options[size_t(optionIndex)]);
    }
    listItem.Get<Button>()->clicked.Add(this, [this, optionIndex] {
        Close();
        SetValue(optionIndex);
    });
    listItem.SetActive(true);
    listItems.push_back(&listItem);
}

// Makes the list as high as its options, but not higher than the maximum. Scrolls it to the first option.
void DropDown::FitListHeight() {
    // The canvas updates its layout at the end of the frame, so without this call the heights
    // below could be outdated.
    Ui::LayOutNow(*list);
    UiRect& listRect = *UiRect::On(*list);
    UiRect& content = *UiRect::On(item->object)->Parent();
    // With a list height of 300 and 280 for the content's parent, the margins are 20. Content of
    // 500 then needs 520, which a maximum of 400 cuts to 400.
    const float margins = listRect.Height() - content.Parent()->Height();
    listRect.SetHeight(std::min(content.Height() + margins, maxListHeight));
    content.SetAnchoredPosition({});
}

void DropDown::Close() {
    if (!isOpen) return;
    isOpen = false;
    if (list) list->SetActive(false);
    for (const Ref<SceneObject>& listItem : listItems) World::Destroy(listItem);
    listItems.clear();
}

bool DropDown::CloseCurrent() {
    if (!lastOpened || !lastOpened->isOpen) return false;
    lastOpened->Close();
    return true;
}

bool DropDown::CloseIfPressedOutside(const SceneObject* pressed) {
    const SceneObject* list = lastOpened ? lastOpened->list.Get() : nullptr;
    // A press on the drop-down itself must not close the list here, because the click that follows
    // calls OnSubmit, which would open it again.
    const bool isPressedInside = pressed && list && (pressed->IsChildOf(lastOpened->object) || pressed->IsChildOf(*list));
    if (isPressedInside) return false;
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
    ShowChosenText();
}

void DropDown::Deactivated() {
    Selectable::Deactivated();
    Close();
}

} // namespace engine
