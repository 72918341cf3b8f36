#pragma once
#include "engine/time/Tween.h"
#include "game/core/ui/Screen_Base.h"
#include "game/rewards/SpinVictory_container.h"

namespace zento {

// Base class of the full-screen celebrations, for example of a new level. The screen closes when its particle effect has finished, or earlier if the
// player presses the back key.
class CelebrationScreen : public Screen_Base {
public:
    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override;
    void Describe(Fields& fields) override;

protected:
    virtual void ShowAnimation() = 0;
    virtual Sequence StartCloseAnimation() = 0;
    // Called once, after the closing animation. Derived classes store here that the player has seen the celebration.
    virtual void OnComplete() {}

    Ref<Picture> bg_Img; // the background
    Ease ease = Ease::OutBack;
    Sequence sq; // the opening or closing animation

private:
    Routine CanvasModeUpdate();
    void CompleteAnimation();

    Asset<Template> victory_ParticlePrefab;
    Celebration celebration;
    bool isClosing = false;
};

} // namespace zento
