#pragma once
#include "game/core/RaceState.h"

namespace zento {

// From a menu to the grid: asks the backend for a race, loads its track and puts the cars there.
void StartSinglePlayerRace(SinglePlayerMode mode);

// The second half: for a race that is set up.
void LoadSinglePlayerRace();

} // namespace zento
