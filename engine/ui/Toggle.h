#pragma once
#include "engine/ui/Selectable.h"

namespace engine {

class Toggle;

// Of the toggles that name it, only one is on.
class ToggleGroup : public Component {
public:
    void SetAllowsNone(bool allows) { allowsNone = allows; } // else no touch switches off the one that is on
    Toggle* Chosen() const;                                  // the first that is on
    std::vector<Toggle*> Members() const;                    // the running ones
    void Describe(Fields& fields) override;

private:
    friend class Toggle;
    std::vector<Ref<Toggle>> members;
    bool allowsNone = false;
};

// A switch, a check mark or a tab.
class Toggle : public Selectable, public ClickListener, public SubmitListener {
public:
    Event<bool> changed; // "onChange" in templates

    bool IsOn() const { return isOn; }
    void SetOn(bool on) { Set(on, true); }
    void SetOnWithoutNotify(bool on) { Set(on, false); }
    void SetGroup(ToggleGroup* newGroup);
    ToggleGroup* Group() const { return group; }

    void OnPointerClick(PointerEvent&) override;
    void OnSubmit() override;
    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;
    void LateFrame() override;

private:
    friend class ToggleGroup;
    void Set(bool on, bool notifies);
    void ShowState();
    void PutKnob(float place);
    bool isOn = false;
    Ref<ToggleGroup> group;
    Ref<SceneObject> onObject, offObject; // shown while on, or off
    Ref<UiRect> knob;                     // slides to the right end of its parent while on
};

} // namespace engine
