#pragma once

#include "engine/objects/Object.h"

/// Paths of assets as loose files, while content is being authored.
class AssetManifest : public Asset
{
    REGISTERED(AssetManifest)

public:
    struct AssetInfo
    {
        std::string m_AssetName;
        std::string m_AssetPath;

        REGISTERED_VALUE(AssetInfo)
    };

    const std::vector<AssetInfo>& AssetList() const { return m_AssetList; }
    const std::vector<std::string>& MatchingFolder() const { return m_MatchingFolder; }
    const std::vector<std::string>& IgnoreFileType() const { return m_IgnoreFileType; }

    /// Empty for an unknown name.
    std::string GetAssetPath(const std::string& assetName) const;
    bool ContainsAsset(const std::string& assetName) const { return m_AssetMap.contains(assetName); }
    void Clear();

    void OnAfterRead() override;
    void OnBeforeWrite() override;

private:
    std::vector<AssetInfo> m_AssetList;
    // For the content tools: folders to search, and file types to ignore.
    std::vector<std::string> m_MatchingFolder{"content"};
    std::vector<std::string> m_IgnoreFileType{".json", ".lua"};
    std::unordered_map<std::string, std::string> m_AssetMap; ///< paths by name
};
