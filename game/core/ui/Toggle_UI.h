#pragma once
#include "game/Game.h"

namespace zento {

// Changes the colour of a graphic when a toggle is switched on or off.
class Toggle_UI : public Component {
public:
    void ChangeGraphicColor2(bool isON);
    // Sets the only listener, which is called with `index` when the toggle is switched on.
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
