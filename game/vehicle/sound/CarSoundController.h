#pragma once
#include "engine/audio/AudioSource.h"
#include "game/Game.h"

namespace zento {

// One looping engine sound. The curve gives its volume and its pitch over the controller's clipsValue.
struct CarSoundLayer {
    Ref<AudioSource>& source;
    const Curve& curve;
    void SetVolumeAndPitch(float value, float masterVolume, float pitchMultiplier) const;
};

// Base class of the components that play the simple engine sounds of the local player's car. CarControl switches them off if the car has an
// EngineSound component.
class CarSoundController : public Component {
public:
    float clipsValue = 0; // smoothed throttle or speed, up to 1; the curves are read at this value
    float masterVolume = 1;
    float pitchMultiplier = 1;

    void Describe(Fields& fields) override;
    void Created() override;

protected:
    virtual std::vector<CarSoundLayer> Layers() = 0;
    void SetClipsValue(float value);       // also updates the volume and pitch of all layers
    void FollowThrottle(float minimum);    // moves clipsValue towards the throttle, but not below the minimum
    void RestartWhenAudioIsReconfigured(); // call this once, in FirstFrame

private:
    void OnAudioConfigurationChanged(bool deviceWasChanged);
};

} // namespace zento
