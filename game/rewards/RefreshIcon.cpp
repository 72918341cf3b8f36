/*
 * Turns an icon by half turns that add up endlessly, until it is stopped at a fixed angle.
 */
#include "game/rewards/RefreshIcon.h"

#include "engine/ui/UiTweens.h"

namespace zento {

void AnimateRefreshIcon(UiRect& icon) {
    constexpr float halfTurnSeconds = 0.5f;
    // A second call would otherwise add a second rotation.
    Tweens::StopTweensOf(icon.transform);
    TweenRotationBy(icon.transform, {0, 0, -180}, halfTurnSeconds).Eased(Ease::Linear).Repeat(endless, Loop::Incremental);
}

void StopRefreshIcon(UiRect& icon) {
    Tweens::StopTweensOf(icon.transform);
    icon.transform.SetLocalEuler({0, 0, 180});
}

} // namespace zento
