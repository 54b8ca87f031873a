/*
 * Downloads a file to a temporary path, checks its digest if one is given, and moves it into
 * place, with retries on the way. `DownloadFileAsync` starts a transfer that reports back through
 * callbacks; `OnDownloadFileCompleted` then finishes through `CompleteHandle` or asks
 * `RepairFailure` for another try. Only `Update` notices a transfer that has fallen silent, so it
 * has to be called regularly. Silence, wrong digests, busy servers and other failures are counted
 * apart, and the counts last over all retries until `Reset`.
 */
#include "client/assets/XWebFileClient.h"

#include "client/assets/SequenceTicket.h"
#include "client/core/XLogger.h"
#include "engine/io/Files.h"
#include "engine/io/OrThrow.h"
#include "engine/io/WebTransfer.h"
#include "engine/objects/Clock.h"

namespace
{
constexpr std::int32_t c_maxMd5Repairs = 1;
constexpr std::int32_t c_maxFailureRepairs = 1;
/// While the server gives out nothing at all, or cannot be reached. The pauses between them grow.
constexpr std::int32_t c_maxPatientRepairs = 4;
constexpr double c_pauseAfterFailure = 0.5, c_maxPause = 2; ///< seconds
constexpr std::int32_t c_morePatience = 10; ///< seconds that each silence adds to the next limit

constexpr std::int64_t c_ticksTo1970 = 621'355'968'000'000'000;

std::int32_t ToInt(double number)
{
    // Capped first, because casting a double beyond the range of the integer is undefined.
    return static_cast<std::int32_t>(std::min(number, double(std::numeric_limits<std::int32_t>::max())));
}

Result<void> PutInPlace(const std::string& file, const std::string& path)
{
    const Files::Privilege own;
    // A folder at the target path is removed to make room for the file. If that fails, the move is
    // not tried and the caller gets the error of the deletion.
    const Result<void> cleared = Files::FolderExists(path) ? Files::DeleteTree(path) : Result<void>();
    return cleared ? Files::Move(file, path) : cleared;
}

std::string WithVersion(const std::string& url, const std::string& version)
{
    // "u" with version "5" gives "u?v=5". An empty address stays empty, so that a missing spare
    // can still be recognised.
    return url.empty() || version.empty() ? url : url + "?v=" + version;
}
} // namespace

XWebFileClient::XWebFileClient() = default;
XWebFileClient::~XWebFileClient() = default;

void XWebFileClient::DownloadFileAsync(const std::string& url, const std::string& url2,
                                       const std::string& saveTempPath, const std::string& savePath,
                                       const std::string& md5, const std::string& version)
{
    // `Dispose` lets go of the client, so each retry after it builds a new one here.
    if (!m_WebClient)
        InitWebClient();
    m_weburl = url;
    m_weburl2 = url2;
    m_localTempSavePath = saveTempPath;
    m_localSavePath = savePath;
    m_md5Test = md5;
    m_version = version;
    m_error.clear();
    m_isDone = m_isMD5Error = m_isClientDispose = m_isClientCancelled = false;
    m_timeoutTag = m_progress = 0;
    m_bytesReceived = m_secondByte = 0;
    // Each silence so far adds ten seconds: after two of them the third attempt may stay silent 20
    // seconds longer than the first.
    m_timeoutValue = TIME_OUT_VALUE + m_timeoutErrRepairCount * c_morePatience;

    m_weburlver = WithVersion(m_weburl, m_version);
    m_weburlver2 = WithVersion(m_weburl2, m_version);
    // Retries alternate: if the last attempt used the main address, the spare is next, and after
    // the spare the main one again.
    const bool isSpareNext = m_downloadUrl == m_weburlver && !m_weburlver2.empty();
    m_downloadUrl = isSpareNext ? m_weburlver2 : m_weburlver;
    // Fresh for each attempt, and shared with the lambda below, so an overtaken inspection writes
    // into its own findings and not into those of its successor. The lambda copies the paths for
    // the same reason and touches no member.
    m_found = std::make_shared<Findings>();
    // Digests of large files would hold up the frame.
    auto inspect = [found = m_found, file = m_localTempSavePath, place = m_localSavePath, wanted = m_md5Test]
    {
        // Taken before the digest and returned afterwards, so the place in the order is held until
        // the transfer lets go of it.
        auto turn = std::make_shared<SequenceTicket>();
        found->digest = Files::Md5(file);
        // The file in place is digested only if the new one is right and something is there, as
        // this costs a full read.
        found->isThere = found->digest && *found->digest == wanted && Files::Exists(place) &&
                         Files::Md5(place).ValueOr("") == wanted;
        return turn;
    };
    // The pause is taken out of `m_delay` here, so it holds for one attempt only. Without a wanted
    // digest there is no inspection.
    m_WebClient->Start(
        {.url = m_downloadUrl,
         .file = m_localTempSavePath,
         .inspect = m_md5Test.empty() ? nullptr : std::function<std::shared_ptr<void>()>(std::move(inspect)),
         .maxAtOnce = limits.maxAtOnce,
         .rank = limits.rank,
         .priority = limits.priority,
         .delay = std::exchange(m_delay, 0),
         .maxBytes = limits.maxBytes});
}

