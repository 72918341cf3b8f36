#pragma once
#include "game/economy/CelebrationScreen.h"

namespace zento {

// The premium pass has come: a badge under turning rays, and three stars.
class PremiumPassRewardScreen : public CelebrationScreen {
public:
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override {} // it is over soon
    void Describe(Fields& fields) override;

protected:
    void ShowAnimation() override;
    Sequence CloseAnimation() override;

private:
    std::vector<Ref<Picture>> Stars() const { return {starCenter, starLeft, starRight}; } // as they appear

    Sequence star_Sq;
    Ref<UiRect> premiumPassContent_Rect, textContent_Rect, godRays_Rect;
    Ref<Picture> premiumPassLogo_Img, glow_Img, godRays_Img, starCenter, starLeft, starRight;
    Ref<Label> ppText, successText;
};

} // namespace zento
