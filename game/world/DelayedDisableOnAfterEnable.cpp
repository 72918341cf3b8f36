/*
 * Registers the component by name; its behaviour is in the header.
 */
#include "game/world/DelayedDisableOnAfterEnable.h"

namespace zento {

static const RegisterComponent<DelayedDisableOnAfterEnable> delayedDisable("DelayedDisableOnAfterEnable");

} // namespace zento
