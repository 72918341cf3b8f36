#pragma once
#include "game/core/RaceState.h"

namespace zento {

// A race against others in that mode, with what the backend has on offer.
void StartRaceAgainstOthers(GameMode mode);

} // namespace zento
