/*
 * Tracks the sounds that each source is playing as a list of playbacks and moves their positions
 * forward by elapsed time, so a sound progresses whether or not it holds a voice. Play and
 * PlayOnce add playbacks, Advance moves them and removes the ended ones, and UpdateVoiceSettings
 * turns the source's fields and the listener's transform into gain, pitch and direction. A static
 * list remembers activated sources, and RunningSources prunes it when asked.
 */
#include "engine/audio/AudioSource.h"

#include "engine/data/Log.h"
#include "engine/object/World.h"

#include <algorithm>
#include <cmath>

namespace engine {

static const RegisterComponent<AudioSource> audioSource("AudioSource");

std::span<const EnumName> NamesOf(Rolloff) {
    // The numbers must match the order of the enumerators in Rolloff.
    static constexpr EnumName names[] = {{0, "Logarithmic"}, {1, "Linear"}, {2, "Custom"}};
    return names;
}

void AudioSource::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("clip", clip)("output", output)("playsAtStart", playsAtStart)("loop", loop)("mute", mute)("volume", volume)("pitch", pitch);
    fields("spatialBlend", spatialBlend)("dopplerLevel", dopplerLevel)("spread", spread)("rolloff", rolloff);
    fields("minimumDistance", minimumDistance)("maximumDistance", maximumDistance)("customRolloff", customRolloff)("keepsVoice", keepsVoice);
    fields.Operation("Play", &AudioSource::Play, this).Operation("Pause", &AudioSource::Pause, this);
    fields.Operation("Unpause", &AudioSource::Unpause, this).Operation("Stop", &AudioSource::Stop, this);
}

// Returns all sources that have become active. Some of them may have stopped running since then.
static std::vector<Ref<AudioSource>>& ActivatedSources() {
    static std::vector<Ref<AudioSource>> sources;
    return sources;
}

std::vector<AudioSource*> AudioSource::RunningSources() {
    std::vector<Ref<AudioSource>>& sources = ActivatedSources();
    // A source dropped here gets back into the list through Activated.
    std::erase_if(sources, [](const Ref<AudioSource>& source) { return !source || !source->IsRunning(); });
    return {sources.begin(), sources.end()};
}

void AudioSource::Activated() {
    std::vector<Ref<AudioSource>>& sources = ActivatedSources();
    // A source that was switched off and on again between two calls of RunningSources is still
    // listed, and a second entry would return it twice.
    const bool isListed = std::any_of(sources.begin(), sources.end(), [&](const Ref<AudioSource>& source) { return source.Get() == this; });
    if (!isListed) sources.push_back(this);
    // Forgets the old distance. Otherwise, a move made while switched off would count as speed in
    // the Doppler effect.
    lastDistance = -1;
    if (playsAtStart) Play();
}

void AudioSource::Deactivated() { Stop(); }

// ---- playing ----

void AudioSource::Play() {
    if (!IsRunning()) {
        LogWarning(object.Path(), ": an AudioSource that is switched off cannot play.");
        return;
    }
    // Removes only the clip's playback, so there is never more than one, while sounds from
    // PlayOnce continue. Without a clip, this just ends the previous one.
    std::erase_if(playbacks, [](const Playback& playback) { return !playback.isOneShot; });
    if (clip) playbacks.push_back({.clip = clip.value});
}

void AudioSource::PlayOnce(const std::shared_ptr<const AudioClip>& sound, float volumeScale) {
    if (!IsRunning()) {
        LogWarning(object.Path(), ": an AudioSource that is switched off cannot play.");
        return;
    }
    if (sound) playbacks.push_back({.clip = sound, .volume = volumeScale, .isOneShot = true});
}

AudioSource& AudioSource::PlayAt(const std::shared_ptr<const AudioClip>& sound, Vector3 position, float volume) {
    SceneObject& object = World::CreateObject("Sound");
    object.transform.SetPosition(position);
    AudioSource& source = object.Add<AudioSource>();
    // The clip has to be set before Play, which reads it. If `sound` is null, no playback is
    // added, and the next Advance destroys the object.
    source.clip = sound;
    source.volume = volume;
    source.spatialBlend = 1;
    source.isDestroyedAtEnd = true;
    source.Play();
    return source;
}

void AudioSource::Pause() {
    for (Playback& playback : playbacks) {
        playback.isPaused = true;
        // Gives the voice back but keeps the position, so the sound can later go on from there.
        // Sounds started after this call are not paused.
        playback.voice.FadeOutAndRelease();
    }
}

void AudioSource::Unpause() {
    for (Playback& playback : playbacks) playback.isPaused = false;
}

// Also ends the sounds started by PlayOnce.
void AudioSource::Stop() { playbacks.clear(); }

// Returns true if `clip` was changed after this playback began. Advance then removes the playback.
bool AudioSource::WasReplaced(const Playback& playback) const { return !playback.isOneShot && playback.clip != clip.value; }

bool AudioSource::IsPlaying() const {
    for (const Playback& playback : playbacks)
        if (!playback.isPaused && !WasReplaced(playback)) return true;
    return false;
}

float AudioSource::PlayedTime() const {
    // Uses the playback's own clip, because `clip` may already be a different one. Sample 22050 at
    // 44100 samples per second gives 0.5 s. If the clip has no playback, the result is 0.
    for (const Playback& playback : playbacks)
        if (!playback.isOneShot) return float(playback.position / playback.clip->SampleRate());
    return 0;
}

