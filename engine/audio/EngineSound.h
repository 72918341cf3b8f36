#pragma once
#include "engine/audio/AudioSource.h"

namespace engine {

// The voice of a combustion engine, put together from loops: idling, and low, middle and high revolutions each with
// the throttle open ("on") and closed ("off"). Give it the revolutions and the load; it follows them smoothly.
class EngineSound : public Component {
public:
    enum Layer { Idle, LowOff, LowOn, MiddleOff, MiddleOn, HighOff, HighOn, LayerCount };

    Asset<AudioClip> idleClip, lowOffClip, lowOnClip, midOffClip, midOnClip, highOffClip, highOnClip;
    float idleSpeed = 900, lowSpeed = 2500, middleSpeed = 4800, highSpeed = 7400; // revolutions a minute of the loops
    float rpm = 0;                                                                // 0: the engine is off
    float load = 0;                                                               // throttle, 0 to 1
    float masterVolume = 1;
    float pitchMultiplier = 1;
    float response = 0.08f; // seconds that sound takes to follow
    std::shared_ptr<MixerGroup> output;
    float spatialBlend = 1, minimumDistance = 6, maximumDistance = 120, dopplerLevel = 1;

    // How loud each layer is; the squares sum up to 1, so that the whole keeps its loudness.
    std::array<float, LayerCount> LayerVolumes(float atRpm, float atLoad) const;

    void Describe(Fields& fields) override;
    void Activated() override;
    void LateFrame() override;
    void Deactivated() override;

private:
    float LoopSpeed(int layer) const;
    void TakeClips();
    Ref<SceneObject> voices;
    std::array<Ref<AudioSource>, LayerCount> layers;
    float heardRpm = 0, heardLoad = 0, heardVolume = 0;
};

} // namespace engine
