#pragma once

#include "client/assets/AssetDownloader.h"

namespace AssetManagement
{

/// Downloads a bundle into the engine's bundle cache. Restarts an attempt that takes too long.
class AssetCacheloaderMini : public AssetDownloader
{
    REGISTERED(AssetCacheloaderMini)

public:
    /// Returns the downloader of this path, with these values. Null when the path has one of another type.
    static Ref<AssetCacheloaderMini> Get(const std::string& assetPath, const std::string& downloadPath = {},
                                         const std::string& md5 = {}, const std::string& version = {},
                                         std::int32_t timeout = 0, std::int32_t priority = 0,
                                         bool isback = false);

    double startDownloadTime = 0; ///< of this attempt, in real time
    std::int32_t retryTimes = 0;

    float progress() const { return m_progress; }
    float GetProgress() override { return m_progress; }
    std::int32_t totalByteSize() const override { return m_totalByteSize; }

protected:
    void InitResetWebRequest() override;
    void DoLoadingUpdate() override;
    std::string_view LogName() const override { return "AssetCacheloaderMini"; }

private:
    void ReDownload();
    void Send();

    CachedBundle m_CachedAssetBundle;
    float m_progress = 0;
    std::int32_t m_totalByteSize = 0;
};

} // namespace AssetManagement
