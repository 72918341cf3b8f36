#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/Picture.h"
#include "engine/ui/UiGroup.h"
#include "game/Game.h"

namespace zento {

// How the nitrous button looks, and whether it can be pressed: with a bar in the tank, and none burning.
class NitrousButtonBehaviour : public Component {
public:
    int currentNitrousType = 0;
    void NitrousUsage(int type);
    void NitrousValueLeft(float value, int type);

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;

private:
    void Fade(float icon, float middle, float others);
    void ShowReady();
    void Grow(float factor);
    void TurnCircles(float degreesPerSecond);

    Ref<Picture> nitrousIcon, innerCircle, middleCircle, outerCircle;
    Ref<UiGroup> canvasGroup;
    Ref<SceneObject> scaled;
    float defaultStateAlphaValue = 0.3f, inUseStateAlphaValue = 0.8f;
    float circlesRotationSpeed = 30, inUseCirclesRotationSpeed = 150; // degrees a second
    float tweenDuration = 0.3f;
    float nitrousIconExtraAlpha = 0.15f;
    Vector3 localScale{1, 1, 1};
    Sequence look;
    Tween growth;
};

} // namespace zento
