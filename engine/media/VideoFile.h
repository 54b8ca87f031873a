#pragma once

#include "engine/io/Result.h"
#include "engine/rendering/textures/Color32.h"

struct AVCodecContext;
struct AVFormatContext;
struct AVFrame;
struct AVIOContext;
struct AVPacket;
struct SwrContext;
struct SwsContext;

/// Source of a video: bytes in memory or, without them, a path, "file://…" or a web address.
struct VideoSource
{
    std::string address;
    std::shared_ptr<const std::string> bytes;

    bool isRemote() const;
};

struct VideoFrame
{
    double time = 0; ///< start time, in seconds
    double end = 0;
    Pixels pixels; ///< row 0 is the lowest
};

/// Decoded part of a video: the next frames, and the sound beside them.
struct VideoPart
{
    std::deque<VideoFrame> pictures;
    std::vector<std::vector<float>> sounds; ///< for each track, interleaved stereo at Sound::c_rate
    bool isLast = false;
};

/// Decodes a video from start to end. For one thread at a time.
class VideoFile
{
public:
    /// Aborts as soon as `stop` is set, which must outlive the file. Fails for files without video frames.
    static Result<std::unique_ptr<VideoFile>> Open(const VideoSource& source, const std::atomic<bool>& stop);

    int width() const { return m_width; }
    int height() const { return m_height; }
    double length() const { return m_length; } ///< in seconds
    int tracks() const { return int(m_tracks.size()); }

    /// Decodes frames for a number of seconds, fewer when they are large. `loops`: the sound ends with the pictures.
    Result<VideoPart> Read(double seconds, bool loops = false);
    /// Starts again. The sound goes on without a click, and stays with the pictures.
    Result<void> Rewind();

private:
    struct Free
    {
        void operator()(AVCodecContext* context) const;
        void operator()(AVFormatContext* context) const;
        void operator()(AVFrame* frame) const;
        void operator()(AVIOContext* context) const;
        void operator()(AVPacket* packet) const;
        void operator()(SwrContext* context) const;
        void operator()(SwsContext* context) const;
    };
    template <class T>
    using Owned = std::unique_ptr<T, Free>;

    struct Memory
    {
        std::shared_ptr<const std::string> bytes;
        std::size_t at = 0;
    };
    struct Track
    {
        int stream;
        Owned<AVCodecContext> decoder;
        Owned<SwrContext> resampler;
        std::int64_t frames = 0;     ///< decoded since the start or the last rewind
        std::int64_t ahead = 0;      ///< frames read beyond those, which the next ones make up for
        std::array<float, 2> last{}; ///< frame that the sound read so far ends with
        bool isJoined = true;        ///< what follows a rewind continues the sound before it
    };

    VideoFile();
    Result<void> OpenSource(const VideoSource& source, const std::atomic<bool>& stop);
    Result<void> OpenRemote(const std::string& address, const std::atomic<bool>& stop);
    Result<void> OpenStreams();
    Owned<AVCodecContext> OpenDecoder(int stream) const;
    void Decode(AVCodecContext& decoder, const AVPacket* packet, const std::function<void()>& take);
    void TakePicture(VideoPart& part);
    void TakeSound(Track& track, const AVFrame* frame, std::vector<float>& sound);
    /// Frames of sound that last as long as the pictures so far.
    std::int64_t SoundEnd() const;

    Memory m_memory;
    Owned<AVIOContext> m_reader; ///< outlives the container that reads through it
    Owned<AVFormatContext> m_container;
    Owned<AVCodecContext> m_decoder;
    Owned<SwsContext> m_scaler;
    Owned<AVPacket> m_packet;
    Owned<AVFrame> m_frame;
    std::vector<Track> m_tracks;
    int m_stream = -1;
    int m_width = 0;
    int m_height = 0;
    double m_length = 0;
    double m_start = 0; ///< time of the last frame
    double m_end = 0;
};
