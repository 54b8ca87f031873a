/*
 * Opens a video from memory, disk or the web and decodes it in parts: pictures as RGBA pixels,
 * sound tracks as stereo samples at the mixer's rate. Open finds the source, then the streams and
 * their decoders. Read is then called until a part is marked as the last, after which Rewind must
 * come before more reading. The end of the latest picture, m_end, serves as the clock: it decides
 * how long a part gets, and the tracks are filled or cut to match it. One packet and one frame are
 * reused for all streams.
 */
#include "engine/media/VideoFile.h"

#include "engine/io/Files.h"
#include "engine/io/WebTransfer.h"
#include "engine/media/Sound.h"
#include "engine/objects/AtStart.h"

extern "C"
{
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

namespace
{
constexpr int c_largest = 8192;

std::string Reason(int error)
{
    char text[AV_ERROR_MAX_STRING_SIZE] = {};
    av_strerror(error, text, sizeof text);
    return text;
}

/// Addresses are formed by putting "file://" or "file:///" before an absolute path.
std::string PathOf(const std::string& address)
{
    constexpr std::string_view c_scheme = "file://";
    return address.starts_with(c_scheme) ? address.substr(c_scheme.size()) : address;
}

/// What a video file may be. A list of parts would open the files that it names.
constexpr const char* c_fileFormats =
    "mov,matroska,avi,mpeg,mpegts,mpegvideo,ogg,flv,asf,h264,ivf,yuv4mpegpipe";

// The container keeps the address of `stop`, so the flag must outlive it. Once set, it makes
// blocking calls of the library give up with an error.
AVFormatContext* NewContainer(const std::atomic<bool>& stop)
{
    AVFormatContext* container = avformat_alloc_context();
    container->interrupt_callback = {[](void* flag) -> int
                                     { return static_cast<const std::atomic<bool>*>(flag)->load(); },
                                     const_cast<std::atomic<bool>*>(&stop)};
    return container;
}

/// Where the server has led to; empty when the library does not say.
std::string PlaceOf(const AVFormatContext& container)
{
    std::uint8_t* place = nullptr;
    if (!container.pb || av_opt_get(container.pb, "location", AV_OPT_SEARCH_CHILDREN, &place) < 0 || !place)
        return {};
    std::string text(reinterpret_cast<char*>(place));
    av_free(place);
    return text;
}

/// Left alone, the scaler reads all colours by the rules of old television, whatever the file says.
void TellColors(SwsContext& scaler, const AVFrame& frame)
{
    constexpr int c_one = 1 << 16;
    const int* rules = sws_getCoefficients(frame.colorspace);
    // Contrast and saturation are fixed-point numbers in which 65536 means unchanged. The output
    // takes the full range from 0 to 255.
    sws_setColorspaceDetails(&scaler, rules, frame.color_range == AVCOL_RANGE_JPEG, rules, 1, 0, c_one,
                             c_one);
}

/// Reports go to the caller; the libraries would write to standard error besides.
const AtStart s_isQuiet = [] { av_log_set_level(AV_LOG_QUIET); };
} // namespace

// Where a free function wants the address of a pointer, to set it to null, it gets that of the
// parameter, which is a copy.
void VideoFile::Free::operator()(AVCodecContext* context) const
{
    avcodec_free_context(&context);
}
void VideoFile::Free::operator()(AVFormatContext* context) const
{
    avformat_close_input(&context);
}
void VideoFile::Free::operator()(AVFrame* frame) const
{
    av_frame_free(&frame);
}
void VideoFile::Free::operator()(AVIOContext* context) const
{
    // The library may have replaced the buffer it was given, so the current one is freed.
    // avio_context_free leaves it alone.
    av_freep(&context->buffer);
    avio_context_free(&context);
}
void VideoFile::Free::operator()(AVPacket* packet) const
{
    av_packet_free(&packet);
}
void VideoFile::Free::operator()(SwrContext* context) const
{
    swr_free(&context);
}
void VideoFile::Free::operator()(SwsContext* context) const
{
    sws_freeContext(context);
}

bool VideoSource::isRemote() const
{
    // Bytes win over an address, even one on the web.
    return !bytes && (address.starts_with("http://") || address.starts_with("https://"));
}

VideoFile::VideoFile() : m_packet(av_packet_alloc()), m_frame(av_frame_alloc()) {}

Result<std::unique_ptr<VideoFile>> VideoFile::Open(const VideoSource& source, const std::atomic<bool>& stop)
{
    // Made on the heap before anything opens, because the reader keeps the address of m_memory. On
    // failure, its destruction frees what was opened so far.
    std::unique_ptr<VideoFile> file(new VideoFile);
    if (Result<void> opened = file->OpenSource(source, stop); !opened)
        return Failure{opened.error()};
    if (Result<void> opened = file->OpenStreams(); !opened)
        return Failure{opened.error()};
    return file;
}

Result<void> VideoFile::OpenSource(const VideoSource& source, const std::atomic<bool>& stop)
{
    if (source.isRemote())
        return OpenRemote(source.address, stop);
    AVFormatContext* container = NewContainer(stop);
    AVDictionary* options = nullptr;
    std::string address;
    if (source.bytes)
    {
        constexpr int c_bufferSize = 65536;
        m_memory = {source.bytes};
        auto read = [](void* from, std::uint8_t* to, int size) -> int
        {
            auto& memory = *static_cast<Memory*>(from);
            std::size_t count = std::min(std::size_t(size), memory.bytes->size() - memory.at);
            std::memcpy(to, memory.bytes->data() + memory.at, count);
            memory.at += count;
            // At the end the count is 0, which the library wants to hear as an explicit end.
            return count ? int(count) : AVERROR_EOF;
        };
        auto seek = [](void* from, std::int64_t offset, int whence) -> std::int64_t
        {
            auto& memory = *static_cast<Memory*>(from);
            auto size = std::int64_t(memory.bytes->size());
            // This only asks for the size and must not move the position.
            if (whence & AVSEEK_SIZE)
                return size;
            whence &= ~AVSEEK_FORCE;
            offset += whence == SEEK_CUR ? std::int64_t(memory.at) : whence == SEEK_END ? size : 0;
            // Keeps the position within the bytes, so that the subtraction in `read` cannot wrap.
            if (offset < 0 || offset > size)
                return AVERROR(EINVAL);
            memory.at = std::size_t(offset);
            return offset;
        };
        m_reader.reset(avio_alloc_context(static_cast<unsigned char*>(av_malloc(c_bufferSize)), c_bufferSize,
                                          0, &m_memory, read, nullptr, seek));
        container->pb = m_reader.get();
        av_dict_set(&options, "protocol_whitelist", "", 0);
    }
    else
    {
        std::string path = PathOf(source.address);
        if (!Files::Exists(path))
        {
            // Freed by hand, since avformat_open_input is not reached on this path.
            avformat_free_context(container);
            return Failure{"there is no file " + path};
        }
        av_dict_set(&options, "protocol_whitelist", "file", 0);
        av_dict_set(&options, "format_whitelist", c_fileFormats, 0);
        address = "file:" + path; // else a colon in the path would name another protocol
    }
    int error = avformat_open_input(&container, address.c_str(), nullptr, &options); // frees it on failure
    av_dict_free(&options);
    if (error < 0)
        return Failure{"no video that can be read: " + Reason(error)};
    m_container.reset(container);
    return {};
}

Result<void> VideoFile::OpenRemote(const std::string& asked, const std::atomic<bool>& stop)
{
    // The library would go from https over http to https, and whoever sits on that step would choose the video.
    const bool isSecret = asked.starts_with("https:");
    const std::string address = isSecret ? WebTransfer::FinalAddress(asked, stop) : asked;
    // The library trusts the system's authorities or those of one file, so each file has its turn after the system's.
    std::vector<std::string> authorities = WebTransfer::CertificateAuthorities();
    authorities.insert(authorities.begin(), "");
    int error = 0;
    for (const std::string& authority : authorities)
    {
        // A failed attempt frees its container, so each authority needs a new one.
        AVFormatContext* container = NewContainer(stop);
        AVDictionary* options = nullptr;
        // A list of parts from outside must not open files here, nor may its parts come over a line that others hold.
        av_dict_set(&options, "protocol_whitelist", isSecret ? "https,tcp,tls" : "http,https,tcp,tls", 0);
        av_dict_set(&options, "tls_verify", "1", 0); // the library's default trusts any server
        av_dict_set(&options, "rw_timeout", "15000000", 0);
        if (!authority.empty())
            av_dict_set(&options, "ca_file", authority.c_str(), 0);
        error = avformat_open_input(&container, address.c_str(), nullptr, &options); // frees it on failure
        av_dict_free(&options);
        if (error >= 0)
        {
            m_container.reset(container);
            // Any place but the resolved address means that the server led on once more. An empty
            // place counts as a mismatch too.
            if (isSecret && PlaceOf(*container) != address)
                return Failure{"the address leads to one that anybody may read and change"};
            return {};
        }
        if (error != AVERROR(EIO)) // what a refused certificate gives
            break;
    }
    return Failure{"no video that can be read: " + Reason(error)};
}

Result<void> VideoFile::OpenStreams()
{
    if (int error = avformat_find_stream_info(m_container.get(), nullptr); error < 0)
        return Failure{"no video that can be read: " + Reason(error)};
    m_stream = av_find_best_stream(m_container.get(), AVMEDIA_TYPE_VIDEO, -1, -1, nullptr, 0);
    if (m_stream >= 0)
        m_decoder = OpenDecoder(m_stream);
    if (!m_decoder)
        return Failure{"the video has no pictures that can be decoded"};
    m_width = m_decoder->width;
    m_height = m_decoder->height;
    if (m_width < 1 || m_height < 1 || m_width > c_largest || m_height > c_largest)
        return Failure{"the video has the size " + std::to_string(m_width) + " x " +
                       std::to_string(m_height)};
    // The duration counts microseconds: 2500000 gives 2.5 seconds. Without one, the length keeps
    // its initial value.
    if (m_container->duration > 0)
        m_length = double(m_container->duration) / AV_TIME_BASE;
    // Tracks that cannot be decoded are left out, so a position in m_tracks, and in the sounds of
    // a part, is not a stream index. Each track keeps that index itself.
    for (unsigned i = 0; i < m_container->nb_streams; ++i)
        if (m_container->streams[i]->codecpar->codec_type == AVMEDIA_TYPE_AUDIO)
            if (Owned<AVCodecContext> decoder = OpenDecoder(int(i)))
                m_tracks.push_back({int(i), std::move(decoder), Owned<SwrContext>(swr_alloc())});
    return {};
}

VideoFile::Owned<AVCodecContext> VideoFile::OpenDecoder(int stream) const
{
    const AVStream& from = *m_container->streams[stream];
    const AVCodec* codec = avcodec_find_decoder(from.codecpar->codec_id);
    Owned<AVCodecContext> decoder(codec ? avcodec_alloc_context3(codec) : nullptr);
    if (!decoder || avcodec_parameters_to_context(decoder.get(), from.codecpar) < 0)
        return nullptr;
    // Without it the decoder does not know the unit of the packets' times.
    decoder->pkt_timebase = from.time_base;
    // The size may change in mid-stream, so the decoder itself refuses larger frames.
    decoder->max_pixels = std::int64_t(c_largest) * c_largest;
    if (avcodec_open2(decoder.get(), codec, nullptr) < 0)
        return nullptr;
    return decoder;
}

// Reads packets until enough picture time has gathered, then brings each track in line with the
// pictures. The last part drains the decoders, which take no more packets until Rewind flushes
// them.
Result<VideoPart> VideoFile::Read(double seconds, bool loops)
{
    constexpr std::size_t c_maxPixels = std::size_t(1) << 24;
    VideoPart part;
    part.sounds.resize(m_tracks.size());
    auto takePicture = [&] { TakePicture(part); };
    double start = m_end;
    // Bounds the memory of a part: 1920 x 1080 allows 16777216 / 2073600, so 8 pictures. 8192 x
    // 8192 would give 0, with which reading would never get on, hence at least 1.
    std::size_t most = std::max<std::size_t>(1, c_maxPixels / (std::size_t(m_width) * std::size_t(m_height)));
    while (m_end - start < seconds && part.pictures.size() < std::min<std::size_t>(most, 64))
    {
        int error = av_read_frame(m_container.get(), m_packet.get());
        if (error < 0 && error != AVERROR_EOF)
            return Failure{"the video breaks off: " + Reason(error)};
        // Without a packet, the decoders give what they still hold.
        part.isLast = error == AVERROR_EOF;
        const AVPacket* packet = part.isLast ? nullptr : m_packet.get();
        if (!packet || packet->stream_index == m_stream)
            Decode(*m_decoder, packet, takePicture);
        for (std::size_t i = 0; i < m_tracks.size(); ++i)
            if (!packet || packet->stream_index == m_tracks[i].stream)
                Decode(*m_tracks[i].decoder, packet,
                       [&] { TakeSound(m_tracks[i], m_frame.get(), part.sounds[i]); });
        av_packet_unref(m_packet.get());
        if (part.isLast)
            break;
    }
    for (std::size_t i = 0; i < m_tracks.size(); ++i)
    {
        Track& track = m_tracks[i];
        std::vector<float>& sound = part.sounds[i];
        if (part.isLast)
        {
            // Takes the resampler's tail before the length is measured below. Once closed, the
            // resampler sets itself up again at the next frame, after a rewind.
            TakeSound(track, nullptr, sound);
            swr_close(track.resampler.get());
        }
        // Where a track has no sound for a second or more, there is silence.
        const std::int64_t end = SoundEnd(), reached = track.frames + track.ahead;
        // `reached` counts what the track has given since the start, decoded or silent. With the
        // pictures at 88200 and 40000 reached, the track is lifted to 44100 by 4100 silent frames.
        // At the end of a loop the target is the exact end, so longer sound is cut, but by no more
        // than this part holds.
        const std::int64_t wanted = part.isLast && loops ? end : std::max(reached, end - Sound::c_rate);
        const std::int64_t added = std::max(wanted - reached, -std::int64_t(sound.size() / 2));
        sound.resize(std::size_t(std::int64_t(sound.size()) + added * 2));
        // Silence counts as given in advance; TakeSound skips as much, should the sound still
        // come.
        track.ahead += added;
        // Keeps the last left and right value for the fade after a rewind.
        if (!sound.empty())
            std::copy_n(sound.end() - 2, 2, track.last.begin());
    }
    return part;
}

// The clock in frames of the output rate: 2 seconds give 88200.
std::int64_t VideoFile::SoundEnd() const
{
    return std::llround(m_end * Sound::c_rate);
}

void VideoFile::Decode(AVCodecContext& decoder, const AVPacket* packet, const std::function<void()>& take)
{
    // What is damaged inside is left out, and the video goes on.
    if (avcodec_send_packet(&decoder, packet) < 0)
        return;
    // A packet may give no frame or several. All are fetched, so that the decoder has room for the
    // next packet. After a null packet, this empties the decoder.
    while (avcodec_receive_frame(&decoder, m_frame.get()) >= 0)
    {
        take();
        av_frame_unref(m_frame.get());
    }
}

// Finds the time of the picture, moves the clock and then converts the pixels. As the clock moves
// first, a picture that fails to convert leaves a gap and does not shift the later ones.
void VideoFile::TakePicture(VideoPart& part)
{
    constexpr double c_longestGap = 10; // a damaged time must not stop the video
    const AVStream& stream = *m_container->streams[m_stream];
    double unit = av_q2d(stream.time_base);
    double time = m_end;
    if (m_frame->best_effort_timestamp != AV_NOPTS_VALUE)
        time = double(m_frame->best_effort_timestamp) * unit;
    // Times count from the start of the stream: with a unit of 1/1000, a start of 80 and a stamp
    // of 120, the picture shows at 0.04 seconds.
    if (stream.start_time != AV_NOPTS_VALUE)
        time -= double(stream.start_time) * unit;
    // A time before the previous picture's start, or far ahead, is replaced by the previous
    // picture's end. The negated form catches NaN as well.
    if (!(time >= m_start && time < m_end + c_longestGap))
        time = m_end;
    m_start = time;
    double rate = av_q2d(stream.avg_frame_rate);
    double lasts = m_frame->pkt_duration > 0 ? double(m_frame->pkt_duration) * unit
                   : rate > 0                ? 1 / rate
                                             : 0.04;
    m_end = time + std::min(lasts, c_longestGap);

    // The call returns the old scaler, or frees it when the size or format of the frames has
    // changed. So ownership is given up before the call and taken back after it.
    SwsContext* scaler = sws_getCachedContext(m_scaler.release(), m_frame->width, m_frame->height,
                                              AVPixelFormat(m_frame->format), m_width, m_height,
                                              AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr, nullptr);
    m_scaler.reset(scaler);
    if (scaler)
        TellColors(*scaler, *m_frame);
    // The library may write past the end of a row, so it gets rows of its own.
    Owned<AVFrame> converted(av_frame_alloc());
    converted->width = m_width;
    converted->height = m_height;
    converted->format = AV_PIX_FMT_RGBA;
    if (!scaler || av_frame_get_buffer(converted.get(), 0) < 0 ||
        sws_scale(scaler, m_frame->data, m_frame->linesize, 0, m_frame->height, converted->data,
                  converted->linesize) < 0)
        return;
    Pixels pixels;
    auto width = std::size_t(m_width);
    pixels.resize(width * std::size_t(m_height));
    // Turns the picture upside down: its top row goes to the last row of `pixels`. Rows are copied
    // singly, as a converted row may be longer than its pixels.
    for (int row = 0; row < m_height; ++row)
        std::memcpy(static_cast<void*>(&pixels[std::size_t(m_height - 1 - row) * width]),
                    converted->data[0] + std::ptrdiff_t(row) * converted->linesize[0],
                    width * sizeof(Color32));
    part.pictures.push_back({time, m_end, std::move(pixels)});
}

// Resamples a frame and appends it, corrected by `ahead`: a positive value skips sound that
// silence has stood in for, a negative one puts silence first. With 300 ahead and 1024 new frames,
// 724 are added; with -200, 200 silent frames precede all 1024. Afterwards `frames` plus `ahead`
// still equals what the track has given.
void VideoFile::TakeSound(Track& track, const AVFrame* frame, std::vector<float>& sound)
{
    Owned<AVFrame> converted(av_frame_alloc());
    converted->ch_layout = AV_CHANNEL_LAYOUT_STEREO;
    converted->sample_rate = Sound::c_rate;
    converted->format = AV_SAMPLE_FMT_FLT;
    // Without a frame, the resampler gives what it still holds.
    int error = swr_convert_frame(track.resampler.get(), converted.get(), frame);
    if (error < 0 && frame)
    {
        // A track may change its rate or channels on the way.
        swr_close(track.resampler.get());
        error = swr_convert_frame(track.resampler.get(), converted.get(), frame);
    }
    if (error < 0 || converted->nb_samples <= 0)
        return;
    track.frames += converted->nb_samples;
    const std::int64_t skipped = std::clamp<std::int64_t>(track.ahead, 0, converted->nb_samples);
    const std::int64_t silent = std::max<std::int64_t>(-track.ahead, 0);
    track.ahead += silent - skipped;
    const std::size_t start = sound.size();
    const auto* samples = reinterpret_cast<const float*>(converted->data[0]);
    sound.resize(start + std::size_t(silent) * 2);
    sound.insert(sound.end(), samples + skipped * 2, samples + std::ptrdiff_t(converted->nb_samples) * 2);
    // When nothing was added, isJoined stays as it is, so the fade waits for the first samples
    // that do come.
    if (sound.size() == start || std::exchange(track.isJoined, true))
        return;
    // A wave that jumps clicks, so the difference fades.
    constexpr std::size_t c_fade = Sound::c_rate / 200 * 2;
    // The fade spans 220 frames of two values, about 5 milliseconds. The first frame starts at the
    // old values, and the difference then shrinks towards 0.
    const std::array<float, 2> jump{track.last[0] - sound[start], track.last[1] - sound[start + 1]};
    for (std::size_t i = 0; i < std::min(c_fade, sound.size() - start); ++i)
        sound[start + i] += jump[i % 2] * (1 - float(i) / c_fade);
}

// Goes back to the start for another round. When the seek fails, the clock and the counters of the
// tracks stay as they were.
Result<void> VideoFile::Rewind()
{
    const auto start = [this](int stream)
    {
        const std::int64_t time = m_container->streams[stream]->start_time;
        return time == AV_NOPTS_VALUE ? 0 : time;
    };
    int stream = m_stream;
    std::int64_t time = start(stream);
    // Sound may have a packet before its start, without which it would fade in.
    for (const Track& track : m_tracks)
        if (const AVIndexEntry* first = avformat_index_get_entry(m_container->streams[track.stream], 0);
            first && first->timestamp < start(track.stream))
        {
            // The time is in the unit of its stream, so both change together.
            stream = track.stream;
            time = first->timestamp;
        }
    // Broadcast containers have no index, and a search by time may miss the first key frame.
    const bool isBroadcast = m_container->iformat->flags & AVFMT_TS_DISCONT;
    int error = isBroadcast ? av_seek_frame(m_container.get(), -1, 0, AVSEEK_FLAG_BYTE)
                            : av_seek_frame(m_container.get(), stream, time, AVSEEK_FLAG_BACKWARD);
    if (error < 0)
        return Failure{"the video cannot start again: " + Reason(error)};
    // Drained decoders refuse packets until they are flushed.
    avcodec_flush_buffers(m_decoder.get());
    for (Track& track : m_tracks)
    {
        avcodec_flush_buffers(track.decoder.get());
        // Carries the difference between sound and pictures into the next round: with 87900
        // frames, none ahead, and an end at 88200, `ahead` becomes -300, so 300 silent frames come
        // first. It needs the old m_end and so must precede the reset below.
        track.ahead += std::exchange(track.frames, 0) - SoundEnd();
        track.isJoined = false;
    }
    m_start = m_end = 0;
    return {};
}
