#pragma once

#include "engine/io/Threads.h"
#include "engine/media/VideoFile.h"

/// Decodes a video a little ahead, on worker threads. Main thread only.
class VideoStream
{
public:
    explicit VideoStream(VideoSource source);
    ~VideoStream();
    VideoStream(const VideoStream&) = delete;

    /// Takes the decoded frames, and starts decoding more if little is left beyond the time. Without a window
    /// it waits for that, so that such runs are deterministic.
    void Advance(double time);

    bool isOpen() const { return m_isOpen; }
    const std::string& error() const { return m_error; }
    /// Only after it was opened.
    const VideoFile& file() const { return *m_work->file; }

    /// Decodes its start again after its end, in time for a loop without a gap. Times go on, over all loops.
    bool loops = false;
    std::deque<VideoFrame> pictures;
    std::vector<std::vector<float>> sounds; ///< from the last `Advance`, by track
    std::deque<double> ends;                ///< of the loops decoded, until the player takes them out
    /// End of the decoded part, in seconds.
    double decodedUntil() const { return m_decodedUntil; }

private:
    /// Belongs to the worker thread while a job runs.
    struct Work
    {
        std::atomic<bool> stop = false; ///< outlives the file, which reads it
        VideoSource source;
        std::unique_ptr<VideoFile> file;
        VideoPart part;
        std::string error;
        bool loops = false;
        bool isWhole = false; ///< the next part is the first again

        void Run();
    };

    void Begin();
    void Take();

    std::shared_ptr<Work> m_work;
    std::optional<Threads::Job> m_job;
    std::string m_error;
    double m_start = 0; ///< of the loop that is decoded
    double m_decodedUntil = 0;
    bool m_isOpen = false;
    bool m_isWhole = false;
};
