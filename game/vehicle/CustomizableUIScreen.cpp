/*
 * Runs the screen on which players arrange the race's controls, with one layout for buttons and
 * one for tilt. LoadDocument parses the stored text, and ShowLayout hands each control its record.
 * Edits stay in the scene until Save has the controls store them and puts the document into the
 * user settings. isModifiedChanges tells whether going back or changing the layout must ask first.
 * Select and Deselect keep track of the one control that the sliders act on.
 */
#include "game/vehicle/CustomizableUIScreen.h"

#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Ui.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/online/account/UserSettingsSync.h"

namespace zento {

static const RegisterComponent<CustomizableUIScreen> customizableUIScreen("CustomizableUIScreen");

constexpr int buttons = int(TouchControls::BUTTON);
constexpr float breath = 0.2f; // s, until the message box has gone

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
    // The event's value goes to ToggleHitArea, so touching one control shows the hit areas of all
    // in the list, and letting go hides them.
    for (const auto& control : customizableUIs) OnAnyDragAction.Add(control.Get(), &CustomizableUIEditBehaviour::ToggleHitArea);
    saveBtn->SetInteractable(false);
    ShowToggle(inputIndex);
}

void CustomizableUIScreen::Show() {
    Screen_Base::Show();
    // With a single touch no two controls can be dragged at once. Hide turns multi-touch on again.
    Ui::allowsMultiTouch = false;
    loading = CallAfter(0.3f, [this] { LoadDocument(); });
}

void CustomizableUIScreen::LoadDocument() {
    std::vector<int> ids;
    for (const auto& control : customizableUIs) {
        control->handler = this;
        control->Control().panelRect = parentPanelRect;
        ids.push_back(control->Control().controlBtnId);
    }
    const GameDataManager* data = GameDataManager::instance;
    document = UIRectDataInputUtiltity::Parse(data ? data->userSettings->customUIRectPosDatas : "", ids);
    ShowLayout();
}

void CustomizableUIScreen::Hide(Action OnAnimComplete) {
    UpdateUserGameSettings();
    Ui::allowsMultiTouch = true;
    // If the screen closes within 0.3 s of Show, the document must not be loaded afterwards.
    loading.Stop();
    sizeCheck.Stop();
    for (const auto& control : customizableUIs) control->uIRectData = nullptr;
    document = {};
    inputIndex = buttons;
    ShowToggle(inputIndex);
    btnCanvasGrp->SetAlpha(0);
    tiltCanvasGrp->SetAlpha(0);
    inputLayoutBtns->SetActive(true);
    inputLayoutGyro->SetActive(false);
    Deselect();
    // Brings controls and sliders back to their defaults and clears isModifiedChanges, so that the
    // next opening has no question pending.
    Reset(false);
    Screen_Base::Hide(std::move(OnAnimComplete));
}

void CustomizableUIScreen::DeviceBack() {
    if (!isModifiedChanges || !PopupManager::instance) return Screen_Base::DeviceBack();
    const auto leave = [this] {
        // After a save this runs 0.2 s later, when the screen may already be closed.
        if (isActive) Screen_Base::DeviceBack();
    };
    const auto save = [this, leave] {
        Save();
        CallAfter(breath, leave);
    };
    const auto stay = [] {}; // the back key, pressed twice, throws nothing away
    PopupManager::instance->ShowPopup(this, "Unsaved changes detected, do you want to save?", "Info", "Yes", "No", false, save, leave, stay);
}

// ---- the layouts ----

void CustomizableUIScreen::OnBtnBtnOnClick() { ChooseLayout(buttons); }
void CustomizableUIScreen::OnTiltBtnOnClick() { ChooseLayout(int(TouchControls::TILT)); }

