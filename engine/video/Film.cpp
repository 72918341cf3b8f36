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

// Files of other formats can contain references, which would make the library open further files or addresses.
constexpr const char* allowedFormats = "matroska,webm,mov,mp4,m4a,3gp,3g2,mj2";

constexpr int soundRate = 44100; // samples per second and channel
constexpr int soundChannels = 2;
constexpr size_t maxSoundSeconds = 15 * 60;
constexpr size_t maxSampleCount = maxSoundSeconds * soundRate * soundChannels;

constexpr int maxFrameSide = 1280; // pixels; larger frames are scaled down
constexpr size_t maxQueuedFrames = 8;

// The library's objects, which are freed automatically.
template <class T, void (*Free)(T**)> struct Deleter {
    void operator()(T* pointer) const { Free(&pointer); }
};
using CodecPointer = std::unique_ptr<AVCodecContext, Deleter<AVCodecContext, avcodec_free_context>>;
using FramePointer = std::unique_ptr<AVFrame, Deleter<AVFrame, av_frame_free>>;
using PacketPointer = std::unique_ptr<AVPacket, Deleter<AVPacket, av_packet_free>>;
using ResamplerPointer = std::unique_ptr<SwrContext, Deleter<SwrContext, swr_free>>;

struct ScalerDeleter {
    void operator()(SwsContext* scaler) const { sws_freeContext(scaler); }
};
using ScalerPointer = std::unique_ptr<SwsContext, ScalerDeleter>;

void FreeInput(AVIOContext* input) {
    if (input) av_freep(&input->buffer);
    avio_context_free(&input);
}
struct FormatDeleter {
    void operator()(AVFormatContext* format) const {
        AVIOContext* input = format->pb; // closing the format doesn't free its input
        avformat_close_input(&format);
        FreeInput(input);
    }
};
using FormatPointer = std::unique_ptr<AVFormatContext, FormatDeleter>;

// Throws an exception if the result of a library function is an error.
void Check(int result, const char* problem) {
    if (result >= 0) return;
    char reason[AV_ERROR_MAX_STRING_SIZE];
    throw std::runtime_error(std::string(problem) + ": " + av_make_error_string(reason, sizeof reason, result));
}

} // namespace

class Film::Decoder {
public:
    explicit Decoder(std::string fileContents) : bytes(std::move(fileContents)), thread([this] { Run(); }) {}
    ~Decoder() {
        {
            const std::lock_guard lock(mutex);
            isStopped = true;
        }
        queueChanged.notify_all();
        thread.join();
    }

    struct DecodedFrame {
        double time; // seconds
        Texture::Pixels pixels;
    };

    // ---- used by both threads; lock `mutex` first ----
    mutable std::mutex mutex;
    std::condition_variable queueChanged; // a frame was taken from `frames`, or `isStopped` was set
    State state = State::Opening;
    std::string error;
    std::shared_ptr<const AudioClip> sound;
    std::deque<DecodedFrame> frames;
    bool isAtEnd = false;   // no more frames will follow
    bool isStopped = false; // tells the thread to end
    double length = 0;      // seconds

private:
    // ---- used only by the decoding thread ----
    void Run();
    void Open();
    CodecPointer OpenCodec(int stream) const;
    void DecodeStream(int stream, const std::function<bool(const AVFrame&)>& handleFrame);
    void DecodeSound();
    void DecodePictures();
    bool AddToQueue(DecodedFrame frame);
    bool IsStopped() const {
        const std::lock_guard lock(mutex);
        return isStopped;
    }

    // The library reads the file through these two functions.
    static int Read(void* decoder, uint8_t* target, int size);
    static int64_t Seek(void* decoder, int64_t offset, int whence);
    const std::string bytes;
    size_t position = 0; // where the next Read starts

    FormatPointer format;
    std::thread thread; // declared last, because it uses all other members
};

// ---- the file in memory ----

int Film::Decoder::Read(void* decoder, uint8_t* target, int size) {
    Decoder& self = *static_cast<Decoder*>(decoder);
    const size_t count = std::min(size_t(size), self.bytes.size() - self.position);
    if (count == 0) return AVERROR_EOF;
    std::memcpy(target, self.bytes.data() + self.position, count);
    self.position += count;
    return int(count);
}

int64_t Film::Decoder::Seek(void* decoder, int64_t offset, int whence) {
    Decoder& self = *static_cast<Decoder*>(decoder);
    const int64_t size = int64_t(self.bytes.size());
    if (whence & AVSEEK_SIZE) return size; // the library only asks for the size
    int64_t start = 0;
    if (whence == SEEK_CUR) start = int64_t(self.position);
    if (whence == SEEK_END) start = size;
    const bool isInsideFile = offset >= -start && offset <= size - start;
    if (!isInsideFile) return AVERROR(EINVAL);
    self.position = size_t(start + offset);
    return int64_t(self.position);
}

