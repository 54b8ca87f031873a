#pragma once

#include "engine/io/WebTransfer.h"

#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <mutex>

/// File that a reply is written to, created with the first bytes.
class WebFile
{
public:
    explicit WebFile(std::string path) : m_path(std::move(path)) {}

    bool Write(ByteView piece); ///< false when the file cannot be written or is closed
    void Close(bool keep);      ///< waits for a write in progress
    std::string error();

private:
    std::mutex m_lock;
    const std::string m_path;
    std::FILE* m_file = nullptr;
    std::string m_error;
    bool m_isMade = false;
    bool m_isClosed = false;
};

/// One request of a WebTransfer, shared with the network thread. A late answer finds the job without its
/// owner and is dropped.
class WebJob : public std::enable_shared_from_this<WebJob>
{
public:
    explicit WebJob(WebTransfer::Request asked) : request(std::move(asked)), m_file(request.file) {}

    const WebTransfer::Request request;
    WebTransfer* owner = nullptr; ///< main thread only
    // Set by the thread that moves the bytes.
    std::atomic<bool> isWaiting = false; ///< for its limit
    std::atomic<bool> hasYielded = false;
    std::atomic<std::chrono::steady_clock::time_point> start = std::chrono::steady_clock::now();

    // For the network thread.
    void Begin(int status, std::int64_t contentLength);
    bool Receive(ByteView piece); ///< false to end the transfer
    bool HasEnough();             ///< true: pause until the main thread has taken some
    void End(const std::string& failure, const std::string& statusLine = {}); ///< no failure: complete
    void PostNews();

    /// Writes received bytes to the file, without holding up the network thread. A caller that gets true from
    /// it must call Write, on any thread.
    bool NeedsWriting();
    void Write();

    // For the main thread.
    struct News
    {
        int status = 0;
        std::int64_t contentLength = -1;
        std::int64_t received = 0;
        bool isEnded = false;
        bool isHttpError = false;
        bool isLineLost = false;
        std::string error;
    };
    News TakeNews(std::string& body); ///< the next part for a receiver, or the whole body at the end
    void WaitForNews();
    void Cancel(const std::string& reason); ///< on return the file is closed and deleted

private:
    bool isFileWanted() const { return !request.file.empty() && !request.receiver; }
    bool Keep(ByteView piece);
    std::string TakeBody();
    void SetEnd(const std::string& error, bool isHttpError);

    WebFile m_file;
    std::mutex m_lock; ///< guards all members below
    std::condition_variable m_changed;
    News m_news;
    std::string m_body;        ///< received and not taken yet
    bool m_isComplete = false; ///< a good reply has arrived in full, but may not be in the file yet
    bool m_isWriting = false;
    bool m_isPaused = false;
    bool m_hasNews = false;
    bool m_isPosted = false;
};
