#include "engine/video/Film.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/channel_layout.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <condition_variable>
#include <cstring>
#include <deque>
#include <functional>
#include <mutex>
#include <stdexcept>
#include <thread>

namespace engine {

namespace {

// Others could make the decoder read further files or addresses.
constexpr const char* formats = "matroska,webm,mov,mp4,m4a,3gp,3g2,mj2";
constexpr int soundRate = 44100, soundChannels = 2;
constexpr size_t longestSound = size_t(soundRate) * soundChannels * 60 * 15; // samples of a quarter of an hour
constexpr int largestSide = 1280;                                            // pixels; larger pictures are made smaller
constexpr size_t picturesAhead = 8;

template <class T, void (*Free)(T**)> struct Freed {
    void operator()(T* pointer) const { Free(&pointer); }
};
using Codec = std::unique_ptr<AVCodecContext, Freed<AVCodecContext, avcodec_free_context>>;
using Frame = std::unique_ptr<AVFrame, Freed<AVFrame, av_frame_free>>;
using Packet = std::unique_ptr<AVPacket, Freed<AVPacket, av_packet_free>>;
using Resampler = std::unique_ptr<SwrContext, Freed<SwrContext, swr_free>>;
struct FreedScaler {
    void operator()(SwsContext* scaler) const { sws_freeContext(scaler); }
};
using Scaler = std::unique_ptr<SwsContext, FreedScaler>;

void Check(int result, const char* what) {
    if (result >= 0) return;
    char reason[AV_ERROR_MAX_STRING_SIZE];
    throw std::runtime_error(std::string(what) + ": " + av_make_error_string(reason, sizeof reason, result));
}

} // namespace

class Film::Decoder {
public:
    explicit Decoder(std::string film) : bytes(std::move(film)), worker([this] { Run(); }) {}
    ~Decoder() {
        {
            const std::lock_guard lock(mutex);
            isStopped = true;
        }
        changed.notify_all();
        worker.join();
    }

    struct Picture {
        double time;
        Texture::Pixels pixels;
    };
    mutable std::mutex mutex; // guards what follows
    std::condition_variable changed;
    State state = State::Opening;
    std::string error;
    std::shared_ptr<const AudioClip> sound;
    std::deque<Picture> pictures;
    bool isAtEnd = false;
    bool isStopped = false;
    double length = 0;

private:
    void Run();
    void Open();
    Codec OpenCodec(int stream) const;
    void DecodeSound();
    void DecodePictures();
    void Decode(int stream, const std::function<bool(const AVFrame&)>& use); // until `use` says false
    void AddSound(SwrContext& resampler, const AVFrame* frame, std::vector<int16_t>& samples) const;
    bool AddPicture(Scaler& scaler, const AVFrame& frame, double time);
    bool IsStopped() const {
        const std::lock_guard lock(mutex);
        return isStopped;
    }

    // ---- the file in memory ----
    static int Read(void* self, uint8_t* target, int size);
    static int64_t Seek(void* self, int64_t offset, int whence);
    const std::string bytes;
    size_t position = 0;

