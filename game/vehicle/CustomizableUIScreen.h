#pragma once
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/Screen_Base.h"
#include "game/vehicle/CustomizableUIEditBehaviour.h"

namespace zento {

// Where players place the controls of the race, for each way of steering, and choose their size and opacity.
class CustomizableUIScreen : public Screen_Base {
public:
    Event<bool> OnAnyDragAction; // a control is touched, or let go
    std::vector<Ref<CustomizableUIEditBehaviour>> customizableUIs;
    std::vector<Ref<UiRect>> fixedControls; // the race's others, which have their places
    int inputIndex = 1;                     // TouchControls; the layout that is edited

    void OnUpdateSliderValue();
    void OnBtnBtnOnClick();
    void OnTiltBtnOnClick();
    void OnResetBtnOnClick();
    void OnSaveBtnOnClick();

    void Select(CustomizableUIEditBehaviour& control);
    bool MayBeCentred(Vector2 worldPoint) const;
    bool IsOverlapping(const CustomizableUIEditBehaviour& control); // another one, one that is fixed, or the tools

    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override;
    void FirstFrame() override;
    void Describe(Fields& fields) override;

private:
    void LoadDocument();
    void ShowLayout();
    void ChooseLayout(int index);
    void ShowToggle(int index);
    void Deselect();
    void Save();
    void Reset(bool canBeSaved);
    void CheckSize();

    Ref<Slider> sizeSlider, transparencySlider;
    Ref<UiRect> touchSettingHighlight;
    Ref<Label> tilt_TextTMP, button_TextTMP;
    Colour textColor;
    Ref<CustomButton> resetBtn, saveBtn, closeBtn;
    Ref<UiRect> parentPanelRect, containerPanelRect;
    Ref<SceneObject> inputLayoutBtns, inputLayoutGyro;
    Ref<UiGroup> btnCanvasGrp, tiltCanvasGrp;

    UIRectDataInputUtiltity document;
    Ref<CustomizableUIEditBehaviour> curretnCustomizableUI;
    bool isModifiedChanges = false; // not saved yet
    RoutineHandle loading, sizeCheck;
};

} // namespace zento
