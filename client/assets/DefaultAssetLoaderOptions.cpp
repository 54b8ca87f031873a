/*
 * Answers the loader's questions mostly with fixed values: no asset has a bundle, every bundle
 * counts as built in and nothing needs a download. Dependencies come from the optional manifest,
 * while addresses and folders are put together from AssetDefine. FindAddress turns a server index
 * into an address.
 */
#include "client/assets/DefaultAssetLoaderOptions.h"

#include "client/core/AssetDefine.h"
#include "client/core/XLogger.h"

using namespace AssetManagement;

std::string DefaultAssetLoaderOptions::GetAssetBundleName(const std::string&) const
{
    return {};
}

std::vector<std::string>
DefaultAssetLoaderOptions::GetAssetBundleDependence(const std::string& assetBundlename) const
{
    // Without a manifest every bundle counts as having no dependencies.
    return m_AssetBundleManifest ? m_AssetBundleManifest->AllDependencies(assetBundlename)
                                 : std::vector<std::string>();
}

std::int32_t DefaultAssetLoaderOptions::GetAssetBundleByteSize(const std::string&) const
{
    return 0;
}

std::string DefaultAssetLoaderOptions::GetAssetPathAtName(const std::string& assetName) const
{
    return assetName;
}

std::uint32_t DefaultAssetLoaderOptions::GetAssetBundleCrc(const std::string&) const
{
    return 0;
}

std::string DefaultAssetLoaderOptions::GetAssetBundleHash(const std::string&) const
{
    return std::string(32, '0');
}

std::string DefaultAssetLoaderOptions::GetAssetBundleMd5(const std::string&) const
{
    return {};
}

bool DefaultAssetLoaderOptions::GetAssetBundleIsBuildin(const std::string&) const
{
    return true;
}

bool DefaultAssetLoaderOptions::GetAssetBundleIsNeeedDownload(const std::string&) const
{
    return false;
}

std::int32_t DefaultAssetLoaderOptions::GetAssetBundleLoadMaxNum() const
{
    return -1;
}

std::int32_t DefaultAssetLoaderOptions::GetDownLoaderMaxNum() const
{
    return 3;
}

std::int32_t DefaultAssetLoaderOptions::GetLaunchDownLoaderMaxNum() const
{
    return 5;
}

std::string DefaultAssetLoaderOptions::FindAddress(const std::string& assetPath, std::int32_t index,
                                                   std::string_view className)
{
    const std::vector<std::string>& spares = AssetDefine::RemoteSpareUrls;
    // Negative numbers pass this check and select the main address below. The cast keeps the
    // comparison signed; as an unsigned number, -1 would be huge and would be refused. With two
    // spare addresses, 0 and 1 are valid, while 2 is logged and gives an empty string.
    if (index >= static_cast<std::int32_t>(spares.size()))
    {
        XLogger::ERROR_Format("{0}::GetAssetDownloadUrl. AssetDefine.RemoteSpareUrls.Count:{1} index:{2}",
                              className, spares.size(), index);
        return {};
    }
    const std::string& base = index < 0 ? AssetDefine::RemoteDownloadUrl : spares[index];
    // Adds the slash only if the base lacks it: for `a.bin`, the bases `x` and `x/` both give
    // `x/a.bin`.
    return base.ends_with('/') ? base + assetPath : base + "/" + assetPath;
}

std::string DefaultAssetLoaderOptions::GetAssetDownloadUrl(const std::string& assetPath,
                                                           std::int32_t index) const
{
    return FindAddress(assetPath, index, "DefaultAssetLoaderOptions");
}

std::string DefaultAssetLoaderOptions::GetAssetDownloadSavePath(const std::string& assetPath) const
{
    // Joined without a separator, so the slash has to come from one of the two parts.
    return AssetDefine::ExternalSDCardsPath() + assetPath;
}

std::string DefaultAssetLoaderOptions::GetBuildinAssetPath(const std::string& assetPath) const
{
    return AssetDefine::BuildinAssetPath() + assetPath;
}

bool DefaultAssetLoaderOptions::IsEditorLoad(const std::string&) const
{
    return true;
}

bool DefaultAssetLoaderOptions::ContainsAsset(const std::string&) const
{
    return false;
}

void DefaultAssetLoaderOptions::RecordAsset(const std::string&) {}

const std::vector<std::string>* DefaultAssetLoaderOptions::GetDontUnloadList() const
{
    return nullptr;
}
