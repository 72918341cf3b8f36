#pragma once
#include "engine/ui/PointerEvents.h"
#include "game/Game.h"
#include "game/core/CoolDownTimer.h"

namespace zento {

// Stands beside an engine button or toggle, and gives it objects and text colours for each state, and a sound. All controls
// share a short cool-down: after a click on one of them, none takes another click until it is over.
class CustomUISelectable : public Component, public PressListener, public HoverListener, public SelectionListener {
public:
    using PointerAction = std::function<void(PointerEvent&)>;

    Ref<SceneObject> defaultObj, pressedObj, hoverObj, selectedObj, disableObj;    // default and pressed may be the same
    Colour defaultColor, pressedColor, hoveredColor, selectedColor, disabledColor; // of the text
    Ref<Label> text;
    bool shouldChangeText = false;
    bool canPlayDefaultAudio = true;
    bool isSelectedUI = false; // latched; hovering shows nothing then
    bool isInteractable = true;
    bool isPointerEnterOnUI = false;
    std::function<void(bool)> onInteractableAction;
    PointerAction onPointerDownAction, onPointerUpAction, onPointerEnterAction, onPointerExitAction;

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;
    void OnSelect() override;
    void OnDeselect() override;
    virtual void SetGlobalCoolDown(CoolDownTimer& coolDown);
    virtual void OnGlobalCoolDownAction(bool /*isFree*/) {}
    virtual void SetInteractable(bool interactable);
    virtual void ToggleGraphicsWhenSelected(bool isOn);
    virtual void ToggleGraphicsWhenOnClicked(bool isOn);
    virtual void ToggleGraphicsWhenHover(bool isOn);
    void Created() override;
    void Activated() override;
    void Deactivated() override;
    virtual void SetAsSelected();

    void SetText(const std::string& caption);
    void SetOverrideImgForAll(SpriteAsset sprite); // on the pictures of all states

    void FirstFrame() override;
    void Destroyed() override; // leaves the shared cool-down
    void Describe(Fields& fields) override;

protected:
    static CoolDownTimer* SharedCoolDown(); // none without a game manager
    void ColourText(const Colour& colour);
    bool HasSharedGraphic() const { return defaultObj && defaultObj == pressedObj; }
    Ref<Selectable> selectableComponent;
    Ref<Picture> defaultImg, pressedImg, hoverImg, disableImg;

private:
    void FindPictures();
};

} // namespace zento
