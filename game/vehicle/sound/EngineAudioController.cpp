/*
 * Supplies the controllers that have three layers, and derives clipsValue from the car's speed
 * instead of its throttle. In each frame, the reduction for a released throttle moves by a step,
 * the reduced speed is divided by the car's speed limit, and SetClipsValue applies the result to
 * the three curves.
 */
#include "game/vehicle/sound/EngineAudioController.h"

#include "engine/time/Time.h"
#include "game/core/GameManager.h"
#include "game/vehicle/CarControl.h"

namespace zento {

static const RegisterComponent<EngineAudioController> engineAudioController("EngineAudioController");

void LayeredSoundController::Describe(Fields& fields) {
    CarSoundController::Describe(fields);
    fields("lowAccelerationAudioSource", lowAccelerationAudioSource)("lowAccelCurve", lowAccelCurve);
    fields("mediumAccelerationAudioSource", mediumAccelerationAudioSource)("mediumAccelCurve", mediumAccelCurve);
    fields("highAccelerationAudioSource", highAccelerationAudioSource)("highAccelCurve", highAccelCurve);
}

std::vector<CarSoundLayer> LayeredSoundController::Layers() {
    // The layers hold references to these members, so the list must not outlive the controller.
    return {{lowAccelerationAudioSource, lowAccelCurve}, {mediumAccelerationAudioSource, mediumAccelCurve}, {highAccelerationAudioSource, highAccelCurve}};
}

void EngineAudioController::Describe(Fields& fields) {
    LayeredSoundController::Describe(fields);
    fields("deccelerationSoundReducePercent", deccelerationSoundReducePercent)("deccelerationSoundReducePercentFactor", deccelerationSoundReducePercentFactor);
}

void EngineAudioController::Frame() {
    const GameManager* game = GameManager::instance;
    if (!game || !game->carControl) return;
    const CarControl& car = *game->carControl;
    const float change = deccelerationSoundReducePercentFactor * Time::Delta();
    if (car.accel != 0 && currentDeccelerationPercent > 0) currentDeccelerationPercent -= change;
    // At the default 0.1 per second, the reduction needs about 3 s to reach 0.3.
    if (car.accel == 0 && currentDeccelerationPercent < deccelerationSoundReducePercent) currentDeccelerationPercent += change;
    const float speedLimit = car.carSetting.LimitForwardSpeed;
    // Speed 50, limit 100 and reduction 0.3 give 0.35. Without a limit, the result is 0, which the
    // clamp raises to 0.2.
    const float engineSpeed = speedLimit > 0 ? car.speed * (1 - currentDeccelerationPercent) / speedLimit : 0;
    SetClipsValue(Clamp(engineSpeed, 0.2f, 1.0f));
}

} // namespace zento
