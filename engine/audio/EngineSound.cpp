/*
 * Imitates an engine by running seven loops at once and changing only their volumes and pitches.
 * Activated creates a child object with one looping AudioSource per layer, and LateFrame smooths
 * the inputs, asks LayerVolumes for the mix and writes the results to the sources. The layer order
 * of the enum is shared by the volumes, the clips and the sources, so these have to change
 * together.
 */
#include "engine/audio/EngineSound.h"

#include "engine/object/World.h"
#include "engine/time/Time.h"

#include <cmath>

namespace engine {

static const RegisterComponent<EngineSound> engineSound("EngineSound");

void EngineSound::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("idleClip", idleClip)("lowOffClip", lowOffClip)("lowOnClip", lowOnClip)("midOffClip", midOffClip)("midOnClip", midOnClip);
    fields("highOffClip", highOffClip)("highOnClip", highOnClip);
    fields("idleSpeed", idleSpeed)("lowSpeed", lowSpeed)("middleSpeed", middleSpeed)("highSpeed", highSpeed);
    fields("rpm", rpm)("load", load)("masterVolume", masterVolume)("pitchMultiplier", pitchMultiplier)("response", response)("output", output);
    fields("spatialBlend", spatialBlend)("minimumDistance", minimumDistance)("maximumDistance", maximumDistance)("dopplerLevel", dopplerLevel);
}

float EngineSound::RecordedSpeed(int layer) const {
    // The comparisons below rely on the order of Layer, in which the "off" and "on" loops of a
    // speed are neighbours.
    if (layer == Idle) return idleSpeed;
    if (layer <= LowOn) return lowSpeed;
    if (layer <= MiddleOn) return middleSpeed;
    return highSpeed;
}

std::array<float, EngineSound::LayerCount> EngineSound::LayerVolumes(float atRpm, float atLoad) const {
    const std::array<float, 4> recordedSpeeds{idleSpeed, lowSpeed, middleSpeed, highSpeed};
    const std::array<size_t, 4> offLayers{Idle, LowOff, MiddleOff, HighOff}; // each "on" layer follows its "off" layer

    // Find the two recorded speeds on both sides of `atRpm`. `lower` and `upper` are their indices.
    size_t upper = 1;
    while (upper < recordedSpeeds.size() - 1 && atRpm > recordedSpeeds[upper]) ++upper;
    const size_t lower = upper - 1;

    // Crossfades with sine and cosine, because the sum of their squares is 1.
    const float speedAngle = InverseLerp(recordedSpeeds[lower], recordedSpeeds[upper], atRpm) * pi / 2;
    const float lowerVolume = std::cos(speedAngle);
    const float upperVolume = std::sin(speedAngle);
    const float loadAngle = Clamp01(atLoad) * pi / 2;
    const float offFactor = std::cos(loadAngle);
    const float onFactor = std::sin(loadAngle);

    std::array<float, LayerCount> volumes{};
    volumes[offLayers[upper]] = upperVolume * offFactor;
    volumes[offLayers[upper] + 1] = upperVolume * onFactor;
    // Idling has a single loop, so load does not split it. The entry after Idle is LowOff, which
    // was already set above and would be overwritten.
    if (offLayers[lower] == Idle) {
        volumes[Idle] = lowerVolume;
    } else {
        volumes[offLayers[lower]] = lowerVolume * offFactor;
        volumes[offLayers[lower] + 1] = lowerVolume * onFactor;
    }
    return volumes;
}

void EngineSound::Activated() {
    // Starting at the current speed avoids a pitch sweep from 0, while the volume fades in from
    // silence.
    smoothedRpm = rpm;
    smoothedVolume = 0;
    sourcesObject = &World::CreateObject("Engine voices", &object);
    sourcesObject->isCopiedWithParent = false; // a copy of this component creates its own
    sourcesObject->transform.SetLocalPosition({});
    for (Ref<AudioSource>& source : sources) {
        source = &sourcesObject->Add<AudioSource>();
        source->loop = true;
        // Silent layers must keep running, or they would be out of time with the others when they
        // become audible.
        source->keepsVoice = true;
        // The sources have no clips yet. The first LateFrame notices the difference and starts all
        // loops together.
        source->volume = 0;
    }
}

// Restarts all loops if one of them was replaced. They have to start at the same moment, because their engine strokes must stay in time.
void EngineSound::RestartIfClipsChanged() {
    // Must be in the order of Layer, because the index also selects the source.
    const std::array<const Asset<AudioClip>*, LayerCount> clips{&idleClip, &lowOffClip, &lowOnClip, &midOffClip, &midOnClip, &highOffClip, &highOnClip};
    bool hasChanged = false;
    for (size_t i = 0; i < LayerCount; ++i)
        if (sources[i] && !(sources[i]->clip == *clips[i])) hasChanged = true;
    if (!hasChanged) return;
    for (size_t i = 0; i < LayerCount; ++i) {
        if (!sources[i]) continue;
        sources[i]->clip = *clips[i];
        // Play also sends unchanged loops back to their beginning.
        sources[i]->Play();
    }
}

void EngineSound::Deactivated() {
    // Activated creates a new child each time, so a remaining one would play a second set of
    // loops.
    if (sourcesObject) World::Destroy(sourcesObject.Get());
    sourcesObject = nullptr;
}

void EngineSound::LateFrame() {
    RestartIfClipsChanged();
    const float targetVolume = rpm > 0 ? Clamp01(masterVolume) : 0;
    // The exponential makes the result independent of the frame rate: with a response of 0.08 s,
    // one frame of 0.02 s removes about 22% of the difference, and so do two frames of 0.01 s
    // together.
    const float smoothing = response > 0 ? 1 - std::exp(-Time::RealDelta() / response) : 1; // part of the difference that disappears in this frame
    smoothedRpm += (rpm - smoothedRpm) * smoothing;
    smoothedLoad += (Clamp01(load) - smoothedLoad) * smoothing;
    smoothedVolume += (targetVolume - smoothedVolume) * smoothing;

    const std::array<float, LayerCount> layerVolumes = LayerVolumes(smoothedRpm, smoothedLoad);
    for (size_t i = 0; i < LayerCount; ++i) {
        AudioSource* source = sources[i];
        if (!source) continue;
        source->volume = layerVolumes[i] * smoothedVolume;
        // Brings each loop to the current speed: at 3750 rpm, a loop recorded at 2500 plays at 1.5
        // and one recorded at 4800 at about 0.78. The lower limit keeps the loops moving when the
        // engine is off.
        source->pitch = Clamp(smoothedRpm / RecordedSpeed(int(i)) * pitchMultiplier, 0.1f, 3.0f);
        source->output = output;
        source->spatialBlend = spatialBlend;
        source->minimumDistance = minimumDistance;
        source->maximumDistance = maximumDistance;
        source->dopplerLevel = dopplerLevel;
    }
}

} // namespace engine
