#pragma once
#include "game/rewards/CelebrationScreen.h"

namespace zento {

// Celebrates that the player has bought the premium pass.
class PremiumPassRewardScreen : public CelebrationScreen {
public:
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override {} // the screen soon closes by itself
    void Describe(Fields& fields) override;

protected:
    void ShowAnimation() override;
    Sequence StartCloseAnimation() override;

private:
    void StartStarAnimation();
    std::vector<Ref<Picture>> Stars() const { return {starCenter, starLeft, starRight}; } // in the order in which they appear

    Sequence star_Sq;
    Ref<UiRect> premiumPassContent_Rect, textContent_Rect, godRays_Rect;
    Ref<Picture> premiumPassLogo_Img, glow_Img, godRays_Img, starCenter, starLeft, starRight;
    Ref<Label> ppText, successText;
};

} // namespace zento
