#pragma once

#include "engine/objects/Type.h"

namespace AssetManagement
{

/// Decides where bundles lie, which one holds an asset, and how much may run at once. Bundles go by their paths.
class AssetLoaderOptions : public Counted
{
public:
    /// Empty when no bundle holds the asset.
    virtual std::string GetAssetBundleName(const std::string& assetName) const = 0;
    /// All that the bundle needs, not only what it refers to itself.
    virtual std::vector<std::string> GetAssetBundleDependence(const std::string& assetBundlename) const = 0;
    virtual std::int32_t GetAssetBundleByteSize(const std::string& assetBundlename) const = 0;
    /// What the asset is loaded by; empty for an unknown name.
    virtual std::string GetAssetPathAtName(const std::string& assetName) const = 0;
    virtual std::uint32_t GetAssetBundleCrc(const std::string& assetBundlename) const = 0; ///< 0 for no check
    virtual std::string GetAssetBundleHash(const std::string& assetBundlename) const = 0;  ///< 32 hex digits
    virtual std::string GetAssetBundleMd5(const std::string& assetBundlename) const = 0;
    /// The copy in the package is the current one.
    virtual bool GetAssetBundleIsBuildin(const std::string& assetBundlename) const = 0;
    /// What is neither saved nor in the package is to be downloaded.
    virtual bool GetAssetBundleIsNeeedDownload(const std::string& assetBundlename) const = 0;
    // The most at once; -1 for no limit.
    virtual std::int32_t GetAssetBundleLoadMaxNum() const = 0;
    virtual std::int32_t GetDownLoaderMaxNum() const = 0;
    virtual std::int32_t GetLaunchDownLoaderMaxNum() const = 0;
    /// At the main address, or at a spare one by its index.
    virtual std::string GetAssetDownloadUrl(const std::string& assetPath, std::int32_t index = -1) const = 0;
    virtual std::string GetAssetDownloadSavePath(const std::string& assetPath) const = 0;
    virtual std::string GetBuildinAssetPath(const std::string& assetPath) const = 0;
    /// The asset is a loose file, in no bundle.
    virtual bool IsEditorLoad(const std::string& assetName) const = 0;
    virtual bool ContainsAsset(const std::string& assetName) const = 0;
    virtual void RecordAsset(const std::string& assetName) = 0;
    /// Bundles meant to stay loaded; may be none.
    virtual const std::vector<std::string>* GetDontUnloadList() const = 0;
};

} // namespace AssetManagement
