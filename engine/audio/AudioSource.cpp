#include "engine/audio/AudioSource.h"

#include "engine/data/Log.h"
#include "engine/object/World.h"

#include <algorithm>
#include <cmath>

namespace engine {

static const RegisterComponent<AudioSource> audioSource("AudioSource");

std::span<const EnumName> NamesOf(Rolloff) {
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

static std::vector<Ref<AudioSource>>& Activities() {
    static std::vector<Ref<AudioSource>> sources;
    return sources;
}

std::vector<AudioSource*> AudioSource::Running() {
    std::erase_if(Activities(), [](const Ref<AudioSource>& source) { return !source || !source->IsRunning(); });
    return {Activities().begin(), Activities().end()};
}

void AudioSource::Activated() {
    if (std::none_of(Activities().begin(), Activities().end(), [&](const auto& source) { return source.Get() == this; })) Activities().push_back(this);
    lastDistance = -1;
    if (playsAtStart) Play();
}

void AudioSource::Deactivated() { Stop(); }

void AudioSource::Play() {
    if (!IsRunning()) return LogWarning(object.Path(), ": an AudioSource that is switched off cannot play.");
    std::erase_if(playbacks, [](const Playback& playback) { return !playback.isOnce; });
    if (clip) playbacks.push_back({clip.value});
}

void AudioSource::PlayOnce(const std::shared_ptr<const AudioClip>& sound, float volumeScale) {
    if (!IsRunning()) return LogWarning(object.Path(), ": an AudioSource that is switched off cannot play.");
    if (sound) playbacks.push_back({sound, volumeScale, true});
}

AudioSource& AudioSource::PlayAt(const std::shared_ptr<const AudioClip>& sound, Vector3 position, float volume) {
    SceneObject& object = World::CreateObject("Sound");
    object.transform.SetPosition(position);
    AudioSource& source = object.Add<AudioSource>();
    source.clip = sound;
    source.volume = volume;
    source.spatialBlend = 1;
    source.endsWithSound = true;
    source.Play();
    return source;
}

void AudioSource::Pause() {
    for (Playback& playback : playbacks) {
        playback.isPaused = true;
        playback.voice.Release();
    }
}

void AudioSource::Unpause() {
    for (Playback& playback : playbacks) playback.isPaused = false;
}

void AudioSource::Stop() { playbacks.clear(); }

bool AudioSource::IsPlaying() const {
    return std::any_of(playbacks.begin(), playbacks.end(),
                       [&](const Playback& playback) { return !playback.isPaused && (playback.isOnce || playback.clip == clip.value); });
}

float AudioSource::PlayedTime() const {
    for (const Playback& playback : playbacks)
        if (!playback.isOnce) return float(playback.position / playback.clip->SampleRate());
    return 0;
}

// The sounds' own time, which runs on whether or not a device plays them.
void AudioSource::Advance(float seconds) {
    const float speed = Clamp(pitch, -3.0f, 3.0f);
    std::erase_if(playbacks, [&](Playback& playback) {
        if (!playback.isOnce && playback.clip != clip.value) return true;
        const double length = playback.clip->SampleCount();
        if (playback.isPaused) return false;
        if (std::exchange(playback.isNew, false)) {
            if (speed < 0) playback.position = length;
            return false;
        }
        playback.position += double(seconds) * speed * playback.clip->SampleRate();
        if (playback.position >= 0 && playback.position < length) return false;
        if (!loop || playback.isOnce) {
            playback.voice.LetFinish(); // the device is a little behind
            return true;
        }
        playback.position -= std::floor(playback.position / length) * length;
        return false;
    });
    if (endsWithSound && playbacks.empty()) World::Destroy(&object);
}

float AudioSource::VolumeAt(float distance) const {
    const float nearest = std::max(minimumDistance, 0.01f), farthest = std::max(maximumDistance, nearest + 0.01f);
    if (rolloff == Rolloff::Linear) return Clamp01((farthest - distance) / (farthest - nearest));
    if (rolloff == Rolloff::Custom && !customRolloff.keys.empty()) return Clamp01(customRolloff.At(Clamp01(distance / farthest)));
    // Half of it at twice the distance. Past the maximum it fades out, so that a whole city is not heard at once.
    return nearest / Clamp(distance, nearest, farthest) * Clamp01(2 - distance / farthest);
}

float AudioSource::DopplerPitch(float distance, float seconds) {
    constexpr float speedOfSound = 343, fastest = 150; // m/s; what seems faster was put elsewhere
    constexpr float smoothing = 0.1f;                  // seconds
    if (seconds > 0) {
        const float measured = lastDistance < 0 ? 0 : (lastDistance - distance) / seconds;
        if (std::abs(measured) < fastest) approach += (measured - approach) * Clamp01(seconds / smoothing);
        lastDistance = distance;
    }
    return Clamp(1 + Clamp(dopplerLevel, 0.0f, 5.0f) * (speedOfSound / (speedOfSound - approach) - 1), 0.5f, 2.0f);
}

AudioSource::Hearing AudioSource::Hear(Transform* listener, float seconds) {
    Hearing hearing;
    VoiceSettings& settings = hearing.settings;
    const float speed = Clamp(pitch, -3.0f, 3.0f), blend = Clamp01(spatialBlend);
    hearing.isBackwards = speed < 0;
    settings.gain = mute ? 0 : Clamp01(volume) * (output ? output->Gain() : 1);
    settings.pitch = std::abs(speed);
    settings.muffling = output ? output->Muffling() : 0;
    settings.loops = loop;
    if (blend > 0) {
        const Vector3 offset = transform.Position() - (listener ? listener->Position() : Vector3());
        const float distance = offset.Length();
        settings.position = listener ? listener->ToLocalDirection(offset) : offset;
        settings.spread = Lerp(360.0f, Clamp(spread, 0.0f, 360.0f), blend);
        settings.gain *= Lerp(1.0f, VolumeAt(distance), blend);
        settings.pitch *= Lerp(1.0f, DopplerPitch(distance, seconds), blend);
    }
    return hearing;
}

} // namespace engine