void CustomizableUIScreen::ShowToggle(int index) {
    constexpr float offset = 63, seconds = 0.2f;
    const bool isButtons = index == buttons;
    TweenAnchoredPosition(*touchSettingHighlight, Axis::X, isButtons ? offset : -offset, seconds).InRealTime();
    button_TextTMP->SetColour(isButtons ? Colour::Black() : textColor);
    tilt_TextTMP->SetColour(isButtons ? textColor : Colour::Black());
}

void CustomizableUIScreen::ChooseLayout(int index) {
    if (index == inputIndex) return;
    ShowToggle(index);
    // The index changes before the player has answered, so the old one is kept for stay to go back
    // to.
    const int edited = std::exchange(inputIndex, index);
    if (!isModifiedChanges || !PopupManager::instance) return ShowLayout();
    // Until ShowLayout loads the next layout, the controls hold the records of the one they were
    // edited in, so Save still writes to those.
    const auto save = [this] {
        Save();
        CallAfter(breath, [this] { ShowLayout(); });
    };
    // The edits have not reached the document, so resetting the scene is enough to drop them.
    const auto discard = [this] {
        for (const auto& group : {btnCanvasGrp, tiltCanvasGrp}) TweenAlpha(*group, 0, breath);
        Reset(false);
        CallAfter(breath, [this] { ShowLayout(); });
    };
    const auto stay = [this, edited] { ShowToggle(inputIndex = edited); };
    PopupManager::instance->ShowPopup(this, "Unsaved changed detected, do you want to save?", "Info", "Yes", "No", false, save, discard, stay);
}

void CustomizableUIScreen::ShowLayout() {
    const bool isButtons = inputIndex == buttons;
    UiGroup &shown = isButtons ? *btnCanvasGrp : *tiltCanvasGrp, &hidden = isButtons ? *tiltCanvasGrp : *btnCanvasGrp;
    // The fade to 0 that discard starts may still be running and would work against the alphas set
    // here.
    for (const auto& group : {btnCanvasGrp, tiltCanvasGrp}) Tweens::StopTweensOf(*group);
    inputLayoutBtns->SetActive(isButtons);
    inputLayoutGyro->SetActive(!isButtons);
    TweenAlpha(shown, 1, 0.4f);
    hidden.SetAlpha(0);
    Deselect();
    saveBtn->SetInteractable(false);
    // The layouts have just been switched on or off, and Load measures world rectangles in
    // KeepInPanel, so positions must be up to date first.
    Ui::LayOutNow(object);
    for (const auto& control : customizableUIs) control->Load(inputIndex, document.Find(inputIndex, control->Control().controlBtnId));
}

// ---- editing ----

void CustomizableUIScreen::Select(CustomizableUIEditBehaviour& control) {
    if (curretnCustomizableUI) curretnCustomizableUI->SetHighlighted(false);
    else saveBtn->SetInteractable(true);
    curretnCustomizableUI = &control;
    // With a notification the sliders would run OnUpdateSliderValue, and merely touching a control
    // would count as resizing it.
    transparencySlider->SetValueWithoutNotify(control.Control().Group().GetAlpha());
    sizeSlider->SetValueWithoutNotify(control.transform.LocalScale().x);
}

void CustomizableUIScreen::Deselect() {
    if (curretnCustomizableUI) curretnCustomizableUI->SetHighlighted(false);
    curretnCustomizableUI = nullptr;
}

// During a drag just the centre has to stay in the panel. Accept brings the edges in at the end.
bool CustomizableUIScreen::MayBeCentred(Vector2 worldPoint) const { return WorldRect(*parentPanelRect).Contains(worldPoint); }

// Edges that merely meet do not count: 0 to 10 and 10 to 20 fail because 10 < 10 is false.
static bool Overlap(const Rect& a, const Rect& b) { return a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height; }

