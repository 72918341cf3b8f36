#pragma once
#include "game/Game.h"
#include "game/online/records/ResponseData.h"

// The backend stores the player's settings for sound and controls, so that they are the same on all of the player's devices.
namespace zento {

// Sends the settings that the player has changed on this device. `onStored` is called when the backend has stored them, and at once if there
// is nothing to send. If the request fails, a caller with `onStored` gets a message box with RETRY. Without `onStored`, the settings are sent
// again when the main menu is loaded the next time.
void UpdateUserGameSettings(Action onStored = {});

// Applies the reply to "get_gamesettings": the player's settings, and texts such as the race commentary. `sentChanges` is the value of
// UserSettings::sentChanges when the request was sent. Settings that the player has changed since then stay as they are. Returns false if
// the backend has refused the request.
bool StoreUserSettings(const ResponseData& reply, int sentChanges);

} // namespace zento
