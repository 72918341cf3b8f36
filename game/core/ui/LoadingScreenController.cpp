/*
 * Asks the world, on creation, to keep this object across scene changes.
 */
#include "game/core/ui/LoadingScreenController.h"

namespace zento {

void LoadingScreenController::Created() { World::KeepAcrossScenes(object); }

static const RegisterComponent<LoadingScreenController> loadingScreenController("LoadingScreenController");

} // namespace zento
