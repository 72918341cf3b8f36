/*
 * Runs the animations of a card in three sequences. Activation starts the endless light around the
 * edge; a click turns the card from back to front by its width, flashes the glow, and then starts
 * the endless reflection. Deactivation stops all three and lays the card face down, so each
 * activation begins from the same state. Positions and times are fixed numbers, and the parts of a
 * sequence are placed by start time, so changing one duration means checking the starts that
 * follow it.
 */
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

// Each light moves along a long edge of the card, turns at the corner, and moves on along a short edge.
void BluePrintCards::InAnimation() {
    // One round lasts 2.3 seconds: the long edge from 0 to 1, the corner from 0.9 to 1.1, and the
    // short edge from 1.1 to 2.3.
    shineSq = TweenSequence(this);
    AddShineMove(0, Axis::Y, 370, 1);
    AddShineFade(0, 1, 0.5f);
    // Dark at 0.8 + 0.3 = 1.1, just when the turn at the corner is done and the short edge begins.
    AddShineFade(0.8f, 0, 0.3f);

    constexpr Vector3 quarterTurn{0, 0, 90};
    // The stars light up while the lights turn, and fade from 1.1 on.
    AddStarFade(0.9f, 1, 0.2f);
    shineSq.Insert(0.9f, TweenRotation(rightShine_Rect->transform, quarterTurn, 0.2f));
    shineSq.Insert(0.9f, TweenRotation(leftShine_Rect->transform, quarterTurn, 0.2f));
    AddStarFade(1.1f, 0, 0.2f);

    AddShineMove(1.1f, Axis::X, -286, 1.2f);
    AddShineFade(1.1f, 0.5f, 0.5f);
    // The lights are dark at 2.2, before the round ends at 2.3, so the jump back to the start
    // isn't seen.
    AddShineFade(1.9f, 0, 0.3f);
    shineSq.Repeat(endless);
}

// Moves the right light by this distance, and the left one in the opposite direction.
void BluePrintCards::AddShineMove(float startTime, Axis axis, float distance, float duration) {
    shineSq.Insert(startTime, TweenAnchoredPosition(*rightShine_Rect, axis, distance, duration).Eased(Ease::Linear));
    // The opposite sign keeps the two lights on opposite sides of the card.
    shineSq.Insert(startTime, TweenAnchoredPosition(*leftShine_Rect, axis, -distance, duration).Eased(Ease::Linear));
}

void BluePrintCards::AddShineFade(float startTime, float alpha, float duration) {
    shineSq.Insert(startTime, TweenAlpha(*rightShine_Img, alpha, duration));
    shineSq.Insert(startTime, TweenAlpha(*leftShine_Img, alpha, duration));
}

void BluePrintCards::AddStarFade(float startTime, float alpha, float duration) {
    shineSq.Insert(startTime, TweenAlpha(*topRightStar_Img, alpha, duration));
    shineSq.Insert(startTime, TweenAlpha(*bottomLeftStar_Img, alpha, duration));
}

void BluePrintCards::OnClickBluePrintCard() {
    // One click turns the card; only Reset makes the button work again.
    cardBtn_Rect->SetInteractable(false);

    // Make the back narrower until it disappears, and then the front wider.
    constexpr float turnDuration = 0.15f;
    glowSq = TweenSequence(this);
    glowSq.Insert(0, TweenScale(zentocards_Rect->transform, Axis::X, 0, turnDuration));
    // The back is gone at 0.15 and the front starts at 0.13, so they overlap for 0.02 seconds and
    // there is no empty moment between them.
    glowSq.Insert(0.13f, TweenScale(rewardsCards_Rect->transform, Axis::X, 1, turnDuration));
    // The whole card shrinks to 0.9 during the turn and is back at full size at 0.45, when the
    // glow begins.
    glowSq.Insert(0.13f, TweenScale(bluePrintCards_Rect->transform, 0.9f, turnDuration));
    glowSq.Insert(0.3f, TweenScale(bluePrintCards_Rect->transform, 1, turnDuration));

    constexpr float glowTime = 0.45f;
    constexpr float fadeDuration = 0.3f;
    glowSq.Insert(glowTime, TweenAlpha(*glow_Img, 1, fadeDuration));
    glowSq.Insert(glowTime + fadeDuration, TweenAlpha(*glow_Img, 0, fadeDuration));
    // The glow rises until 0.75 and is gone at 1.05; the reflection starts after that.
    glowSq.Then([this] { StartReflectionLoop(); });
}

void BluePrintCards::StartReflectionLoop() {
    constexpr Vector2 endPosition{278, 252};
    shine1Sq = TweenSequence(this);
    // One second of movement and three of rest make a round of 4 seconds.
    shine1Sq.Append(TweenAnchoredPosition(*shine_Rect, endPosition, 1)).Wait(3).Repeat(endless);
}

// Turns the card face down again.
void BluePrintCards::Reset() {
    // Comes first, since a tween that still ran would change the values set below.
    StopAnimations();
    zentocards_Rect->transform.SetLocalScale(1);
    // A width of 0 hides the front, and the turn widens it from there.
    rewardsCards_Rect->transform.SetLocalScale({0, 1, 1});
    for (const auto& shine : {rightShine_Rect, leftShine_Rect}) {
        shine->SetAnchoredPosition({});
        shine->transform.SetLocalEuler({});
    }
    rightShine_Img->SetAlpha(1);
    leftShine_Img->SetAlpha(1);
    glow_Img->SetAlpha(0);
    cardBtn_Rect->SetInteractable(true);
}

void BluePrintCards::StopAnimations() {
    // Each sequence of the card has to be stopped here, as both Reset and Destroyed rely on it,
    // and two of them never end by themselves.
    shineSq.Stop();
    shine1Sq.Stop();
    glowSq.Stop();
}

} // namespace zento
