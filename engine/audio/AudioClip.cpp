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

struct Decoded {
    std::vector<int16_t> samples;
    int channels = 0, sampleRate = 0;
};

template <class T> T ReadNumber(std::string_view bytes, size_t at) {
    T value{};
    if (at + sizeof value <= bytes.size()) std::memcpy(&value, bytes.data() + at, sizeof value);
    return value;
}

struct WavFormat {
    enum Kind : uint16_t { Integer = 1, Float = 3, Extensible = 0xFFFE };
    uint16_t kind = 0, channels = 0, bits = 0;
    uint32_t sampleRate = 0;
};

int16_t ReadSample(const WavFormat& format, std::string_view data, size_t at) {
    if (format.kind == WavFormat::Float) return int16_t(std::lround(std::clamp(ReadNumber<float>(data, at), -1.0f, 1.0f) * 32767.0f));
    if (format.bits == 8) return int16_t((int(uint8_t(data[at])) - 128) * 256);
    return ReadNumber<int16_t>(data, at + size_t(format.bits) / 8 - 2); // the upper 16 bits
}

std::optional<Decoded> DecodeWav(std::string_view bytes) {
    WavFormat format;
    std::string_view data;
    for (size_t at = 12; at + 8 <= bytes.size();) {
        const std::string_view name = bytes.substr(at, 4);
        const size_t size = ReadNumber<uint32_t>(bytes, at + 4);
        const std::string_view chunk = bytes.substr(at + 8, size); // a shortened file gives what there is
        if (name == "fmt ") {
            format = {ReadNumber<uint16_t>(chunk, 0), ReadNumber<uint16_t>(chunk, 2), ReadNumber<uint16_t>(chunk, 14), ReadNumber<uint32_t>(chunk, 4)};
            if (format.kind == WavFormat::Extensible) format.kind = ReadNumber<uint16_t>(chunk, 24);
        } else if (name == "data") {
            data = chunk;
        }
        at += 8 + size + size % 2;
    }
    const bool isInteger = format.kind == WavFormat::Integer && (format.bits == 8 || format.bits == 16 || format.bits == 24 || format.bits == 32);
    const bool isFloat = format.kind == WavFormat::Float && format.bits == 32;
    if (!isInteger && !isFloat) return {};
    Decoded decoded{{}, format.channels, int(format.sampleRate)};
    const size_t step = format.bits / 8;
    decoded.samples.reserve(data.size() / step);
    for (size_t at = 0; at + step <= data.size(); at += step) decoded.samples.push_back(ReadSample(format, data, at));
    return decoded;
}

std::optional<Decoded> DecodeOgg(std::string_view bytes) {
    Decoded decoded;
    short* samples = nullptr;
    const int count =
        stb_vorbis_decode_memory(reinterpret_cast<const unsigned char*>(bytes.data()), int(bytes.size()), &decoded.channels, &decoded.sampleRate, &samples);
    const std::unique_ptr<short, decltype(&std::free)> owned(samples, std::free);
    if (count <= 0) return {};
    decoded.samples.assign(samples, samples + size_t(count) * size_t(decoded.channels));
    return decoded;
}

} // namespace

std::shared_ptr<const AudioClip> AudioClip::FromAsset(const std::string& path, const std::string& bytes) {
    std::optional<Decoded> decoded;
    if (bytes.starts_with("RIFF")) decoded = DecodeWav(bytes);
    else if (bytes.starts_with("OggS")) decoded = DecodeOgg(bytes);
    std::shared_ptr<const AudioClip> clip;
    if (decoded) clip = FromSamples(std::move(decoded->samples), decoded->channels, decoded->sampleRate);
    if (!clip) LogError(path, ": this is no sound that can be played; WAV and OGG with one or two channels are.");
    return clip;
}

std::shared_ptr<const AudioClip> AudioClip::FromSamples(std::vector<int16_t> samples, int channels, int sampleRate) {
    if (channels < 1 || channels > 2 || sampleRate < 1000 || sampleRate > 200000 || samples.size() < size_t(channels)) return nullptr;
    const auto clip = std::make_shared<AudioClip>();
    samples.resize(samples.size() - samples.size() % size_t(channels));
    clip->samples = std::move(samples);
    clip->channels = channels;
    clip->sampleRate = sampleRate;
    return clip;
}

std::string WriteWav(const std::vector<int16_t>& samples, int channels, int sampleRate) {
    std::string bytes;
    const auto number = [&](auto value) { bytes.append(reinterpret_cast<const char*>(&value), sizeof value); };
    const uint32_t size = uint32_t(samples.size() * 2);
    bytes += "RIFF";
    number(uint32_t(36 + size));
    bytes += "WAVEfmt ";
    number(uint32_t(16));
    number(uint16_t(1));
    number(uint16_t(channels));
    number(uint32_t(sampleRate));
    number(uint32_t(sampleRate * channels * 2));
    number(uint16_t(channels * 2));
    number(uint16_t(16));
    bytes += "data";
    number(size);
    bytes.append(reinterpret_cast<const char*>(samples.data()), size);
    return bytes;
}

} // namespace engine
