/*
 * Switches a button between its normal look and a progress bar. ToggleFillAnim sets the state, the
 * caption and the visible objects, and ShowFilledProgress then moves the bar. While isAnimStarted
 * is true, pointer events and SetInteractable don't reach CustomButton, so they can't change the
 * look of the bar.
 */
#include "game/core/ui/ProgressAnimButton.h"

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Selectable.h"
#include "game/core/ui/LayoutParts.h"

namespace zento {

static const RegisterComponent<ProgressAnimButton> registration("ProgressAnimButton");

void ProgressAnimButton::Created() {
    CustomButton::Created();
    if (!animImg && animObj) animImg = animObj->Get<Picture>();
}

void ProgressAnimButton::ToggleFillAnim(bool toShow, const std::string& content) {
    // Set directly, because SetInteractable does nothing while progress is shown. Ending the
    // progress makes the button interactable, whatever it was before.
    isInteractable = !toShow;
    isAnimStarted = toShow;
    if (button) button->SetInteractable(!toShow);
    if (toShow) {
        ShowProgressCaption(content);
        ShowFilledProgress(0);
    } else {
        RestoreCaption();
    }
    SetActive(disableObj, false);
    SetActive(hoverObj, false);
    SetActive(pressedObj, false);
    SetActive(defaultObj, !toShow); // after `pressedObj`, which can be the same object
    SetActive(animObj, toShow);
    if (text) text->SetColour(toShow ? hoveredColor : defaultColor);
}

void ProgressAnimButton::ShowProgressCaption(const std::string& caption) {
    if (!text || caption.empty()) return;
    // Saves only the first caption. If "CLAIM" becomes "LOADING" and then "UNPACKING", the saved
    // one is still "CLAIM".
    if (oldDisplayTxt.empty()) oldDisplayTxt = text->Text();
    text->SetText(caption);
}

void ProgressAnimButton::RestoreCaption() {
    // Empty means that the caption was not replaced, so there is nothing to restore.
    if (!text || oldDisplayTxt.empty()) return;
    text->SetText(oldDisplayTxt);
    oldDisplayTxt.clear();
}

void ProgressAnimButton::ShowFilledProgress(float amountToFIll) {
    if (animImg) animImg->SetFillAmount(amountToFIll);
}

void ProgressAnimButton::OnPointerDown(PointerEvent& event) {
    if (!isAnimStarted) CustomButton::OnPointerDown(event);
}
void ProgressAnimButton::OnPointerUp(PointerEvent& event) {
    if (!isAnimStarted) CustomButton::OnPointerUp(event);
}
void ProgressAnimButton::OnPointerEnter(PointerEvent& event) {
    if (!isAnimStarted) CustomButton::OnPointerEnter(event);
}
void ProgressAnimButton::OnPointerExit(PointerEvent& event) {
    if (!isAnimStarted) CustomButton::OnPointerExit(event);
}
void ProgressAnimButton::SetInteractable(bool interactable) {
    // A call during the progress is dropped, not applied afterwards.
    if (!isAnimStarted) CustomButton::SetInteractable(interactable);
}

void ProgressAnimButton::Describe(Fields& fields) {
    CustomButton::Describe(fields);
    fields("animObj", animObj)("animImg", animImg);
}

} // namespace zento
