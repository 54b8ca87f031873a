#pragma once

#include "client/assets/AssetFileThreadDownloader.h"

namespace AssetManagement
{

/// Downloads a bundle.
class AssetBundleDownloader : public AssetFileThreadDownloader
{
    REGISTERED(AssetBundleDownloader)

public:
    /// As `Get` of the base.
    static Ref<AssetBundleDownloader> GetAssetBundle(const std::string& assetPath,
                                                     const std::string& downloadPath = {},
                                                     const std::string& md5 = {},
                                                     const std::string& version = {},
                                                     std::int32_t timeout = 0, std::int32_t priority = 0);

    std::int32_t totalByteSize() const override;
};

} // namespace AssetManagement
