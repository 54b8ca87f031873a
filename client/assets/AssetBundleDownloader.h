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
    /// As `Get` of the base.
    static Ref<AssetBundleDownloader> GetAssetBundle(const std::string& assetPath,
                                                     const std::string& downloadPath = {},
                                                     const std::string& md5 = {},
                                                     const std::string& version = {},
                                                     std::int32_t timeout = 0, std::int32_t priority = 0);

    /// A file of a list.
    static Ref<AssetBundleDownloader> GetFile(const XAssetsFiles::FileStruct& file, std::int32_t priority);
    /// Lets a file travel that will be asked for soon, until the caller lets go of it. None when it has a download.
    static Ref<AssetBundleDownloader> GetFileAhead(const XAssetsFiles::FileStruct& file);

    std::int32_t totalByteSize() const override;

private:
    std::int32_t m_size = 0; ///< by the file's own list; the one in force may be older
};

} // namespace AssetManagement
