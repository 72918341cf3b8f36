#pragma once
#include "engine/ui/Selectable.h"

namespace engine {

class Toggle;

// Allows only one of its toggles to be on, as in a row of tabs. A toggle joins a group through its field `group`.
class ToggleGroup : public Component {
public:
    void SetAllowsNone(bool allows) { allowsNone = allows; } // if false, the player can't turn off the toggle that is on
    Toggle* Chosen() const;                                  // the toggle that is on, or null
    std::vector<Toggle*> Members() const;                    // only toggles that are enabled and active
    void Describe(Fields& fields) override;

private:
    friend class Toggle;
    std::vector<Ref<Toggle>> members;
    bool allowsNone = false;
};

// A control that is either on or off, such as a switch, a check box or a tab.
class Toggle : public Selectable, public ClickListener, public SubmitListener {
public:
    Event<bool> changed; // "onChange" in templates

    bool IsOn() const { return isOn; }
    void SetOn(bool on) { Switch(on, Events::Raise); }
    void SetOnWithoutNotify(bool on) { Switch(on, Events::Suppress); }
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
    enum class Events { Raise, Suppress };
    void Switch(bool on, Events events); // also turns off the other toggles of the group if `on` is true
    void LeaveGroup();
    void ShowStateObject();
    void PlaceKnob(float position); // 0: left end, 1: right end

    bool isOn = false;
    Ref<ToggleGroup> group;
    Ref<SceneObject> onObject, offObject; // only one of them is active, depending on the state
    Ref<UiRect> knob;                     // slides to the right end of its parent when the toggle is turned on
};

} // namespace engine
