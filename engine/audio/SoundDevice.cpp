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
#include <vector>

namespace engine {

namespace {

struct Slot {
    ALuint source = 0, filter = 0;
    std::shared_ptr<const AudioClip> clip; // must outlive its use by the source
    bool isHeld = false;
    bool isFinishing = false;
    double freeFrom = 0; // it has faded out by then
    float muffling = -1;
};

ALCdevice* device = nullptr;
ALCcontext* context = nullptr;
int generation = 0; // changes with each opening: what belonged to an earlier one is void
std::vector<Slot> slots;

// A sound stops over this time: cut off at once it would click.
constexpr double fadeOut = 0.06; // seconds

// The time that is heard: the wall clock's, or as much as was recorded.
bool isRecording = false;
double recorded = 0;
double Now() { return isRecording ? recorded : std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

struct DeviceBuffer {
    ALuint name = 0;
    int generation = 0;
    ~DeviceBuffer() {
        if (context && generation == engine::generation) alDeleteBuffers(1, &name);
    }
};

ALuint BufferOf(const AudioClip& clip, bool isBackwards) {
    std::shared_ptr<void>& kept = clip.deviceData[isBackwards];
    if (kept && std::static_pointer_cast<DeviceBuffer>(kept)->generation == generation) return std::static_pointer_cast<DeviceBuffer>(kept)->name;
    const auto buffer = std::make_shared<DeviceBuffer>();
    alGenBuffers(1, &buffer->name);
    buffer->generation = generation;
    std::vector<int16_t> reversed;
    if (isBackwards) {
        reversed.assign(clip.Samples().rbegin(), clip.Samples().rend());
        if (clip.Channels() == 2)
            for (size_t i = 0; i + 1 < reversed.size(); i += 2) std::swap(reversed[i], reversed[i + 1]);
    }
    const std::vector<int16_t>& samples = isBackwards ? reversed : clip.Samples(); // a copy of a piece of music takes a frame's time
    alBufferData(buffer->name, clip.Channels() == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, samples.data(), ALsizei(samples.size() * 2), clip.SampleRate());
    kept = buffer;
    return buffer->name;
}

bool Finish(const ALCint* attributes, const char* what) {
    context = device ? alcCreateContext(device, attributes) : nullptr;
    static bool isMissing = false; // told once, however often one is looked for
    const bool wasMissing = std::exchange(isMissing, !context || !alcMakeContextCurrent(context));
    if (isMissing) {
        if (!wasMissing) LogWarning("No ", what, " can be used; the game goes on without sound.");
        SoundDevice::Close();
        return false;
    }
    ++generation;
    alDistanceModel(AL_NONE); // gains are worked out before
    slots.resize(SoundDevice::voiceCount);
    for (Slot& slot : slots) {
        alGenSources(1, &slot.source);
        alSourcei(slot.source, AL_SOURCE_RELATIVE, AL_TRUE);
        alSourcef(slot.source, AL_ROLLOFF_FACTOR, 0);
    }
    return true;
}

void Clear(Slot& slot) {
    alSourceStop(slot.source);
    alSourcei(slot.source, AL_BUFFER, 0);
    slot.clip.reset();
    slot.isFinishing = false;
}

bool IsStopped(const Slot& slot) {
    ALint state = 0;
    alGetSourcei(slot.source, AL_SOURCE_STATE, &state);
    return state == AL_STOPPED;
}

// A voice that fades out or plays to its end is free once that is over.
bool BecomesFree(Slot& slot) {
    if (slot.isHeld) return false;
    if (!slot.clip) return true;
    if (!IsStopped(slot) && (slot.isFinishing || Now() < slot.freeFrom)) return false;
    Clear(slot);
    return true;
}

void SetMuffling(Slot& slot, float muffling) {
    static const auto genFilters = LPALGENFILTERS(alGetProcAddress("alGenFilters"));
    static const auto filterI = LPALFILTERI(alGetProcAddress("alFilteri"));
    static const auto filterF = LPALFILTERF(alGetProcAddress("alFilterf"));
    if (slot.muffling == muffling || !genFilters || !filterI || !filterF) return;
    slot.muffling = muffling;
    if (!slot.filter) {
        genFilters(1, &slot.filter);
        filterI(slot.filter, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
    }
    constexpr float strongest = 36; // dB off the treble
    filterF(slot.filter, AL_LOWPASS_GAINHF, std::pow(10.0f, -strongest * muffling / 20));
    alSourcei(slot.source, AL_DIRECT_FILTER, muffling > 0 ? ALint(slot.filter) : AL_FILTER_NULL);
}

// The library wants the size of the source, not the angle that it fills.
float RadiusFor(float spread, float distance) {
    constexpr float half = std::numbers::pi_v<float>, whole = 2 * half;
    const float angle = std::clamp(spread, 0.0f, 359.0f) * half / 180;
    return angle <= half ? distance * std::sin(angle / 2) : distance * half / (whole - angle);
}

void Apply(Slot& slot, const VoiceSettings& settings) {
    Vector3 position = settings.position;
    if (position.LengthSquared() < 1e-6f || settings.spread >= 360) position = {0, 0, 0};
    alSource3f(slot.source, AL_POSITION, position.x, position.y, -position.z); // right-handed there
    alSourcef(slot.source, AL_SOURCE_RADIUS, position == Vector3() ? 0 : RadiusFor(settings.spread, position.Length()));
    // Two channels are either heard as they are, or placed like one.
    alSourcei(slot.source, AL_SOURCE_SPATIALIZE_SOFT, position == Vector3() ? AL_FALSE : AL_TRUE);
    alSourcef(slot.source, AL_MAX_GAIN, 10);
    alSourcef(slot.source, AL_GAIN, settings.gain);
    alSourcef(slot.source, AL_PITCH, settings.pitch);
    alSourcei(slot.source, AL_LOOPING, settings.loops);
    SetMuffling(slot, settings.muffling);
}

Slot* SlotOf(int index, int ofGeneration) { return index >= 0 && context && ofGeneration == generation ? &slots[size_t(index)] : nullptr; }

} // namespace

bool SoundDevice::Open(int bufferSize) {
    Close();
    isRecording = false;
    device = alcOpenDevice(nullptr);
    constexpr int rate = 44100;
    const ALCint attributes[] = {ALC_FREQUENCY, rate, ALC_REFRESH, rate / std::max(bufferSize, 1), 0};
    return Finish(attributes, "sound card");
}

bool SoundDevice::OpenForRecording() {
    Close();
    isRecording = true;
    recorded = 0;
    device = alcLoopbackOpenDeviceSOFT(nullptr);
    const ALCint attributes[] = {ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_SHORT_SOFT, ALC_FREQUENCY, recordingRate, 0};
    return Finish(attributes, "recording device");
}

void SoundDevice::Close() {
    for (Slot& slot : slots) Clear(slot);
    slots.clear();
    alcMakeContextCurrent(nullptr);
    if (context) alcDestroyContext(context);
    if (device) alcCloseDevice(device);
    context = nullptr;
    device = nullptr;
}

bool SoundDevice::IsOpen() { return context != nullptr; }

void SoundDevice::SetPaused(bool paused) {
    if (!device || !alcIsExtensionPresent(device, "ALC_SOFT_pause_device")) return;
    if (paused) alcDevicePauseSOFT(device);
    else alcDeviceResumeSOFT(device);
}

bool SoundDevice::WasLost() {
    ALCint isConnected = 1;
    if (device && alcIsExtensionPresent(device, "ALC_EXT_disconnect")) alcGetIntegerv(device, ALC_CONNECTED, 1, &isConnected);
    return !isConnected;
}

std::vector<int16_t> SoundDevice::Render(int sampleCount) {
    std::vector<int16_t> samples(size_t(std::max(sampleCount, 0)) * 2);
    if (device && isRecording && sampleCount > 0) alcRenderSamplesSOFT(device, samples.data(), sampleCount);
    recorded += double(sampleCount) / recordingRate;
    return samples;
}

void SoundDevice::BeginChanges() {
    if (context) alcSuspendContext(context);
}
void SoundDevice::EndChanges() {
    if (context) alcProcessContext(context);
}

// ---- voices ----

Voice& Voice::operator=(Voice&& other) noexcept {
    if (this == &other) return *this;
    Release();
    index = std::exchange(other.index, -1);
    generation = other.generation;
    isBackwards = other.isBackwards;
    return *this;
}

bool Voice::Start(const std::shared_ptr<const AudioClip>& clip, bool backwards, double position, const VoiceSettings& settings) {
    Release();
    const auto free = std::find_if(slots.begin(), slots.end(), BecomesFree);
    if (free == slots.end()) return false;
    index = int(free - slots.begin());
    generation = engine::generation;
    isBackwards = backwards;
    free->isHeld = true;
    free->clip = clip;
    alSourcei(free->source, AL_BUFFER, ALint(BufferOf(*clip, backwards)));
    Apply(*free, settings);
    const int start = std::clamp(int(backwards ? clip->SampleCount() - position : position), 0, clip->SampleCount() - 1);
    alSourcei(free->source, AL_SAMPLE_OFFSET, start);
    alSourcePlay(free->source);
    return true;
}

void Voice::Change(const VoiceSettings& settings) {
    if (Slot* slot = SlotOf(index, generation)) Apply(*slot, settings);
}

bool Voice::IsHeld() const { return SlotOf(index, generation) != nullptr; }

bool Voice::IsPlaying() const {
    const Slot* slot = SlotOf(index, generation);
    return slot && !IsStopped(*slot);
}

void Voice::Release() {
    if (Slot* slot = SlotOf(index, generation)) {
        slot->isHeld = false;
        slot->freeFrom = Now() + fadeOut;
        alSourcef(slot->source, AL_GAIN, 0);
    }
    index = -1;
}

void Voice::LetFinish() {
    if (Slot* slot = SlotOf(index, generation)) {
        slot->isHeld = false;
        slot->isFinishing = true;
        alSourcei(slot->source, AL_LOOPING, AL_FALSE);
    }
    index = -1;
}

} // namespace engine