// ---- decoding ----

void Film::Decoder::Run() {
    try {
        Open();
        DecodeSound();
        DecodePictures();
    } catch (const std::exception& exception) {
        const std::lock_guard lock(mutex);
        error = exception.what();
    }
    const std::lock_guard lock(mutex);
    isAtEnd = true;
    if (state == State::Ready) return; // a film that is damaged in the middle is played up to that point
    state = State::Failed;
    if (error.empty()) error = "the film has no pictures";
}

void Film::Decoder::Open() {
    av_log_set_level(AV_LOG_QUIET); // Check() already reports the errors that matter
    constexpr int bufferSize = 64 << 10;
    AVIOContext* input = avio_alloc_context(static_cast<uint8_t*>(av_malloc(bufferSize)), bufferSize, 0, this, Read, nullptr, Seek);
    AVFormatContext* context = avformat_alloc_context();
    context->pb = input;
    AVDictionary* options = nullptr;
    av_dict_set(&options, "format_whitelist", allowedFormats, 0);
    const int result = avformat_open_input(&context, nullptr, nullptr, &options);
    av_dict_free(&options);
    if (result < 0) FreeInput(input); // the library has only freed the context
    Check(result, "this is no film that can be played");
    format.reset(context);
    Check(avformat_find_stream_info(context, nullptr), "the film is damaged");

    const std::lock_guard lock(mutex);
    length = context->duration > 0 ? double(context->duration) / AV_TIME_BASE : 0;
}

CodecPointer Film::Decoder::OpenCodec(int stream) const {
    const AVCodecParameters* parameters = format->streams[stream]->codecpar;
    const AVCodec* codecType = avcodec_find_decoder(parameters->codec_id);
    if (!codecType) throw std::runtime_error("there is no decoder for this kind of film");
    CodecPointer codec(avcodec_alloc_context3(codecType));
    Check(avcodec_parameters_to_context(codec.get(), parameters), "the film is damaged");
    codec->pkt_timebase = format->streams[stream]->time_base;
    Check(avcodec_open2(codec.get(), codecType, nullptr), "the film cannot be decoded");
    return codec;
}

// Decodes the sound or the pictures from the beginning. Passes each frame to `handleFrame`, until `handleFrame` returns false or the film ends.
void Film::Decoder::DecodeStream(int stream, const std::function<bool(const AVFrame&)>& handleFrame) {
    const CodecPointer codec = OpenCodec(stream);
    const PacketPointer packet(av_packet_alloc());
    const FramePointer frame(av_frame_alloc());
    Check(av_seek_frame(format.get(), stream, 0, AVSEEK_FLAG_BACKWARD), "the film has no beginning");

    const auto handleDecodedFrames = [&] {
        while (avcodec_receive_frame(codec.get(), frame.get()) >= 0)
            if (!handleFrame(*frame)) return false;
        return true;
    };
    while (!IsStopped() && av_read_frame(format.get(), packet.get()) >= 0) {
        const bool belongsToStream = packet->stream_index == stream;
        if (belongsToStream) avcodec_send_packet(codec.get(), packet.get()); // a damaged packet is skipped
        av_packet_unref(packet.get());
        if (belongsToStream && !handleDecodedFrames()) return;
    }
    avcodec_send_packet(codec.get(), nullptr); // at the end of the film, the codec still holds some frames
    handleDecodedFrames();
}

// ---- sound ----

// Creates a converter from the sound format of this frame to the format that AudioClip needs.
static ResamplerPointer CreateResampler(const AVFrame& frame) {
    constexpr const char* problem = "the sound cannot be used";
    AVChannelLayout stereo = AV_CHANNEL_LAYOUT_STEREO;
    AVChannelLayout layout = frame.ch_layout;
    SwrContext* context = nullptr;
    const int result =
        swr_alloc_set_opts2(&context, &stereo, AV_SAMPLE_FMT_S16, soundRate, &layout, AVSampleFormat(frame.format), frame.sample_rate, 0, nullptr);
    Check(result, problem);
    ResamplerPointer resampler(context);
    Check(swr_init(context), problem);
    return resampler;
}

