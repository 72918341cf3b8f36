/*
 * Converts the bytes of WAV and OGG files into clips of 16-bit samples, and samples back into a
 * WAV file. FromAsset chooses a decoder by the first four bytes, not by the file's extension. Both
 * decoders fill a DecodedSound without judging its channel count or sample rate; FromSamples
 * checks these and builds the clip. A failure in either step ends as a null clip and one logged
 * error.
 */
#include "engine/audio/AudioClip.h"

#include "engine/data/Log.h"

#include <stb/stb_vorbis.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <optional>
#include <string_view>

namespace engine {

namespace {

struct DecodedSound {
    std::vector<int16_t> samples;
    int channels = 0;
    int sampleRate = 0;
};

// ---- WAV ----

// Returns 0 if the number would be beyond the end of the data.
template <class T> T ReadNumber(std::string_view bytes, size_t offset) {
    // memcpy is used because a number in a file may start at an address that isn't aligned for T.
    // The zeros from a format chunk that is too short make IsSupported fail.
    T value{};
    if (offset + sizeof value <= bytes.size()) std::memcpy(&value, bytes.data() + offset, sizeof value);
    return value;
}

struct WavFormat {
    enum Encoding : uint16_t { Integer = 1, Float = 3, Extensible = 0xFFFE };
    uint16_t encoding = 0;
    uint16_t channels = 0;
    uint16_t bitsPerSample = 0;
    uint32_t sampleRate = 0;

