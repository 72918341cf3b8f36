#pragma once
#include "game/Game.h"
#include "game/online/records/ResponseData.h"

namespace zento {

// Tells the backend the player's sound and steering, so that they hold on every device. `onTaken` comes with its reply, or at
// once when nobody is logged in.
void SendUserSettings(Action onTaken);

// Takes over what the backend answered to "get_gamesettings": those settings, and the texts that come with them. A refusal
// changes nothing, and is asked again with the next dashboard.
void KeepUserSettings(const ResponseData& reply);

} // namespace zento
