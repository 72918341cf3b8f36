#pragma once
#include "game/Game.h"

// What the screens share whose contents come anew after a while.
namespace zento {

std::string ClockText(int seconds, bool hasHours); // "01h:59m:59s" or "59m:59s"; whole days are left out
void TurnRefreshIcon(UiRect& icon);                // until the answer comes
void StopRefreshIcon(UiRect& icon);

} // namespace zento