    // Also protects DecodeWav from a division by zero: every accepted format has 1 to 4 bytes per
    // sample. A file without a format chunk keeps encoding 0 and is rejected here.
    bool IsSupported() const {
        const bool isSupportedInteger = encoding == Integer && (bitsPerSample == 8 || bitsPerSample == 16 || bitsPerSample == 24 || bitsPerSample == 32);
        const bool isSupportedFloat = encoding == Float && bitsPerSample == 32;
        return isSupportedInteger || isSupportedFloat;
    }
};

WavFormat ReadWavFormat(std::string_view formatChunk) {
    WavFormat format;
    format.encoding = ReadNumber<uint16_t>(formatChunk, 0);
    format.channels = ReadNumber<uint16_t>(formatChunk, 2);
    format.sampleRate = ReadNumber<uint32_t>(formatChunk, 4);
    format.bitsPerSample = ReadNumber<uint16_t>(formatChunk, 14);
    // An extensible format stores the real encoding in the first two bytes of a longer identifier,
    // which starts at byte 24 of the chunk.
    if (format.encoding == WavFormat::Extensible) format.encoding = ReadNumber<uint16_t>(formatChunk, 24);
    return format;
}

int16_t ReadSample(const WavFormat& format, std::string_view data, size_t offset) {
    if (format.encoding == WavFormat::Float) {
        // Float samples may go beyond full volume. Without the limit, 1.5 would become 49151,
        // which doesn't fit into 16 bits.
        const float sample = std::clamp(ReadNumber<float>(data, offset), -1.0f, 1.0f);
        return int16_t(std::lround(sample * 32767.0f));
    }
    if (format.bitsPerSample == 8) return int16_t((int(uint8_t(data[offset])) - 128) * 256); // 8-bit samples are unsigned
    const size_t bytesPerSample = format.bitsPerSample / 8;
    // The lowest byte comes first, so the upper half is in the last two bytes: a 24-bit sample is
    // read from offset + 1, a 32-bit sample from offset + 2.
    return ReadNumber<int16_t>(data, offset + bytesPerSample - 2); // the upper 16 bits are precise enough
}

std::optional<DecodedSound> DecodeWav(std::string_view bytes) {
    constexpr size_t fileHeaderSize = 12;
    constexpr size_t chunkHeaderSize = 8;
    WavFormat format;
    std::string_view data;
    size_t offset = fileHeaderSize;
    while (offset + chunkHeaderSize <= bytes.size()) {
        const std::string_view chunkName = bytes.substr(offset, 4);
        const size_t chunkSize = ReadNumber<uint32_t>(bytes, offset + 4);
        const std::string_view chunk = bytes.substr(offset + chunkHeaderSize, chunkSize); // shorter than chunkSize if the end of the file is missing
        if (chunkName == "fmt ") format = ReadWavFormat(chunk);
        else if (chunkName == "data") data = chunk;
        // Chunks start at even offsets. A chunk of 5 bytes therefore takes 8 + 5 + 1 = 14 bytes,
        // and without the padding the next name would be read one byte too early.
        const size_t padding = chunkSize % 2;
        offset += chunkHeaderSize + chunkSize + padding;
    }
    if (!format.IsSupported()) return {};

    DecodedSound sound{{}, format.channels, int(format.sampleRate)};
    const size_t bytesPerSample = format.bitsPerSample / 8;
    sound.samples.reserve(data.size() / bytesPerSample);
    for (size_t i = 0; i + bytesPerSample <= data.size(); i += bytesPerSample) sound.samples.push_back(ReadSample(format, data, i));
    return sound;
}

// ---- OGG ----

std::optional<DecodedSound> DecodeOgg(std::string_view bytes) {
    DecodedSound sound;
    short* decodedSamples = nullptr;
    const auto* data = reinterpret_cast<const unsigned char*>(bytes.data());
    const int samplesPerChannel = stb_vorbis_decode_memory(data, int(bytes.size()), &sound.channels, &sound.sampleRate, &decodedSamples);
    // The library allocates the samples with malloc, so they need free instead of delete. The
    // owner comes before the check so that every return releases them.
    const std::unique_ptr<short, decltype(&std::free)> samplesOwner(decodedSamples, std::free);
    if (samplesPerChannel <= 0) return {};
    sound.samples.assign(decodedSamples, decodedSamples + size_t(samplesPerChannel) * size_t(sound.channels));
    return sound;
}

} // namespace

std::shared_ptr<const AudioClip> AudioClip::FromAsset(const std::string& path, const std::string& bytes) {
    std::optional<DecodedSound> sound;
    if (bytes.starts_with("RIFF")) sound = DecodeWav(bytes);
    else if (bytes.starts_with("OggS")) sound = DecodeOgg(bytes);
    std::shared_ptr<const AudioClip> clip;
    if (sound) clip = FromSamples(std::move(sound->samples), sound->channels, sound->sampleRate);
    if (!clip) LogError(path, ": this is no sound that can be played; WAV and OGG with one or two channels are.");
    return clip;
}

std::shared_ptr<const AudioClip> AudioClip::FromSamples(std::vector<int16_t> samples, int channels, int sampleRate) {
    constexpr int minSampleRate = 1000, maxSampleRate = 200000;
    const bool areChannelsSupported = channels == 1 || channels == 2;
    const bool isRateSupported = sampleRate >= minSampleRate && sampleRate <= maxSampleRate;
    // At least one sample per channel is required, so a clip made here has a length above 0.
    if (!areChannelsSupported || !isRateSupported || samples.size() < size_t(channels)) return nullptr;
    const auto clip = std::make_shared<AudioClip>();
    const size_t incompleteSamples = samples.size() % size_t(channels); // samples at the end that don't exist for all channels
    samples.resize(samples.size() - incompleteSamples);
    clip->samples = std::move(samples);
    clip->channels = channels;
    clip->sampleRate = sampleRate;
    return clip;
}

std::string WriteWav(const std::vector<int16_t>& samples, int channels, int sampleRate) {
    constexpr int bytesPerSample = 2;
    // The 36 bytes are 4 for "WAVE", 24 for the format chunk and 8 for the header of the data
    // chunk.
    constexpr uint32_t headerSize = 36; // a WAV file doesn't count the first 8 bytes of its header
    const uint32_t dataSize = uint32_t(samples.size() * bytesPerSample);
    std::string bytes;
    // The type of the argument decides how many bytes are written, so the casts below are part of
    // the file format.
    const auto appendNumber = [&](auto value) { bytes.append(reinterpret_cast<const char*>(&value), sizeof value); };

    bytes += "RIFF";
    appendNumber(headerSize + dataSize);
    bytes += "WAVE";

    bytes += "fmt ";
    appendNumber(uint32_t(16)); // size of this chunk
    appendNumber(uint16_t(WavFormat::Integer));
    appendNumber(uint16_t(channels));
    appendNumber(uint32_t(sampleRate));
    appendNumber(uint32_t(sampleRate * channels * bytesPerSample)); // bytes per second
    appendNumber(uint16_t(channels * bytesPerSample));              // bytes per sample of all channels
    appendNumber(uint16_t(8 * bytesPerSample));

    bytes += "data";
    appendNumber(dataSize);
    bytes.append(reinterpret_cast<const char*>(samples.data()), dataSize);
    return bytes;
}

} // namespace engine
