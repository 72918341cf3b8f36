#include "game/core/ui/MiniLoadingController.h"

#include "engine/data/Log.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/Ui.h"
#include "engine/ui/UiTweens.h"
#include "game/core/ui/AtRest.h"
#include "game/core/ui/ScreensManager.h"

#include <algorithm>

namespace zento {

void MiniLoadingController::Show() {
    constexpr size_t dotCount = 4;
    constexpr float fadeSeconds = 0.3f;
    Screen_Base::Show();
    sq.Stop();
    if (miniLoadingBar_Image.size() < dotCount) {
        LogError(object.Path(), ": the small loading overlay needs four dots.");
        return;
    }
    sq = TweenSequence(this);
    const auto addFade = [this](size_t dot, float startSeconds, float alpha, float durationSeconds) {
        if (Picture* picture = miniLoadingBar_Image[dot]) sq.Insert(startSeconds, TweenAlpha(*picture, alpha, durationSeconds));
    };
    // The inner dots appear first, then the outer dots. In the end, all dots disappear together.
    for (size_t dot = 0; dot < dotCount; ++dot) {
        const bool isInner = dot == 1 || dot == 2;
        addFade(dot, 0, 0, 0);
        addFade(dot, isInner ? fadeSeconds : 2 * fadeSeconds, 1, fadeSeconds);
        addFade(dot, 3 * fadeSeconds, 0, fadeSeconds);
    }
    sq.Repeat(endless).InRealTime(); // the race can be paused while the overlay is visible
}

void MiniLoadingController::Hide(Action OnAnimComplete) {
    sq.Stop();
    Screen_Base::Hide(std::move(OnAnimComplete));
}

// The overlay blocks all clicks on the screen behind it. If the back key works at the moment, back and close buttons must work, too.
void MiniLoadingController::OnPointerClick(PointerEvent& event) {
    const auto* screen = FindScreen<Screen_Base>(ScreensManager::instance->currentScreen);
    if (!screen || !ScreensManager::instance->CanLeaveWhileLoading() || IsOnboarding()) return;
    for (const SceneObject* objectBelow : Ui::ObjectsAt(event.position)) {
        const bool leadsBack = objectBelow->name == "Back" || objectBelow->name == "Close";
        if (!leadsBack || !objectBelow->IsChildOf(screen->object)) continue;
        if (Button* button = objectBelow->Get<Button>()) {
            button->Click();
            return;
        }
    }
}

void MiniLoadingController::Destroyed() { sq.Stop(); }

void MiniLoadingController::Describe(Fields& fields) {
    Screen_Base::Describe(fields);
    fields("miniLoadingBar_Image", miniLoadingBar_Image);
}

static const RegisterComponent<MiniLoadingController> miniLoadingController("MiniLoadingController");

} // namespace zento
