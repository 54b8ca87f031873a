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
// A list may be a little wrong about sizes; the digest decides. An endless reply fills nobody's storage.
constexpr std::int64_t c_sizeTolerance = 1 << 20;
constexpr std::int64_t c_maxWithoutSize = std::int64_t(1) << 30;

// These transfers go before all that travel ahead.
constexpr std::int32_t c_inTurn = 1 << 16, c_urgent = 2 << 16;
constexpr std::int32_t c_maxAheadAtOnce = 8; ///< where the downloads themselves have no limit

/// Clears the way for a new file beside the given one.
Result<void> Prepare(const std::string& path, const std::string& tempPath)
{
    const std::string folder = path.substr(0, path.rfind('/'));
    if (Files::FolderExists(folder))
    {
        // A program that was killed may have left any of its attempts.
        for (std::int32_t i = 1; i <= XWebFileClient::c_maxTimeoutRepairs; ++i)
            (void)Files::Delete(tempPath + std::to_string(i));
        return Files::Delete(tempPath);
    }
    if (const Result<void> deleted = Files::Delete(folder); !deleted)
        return deleted;
    return Files::CreateFolders(folder);
}
} // namespace

AssetFileThreadDownloader::~AssetFileThreadDownloader()
{
    AssetFileThreadDownloader::StopTransfer();
}

Ref<AssetFileThreadDownloader> AssetFileThreadDownloader::Get(const std::string& assetPath,
                                                              const std::string& downloadPath,
                                                              const std::string& md5,
                                                              const std::string& version,
                                                              std::int32_t timeout, std::int32_t priority)
{
    const Ref<AssetFileThreadDownloader> loader =
        AssetDownloadManager::Instance()->GetDownloadInstance<AssetFileThreadDownloader>(assetPath, priority);
    if (loader)
        loader->SetFile(assetPath, downloadPath, md5, version, timeout);
    return loader;
}

void AssetFileThreadDownloader::SetFile(const std::string& assetPath, const std::string& downloadPath,
                                        const std::string& md5, const std::string& version,
                                        std::int32_t timeout)
{
    SetSource(assetPath, true, timeout);
    const std::string path =
        downloadPath.empty() ? Options().GetAssetDownloadSavePath(assetPath) : downloadPath;
    const bool isOther = std::tie(m_Md5, m_Version, m_DownloadPath) != std::tie(md5, version, path);
    m_Md5 = md5;
    m_Version = version;
    m_DownloadPath = path;
    // What travels would be checked against the file that was wanted before.
    if (m_XWebClient && isOther)
    {
        StopTransfer();
        if (IsLoading())
            InitResetWebRequest();
    }
}

void AssetFileThreadDownloader::TravelAhead(std::int16_t priority)
{
    if (m_isAhead)
        return m_XWebClient->SetPriority(priority);
    BeginTransfer(priority);
    m_isAhead = true;
}

void AssetFileThreadDownloader::InitResetWebRequest()
{
    const std::int32_t priority = Priority() > 0 ? c_urgent : c_inTurn;
    if (!std::exchange(m_isAhead, false))
        return BeginTransfer(priority);
    m_XWebClient->SetPriority(priority);
    ReadClient();
}

void AssetFileThreadDownloader::BeginTransfer(std::int32_t priority)
{
    StopTransfer();
    m_progress = 0;
    m_TempDownloadPath = m_DownloadPath + ".temp";
    if (const Result<void> prepared = Prepare(m_DownloadPath, m_TempDownloadPath); !prepared)
        XLogger::ERROR_Format("AssetFileThreadDownloader::InitResetWebRequest. {0}", prepared.error());
    m_XWebClient = Pool<XWebFileClient>::Get();
    m_XWebClient->Reset();
    const std::int64_t size = totalByteSize();
    const std::int32_t limit = AssetDownloadManager::Instance()->MaxDownLoaderCount();
    m_XWebClient->limits = {.maxAtOnce = limit > 0             ? limit
                                         : priority < c_inTurn ? c_maxAheadAtOnce
                                                               : 0,
                            .priority = priority,
                            .maxBytes = size > 0 ? 2 * size + c_sizeTolerance : c_maxWithoutSize};
    m_XWebClient->DownloadFileAsync(m_WebUrl, m_WebUrl2, m_TempDownloadPath, m_DownloadPath, m_Md5,
                                    m_Version);
}

void AssetFileThreadDownloader::DoLoadingUpdate()
{
    if (!m_XWebClient)
        return;
    m_XWebClient->Update();
    ReadClient();
}

void AssetFileThreadDownloader::ReadClient()
{
    m_progress = m_XWebClient->progress();
    m_secondByte = m_XWebClient->secondByte();
    m_bytesReceived = m_XWebClient->bytesReceived();
    if (!m_XWebClient->error().empty())
        Fail(m_XWebClient->isMD5Error() ? State::ErrorMd5 : State::Error, m_XWebClient->error());
    else if (m_XWebClient->isDone())
        m_State = State::Done;
}

void AssetFileThreadDownloader::StopTransfer()
{
    m_isAhead = false;
    if (XWebFileClient* client = std::exchange(m_XWebClient, nullptr))
    {
        client->CancelDownload();
        Pool<XWebFileClient>::Release(client);
    }
}
