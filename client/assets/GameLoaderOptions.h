#pragma once

#include "client/assets/AssetManifest.h"
#include "client/assets/DefaultAssetLoaderOptions.h"
#include "client/assets/XAssetManifest.h"
#include "engine/objects/Routine.h"
#include "engine/objects/State.h"

/// Loader options of the game: its manifest says which bundle holds an asset, its file lists which copies are current.
class GameLoaderOptions : public AssetManagement::DefaultAssetLoaderOptions
{
public:
    static inline State<std::vector<std::string>> dontUnloadList =
        std::vector<std::string>{"01/gui/fonts.asset", "01/gui/fonts2.asset"};
    static inline State<std::int32_t> MAX_LAUNCHDOWNLAOD_NUM = 5;
    static inline State<std::int32_t> MAX_DOWNLAOD_NUM = 2;
    static inline State<std::int32_t> MAX_ABLOADER_NUM = -1;

    /// Takes over the configured content servers.
    GameLoaderOptions();

    /// Loads the manifest. Run it after the update check, which may bring a new one.
    Ref<Routine> InitLoaderOptions();
    float initProgress = 0; ///< 1 when that is over, whether or not there is a manifest

    /// Null until it is loaded.
    XAssetManifest* xAssetManifest() const { return m_XAssetManifest; }
    /// Loose files, for content that is being authored; may be null.
    Ref<AssetManifest> m_AssetManifest;

    std::string GetAssetBundleName(const std::string& assetName) const override;
    std::vector<std::string> GetAssetBundleDependence(const std::string& assetBundlename) const override;
    std::int32_t GetAssetBundleByteSize(const std::string& assetBundlename) const override;
    std::string GetAssetPathAtName(const std::string& assetName) const override;
    std::uint32_t GetAssetBundleCrc(const std::string& assetBundlename) const override;
    std::string GetAssetBundleMd5(const std::string& assetBundlename) const override;
    bool GetAssetBundleIsBuildin(const std::string& assetBundlename) const override;
    bool GetAssetBundleIsNeeedDownload(const std::string& assetBundlename) const override;
    std::int32_t GetAssetBundleLoadMaxNum() const override;
    std::int32_t GetDownLoaderMaxNum() const override;
    std::int32_t GetLaunchDownLoaderMaxNum() const override;
    std::string GetAssetDownloadUrl(const std::string& assetPath, std::int32_t index = -1) const override;
    std::string GetAssetDownloadSavePath(const std::string& assetPath) const override;
    bool IsEditorLoad(const std::string& assetName) const override;
    bool ContainsAsset(const std::string& assetName) const override;
    void RecordAsset(const std::string& assetName) override;
    const std::vector<std::string>* GetDontUnloadList() const override;

private:
    Ref<XAssetManifest> m_XAssetManifest;
    bool m_AssetBundleMode;
    bool m_AssetRecordMode;
};
