#pragma once
#include "engine/time/Tween.h"
#include "game/core/ui/Screen_Base.h"

namespace zento {

// A popup whose body slides up from below the screen, and whose title bar unfolds.
class Screen_Base_Anim : public Screen_Base {
public:
    Ref<UiRect> _bodyRect, _titleRect;
    Ref<Label> _titleText;
    Ref<UiRect> _shineGlow_Rect;
    Ref<Picture> _shineGlow_Img;
    Ref<Button> _popupClose_Btn;
    Ease easeType = Ease::Default;       // for derived screens
    float inAnimationDuration = 0.2f;    // seconds, of each of the two steps
    float defaultPosY = 0, hidePosY = 0; // local y of the body: at rest, and below the screen
    Action _showAnimComplete;            // once

    void Created() override;
    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void Destroyed() override;
    void Describe(Fields& fields) override;

protected:
    void ShineLoop();
    void SlideOut();  // and stay open
    Sequence sq, sq1; // show or hide, and the shine

private:
    void FinishHide();
    bool isHiding = false;
    std::vector<Action> _hideAnimComplete;
};

} // namespace zento
