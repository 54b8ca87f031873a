#include "engine/io/WebJob.h"

#include "engine/io/Threads.h"

#include <cerrno>

namespace
{

/// A receiver that falls behind holds the sender up at this point.
constexpr size_t c_mostWaiting = 4 << 20;

constexpr int c_firstError = 400;

} // namespace

bool WebFile::Write(ByteView piece)
{
    const std::lock_guard lock(m_lock);
    if (m_isClosed)
        return false;
    if (!m_file)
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
    if (m_file && std::fclose(std::exchange(m_file, nullptr)) != 0 && m_error.empty())
        m_error = m_path + ": " + std::strerror(errno);
    if (m_isMade && (!keep || !m_error.empty()))
        std::remove(m_path.c_str());
}

std::string WebFile::error()
{
    const std::lock_guard lock(m_lock);
    return m_error;
}

void WebJob::Begin(int status, int64_t announced)
{
    const std::lock_guard lock(m_lock);
    if (m_news.isEnded)
        return;
    m_news.status = status;
    m_news.announced = announced;
}

bool WebJob::Receive(ByteView piece)
{
    // Only this thread writes the status. The words that come with an error are no content of the file.
    if (isFileWanted() && m_news.status < c_firstError && !m_file.Write(piece))
        return false;
    const std::lock_guard lock(m_lock);
    if (m_news.isEnded)
        return false;
    if (!isFileWanted())
        m_body += piece.text();
    m_news.received += int64_t(piece.size());
    m_hasNews = true;
    m_changed.notify_one();
    return true;
}

bool WebJob::HasEnough()
{
    const std::lock_guard lock(m_lock);
    m_news.isPaused = request.receiver && m_body.size() >= c_mostWaiting;
    return m_news.isPaused;
}

void WebJob::End(const std::string& failure, const std::string& statusLine)
{
    const bool isHttpError = failure.empty() && m_news.status >= c_firstError;
    std::string error = isHttpError ? statusLine : failure;
    if (isFileWanted())
    {
        if (error.empty())
            m_file.Write({}); // an empty body makes an empty file
        m_file.Close(error.empty());
        if (const std::string fault = m_file.error(); !fault.empty())
            error = fault;
    }
    const std::lock_guard lock(m_lock);
    if (m_news.isEnded)
        return;
    m_news.isEnded = true;
    m_news.isHttpError = isHttpError;
    m_news.error = std::move(error);
    m_hasNews = true;
    m_changed.notify_one();
}

void WebJob::Cancel(const std::string& reason)
{
    if (isFileWanted())
        m_file.Close(false);
    const std::lock_guard lock(m_lock);
    m_news.isEnded = true;
    m_news.isHttpError = false;
    m_news.error = reason;
    m_body.clear();
    m_hasNews = true;
}

void WebJob::PostNews()
{
    const std::lock_guard lock(m_lock);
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
    if (request.receiver || m_news.isEnded)
        body = std::exchange(m_body, {});
    News news = m_news;
    m_news.isPaused = false;
    return news;
}

void WebJob::WaitForNews()
{
    std::unique_lock lock(m_lock);
    m_changed.wait(lock, [this] { return m_hasNews; });
}
