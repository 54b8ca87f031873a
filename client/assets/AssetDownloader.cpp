/*
 * Runs the state of one download. Start enters Processing and lets the subclass create the
 * transfer, Update passes the following frames to DoLoadingUpdate, and Fail, Stop or Withdraw take
 * it to its other states. Update also starts a download that is done or has failed, so its caller
 * must stop updating once IsDone is true.
 */
#include "client/assets/AssetDownloader.h"

#include "client/assets/AssetDownloadManager.h"
#include "client/assets/AssetLoaderOptions.h"
#include "client/assets/AssetManager.h"
#include "client/core/AssetDefine.h"
#include "client/core/XLogger.h"
#include "engine/objects/Register.h"

using namespace AssetManagement;

REGISTER(AssetDownloader, AssetLoader) {}

bool AssetDownloader::IsDone()
{
    return m_State == State::Done || m_State == State::Error || m_State == State::ErrorMd5;
}

void AssetDownloader::Update()
{
    if (IsLoading())
        DoLoadingUpdate();
    else if (!IsPause() && !IsAbort())
        Start();
}

void AssetDownloader::Dispose()
{
    onProgress.Clear();
    onComplete.Clear();
    StopTransfer();
}

void AssetDownloader::Start()
{
    if (IsLoading())
    {
        if (AssetDownloadManager::LogEnabled)
            XLogger::WARNING_Format("AssetDownloader::Start  Loading == true {0}", m_WebUrl);
        return;
    }
    // Set before InitResetWebRequest, which may call Fail at once: set afterwards, it would
    // overwrite that error.
    m_State = State::Processing;
    m_Error.clear();
    m_secondByte = m_bytesReceived = 0;
    InitResetWebRequest();
}

void AssetDownloader::Withdraw()
{
    // Stop acts only on a running download, so one that still waits in None needs this way to
    // Abort.
    if (m_State != State::None)
        return;
    m_State = State::Abort;
    StopTransfer(); // it may travel ahead
}

void AssetDownloader::Renew()
{
    m_State = State::None;
    m_Error.clear();
}

void AssetDownloader::Stop(State state)
{
    if (!IsLoading())
    {
        if (AssetDownloadManager::LogEnabled)
            XLogger::WARNING_Format("{0}::Abort  Loading == false {1}", LogName(), m_WebUrl);
        return;
    }
    m_State = state;
    m_secondByte = m_bytesReceived = 0;
    StopTransfer();
}

void AssetDownloader::StopTransfer()
{
    // The member is emptied before Dispose, so a second call finds no request and does nothing.
    if (const Ref<WebRequest> request = std::exchange(m_EngineWebRequest, nullptr))
        request->Dispose();
}

void AssetDownloader::Fail(State state, std::string error)
{
    m_State = state;
    m_Error = std::move(error);
}

AssetLoaderOptions& AssetDownloader::Options()
{
    return AssetManager::Instance()->options();
}

void AssetDownloader::SetSource(const std::string& assetPath, bool withSpare, std::int32_t timeout)
{
    m_WebUrl = Options().GetAssetDownloadUrl(assetPath);
    const bool hasSpare = withSpare && !AssetDefine::RemoteSpareUrls.empty();
    m_WebUrl2 = hasSpare ? Options().GetAssetDownloadUrl(assetPath, 0) : "";
    m_Timeout = static_cast<float>(timeout);
}
