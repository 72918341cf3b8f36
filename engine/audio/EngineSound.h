#pragma once
#include "engine/audio/AudioSource.h"

namespace engine {

// The sound of a combustion engine. It mixes several loops, which were recorded at different engine speeds. Except for idling, there are
// two loops for each speed: "on" with full throttle, and "off" without. The game only sets `rpm` and `load`, and the sound follows
// smoothly.
class EngineSound : public Component {
public:
    enum Layer { Idle, LowOff, LowOn, MiddleOff, MiddleOn, HighOff, HighOn, LayerCount };

    Asset<AudioClip> idleClip, lowOffClip, lowOnClip, midOffClip, midOnClip, highOffClip, highOnClip;
    // The engine speeds at which the loops were recorded, in revolutions per minute.
    float idleSpeed = 900, lowSpeed = 2500, middleSpeed = 4800, highSpeed = 7400;

    float rpm = 0;  // 0: the engine is off
    float load = 0; // throttle, 0 to 1
    float masterVolume = 1;
    float pitchMultiplier = 1;
    float response = 0.08f; // seconds; how slowly the sound follows changes

    // These are passed on to the AudioSources.
    std::shared_ptr<MixerGroup> output;
    float spatialBlend = 1, minimumDistance = 6, maximumDistance = 120, dopplerLevel = 1;

    // Returns the volume of each layer. The sum of their squares is always 1, so the total loudness stays the same.
    std::array<float, LayerCount> LayerVolumes(float atRpm, float atLoad) const;

    void Describe(Fields& fields) override;
    void Activated() override;
    void LateFrame() override;
    void Deactivated() override;

private:
    float RecordedSpeed(int layer) const; // revolutions per minute
    void RestartIfClipsChanged();

    Ref<SceneObject> sourcesObject; // child object with an AudioSource for each layer
    std::array<Ref<AudioSource>, LayerCount> sources;
    float smoothedRpm = 0, smoothedLoad = 0, smoothedVolume = 0;
};

} // namespace engine
