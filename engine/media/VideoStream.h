#pragma once

#include "engine/io/Threads.h"
#include "engine/media/VideoFile.h"

/// Keeps a video decoded a little ahead, on the pool's threads. Main thread only.
class VideoStream
{
public:
    explicit VideoStream(VideoSource source);
    ~VideoStream();
    VideoStream(const VideoStream&) = delete;

    /// Takes what has been decoded, and has more decoded if little is left beyond the time. Without a window it
    /// waits for that, so that such runs are always the same.
    void Advance(double time);
    /// From the start again, once its end has been decoded.
    void Rewind();

    bool isOpen() const { return m_isOpen; }
    const std::string& error() const { return m_error; }
    /// Only once it is open.
    const VideoFile& file() const { return *m_work->file; }

    std::deque<VideoFrame> pictures;
    std::vector<std::vector<float>> sounds; ///< that came with the last `Advance`, of each track
    /// Up to where it is decoded, in seconds.
    double decodedUntil() const { return m_decodedUntil; }
    bool isWhole() const { return m_isWhole; }

private:
    /// Belongs to the job while it runs.
    struct Work
    {
        std::atomic<bool> stop = false; ///< outlasts the file, which looks at it
        VideoSource source;
        std::unique_ptr<VideoFile> file;
        VideoPart part;
        std::string error;
        bool rewind = false;

        void Run();
    };

    void Begin();
    void Take();

    std::shared_ptr<Work> m_work;
    std::optional<Threads::Job> m_job;
    std::string m_error;
    double m_decodedUntil = 0;
    bool m_isOpen = false;
    bool m_isWhole = false;
};
