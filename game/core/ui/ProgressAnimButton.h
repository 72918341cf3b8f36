#pragma once
#include "game/core/ui/CustomButton.h"

namespace zento {

// A button that can turn into a progress bar. It can't be clicked while it shows progress.
class ProgressAnimButton : public CustomButton {
public:
    void ToggleFillAnim(bool toShow, const std::string& content = {}); // `content`: caption of the progress bar; if empty, it stays the same
    void ShowFilledProgress(float amountToFIll);                       // 0 to 1
    Picture* GetFilledImage() const { return animImg; }

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;
    void SetInteractable(bool interactable) override;
    void Created() override;
    void Describe(Fields& fields) override;

private:
    void ShowProgressCaption(const std::string& caption);
    void RestoreCaption();
    Ref<SceneObject> animObj;   // the progress bar
    Ref<Picture> animImg;       // the picture that fills up; if null, the one on `animObj` is used
    std::string oldDisplayTxt;  // caption of the button, while the progress bar has another one
    bool isAnimStarted = false; // true while progress is shown
};

} // namespace zento
