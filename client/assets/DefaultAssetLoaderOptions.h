/*
 * Loader options that also work without any data, since the manifest may be null. Derived classes
 * can replace single answers and reuse the protected FindAddress, to which they pass their own
 * name for the log.
 */
#pragma once

#include "client/assets/AssetLoaderOptions.h"
#include "engine/assets/BundleManifest.h"

namespace AssetManagement
{

/// Options for a program whose package contains all content.
class DefaultAssetLoaderOptions : public AssetLoaderOptions
{
public:
    // Keeps a reference to the manifest; `explicit` prevents a manifest from being turned into
    // options unnoticed.
    explicit DefaultAssetLoaderOptions(Ref<BundleManifest> manifest = nullptr)
        : m_AssetBundleManifest(std::move(manifest))
    {
    }

    std::string GetAssetBundleName(const std::string& assetName) const override;
    std::vector<std::string> GetAssetBundleDependence(const std::string& assetBundlename) const override;
    std::int32_t GetAssetBundleByteSize(const std::string& assetBundlename) const override;
    std::string GetAssetPathAtName(const std::string& assetName) const override;
    std::uint32_t GetAssetBundleCrc(const std::string& assetBundlename) const override;
    std::string GetAssetBundleHash(const std::string& assetBundlename) const override;
    std::string GetAssetBundleMd5(const std::string& assetBundlename) const override;
    bool GetAssetBundleIsBuildin(const std::string& assetBundlename) const override;
    bool GetAssetBundleIsNeeedDownload(const std::string& assetBundlename) const override;
    std::int32_t GetAssetBundleLoadMaxNum() const override;
    std::int32_t GetDownLoaderMaxNum() const override;
    std::int32_t GetLaunchDownLoaderMaxNum() const override;
    // `index` selects the server: a negative number, like the default, means the main one and 0
    // the first spare one. The result is empty when there is no such spare.
    std::string GetAssetDownloadUrl(const std::string& assetPath, std::int32_t index = -1) const override;
    std::string GetAssetDownloadSavePath(const std::string& assetPath) const override;
    std::string GetBuildinAssetPath(const std::string& assetPath) const override;
    bool IsEditorLoad(const std::string& assetName) const override;
    bool ContainsAsset(const std::string& assetName) const override;
    // Does nothing here, as this class keeps no record.
    void RecordAsset(const std::string& assetName) override;
    // Null here, so a caller has to check the pointer before it goes through the list.
    const std::vector<std::string>* GetDontUnloadList() const override;

protected:
    /// Empty when there is no such spare address, with an error in the log that names the class.
    static std::string FindAddress(const std::string& assetPath, std::int32_t index,
                                   std::string_view className);

    // May be null, which is checked at each lookup of dependencies.
    Ref<BundleManifest> m_AssetBundleManifest;
};

} // namespace AssetManagement
