/*
 * Downloads one file to a temporary path, compares its MD5 on another thread and moves it to its
 * final path only after a match. InitResetWebRequest prepares the folder and sends the request.
 * DoLoadingUpdate then polls first the transfer and later the digest, and the state stays
 * Processing until OnDigested sets Done or an error.
 */
#include "client/assets/AssetFileDownloader.h"

#include "client/assets/AssetDownloadManager.h"
#include "client/assets/AssetLoaderOptions.h"
#include "client/assets/FileDownloadHandle.h"
#include "client/assets/SequenceTicket.h"
#include "engine/io/Files.h"
#include "engine/objects/Register.h"

using namespace AssetManagement;

REGISTER(AssetFileDownloader, AssetDownloader) {}

AssetFileDownloader::~AssetFileDownloader()
{
    AssetFileDownloader::StopTransfer();
}

Ref<AssetFileDownloader> AssetFileDownloader::Get(const std::string& assetPath,
                                                  const std::string& downloadPath, const std::string& md5,
                                                  const std::string& version, std::int32_t timeout,
                                                  std::int32_t priority)
{
    const Ref<AssetFileDownloader> loader =
        AssetDownloadManager::Instance()->GetDownloadInstance<AssetFileDownloader>(assetPath, priority);
    if (!loader)
        return nullptr;
    // The manager may return a downloader that already exists for this path; its address,
    // checksum, version and target are then replaced by those of the latest call.
    loader->SetSource(assetPath, false, timeout);
    loader->m_Md5 = md5;
    loader->m_Version = version;
    loader->m_DownloadPath =
        downloadPath.empty() ? Options().GetAssetDownloadSavePath(assetPath) : downloadPath;
    return loader;
}

float AssetFileDownloader::GetProgress()
{
    if (m_State == State::Done)
        return 1;
    return m_EngineWebRequest ? m_EngineWebRequest->progress() : 0;
}

void AssetFileDownloader::InitResetWebRequest()
{
    // Has to run before the next line, since it deletes the temporary file under the path of the
    // previous start.
    StopTransfer();
    m_TempDownloadPath = m_DownloadPath + ".temp";
    const Files::Privilege own;
    Result<void> prepared = Files::CreateFoldersFor(m_DownloadPath);
    if (prepared)
        prepared = Files::Delete(m_TempDownloadPath);
    if (!prepared)
        return Fail(State::Error, prepared.error());

    m_DownLoadHandle = std::make_shared<FileDownloadHandle>(this);
    m_EngineWebRequest = WebRequest::Get(m_Version.empty() ? m_WebUrl : m_WebUrl + "?v=" + m_Version);
    // Asks for everything from the first byte. A server that honours ranges replies 206, one that
    // ignores them 200, so DoLoadingUpdate accepts both.
    m_EngineWebRequest->SetHeader("Range", "bytes=0-");
    m_EngineWebRequest->SetReceiver(m_DownLoadHandle);
    m_EngineWebRequest->Send();
}

void AssetFileDownloader::DoLoadingUpdate()
{
    if (m_Digesting && m_Digesting->done())
        return OnDigested(*m_Digest);
    // The finished request is kept while the digest runs; without this check, each frame would
    // start another digest.
    if (!m_EngineWebRequest || m_Digesting)
        return;
    m_bytesReceived = static_cast<std::int32_t>(m_EngineWebRequest->downloadedBytes());
    if (!m_EngineWebRequest->isDone())
        return;
    const int status = m_EngineWebRequest->responseCode();
    // A reply that breaks off has a good status too.
    if (m_EngineWebRequest->isNetworkError())
        Fail(State::Error, m_EngineWebRequest->error());
    else if (status == 200 || status == 206)
        OnComplete();
    else
        Fail(State::Error, std::to_string(status));
}

void AssetFileDownloader::OnComplete()
{
    m_DownLoadHandle->Clear();
    if (m_DownLoadHandle->hasFailed())
        return Fail(State::Error, m_TempDownloadPath + " cannot be written");
    if (m_bytesReceived == 0) // an empty file has no first bytes that would make it
    {
        const Files::Privilege own;
        (void)Files::Write(m_TempDownloadPath, "");
    }
    // Starts out as the expected value. With an empty m_Md5 the thread leaves it alone, so the
    // comparison in OnDigested succeeds and the check is skipped.
    m_Digest = std::make_shared<Result<std::string>>(m_Md5);
    // The thread gets its own copies and no pointer to the downloader, which may be stopped or
    // destroyed meanwhile.
    m_Digesting = Threads::Run(
        [digest = m_Digest, file = m_Md5.empty() ? "" : m_TempDownloadPath]
        {
            const SequenceTicket turn;
            if (!file.empty())
                *digest = Files::Md5(file);
        });
}

void AssetFileDownloader::OnDigested(const Result<std::string>& digest)
{
    if (!digest)
        return Fail(State::Error, digest.error());
    const Files::Privilege own;
    if (*digest != m_Md5)
    {
        (void)Files::Delete(m_TempDownloadPath);
        return Fail(State::ErrorMd5, "md5 error");
    }
    if (Result<void> moved = Files::Move(m_TempDownloadPath, m_DownloadPath); !moved)
        return Fail(State::Error, moved.error());
    m_State = State::Done;
}

void AssetFileDownloader::StopTransfer()
{
    AssetDownloader::StopTransfer();
    m_Digesting.reset();
    // A handle exists only after a start has prepared the temporary file, so withdrawing a queued
    // download deletes nothing. After a success, the file has already been moved away from that
    // path.
    if (const std::shared_ptr<FileDownloadHandle> handle = std::exchange(m_DownLoadHandle, nullptr))
    {
        handle->Clear();
        (void)Files::Delete(m_TempDownloadPath);
    }
}
