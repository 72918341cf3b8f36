#pragma once
#include "game/Game.h"

namespace zento {

// Changes the colour of a graphic when a toggle is switched on or off.
class Toggle_UI : public Component {
public:
    void ChangeGraphicColor2(bool isON);
    // Calls `action` with `index` whenever the toggle is switched on. Replaces all previous listeners of the toggle.
    void AddListener(std::function<void(int)> action, int index);
    bool isOn() const;
    void SetIsOn(bool isOn);
    void SetIsOnWithoutNotify(bool isOn);
    void Created() override;
    void Describe(Fields& fields) override;

private:
    Ref<Graphic> _graphic;
    Colour defaultColor, highLightColor; // colours of the graphic while the toggle is off and on
    Ref<Toggle> _toggle;                 // if null, the Toggle on the same object is used
};

} // namespace zento
