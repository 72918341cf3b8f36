/*
 * Runs a celebration from its opening to the return to the previous screen. Show starts the
 * opening animation and the particle effect together. The end of the effect and the back key both
 * lead to CompleteAnimation, which plays the closing animation, calls OnComplete and then leaves
 * the screen.
 */
#include "game/rewards/CelebrationScreen.h"

#include "engine/ui/Picture.h"
#include "game/core/ui/ScreensManager.h"

namespace zento {

void CelebrationScreen::Show() {
    constexpr int firstEffect = 1;
    // Without this, a screen shown for the second time would ignore each attempt to close it.
    isClosing = false;
    object.MoveToFront(); // above screens that were loaded after this one
    Screen_Base::Show();
    ShowAnimation();
    celebration.Play(victory_ParticlePrefab, object, firstEffect);
    StartRoutine(CanvasModeUpdate());
}

// Closes the screen when the particle effect has finished.
Routine CelebrationScreen::CanvasModeUpdate() {
    const auto hasEffectFinished = [this] { return !celebration.IsPlaying(); };
    co_await Until(hasEffectFinished);
    CompleteAnimation();
}

void CelebrationScreen::CompleteAnimation() {
    // The effect can end after the back key was pressed. The second call must not restart the
    // closing animation, or OnComplete could come late or twice.
    if (isClosing) return;
    isClosing = true;
    // The opening animation may still be running and would work against the closing one.
    sq.Stop();
    sq = StartCloseAnimation();
    sq.Then([this] {
        OnComplete();
        ScreensManager::instance->ShowPreviousScreen();
    });
}

void CelebrationScreen::DeviceBack() { CompleteAnimation(); }

void CelebrationScreen::Hide(Action OnAnimComplete) {
    sq.Stop();
    celebration.End();
    Screen_Base::Hide(std::move(OnAnimComplete));
}

void CelebrationScreen::Describe(Fields& fields) {
    Screen_Base::Describe(fields);
    fields("bg_Img", bg_Img)("ease", ease)("victory_ParticlePrefab", victory_ParticlePrefab);
}

} // namespace zento
