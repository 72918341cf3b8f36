#pragma once
#include "game/vehicle/sound/CarSoundController.h"

namespace zento {

// Plays one engine sound that follows the throttle of the local player's car.
class AccelAudioController : public CarSoundController {
public:
    Ref<AudioSource> mediumAccelerationAudioSource;
    Curve mediumAccelCurve;

    void Describe(Fields& fields) override;
    void FirstFrame() override { RestartWhenAudioIsReconfigured(); }
    void Frame() override { FollowThrottle(0.1f); }

protected:
    std::vector<CarSoundLayer> Layers() override { return {{mediumAccelerationAudioSource, mediumAccelCurve}}; }
};

} // namespace zento
