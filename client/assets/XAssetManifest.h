#pragma once

#include "engine/objects/Object.h"

/// Tells which bundle holds an asset and which other bundles a bundle needs.
class XAssetManifest : public Asset
{
    REGISTERED(XAssetManifest)

public:
    struct AssetBundleInfo
    {
        std::uint32_t m_AssetBundleCrc = 0;                  ///< 0 for no check
        std::vector<std::int32_t> m_AssetBundleDependencies; ///< all of them, as indices of bundles

        REGISTERED_VALUE(AssetBundleInfo)
    };

    using AssetEntry = std::pair<const std::string, std::int32_t>;

    const std::vector<std::string>& assetBundleNames() const { return m_AssetBundleNames; }
    /// Bundle indices by asset name.
    const std::unordered_map<std::string, std::int32_t>& assetsOrmBundles() const
    {
        return m_AssetsOrmBundles;
    }
    /// The same entries in the order in which the manifest lists them.
    const std::vector<const AssetEntry*>& assetsInOrder() const { return m_AssetsInOrder; }

    /// Path of the asset's bundle; empty for an unknown asset.
    const std::string& GetAssetBundleNameAtAssetName(const std::string& assetName) const;
    bool ContainsAsset(const std::string& assetName) const;
    /// The paths of all bundles that this one needs. A faulty index gives an empty text.
    std::vector<std::string> GetAllDependencies(const std::string& assetBundleName) const;
    void GetAllDependencies(const std::string& assetBundleName, std::vector<std::string>& list) const;
    std::uint32_t GetAssetBundleCrc(const std::string& assetBundleName) const;

    void OnAfterRead() override;
    void OnBeforeWrite() override;

    // Compact form. Other bytes are an error.
    std::string ToBytes();
    void FromBytes(std::string_view bytes);

private:
    /// Null for an unknown bundle.
    const AssetBundleInfo* FindInfo(const std::string& assetBundleName) const;
    std::int32_t GetAssetBundleIdxAlName(const std::string& assetBundleName) const; ///< or -1
    const std::string& GetAssetNameAtIdx(std::int32_t index) const;

    std::vector<std::string> m_AssetBundleNames;
    std::vector<AssetBundleInfo> m_AssetBundleInfos; ///< in the same order
    // Asset names and the indices of their bundles; they hold something only while the manifest is written.
    std::vector<std::string> m_AssetRomKeySer;
    std::vector<std::int32_t> m_AssetRomIndexSer;

    std::unordered_map<std::string, std::int32_t> m_AssetsOrmBundles;
    std::vector<const AssetEntry*> m_AssetsInOrder;
    std::unordered_map<std::string, std::int32_t> m_AssetBundleOrmName;
};
