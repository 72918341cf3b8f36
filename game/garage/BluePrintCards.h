#pragma once
#include "engine/time/Tween.h"
#include "game/Game.h"

namespace zento {

class CustomButton;

// A blueprint card that lies face down. Two lights move around its edge until the player turns it over.
class BluePrintCards : public Component {
public:
    void OnClickBluePrintCard();
    void FirstFrame() override;
    void Activated() override { InAnimation(); }
    void Deactivated() override { Reset(); }
    void Destroyed() override { StopAnimations(); }
    void Describe(Fields& fields) override;

private:
    void InAnimation();
    void AddShineMove(float startTime, Axis axis, float distance, float duration);
    void AddShineFade(float startTime, float alpha, float duration);
    void AddStarFade(float startTime, float alpha, float duration);
    void StartReflectionLoop();
    void Reset();
    void StopAnimations();

    Ref<CustomButton> cardBtn_Rect;  // turns the card over
    Ref<UiRect> bluePrintCards_Rect; // contains both sides of the card
    Ref<UiRect> zentocards_Rect;     // the back of the card
    Ref<UiRect> rewardsCards_Rect;   // the front of the card
    Ref<UiRect> shine_Rect;          // reflection on the front
    Ref<Picture> glow_Img;           // flashes when the card has been turned

    // The lights that move around the edge, and the stars that flash in two corners.
    Ref<UiRect> rightShine_Rect, leftShine_Rect;
    Ref<Picture> rightShine_Img, leftShine_Img;
    Ref<Picture> topRightStar_Img, bottomLeftStar_Img;

    Sequence shineSq;  // moves the lights
    Sequence glowSq;   // turns the card
    Sequence shine1Sq; // moves the reflection
};

} // namespace zento
