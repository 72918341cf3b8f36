#include "game/garage/BluePrintCards.h"

#include "engine/ui/UiTweens.h"
#include "game/core/ui/CustomButton.h"

namespace zento {

static const RegisterComponent<BluePrintCards> bluePrintCards("BluePrintCards");

void BluePrintCards::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("rightShine_Rect", rightShine_Rect)("leftShine_Rect", leftShine_Rect)("rightShine_Img", rightShine_Img)("leftShine_Img", leftShine_Img);
    fields("topRightStar_Img", topRightStar_Img)("bottomLeftStar_Img", bottomLeftStar_Img)("shine_Rect", shine_Rect)("glow_Img", glow_Img);
    fields("rewardsCards_Rect", rewardsCards_Rect)("zentocards_Rect", zentocards_Rect)("bluePrintCards_Rect", bluePrintCards_Rect)("cardBtn_Rect",
                                                                                                                                   cardBtn_Rect);
}

void BluePrintCards::FirstFrame() { cardBtn_Rect->onClick.Add(this, &BluePrintCards::OnClickBluePrintCard); }

// Two lights run round the card's edge, from star to star.
void BluePrintCards::InAnimation() {
    shineSq = TweenSequence(this);
    const auto both = [this](float at, const std::function<Tween(UiRect & shine, float way)>& tween) {
        shineSq.Insert(at, tween(*rightShine_Rect, 1)).Insert(at, tween(*leftShine_Rect, -1));
    };
    const auto fade = [this](float at, const Ref<Picture>& first, const Ref<Picture>& second, float to, float seconds) {
        shineSq.Insert(at, TweenAlpha(*first, to, seconds)).Insert(at, TweenAlpha(*second, to, seconds));
    };
    const auto along = [](Axis axis, float reach, float seconds) {
        return [=](UiRect& shine, float way) { return TweenAnchoredPosition(shine, axis, reach * way, seconds).Eased(Ease::Linear); };
    };
    both(0, along(Axis::Y, 370, 1));
    fade(0, rightShine_Img, leftShine_Img, 1, 0.5f);
    fade(0.8f, rightShine_Img, leftShine_Img, 0, 0.3f);
    fade(0.9f, topRightStar_Img, bottomLeftStar_Img, 1, 0.2f);
    both(0.9f, [](UiRect& shine, float) { return TweenRotation(shine.transform, {0, 0, 90}, 0.2f); });
    fade(1.1f, topRightStar_Img, bottomLeftStar_Img, 0, 0.2f);
    both(1.1f, along(Axis::X, -286, 1.2f));
    fade(1.1f, rightShine_Img, leftShine_Img, 0.5f, 0.5f);
    fade(1.9f, rightShine_Img, leftShine_Img, 0, 0.3f);
    shineSq.Repeat(endless);
}

void BluePrintCards::OnClickBluePrintCard() {
    cardBtn_Rect->SetInteractable(false);
    constexpr float turn = 0.15f, fade = 0.3f;
    glowSq = TweenSequence(this);
    glowSq.Insert(0, TweenScale(zentocards_Rect->transform, Axis::X, 0, turn));
    glowSq.Insert(0.13f, TweenScale(rewardsCards_Rect->transform, Axis::X, 1, turn)).Insert(0.13f, TweenScale(bluePrintCards_Rect->transform, 0.9f, turn));
    glowSq.Insert(0.3f, TweenScale(bluePrintCards_Rect->transform, 1, turn));
    constexpr float turned = 0.45f;
    glowSq.Insert(turned, TweenAlpha(*glow_Img, 1, fade)).Insert(turned + fade, TweenAlpha(*glow_Img, 0, fade));
    glowSq.Then([this] {
        constexpr Vector2 end{278, 252};
        shine1Sq = TweenSequence(this);
        shine1Sq.Append(TweenAnchoredPosition(*shine_Rect, end, 1)).Wait(3).Repeat(endless);
    });
}

void BluePrintCards::Reset() {
    Destroyed();
    zentocards_Rect->transform.SetLocalScale(1);
    rewardsCards_Rect->transform.SetLocalScale({0, 1, 1});
    for (const auto& shine : {rightShine_Rect, leftShine_Rect}) {
        shine->SetAnchoredPosition({});
        shine->transform.SetLocalEuler({});
    }
    for (const auto& shine : {rightShine_Img, leftShine_Img}) shine->SetAlpha(1);
    glow_Img->SetAlpha(0);
    cardBtn_Rect->SetInteractable(true);
}

void BluePrintCards::Destroyed() {
    for (Sequence* sequence : {&shineSq, &shine1Sq, &glowSq}) sequence->Stop();
}

} // namespace zento
