/*
 * Encodes samples and painted pictures with FFmpeg into a media file that is returned as a string.
 * File holds the container and its encoders and needs a fixed order: add the streams, Begin, Write
 * the frames, Finish. Sound writes one mono WAV, while Video alternates between pictures from
 * Painter and pieces of sound, so that both advance together. Failures that go through Check
 * become exceptions, and the Owned pointers free what was made until then.
 */
#include "tools/studio/Encoder.h"

#include <stdexcept>

extern "C"
{
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswscale/swscale.h>
}

namespace
{
// FFmpeg reports errors as negative numbers. Others are passed on, so a call can be wrapped
// without losing its result.
int Check(int result, const char* what)
{
    if (result >= 0)
        return result;
    char reason[AV_ERROR_MAX_STRING_SIZE] = {};
    av_strerror(result, reason, sizeof reason);
    throw std::runtime_error(std::string(what) + ": " + reason);
}

struct Free
{
    // The library's functions want the address of a pointer to set it to null; here that is the
    // parameter, a copy.
    void operator()(AVCodecContext* codec) const { avcodec_free_context(&codec); }
    void operator()(AVFrame* frame) const { av_frame_free(&frame); }
    void operator()(AVPacket* packet) const { av_packet_free(&packet); }
    void operator()(SwsContext* scaler) const { sws_freeContext(scaler); }
    void operator()(AVFormatContext* file) const
    {
        // A file given up between Begin and Finish still has its memory buffer, which
        // avformat_free_context does not free. After Finish pb is null, and av_free accepts the
        // null pointer.
        std::uint8_t* bytes = nullptr;
        if (file->pb)
            avio_close_dyn_buf(file->pb, &bytes);
        av_free(bytes);
        avformat_free_context(file);
    }
};
template <class T>
using Owned = std::unique_ptr<T, Free>;

/// A media file that grows in memory.
class File
{
public:
    explicit File(const char* format)
    {
        AVFormatContext* file = nullptr;
        Check(avformat_alloc_output_context2(&file, nullptr, format, nullptr), format);
        m_file.reset(file);
        // Keeps volatile data such as the library's version out of the file, so that it does not
        // change the output.
        m_file->flags |= AVFMT_FLAG_BITEXACT;
    }

    AVCodecContext& AddStream(AVCodecID id, const std::function<void(AVCodecContext&)>& set)
    {
        const AVCodec* codec = avcodec_find_encoder(id);
        // Codecs and streams are appended in step, so a codec's place in m_codecs is its stream's
        // index, which Write relies on. The vector holds pointers, so the returned reference stays
        // valid when further streams are added.
        AVCodecContext* context = m_codecs.emplace_back(avcodec_alloc_context3(codec)).get();
        set(*context);
        context->flags |= AV_CODEC_FLAG_BITEXACT;
        // Such containers keep the codec's setup data once in their header instead of in the
        // packets. The encoder must know this before it is opened.
        if (m_file->oformat->flags & AVFMT_GLOBALHEADER)
            context->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
        Check(avcodec_open2(context, codec, nullptr), "the encoder does not start");
        AVStream* stream = avformat_new_stream(m_file.get(), nullptr);
        // Comes after opening, as the encoder fills in some of its parameters, such as the setup
        // data, only then.
        avcodec_parameters_from_context(stream->codecpar, context);
        // Merely a wish: writing the header may choose another time base, which is why Write
        // converts the times.
        stream->time_base = context->time_base;
        return *context;
    }

    void Begin()
    {
        // The header describes the streams, so they must all have been added before this.
        Check(avio_open_dyn_buf(&m_file->pb), "no memory");
        Check(avformat_write_header(m_file.get(), nullptr), "the file cannot begin");
    }

