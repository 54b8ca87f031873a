/*
 * Sets up downloads of bundles with the download manager, which knows them by their path. A file
 * that is needed now gets its instance from the manager, and a priority above 0 also marks it as
 * wanted. A file that will be needed later gets a downloader made here, which the manager is
 * merely told to expect. The path doubles as the bundle's name, by which a size is looked up if no
 * file list has given one.
 */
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
    if (priority > 0)
        loader->SetWanted();
    return loader;
}

Ref<AssetBundleDownloader> AssetBundleDownloader::GetFile(const XAssetsFiles::FileStruct& file,
                                                          std::int32_t priority)
{
    // The md5 is passed as the version too, so the version changes with the content.
    const Ref<AssetBundleDownloader> loader = GetAssetBundle(file.path, {}, file.md5, file.md5, 0, priority);
    if (!loader)
        return nullptr;
    loader->m_size = file.size;
    // The manager may return a download that is already under way; that one keeps its course.
    if (loader->state() == State::None) // until the manager starts it
        loader->TravelAhead(file.priority);
    return loader;
}

Ref<AssetBundleDownloader> AssetBundleDownloader::GetFileAhead(const XAssetsFiles::FileStruct& file)
{
    AssetDownloadManager& manager = *AssetDownloadManager::Instance();
    // A path that is still being aborted is refused as well, so that no second downloader is made
    // for it here.
    if (manager.Downloading().contains(file.path) || manager.Aborting().contains(file.path))
        return nullptr;
    const auto loader = New<AssetBundleDownloader>();
    loader->SetFile(file.path, {}, file.md5, file.md5, 0);
    loader->m_AssetBundleName = file.path;
    loader->m_size = file.size;
    loader->TravelAhead(file.priority);
    manager.ExpectAhead(file.path, loader);
    return loader;
}

std::int32_t AssetBundleDownloader::totalByteSize() const
{
    // Only entries of a file list bring a size; 0 means that there is none and the options are
    // asked.
    if (m_size > 0)
        return m_size;
    return Options().GetAssetBundleByteSize(m_AssetBundleName);
}
