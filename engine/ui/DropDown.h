#pragma once
#include "engine/ui/Label.h"
#include "engine/ui/Selectable.h"

namespace engine {

// Offers a list of texts and shows the chosen one.
class DropDown : public Selectable, public ClickListener, public SubmitListener {
public:
    Event<int> changed; // "onChange" in templates

    int Value() const { return value; } // the position in the list
    void SetValue(int newValue) { Set(newValue, true); }
    void SetValueWithoutNotify(int newValue) { Set(newValue, false); }
    const std::vector<std::string>& Options() const { return options; }
    std::string ChosenText() const { return value >= 0 && value < int(options.size()) ? options[size_t(value)] : std::string(); }
    void SetOptions(std::vector<std::string> newOptions); // the value is kept where it still exists
    void AddOptions(const std::vector<std::string>& more);

    bool IsOpen() const { return isOpen; }
    void Open();
    void Close();
    static bool CloseCurrent();                                    // for the back key; false: none was open
    static bool CloseIfPressedOutside(const SceneObject* pressed); // likewise for a press beside it, which does nothing else

    void OnPointerClick(PointerEvent&) override { OnSubmit(); }
    void OnSubmit() override;
    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;

private:
    void Set(int newValue, bool notifies);
    void ShowValue();
    void FitList(); // to its options

    std::vector<std::string> options;
    int value = 0;
    bool isOpen = false;
    static inline Ref<DropDown> lastOpened;
    Ref<Label> label;      // shows the chosen option
    Ref<SceneObject> list; // shown while it is open
    Ref<Button> item;      // inside the list; copied for each option
    float mostHeight = 0;  // units: a longer list scrolls inside it; 0: the list has the size that it has
    std::vector<Ref<SceneObject>> items;
};

} // namespace engine
