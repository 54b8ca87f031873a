/*
 * Runs one request at a time on the main thread through a WebJob that another thread fills.
 * Start() makes a fresh job and hands it to LocalRead or WebThread; Deliver() then takes its news,
 * feeds the receiver or keeps the body, and reports the end. The job's owner pointer links the
 * two: Release() clears it, so news of an abandoned job reaches no transfer, and after a callback
 * the code compares it with this before it touches a member again.
 */
#include "engine/io/WebTransfer.h"

#include "engine/io/Files.h"
#include "engine/io/LocalRead.h"
#include "engine/io/WebJob.h"
#include "engine/io/WebThread.h"

namespace
{

/// The path of a local file, if the address is one: addresses are formed by putting "file://" or "file:///"
/// in front of a path as it stands.
std::optional<std::string> LocalPath(const std::string& url)
{
    constexpr std::string_view c_scheme = "file://";
    if (url.starts_with(c_scheme))
        return url.substr(c_scheme.size());
    if (url.starts_with("/"))
        return url;
    return {};
}

/// The function itself may be replaced or destroyed while it runs.
void Call(std::function<void()> notification)
{
    if (notification)
        notification();
}

// Plays the server for a local file: status 200, the size as content length, then the bytes in one
// go. A failed read skips these and goes straight to End() with its error.
void ReadFile(const std::string& path, WebJob& job)
try
{
    const Result<std::string> content = Files::ReadBytes(path);
    if (content)
    {
        job.Begin(200, std::int64_t(content->size()));
        job.Receive(*content);
    }
    job.End(content.error());
    if (job.NeedsWriting())
        job.Write();
}
catch (const std::bad_alloc& error)
{
    job.End(error.what());
}

} // namespace

WebTransfer::~WebTransfer()
{
    Release();
}

void WebTransfer::Start(Request request)
{
    // Must come before the resets: Release() reads m_done to tell whether the former job still has
    // to be cancelled.
    Release();
    m_body.clear();
    m_error.clear();
    m_received = 0;
    m_contentLength = -1;
    m_status = 0;
    m_done = m_httpError = m_aborted = m_lengthTold = false;

    m_job = std::make_shared<WebJob>(std::move(request));
    m_job->owner = this;
    const std::optional<std::string> path = LocalPath(m_job->request.url);
    if (!path)
        return WebThread::Start(m_job);
    // Both functions share ownership of the job and reach the transfer through its owner, so they
    // may outlast this object.
    m_read = LocalRead::Start(
        *path, [job = m_job, path = *path] { ReadFile(path, *job); },
        [job = m_job]
        {
            if (job->owner)
                job->owner->Deliver();
        });
}

void WebTransfer::SetPriority(int rank, int priority)
{
    if (m_job && !m_read)
        WebThread::SetPriority(m_job, rank, priority);
}

bool WebTransfer::isWaiting() const
{
    return m_job && m_job->isWaiting;
}

bool WebTransfer::hasYielded() const
{
    return m_job && m_job->hasYielded;
}

double WebTransfer::seconds() const
{
    using Seconds = std::chrono::duration<double>;
    return m_job ? Seconds(std::chrono::steady_clock::now() - m_job->start.load()).count() : 0;
}

void WebTransfer::Wait()
{
    // The local reference keeps the job alive for the loop condition, which must ask for the owner
    // before it reads m_done: this object may be gone by then.
    const std::shared_ptr<WebJob> job = m_job;
    if (const std::shared_ptr<LocalRead> read = std::exchange(m_read, nullptr))
        read->Finish();
    // A notification may begin another request or end this object.
    while (job && job->owner == this && !m_done)
    {
        job->WaitForNews();
        Deliver();
    }
}

void WebTransfer::Abort()
{
    if (!m_job || m_done || m_aborted)
        return;
    // Deliver() hands the receiver nothing more from here on. onDone isn't called here but by the
    // Deliver() that finds the job ended.
    m_aborted = true;
    m_job->Cancel("aborted");
    m_job->PostNews();
    WebThread::Stop(m_job);
}

void WebTransfer::Dispose()
{
    Release();
    Call(onDisposed);
}

void WebTransfer::Release()
{
    m_read.reset();
    const std::shared_ptr<WebJob> job = std::exchange(m_job, nullptr);
    if (!job)
        return;
    job->owner = nullptr;
    if (m_done)
        return;
    job->Cancel("aborted");
    WebThread::Stop(job);
}

void WebTransfer::Deliver()
{
    if (m_done)
        return;
    const std::shared_ptr<WebJob> job = m_job; // what is called here may end the request or this object
    std::string body;
    const WebJob::News news = job->TakeNews(body);

    m_status = news.status;
    m_contentLength = news.contentLength;
    // Stores the new count and compares the old one, so news without further bytes causes no
    // onProgress. Status and length are set before it, which lets the callback ask for percent().
    if (std::exchange(m_received, news.received) != news.received)
    {
        Call(onProgress);
        if (job->owner != this)
            return;
    }

    if (const std::shared_ptr<WebReceiver>& receiver = job->request.receiver; receiver && !m_aborted)
    {
        const bool isWanted = Feed(*job, *receiver, body);
        if (job->owner == this && isWanted && news.isEnded && (news.error.empty() || news.isHttpError))
            receiver->CompleteContent();
        if (job->owner != this)
            return;
        if (!isWanted)
            return Abort();
        body.clear();
    }
    if (!news.isEnded)
        return;

    // All results and m_done are set before onDone, which may call Start() or destroy this object;
    // nothing may follow it.
    m_body = std::move(body);
    m_error = news.error;
    m_httpError = news.isHttpError;
    m_lineLost = news.isLineLost;
    m_done = true;
    Call(onDone);
}

/// False when the receiver wants no more.
bool WebTransfer::Feed(const WebJob& job, WebReceiver& receiver, std::string_view bytes)
{
    if (m_contentLength >= 0 && !std::exchange(m_lengthTold, true))
        receiver.ReceiveContentLength(m_contentLength);
    while (!bytes.empty() && job.owner == this)
    {
        // With a piece size of 4, ten bytes arrive as 4, 4 and 2.
        const std::string_view piece = bytes.substr(0, receiver.pieceSize());
        if (!receiver.ReceiveData(piece))
            return false;
        bytes.remove_prefix(piece.size());
    }
    return true;
}

int WebTransfer::percent() const
{
    if (m_done && m_error.empty())
        return 100;
    // 50 of 200 bytes give 25. An unknown length (-1) or an empty body gives 0 until the transfer
    // is done without an error.
    return m_contentLength > 0 ? static_cast<int>(m_received * 100 / m_contentLength) : 0;
}

float WebTransfer::progress() const
{
    if (m_done && m_error.empty())
        return 1;
    return m_contentLength > 0
               ? static_cast<float>(static_cast<double>(m_received) / static_cast<double>(m_contentLength))
               : 0;
}
