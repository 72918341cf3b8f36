#pragma once
#include "engine/time/Tween.h"
#include "game/core/ui/Screen_Base.h"

namespace zento {

// Base class of animated popups. The title bar unfolds and the body slides up from below the screen. Hiding reverses the animation.
class Screen_Base_Anim : public Screen_Base {
public:
    Ref<UiRect> _bodyRect, _titleRect;
    Ref<Label> _titleText;
    Ref<UiRect> _shineGlow_Rect; // a highlight that moves across the title bar
    Ref<Picture> _shineGlow_Img; // the picture of the highlight
    Ref<Button> _popupClose_Btn;
    Ease easeType = Ease::Default;    // only for derived classes
    float inAnimationDuration = 0.2f; // seconds; the show animation has two steps of this length
    float defaultPosY = 0;            // local y of the body when the popup is open
    float hidePosY = 0;               // local y of the body when it is below the screen
    Action _showAnimComplete;         // runs once, at the end of the next show animation

    void Created() override;
    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void Destroyed() override;
    void Describe(Fields& fields) override;

protected:
    void StartShine();
    void SlideOut(); // plays the hide animation, but leaves the popup open
    Sequence sq;     // the show or hide animation
    Sequence sq1;    // the moving highlight

private:
    void FinishHide();
    bool isHiding = false;           // true during the hide animation
    std::vector<Action> hideActions; // run at the end of the hide animation
};

} // namespace zento