// Appends the sound of a frame to `samples`. If `frame` is null, appends what the resampler has kept back from earlier frames.
static void AppendSound(std::vector<int16_t>& samples, SwrContext& resampler, const AVFrame* frame) {
    const int inputCount = frame ? frame->nb_samples : 0; // all counts are samples per channel
    const uint8_t** input = frame ? const_cast<const uint8_t**>(frame->extended_data) : nullptr;
    const int maxOutputCount = swr_get_out_samples(&resampler, inputCount);
    if (maxOutputCount <= 0) return;

    const size_t previousSize = samples.size();
    samples.resize(previousSize + size_t(maxOutputCount) * soundChannels);
    uint8_t* output = reinterpret_cast<uint8_t*>(samples.data() + previousSize);
    const int outputCount = std::max(swr_convert(&resampler, &output, maxOutputCount, input, inputCount), 0);
    samples.resize(previousSize + size_t(outputCount) * soundChannels);
}

void Film::Decoder::DecodeSound() {
    const int stream = av_find_best_stream(format.get(), AVMEDIA_TYPE_AUDIO, -1, -1, nullptr, 0);
    if (stream < 0) return; // a silent film
    std::vector<int16_t> samples;
    ResamplerPointer resampler;
    DecodeStream(stream, [&](const AVFrame& frame) {
        if (!resampler) resampler = CreateResampler(frame);
        AppendSound(samples, *resampler, &frame);
        return samples.size() < maxSampleCount;
    });
    if (resampler) AppendSound(samples, *resampler, nullptr);
    if (samples.empty()) return;
    const std::lock_guard lock(mutex);
    sound = AudioClip::FromSamples(std::move(samples), soundChannels, soundRate);
}

// ---- pictures ----

// Converts a frame to pixels, and scales it down if it is too large. Pass the same `scaler` for all frames: it is created when it is first needed.
static Texture::Pixels ConvertToPixels(const AVFrame& frame, ScalerPointer& scaler) {
    const int longerSide = std::max({frame.width, frame.height, 1});
    const double scale = std::min(1.0, double(maxFrameSide) / longerSide);
    Texture::Pixels pixels;
    pixels.width = std::max(1, int(frame.width * scale));
    pixels.height = std::max(1, int(frame.height * scale));
    pixels.rgba.resize(size_t(pixels.width) * size_t(pixels.height));

    // The library returns the previous scaler if it fits this frame, too. Otherwise it frees the previous scaler and creates a new one.
    SwsContext* previousScaler = scaler.release();
    scaler.reset(sws_getCachedContext(previousScaler, frame.width, frame.height, AVPixelFormat(frame.format), pixels.width, pixels.height, AV_PIX_FMT_RGBA,
                                      SWS_BILINEAR, nullptr, nullptr, nullptr));
    if (!scaler) throw std::runtime_error("the pictures are of an unknown kind");
    uint8_t* const rows[] = {reinterpret_cast<uint8_t*>(pixels.rgba.data())};
    const int bytesPerRow[] = {pixels.width * 4};
    sws_scale(scaler.get(), frame.data, frame.linesize, 0, frame.height, rows, bytesPerRow);
    return pixels;
}

void Film::Decoder::DecodePictures() {
    const int streamIndex = av_find_best_stream(format.get(), AVMEDIA_TYPE_VIDEO, -1, -1, nullptr, 0);
    Check(streamIndex, "the film has no pictures");
    const AVStream& stream = *format->streams[streamIndex];
    const double secondsPerUnit = av_q2d(stream.time_base); // the file stores the times of frames in a unit of its own
    const int64_t startTime = stream.start_time == AV_NOPTS_VALUE ? 0 : stream.start_time;
    ScalerPointer scaler;
    DecodeStream(streamIndex, [&](const AVFrame& frame) {
        const double time = double(frame.best_effort_timestamp - startTime) * secondsPerUnit;
        return AddToQueue({time, ConvertToPixels(frame, scaler)});
    });
}

// Waits until there is room in the queue, then adds the frame. Returns false if the film was stopped meanwhile.
bool Film::Decoder::AddToQueue(DecodedFrame frame) {
    std::unique_lock lock(mutex);
    queueChanged.wait(lock, [this] { return isStopped || frames.size() < maxQueuedFrames; });
    frames.push_back(std::move(frame));
    state = State::Ready;
    return !isStopped;
}

// ---- used by the main thread ----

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
    return decoder->isAtEnd && decoder->frames.empty();
}

std::optional<Texture::Pixels> Film::TakeFrame(double seconds) {
    std::optional<Texture::Pixels> latestFrame;
    {
        const std::lock_guard lock(decoder->mutex);
        auto& frames = decoder->frames;
        while (!frames.empty() && frames.front().time <= seconds) {
            latestFrame = std::move(frames.front().pixels);
            frames.pop_front();
        }
    }
    if (latestFrame) decoder->queueChanged.notify_all();
    return latestFrame;
}

} // namespace engine
