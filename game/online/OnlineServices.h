#pragma once
#include "game/Game.h"
#include "game/core/ui/ScreenName.h"
#include "game/online/notifications/FireBaseInit.h"
#include "game/online/rest/NetworkManager.h"

// The online services that game/core uses. A good place to start reading:
//   rest/NetworkManager.h            sends all requests to the backend
//   startup/ScreensManagerStart.cpp  the steps from the start of the game to the main menu
//   account/                         screens for logging in, verifying and deleting an account
//   records/                         the JSON objects of the backend
//   notifications/                   push messages, links that open the game, and reminders
//   config/                          settings of this build of the game
namespace zento {

struct StartupOverride {
    // Tests and scenes for developers set this action. It then replaces all steps from the start of the game to the main menu.
    static inline Action startAction;
};

} // namespace zento
