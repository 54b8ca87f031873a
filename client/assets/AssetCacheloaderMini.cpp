/*
 * Fetches a bundle with a web request that goes through the engine's cache. Get finds or makes the
 * loader and sets its source, InitResetWebRequest sends the first request, and DoLoadingUpdate
 * then polls it until it fails or is done. An attempt that lasts too long is stopped and sent
 * again a limited number of times.
 */
#include "client/assets/AssetCacheloaderMini.h"

#include "client/assets/AssetDownloadManager.h"
#include "client/assets/AssetLoaderOptions.h"
#include "client/assets/AssetUtility.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

using namespace AssetManagement;

REGISTER(AssetCacheloaderMini, AssetDownloader) {}

namespace
{
constexpr double c_longestAttempt = 120;
constexpr std::int32_t c_maxRetries = 3;
} // namespace

Ref<AssetCacheloaderMini> AssetCacheloaderMini::Get(const std::string& assetPath, const std::string&,
                                                    const std::string& md5, const std::string&,
                                                    std::int32_t timeout, std::int32_t priority, bool isback)
{
    const Ref<AssetCacheloaderMini> loader =
        AssetDownloadManager::Instance()->GetDownloadInstance<AssetCacheloaderMini>(assetPath, priority);
    if (!loader)
        return nullptr;
    // A loader that was registered before gets these values as well, in place of its earlier ones.
    // The download path and version are not used.
    loader->SetSource(assetPath, false, timeout);
    loader->m_AssetBundleName = assetPath;
    loader->m_CachedAssetBundle = AssetUtility::CreateCachedAssetBundle(assetPath, md5);
    loader->isBack = isback;
    return loader;
}

void AssetCacheloaderMini::InitResetWebRequest()
{
    StopTransfer();
    m_progress = 0;
    m_totalByteSize = Options().GetAssetBundleByteSize(m_AssetBundleName);
    Send();
}

void AssetCacheloaderMini::Send()
{
    startDownloadTime = Clock::realTime();
    m_EngineWebRequest = WebRequest::GetBundle(m_WebUrl, m_CachedAssetBundle);
    m_EngineWebRequest->Send();
}

void AssetCacheloaderMini::DoLoadingUpdate()
{
    if (!m_EngineWebRequest)
        return;
    // The first attempt and 3 restarts have 120 seconds each. After that the request is left to
    // run, so a slow one can still finish.
    if (!m_EngineWebRequest->isDone() && Clock::realTime() - startDownloadTime > c_longestAttempt)
    {
        isTimeout = true;
        Log::Error("下载时间过长！！！！" + m_AssetBundleName);
        if (retryTimes >= c_maxRetries)
            Log::Error(" 重新下载次数 超过三次 资源依旧没下载完成" + m_AssetBundleName);
        else
            ReDownload();
    }
    // Tested before isDone below, so that a failed request does not end as done. After a restart
    // this already reads the new request.
    if (const std::string error = m_EngineWebRequest->error(); !error.empty())
    {
        const char* kind = m_EngineWebRequest->isNetworkError() ? "" : "2 ";
        Log::Error(" AssetCacheloaderMini Error " + (kind + m_AssetBundleName) + "/" + error);
        return Fail(State::Error, error);
    }
    m_progress = m_EngineWebRequest->progress();
    m_bytesReceived = static_cast<std::int32_t>(m_EngineWebRequest->downloadedBytes());
    const double elapsed = Clock::realTime() - startDownloadTime;
    // Average of this attempt: 3000000 bytes in 2 seconds give 1500000. The cap of 2e9 keeps the
    // result within 32 bits.
    m_secondByte = elapsed > 0 ? static_cast<std::int32_t>(std::min(m_bytesReceived / elapsed, 2e9)) : 0;
    if (m_EngineWebRequest->isDone())
        m_State = State::Done;
}

void AssetCacheloaderMini::ReDownload()
{
    StopTransfer();
    Log::Info("尝试超时重下！！！！" + m_AssetBundleName);
    // Send also sets the start time again; with the old one, the next update would find this
    // attempt too long as well.
    Send();
    ++retryTimes;
}
