/*
 * Carries a web reply from the network thread to memory, to a receiver on the main thread or to a
 * file. Bytes wait in m_body until TakeNews or Write takes them; for a receiver or a file, too
 * many of them pause the transfer. The job's lock guards its news and body, while the file has its
 * own, so a slow disk does not block reception. The first end recorded stands unless Cancel
 * replaces it, and a file is kept only if its last part was written and it closed without error.
 */
#include "engine/io/WebJob.h"

#include "engine/io/Files.h"
#include "engine/io/Threads.h"
#include "engine/io/WebThread.h"

#include <cerrno>

namespace
{

/// A receiver or a disk that falls behind holds the sender up at this point.
constexpr std::size_t c_maxWaiting = 4 << 20;

/// The file is written in parts of at least this size.
constexpr std::size_t c_worthWriting = 256 << 10;

constexpr int c_firstError = 400;

/// No reply that is kept in memory comes near this; one without end would take all there is.
constexpr std::int64_t c_maxInMemory = 128 << 20;

} // namespace

// An empty piece still opens the file, so an empty reply leaves an empty file. False without an
// error text means it was closed before, which WebJob::Write tells apart from a failure.
bool WebFile::Write(ByteView piece)
{
    const std::lock_guard lock(m_lock);
    if (m_isClosed)
        return false;
    // Preset for a path that is refused, where fopen never runs to give a reason.
    errno = EACCES;
    if (!m_file && Files::IsInReach(m_path))
        m_file = std::fopen(m_path.c_str(), "wbe");
    m_isMade |= m_file != nullptr;
    if (m_file && (piece.empty() || std::fwrite(piece.data(), 1, piece.size(), m_file) == piece.size()))
        return true;
    m_error = m_path + ": " + std::strerror(errno);
    return false;
}

void WebFile::Close(bool keep)
{
    const std::lock_guard lock(m_lock);
    m_isClosed = true;
    // Buffered bytes may fail to reach the disk only here, so an error removes the file even when
    // it was to be kept.
    if (m_file && std::fclose(std::exchange(m_file, nullptr)) != 0 && m_error.empty())
        m_error = m_path + ": " + std::strerror(errno);
    // Only once: by the next time it may be someone else's.
    if ((!keep || !m_error.empty()) && std::exchange(m_isMade, false))
        std::remove(m_path.c_str());
}

std::string WebFile::error()
{
    const std::lock_guard lock(m_lock);
    return m_error;
}

void WebJob::Begin(int status, std::int64_t contentLength)
{
    const std::lock_guard lock(m_lock);
    if (m_news.isEnded)
        return;
    m_news.status = status;
    m_news.contentLength = contentLength;
    // The length is only a promise: 10 MB reserves 256 KiB, and -1 for unknown reserves nothing.
    if (contentLength > 0)
        m_body.reserve(std::min(std::size_t(contentLength), c_worthWriting));
}

bool WebJob::Receive(ByteView piece)
{
    const std::lock_guard lock(m_lock);
    try
    {
        return Keep(piece);
    }
    catch (const std::bad_alloc& error)
    {
        SetEnd(error.what(), false);
        return false;
    }
}

bool WebJob::Keep(ByteView piece)
{
    if (m_news.isEnded)
        return false;
    const bool isKept = !request.receiver && (!isFileWanted() || m_news.status >= c_firstError);
    const std::int64_t most = isKept ? std::min(request.maxBytes, c_maxInMemory) : request.maxBytes;
    // A piece is refused whole: with 90 bytes received and a limit of 100, one of 20 ends the job
    // and none of it is added.
    if (m_news.received + std::int64_t(piece.size()) > most)
    {
        SetEnd("the reply is longer than " + std::to_string(most) + " bytes", false);
        return false;
    }
    // The words that come with an error are no content of a file.
    if (!isFileWanted() || m_news.status < c_firstError)
        m_body += piece.text();
    m_news.received += std::int64_t(piece.size());
    m_hasNews = true;
    m_changed.notify_one();
    return true;
}

