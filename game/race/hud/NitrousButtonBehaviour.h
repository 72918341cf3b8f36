#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/Picture.h"
#include "engine/ui/UiGroup.h"
#include "game/Game.h"

namespace zento {

// Changes the look of the nitrous button in the HUD. Disables the button while nitrous is in use and while the tank holds less than one bar.
class NitrousButtonBehaviour : public Component {
public:
    int currentNitrousType = 0; // 0: not in use, 1: single use, 2: double use

    void OnNitrousUsageChanged(int type); // called when a use of nitrous begins or ends
    void OnNitrousValueChanged(float value, int type);

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;

private:
    struct Look {
        float iconAlpha = 0, middleCircleAlpha = 0;
        float otherCirclesAlpha = 0; // of the inner and the outer circle
    };
    void FadeTo(const Look& look);
    void ShowReadyLook();
    void ScaleTo(float factor);
    void RotateCircles(float degreesPerSecond);

    Ref<Picture> nitrousIcon, innerCircle, middleCircle, outerCircle;
    Ref<UiGroup> canvasGroup;                                         // the whole button
    Ref<SceneObject> scaled;                                          // the part that grows while nitrous is in use
    float defaultStateAlphaValue = 0.3f, inUseStateAlphaValue = 0.8f; // alpha of the pictures
    float nitrousIconExtraAlpha = 0.15f;                              // added to the icon's alpha while the button can be pressed
    float circlesRotationSpeed = 30, inUseCirclesRotationSpeed = 150; // degrees per second
    float tweenDuration = 0.3f;                                       // seconds
    Vector3 localScale{1, 1, 1};                                      // scale of `scaled` when the button appeared
    Sequence fade;
    Tween scaling;
};

} // namespace zento
