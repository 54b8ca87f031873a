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

/// Takes the body of a reply piece by piece, on the main thread.
class WebReceiver
{
public:
    explicit WebReceiver(size_t pieceSize) : m_pieceSize(std::max<size_t>(pieceSize, 1)) {}
    virtual ~WebReceiver() = default;

    size_t pieceSize() const { return m_pieceSize; } ///< no piece is larger

    virtual void ReceiveContentLength(int64_t) {} ///< first, if the reply announces its length
    virtual bool ReceiveData(ByteView piece) = 0; ///< false stops the transfer, which then ends as an error
    virtual void CompleteContent() {}             ///< the whole body was there

private:
    size_t m_pieceSize;
};

/// One request to a web address, or the read of a local file: "file://…" or an absolute path.
///
/// Main thread only. What it shows changes and its notifications run with the main thread's posted work or
/// within Wait(), never inside Start(). It has no time limit, keeps no cookies and tries nothing twice.
///
/// Start() may be called again at any time, and a notification may dispose or destroy the transfer: nothing
/// that an earlier request still had to say is heard after that.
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
        std::optional<std::string> body; ///< posts these bytes as they are
        std::vector<Section> sections;   ///< posts these as a multipart form

        // Where the reply's body goes; into memory if neither is set. The file is written beside the main thread
        // and closed before the transfer is done. Of one that fails or is broken off nothing stays.
        std::string file;
        std::shared_ptr<WebReceiver> receiver;

        /// Looks at the whole file beside the main thread, just before the transfer is done. What it gives is let go
        /// once the main thread has been told. Must not throw.
        std::function<std::shared_ptr<void>()> inspect;

        /// Waits until fewer requests with such a limit run; 0 for none. The next one starts as soon as there is room,
        /// without the main thread: the highest priority first, then in order. A server that is busy (status 429 or
        /// 503) gets a pause from all of them, as long as it asks for.
        int maxAtOnce = 0;
        int rank = 0; ///< takes the place of one with a lower rank, which goes on afterwards
        int priority = 0;
        double delay = 0;                                       ///< seconds before it may begin
        int64_t maxBytes = std::numeric_limits<int64_t>::max(); ///< a longer reply ends as an error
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
    bool isWaiting() const; ///< for its limit: it has not begun, or has left its place to another
    float progress() const; ///< of the reply's body, from 0 to 1
    int percent() const;    ///< the same in whole percent
    int64_t received() const { return m_received; } ///< bytes of the reply's body
    int status() const { return m_status; } ///< 0 until the server answers; 200 for a file that was read

    const std::string& error() const { return m_error; }                     ///< empty while all is well
    bool isNetworkError() const { return !m_error.empty() && !m_httpError; } ///< no reply, or not all of it
    bool isHttpError() const { return m_httpError; } ///< a reply with status 400 or more
    bool isServerBusy() const { return m_httpError && IsBusyStatus(m_status); }
    static constexpr bool IsBusyStatus(int status) { return status == 429 || status == 503; }
    bool isAborted() const { return m_aborted; }

    const std::string& body() const { return m_body; } ///< once done; after an HTTP error, the server's words
    std::string TakeBody() { return std::move(m_body); }

    std::function<void()> onProgress; ///< more bytes have come
    std::function<void()> onDone;
    std::function<void()> onDisposed; ///< runs within Dispose()

    /// Trusts the authority whose certificate is in the file, beside those that the system trusts.
    static Result<void> SetCertificateAuthority(const std::string& file);
    /// The files given, for libraries that fetch by themselves.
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
    int64_t m_received = 0;
    int64_t m_contentLength = -1;
    int m_status = 0;
    bool m_done = false;
    bool m_httpError = false;
    bool m_aborted = false;
    bool m_lengthTold = false;
};
