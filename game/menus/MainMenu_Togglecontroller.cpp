/*
 * Switches between the off and on looks of a toggle, and animates its line and picture when it
 * goes from off to on.
 */
#include "game/menus/MainMenu_Togglecontroller.h"

#include "engine/ui/UiTweens.h"
#include "game/core/ui/ButtonOnHold.h"
#include "game/core/ui/LayoutParts.h"

namespace zento {

static const RegisterComponent<MainMenu_Togglecontroller> registration("MainMenu_Togglecontroller");

void MainMenu_Togglecontroller::Created() { buttonOnHold = object.Get<ButtonOnHold>(); }

void MainMenu_Togglecontroller::ToggleController(bool isOn) {
    SetActive(defaultObj, !isOn);
    SetActive(selectedObj, isOn);
    if (buttonOnHold) buttonOnHold->SetEnabled(!isOn);

    // The previous state is kept so that a repeated call with true doesn't restart the animations.
    const bool wasOn = isShowingPopUp;
    isShowingPopUp = isOn;
    if (!isOn || wasOn) return;
    if (selectedLineRect) {
        Transform& line = selectedLineRect->transform;
        // A tween that is still running would overwrite the start scale set below.
        Tweens::StopTweensOf(line);
        // A horizontal line grows from no width, a vertical one from no height.
        line.SetLocalScale(isHorizontal ? Vector3{0, 1, 0} : Vector3{1, 0, 0});
        TweenScale(line, 1, 0.3f).InRealTime();
    }
    if (selectedImg) {
        selectedImg->SetAlpha(0);
        TweenAlpha(*selectedImg, 1, 0.2f).InRealTime();
    }
}

void MainMenu_Togglecontroller::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("defaultObj", defaultObj)("selectedObj", selectedObj)("selectedImg", selectedImg)("selectedLineRect", selectedLineRect);
    fields("isHorizontal", isHorizontal).Operation("ToggleController", &MainMenu_Togglecontroller::ToggleController, this);
}

} // namespace zento
