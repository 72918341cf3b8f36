#pragma once
#include "engine/time/Tween.h"
#include "game/core/ui/Screen_Base.h"
#include "game/economy/SpinVictory_container.h"

namespace zento {

// Something the player has reached fills the screen, with an effect before it. It closes itself when that is over, or by
// the back key; either way runs the closing step once.
class CelebrationScreen : public Screen_Base {
public:
    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override;
    void Describe(Fields& fields) override;

protected:
    virtual void ShowAnimation() = 0;
    virtual Sequence CloseAnimation() = 0;
    virtual void OnComplete() {} // what was celebrated is no news any more

    Ref<Picture> bg_Img;       // the backdrop
    Ease ease = Ease::OutBack; // of what pops in
    Sequence sq;

private:
    Routine CanvasModeUpdate();
    void CompleteAnimation();

    Asset<Template> victory_ParticlePrefab;
    Celebration celebration;
    bool isClosing = false;
};

} // namespace zento
