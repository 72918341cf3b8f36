#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/Picture.h"
#include "game/Game.h"

namespace zento {

// The gauge in the HUD that shows how much nitrous the local car has. It consists of three bars. A single use of nitrous takes one bar, a
// double use takes all three. CarNitrous reports every change through its events.
class NitrousBarBehaviour : public Component {
public:
    float fillerAmount = 0, singleAmount = 0, doubleAmount = 0; // the target length of each fill picture, as a fraction of the gauge
    float nitrousValue = 0;                                     // content of the tank when the gauge was last updated, 0 to 90
    int nitrousType = 0;                                        // the current use of nitrous. 0: not in use, 1: single use, 2: double use
    // Content above the last whole bar when a single use began. It is hidden during that use, so that the gauge shows whole bars draining.
    float oneBarReductionExtraValue = 0;

    float FillAmountFinder(float value) const; // converts the content of the tank into a fraction of the gauge
    void OnNitrousUsageChanged(int type);      // called when a use of nitrous begins or ends
    void OnNitrousValueChanged(float value, int type);

    void Describe(Fields& fields) override;
    void Created() override;
    void Activated() override;
    void Deactivated() override;

private:
    // Each state shows different fill pictures.
    enum class GaugeState { LessThanOneBar, WholeBars, SingleUse, FullOrDoubleUse };
    GaugeState StateFor(float value) const;
    void UpdateFillAmounts(GaugeState state, float value);
    void ShowFills(GaugeState state);
    void HighlightUpdater(float value); // updates the glow
    void MaskUpdater(float value);      // moves the glow to the end of the fill
    void Flash(const Ref<Picture>& glow, Sequence& flash);

    Ref<Picture> filler;                               // the content while the tank recharges
    Ref<Picture> singleFill;                           // the whole bars in the tank
    Ref<Picture> doubleFill;                           // a full tank, or the content during a double use
    Ref<Picture> background;                           // the outline of the gauge
    Colour outlineFullFillColor, outlineSemiFillColor; // colour of the outline for a full tank and otherwise

    // ---- the glow at the end of the fill, visible while nitrous is in use ----
    Ref<UiRect> mask;                                   // moves along the gauge with the end of the fill
    Vector2 maskPosition;                               // position in the template
    Vector3 maskRotation;                               // rotation in the template, in degrees
    Ref<Picture> highlight, highlightBG1, highlightBG2; // a flickering glow and two rotating rays
    float maskXPos = 180;                               // half the distance that the mask moves
    float maskZRot = 45;                                // degrees that the mask is tilted at either end

    // ---- flashes when a bar becomes full ----
    Ref<Picture> firstBarGlowImage, secondBarGlowImage, fullBarGlowImage;
    Sequence firstBarGlow, secondBarGlow, fullBarGlow;

    float oneBarValue = 0.31f, twoBarValue = 0.69f; // where the first and the second bar end, as a fraction of the gauge
    float fillerVelRef = 0;                         // speed at which `filler` is changing; kept for SmoothDamp
};

} // namespace zento
