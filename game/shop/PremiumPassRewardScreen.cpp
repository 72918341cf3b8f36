/*
 * Plays the opening and closing animations of a celebration. The opening first puts all parts into
 * their start state, then grows the content, slides and fades in the texts, and lets the stars
 * land one by one. The stars have their own sequence and the rays turn in an endless tween outside
 * `sq`, so Hide has to stop both itself before the base class takes over.
 */
#include "game/shop/PremiumPassRewardScreen.h"

#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"

namespace zento {

static const RegisterComponent<PremiumPassRewardScreen> premiumPassReward("PremiumPassRewardScreen");

void PremiumPassRewardScreen::ShowAnimation() {
    constexpr float backgroundAlpha = 0.9f, growSeconds = 0.3f, textFadeSeconds = 0.2f, textSlideSeconds = 0.5f;
    // StartCloseAnimation leaves these pictures and texts at alpha 0, so each showing has to set
    // the start values again.
    bg_Img->SetAlpha(backgroundAlpha);
    for (const Ref<Picture>& picture : {premiumPassLogo_Img, glow_Img, godRays_Img}) picture->SetAlpha(1);
    for (const Ref<Label>& text : {ppText, successText}) text->SetAlpha(0);
    textContent_Rect->SetAnchoredPosition({textContent_Rect->AnchoredPosition().x, -300});
    premiumPassContent_Rect->transform.SetLocalScale(0);
    godRays_Rect->transform.SetLocalEuler({});
    godRays_Rect->transform.SetLocalScale(0);

    sq = TweenSequence(this);
    sq.Insert(0, TweenScale(premiumPassContent_Rect->transform, 1, growSeconds));
    sq.Insert(0, TweenAnchoredPosition(*textContent_Rect, Axis::Y, -190, textSlideSeconds));
    for (const Ref<Label>& text : {ppText, successText}) sq.Insert(0, TweenAlpha(*text, 1, textFadeSeconds));
    sq.Insert(0, TweenScale(godRays_Rect->transform, 1, growSeconds));
    // Each round turns the rays by half a circle in 5 seconds. Incremental starts a round where
    // the last one ended, so they turn on without jumping back.
    TweenRotationBy(godRays_Rect->transform, {0, 0, -180}, 5).Eased(Ease::Linear).Repeat(endless, Loop::Incremental);
    StartStarAnimation();
}

// Makes the stars appear one after the other.
void PremiumPassRewardScreen::StartStarAnimation() {
    constexpr float starSeconds = 0.3f, fadeSeconds = 0.1f;
    // The three stars start at 0.5, 0.8 and 1.1 seconds, each when the one before has landed, and
    // the last one lands at 1.4. A star is fully visible after 0.1 seconds, while it is still
    // shrinking from three times its size.
    float startTime = 0.5f;
    star_Sq = TweenSequence(this);
    for (const Ref<Picture>& star : Stars()) {
        star->SetAlpha(0);
        star->transform.SetLocalScale(3);
        star_Sq.Insert(startTime, TweenAlpha(*star, 1, fadeSeconds));
        star_Sq.Insert(startTime, TweenScale(star->transform, 1, starSeconds).Eased(Ease::OutBack));
        startTime += starSeconds;
    }
}

Sequence PremiumPassRewardScreen::StartCloseAnimation() {
    constexpr float backgroundSeconds = 0.5f, contentSeconds = 0.3f;
    // Jump to the end of the star animation first. Otherwise stars that are still appearing would
    // work against the fade below, which changes the same alpha.
    star_Sq.Complete();
    Sequence close = TweenSequence(this);
    close.Insert(0, TweenAlpha(*bg_Img, 0, backgroundSeconds));
    for (const Ref<Picture>& picture : {premiumPassLogo_Img, glow_Img, godRays_Img, starCenter, starLeft, starRight})
        close.Insert(0, TweenAlpha(*picture, 0, contentSeconds));
    for (const Ref<Label>& text : {ppText, successText}) close.Insert(0, TweenAlpha(*text, 0, contentSeconds));
    return close;
}

void PremiumPassRewardScreen::Hide(Action OnAnimComplete) {
    star_Sq.Stop();
    if (godRays_Rect) Tweens::StopTweensOf(godRays_Rect->transform);
    CelebrationScreen::Hide(std::move(OnAnimComplete));
}

void PremiumPassRewardScreen::Describe(Fields& fields) {
    CelebrationScreen::Describe(fields);
    fields("premiumPassContent_Rect", premiumPassContent_Rect)("textContent_Rect", textContent_Rect)("godRays_Rect", godRays_Rect);
    fields("premiumPassLogo_Img", premiumPassLogo_Img)("glow_Img", glow_Img)("godRays_Img", godRays_Img)("starCenter_Rect_Img", starCenter);
    fields("starLeft_Img", starLeft)("starRight_Img", starRight)("ppText", ppText)("successText", successText);
}

} // namespace zento
