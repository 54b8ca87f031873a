/*
 * Fetches one file through a pooled transfer client, either in its turn or ahead of it. Get stores
 * the file's values, and BeginTransfer starts the client, reached from TravelAhead or from
 * InitResetWebRequest. A transfer begun ahead is adopted at hand-over instead of being started
 * again. DoLoadingUpdate then drives the client and copies its figures and outcome into this
 * object. StopTransfer gives the client back, so m_XWebClient is null whenever there is no
 * transfer.
 */
#include "client/assets/AssetFileThreadDownloader.h"

#include "client/assets/AssetDownloadManager.h"
#include "client/assets/AssetLoaderOptions.h"
#include "client/assets/XWebFileClient.h"
#include "client/core/ObjectPool.h"
#include "client/core/XLogger.h"
#include "engine/io/Files.h"
#include "engine/objects/Register.h"

using namespace AssetManagement;

REGISTER(AssetFileThreadDownloader, AssetDownloader) {}

namespace
{
// A list may be a little wrong about sizes; the digest decides. An endless reply must not fill the storage.
constexpr std::int64_t c_sizeTolerance = 1 << 20;
constexpr std::int64_t c_maxWithoutSize = std::int64_t(1) << 30;

/// Ranks of transfers.
enum Rank : std::int32_t
{
    Ahead = -1, ///< ahead of the queue
    InTurn,     ///< handed out by the download manager
    Wanted      ///< the game waits for it: nothing else travels meanwhile
};
constexpr std::int32_t c_maxAheadAtOnce = 8; ///< where the downloads themselves have no limit

/// Makes the folder for a new file, and deletes what earlier attempts have left.
Result<void> Prepare(const std::string& path, const std::string& tempPath)
{
    // Lives until the function returns, so it spans all the file operations below.
    const Files::Privilege own;
    const std::string folder = path.substr(0, path.rfind('/'));
    if (Files::FolderExists(folder))
    {
        // A program that was killed may have left any of its attempts.
        for (std::int32_t i = 1; i <= XWebFileClient::c_maxTimeoutRepairs; ++i)
            (void)Files::Delete(tempPath + std::to_string(i));
        return Files::Delete(tempPath);
    }
    // No folder has this name, but a plain file might, and it would block the creation.
    if (const Result<void> deleted = Files::Delete(folder); !deleted)
        return deleted;
    return Files::CreateFolders(folder);
}
} // namespace

AssetFileThreadDownloader::~AssetFileThreadDownloader()
{
    AssetFileThreadDownloader::StopTransfer();
}

// The downloader may already have a transfer; SetFile decides whether that can go on. A priority
// above 0 marks it as wanted, and a later call with 0 does not take the mark back.
Ref<AssetFileThreadDownloader> AssetFileThreadDownloader::Get(const std::string& assetPath,
                                                              const std::string& downloadPath,
                                                              const std::string& md5,
                                                              const std::string& version,
                                                              std::int32_t timeout, std::int32_t priority)
{
    const Ref<AssetFileThreadDownloader> loader =
        AssetDownloadManager::Instance()->GetDownloadInstance<AssetFileThreadDownloader>(assetPath, priority);
    if (!loader)
        return nullptr;
    loader->SetFile(assetPath, downloadPath, md5, version, timeout);
    if (priority > 0)
        loader->SetWanted();
    return loader;
}

void AssetFileThreadDownloader::SetFile(const std::string& assetPath, const std::string& downloadPath,
                                        const std::string& md5, const std::string& version,
                                        std::int32_t timeout)
{
    SetSource(assetPath, true, timeout);
    const std::string path =
        downloadPath.empty() ? Options().GetAssetDownloadSavePath(assetPath) : downloadPath;
    // Must be compared before the assignments below, after which old and new values would be
    // equal.
    const bool isOther = std::tie(m_Md5, m_Version, m_DownloadPath) != std::tie(md5, version, path);
    m_Md5 = md5;
    m_Version = version;
    m_DownloadPath = path;
    // What travels would be checked against the file that was wanted before.
    if (m_XWebClient && isOther)
    {
        // This also clears m_isAhead, so InitResetWebRequest starts afresh instead of adopting the
        // old transfer.
        StopTransfer();
        if (IsLoading())
            InitResetWebRequest();
    }
}