    /// None ends the stream.
    void Write(AVCodecContext& codec, AVFrame* frame)
    {
        // An encoder may hold frames back, so one frame can yield no packet or several. The null
        // frame makes it give out what it still holds, after which it takes no more.
        Check(avcodec_send_frame(&codec, frame), "a frame cannot be encoded");
        auto is = [&](const Owned<AVCodecContext>& other) { return other.get() == &codec; };
        const auto index = std::find_if(m_codecs.begin(), m_codecs.end(), is) - m_codecs.begin();
        // Also ends in the normal cases, when the encoder wants another frame or has been emptied.
        while (avcodec_receive_packet(&codec, m_packet.get()) >= 0)
        {
            m_packet->stream_index = static_cast<int>(index);
            if (m_packet->duration == 0) // else the last picture would last no time at all
                m_packet->duration = 1;
            // Converts from the encoder's time base to the stream's: with 1/25 and 1/1000, a time
            // of 3 becomes 120. The duration is converted too, so it has to be set before.
            av_packet_rescale_ts(m_packet.get(), codec.time_base, m_file->streams[index]->time_base);
            Check(av_interleaved_write_frame(m_file.get(), m_packet.get()), "a frame cannot be written");
        }
    }

    std::string Finish()
    {
        // The encoders must be emptied before the trailer is written, or their last packets would
        // be missing. This works once per file.
        for (const Owned<AVCodecContext>& codec : m_codecs)
            Write(*codec, nullptr);
        Check(av_write_trailer(m_file.get()), "the file cannot end");
        std::uint8_t* bytes = nullptr;
        // pb is set to null so that Free does not close the buffer a second time. The bytes then
        // belong to this function, which copies and frees them.
        const int size = avio_close_dyn_buf(std::exchange(m_file->pb, nullptr), &bytes);
        std::string content(reinterpret_cast<const char*>(bytes), static_cast<std::size_t>(size));
        av_free(bytes);
        return content;
    }

private:
    Owned<AVFormatContext> m_file;
    std::vector<Owned<AVCodecContext>> m_codecs; ///< of each stream
    Owned<AVPacket> m_packet{av_packet_alloc()};
};

AVCodecContext& AddSound(File& file, AVCodecID id, AVSampleFormat format)
{
    return file.AddStream(id,
                          [&](AVCodecContext& codec)
                          {
                              codec.sample_rate = Encoder::c_rate;
                              codec.sample_fmt = format;
                              codec.ch_layout = AV_CHANNEL_LAYOUT_MONO;
                              // One tick is one sample, so the time of a sound frame is the index
                              // of its first sample.
                              codec.time_base = {1, Encoder::c_rate};
                              codec.bit_rate = 96000;
                          });
}

Owned<AVFrame> SoundFrame(const AVCodecContext& codec, std::span<const float> samples, std::int64_t at)
{
    Owned<AVFrame> frame(av_frame_alloc());
    // Count, format and layout must be set before av_frame_get_buffer, which works out the size
    // from them.
    frame->nb_samples = static_cast<int>(samples.size());
    frame->format = codec.sample_fmt;
    frame->ch_layout = AV_CHANNEL_LAYOUT_MONO;
    frame->sample_rate = Encoder::c_rate;
    frame->pts = at;
    Check(av_frame_get_buffer(frame.get(), 0), "no memory");
    // With one channel the planar format has a single plane, so data[0] takes all samples. Any
    // other format is written as 16-bit integers: 0.5 becomes 16383, and 1.5 is first limited to 1
    // and becomes 32767, since a larger value would not fit.
    if (codec.sample_fmt == AV_SAMPLE_FMT_FLTP)
        std::ranges::copy(samples, reinterpret_cast<float*>(frame->data[0]));
    else
        std::ranges::transform(
            samples, reinterpret_cast<std::int16_t*>(frame->data[0]),
            [](float sample) { return static_cast<std::int16_t>(std::clamp(sample, -1.0f, 1.0f) * 32767); });
    return frame;
}

/// Turns pictures into what the encoder takes.
class Painter
{
public:
    // Keeps a reference, so the film must outlive the painter. The scaler has the same size on
    // both sides and changes just the pixel format.
    explicit Painter(const Film& film)
        : m_film(film)
        , m_pixels(static_cast<std::size_t>(film.width) * static_cast<std::size_t>(film.height))
        , m_scaler(sws_getContext(film.width, film.height, AV_PIX_FMT_RGBA, film.width, film.height,
                                  AV_PIX_FMT_YUV420P, SWS_BILINEAR, nullptr, nullptr, nullptr))
    {
    }

