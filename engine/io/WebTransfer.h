#pragma once

#include "engine/io/Bytes.h"
#include "engine/io/Result.h"

#include <algorithm>
#include <atomic>
#include <functional>
#include <limits>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

class LocalRead;
class WebJob;

/// Receives the body of a reply in pieces, on the main thread.
class WebReceiver
{
public:
    explicit WebReceiver(std::size_t pieceSize) : m_pieceSize(std::max<std::size_t>(pieceSize, 1)) {}
    virtual ~WebReceiver() = default;

    std::size_t pieceSize() const { return m_pieceSize; } ///< maximum, in bytes

    virtual void ReceiveContentLength(std::int64_t) {} ///< called first, if the reply announces its length
    virtual bool ReceiveData(ByteView piece) = 0; ///< false stops the transfer, which then ends with an error
    virtual void CompleteContent() {}             ///< called once the whole body has arrived

private:
    std::size_t m_pieceSize;
};

/// HTTP request, or the read of a local file: "file://…" or an absolute path.
///
/// Main thread only. State changes and notifications come with the main thread's posted work or
/// within Wait(), never inside Start(). There are no time limits, cookies or retries.
///
/// Start() may be called again at any time, and a notification may dispose or destroy the transfer: events
/// of an earlier request are dropped then.
class WebTransfer
{
public:
    struct Section
    {
        std::string name;
        std::string content;
    };

    struct Request
    {
        std::string url;
        std::vector<std::pair<std::string, std::string>> headers;
        std::optional<std::string> body; ///< posts these bytes unchanged
        std::vector<Section> sections;   ///< posts these as a multipart form

        // Destination of the reply's body; memory if neither is set. The file is written on a worker thread
        // and closed before the transfer is done. It is deleted after an error or an abort.
        std::string file;
        std::shared_ptr<WebReceiver> receiver;

        /// Inspects the finished file on a worker thread, just before the transfer is done. The result is
        /// released after the main thread was notified. Must not throw.
        std::function<std::shared_ptr<void>()> inspect;

        /// Waits until fewer requests with such a limit run; 0 for none. The next one starts as soon as there is room,
        /// without the main thread: the highest priority first, then in order. A server that is busy (status 429 or
        /// 503) gets a pause from all of them, as long as it asks for.
        int maxAtOnce = 0;
        /// Takes the place of one with a lower rank, which goes on afterwards. Above 0 it takes the places of all.
        int rank = 0;
        int priority = 0;
        double delay = 0;                                                 ///< seconds before it may begin
        std::int64_t maxBytes = std::numeric_limits<std::int64_t>::max(); ///< a longer reply ends as an error
    };

    WebTransfer() = default;
    ~WebTransfer();
    WebTransfer(const WebTransfer&) = delete;

    void Start(Request request);
    void SetPriority(int rank, int priority); ///< of one with a limit
    void Wait();                              ///< until it is done, without needing a frame
    void Abort();                             ///< ends it as an error, with the next posted work
    void Dispose();                           ///< ends it silently but for onDisposed; what it shows stays

    bool isDone() const { return m_done; }
    bool isWaiting() const;  ///< for its limit: it has not begun, or has left its place to another
    bool hasYielded() const; ///< it has left its place for a while, which its server may not have put up with
    double seconds() const;  ///< since its turn came
    float progress() const;  ///< of the reply's body, from 0 to 1
    int percent() const;     ///< the same in whole percent
    std::int64_t received() const { return m_received; } ///< bytes of the reply's body
    int status() const { return m_status; } ///< 0 until the server answers; 200 for a file that was read

    const std::string& error() const { return m_error; }                     ///< empty without an error
    bool isNetworkError() const { return !m_error.empty() && !m_httpError; } ///< no reply, or not all of it
    bool isLineLost() const { return m_lineLost; }   ///< the connection was refused or cut
    bool isHttpError() const { return m_httpError; } ///< a reply with status 400 or more
    bool isServerBusy() const { return m_httpError && IsBusyStatus(m_status); }
    static constexpr bool IsBusyStatus(int status) { return status == 429 || status == 503; }
    bool isAborted() const { return m_aborted; }

    const std::string& body() const { return m_body; } ///< when done; after an HTTP error its message
    std::string TakeBody() { return std::move(m_body); }

    std::function<void()> onProgress; ///< after more bytes have arrived
    std::function<void()> onDone;
    std::function<void()> onDisposed; ///< runs within Dispose()

    /// Trusts the certificate authority in the file, beside those of the system.
    static Result<void> SetCertificateAuthority(const std::string& file);
    /// The files passed to SetCertificateAuthority, for libraries with connections of their own.
    static std::vector<std::string> CertificateAuthorities();
    /// Where the server leads to, for libraries that would leave https on the way; the last good one if it does. Waits
    /// for the answer unless `stop` is set; any thread may call it.
    static std::string FinalAddress(const std::string& url, const std::atomic<bool>& stop);

private:
    friend class WebJob;

    void Release();
    void Deliver();
    bool Feed(const WebJob& job, WebReceiver& receiver, std::string_view bytes);

    std::shared_ptr<WebJob> m_job;
    std::shared_ptr<LocalRead> m_read;

    std::string m_body;
    std::string m_error;
    std::int64_t m_received = 0;
    std::int64_t m_contentLength = -1;
    int m_status = 0;
    bool m_done = false;
    bool m_httpError = false;
    bool m_lineLost = false;
    bool m_aborted = false;
    bool m_lengthTold = false;
};
