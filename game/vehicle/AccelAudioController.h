#pragma once
#include "game/vehicle/CarSoundController.h"

namespace zento {

// The sound of the local car that answers the throttle.
class AccelAudioController : public CarSoundController {
public:
    Ref<AudioSource> mediumAccelerationAudioSource;
    Curve mediumAccelCurve; // over 0.1 to 1

    void Describe(Fields& fields) override;
    void FirstFrame() override { RestartWithDevice(); }
    void Frame() override { FollowThrottle(0.1f); }

protected:
    std::vector<CarSoundLayer> Layers() override { return {{mediumAccelerationAudioSource, mediumAccelCurve}}; }
};

} // namespace zento