void AssetFileThreadDownloader::SetWanted()
{
    m_isWanted = true;
    if (state() == State::None)
        TravelAhead(m_filePriority);
    else
        UpdatePriority();
}

// A repeated call finds the flag set, keeps the running transfer and only passes on the new
// priority.
void AssetFileThreadDownloader::TravelAhead(std::int16_t priority)
{
    m_filePriority = priority;
    if (!std::exchange(m_isAhead, true))
        BeginTransfer();
    UpdatePriority();
}

// Adopts a transfer that was begun ahead: its rank changes, and the client is read at once because
// it may have finished already.
void AssetFileThreadDownloader::InitResetWebRequest()
{
    if (!std::exchange(m_isAhead, false))
        return BeginTransfer();
    UpdatePriority();
    ReadClient();
}

// Wanted outranks ahead, and the file priority counts only until hand-over. With file priority 5,
// ahead alone gives (-1, 5), ahead and wanted (1, 5), wanted after hand-over (1, 0).
void AssetFileThreadDownloader::UpdatePriority()
{
    if (m_XWebClient)
        m_XWebClient->SetPriority(m_isWanted  ? Wanted
                                  : m_isAhead ? Ahead
                                              : InTurn,
                                  m_isAhead ? m_filePriority : 0);
}

void AssetFileThreadDownloader::BeginTransfer()
{
    // StopTransfer clears the flag, so it is kept aside and put back.
    const bool isAhead = m_isAhead;
    StopTransfer();
    m_isAhead = isAhead;
    m_progress = 0;
    m_TempDownloadPath = m_DownloadPath + ".temp";
    if (const Result<void> prepared = Prepare(m_DownloadPath, m_TempDownloadPath); !prepared)
        XLogger::ERROR_Format("AssetFileThreadDownloader::InitResetWebRequest. {0}", prepared.error());
    m_XWebClient = Pool<XWebFileClient>::Get();
    m_XWebClient->Reset();
    const std::int64_t size = totalByteSize();
    const std::int32_t limit = AssetDownloadManager::Instance()->MaxDownLoaderCount();
    // A listed size of 10,000,000 bytes allows 21,048,576.
    m_XWebClient->limits = {.maxBytes = size > 0 ? 2 * size + c_sizeTolerance : c_maxWithoutSize};
    if (limit > 0 || isAhead)
        m_XWebClient->limits.maxAtOnce = limit > 0 ? limit : c_maxAheadAtOnce;
    UpdatePriority();
    m_XWebClient->DownloadFileAsync(m_WebUrl, m_WebUrl2, m_TempDownloadPath, m_DownloadPath, m_Md5,
                                    m_Version);
}

// Drives a wanted file before its hand-over. An error is not turned into a state here; ReadClient
// does that on adoption. The client exists whenever m_isAhead is set.
bool AssetFileThreadDownloader::AdvanceAhead()
{
    if (!m_isWanted || !m_isAhead)
        return false;
    m_XWebClient->Update();
    ReadProgress();
    return m_XWebClient->isDone();
}

void AssetFileThreadDownloader::DoLoadingUpdate()
{
    if (!m_XWebClient)
        return;
    m_XWebClient->Update();
    ReadClient();
}

void AssetFileThreadDownloader::ReadProgress()
{
    m_progress = m_XWebClient->progress();
    m_secondByte = m_XWebClient->secondByte();
    m_bytesReceived = m_XWebClient->bytesReceived();
}

// The error is tested first, so a client that ended with one never counts as done.
void AssetFileThreadDownloader::ReadClient()
{
    ReadProgress();
    if (!m_XWebClient->error().empty())
        Fail(m_XWebClient->isMD5Error() ? State::ErrorMd5 : State::Error, m_XWebClient->error());
    else if (m_XWebClient->isDone())
        m_State = State::Done;
}

// Can be called repeatedly, as the client is taken out of the member first. It is cancelled before
// the pool may give it to someone else.
void AssetFileThreadDownloader::StopTransfer()
{
    m_isAhead = false;
    if (XWebFileClient* client = std::exchange(m_XWebClient, nullptr))
    {
        client->CancelDownload();
        Pool<XWebFileClient>::Release(client);
    }
}
