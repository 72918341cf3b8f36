/*
 * Registers the component; its behaviour is written inline in the class.
 */
#include "game/world/effects/DelayedDisableOnAfterEnable.h"

namespace zento {

static const RegisterComponent<DelayedDisableOnAfterEnable> delayedDisable("DelayedDisableOnAfterEnable");

} // namespace zento
