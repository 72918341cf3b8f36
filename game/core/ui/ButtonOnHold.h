#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/PointerEvents.h"
#include "game/Game.h"

namespace zento {

// The pressed look of a menu tab.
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
    Ref<SceneObject> _Buttton; // what gives way
    Ref<Button> button;
    Ref<Label> text;
    Colour holdColor, unHoldColor;
    bool shouldChangeText = false;
    bool isBtnInteractable = true;
    bool pointerInBtn = false;
    Tween punch;
};

} // namespace zento
