/*
 * Decodes a video ahead of its playback, in short parts on a background job. Advance collects a
 * finished part through Take and begins the next, one job at a time; Begin and Take touch the
 * shared work only while none runs. Times are shifted so that loops follow each other on one
 * clock.
 */
#include "engine/media/VideoStream.h"

#include "engine/device/Window.h"

namespace
{
constexpr double c_ahead = 0.25; ///< seconds
}

VideoStream::VideoStream(VideoSource source) : m_work(std::make_shared<Work>())
{
    m_work->source = std::move(source);
    Begin();
}

VideoStream::~VideoStream()
{
    // The job shares ownership of the work, so the flag it watches outlives this stream.
    m_work->stop = true;
}

void VideoStream::Work::Run()
{
    auto fail = [&](std::string reason) { error = std::move(reason); };
    if (!file)
    {
        Result<std::unique_ptr<VideoFile>> opened = VideoFile::Open(source, stop);
        if (!opened)
            return fail(opened.error());
        file = *std::move(opened);
    }
    // The last part reached the end, so another one means a new loop.
    if (isWhole)
        if (Result<void> rewound = file->Rewind(); !rewound)
            return fail(rewound.error());
    Result<VideoPart> read = file->Read(c_ahead, loops);
    if (!read)
        return fail(read.error());
    part = *std::move(read);
    isWhole = part.isLast;
}

void VideoStream::Begin()
{
    // Copied, so that a change during a job applies from the next part.
    m_work->loops = loops;
    m_job = Threads::Run(
        [work = m_work]
        {
            try
            {
                work->Run();
            }
            catch (const std::exception& error)
            {
                work->error = error.what();
            }
        });
}

void VideoStream::Advance(double time)
{
    constexpr std::size_t c_maxPictures = 256; // a test may let hours pass in one frame
    sounds.clear();
    // Without a window, local videos are decoded up to the requested time before this returns;
    // otherwise it never blocks.
    bool waits = !Window::isOpen() && !m_work->source.isRemote();
    do
    {
        if (m_job && waits)
            m_job->Wait();
        if (m_job && m_job->done())
            Take();
        // At time 3, a new part begins while less than 3.5 is decoded.
        if (!m_job && m_error.empty() && (loops || !m_isWhole) && m_decodedUntil < time + 2 * c_ahead)
            Begin();
    } while (waits && m_job && m_decodedUntil < time && pictures.size() < c_maxPictures);
}

void VideoStream::Take()
{
    m_job.reset();
    m_error = m_work->error;
    VideoPart part = std::exchange(m_work->part, {});
    for (VideoFrame& picture : part.pictures)
    {
        // In the second loop of a 10 s video, a picture at 0.04 becomes 10.04.
        picture.time += m_start;
        picture.end += m_start;
        m_decodedUntil = picture.end;
    }
    std::ranges::move(part.pictures, std::back_inserter(pictures));
    sounds.resize(std::max(sounds.size(), part.sounds.size()));
    for (std::size_t i = 0; i < part.sounds.size(); ++i)
        sounds[i].insert(sounds[i].end(), part.sounds[i].begin(), part.sounds[i].end());
    m_isWhole = part.isLast;
    // No time was gained, so looping would decode forever without progress.
    if (m_isWhole && m_decodedUntil == m_start)
        m_error = "the video has no pictures that can be decoded";
    else if (m_isWhole)
        ends.push_back(m_start = m_decodedUntil);
    m_isOpen = m_error.empty();
}
