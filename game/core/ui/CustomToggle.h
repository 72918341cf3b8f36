#pragma once
#include "game/core/ui/CustomUISelectable.h"

namespace zento {

class CustomToggle : public CustomUISelectable {
public:
    bool onEnableSetOn = false; // silently, whenever it is activated
    Ref<Toggle> toggle;
    Event<bool> onValueChanged;

    bool isOn() const;
    void SetIsOn(bool isOn); // with its event
    void SetOnWithoutNotify(bool isOn, bool onlyHighlight = false);
    Toggle* GetToggle() const { return toggle; }

    void OnGlobalCoolDownAction(bool isFree) override;
    void SetInteractable(bool interactable) override;
    void Created() override;
    void Activated() override;
    virtual void OnValueChanged(bool isOn);
    void Describe(Fields& fields) override;

private:
    void Listen();
    bool isListening = false;
    void SwitchOthersOff(const ToggleGroup& group);
};

} // namespace zento
