/*
 * Converts between the stored list of name and path pairs and the map that answers lookups:
 * reading fills the map from the list, and writing rebuilds the list from the map.
 */
#include "client/assets/AssetManifest.h"

#include "engine/objects/Register.h"

REGISTER(AssetManifest::AssetInfo)
{
    c.Field<&AssetInfo::m_AssetName>("m_AssetName", Marks::Content);
    c.Field<&AssetInfo::m_AssetPath>("m_AssetPath", Marks::Content);
}

REGISTER(AssetManifest, Asset)
{
    c.Field<&AssetManifest::m_AssetList>("m_AssetList", Marks::Content);
    c.Field<&AssetManifest::m_MatchingFolder>("m_MatchingFolder", Marks::Content);
    c.Field<&AssetManifest::m_IgnoreFileType>("m_IgnoreFileType", Marks::Content);
}

std::string AssetManifest::GetAssetPath(const std::string& assetName) const
{
    auto found = m_AssetMap.find(assetName);
    return found == m_AssetMap.end() ? std::string() : found->second;
}

void AssetManifest::Clear()
{
    m_AssetList.clear();
    m_AssetMap.clear();
}

void AssetManifest::OnAfterRead()
{
    for (const AssetInfo& asset : m_AssetList)
        m_AssetMap.emplace(asset.m_AssetName, asset.m_AssetPath); // the first of a name counts
}

// The list takes the order of the unordered map, so it can differ from the order read, and a name
// that was repeated comes out once.
void AssetManifest::OnBeforeWrite()
{
    m_AssetList.clear();
    for (const auto& [name, path] : m_AssetMap)
        m_AssetList.push_back({name, path});
}
