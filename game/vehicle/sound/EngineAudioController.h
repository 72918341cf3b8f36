#pragma once
#include "game/vehicle/sound/CarSoundController.h"

namespace zento {

// Base class of the controllers with three engine sounds: for low, medium and high engine speed.
class LayeredSoundController : public CarSoundController {
public:
    Ref<AudioSource> lowAccelerationAudioSource, mediumAccelerationAudioSource, highAccelerationAudioSource;
    Curve lowAccelCurve, mediumAccelCurve, highAccelCurve;

    void Describe(Fields& fields) override;

protected:
    std::vector<CarSoundLayer> Layers() override;
};

// Plays three engine sounds that follow the speed of the local player's car. While the throttle is released, the engine sounds slower.
class EngineAudioController : public LayeredSoundController {
public:
    float deccelerationSoundReducePercent = 0.3f;       // maximum reduction while the throttle is released, as a fraction
    float currentDeccelerationPercent = 0;              // current reduction
    float deccelerationSoundReducePercentFactor = 0.1f; // change of the reduction per second

    void Describe(Fields& fields) override;
    void FirstFrame() override { RestartWhenAudioIsReconfigured(); }
    void Frame() override;
};

} // namespace zento
