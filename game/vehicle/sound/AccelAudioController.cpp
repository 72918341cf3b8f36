/*
 * Registers the throttle sound with one layer and adds its audio source and curve to the base
 * class's fields.
 */
#include "game/vehicle/sound/AccelAudioController.h"

namespace zento {

static const RegisterComponent<AccelAudioController> accelAudioController("AccelAudioController");

void AccelAudioController::Describe(Fields& fields) {
    CarSoundController::Describe(fields);
    fields("mediumAccelerationAudioSource", mediumAccelerationAudioSource)("mediumAccelCurve", mediumAccelCurve);
}

} // namespace zento
