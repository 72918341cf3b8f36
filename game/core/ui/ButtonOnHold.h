#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/PointerEvents.h"
#include "game/Game.h"

namespace zento {

// Makes a menu tab look pressed: on Android while it is touched, on Windows while the mouse is over it.
class ButtonOnHold : public Component, public PressListener, public HoverListener {
public:
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;
    void SetButtonInteractable(bool interactable);
    void ToggleInteractable();
    void Created() override;
    void Describe(Fields& fields) override;

private:
    void ShowPressed(bool isPressed);
    Ref<SceneObject> defaultBorder, pressedBorder, interactableGo, nonInteractableGo;
    Ref<SceneObject> _Buttton; // the part that bounces after a click
    Ref<Button> button;
    Ref<Label> text;
    Colour holdColor;              // colour of the text while the tab does NOT look pressed
    Colour unHoldColor;            // colour of the text while the tab looks pressed
    bool shouldChangeText = false; // true if pressing the tab changes the colour of the text
    bool isBtnInteractable = true;
    bool pointerInBtn = false; // true while the pointer is over the tab
    Tween punch;
};

} // namespace zento