bool WebJob::HasEnough()
{
    const std::lock_guard lock(m_lock);
    m_isPaused = (request.receiver || isFileWanted()) && m_body.size() >= c_maxWaiting;
    return m_isPaused;
}

void WebJob::End(const std::string& failure, const std::string& statusLine)
{
    const bool isHttpError = failure.empty() && m_news.status >= c_firstError;
    const std::string& error = isHttpError ? statusLine : failure;
    // Done before taking the lock, since it may wait for a write in progress.
    if (isFileWanted() && !error.empty())
        m_file.Close(false);
    const std::lock_guard lock(m_lock);
    // The job has not ended yet: Write announces that after the last part has been written.
    if (isFileWanted() && error.empty())
        m_isComplete = true;
    else
    {
        // Not set if the job ended itself, as when Receive refuses a piece and the library then
        // reports a failed transfer.
        m_news.isLineLost = !m_news.isEnded && !failure.empty();
        SetEnd(error, isHttpError);
    }
}

void WebJob::Cancel(const std::string& reason)
{
    if (isFileWanted())
        m_file.Close(false);
    const std::lock_guard lock(m_lock);
    m_news.isEnded = false; // an end that nobody has heard of yet does not count
    SetEnd(reason, false);
    m_body.clear();
}

void WebJob::SetEnd(const std::string& error, bool isHttpError)
{
    if (m_news.isEnded)
        return;
    m_news.isEnded = true;
    m_news.isHttpError = isHttpError;
    m_news.error = error;
    m_hasNews = true;
    m_changed.notify_one();
}

bool WebJob::NeedsWriting()
{
    const std::lock_guard lock(m_lock);
    if (!isFileWanted() || m_isWriting || m_news.isEnded)
        return false;
    // Claims the writing for one caller, so that parts reach the file in order.
    m_isWriting = m_isComplete || m_body.size() >= c_worthWriting;
    return m_isWriting;
}

void WebJob::Write()
{
    for (;;)
    {
        std::string part;
        bool isLast;
        {
            const std::lock_guard lock(m_lock);
            part = TakeBody();
            isLast = m_isComplete;
            if (m_news.isEnded || (part.empty() && !isLast))
            {
                // Given up under the same lock that found nothing left, so bytes that come later
                // get a new writer.
                m_isWriting = false;
                return;
            }
        }
        const bool isWritten = m_file.Write(part);
        if (isWritten && !isLast)
            continue;
        m_file.Close(isWritten);
        const std::string error = m_file.error();
        std::shared_ptr<void> inspection;
        if (error.empty() && isWritten && request.inspect)
            inspection = request.inspect();
        if (isWritten || !error.empty()) // else the transfer was broken off
        {
            const std::lock_guard lock(m_lock);
            SetEnd(error, false);
        }
        return PostNews();
    }
}

// Needs m_lock held. Resume only queues an order, so it does not wait for that lock.
std::string WebJob::TakeBody()
{
    if (std::exchange(m_isPaused, false))
        WebThread::Resume(shared_from_this());
    return std::exchange(m_body, {});
}

void WebJob::PostNews()
{
    const std::lock_guard lock(m_lock);
    // One posted delivery covers all news until TakeNews clears the flag.
    if (!m_hasNews || std::exchange(m_isPosted, true))
        return;
    MainThread::Post(
        [self = shared_from_this()]
        {
            if (self->owner)
                self->owner->Deliver();
        });
}

WebJob::News WebJob::TakeNews(std::string& body)
{
    const std::lock_guard lock(m_lock);
    m_hasNews = false;
    m_isPosted = false;
    if (request.receiver || (m_news.isEnded && !isFileWanted()))
        body = TakeBody();
    return m_news;
}

void WebJob::WaitForNews()
{
    std::unique_lock lock(m_lock);
    m_changed.wait(lock, [this] { return m_hasNews; });
}
