#pragma once
#include "game/Game.h"

namespace zento {

class ButtonOnHold;

// The look of a toggle in the menu's top bar: a line grows under the one that is on.
class MainMenu_Togglecontroller : public Component {
public:
    void ToggleController(bool isOn);
    void Created() override;
    void Describe(Fields& fields) override;

private:
    Ref<SceneObject> defaultObj, selectedObj;
    Ref<Picture> selectedImg;
    Ref<UiRect> selectedLineRect;
    bool isHorizontal = false;
    bool isShowingPopUp = false; // as last shown
    Ref<ButtonOnHold> buttonOnHold;
};

} // namespace zento
