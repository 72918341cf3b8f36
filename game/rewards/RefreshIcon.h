#pragma once
#include "game/Game.h"

// The icon of a refresh button. It turns while the screen requests new data.
namespace zento {

void AnimateRefreshIcon(UiRect& icon); // until StopRefreshIcon is called
void StopRefreshIcon(UiRect& icon);

} // namespace zento