    struct CloseFormat {
        void operator()(AVFormatContext* format) const {
            AVIOContext* input = format->pb;
            avformat_close_input(&format);
            if (input) av_freep(&input->buffer);
            avio_context_free(&input);
        }
    };
    std::unique_ptr<AVFormatContext, CloseFormat> format;
    std::thread worker; // last: it uses all of the above
};

int Film::Decoder::Read(void* self, uint8_t* target, int size) {
    Decoder& film = *static_cast<Decoder*>(self);
    const size_t count = std::min(size_t(size), film.bytes.size() - film.position);
    if (count == 0) return AVERROR_EOF;
    std::memcpy(target, film.bytes.data() + film.position, count);
    film.position += count;
    return int(count);
}

int64_t Film::Decoder::Seek(void* self, int64_t offset, int whence) {
    Decoder& film = *static_cast<Decoder*>(self);
    const int64_t size = int64_t(film.bytes.size());
    if (whence & AVSEEK_SIZE) return size;
    const int64_t start = whence == SEEK_CUR ? int64_t(film.position) : whence == SEEK_END ? size : 0;
    if (offset < -start || offset > size - start) return AVERROR(EINVAL);
    film.position = size_t(start + offset);
    return int64_t(film.position);
}

void Film::Decoder::Run() {
    try {
        Open();
        DecodeSound();
        DecodePictures();
    } catch (const std::exception& failure) {
        const std::lock_guard lock(mutex);
        error = failure.what();
    }
    const std::lock_guard lock(mutex);
    isAtEnd = true;
    if (state == State::Ready) return;
    state = State::Failed;
    if (error.empty()) error = "the film has no pictures";
}

void Film::Decoder::Open() {
    av_log_set_level(AV_LOG_QUIET); // what matters comes back as an error
    constexpr int bufferSize = 64 << 10;
    AVFormatContext* opened = avformat_alloc_context();
    opened->pb = avio_alloc_context(static_cast<uint8_t*>(av_malloc(bufferSize)), bufferSize, 0, this, Read, nullptr, Seek);
    AVIOContext* input = opened->pb;
    AVDictionary* options = nullptr;
    av_dict_set(&options, "format_whitelist", formats, 0);
    const int result = avformat_open_input(&opened, nullptr, nullptr, &options); // frees the context when it fails
    av_dict_free(&options);
    if (result < 0) {
        av_freep(&input->buffer);
        avio_context_free(&input);
    }
    Check(result, "this is no film that can be played");
    format.reset(opened);
    Check(avformat_find_stream_info(opened, nullptr), "the film is damaged");
    const std::lock_guard lock(mutex);
    length = opened->duration > 0 ? double(opened->duration) / AV_TIME_BASE : 0;
}

Codec Film::Decoder::OpenCodec(int stream) const {
    const AVCodecParameters* parameters = format->streams[stream]->codecpar;
    const AVCodec* kind = avcodec_find_decoder(parameters->codec_id);
    if (!kind) throw std::runtime_error("there is no decoder for this kind of film");
    Codec codec(avcodec_alloc_context3(kind));
    Check(avcodec_parameters_to_context(codec.get(), parameters), "the film is damaged");
    codec->pkt_timebase = format->streams[stream]->time_base;
    Check(avcodec_open2(codec.get(), kind, nullptr), "the film cannot be decoded");
    return codec;
}

void Film::Decoder::Decode(int stream, const std::function<bool(const AVFrame&)>& use) {
    const Codec codec = OpenCodec(stream);
    const Packet packet(av_packet_alloc());
    const Frame frame(av_frame_alloc());
    Check(av_seek_frame(format.get(), stream, 0, AVSEEK_FLAG_BACKWARD), "the film has no beginning");
    const auto useFrames = [&] {
        while (avcodec_receive_frame(codec.get(), frame.get()) >= 0)
            if (!use(*frame)) return false;
        return true;
    };
    while (!IsStopped() && av_read_frame(format.get(), packet.get()) >= 0) {
        const bool isOurs = packet->stream_index == stream;
        if (isOurs) avcodec_send_packet(codec.get(), packet.get()); // a damaged one leaves a gap
        av_packet_unref(packet.get());
        if (isOurs && !useFrames()) return;
    }
    avcodec_send_packet(codec.get(), nullptr); // the last frames
    useFrames();
}

// ---- sound ----

void Film::Decoder::AddSound(SwrContext& resampler, const AVFrame* frame, std::vector<int16_t>& samples) const {
    const int most = swr_get_out_samples(&resampler, frame ? frame->nb_samples : 0);
    if (most <= 0) return;
    const size_t before = samples.size();
    samples.resize(before + size_t(most) * soundChannels);
    uint8_t* target = reinterpret_cast<uint8_t*>(samples.data() + before);
    const int count =
        swr_convert(&resampler, &target, most, frame ? const_cast<const uint8_t**>(frame->extended_data) : nullptr, frame ? frame->nb_samples : 0);
    samples.resize(before + size_t(std::max(count, 0)) * soundChannels);
}

void Film::Decoder::DecodeSound() {
    const int stream = av_find_best_stream(format.get(), AVMEDIA_TYPE_AUDIO, -1, -1, nullptr, 0);
    if (stream < 0) return;
    std::vector<int16_t> samples;
    Resampler resampler;
    Decode(stream, [&](const AVFrame& frame) {
        if (!resampler) {
            AVChannelLayout stereo = AV_CHANNEL_LAYOUT_STEREO;
            AVChannelLayout layout = frame.ch_layout;
            SwrContext* made = nullptr;
            Check(swr_alloc_set_opts2(&made, &stereo, AV_SAMPLE_FMT_S16, soundRate, &layout, AVSampleFormat(frame.format), frame.sample_rate, 0, nullptr),
                  "the sound cannot be used");
            resampler.reset(made);
            Check(swr_init(made), "the sound cannot be used");
        }
        AddSound(*resampler, &frame, samples);
        return samples.size() < longestSound;
    });
    if (resampler) AddSound(*resampler, nullptr, samples);
    if (samples.empty()) return;
    const std::lock_guard lock(mutex);
    sound = AudioClip::FromSamples(std::move(samples), soundChannels, soundRate);
}

// ---- pictures ----

void Film::Decoder::DecodePictures() {
    const int stream = av_find_best_stream(format.get(), AVMEDIA_TYPE_VIDEO, -1, -1, nullptr, 0);
    Check(stream, "the film has no pictures");
    const AVStream& pictureStream = *format->streams[stream];
    const double unit = av_q2d(pictureStream.time_base);
    const int64_t start = pictureStream.start_time == AV_NOPTS_VALUE ? 0 : pictureStream.start_time;
    Scaler scaler;
    Decode(stream, [&](const AVFrame& frame) { return AddPicture(scaler, frame, double(frame.best_effort_timestamp - start) * unit); });
}

bool Film::Decoder::AddPicture(Scaler& scaler, const AVFrame& frame, double time) {
    const double share = std::min(1.0, double(largestSide) / std::max({frame.width, frame.height, 1}));
    Picture picture{time, {std::max(1, int(frame.width * share)), std::max(1, int(frame.height * share)), {}}};
    Texture::Pixels& pixels = picture.pixels;
    pixels.rgba.resize(size_t(pixels.width) * size_t(pixels.height));
    scaler.reset(sws_getCachedContext(scaler.release(), frame.width, frame.height, AVPixelFormat(frame.format), pixels.width, pixels.height, AV_PIX_FMT_RGBA,
                                      SWS_BILINEAR, nullptr, nullptr, nullptr));
    if (!scaler) throw std::runtime_error("the pictures are of an unknown kind");
    uint8_t* const rows[] = {reinterpret_cast<uint8_t*>(pixels.rgba.data())};
    const int rowSizes[] = {pixels.width * 4};
    sws_scale(scaler.get(), frame.data, frame.linesize, 0, frame.height, rows, rowSizes);

    std::unique_lock lock(mutex);
    changed.wait(lock, [this] { return isStopped || pictures.size() < picturesAhead; });
    pictures.push_back(std::move(picture));
    state = State::Ready;
    return !isStopped;
}

// ---- from the game's side ----

Film::Film(std::string bytes) : decoder(std::make_unique<Decoder>(std::move(bytes))) {}
Film::~Film() = default;

Film::State Film::GetState() const {
    const std::lock_guard lock(decoder->mutex);
    return decoder->state;
}
std::string Film::Error() const {
    const std::lock_guard lock(decoder->mutex);
    return decoder->error;
}
std::shared_ptr<const AudioClip> Film::Sound() const {
    const std::lock_guard lock(decoder->mutex);
    return decoder->sound;
}
double Film::Length() const {
    const std::lock_guard lock(decoder->mutex);
    return decoder->length;
}
bool Film::HasEnded() const {
    const std::lock_guard lock(decoder->mutex);
    return decoder->isAtEnd && decoder->pictures.empty();
}

std::optional<Texture::Pixels> Film::TakeFrame(double seconds) {
    std::optional<Texture::Pixels> due;
    {
        const std::lock_guard lock(decoder->mutex);
        for (auto& pictures = decoder->pictures; !pictures.empty() && pictures.front().time <= seconds; pictures.pop_front())
            due = std::move(pictures.front().pixels);
    }
    if (due) decoder->changed.notify_all();
    return due;
}

} // namespace engine
