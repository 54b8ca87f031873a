#include "client/assets/HeldAssets.h"

using namespace AssetManagement;

const HeldAssets::Entry* HeldAssets::Find(const std::string& assetName) const
{
    const auto at = std::ranges::find(m_entries, assetName, &Entry::name);
    return at == m_entries.end() ? nullptr : &*at;
}

const std::string* HeldAssets::ErrorOf(const std::string& assetName) const
{
    const Entry* entry = Find(assetName);
    return entry && !entry->loader && !entry->asset ? &entry->error : nullptr;
}

HeldAssets::Entry HeldAssets::Ask(const std::string& assetName, const Class& kind)
{
    Entry entry{.name = assetName, .asset = HeldAsset<Object>::Find(assetName)};
    if (!entry.asset)
        entry.loader = AssetInternalLoader::Get(assetName, kind);
    if (!entry.asset && !entry.loader)
        entry.error = AssetInternalLoader::NonExist;
    return entry;
}

bool HeldAssets::Has(const std::string& assetName, const Class& kind)
{
    auto entry = std::ranges::find(m_entries, assetName, &Entry::name);
    if (entry == m_entries.end())
        entry = m_entries.insert(entry, Ask(assetName, kind));
    if (!entry->loader)
        return true;
    if (!entry->loader->IsDone())
        return false;
    entry->asset = HeldAsset<Object>::Of(*entry->loader);
    entry->error = entry->loader->Error();
    entry->loader = nullptr;
    return true;
}