void XWebFileClient::SetPriority(std::int32_t rank, std::int32_t priority)
{
    if (limits.rank == rank && limits.priority == priority)
        return;
    // Kept in `limits` as well, so that a retry starts with the new values.
    limits.rank = rank;
    limits.priority = priority;
    if (m_WebClient)
        m_WebClient->SetPriority(rank, priority);
}

void XWebFileClient::ReDownload()
{
    // Without a spare address, a new query is the way past a cache with a bad copy.
    if (m_weburl2.empty())
        m_version = std::to_string(Clock::localTicks() - c_ticksTo1970);
    // The arguments are the members themselves, so `DownloadFileAsync` must not clear one of these
    // before it has read it.
    DownloadFileAsync(m_weburl, m_weburl2, m_localTempSavePath, m_localSavePath, m_md5Test, m_version);
}

void XWebFileClient::Reset()
{
    // Without this, the next file would start with the repairs of the last one already used up. A
    // running transfer goes on.
    m_md5ErrRepairCount = m_defErrRepairCount = m_busyRepairCount = m_timeoutErrRepairCount = 0;
    m_timeoutTag = 0;
    m_timeoutValue = 0;
    m_tempSavePath.clear();
}

void XWebFileClient::CancelDownload()
{
    Dispose();
}

void XWebFileClient::Dispose()
{
    // Moved out of the member first, so whatever `Dispose` calls back finds `m_WebClient` null
    // already. A second call does nothing.
    if (const std::unique_ptr<WebTransfer> client = std::move(m_WebClient))
        client->Dispose();
}

void XWebFileClient::Update()
{
    // Time spent waiting for a start does not count as silence.
    if (m_isDone || (m_WebClient && m_WebClient->isWaiting()))
        return;
    // `OnDownloadProgressChanged` sets this back to 0, so the limit is for silence and not for the
    // whole download: a slow transfer that keeps moving is not cut off.
    m_timeoutTag += static_cast<float>(Clock::unscaledDeltaTime());
    if (m_timeoutTag < static_cast<float>(m_timeoutValue))
        return;
    Dispose();
    if (m_timeoutErrRepairCount >= c_maxTimeoutRepairs)
    {
        End(Format("XWebFileClient::Update timeout url:{0} timeoutErrRepairCount:{1}", m_downloadUrl,
                   m_timeoutErrRepairCount));
        XLogger::ReportException("下载超时", m_error, "");
        return;
    }
    ++m_timeoutErrRepairCount;
    // Remembers the first path only, so suffixes do not pile up: "a.tmp" is followed by "a.tmp1"
    // and "a.tmp2", not by "a.tmp12". Each attempt writes to a file of its own, even if the silent
    // one still holds the old.
    if (m_tempSavePath.empty())
        m_tempSavePath = m_localTempSavePath;
    m_localTempSavePath = m_tempSavePath + std::to_string(m_timeoutErrRepairCount);
    XLogger::WARNING_Format(
        "下载超时重试修复 url:{0} md5Test:{1} timeoutErrRepairCount:{2} localTempSavePath:{3} ",
        m_downloadUrl, m_md5Test, m_timeoutErrRepairCount, m_localTempSavePath);
    ReDownload();
}

void XWebFileClient::InitWebClient()
{
    m_WebClient = std::make_unique<WebTransfer>();
    m_WebClient->onProgress = [this] { OnDownloadProgressChanged(); };
    m_WebClient->onDone = [this] { OnDownloadFileCompleted(); };
    m_WebClient->onDisposed = [this] { OnDownloadDisposed(); };
}

void XWebFileClient::OnDownloadProgressChanged()
{
    m_timeoutTag = 0;
    m_bytesReceived = static_cast<std::int32_t>(m_WebClient->received());
    const double elapsed = m_WebClient->seconds();
    // The average since the transfer began, not the speed of the moment; zero elapsed time would
    // divide by zero.
    m_secondByte = elapsed > 0 ? ToInt(double(m_WebClient->received()) / elapsed) : 0;
    m_progress = static_cast<float>(m_WebClient->percent()) * 0.01f;
}

void XWebFileClient::OnDownloadDisposed()
{
    m_isClientDispose = true;
}

