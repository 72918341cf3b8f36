#pragma once
#include "game/Game.h"

namespace zento {

// ZC for watching an advertisement, once in a run for each account. `zcText` counts up to the new balance; `onRewarded` comes before that.
void ShowFreeCoinsAd(const Component& owner, Ref<Label> zcText, Action onRewarded);

} // namespace zento
