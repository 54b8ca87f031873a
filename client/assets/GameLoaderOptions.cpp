/*
 * Answers the loader's questions from the game's data: the bundle manifest gives names,
 * dependencies and checksums, the current file list sizes and MD5s. The constructor reads the
 * launch modes and may replace the server addresses; InitLoaderOptions then has to finish before
 * the bundle manifest can be used. Without it, lookups give empty values or 0 instead of failing.
 * Outside of bundle mode, assets known to m_AssetManifest take a separate path through
 * IsEditorLoad.
 */
#include "client/assets/GameLoaderOptions.h"

#include "client/assets/AssetsRecord.h"
#include "client/core/AssetDefine.h"
#include "client/core/LaunchMode.h"
#include "client/core/XAssetsFiles.h"
#include "client/core/XConfig.h"
#include "client/core/XLogger.h"
#include "engine/assets/Bundle.h"
#include "engine/device/Device.h"
#include "engine/io/Files.h"

using AssetManagement::AssetDefine;

namespace
{
/// Null when there is no list or no such file in it.
const XAssetsFiles::FileStruct* FindFile(const Ref<XAssetsFiles>& files, const std::string& path)
{
    if (!files)
        return nullptr;
    // The returned pointer holds no reference, so it is valid only while the list keeps the file.
    auto at = files->allFilesMap().find(path);
    return at == files->allFilesMap().end() ? nullptr : at->second.get();
}
} // namespace

GameLoaderOptions::GameLoaderOptions()
    : m_AssetBundleMode(LaunchMode::assetBundleMode || LaunchMode::assetBundleModeLocalCode)
    , m_AssetRecordMode(LaunchMode::assetRecordMode)
{
    XLogger::INFO_Format("GameLoaderOptions::ctor() m_AssetBundleMode={0}",
                         m_AssetBundleMode ? "True" : "False");
    const XConfig* config = XConfig::s_DefaultConfig;
    // The check for an empty list also protects the access to urls[0] below.
    if (config && !config->m_GetUrlByPHP && !config->m_TestDownloadUrls.empty())
    {
        const std::vector<std::string>& urls = config->m_TestDownloadUrls;
        AssetDefine::RemoteDownloadUrl = urls[0];
        // The list is static, so without this a second instance would add its addresses to those
        // of the first. A development build fills every spare place with urls[0]: three addresses
        // give two spares, both equal to the main one, and the same indices stay valid.
        AssetDefine::RemoteSpareUrls.clear();
        // A development build stays with its main server.
        for (std::size_t i = 1; i < urls.size(); ++i)
            AssetDefine::RemoteSpareUrls.push_back(urls[Device::facts.developmentBuild ? 0 : i]);
    }
    XLogger::INFO("GameLoaderOptions::() AssetDefine.RemoteUrl: " + AssetDefine::RemoteDownloadUrl);
}

Ref<Routine> GameLoaderOptions::InitLoaderOptions()
{
    initProgress = 0;
    std::string path = AssetDefine::ExternalSDCardsPath() + AssetDefine::AssetManifestName;
    // A manifest in the external folder takes precedence; the one in the package is the fallback.
    if (!Files::Exists(path))
        path = AssetDefine::BuildinAssetPath() + AssetDefine::AssetManifestName;

    Ref<BundleRequest> opening = Bundle::OpenAsync(path);
    while (!opening->done())
    {
        // Opening makes up the first half of the progress: half opened is 0.25.
        initProgress = opening->progress() * 0.5f;
        co_await NextFrame();
    }
    initProgress = 0.5f;
    Ref<Bundle> bundle = opening->bundle();
    if (!bundle)
    {
        // A manifest from an earlier run stays in use, as it is reset only further down. The
        // progress still goes to 1, so that nobody who watches it waits forever.
        XLogger::INFO_Format("GameLoaderOptions::ctor() manifestBundle is null path={0} ", path);
        initProgress = 1;
        co_return;
    }

    // From here until the new manifest is read, lookups give empty values.
    m_XAssetManifest = nullptr;
    if (!bundle->names().empty())
    {
        Ref<AssetRequest> reading = bundle->LoadAsync(bundle->names()[0], ClassOf<XAssetManifest>());
        while (!reading->done())
        {
            // Reading covers 0.5 to 0.95: a reading progress of 0.4 gives 0.68. The rest follows
            // after the bundle is closed.
            initProgress = 0.5f + reading->progress() * 0.45f;
            co_await NextFrame();
        }
        m_XAssetManifest = static_cast<XAssetManifest*>(reading->asset());
    }
    // The manifest is used long after this, so `false` has to keep the objects that were read from
    // the bundle.
    bundle->Unload(false);
    initProgress = 1;
}

