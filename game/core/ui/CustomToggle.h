#pragma once
#include "game/core/ui/CustomUISelectable.h"

namespace zento {

// A toggle or tab. Add listeners to `onValueChanged`.
class CustomToggle : public CustomUISelectable {
public:
    bool onEnableSetOn = false; // true if the toggle is switched on whenever it is activated, without an event
    Ref<Toggle> toggle;         // if null, the Toggle on the same object is used
    Event<bool> onValueChanged;

    bool isOn() const;
    void SetIsOn(bool isOn); // raises onValueChanged if the value changes
    // Changes the toggle without an event. If `onlyHighlight` is true, only its look changes.
    void SetOnWithoutNotify(bool isOn, bool onlyHighlight = false);
    Toggle* GetToggle() const { return toggle; }

    void OnGlobalCoolDownAction(bool isFree) override;
    void SetInteractable(bool interactable) override;
    void Created() override;
    void Activated() override;
    virtual void OnValueChanged(bool isOn);
    void Describe(Fields& fields) override;

private:
    void ConnectToggle();
    void DeselectOtherToggles(const ToggleGroup& group);
    bool isConnected = false; // true after ConnectToggle has found the engine's Toggle
};

} // namespace zento
