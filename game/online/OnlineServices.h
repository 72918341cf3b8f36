#pragma once
#include "game/Game.h"
#include "game/core/ui/ScreenName.h"
#include "game/online/notifications/FireBaseInit.h"
#include "game/online/rest/NetworkManager.h"

// What the core calls of the online services. While one is missing, its `instance` or hook is none.
namespace zento {

// In place of the way to the main menu, for scenes of another kind: the screens are there, under the loading overlay.
struct StartupOverride {
    static inline Action startAction;
};

} // namespace zento
