#pragma once
#include "engine/math/Ease.h"
#include "game/Game.h"

namespace zento {

class CustomToggle;

// The pages that greet a player on the first start, inside the login screen. They are turned by a button or a swipe.
class WelcomeScreen : public Component {
public:
    void WelcomeToZento();    // places the pages and slides them in
    void WelcomeToZentoNew(); // only slides them in
    void WelcomeToZentoOnClickNextBtn();
    void OnSwipeLeft() { Turn(1); }
    void OnSwipeRight() { Turn(-1); }
    void DetectSwipe();
    float HorizontalMoveValue() const;
    float VerticalMoveValue() const;

    void Activated() override;
    void Deactivated() override;
    void Frame() override;
    void Describe(Fields& fields) override;

private:
    void Turn(int step);
    void Finish();
    void ShowButtonText();
    void LightDot();
    UiRect* Page() const { return size_t(index) < _WelcomeImg_Rect.size() ? _WelcomeImg_Rect[size_t(index)].Get() : nullptr; }

    static constexpr Ease easeType = Ease::OutQuad;
    int index = 0;                       // of the page
    Vector2 fingerUpPos, fingerDownPos;  // where the touch began, and where it is
    bool hasPressedNext = false;         // the touch, which is no swipe then
    bool detectSwipeAfterRelease = true; // else it is followed while it moves
    float swipe_Threshold = 20;          // pixels

    Ref<UiRect> _WelcomeScreenBG_Rect, nextBtnPanel_Rect;
    std::vector<Ref<UiRect>> _WelcomeImg_Rect;
    std::vector<Ref<CustomToggle>> _WelcomeToogle_Rect; // the dots
    Ref<Label> nextBtn_Text;
};

} // namespace zento
