/*
 * Registers the throttle sound with three layers as a component.
 */
#include "game/vehicle/sound/MetalXAudioController.h"

namespace zento {

static const RegisterComponent<MetalXAudioController> metalXAudioController("MetalXAudioController");

} // namespace zento
