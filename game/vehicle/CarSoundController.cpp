/*
 * Drives the engine loops of a car from one value, clipsValue. A derived class supplies the loops
 * through Layers and calls Follow or FollowThrottle, which read the curve of each layer and set
 * its volume and pitch. Layers without a source are skipped throughout.
 */
#include "game/vehicle/CarSoundController.h"

#include "engine/audio/Audio.h"
#include "engine/time/Time.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/vehicle/CarControl.h"

namespace zento {

void CarSoundLayer::Follow(float value, float masterVolume, float pitchMultiplier) const {
    if (!source) return;
    const float strength = curve.At(value);
    // With a curve result of 0.5, a master volume of 0.8 and a pitch multiplier of 1.2, the volume
    // is 0.4 and the pitch 0.6.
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

void CarSoundController::Follow(float value) {
    clipsValue = value;
    for (const CarSoundLayer& layer : Layers()) layer.Follow(clipsValue, masterVolume, pitchMultiplier);
}

void CarSoundController::FollowThrottle(float least) {
    const GameManager* game = GameManager::instance;
    if (!game || !game->carControl) return;
    constexpr float change = 0.6f; // a second
    // In a frame of 0.02 s the value moves by at most 0.012 towards the throttle. The clamp comes
    // last, so a released throttle cannot take it below `least`.
    Follow(Clamp(MoveTowards(clipsValue, game->carControl->accel, change * Time::Delta()), least, 1.0f));
}

void CarSoundController::RestartWithDevice() { Audio::configurationChanged.Add(this, &CarSoundController::OnAudioConfigurationChanged); }

void CarSoundController::OnAudioConfigurationChanged(bool deviceWasChanged) {
    if (deviceWasChanged) return;
    for (const CarSoundLayer& layer : Layers()) {
        if (!layer.source || !layer.source->IsPlaying()) continue;
        layer.source->Stop();
        // Only loops start again; a sound that plays once stays stopped.
        if (layer.source->loop) layer.source->Play();
    }
}

} // namespace zento
