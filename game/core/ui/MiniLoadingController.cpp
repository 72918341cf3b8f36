#include "game/core/ui/MiniLoadingController.h"

#include "engine/data/Log.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/Ui.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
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
    const auto fade = [&](size_t dot, float start, float alpha, float seconds) {
        if (Picture* picture = miniLoadingBar_Image[dot]) sq.Insert(start, TweenAlpha(*picture, alpha, seconds));
    };
    for (size_t dot = 0; dot < dotCount; ++dot) {
        fade(dot, 0, 0, 0);
        const bool isInner = dot == 1 || dot == 2;
        fade(dot, isInner ? fadeSeconds : 2 * fadeSeconds, 1, fadeSeconds);
        fade(dot, 3 * fadeSeconds, 0, fadeSeconds);
    }
    sq.Repeat(endless).InRealTime(); // also over a paused race
}

void MiniLoadingController::Hide(Action OnAnimComplete) {
    sq.Stop();
    Screen_Base::Hide(std::move(OnAnimComplete));
}

// Where the back key leaves meanwhile, the arrow or cross below does, too.
void MiniLoadingController::OnPointerClick(PointerEvent& event) {
    const auto* screen = FindScreen<Screen_Base>(ScreensManager::instance->currentScreen);
    const bool isOnTour = GameDataManager::instance && !GameDataManager::instance->playerData->_isOnBoardingComplete;
    if (!screen || !ScreensManager::instance->CanLeaveWhileLoading() || isOnTour) return;
    const auto isWayBack = [screen](const SceneObject* below) { return (below->name == "Back" || below->name == "Close") && below->IsChildOf(screen->object); };
    for (const SceneObject* below : Ui::ObjectsAt(event.position))
        if (Button* way = isWayBack(below) ? below->Get<Button>() : nullptr) return way->Click(); // a chat's leads to the list
}

void MiniLoadingController::Destroyed() { sq.Stop(); }

void MiniLoadingController::Describe(Fields& fields) {
    Screen_Base::Describe(fields);
    fields("miniLoadingBar_Image", miniLoadingBar_Image);
}

static const RegisterComponent<MiniLoadingController> miniLoadingController("MiniLoadingController");

} // namespace zento
