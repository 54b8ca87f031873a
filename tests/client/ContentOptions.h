/*
 * Tells the asset loader that a given set of names lies in one built-in bundle without
 * dependencies. A name in the set answers with that bundle and with itself as its path, while
 * others get empty strings.
 */
#pragma once

#include "client/assets/DefaultAssetLoaderOptions.h"

/// One bundle in the package that holds all assets.
class ContentOptions : public AssetManagement::DefaultAssetLoaderOptions
{
public:
    static constexpr const char* c_bundle = "content";

    explicit ContentOptions(std::set<std::string> assets) : m_assets(std::move(assets)) {}

    std::string GetAssetBundleName(const std::string& name) const override
    {
        return ContainsAsset(name) ? c_bundle : "";
    }
    std::string GetAssetPathAtName(const std::string& name) const override
    {
        return ContainsAsset(name) ? name : "";
    }
    std::vector<std::string> GetAssetBundleDependence(const std::string&) const override { return {}; }
    std::string GetAssetBundleMd5(const std::string& bundle) const override
    {
        // The digest is fixed and does not depend on what the bundle holds, so it cannot be used
        // to check the bytes.
        return bundle == c_bundle ? "0c5e" : "";
    }
    bool GetAssetBundleIsBuildin(const std::string&) const override { return true; }
    bool IsEditorLoad(const std::string&) const override { return false; }
    bool ContainsAsset(const std::string& name) const override { return m_assets.contains(name); }

private:
    std::set<std::string> m_assets;
};
