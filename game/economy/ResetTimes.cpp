#include "game/economy/ResetTimes.h"

#include "engine/ui/UiTweens.h"

#include <cstdio>

namespace zento {

std::string ClockText(int seconds, bool hasHours) {
    char text[24];
    if (hasHours) std::snprintf(text, sizeof text, "%02dh:%02dm:%02ds", seconds / 3600 % 24, seconds / 60 % 60, seconds % 60);
    else std::snprintf(text, sizeof text, "%02dm:%02ds", seconds / 60 % 60, seconds % 60);
    return text;
}

void TurnRefreshIcon(UiRect& icon) {
    Tweens::StopOf(icon.transform);
    TweenTurnBy(icon.transform, {0, 0, -180}, 0.5f).Eased(Ease::Linear).Repeat(endless, Loop::Incremental);
}

void StopRefreshIcon(UiRect& icon) {
    Tweens::StopOf(icon.transform);
    icon.transform.SetLocalEuler({0, 0, 180});
}

} // namespace zento
