#pragma once
#include "engine/ui/Label.h"
#include "engine/ui/Selectable.h"

namespace engine {

// Shows one of several options. A click opens a list in which the player can choose another option.
class DropDown : public Selectable, public ClickListener, public SubmitListener {
public:
    Event<int> changed; // "onChange" in templates

    int Value() const { return value; } // index of the chosen option
    void SetValue(int newValue);
    void SetValueWithoutNotify(int newValue);
    const std::vector<std::string>& Options() const { return options; }
    std::string ChosenText() const { return value >= 0 && value < int(options.size()) ? options[size_t(value)] : std::string(); }
    void SetOptions(std::vector<std::string> newOptions); // keeps the value if it is still a valid index
    void AddOptions(const std::vector<std::string>& addedOptions);

    bool IsOpen() const { return isOpen; }
    void Open();
    void Close();
    // These functions close the drop-down that was opened last. They return false if it is already closed.
    static bool CloseCurrent();                                    // called for the back key
    static bool CloseIfPressedOutside(const SceneObject* pressed); // returns false without closing it if the pressed object belongs to the drop-down

    void OnPointerClick(PointerEvent&) override { OnSubmit(); }
    void OnSubmit() override;
    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;

private:
    void ShowChosenText();
    void CreateListItem(int optionIndex);
    void FitListHeight();
    int ClampToOptions(int index) const;

    std::vector<std::string> options;
    int value = 0;
    bool isOpen = false;
    static inline Ref<DropDown> lastOpened;
    Ref<Label> label;                        // shows the chosen option
    Ref<SceneObject> list;                   // active while the drop-down is open
    Ref<Button> item;                        // an inactive button in the list; it is copied for each option
    float maxListHeight = 0;                 // canvas units; a list with more options can be scrolled; 0: the list keeps the height from its template
    std::vector<Ref<SceneObject>> listItems; // the copies of `item`
};

} // namespace engine
