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

float EngineSound::LoopSpeed(int layer) const { return layer == Idle ? idleSpeed : layer <= LowOn ? lowSpeed : layer <= MiddleOn ? middleSpeed : highSpeed; }

std::array<float, EngineSound::LayerCount> EngineSound::LayerVolumes(float atRpm, float atLoad) const {
    const std::array<float, 4> speeds{idleSpeed, lowSpeed, middleSpeed, highSpeed};
    const std::array<int, 4> offLayers{Idle, LowOff, MiddleOff, HighOff};
    // The two loops that the speed lies between share the loudness.
    size_t upper = 1;
    while (upper < 3 && atRpm > speeds[upper]) ++upper;
    const float place = InverseLerp(speeds[upper - 1], speeds[upper], atRpm) * pi / 2;
    std::array<float, LayerCount> weights{};
    const float open = Clamp01(atLoad) * pi / 2;
    for (const auto& [step, share] : {std::pair(upper - 1, std::cos(place)), std::pair(upper, std::sin(place))}) {
        const int off = offLayers[step];
        weights[size_t(off)] = off == Idle ? share : share * std::cos(open);
        if (off != Idle) weights[size_t(off) + 1] = share * std::sin(open);
    }
    return weights;
}

void EngineSound::Activated() {
    heardRpm = rpm;
    heardVolume = 0;
    voices = &World::CreateObject("Engine voices", &object);
    voices->isCopied = false;
    voices->transform.SetLocalPosition({});
    for (size_t i = 0; i < LayerCount; ++i) {
        AudioSource& layer = voices->Add<AudioSource>();
        layer.loop = layer.keepsVoice = true;
        layer.volume = 0;
        layers[i] = &layer;
    }
}

// The loops start at the same moment, so that their firings stay together.
void EngineSound::TakeClips() {
    const Asset<AudioClip>* const clips[] = {&idleClip, &lowOffClip, &lowOnClip, &midOffClip, &midOnClip, &highOffClip, &highOnClip};
    bool isChanged = false;
    for (size_t i = 0; i < LayerCount; ++i) isChanged |= layers[i] && !(layers[i]->clip == *clips[i]);
    if (!isChanged) return;
    for (size_t i = 0; i < LayerCount; ++i) {
        if (!layers[i]) continue;
        layers[i]->clip = *clips[i];
        layers[i]->Play();
    }
}

void EngineSound::Deactivated() {
    if (voices) World::Destroy(voices.Get());
    voices = nullptr;
}

void EngineSound::LateFrame() {
    TakeClips();
    const float follow = response > 0 ? 1 - std::exp(-Time::RealDelta() / response) : 1;
    heardRpm += (rpm - heardRpm) * follow;
    heardLoad += (Clamp01(load) - heardLoad) * follow;
    heardVolume += ((rpm > 0 ? Clamp01(masterVolume) : 0) - heardVolume) * follow;
    const std::array<float, LayerCount> weights = LayerVolumes(heardRpm, heardLoad);
    for (size_t i = 0; i < LayerCount; ++i) {
        AudioSource* layer = layers[i];
        if (!layer) continue;
        layer->volume = weights[i] * heardVolume;
        layer->pitch = Clamp(heardRpm / LoopSpeed(int(i)) * pitchMultiplier, 0.1f, 3.0f);
        layer->output = output;
        layer->spatialBlend = spatialBlend;
        layer->minimumDistance = minimumDistance;
        layer->maximumDistance = maximumDistance;
        layer->dopplerLevel = dopplerLevel;
    }
}

} // namespace engine
