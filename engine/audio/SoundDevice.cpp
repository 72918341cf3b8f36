#include "engine/audio/SoundDevice.h"

#include "engine/data/Log.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <AL/efx.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <numbers>
#include <optional>
#include <utility>
#include <vector>

namespace engine {

namespace {

// One of the device's voices.
struct DeviceVoice {
    ALuint source = 0;                     // OpenAL's ID of this voice
    ALuint filter = 0;                     // OpenAL's ID of the filter for muffling; 0 until it is first needed
    std::shared_ptr<const AudioClip> clip; // keeps the clip alive while the source uses its samples; null: not in use
    bool isAssigned = false;               // true while a Voice object has this voice
    bool playsToEnd = false;               // true after Voice::FinishAndRelease
    double fadeOutEnd = 0;                 // the PlaybackTime() at which the voice is silent, after Voice::FadeOutAndRelease
    float muffling = -1;                   // the last value that was set; -1 if none was
};

ALCdevice* device = nullptr;
ALCcontext* context = nullptr; // null if no device is open
int currentGeneration = 0;     // incremented when a device is opened; buffers and voices of an earlier generation are no longer valid
std::vector<DeviceVoice> deviceVoices;

bool isRecording = false;
double recordedSeconds = 0;

std::optional<double> pauseStart; // set while the device is paused
double pausedSeconds = 0;         // length of all earlier pauses

double RealTime() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

// Returns a time in seconds that advances as the device plays: real time without the pauses, or the length of the recording.
double PlaybackTime() {
    if (isRecording) return recordedSeconds;
    return pauseStart.value_or(RealTime()) - pausedSeconds;
}

// ---- samples in the device ----

// OpenAL's copy of a clip.
struct DeviceBuffer {
    ALuint id = 0;
    int generation = 0; // the value of `currentGeneration` when the buffer was created
    ~DeviceBuffer() {
        const bool isValid = context && generation == currentGeneration;
        if (isValid) alDeleteBuffers(1, &id);
    }
};

std::vector<int16_t> ReverseSamples(const AudioClip& clip) {
    std::vector<int16_t> reversed(clip.Samples().rbegin(), clip.Samples().rend());
    const bool isStereo = clip.Channels() == 2;
    if (isStereo) // reversing has also swapped left and right
        for (size_t i = 0; i + 1 < reversed.size(); i += 2) std::swap(reversed[i], reversed[i + 1]);
    return reversed;
}

// Returns OpenAL's ID of the buffer.
ALuint GetOrCreateBuffer(const AudioClip& clip, bool isBackwards) {
    std::shared_ptr<void>& storedBuffer = clip.deviceBuffers[isBackwards];
    const auto existingBuffer = std::static_pointer_cast<DeviceBuffer>(storedBuffer);
    if (existingBuffer && existingBuffer->generation == currentGeneration) return existingBuffer->id;

    const auto buffer = std::make_shared<DeviceBuffer>();
    alGenBuffers(1, &buffer->id);
    buffer->generation = currentGeneration;
    const std::vector<int16_t> reversedSamples = isBackwards ? ReverseSamples(clip) : std::vector<int16_t>();
    // This is a reference, because copying a long piece of music would take too much time.
    const std::vector<int16_t>& samples = isBackwards ? reversedSamples : clip.Samples();
    const ALenum format = clip.Channels() == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16;
    alBufferData(buffer->id, format, samples.data(), ALsizei(samples.size() * sizeof(int16_t)), clip.SampleRate());
    storedBuffer = buffer;
    return buffer->id;
}

// ---- voices of the device ----

void StopAndClear(DeviceVoice& voice) {
    alSourceStop(voice.source);
    alSourcei(voice.source, AL_BUFFER, 0);
    voice.clip.reset();
    voice.playsToEnd = false;
}

bool HasStopped(const DeviceVoice& voice) {
    ALint state = 0;
    alGetSourcei(voice.source, AL_SOURCE_STATE, &state);
    return state == AL_STOPPED;
}

bool IsFree(const DeviceVoice& voice) {
    if (voice.isAssigned) return false;
    if (!voice.clip || HasStopped(voice)) return true;
    const bool hasFadedOut = !voice.playsToEnd && PlaybackTime() >= voice.fadeOutEnd;
    return hasFadedOut;
}

// Returns null if the voice belonged to a device that was closed.
DeviceVoice* FindDeviceVoice(int index, int generation) {
    const bool isValid = index >= 0 && context && generation == currentGeneration;
    return isValid ? &deviceVoices[size_t(index)] : nullptr;
}

void SetMuffling(DeviceVoice& voice, float muffling) {
    static const auto genFilters = LPALGENFILTERS(alGetProcAddress("alGenFilters"));
    static const auto filterI = LPALFILTERI(alGetProcAddress("alFilteri"));
    static const auto filterF = LPALFILTERF(alGetProcAddress("alFilterf"));
    const bool areFiltersSupported = genFilters && filterI && filterF;
    if (voice.muffling == muffling || !areFiltersSupported) return;
    voice.muffling = muffling;
    if (!voice.filter) {
        genFilters(1, &voice.filter);
        filterI(voice.filter, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
    }
    constexpr float maxReduction = 36; // dB; how much softer high frequencies become
    filterF(voice.filter, AL_LOWPASS_GAINHF, std::pow(10.0f, -maxReduction * muffling / 20));
    alSourcei(voice.source, AL_DIRECT_FILTER, muffling > 0 ? ALint(voice.filter) : AL_FILTER_NULL);
}

// Returns the radius that a sound source must have to fill this angle at this distance.
float RadiusForSpread(float spreadDegrees, float distance) {
    constexpr float halfCircle = std::numbers::pi_v<float>; // radians
    constexpr float fullCircle = 2 * halfCircle;
    const float spread = std::clamp(spreadDegrees, 0.0f, 359.0f) * halfCircle / 180;
    const bool isListenerOutside = spread <= halfCircle;
    return isListenerOutside ? distance * std::sin(spread / 2) : distance * halfCircle / (fullCircle - spread);
}

void ApplySettings(DeviceVoice& voice, const VoiceSettings& settings) {
    // If a sound has no direction, OpenAL plays its samples unchanged. A stereo sound then keeps its left and right channels.
    const bool hasNoDirection = settings.position.LengthSquared() < 1e-6f || settings.spread >= 360;
    const Vector3 position = hasNoDirection ? Vector3() : settings.position;
    alSource3f(voice.source, AL_POSITION, position.x, position.y, -position.z); // OpenAL's z axis points backwards
    alSourcef(voice.source, AL_SOURCE_RADIUS, hasNoDirection ? 0 : RadiusForSpread(settings.spread, position.Length()));
    alSourcei(voice.source, AL_SOURCE_SPATIALIZE_SOFT, hasNoDirection ? AL_FALSE : AL_TRUE);

    constexpr float maxGain = 10;
    alSourcef(voice.source, AL_MAX_GAIN, maxGain);
    alSourcef(voice.source, AL_GAIN, settings.gain);
    alSourcef(voice.source, AL_PITCH, settings.pitch);
    alSourcei(voice.source, AL_LOOPING, settings.loops);
    SetMuffling(voice, settings.muffling);
}

// ---- opening a device ----

// Prepares the device that has just been opened. If that fails, closes it and returns false.
bool CreateContextAndVoices(const ALCint* attributes, const char* deviceDescription) {
    context = device ? alcCreateContext(device, attributes) : nullptr;
    const bool isReady = context && alcMakeContextCurrent(context);
    static bool hasLoggedFailure = false; // the game tries again from time to time, but logs only the first failure
    if (!isReady) {
        if (!hasLoggedFailure) LogWarning("No ", deviceDescription, " can be used; the game goes on without sound.");
        hasLoggedFailure = true;
        SoundDevice::Close();
        return false;
    }
    hasLoggedFailure = false;
    ++currentGeneration;
    alDistanceModel(AL_NONE); // AudioSource::VolumeAt takes the distance into account
    deviceVoices.resize(SoundDevice::voiceCount);
    for (DeviceVoice& voice : deviceVoices) {
        alGenSources(1, &voice.source);
        alSourcei(voice.source, AL_SOURCE_RELATIVE, AL_TRUE);
        alSourcef(voice.source, AL_ROLLOFF_FACTOR, 0);
    }
    return true;
}

} // namespace

bool SoundDevice::Open(int bufferSize) {
    Close();
    isRecording = false;
    device = alcOpenDevice(nullptr);
    constexpr int sampleRate = 44100;
    const int buffersPerSecond = sampleRate / std::max(bufferSize, 1);
    const ALCint attributes[] = {ALC_FREQUENCY, sampleRate, ALC_REFRESH, buffersPerSecond, 0};
    return CreateContextAndVoices(attributes, "sound card");
}

bool SoundDevice::OpenForRecording() {
    Close();
    isRecording = true;
    recordedSeconds = 0;
    device = alcLoopbackOpenDeviceSOFT(nullptr);
    const ALCint attributes[] = {ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_SHORT_SOFT, ALC_FREQUENCY, recordingRate, 0};
    return CreateContextAndVoices(attributes, "recording device");
}

void SoundDevice::Close() {
    for (DeviceVoice& voice : deviceVoices) StopAndClear(voice);
    deviceVoices.clear();
    alcMakeContextCurrent(nullptr);
    if (context) alcDestroyContext(context);
    if (device) alcCloseDevice(device);
    context = nullptr;
    device = nullptr;
    pauseStart.reset();
}

bool SoundDevice::IsOpen() { return context != nullptr; }

void SoundDevice::SetPaused(bool paused) {
    if (!device || !alcIsExtensionPresent(device, "ALC_SOFT_pause_device")) return;
    if (paused) alcDevicePauseSOFT(device);
    else alcDeviceResumeSOFT(device);

    if (paused && !pauseStart) pauseStart = RealTime();
    if (!paused && pauseStart) {
        pausedSeconds += RealTime() - *pauseStart;
        pauseStart.reset();
    }
}

bool SoundDevice::WasLost() {
    ALCint isConnected = 1;
    if (device && alcIsExtensionPresent(device, "ALC_EXT_disconnect")) alcGetIntegerv(device, ALC_CONNECTED, 1, &isConnected);
    return !isConnected;
}

std::vector<int16_t> SoundDevice::Render(int sampleCount) {
    std::vector<int16_t> samples(size_t(std::max(sampleCount, 0)) * 2);
    if (device && isRecording && sampleCount > 0) alcRenderSamplesSOFT(device, samples.data(), sampleCount);
    recordedSeconds += double(sampleCount) / recordingRate;
    return samples;
}

void SoundDevice::BeginChanges() {
    if (context) alcSuspendContext(context);
}
void SoundDevice::EndChanges() {
    if (context) alcProcessContext(context);
}

// ---- Voice ----

Voice& Voice::operator=(Voice&& other) noexcept {
    if (this == &other) return *this;
    FadeOutAndRelease();
    index = std::exchange(other.index, -1);
    deviceGeneration = other.deviceGeneration;
    isBackwards = other.isBackwards;
    return *this;
}

bool Voice::Start(const std::shared_ptr<const AudioClip>& clip, double position, const VoiceSettings& settings) {
    FadeOutAndRelease();
    const auto freeVoice = std::find_if(deviceVoices.begin(), deviceVoices.end(), IsFree);
    if (freeVoice == deviceVoices.end()) return false;
    DeviceVoice& voice = *freeVoice;
    if (voice.clip) StopAndClear(voice);
    index = int(freeVoice - deviceVoices.begin());
    deviceGeneration = currentGeneration;
    isBackwards = settings.isBackwards;

    voice.isAssigned = true;
    voice.clip = clip;
    alSourcei(voice.source, AL_BUFFER, ALint(GetOrCreateBuffer(*clip, isBackwards)));
    ApplySettings(voice, settings);
    const double positionInBuffer = isBackwards ? clip->SampleCount() - position : position;
    alSourcei(voice.source, AL_SAMPLE_OFFSET, std::clamp(int(positionInBuffer), 0, clip->SampleCount() - 1));
    alSourcePlay(voice.source);
    return true;
}

void Voice::ChangeSettings(const VoiceSettings& settings) {
    if (DeviceVoice* voice = FindDeviceVoice(index, deviceGeneration)) ApplySettings(*voice, settings);
}

bool Voice::IsAssigned() const { return FindDeviceVoice(index, deviceGeneration) != nullptr; }

bool Voice::IsPlaying() const {
    const DeviceVoice* voice = FindDeviceVoice(index, deviceGeneration);
    return voice && !HasStopped(*voice);
}

void Voice::FadeOutAndRelease() {
    constexpr double fadeOutDuration = 0.06; // seconds
    if (DeviceVoice* voice = FindDeviceVoice(index, deviceGeneration)) {
        voice->isAssigned = false;
        voice->fadeOutEnd = PlaybackTime() + fadeOutDuration;
        alSourcef(voice->source, AL_GAIN, 0); // OpenAL fades to this gain; stopping the source immediately would cause a click
    }
    index = -1;
}

void Voice::FinishAndRelease() {
    if (DeviceVoice* voice = FindDeviceVoice(index, deviceGeneration)) {
        voice->isAssigned = false;
        voice->playsToEnd = true;
        alSourcei(voice->source, AL_LOOPING, AL_FALSE);
    }
    index = -1;
}

} // namespace engine
