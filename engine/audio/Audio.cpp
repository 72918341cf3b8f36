#include "engine/audio/Audio.h"

#include "engine/audio/AudioListener.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/SoundLevels.h"
#include "engine/data/Log.h"
#include "engine/object/World.h"
#include "engine/time/Time.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <iterator>
#include <limits>
#include <optional>
#include <string>

namespace engine {

Event<bool> Audio::configurationChanged;

static Audio::Configuration configuration;

static bool isStarted = false;
static bool isPaused = false;

namespace {

struct Recording {
    std::string file;
    std::vector<int16_t> samples;
    double unrecordedSamples = 0; // part of a sample that is still missing from the recording, because it only contains whole samples
    SoundLevels levels;
};
std::optional<Recording> recording;

std::string ListSoundCards() {
    std::ifstream file("/proc/asound/cards");
    return {std::istreambuf_iterator<char>(file), {}};
}

// Opens another sound device if the current device was disconnected, or if there was none. Each failed attempt makes the sound library write errors to the
// terminal. So this function only tries when a device was disconnected or the list of sound cards has changed.
void ReplaceMissingDevice() {
    constexpr double checkInterval = 2; // seconds
    constexpr int maxAttempts = 5;      // a new device may need a moment before it can be opened
    static double lastCheckTime = 0;
    static std::string knownSoundCards = ListSoundCards();
    static int attemptsLeft = 0;
    if (!isStarted || recording || std::abs(Time::RealNow() - lastCheckTime) < checkInterval) return;
    lastCheckTime = Time::RealNow();

    const bool isOpen = SoundDevice::IsOpen();
    const bool wasLost = isOpen && SoundDevice::WasLost();
    if (wasLost) Log("The sound device is gone; looking for another one.");
    std::string soundCards = ListSoundCards();
    if (wasLost || soundCards != knownSoundCards) attemptsLeft = maxAttempts;
    knownSoundCards = std::move(soundCards);

    const bool needsDevice = !isOpen || wasLost;
    if (!needsDevice || attemptsLeft == 0) return;
    --attemptsLeft;
    if (SoundDevice::Open(configuration.bufferSize)) Audio::configurationChanged.Raise(true);
}

void RecordFrame(float seconds) {
    recording->unrecordedSamples += double(seconds) * SoundDevice::recordingRate;
    const int sampleCount = int(recording->unrecordedSamples);
    recording->unrecordedSamples -= sampleCount;
    const std::vector<int16_t> newSamples = SoundDevice::Render(sampleCount);
    recording->levels.AddOutput(newSamples);
    recording->samples.insert(recording->samples.end(), newSamples.begin(), newSamples.end());
}

} // namespace

bool Audio::Start() {
    isStarted = true;
    return recording || SoundDevice::Open(configuration.bufferSize);
}

void Audio::Stop() {
    if (recording) StopRecording();
    isStarted = false;
    SoundDevice::Close();
}

bool Audio::IsRunning() { return SoundDevice::IsOpen(); }
const Audio::Configuration& Audio::CurrentConfiguration() { return configuration; }

bool Audio::Reset(const Configuration& newConfiguration) {
    configuration = newConfiguration;
    return !isStarted || recording || SoundDevice::Open(configuration.bufferSize);
}

void Audio::SetPaused(bool paused) {
    isPaused = paused;
    // Sounds may end during the pause. If they kept their voices, the player would hear the rest of them afterwards.
    for (AudioSource* source : AudioSource::RunningSources())
        for (AudioSource::Playback& playback : source->playbacks) playback.voice.FadeOutAndRelease();
    SoundDevice::SetPaused(paused);
}

void Audio::Update() {
    const float seconds = Time::RealDelta();
    AudioMixer::UpdateAll(seconds);
    for (AudioSource* source : AudioSource::RunningSources()) source->Advance(seconds);
    // The sources also advance during a pause. Otherwise, all sounds of that time would be heard at once afterwards.
    if (isPaused) return;

    ReplaceMissingDevice();
    if (!SoundDevice::IsOpen()) return;
    if (recording) recording->levels.BeginFrame();
    SoundDevice::BeginChanges();
    std::vector<PlayingSound> audibleSounds = FindAudibleSounds(seconds);
    AssignVoices(std::move(audibleSounds), seconds);
    SoundDevice::EndChanges();
    if (recording) RecordFrame(seconds);
}

// ---- voices ----

struct Audio::PlayingSound {
    const AudioSource* source;
    AudioSource::Playback* playback;
    VoiceSettings settings;
    float priority; // the sounds with the highest priorities are played
};

// Returns all sounds that need a voice. Releases the voices of the other sounds.
std::vector<Audio::PlayingSound> Audio::FindAudibleSounds(float seconds) {
    constexpr float minAudibleGain = 0.0005f;
    constexpr float highestPriority = std::numeric_limits<float>::max();
    constexpr float bonusForPlaying = 1.3f; // keeps two sounds of similar volume from taking each other's voice again and again
    std::vector<PlayingSound> sounds;
    const Transform* listener = AudioListener::CurrentTransform();
    for (AudioSource* source : AudioSource::RunningSources()) {
        if (source->playbacks.empty()) continue;
        const VoiceSettings sourceSettings = source->UpdateVoiceSettings(listener, seconds);
        for (AudioSource::Playback& playback : source->playbacks) {
            VoiceSettings settings = sourceSettings;
            settings.gain *= playback.volume;
            if (playback.isOneShot) settings.loops = false;
            const bool isAudible = settings.gain > minAudibleGain || source->keepsVoice;
            const bool needsVoice = isAudible && !playback.isPaused && settings.pitch > 0;
            if (!needsVoice) {
                playback.voice.FadeOutAndRelease();
                continue;
            }
            const float bonus = playback.voice.IsAssigned() ? bonusForPlaying : 1;
            const float priority = source->keepsVoice ? highestPriority : settings.gain * bonus;
            sounds.push_back({source, &playback, settings, priority});
        }
    }
    return sounds;
}

// Plays the sounds with the highest priorities. The others continue without being heard, until there is a voice for them.
void Audio::AssignVoices(std::vector<PlayingSound> sounds, float seconds) {
    constexpr size_t maxSounds = 32; // less than SoundDevice::voiceCount, because voices that fade out can't be used yet
    std::stable_sort(sounds.begin(), sounds.end(), [](const PlayingSound& a, const PlayingSound& b) { return a.priority > b.priority; });
    for (size_t i = maxSounds; i < sounds.size(); ++i) sounds[i].playback->voice.FadeOutAndRelease();
    sounds.resize(std::min(sounds.size(), maxSounds));

    for (const PlayingSound& sound : sounds) {
        AudioSource::Playback& playback = *sound.playback;
        const VoiceSettings& settings = sound.settings;
        if (recording) {
            const std::string groupName = sound.source->output ? sound.source->output->name : "";
            recording->levels.AddSound(groupName, *playback.clip, playback.position, seconds * settings.pitch, settings.gain);
        }
        const bool hasRightDirection = playback.voice.IsAssigned() && playback.voice.IsBackwards() == settings.isBackwards;
        const bool mustRepeat = settings.loops && !playback.voice.IsPlaying(); // `loop` was set too late: the voice has already stopped at the end
        if (hasRightDirection && !mustRepeat) playback.voice.ChangeSettings(settings);
        else playback.voice.Start(playback.clip, playback.position, settings);
    }
}

// ---- recording ----

void Audio::StartRecording(const std::string& file) {
    recording.emplace().file = file;
    SoundDevice::OpenForRecording();
}

SoundLevels* Audio::RecordedLevels() { return recording ? &recording->levels : nullptr; }

bool Audio::StopRecording() {
    if (!recording) return false;
    const Recording finishedRecording = *std::exchange(recording, std::nullopt);
    SoundDevice::Close();
    if (isStarted) SoundDevice::Open(configuration.bufferSize);
    Log("Sound: ", finishedRecording.levels.Report());
    std::ofstream file(finishedRecording.file, std::ios::binary);
    file << WriteWav(finishedRecording.samples, 2, SoundDevice::recordingRate);
    file.close();
    if (!file) LogError("The recording \"", finishedRecording.file, "\" cannot be written.");
    return bool(file);
}

} // namespace engine
