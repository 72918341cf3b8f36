#pragma once
#include "game/Game.h"
#include "game/core/ClockText.h"

// What the screens share whose contents come anew after a while.
namespace zento {

void TurnRefreshIcon(UiRect& icon); // until the answer comes
void StopRefreshIcon(UiRect& icon);

} // namespace zento