std::string GameLoaderOptions::GetAssetBundleName(const std::string& assetName) const
{
    return m_XAssetManifest ? m_XAssetManifest->GetAssetBundleNameAtAssetName(assetName) : std::string();
}

std::vector<std::string> GameLoaderOptions::GetAssetBundleDependence(const std::string& assetBundlename) const
{
    return m_XAssetManifest ? m_XAssetManifest->GetAllDependencies(assetBundlename)
                            : std::vector<std::string>();
}

std::int32_t GameLoaderOptions::GetAssetBundleByteSize(const std::string& assetBundlename) const
{
    const auto* file = FindFile(XAssetsFiles::s_CurrentAssets, assetBundlename);
    // An unknown bundle gives 0 as well, so the result does not tell it from an empty file.
    return file ? file->size : 0;
}

std::string GameLoaderOptions::GetAssetPathAtName(const std::string& assetName) const
{
    // With a bundle manifest the name serves as the path, unless the asset is loaded through
    // m_AssetManifest. If neither manifest is there, the path is empty.
    if (m_XAssetManifest && !IsEditorLoad(assetName))
        return assetName;
    return m_AssetManifest ? m_AssetManifest->GetAssetPath(assetName) : std::string();
}

std::uint32_t GameLoaderOptions::GetAssetBundleCrc(const std::string& assetBundlename) const
{
    return m_XAssetManifest ? m_XAssetManifest->GetAssetBundleCrc(assetBundlename) : 0;
}

std::string GameLoaderOptions::GetAssetBundleMd5(const std::string& assetBundlename) const
{
    const auto* file = FindFile(XAssetsFiles::s_CurrentAssets, assetBundlename);
    return file ? file->md5 : std::string();
}

bool GameLoaderOptions::GetAssetBundleIsBuildin(const std::string& assetBundlename) const
{
    constexpr auto c_shipped = XAssetsFiles::FileOptions::BUILDING;
    const auto* current = FindFile(XAssetsFiles::s_CurrentAssets, assetBundlename);
    const auto* shipped = FindFile(XAssetsFiles::s_BuildingtAssets, assetBundlename);
    // Being in both lists is not enough. If an update changed the content, the MD5s differ and the
    // bundle no longer counts as built in, although the package has a file of that name.
    return current && shipped && current->Has(c_shipped) && shipped->Has(c_shipped) &&
           current->md5 == shipped->md5;
}

bool GameLoaderOptions::GetAssetBundleIsNeeedDownload(const std::string&) const
{
    return true;
}

std::int32_t GameLoaderOptions::GetAssetBundleLoadMaxNum() const
{
    return MAX_ABLOADER_NUM;
}

std::int32_t GameLoaderOptions::GetDownLoaderMaxNum() const
{
    return MAX_DOWNLAOD_NUM;
}

std::int32_t GameLoaderOptions::GetLaunchDownLoaderMaxNum() const
{
    return MAX_LAUNCHDOWNLAOD_NUM;
}

std::string GameLoaderOptions::GetAssetDownloadUrl(const std::string& assetPath, std::int32_t index) const
{
    return FindAddress(assetPath, index, "GameLoaderOptions");
}

std::string GameLoaderOptions::GetAssetDownloadSavePath(const std::string& assetPath) const
{
    return AssetDefine::ExternalSDCardsPath() + "/" + assetPath;
}

bool GameLoaderOptions::IsEditorLoad(const std::string& assetName) const
{
    // Bundle mode rules this out even for assets that m_AssetManifest contains.
    return !m_AssetBundleMode && m_AssetManifest && m_AssetManifest->ContainsAsset(assetName);
}

bool GameLoaderOptions::ContainsAsset(const std::string& assetName) const
{
    return IsEditorLoad(assetName) || (m_XAssetManifest && m_XAssetManifest->ContainsAsset(assetName));
}

void GameLoaderOptions::RecordAsset(const std::string& assetName)
{
    if (!m_AssetRecordMode)
        return;
    // The record is shared by all instances and created with the first asset, so none is made here
    // outside of record mode.
    if (!AssetsRecord::s_CurrentRecord)
        AssetsRecord::s_CurrentRecord = New<AssetsRecord>();
    AssetsRecord::s_CurrentRecord->Record(assetName);
}

const std::vector<std::string>* GameLoaderOptions::GetDontUnloadList() const
{
    // The caller gets the list itself and not a copy, so it sees later changes.
    return &dontUnloadList;
}