// Sounds also advance if they have no voice, and even if there is no sound device.
void AudioSource::Advance(float seconds) {
    for (Playback& playback : playbacks) AdvancePlayback(playback, seconds);
    std::erase_if(playbacks, [](const Playback& playback) { return playback.hasEnded; });
    if (isDestroyedAtEnd && playbacks.empty()) World::Destroy(&object);
}

void AudioSource::AdvancePlayback(Playback& playback, float seconds) const {
    // Comes before the check for pausing, so that a replaced clip also ends while it is paused.
    if (WasReplaced(playback)) {
        playback.hasEnded = true;
        return;
    }
    if (playback.isPaused) return;
    const double length = playback.clip->SampleCount();
    // The first call only sets the starting position, so the time before the sound began is not
    // skipped. The direction is read here and not in Play, so a pitch set right after Play still
    // counts.
    if (playback.isNew) {
        playback.isNew = false;
        const bool isBackwards = PlaybackSpeed() < 0;
        if (isBackwards) playback.position = length;
        return;
    }
    // For example, 0.02 s at a speed of 1.5 and 44100 samples per second moves the position by
    // 1323 samples. A negative speed moves it towards 0.
    playback.position += double(seconds) * PlaybackSpeed() * playback.clip->SampleRate();
    const bool isWithinClip = playback.position >= 0 && playback.position < length;
    if (isWithinClip) return;
    if (loop && !playback.isOneShot) {
        // Wraps in both directions and over several rounds. With a length of 1000, 1030 becomes
        // 30, 2500 becomes 500, and -30 becomes 970.
        playback.position -= std::floor(playback.position / length) * length;
        return;
    }
    playback.voice.FinishAndRelease(); // the device is slightly behind, so it still has to play the end of the sound
    playback.hasEnded = true;
}

// ---- what the listener hears ----

float AudioSource::VolumeAt(float distance) const {
    // These limits keep the divisions below from dividing by zero, even if both distances are 0 or
    // in the wrong order.
    const float minDistance = std::max(minimumDistance, 0.01f);
    const float maxDistance = std::max(maximumDistance, minDistance + 0.01f);
    if (rolloff == Rolloff::Linear) return Clamp01((maxDistance - distance) / (maxDistance - minDistance));
    // A custom rolloff without keys falls through to the logarithmic one.
    if (rolloff == Rolloff::Custom && !customRolloff.keys.empty()) return Clamp01(customRolloff.At(Clamp01(distance / maxDistance)));

    // Twice the distance means half the volume. Beyond the maximum distance, the sound also fades out, and is silent at twice the maximum distance.
    // Otherwise, all sounds of a city could be heard at once.
    const float fadeOut = Clamp01(2 - distance / maxDistance);
    // With distances of 1 and 500, the volume is 0.25 at 4 m. At 750 m it is 1/500 * 0.5 = 0.001.
    return minDistance / Clamp(distance, minDistance, maxDistance) * fadeOut;
}

float AudioSource::UpdateDopplerPitch(float distance, float seconds) {
    constexpr float speedOfSound = 343;   // m/s
    constexpr float maxSpeed = 150;       // m/s; a higher speed means that the source or the listener was teleported
    constexpr float smoothingTime = 0.1f; // seconds
    // Without elapsed time no speed can be measured, so the previous one stays in use.
    if (seconds > 0) {
        const float measuredSpeed = lastDistance < 0 ? 0 : (lastDistance - distance) / seconds;
        // Approaching from 10 m to 9.5 m in 0.02 s measures 25 m/s, of which a fifth of the
        // difference is taken over. After a teleport the smoothed speed stays as it was, and since
        // `lastDistance` is still updated, the jump is ignored just once.
        if (std::abs(measuredSpeed) < maxSpeed) approachSpeed += (measuredSpeed - approachSpeed) * Clamp01(seconds / smoothingTime);
        lastDistance = distance;
    }
    // The smoothed speed stays below `maxSpeed`, so the divisor cannot reach 0. Approaching at 30
    // m/s gives 343 / 313, or about 1.1.
    const float realisticPitch = speedOfSound / (speedOfSound - approachSpeed);
    return Clamp(1 + Clamp(dopplerLevel, 0.0f, 5.0f) * (realisticPitch - 1), 0.5f, 2.0f);
}

VoiceSettings AudioSource::UpdateVoiceSettings(const Transform* listener, float seconds) {
    VoiceSettings settings;
    settings.gain = mute ? 0 : Clamp01(volume) * (output ? output->Gain() : 1);
    // The direction is passed separately, because the device plays a reversed copy of the samples
    // at a positive pitch.
    settings.pitch = std::abs(PlaybackSpeed());
    settings.isBackwards = PlaybackSpeed() < 0;
    settings.muffling = output ? output->Muffling() : 0;
    settings.loops = loop;
    const float blend = Clamp01(spatialBlend);
    if (blend > 0) {
        // Without a listener, distances are measured from the world's origin.
        const Vector3 offset = transform.Position() - (listener ? listener->Position() : Vector3());
        const float distance = offset.Length();
        settings.position = listener ? listener->ToLocalDirection(offset) : offset;
        // A spread of 360 means no direction, so a partial blend widens the sound: with a blend of
        // 0.5, a spread of 0 becomes 180.
        settings.spread = Lerp(360.0f, Clamp(spread, 0.0f, 360.0f), blend);
        settings.gain *= Lerp(1.0f, VolumeAt(distance), blend);
        settings.pitch *= Lerp(1.0f, UpdateDopplerPitch(distance, seconds), blend);
    }
    return settings;
}

} // namespace engine
