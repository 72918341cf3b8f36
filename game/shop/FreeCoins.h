#pragma once
#include "game/Game.h"

namespace zento {

// Shows an advertisement, then asks the backend for the free coins that the player gets for watching it. `onAnswered` is called when the backend
// has answered, even if it refuses the coins. After that, `zcText` counts up to the new balance.
void ShowFreeCoinsAd(const Component& owner, Ref<Label> zcText, Action onAnswered);

} // namespace zento