void XWebFileClient::OnDownloadFileCompleted()
{
    // All answers are read out before `Dispose`, after which `m_WebClient` is null.
    const std::string failure = m_WebClient->error();
    const bool isBusy = m_WebClient->isServerBusy(), isLineLost = m_WebClient->isLineLost();
    const bool isCancelled = m_WebClient->isAborted();
    if (m_WebClient->hasYielded())
        m_defErrRepairCount = 0; // servers close connections that nobody reads from
    Dispose();
    if (isCancelled)
        m_isClientCancelled = true;
    else if (!failure.empty())
    {
        if (RepairFailure(isBusy, isLineLost))
        {
            XLogger::WARNING_Format("下载异常修复 91 url:{0} md5Test:{1} defErrRepairCount:{2} "
                                    "localTempSavePath:{3}  error:{4}",
                                    m_downloadUrl, m_md5Test, m_defErrRepairCount, m_localTempSavePath,
                                    failure);
            // Returns past the clean-up at the end, which is left to the attempt that finishes.
            return ReDownload();
        }
        End(Format("XWebFileClient::OnDownloadFileCompleted 85 url:{0} error:{1}", m_downloadUrl, failure));
    }
    else
    {
        try
        {
            CompleteHandle();
        }
        catch (const std::exception& error)
        {
            // A failed digest, move or deletion counts as an ordinary failure and shares its
            // limit.
            if (RepairFailure(false, false))
            {
                XLogger::WARNING_Format("下载文件操作异常修复 91 url:{0} md5Test:{1} defErrRepairCount:{2} "
                                        "localTempSavePath:{3} ",
                                        m_downloadUrl, m_md5Test, m_defErrRepairCount, m_localTempSavePath);
                return ReDownload();
            }
            End(Format("XWebFileClient::OnDownloadFileCompleted 109 url:{0} error:{1}", m_downloadUrl,
                       error.what()));
        }
    }
    CompleteChckTemp();
}

/// Whether the download may be tried again, which then follows after a pause.
bool XWebFileClient::RepairFailure(bool isBusy, bool isLineLost)
{
    // The exchange notes the present number of successes and compares it with the one at the last
    // busy answer. A change means the server does serve, so patience starts anew.
    if (isBusy && std::exchange(m_doneBefore, s_done.stored()) != s_done)
        m_busyRepairCount = 0; // other downloads succeed, so this one will too
    std::int32_t& count = isBusy ? m_busyRepairCount : m_defErrRepairCount;
    // Busy servers and lost lines get four tries, other failures one. Lost lines share their count
    // with the others: after two of them, an ordinary failure finds 2 against a limit of 1 and
    // ends the download.
    if (count >= (isBusy || isLineLost ? c_maxPatientRepairs : c_maxFailureRepairs))
        return false;
    // Busy servers get their pause from all transfers.
    m_delay = isBusy ? 0 : std::min(std::ldexp(c_pauseAfterFailure, count), c_maxPause);
    // Raised only after the pause is worked out: counts 0, 1 and 2 give 0.5, 1 and 2 seconds, and
    // count 3 would give 4 but is held at 2.
    ++count;
    return true;
}

/// Moves the new file to its path, unless its digest is wrong or the same file is there.
void XWebFileClient::CompleteHandle()
{
    // If the file could not be digested this throws, and `OnDownloadFileCompleted` decides on a
    // retry.
    const std::string digest = OrThrow(m_found->digest);
    if (m_md5Test.empty())
    {
        OrThrow(PutInPlace(m_localTempSavePath, m_localSavePath));
        return End({});
    }
    const auto describe = [&](std::string_view what)
    {
        return Format("{0} url:{1} md5Test:{2} file:{3}  md5ErrRepairCount:{4} localTempSavePath:{5} ", what,
                      m_downloadUrl, m_md5Test, digest, m_md5ErrRepairCount, m_localTempSavePath);
    };
    if (digest != m_md5Test)
    {
        // One wrong digest is forgiven. The retry goes to the other address if there is a spare,
        // else to a new query.
        if (m_md5ErrRepairCount < c_maxMd5Repairs)
        {
            ++m_md5ErrRepairCount;
            XLogger::WARNING(describe("md5异常修复"));
            return ReDownload();
        }
        // The bad file goes before the error is told, so nothing can take it for a finished
        // download.
        OrThrow(Files::Delete(m_localTempSavePath));
        m_isMD5Error = true;
        return End(describe("md5 error"));
    }

    // A good copy stays: it may be open.
    OrThrow(m_found->isThere ? Files::Delete(m_localTempSavePath)
                             : PutInPlace(m_localTempSavePath, m_localSavePath));
    if (m_md5ErrRepairCount + m_defErrRepairCount + m_busyRepairCount + m_timeoutErrRepairCount > 0)
        XLogger::WARNING(describe("成功修复下载文件"));
    End({});
}

/// Deletes what the attempts that fell silent may have left.
void XWebFileClient::CompleteChckTemp()
{
    if (m_tempSavePath.empty())
        return;
    // Leaves out the latest attempt's file: after two silences "a.tmp" and "a.tmp1" go, while
    // "a.tmp2" may be in use by a retry for a wrong digest. Some may not exist, so the results are
    // ignored.
    for (std::int32_t i = 0; i < m_timeoutErrRepairCount; ++i)
        (void)Files::Delete(m_tempSavePath + (i > 0 ? std::to_string(i) : ""));
}

void XWebFileClient::End(std::string error)
{
    m_error = std::move(error);
    m_isDone = true;
    // Adds 1 for a success and 0 for an error; `RepairFailure` reads this shared count to see
    // whether other downloads get through.
    s_done.stored() += m_error.empty();
}
