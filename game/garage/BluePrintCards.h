#pragma once
#include "engine/time/Tween.h"
#include "game/Game.h"

namespace zento {

class CustomButton;

// A card that lies face down in its shine, until it is touched.
class BluePrintCards : public Component {
public:
    void OnClickBluePrintCard();
    void FirstFrame() override;
    void Activated() override { InAnimation(); }
    void Deactivated() override { Reset(); }
    void Destroyed() override;
    void Describe(Fields& fields) override;

private:
    void InAnimation();
    void Reset();

    Ref<UiRect> rightShine_Rect, leftShine_Rect, shine_Rect, rewardsCards_Rect, zentocards_Rect, bluePrintCards_Rect;
    Ref<Picture> rightShine_Img, leftShine_Img, topRightStar_Img, bottomLeftStar_Img, glow_Img;
    Ref<CustomButton> cardBtn_Rect;
    Sequence shineSq, shine1Sq, glowSq;
};

} // namespace zento
