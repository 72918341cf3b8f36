/*
 * Runs a celebration from opening to closing, while derived screens supply the animations. Show
 * starts the effect and a routine that waits for its end; that routine and the back key both lead
 * to CompleteAnimation, which then returns to the previous screen.
 */
#include "game/economy/CelebrationScreen.h"

#include "engine/ui/Picture.h"
#include "game/core/ui/ScreensManager.h"

namespace zento {

void CelebrationScreen::Show() {
    isClosing = false;
    object.MoveToFront(); // also over screens that were loaded later
    Screen_Base::Show();
    ShowAnimation();
    celebration.Play(victory_ParticlePrefab, object, 1);
    // Started after Play, or the routine could find nothing playing and close the screen at once.
    StartRoutine(CanvasModeUpdate());
}

Routine CelebrationScreen::CanvasModeUpdate() {
    const auto isOver = [this] { return !celebration.IsPlaying(); };
    co_await Until(isOver);
    CompleteAnimation();
}

void CelebrationScreen::CompleteAnimation() {
    // Back key and routine may both arrive here; the later one finds the flag set.
    if (std::exchange(isClosing, true)) return;
    sq.Stop();
    sq = CloseAnimation();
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
