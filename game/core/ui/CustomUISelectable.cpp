/*
 * Shows different objects for the states of a control and colours its text to match, driven by
 * pointer and selection events. The pointer handlers ignore a disabled control; entering and
 * leaving also change the look before the optional action is called. isSelectedUI and
 * isPointerEnterOnUI carry the latched and hovered state to the derived classes. FirstFrame
 * subscribes to the shared cool-down, whose signal reaches the derived classes through
 * OnGlobalCoolDownAction, and Destroyed unsubscribes.
 */
#include "game/core/ui/CustomUISelectable.h"

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Selectable.h"
#include "game/core/GameManager.h"
#include "game/core/ui/LayoutParts.h"

namespace zento {

CoolDownTimer* CustomUISelectable::SharedCoolDown() { return GameManager::instance ? &GameManager::instance->globalCoolDown : nullptr; }

// ---- creation and destruction ----

void CustomUISelectable::Created() {
    if (!selectableComponent) selectableComponent = object.Get<Selectable>();
}

void CustomUISelectable::FirstFrame() {
    if (CoolDownTimer* coolDown = SharedCoolDown()) SetGlobalCoolDown(*coolDown);
    FindPictures();
}

void CustomUISelectable::Activated() {}

void CustomUISelectable::Deactivated() {
    // An object that is hidden under the pointer may get no exit event, so the hover state is
    // cleared here.
    isPointerEnterOnUI = false;
    ToggleGraphicsWhenHover(false);
}

void CustomUISelectable::Destroyed() {
    // The subscription captures this, so the timer would call a destroyed object if it stayed.
    if (CoolDownTimer* coolDown = SharedCoolDown()) coolDown->OnCompleteGlobalAction.Remove(this);
}

void CustomUISelectable::SetGlobalCoolDown(CoolDownTimer& coolDown) {
    coolDown.OnCompleteGlobalAction.Add(this, [this](bool isFree) { OnGlobalCoolDownAction(isFree); });
}

// ---- appearance ----

void CustomUISelectable::ColourText(const Colour& colour) {
    if (shouldChangeText && text) text->SetColour(colour);
}

void CustomUISelectable::ToggleGraphicsWhenSelected(bool isOn) {
    if (!selectedObj) return;
    SetActive(defaultObj, !isOn);
    // If default and pressed are the same object, this call must repeat the value of the one
    // above. With isOn false, a plain false would hide the object that has just been shown.
    SetActive(pressedObj, IsPressedObjectShared() && !isOn);
    SetActive(hoverObj, false);
    SetActive(selectedObj, isOn);
    ColourText(isOn ? selectedColor : defaultColor);
}

void CustomUISelectable::ToggleGraphicsWhenOnClicked(bool isOn) {
    if (!IsPressedObjectShared()) SetActive(defaultObj, !isOn);
    SetActive(pressedObj, isOn);
    SetActive(disableObj, false);
    SetActive(hoverObj, false);
    ColourText(isOn ? pressedColor : defaultColor);
}

void CustomUISelectable::ToggleGraphicsWhenHover(bool isOn) {
    if (!hoverObj) return;
    if (!IsPressedObjectShared()) SetActive(pressedObj, false);
    // A disabled control shows disableObj instead of defaultObj when hovering ends. Deactivated
    // relies on this, as it calls this function in both states.
    SetActive(defaultObj, isInteractable && !isOn);
    SetActive(disableObj, !isInteractable);
    SetActive(hoverObj, isOn);
    ColourText(isOn ? hoveredColor : defaultColor);
}

void CustomUISelectable::SetInteractable(bool interactable) {
    isInteractable = interactable;
    if (!IsPressedObjectShared()) SetActive(pressedObj, false);
    // Without a disabled object, the default object is only shown while the control is disabled.
    SetActive(defaultObj, disableObj ? interactable : !interactable);
    SetActive(disableObj, !interactable);
    SetActive(hoverObj, false);
    // Unlike ColourText, this doesn't ask shouldChangeText, so the disabled colour shows on every
    // control with a text.
    if (text) text->SetColour(interactable ? defaultColor : disabledColor);
    if (onInteractableAction) onInteractableAction(interactable);
}

void CustomUISelectable::SetText(const std::string& caption) {
    if (text) text->SetText(caption);
}

void CustomUISelectable::FindPictures() {
    const auto pictureOf = [](const Ref<SceneObject>& stateObject) { return stateObject ? stateObject->Get<Picture>() : nullptr; };
    // A picture is null if its state has no object or the object has no Picture.
    defaultImg = pictureOf(defaultObj);
    pressedImg = pictureOf(pressedObj);
    hoverImg = pictureOf(hoverObj);
    disableImg = pictureOf(disableObj);
}

void CustomUISelectable::SetOverrideImgForAll(SpriteAsset sprite) {
    FindPictures(); // this function may be called before the first frame
    for (const Ref<Picture>& picture : {defaultImg, pressedImg, hoverImg, disableImg})
        if (picture) picture->SetOverrideSprite(sprite);
}

// ---- pointer and selection ----

void CustomUISelectable::OnPointerDown(PointerEvent& event) {
    // Calling an empty std::function throws, so an unset action is skipped.
    if (isInteractable && onPointerDownAction) onPointerDownAction(event);
}

void CustomUISelectable::OnPointerUp(PointerEvent& event) {
    if (isInteractable && onPointerUpAction) onPointerUpAction(event);
}

void CustomUISelectable::OnPointerEnter(PointerEvent& event) {
    // A latched control keeps its look, and its enter action isn't called either.
    if (!isInteractable || isSelectedUI) return;
    isPointerEnterOnUI = true;
    ToggleGraphicsWhenHover(true);
    if (onPointerEnterAction) onPointerEnterAction(event);
}

void CustomUISelectable::OnPointerExit(PointerEvent& event) {
    if (!isInteractable || isSelectedUI) return;
    isPointerEnterOnUI = false;
    ToggleGraphicsWhenHover(false);
    if (onPointerExitAction) onPointerExitAction(event);
}

void CustomUISelectable::OnSelect() {
    // One of the two is enough: a disabled control still shows the selection if it has an engine
    // selectable.
    if (selectableComponent || isInteractable) ToggleGraphicsWhenSelected(true);
}

void CustomUISelectable::OnDeselect() {
    if (selectableComponent || isInteractable) ToggleGraphicsWhenSelected(false);
}

void CustomUISelectable::SetAsSelected() {
    if (!selectableComponent && !isInteractable) return;
    if (selectableComponent) selectableComponent->Select();
    // Needed for a control without an engine selectable. Repeating it after OnSelect changes
    // nothing.
    ToggleGraphicsWhenSelected(true);
}

void CustomUISelectable::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("defaultObj", defaultObj)("pressedObj", pressedObj)("hoverObj", hoverObj)("selectedObj", selectedObj)("disableObj", disableObj);
    fields("defaultColor", defaultColor)("pressedColor", pressedColor)("hoveredColor", hoveredColor);
    fields("selectedColor", selectedColor)("disabledColor", disabledColor);
    fields("text", text)("shouldChangeText", shouldChangeText)("canPlayDefaultAudio", canPlayDefaultAudio)("isInteractable", isInteractable);
    // The pointer names a virtual function, so the version of the derived class runs.
    fields.Operation("SetInteractable", &CustomUISelectable::SetInteractable, this);
    fields.Operation("SetAsSelected", &CustomUISelectable::SetAsSelected, this);
}

} // namespace zento
