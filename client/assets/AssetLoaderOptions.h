#pragma once

#include "engine/objects/Type.h"

namespace AssetManagement
{

/// Determines where bundles are, which one contains an asset, and how much may run at once.
class AssetLoaderOptions : public Counted
{
public:
    /// Empty when no bundle contains the asset.
    virtual std::string GetAssetBundleName(const std::string& assetName) const = 0;
    /// All dependencies of the bundle, indirect ones included.
    virtual std::vector<std::string> GetAssetBundleDependence(const std::string& assetBundlename) const = 0;
    virtual std::int32_t GetAssetBundleByteSize(const std::string& assetBundlename) const = 0;
    /// Name that the asset is loaded by; empty for an unknown one.
    virtual std::string GetAssetPathAtName(const std::string& assetName) const = 0;
    virtual std::uint32_t GetAssetBundleCrc(const std::string& assetBundlename) const = 0; ///< 0 for no check
    virtual std::string GetAssetBundleHash(const std::string& assetBundlename) const = 0;  ///< 32 hex digits
    virtual std::string GetAssetBundleMd5(const std::string& assetBundlename) const = 0;
    /// Whether the copy in the package is the current one.
    virtual bool GetAssetBundleIsBuildin(const std::string& assetBundlename) const = 0;
    /// Whether missing bundles may be downloaded.
    virtual bool GetAssetBundleIsNeeedDownload(const std::string& assetBundlename) const = 0;
    // Maximum number at once; -1 for no limit.
    virtual std::int32_t GetAssetBundleLoadMaxNum() const = 0;
    virtual std::int32_t GetDownLoaderMaxNum() const = 0;
    virtual std::int32_t GetLaunchDownLoaderMaxNum() const = 0;
    /// At the main address, or at a spare one by its index.
    virtual std::string GetAssetDownloadUrl(const std::string& assetPath, std::int32_t index = -1) const = 0;
    virtual std::string GetAssetDownloadSavePath(const std::string& assetPath) const = 0;
    virtual std::string GetBuildinAssetPath(const std::string& assetPath) const = 0;
    /// Whether the asset is a loose file, in no bundle.
    virtual bool IsEditorLoad(const std::string& assetName) const = 0;
    virtual bool ContainsAsset(const std::string& assetName) const = 0;
    virtual void RecordAsset(const std::string& assetName) = 0;
    /// Bundles that stay loaded; may be null.
    virtual const std::vector<std::string>* GetDontUnloadList() const = 0;
};

} // namespace AssetManagement
