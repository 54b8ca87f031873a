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
/// Clears the way for a new file beside the given one.
Result<void> Prepare(const std::string& path, const std::string& tempPath)
{
    const std::string folder = path.substr(0, path.rfind('/'));
    if (Files::FolderExists(folder))
    {
        // A program that was killed may have left any of its attempts.
        for (std::int32_t i = 1; i <= XWebFileClient::c_mostTimeoutRepairs; ++i)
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
    m_Md5 = md5;
    m_Version = version;
    m_DownloadPath = downloadPath.empty() ? Options().GetAssetDownloadSavePath(assetPath) : downloadPath;
}

void AssetFileThreadDownloader::InitResetWebRequest()
{
    StopTransfer();
    m_progress = 0;
    m_TempDownloadPath = m_DownloadPath + ".temp";
    if (const Result<void> prepared = Prepare(m_DownloadPath, m_TempDownloadPath); !prepared)
        XLogger::ERROR_Format("AssetFileThreadDownloader::InitResetWebRequest. {0}", prepared.error());
    m_XWebClient = Pool<XWebFileClient>::Get();
    m_XWebClient->Reset();
    m_XWebClient->DownloadFileAsync(m_WebUrl, m_WebUrl2, m_TempDownloadPath, m_DownloadPath, m_Md5,
                                    m_Version);
}

void AssetFileThreadDownloader::DoLoadingUpdate()
{
    if (!m_XWebClient)
        return;
    m_XWebClient->Update();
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
    if (XWebFileClient* client = std::exchange(m_XWebClient, nullptr))
    {
        client->CancelDownload();
        Pool<XWebFileClient>::Release(client);
    }
}
