#include "client/assets/XAssetManifest.h"

#include "client/assets/AssetDefine.h"
#include "engine/objects/Register.h"

REGISTER(XAssetManifest::AssetBundleInfo)
{
    c.Field<&AssetBundleInfo::m_AssetBundleCrc>("m_AssetBundleCrc", Marks::Content);
    c.Field<&AssetBundleInfo::m_AssetBundleDependencies>("m_AssetBundleDependencies", Marks::Content);
}

REGISTER(XAssetManifest, Asset)
{
    c.Field<&XAssetManifest::m_AssetBundleNames>("m_AssetBundleNames", Marks::Content);
    c.Field<&XAssetManifest::m_AssetBundleInfos>("m_AssetBundleInfos", Marks::Content);
    c.Field<&XAssetManifest::m_AssetRomKeySer>("m_AssetRomKeySer", Marks::Content);
    c.Field<&XAssetManifest::m_AssetRomIndexSer>("m_AssetRomIndexSer", Marks::Content);
}

namespace
{
template <class Map>
auto Find(const Map& map, const std::string& name)
{
    auto found = map.find(name);
    return found == map.end() ? -1 : found->second;
}

const std::string c_none;
} // namespace

const std::string& XAssetManifest::GetAssetNameAtIdx(std::int32_t index) const
{
    bool isThere = index >= 0 && static_cast<std::size_t>(index) < m_AssetBundleNames.size();
    return isThere ? m_AssetBundleNames[index] : c_none;
}

const std::string& XAssetManifest::GetAssetBundleNameAtAssetName(const std::string& assetName) const
{
    return GetAssetNameAtIdx(Find(m_AssetsOrmBundles, assetName));
}

bool XAssetManifest::ContainsAsset(const std::string& assetName) const
{
    return !GetAssetBundleNameAtAssetName(assetName).empty();
}

const XAssetManifest::AssetBundleInfo* XAssetManifest::FindInfo(const std::string& assetBundleName) const
{
    std::int32_t index = Find(m_AssetBundleOrmName, assetBundleName);
    bool isThere = index >= 0 && static_cast<std::size_t>(index) < m_AssetBundleInfos.size();
    return isThere ? &m_AssetBundleInfos[index] : nullptr;
}

std::vector<std::string> XAssetManifest::GetAllDependencies(const std::string& assetBundleName) const
{
    std::vector<std::string> list;
    GetAllDependencies(assetBundleName, list);
    return list;
}

void XAssetManifest::GetAllDependencies(const std::string& assetBundleName,
                                        std::vector<std::string>& list) const
{
    if (const AssetBundleInfo* info = FindInfo(assetBundleName))
        for (std::int32_t index : info->m_AssetBundleDependencies)
            list.push_back(GetAssetNameAtIdx(index));
}

std::uint32_t XAssetManifest::GetAssetBundleCrc(const std::string& assetBundleName) const
{
    const AssetBundleInfo* info = FindInfo(assetBundleName);
    return info ? info->m_AssetBundleCrc : 0;
}

void XAssetManifest::OnAfterRead()
{
    std::size_t count = std::min(m_AssetRomKeySer.size(), m_AssetRomIndexSer.size());
    m_AssetsOrmBundles.clear();
    m_AssetsOrmBundles.reserve(count);
    for (std::size_t i = 0; i < count; ++i)
        if (!m_AssetsOrmBundles.emplace(std::move(m_AssetRomKeySer[i]), m_AssetRomIndexSer[i]).second)
            throw std::invalid_argument("The manifest names an asset twice");
    m_AssetRomKeySer = {};
    m_AssetRomIndexSer = {};

    m_AssetBundleOrmName.clear();
    m_AssetBundleOrmName.reserve(m_AssetBundleNames.size());
    for (const std::string& name : m_AssetBundleNames)
    {
        AssetManagement::CheckContentPath(name);
        if (!m_AssetBundleOrmName.emplace(name, static_cast<std::int32_t>(m_AssetBundleOrmName.size()))
                 .second)
            throw std::invalid_argument("The manifest names " + name + " twice");
    }
}

void XAssetManifest::OnBeforeWrite()
{
    m_AssetRomKeySer.clear();
    m_AssetRomIndexSer.clear();
    for (const auto& [name, index] : m_AssetsOrmBundles)
    {
        m_AssetRomKeySer.push_back(name);
        m_AssetRomIndexSer.push_back(index);
    }
}
