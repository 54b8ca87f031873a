#include "client/assets/AssetBundleDownloader.h"

#include "client/assets/AssetDownloadManager.h"
#include "client/assets/AssetLoaderOptions.h"
#include "engine/objects/Register.h"

using namespace AssetManagement;

REGISTER(AssetBundleDownloader, AssetFileThreadDownloader) {}

Ref<AssetBundleDownloader> AssetBundleDownloader::GetAssetBundle(const std::string& assetPath,
                                                                 const std::string& downloadPath,
                                                                 const std::string& md5,
                                                                 const std::string& version,
                                                                 std::int32_t timeout, std::int32_t priority)
{
    const Ref<AssetBundleDownloader> loader =
        AssetDownloadManager::Instance()->GetDownloadInstance<AssetBundleDownloader>(assetPath, priority);
    if (!loader)
        return nullptr;
    loader->SetFile(assetPath, downloadPath, md5, version, timeout);
    loader->m_AssetBundleName = assetPath;
    return loader;
}

std::int32_t AssetBundleDownloader::totalByteSize() const
{
    return Options().GetAssetBundleByteSize(m_AssetBundleName);
}
