#pragma once
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/Screen_Base.h"
#include "game/vehicle/controls/CustomizableUIEditBehaviour.h"

namespace zento {

// The screen where players arrange the touch controls of a race. There is one layout for steering with buttons and one for tilting the device.
// Players can move the controls and change their size and opacity.
class CustomizableUIScreen : public Screen_Base {
public:
    Event<bool> OnAnyDragAction; // true: the player touches a control; false: the player has released it
    std::vector<Ref<CustomizableUIEditBehaviour>> customizableUIs;
    std::vector<Ref<UiRect>> fixedControls; // controls of the race that can't be moved
    int inputIndex = 1;                     // TouchControls value of the layout that is being edited

    void OnUpdateSliderValue();
    void OnBtnBtnOnClick();
    void OnTiltBtnOnClick();
    void OnResetBtnOnClick();
    void OnSaveBtnOnClick();

    void Select(CustomizableUIEditBehaviour& control);
    bool IsInEditArea(Vector2 worldPoint) const;
    // Call this after a control was moved or resized. Returns true if it overlaps another control or the tools. An overlapped control blinks
    // if it can be moved.
    bool CheckOverlap(const CustomizableUIEditBehaviour& control);

    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override;
    void FirstFrame() override;
    void Describe(Fields& fields) override;

private:
    void LoadLayouts();
    void ShowLayout(); // shows the layout `inputIndex`
    void ShowLayoutAfterPopup();
    void ChangeLayout(int index); // first asks whether to save changes
    void SaveAndShowLayout();
    void DiscardAndShowLayout();
    void HighlightLayoutButton(int index);
    void Deselect();
    void Save();
    void SaveAndClose();
    void Close();
    void ResetControls();
    void ResetControlsAndAllowSaving();
    void UndoSizeIfOverlapping();

    Ref<Slider> sizeSlider, transparencySlider;
    Ref<UiRect> touchSettingHighlight;
    Ref<Label> tilt_TextTMP, button_TextTMP;
    Colour textColor;
    Ref<CustomButton> resetBtn, saveBtn, closeBtn;
    Ref<UiRect> parentPanelRect;    // the area for the controls
    Ref<UiRect> containerPanelRect; // the tools
    Ref<SceneObject> inputLayoutBtns, inputLayoutGyro;
    Ref<UiGroup> btnCanvasGrp, tiltCanvasGrp;

    UIRectDataInputUtiltity layouts;
    Ref<CustomizableUIEditBehaviour> curretnCustomizableUI; // the selected control
    bool isModifiedChanges = false;                         // true if there are unsaved changes
    RoutineHandle loading, sizeCheck;
};

} // namespace zento
