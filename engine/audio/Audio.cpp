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
#include <optional>
#include <string>

namespace engine {

Event<bool> Audio::configurationChanged;

static Audio::Configuration configuration;

static bool isStarted = false;
static bool isPaused = false;

namespace {

constexpr float inaudible = 0.0005f;      // gain
constexpr float keepingBonus = 1.3f;      // a sound that is heard is not swapped for one that is hardly louder
constexpr size_t voicesInUse = 32;        // the device's others are fading out
constexpr double secondsBetweenLooks = 2; // for a device that was lost, or comes only now
constexpr int triesForNew = 5;            // a new card, or a sound server that starts again, takes a moment to be ready

struct Recording {
    std::string file;
    std::vector<int16_t> samples;
    double owed = 0; // samples
    SoundLevels levels;
};
std::optional<Recording> recording;

std::string SoundCards() {
    std::ifstream file("/proc/asound/cards");
    return {std::istreambuf_iterator<char>(file), {}};
}

// Opens one only when there may be something new: where there is none, the sound library complains to the terminal each time.
void WatchDevice() {
    static double lastLook = 0;
    static std::string knownCards = SoundCards();
    static int triesLeft = 0;
    if (!isStarted || recording || std::abs(Time::RealNow() - lastLook) < secondsBetweenLooks) return;
    lastLook = Time::RealNow();
    const bool isOpen = SoundDevice::IsOpen(), wasLost = isOpen && SoundDevice::WasLost();
    if (wasLost) Log("The sound device is gone; looking for another one.");
    std::string cards = SoundCards();
    if (wasLost || cards != knownCards) triesLeft = triesForNew;
    knownCards = std::move(cards);
    if ((isOpen && !wasLost) || triesLeft == 0) return;
    --triesLeft;
    if (SoundDevice::Open(configuration.bufferSize)) Audio::configurationChanged.Raise(true);
}

void Record(float seconds) {
    recording->owed += double(seconds) * SoundDevice::recordingRate;
    const int count = int(recording->owed);
    recording->owed -= count;
    const std::vector<int16_t> heard = SoundDevice::Render(count);
    recording->levels.AddOutput(heard);
    recording->samples.insert(recording->samples.end(), heard.begin(), heard.end());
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

bool Audio::Reset(const Configuration& chosen) {
    configuration = chosen;
    return !isStarted || recording || SoundDevice::Open(configuration.bufferSize);
}

void Audio::SetPaused(bool paused) {
    isPaused = paused;
    for (AudioSource* source : AudioSource::Running())
        for (AudioSource::Playback& playback : source->playbacks) playback.voice.Release(); // what is over by then is not heard to its end
    SoundDevice::SetPaused(paused);
}

void Audio::Update() {
    const float seconds = Time::RealDelta();
    AudioMixer::UpdateAll(seconds);
    for (AudioSource* source : AudioSource::Running()) source->Advance(seconds);
    if (isPaused) return; // the game goes on, and so do its sounds, or all would be heard at once afterwards
    WatchDevice();
    if (!SoundDevice::IsOpen()) return;
    if (recording) recording->levels.BeginFrame();
    SoundDevice::BeginChanges();
    ShareVoices(seconds);
    SoundDevice::EndChanges();
    if (recording) Record(seconds);
}

// The loudest sounds get the device's voices; the others run on unheard until their turn comes.
void Audio::ShareVoices(float seconds) {
    struct Candidate {
        const AudioSource* source;
        AudioSource::Playback* playback;
        AudioSource::Hearing hearing;
        float priority;
    };
    std::vector<Candidate> candidates;
    Transform* listener = AudioListener::Current();
    for (AudioSource* source : AudioSource::Running()) {
        if (source->playbacks.empty()) continue;
        const AudioSource::Hearing hearing = source->Hear(listener, seconds);
        for (AudioSource::Playback& playback : source->playbacks) {
            AudioSource::Hearing own = hearing;
            own.settings.gain *= playback.volume;
            if (playback.isOnce) own.settings.loops = false;
            const bool isHeard = own.settings.gain > inaudible || source->keepsVoice;
            const float priority = source->keepsVoice ? unlimitedSpeed : own.settings.gain * (playback.voice.IsHeld() ? keepingBonus : 1);
            if (isHeard && !playback.isPaused && own.settings.pitch > 0) candidates.push_back({source, &playback, own, priority});
            else playback.voice.Release();
        }
    }
    std::stable_sort(candidates.begin(), candidates.end(), [](const Candidate& a, const Candidate& b) { return a.priority > b.priority; });
    for (size_t i = voicesInUse; i < candidates.size(); ++i) candidates[i].playback->voice.Release();
    candidates.resize(std::min(candidates.size(), voicesInUse));
    for (const auto& [source, playback, hearing, priority] : candidates) {
        if (recording)
            recording->levels.Add(source->output ? source->output->name : "", *playback->clip, playback->position, seconds * hearing.settings.pitch,
                                  hearing.settings.gain);
        const bool goesOn =
            playback->voice.IsHeld() && playback->voice.IsBackwards() == hearing.isBackwards && (playback->voice.IsPlaying() || !hearing.settings.loops);
        if (goesOn) playback->voice.Change(hearing.settings);
        else playback->voice.Start(playback->clip, hearing.isBackwards, playback->position, hearing.settings);
    }
}

void Audio::StartRecording(const std::string& file) {
    recording.emplace().file = file;
    SoundDevice::OpenForRecording();
}

SoundLevels* Audio::RecordedLevels() { return recording ? &recording->levels : nullptr; }

bool Audio::StopRecording() {
    if (!recording) return false;
    const Recording done = *std::exchange(recording, std::nullopt);
    SoundDevice::Close();
    if (isStarted) SoundDevice::Open(configuration.bufferSize);
    Log("Sound: ", done.levels.Report());
    std::ofstream file(done.file, std::ios::binary);
    file << WriteWav(done.samples, 2, SoundDevice::recordingRate);
    file.close();
    if (!file) LogError("The recording \"", done.file, "\" cannot be written.");
    return bool(file);
}

} // namespace engine
