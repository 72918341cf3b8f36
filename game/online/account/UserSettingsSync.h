#pragma once
#include "game/Game.h"

namespace zento {

// Tells the backend the player's sound and steering, so that they hold on every device. `onTaken` comes with its reply.
void SendUserSettings(Action onTaken);

} // namespace zento
