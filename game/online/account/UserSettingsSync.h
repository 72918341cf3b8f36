#pragma once
#include "game/Game.h"
#include "game/online/records/ResponseData.h"

namespace zento {

// Tells the backend what the player has changed of sound and steering, so that it holds on every device. What fails is sent
// with the next dashboard. Only who passes `onTaken` waits for it, and may try again; it is called at once when there is nothing
// to tell, or nobody logged in.
void UpdateUserGameSettings(Action onTaken = {});

// Takes over what the backend answered to "get_gamesettings", which was asked when it had heard of so many changes by the player:
// the settings that he has not changed since, and the texts that come with them. False: it was refused, changes nothing,
// and is asked again with the next dashboard.
bool StoreUserSettings(const ResponseData& reply, int sentChanges);

} // namespace zento
