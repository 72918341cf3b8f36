#pragma once
#include "game/vehicle/CarSoundController.h"

namespace zento {

// Three loops for low, medium and high revolutions.
class LayeredSoundController : public CarSoundController {
public:
    Ref<AudioSource> lowAccelerationAudioSource, mediumAccelerationAudioSource, highAccelerationAudioSource;
    Curve lowAccelCurve, mediumAccelCurve, highAccelCurve; // over 0.2 to 1

    void Describe(Fields& fields) override;

protected:
    std::vector<CarSoundLayer> Layers() override;
};

// The engine of the local car by its speed, quieter and lower while the throttle is released.
class EngineAudioController : public LayeredSoundController {
public:
    float deccelerationSoundReducePercent = 0.3f; // at most, as a share
    float currentDeccelerationPercent = 0;
    float deccelerationSoundReducePercentFactor = 0.1f; // a second

    void Describe(Fields& fields) override;
    void FirstFrame() override { RestartWithDevice(); }
    void Frame() override;
};

} // namespace zento
