#pragma once
#include "game/Game.h"

namespace zento {

// Colours a graphic by the state of its toggle.
class Toggle_UI : public Component {
public:
    void ChangeGraphicColor2(bool isON);
    void AddListener(std::function<void(int)> action, int index); // the only one; called when it is switched on
    bool isOn() const;
    void SetIsOn(bool isOn);
    void SetIsOnWithoutNotify(bool isOn);
    void Created() override;
    void Describe(Fields& fields) override;

private:
    Ref<Graphic> _graphic;
    Colour defaultColor, highLightColor;
    Ref<Toggle> _toggle;
};

} // namespace zento
