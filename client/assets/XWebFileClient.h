#pragma once

#include "engine/io/Result.h"
#include "engine/objects/State.h"

#include <cstdint>
#include <limits>
#include <memory>

class WebTransfer;

/// Downloads one file to a temporary path, checks the digest and only then replaces what was there. What goes wrong is
/// tried again: once after a failure, once after a wrong digest, four times after silence, and as often when the server
/// is busy or cannot be reached; by turns from the main and the spare address. Recycled through its pool. Main thread only.
class XWebFileClient
{
public:
    static inline State<std::int32_t> TIME_OUT_VALUE = 30; ///< seconds of silence that end the first attempt
    /// Each attempt writes a file of its own: the temporary path followed by the attempt's number.
    static constexpr std::int32_t c_maxTimeoutRepairs = 4;

    XWebFileClient();
    ~XWebFileClient();

    /// Of the transfers that follow.
    struct Limits
    {
        std::int32_t maxAtOnce = std::numeric_limits<std::int32_t>::max(); ///< of all clients'
        std::int32_t rank = 0; ///< pauses transfers with lower ranks, as `WebTransfer` says
        std::int32_t priority = 0;
        std::int64_t maxBytes = std::numeric_limits<std::int64_t>::max(); ///< a longer reply is refused
    };
    Limits limits;
    /// Applies to a running transfer too.
    void SetPriority(std::int32_t rank, std::int32_t priority);

    /// The version goes into the address, past caches that hold an older file. Without a digest nothing is checked.
    void DownloadFileAsync(const std::string& url, const std::string& url2, const std::string& saveTempPath,
                           const std::string& savePath, const std::string& md5,
                           const std::string& version = {});
    void ReDownload();
    /// Forgets the attempts of the download before.
    void Reset();
    void CancelDownload();
    void Dispose();
    /// Each frame while the download runs: looks for silence.
    void Update();

    std::int32_t bytesReceived() const { return m_bytesReceived; } ///< by this attempt
    std::int32_t secondByte() const { return m_secondByte; }       ///< bytes a second
    float progress() const { return m_progress; }                  ///< from 0 to 1
    bool isDone() const { return m_isDone; }                       ///< well or not: see `error`
    bool isMD5Error() const { return m_isMD5Error; }
    bool isClientDispose() const { return m_isClientDispose; }
    bool isClientCancelled() const { return m_isClientCancelled; }
    const std::string& error() const { return m_error; }

    const std::string& weburl() const { return m_weburl; }
    const std::string& weburl2() const { return m_weburl2; } ///< empty without a spare address
    const std::string& weburlver() const { return m_weburlver; }
    const std::string& weburlver2() const { return m_weburlver2; }
    const std::string& donwloadUrl() const { return m_downloadUrl; } ///< of the last attempt
    const std::string& version() const { return m_version; }
    const std::string& localSavePath() const { return m_localSavePath; }
    const std::string& localTempSavePath() const { return m_localTempSavePath; }
    const std::string& tempSavePath() const
    {
        return m_tempSavePath;
    } ///< the first one; set by the first silence
    const std::string& md5Test() const { return m_md5Test; }

    std::int32_t md5ErrRepairCount() const { return m_md5ErrRepairCount; }
    std::int32_t defErrRepairCount() const { return m_defErrRepairCount; }
    std::int32_t busyRepairCount() const { return m_busyRepairCount; }
    std::int32_t timeoutErrRepairCount() const { return m_timeoutErrRepairCount; }
    float timeoutTag() const { return m_timeoutTag; }            ///< seconds since the last sign of life
    std::int32_t timeoutValue() const { return m_timeoutValue; } ///< how many end this attempt

private:
    /// What a pool thread found out about the new file.
    struct Findings
    {
        Result<std::string> digest = std::string();
        bool isThere = false; ///< the same file is at the path already
    };

    void InitWebClient();
    void OnDownloadProgressChanged();
    void OnDownloadFileCompleted();
    void OnDownloadDisposed();
    void CompleteHandle();
    void CompleteChckTemp();
    bool RepairFailure(bool isBusy, bool isLineLost);
    void End(std::string error);

    static inline State<std::int64_t> s_done = 0; ///< downloads of all clients that ended well

    std::unique_ptr<WebTransfer> m_WebClient;
    std::shared_ptr<Findings> m_found; ///< of this attempt
    double m_delay = 0;                ///< seconds before the next attempt
    std::int32_t m_bytesReceived = 0;
    std::int32_t m_secondByte = 0;
    float m_progress = 0;
    bool m_isDone = false;
    bool m_isMD5Error = false;
    bool m_isClientDispose = false;
    bool m_isClientCancelled = false;
    std::string m_error;

    std::string m_weburl;
    std::string m_weburl2;
    std::string m_weburlver;
    std::string m_weburlver2;
    std::string m_downloadUrl;
    std::string m_version;
    std::string m_localSavePath;
    std::string m_localTempSavePath;
    std::string m_tempSavePath;
    std::string m_md5Test;

    std::int32_t m_md5ErrRepairCount = 0;
    std::int32_t m_defErrRepairCount = 0;
    std::int32_t m_busyRepairCount = 0;
    std::int64_t m_doneBefore = 0; ///< the last attempt that met a busy server
    std::int32_t m_timeoutErrRepairCount = 0;
    float m_timeoutTag = 0;
    std::int32_t m_timeoutValue = 0;
};
