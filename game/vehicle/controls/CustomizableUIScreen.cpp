/*
 * Lets the player edit one of two control layouts at a time and stores both as text in the user
 * settings. Show loads the layouts after a short delay, and ShowLayout hands each control its
 * entry in `layouts`. The sliders act on the selected control, `curretnCustomizableUI`; Save has
 * the controls write to their entries before it stores the text. `isModifiedChanges` decides
 * whether going back or switching the layout first asks about saving. Several steps run later
 * through CallAfter, when the selection or the screen's state may have changed.
 */
#include "game/vehicle/controls/CustomizableUIScreen.h"

#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Ui.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/online/account/UserSettingsSync.h"

namespace zento {

static const RegisterComponent<CustomizableUIScreen> customizableUIScreen("CustomizableUIScreen");

// The numbers also serve as the modes of the stored layouts. UIRectDataInputUtiltity::Parse
// creates modes 0 and 1 only, so Find would return null for a layout with another number.
constexpr int buttonLayout = int(TouchControls::BUTTON), tiltLayout = int(TouchControls::TILT);
constexpr float popupCloseTime = 0.2f; // seconds

void CustomizableUIScreen::Describe(Fields& fields) {
    Screen_Base::Describe(fields);
    fields("customizableUIs", customizableUIs)("fixedControls", fixedControls)("sizeSlider", sizeSlider)("transparencySlider", transparencySlider);
    fields("touchSettingHighlight", touchSettingHighlight)("tilt_TextTMP", tilt_TextTMP)("button_TextTMP", button_TextTMP)("textColor", textColor);
    fields("resetBtn", resetBtn)("saveBtn", saveBtn)("closeBtn", closeBtn)("parentPanelRect", parentPanelRect);
    fields("containerPanelRect", containerPanelRect)("inputLayoutBtns", inputLayoutBtns)("inputLayoutGyro", inputLayoutGyro);
    fields("btnCanvasGrp", btnCanvasGrp)("tiltCanvasGrp", tiltCanvasGrp);
    const auto operation = [&](const char* name, void (CustomizableUIScreen::*call)()) { fields.Operation(name, call, this); };
    operation("OnUpdateSliderValue", &CustomizableUIScreen::OnUpdateSliderValue);
    operation("OnBtnBtnOnClick", &CustomizableUIScreen::OnBtnBtnOnClick);
    operation("OnTiltBtnOnClick", &CustomizableUIScreen::OnTiltBtnOnClick);
    operation("OnResetBtnOnClick", &CustomizableUIScreen::OnResetBtnOnClick);
    operation("OnSaveBtnOnClick", &CustomizableUIScreen::OnSaveBtnOnClick);
}

// ---- opening and closing ----

void CustomizableUIScreen::FirstFrame() {
    for (const auto& control : customizableUIs) OnAnyDragAction.Add(control.Get(), &CustomizableUIEditBehaviour::ToggleHitArea);
    saveBtn->SetInteractable(false);
    HighlightLayoutButton(inputIndex);
}

void CustomizableUIScreen::Show() {
    Screen_Base::Show();
    Ui::allowsMultiTouch = false;
    // Hide stops this timer, so a screen that is closed within 0.3 seconds doesn't load its
    // layouts afterwards.
    loading = CallAfter(0.3f, [this] { LoadLayouts(); });
}

void CustomizableUIScreen::LoadLayouts() {
    std::vector<int> ids;
    for (const auto& control : customizableUIs) {
        control->handler = this;
        control->Control().panelRect = parentPanelRect;
        // Parse adds a default entry to both layouts for each of these ids that has none.
        // ShowLayout relies on this when it passes on the result of Find without a null check.
        ids.push_back(control->Control().controlBtnId);
    }
    const GameDataManager* data = GameDataManager::instance;
    layouts = UIRectDataInputUtiltity::Parse(data ? data->userSettings->customUIRectPosDatas : "", ids);
    ShowLayout();
}

void CustomizableUIScreen::Hide(Action OnAnimComplete) {
    UpdateUserGameSettings();
    Ui::allowsMultiTouch = true;
    loading.Stop();
    sizeCheck.Stop();
    for (const auto& control : customizableUIs) control->uIRectData = nullptr;
    layouts = {};
    inputIndex = buttonLayout;
    HighlightLayoutButton(inputIndex);
    btnCanvasGrp->SetAlpha(0);
    tiltCanvasGrp->SetAlpha(0);
    inputLayoutBtns->SetActive(true);
    inputLayoutGyro->SetActive(false);
    Deselect();
    ResetControls();
    Screen_Base::Hide(std::move(OnAnimComplete));
}

void CustomizableUIScreen::DeviceBack() {
    if (!isModifiedChanges || !PopupManager::instance) return Screen_Base::DeviceBack();
    const auto save = [this] { SaveAndClose(); };
    const auto discard = [this] { Close(); };
    const auto keepEditing = [] {}; // the back key closes the popup without discarding the changes
    PopupManager::instance->ShowPopup(this, "Unsaved changes detected, do you want to save?", "Info", "Yes", "No", false, save, discard, keepEditing);
}

void CustomizableUIScreen::SaveAndClose() {
    Save();
    CallAfter(popupCloseTime, [this] { Close(); });
}

// Calls the base class directly, because this class's DeviceBack would ask about unsaved changes
// again. SaveAndClose gets here after a delay in which the screen may already have closed, hence
// the check of isActive.
void CustomizableUIScreen::Close() {
    if (isActive) Screen_Base::DeviceBack();
}

// ---- the two layouts ----

void CustomizableUIScreen::OnBtnBtnOnClick() { ChangeLayout(buttonLayout); }
void CustomizableUIScreen::OnTiltBtnOnClick() { ChangeLayout(tiltLayout); }

// Moves the highlight to x = 63 for buttons or x = -63 for tilting, and makes the chosen label
// black. It leaves `inputIndex` alone, so callers have to keep the two in step.
void CustomizableUIScreen::HighlightLayoutButton(int index) {
    constexpr float offset = 63, seconds = 0.2f;
    const bool isButtonLayout = index == buttonLayout;
    TweenAnchoredPosition(*touchSettingHighlight, Axis::X, isButtonLayout ? offset : -offset, seconds).InRealTime();
    button_TextTMP->SetColour(isButtonLayout ? Colour::Black() : textColor);
    tilt_TextTMP->SetColour(isButtonLayout ? textColor : Colour::Black());
}

// Sets `inputIndex` before the question is answered, while the controls still belong to the
// previous layout. Saving therefore writes the edits to the layout they were made in, and only
// then does ShowLayout switch to the new one. The third callback puts the old index and highlight
// back.
void CustomizableUIScreen::ChangeLayout(int index) {
    if (index == inputIndex) return;
    HighlightLayoutButton(index);
    const int previousIndex = inputIndex;
    inputIndex = index;
    if (!isModifiedChanges || !PopupManager::instance) return ShowLayout();
    const auto save = [this] { SaveAndShowLayout(); };
    const auto discard = [this] { DiscardAndShowLayout(); };
    const auto keepEditing = [this, previousIndex] {
        inputIndex = previousIndex;
        HighlightLayoutButton(inputIndex);
    };
    PopupManager::instance->ShowPopup(this, "Unsaved changed detected, do you want to save?", "Info", "Yes", "No", false, save, discard, keepEditing);
}

void CustomizableUIScreen::SaveAndShowLayout() {
    Save();
    ShowLayoutAfterPopup();
}

// Drops the edits by resetting the controls without calling SaveToLayout. Both groups fade out in
// the same time that ShowLayoutAfterPopup waits.
void CustomizableUIScreen::DiscardAndShowLayout() {
    for (const auto& group : {btnCanvasGrp, tiltCanvasGrp}) TweenAlpha(*group, 0, popupCloseTime);
    ResetControls();
    ShowLayoutAfterPopup();
}

void CustomizableUIScreen::ShowLayoutAfterPopup() {
    CallAfter(popupCloseTime, [this] { ShowLayout(); });
}

void CustomizableUIScreen::ShowLayout() {
    const bool isButtonLayout = inputIndex == buttonLayout;
    UiGroup& shownGroup = isButtonLayout ? *btnCanvasGrp : *tiltCanvasGrp;
    UiGroup& hiddenGroup = isButtonLayout ? *tiltCanvasGrp : *btnCanvasGrp;
    // A fade-out from DiscardAndShowLayout may still be running and would work against the alpha
    // values set below.
    for (const auto& group : {btnCanvasGrp, tiltCanvasGrp}) Tweens::StopTweensOf(*group);
    inputLayoutBtns->SetActive(isButtonLayout);
    inputLayoutGyro->SetActive(!isButtonLayout);
    TweenAlpha(shownGroup, 1, 0.4f);
    hiddenGroup.SetAlpha(0);
    Deselect();
    saveBtn->SetInteractable(false);
    Ui::LayOutNow(object);
    for (const auto& control : customizableUIs) control->ShowInLayout(inputIndex, layouts.Find(inputIndex, control->Control().controlBtnId));
}

// ---- editing ----

void CustomizableUIScreen::Select(CustomizableUIEditBehaviour& control) {
    // Only a selection made while nothing is selected enables the Save button. Save and ShowLayout
    // disable it but also deselect, so the next selection enables it again.
    if (curretnCustomizableUI) curretnCustomizableUI->SetHighlighted(false);
    else saveBtn->SetInteractable(true);
    curretnCustomizableUI = &control;
    transparencySlider->SetValueWithoutNotify(control.Control().Group().GetAlpha());
    sizeSlider->SetValueWithoutNotify(control.transform.LocalScale().x);
}

void CustomizableUIScreen::Deselect() {
    if (curretnCustomizableUI) curretnCustomizableUI->SetHighlighted(false);
    curretnCustomizableUI = nullptr;
}

bool CustomizableUIScreen::IsInEditArea(Vector2 worldPoint) const { return WorldRect(*parentPanelRect).Contains(worldPoint); }

// Rectangles that only share an edge don't overlap: if `a` spans x = 0 to 10 and `b` starts at x =
// 10, the test 10 < 0 + 10 fails.
static bool Overlap(const Rect& a, const Rect& b) { return a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height; }

// Marks the layout as modified even if nothing overlaps, so it isn't a pure query. Areas are
// compared in world coordinates, which works for controls with different parents. The search ends
// at the first overlapped control, so at most one blinks per call.
bool CustomizableUIScreen::CheckOverlap(const CustomizableUIEditBehaviour& control) {
    isModifiedChanges = true;
    const Rect controlArea = WorldRect(control.Control().Area());
    for (const auto& other : customizableUIs) {
        if (other == &control || !other->object.IsActive()) continue;
        if (!Overlap(WorldRect(other->Control().Area()), controlArea)) continue;
        other->BlinkHitArea();
        return true;
    }
    const auto isOverlapped = [&](const Ref<UiRect>& fixedArea) { return Overlap(WorldRect(*fixedArea), controlArea); };
    return isOverlapped(containerPanelRect) || std::ranges::any_of(fixedControls, isOverlapped);
}

void CustomizableUIScreen::OnUpdateSliderValue() {
    if (!curretnCustomizableUI) return;
    CustomizableUIEditBehaviour& control = *curretnCustomizableUI;
    // The slider value is a factor on DefaultSize: a default of (1, 1) and a value of 1.5 give a
    // scale of (1.5, 1.5, 1).
    const Vector2 size = control.DefaultSize * sizeSlider->Value();
    control.transform.SetLocalScale({size.x, size.y, 1});
    control.Control().Group().SetAlpha(transparencySlider->Value());
    control.cacheLastScaleValue = 1;
    control.AcceptPosition();
    // Each change restarts the wait, so the check runs once the slider rests. Changes at 0, 0.1
    // and 0.2 seconds lead to a single check at 0.45 seconds.
    sizeCheck.Stop();
    constexpr float secondsAfterLastChange = 0.25f;
    sizeCheck = CallAfter(secondsAfterLastChange, [this] { UndoSizeIfOverlapping(); });
}

void CustomizableUIScreen::UndoSizeIfOverlapping() {
    if (!curretnCustomizableUI) return;
    CustomizableUIEditBehaviour& control = *curretnCustomizableUI;
    if (!CheckOverlap(control)) {
        control.cacheLastScaleValue = control.transform.LocalScale().x;
        return;
    }
    const Vector2 size = control.DefaultSize * control.cacheLastScaleValue;
    control.transform.SetLocalPosition(control.cacheLastStartPos);
    control.transform.SetLocalScale({size.x, size.y, 1});
    sizeSlider->SetValueWithoutNotify(control.cacheLastScaleValue);
}

// ---- saving and resetting ----

void CustomizableUIScreen::OnSaveBtnOnClick() {
    const auto save = [this] { Save(); };
    const auto cancel = [] {};
    if (PopupManager* popup = PopupManager::instance) popup->ShowPopup(this, "Do you want to save?", "Info", "Yes", "Cancel", false, save, cancel);
}

// The controls must write their entries before ToText runs, because it reads `layouts`. The text
// covers both layouts, including the one that isn't shown. Deselecting comes last, so that the
// next touch counts as a first selection.
void CustomizableUIScreen::Save() {
    saveBtn->SetInteractable(false);
    isModifiedChanges = false;
    for (const auto& control : customizableUIs) control->SaveToLayout();
    if (GameDataManager* data = GameDataManager::instance) {
        data->userSettings->customUIRectPosDatas = layouts.ToText();
        data->userSettings->MarkChanged("c_c");
        data->saveData();
    }
    Deselect();
}

void CustomizableUIScreen::OnResetBtnOnClick() {
    const auto reset = [this] { ResetControlsAndAllowSaving(); };
    const auto cancel = [] {};
    if (PopupManager* popup = PopupManager::instance) popup->ShowPopup(this, "Do you want to reset?", "Info", "Yes", "Cancel", false, reset, cancel);
}

// Leaves the screen in the state without unsaved changes. A caller that treats the reset as an
// edit must set the flag and enable the button afterwards, as ResetControlsAndAllowSaving does.
void CustomizableUIScreen::ResetControls() {
    isModifiedChanges = false;
    saveBtn->SetInteractable(false);
    for (const auto& control : customizableUIs) control->ResetToDefaults();
    sizeSlider->SetValueWithoutNotify(1);
    transparencySlider->SetValueWithoutNotify(1);
}

void CustomizableUIScreen::ResetControlsAndAllowSaving() {
    ResetControls();
    CallAfter(popupCloseTime, [this] {
        isModifiedChanges = true;
        saveBtn->SetInteractable(true);
    });
}

} // namespace zento
