#pragma once

#include "engine/io/WebTransfer.h"

#include <condition_variable>
#include <cstdio>
#include <mutex>

/// A file that a reply is written to. It appears with the first bytes.
class WebFile
{
public:
    explicit WebFile(std::string path) : m_path(std::move(path)) {}

    bool Write(ByteView piece); ///< false when it cannot be written or has been closed
    void Close(bool keep);      ///< waits for a write that is under way
    std::string error();

private:
    std::mutex m_lock;
    const std::string m_path;
    std::FILE* m_file = nullptr;
    std::string m_error;
    bool m_isMade = false;
    bool m_isClosed = false;
};

/// One use of a WebTransfer, shared with the thread that moves the bytes. A late answer finds the job without
/// its owner and goes nowhere.
class WebJob : public std::enable_shared_from_this<WebJob>
{
public:
    explicit WebJob(WebTransfer::Request asked) : request(std::move(asked)), m_file(request.file) {}

    const WebTransfer::Request request;
    WebTransfer* owner = nullptr;        ///< main thread only
    std::atomic<bool> isWaiting = false; ///< for its limit; set by the thread that moves the bytes

    // For the thread that moves the bytes.
    void Begin(int status, int64_t contentLength);
    bool Receive(ByteView piece); ///< false: no more is wanted
    bool HasEnough();             ///< wait until some of it has been taken
    void End(const std::string& failure, const std::string& statusLine = {}); ///< no failure: all arrived
    void PostNews();

    /// Writes what has come to the file, without holding up the thread that moves the bytes. Whoever is told
    /// that it is needed must call it, on any thread.
    bool NeedsWriting();
    void Write();

    // For the main thread.
    struct News
    {
        int status = 0;
        int64_t contentLength = -1;
        int64_t received = 0;
        bool isEnded = false;
        bool isHttpError = false;
        std::string error;
    };
    News TakeNews(std::string& body); ///< a receiver's next part, or the whole body in the end
    void WaitForNews();
    void Cancel(const std::string& reason); ///< when it returns, the file is closed and gone

private:
    bool isFileWanted() const { return !request.file.empty() && !request.receiver; }
    std::string TakeBody();
    void SetEnd(const std::string& error, bool isHttpError);

    WebFile m_file;
    std::mutex m_lock; ///< of all that follows
    std::condition_variable m_changed;
    News m_news;
    std::string m_body;        ///< what nobody has taken yet
    bool m_isComplete = false; ///< all of a good reply is here, though not yet in the file
    bool m_isWriting = false;
    bool m_isPaused = false;
    bool m_hasNews = false;
    bool m_isPosted = false;
};