    Owned<AVFrame> Paint(int picture)
    {
        // The pixel buffer is used again for each picture, while the frame gets memory of its own
        // that the encoder may hold on to. The time is the picture's number, as a tick lasts one
        // picture.
        m_film.paint(picture, m_pixels);
        Owned<AVFrame> frame(av_frame_alloc());
        frame->width = m_film.width;
        frame->height = m_film.height;
        frame->format = AV_PIX_FMT_YUV420P;
        frame->pts = picture;
        Check(av_frame_get_buffer(frame.get(), 0), "no memory");
        // The highest row first, which is the last one here.
        const int stride = -m_film.width * static_cast<int>(sizeof(Color32));
        // The negative stride makes the scaler walk backwards through the rows. With three rows of
        // 16 bytes the buffer ends at 48, top is at 32, and the rows are read at 32, 16 and 0.
        const auto* top = reinterpret_cast<const std::uint8_t*>(m_pixels.data() + m_pixels.size()) + stride;
        Check(sws_scale(m_scaler.get(), &top, &stride, 0, m_film.height, frame->data, frame->linesize),
              "a picture cannot be converted");
        return frame;
    }

private:
    const Film& m_film;
    std::vector<Color32> m_pixels;
    Owned<SwsContext> m_scaler;
};
} // namespace

std::string Encoder::Sound(std::span<const float> samples)
{
    File file("wav");
    AVCodecContext& codec = AddSound(file, AV_CODEC_ID_PCM_S16LE, AV_SAMPLE_FMT_S16);
    file.Begin();
    // All samples go in one frame, as PCM sets no frame size. Without samples no buffer could be
    // made for the frame, so the file then holds no sound data.
    if (!samples.empty())
        file.Write(codec, SoundFrame(codec, samples, 0).get());
    return file.Finish();
}

std::string Encoder::Video(const Film& film)
{
    File file(film.container);
    AVCodecContext& pictures = file.AddStream(AV_CODEC_ID_MPEG4,
                                              [&](AVCodecContext& codec)
                                              {
                                                  codec.width = film.width;
                                                  codec.height = film.height;
                                                  codec.pix_fmt = AV_PIX_FMT_YUV420P;
                                                  codec.time_base = {1, Film::c_rate};
                                                  codec.framerate = {Film::c_rate, 1};
                                                  // 25 bits a second for each pixel: 320 by 240 gives
                                                  // 1,920,000. The first factor is widened so that the
                                                  // product is not computed as int.
                                                  codec.bit_rate =
                                                      std::int64_t(film.width) * film.height * 25;
                                                  codec.max_b_frames = film.bFrames;
                                                  codec.thread_count = 1;
                                              });
    // Stays null for a silent film; the sound loop below does not touch it then, because nothing
    // is left to write.
    AVCodecContext* sound =
        film.sound.empty() ? nullptr : &AddSound(file, AV_CODEC_ID_AAC, AV_SAMPLE_FMT_FLTP);
    file.Begin();

    Painter painter(film);
    std::span<const float> left = film.sound;
    for (int picture = 0; picture < film.pictures; ++picture)
    {
        file.Write(pictures, painter.Paint(picture).get());
        // As much sound as belongs to the pictures so far.
        const auto due = film.sound.size() * static_cast<std::size_t>(picture + 1) /
                         static_cast<std::size_t>(film.pictures);
        // With 1000 samples and 4 pictures, 250, 500, 750 and 1000 are due in turn, so the last
        // picture brings out the rest. Pieces are not split to match: with 1600 due and pieces of
        // 1024, two are written, and the surplus counts towards the next picture.
        while (!left.empty() && film.sound.size() - left.size() < due)
        {
            // The encoder takes frames of its own fixed size; only the last one may be shorter.
            auto piece = left.first(std::min(left.size(), static_cast<std::size_t>(sound->frame_size)));
            file.Write(
                *sound,
                SoundFrame(*sound, piece, static_cast<std::int64_t>(film.sound.size() - left.size())).get());
            left = left.subspan(piece.size());
        }
    }
    return file.Finish();
}
