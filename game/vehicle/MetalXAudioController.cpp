/*
 * Registers the sound component by name; its Frame is inline in the header.
 */
#include "game/vehicle/MetalXAudioController.h"

namespace zento {

static const RegisterComponent<MetalXAudioController> metalXAudioController("MetalXAudioController");

} // namespace zento
