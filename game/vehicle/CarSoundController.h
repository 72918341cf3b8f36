#pragma once
#include "engine/audio/AudioSource.h"
#include "game/Game.h"

namespace zento {

// One loop of an engine: a curve over the controller's value gives both its volume and its pitch.
struct CarSoundLayer {
    Ref<AudioSource>& source;
    const Curve& curve;
    void Follow(float value, float masterVolume, float pitchMultiplier) const;
};

// What the engine sounds of the local car share.
class CarSoundController : public Component {
public:
    float clipsValue = 0; // what the curves are read at
    float masterVolume = 1;
    float pitchMultiplier = 1; // of the car

    void Describe(Fields& fields) override;
    void Created() override;

protected:
    virtual std::vector<CarSoundLayer> Layers() = 0;
    void Follow(float value); // all layers
    // The throttle, smoothed, but not below `least`.
    void FollowThrottle(float least);
    void RestartWithDevice(); // for the first frame

private:
    void OnAudioConfigurationChanged(bool deviceWasChanged);
};

} // namespace zento
