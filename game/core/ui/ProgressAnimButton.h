#pragma once
#include "game/core/ui/CustomButton.h"

namespace zento {

// Fills up while something goes on, and takes no input meanwhile.
class ProgressAnimButton : public CustomButton {
public:
    void ToggleFillAnim(bool toShow, const std::string& content = {});
    void ShowFilledProgress(float amountToFIll);
    Picture* GetFilledImage() const { return animImg; }

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;
    void SetInteractable(bool interactable) override;
    void Created() override;
    void Describe(Fields& fields) override;

private:
    Ref<SceneObject> animObj;
    Ref<Picture> animImg;
    std::string oldDisplayTxt;
    bool isAnimStarted = false;
};

} // namespace zento
