#pragma once
#include "game/Game.h"

namespace zento {

class ButtonOnHold;

// Shows whether the ZENTO logo in the top bar is switched on. A line grows below the logo when it is switched on.
class MainMenu_Togglecontroller : public Component {
public:
    void ToggleController(bool isOn); // updates the look
    void Created() override;
    void Describe(Fields& fields) override;

private:
    // ---- set in the template ----
    Ref<SceneObject> defaultObj, selectedObj; // shown while the toggle is off or on
    Ref<Picture> selectedImg;                 // fades in
    Ref<UiRect> selectedLineRect;
    bool isHorizontal = false; // true if the line is horizontal

    bool isShowingPopUp = false; // true if the toggle was on at the last call of ToggleController
    Ref<ButtonOnHold> buttonOnHold;
};

} // namespace zento
