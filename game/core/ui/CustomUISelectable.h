#pragma once
#include "engine/ui/PointerEvents.h"
#include "game/Game.h"
#include "game/core/CoolDownTimer.h"

namespace zento {

// Base class of the game's buttons and toggles (CustomButtonNormal, CustomToggle). It belongs on the same object as a Button or Toggle of
// the engine, which handles the clicks. This component adds different objects and text colours for each state, and a sound. It also
// connects the control to a cool-down that all controls share: a click on one of them disables all of them for a moment.
class CustomUISelectable : public Component, public PressListener, public HoverListener, public SelectionListener {
public:
    using PointerAction = std::function<void(PointerEvent&)>;

    // One object for each state of the control, shown only in that state. Any of them can be null. `defaultObj` and `pressedObj` can be
    // the same object.
    Ref<SceneObject> defaultObj, pressedObj, hoverObj, selectedObj, disableObj;
    Colour defaultColor, pressedColor, hoveredColor, selectedColor, disabledColor; // colours of `text`
    Ref<Label> text;
    bool shouldChangeText = false;                  // false: `text` only changes its colour when the control is enabled or disabled
    bool canPlayDefaultAudio = true;                // true if a click plays the default sound
    bool isSelectedUI = false;                      // true while the control stays selected, like a toggle that is on; it has no hover look then
    bool isInteractable = true;                     // call SetInteractable to change it
    bool isPointerEnterOnUI = false;                // true while the pointer is over the control
    std::function<void(bool)> onInteractableAction; // called by SetInteractable
    PointerAction onPointerDownAction, onPointerUpAction, onPointerEnterAction, onPointerExitAction;

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;
    void OnSelect() override;
    void OnDeselect() override;
    virtual void SetGlobalCoolDown(CoolDownTimer& coolDown);
    virtual void OnGlobalCoolDownAction(bool /*isFree*/) {} // called when the cool-down starts (false) and ends (true)
    virtual void SetInteractable(bool interactable);
    // These functions show the objects and the text colour of a state, or of the default state if `isOn` is false.
    virtual void ToggleGraphicsWhenSelected(bool isOn);
    virtual void ToggleGraphicsWhenOnClicked(bool isOn);
    virtual void ToggleGraphicsWhenHover(bool isOn);
    virtual void SetAsSelected();

    void SetText(const std::string& caption);
    void SetOverrideImgForAll(SpriteAsset sprite); // shows the sprite in all states except `selected`

    void Created() override;
    void Activated() override;
    void FirstFrame() override;
    void Deactivated() override;
    void Destroyed() override;
    void Describe(Fields& fields) override;

protected:
    static CoolDownTimer* SharedCoolDown(); // returns null if there is no GameManager
    void ColourText(const Colour& colour);  // does nothing if `shouldChangeText` is false
    bool IsPressedObjectShared() const { return defaultObj && defaultObj == pressedObj; }
    Ref<Selectable> selectableComponent; // the engine's Button or Toggle
    Ref<Picture> defaultImg, pressedImg, hoverImg, disableImg;

private:
    void FindPictures();
};

} // namespace zento
