/*
 * Turns one number, clipsValue, into the volume and pitch of the layers that a derived class
 * returns from Layers(). Derived classes drive it through FollowThrottle or SetClipsValue, and
 * both end in SetVolumeAndPitch.
 */
#include "game/vehicle/sound/CarSoundController.h"

#include "engine/audio/Audio.h"
#include "engine/time/Time.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/vehicle/CarControl.h"

namespace zento {

void CarSoundLayer::SetVolumeAndPitch(float value, float masterVolume, float pitchMultiplier) const {
    if (!source) return;
    // One curve value sets both: at 0.5, with both factors at 1, the sound has half volume and
    // half pitch.
    const float strength = curve.At(value);
    source->volume = strength * masterVolume;
    source->pitch = strength * pitchMultiplier;
}

void CarSoundController::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("masterVolume", masterVolume)("pitchMultiplier", pitchMultiplier);
}

void CarSoundController::Created() {
    if (!AudioManager::instance) return;
    for (const CarSoundLayer& layer : Layers())
        if (layer.source) layer.source->output = AudioManager::instance->ambientGrp.CarEngineMixerGroup();
}

void CarSoundController::SetClipsValue(float value) {
    clipsValue = value;
    for (const CarSoundLayer& layer : Layers()) layer.SetVolumeAndPitch(clipsValue, masterVolume, pitchMultiplier);
}

void CarSoundController::FollowThrottle(float minimum) {
    const GameManager* game = GameManager::instance;
    if (!game || !game->carControl) return;
    constexpr float changePerSecond = 0.6f;
    // Rising from 0.1 to full throttle takes 1.5 s (0.9 / 0.6).
    const float value = MoveTowards(clipsValue, game->carControl->accel, changePerSecond * Time::Delta());
    // The clamped value is stored, so the next step starts at the minimum or above it.
    SetClipsValue(Clamp(value, minimum, 1.0f));
}

void CarSoundController::RestartWhenAudioIsReconfigured() { Audio::configurationChanged.Add(this, &CarSoundController::OnAudioConfigurationChanged); }

void CarSoundController::OnAudioConfigurationChanged(bool deviceWasChanged) {
    if (deviceWasChanged) return;
    for (const CarSoundLayer& layer : Layers()) {
        // Only sources that are playing are touched. Looping ones start again, the others stay
        // stopped.
        if (!layer.source || !layer.source->IsPlaying()) continue;
        layer.source->Stop();
        if (layer.source->loop) layer.source->Play();
    }
}

} // namespace zento