bool CustomizableUIScreen::IsOverlapping(const CustomizableUIEditBehaviour& control) {
    // This is asked after a drag or a slider has altered a control, so the change is noted here,
    // whatever the answer is.
    isModifiedChanges = true;
    const Rect tested = WorldRect(control.Control().Area());
    // The first control in the way blinks and ends the search. The fixed areas checked below
    // refuse without a blink.
    for (const auto& other : customizableUIs) {
        if (other == &control || !other->object.IsActive() || !Overlap(WorldRect(other->Control().Area()), tested)) continue;
        other->BlinkHitArea();
        return true;
    }
    const auto isCovered = [&](const Ref<UiRect>& area) { return Overlap(WorldRect(*area), tested); };
    return isCovered(containerPanelRect) || std::ranges::any_of(fixedControls, isCovered);
}

void CustomizableUIScreen::OnUpdateSliderValue() {
    if (!curretnCustomizableUI) return;
    CustomizableUIEditBehaviour& control = *curretnCustomizableUI;
    // The slider is a factor on the default size: 1.2 with a default of (1, 1) gives a scale of
    // (1.2, 1.2).
    const Vector2 size = control.DefaultSize * sizeSlider->Value();
    control.transform.SetLocalScale({size.x, size.y, 1});
    control.Control().Group().SetAlpha(transparencySlider->Value());
    // If CheckSize refuses the new size, the control falls back to this factor, which is its
    // default size.
    control.cacheLastScaleValue = 1;
    control.Accept();
    // Each change starts the wait again, so the check comes once the sliders have rested for 0.25
    // s.
    sizeCheck.Stop();
    sizeCheck = CallAfter(0.25f, [this] { CheckSize(); });
}

void CustomizableUIScreen::CheckSize() {
    // Saving or changing the layout during the wait deselects the control, and then there is
    // nothing to check.
    if (!curretnCustomizableUI) return;
    CustomizableUIEditBehaviour& control = *curretnCustomizableUI;
    if (!IsOverlapping(control)) {
        control.cacheLastScaleValue = control.transform.LocalScale().x;
        return;
    }
    const Vector2 size = control.DefaultSize * control.cacheLastScaleValue;
    control.transform.SetLocalPosition(control.cacheLastStartPos);
    control.transform.SetLocalScale({size.x, size.y, 1});
    // Set silently, or the slider would start another check.
    sizeSlider->SetValueWithoutNotify(control.cacheLastScaleValue);
}

// ---- saving ----

void CustomizableUIScreen::OnSaveBtnOnClick() {
    if (PopupManager* box = PopupManager::instance)
        box->ShowPopup(
            this, "Do you want to save?", "Info", "Yes", "Cancel", false, [this] { Save(); }, [] {});
}

void CustomizableUIScreen::Save() {
    saveBtn->SetInteractable(false);
    isModifiedChanges = false;
    // Store fills the records that the document shares, so it must run before ToText.
    for (const auto& control : customizableUIs) control->Store();
    if (GameDataManager* data = GameDataManager::instance) {
        data->userSettings->customUIRectPosDatas = document.ToText();
        data->userSettings->MarkChanged("c_c");
        data->saveData();
    }
    // Select enables the save button only when nothing was selected, so without this the next
    // touch would leave it off.
    Deselect();
}

void CustomizableUIScreen::OnResetBtnOnClick() {
    if (PopupManager* box = PopupManager::instance)
        box->ShowPopup(
            this, "Do you want to reset?", "Info", "Yes", "Cancel", false, [this] { Reset(true); }, [] {});
}

void CustomizableUIScreen::Reset(bool canBeSaved) {
    isModifiedChanges = false;
    saveBtn->SetInteractable(false);
    // The records keep their old values until Save, so a reset can still be abandoned.
    for (const auto& control : customizableUIs) control->ResetToDefaults();
    sizeSlider->SetValueWithoutNotify(1);
    transparencySlider->SetValueWithoutNotify(1);
    if (!canBeSaved) return;
    // The defaults are not stored yet, so a reset by the player counts as an unsaved change.
    CallAfter(breath, [this] {
        isModifiedChanges = true;
        saveBtn->SetInteractable(true);
    });
}

} // namespace zento
