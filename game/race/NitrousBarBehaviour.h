#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/Picture.h"
#include "game/Game.h"

namespace zento {

// The gauge of the local car's nitrous: three bars, of which one tap takes one and two taps all.
class NitrousBarBehaviour : public Component {
public:
    float fillerAmount = 0, singleAmount = 0, doubleAmount = 0; // 0 to 1, where the fills go
    float nitrousValue = 0;                                     // 0 to 90, as last shown
    int nitrousType = 0;                                        // 0 none, 1 single, 2 double use
    float oneBarReductionExtraValue = 0;                        // held back during a single use, above the last whole bar

    float FillAmountFinder(float value) const;
    void NitrousUsage(int type);
    void NitrousValueLeft(float value, int type);

    void Describe(Fields& fields) override;
    void Created() override;
    void Activated() override;
    void Deactivated() override;

private:
    enum class Look { Empty, Bars, Single, Full }; // which fills are seen
    Look ChooseAmounts(float value);
    void ShowFills(Look look);
    void HighlightUpdater(float value);
    void MaskUpdater(float value);
    void Flash(const Ref<Picture>& glow, Sequence& flash);

    Ref<Picture> filler, singleFill, doubleFill, background;
    Colour outlineFullFillColor, outlineSemiFillColor;
    Ref<UiRect> mask; // moves with the head of the fill
    Vector2 maskPosition;
    Vector3 maskRotation;
    Ref<Picture> highlight, highlightBG1, highlightBG2; // on it
    float maskXPos = 180, maskZRot = 45;
    Ref<Picture> firstBarGlowImage, secondBarGlowImage, fullBarGlowImage;
    float oneBarValue = 0.31f, twoBarValue = 0.69f; // where the bars end
    float fillerVelRef = 0;
    Sequence firstBarGlow, secondBarGlow, fullBarGlow;
};

} // namespace zento
