/*
 * Turns a refresh icon by half a turn every 0.5 seconds until it is stopped, then sets it to a
 * fixed angle.
 */
#include "game/economy/ResetTimes.h"

#include "engine/ui/UiTweens.h"

namespace zento {

void TurnRefreshIcon(UiRect& icon) {
    // Keeps a repeated call from adding a second turn to the first.
    Tweens::StopTweensOf(icon.transform);
    TweenRotationBy(icon.transform, {0, 0, -180}, 0.5f).Eased(Ease::Linear).Repeat(endless, Loop::Incremental);
}

void StopRefreshIcon(UiRect& icon) {
    Tweens::StopTweensOf(icon.transform);
    icon.transform.SetLocalEuler({0, 0, 180});
}

} // namespace zento
