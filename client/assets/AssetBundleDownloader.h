#pragma once

#include "client/assets/AssetFileThreadDownloader.h"
#include "client/core/XAssetsFiles.h"

namespace AssetManagement
{

/// Downloads a bundle.
class AssetBundleDownloader : public AssetFileThreadDownloader
{
    REGISTERED(AssetBundleDownloader)

public:
    /// See `Get` of the base.
    static Ref<AssetBundleDownloader> GetAssetBundle(const std::string& assetPath,
                                                     const std::string& downloadPath = {},
                                                     const std::string& md5 = {},
                                                     const std::string& version = {},
                                                     std::int32_t timeout = 0, std::int32_t priority = 0);

    /// Downloads a file of a list.
    static Ref<AssetBundleDownloader> GetFile(const XAssetsFiles::FileStruct& file, std::int32_t priority);
    /// Starts a download that will be needed soon, for as long as the caller holds it. Null if there is one.
    static Ref<AssetBundleDownloader> GetFileAhead(const XAssetsFiles::FileStruct& file);

    std::int32_t totalByteSize() const override;

private:
    std::int32_t m_size = 0; ///< according to the file's own list; the current one may be older
};

} // namespace AssetManagement
