/*
 * Polls a set of assets by name until they are ready. Ask makes an entry on the first Has, with
 * the asset if it is loaded already or else with a loader; a later call turns the finished loader
 * into an asset or an error. An entry with neither loader nor asset has failed.
 */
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

static HeldAsset<Object> OfKind(HeldAsset<Object> asset, const Class& kind)
{
    return asset && asset->classRecord().Is(kind) ? std::move(asset) : nullptr;
}

HeldAssets::Entry HeldAssets::Ask(const std::string& assetName, const Class& kind)
{
    Entry entry{.name = assetName, .asset = OfKind(HeldAsset<Object>::Find(assetName), kind)};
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
    // Failure counts as finished too, so a caller's waiting loop ends; ErrorOf tells the two
    // apart.
    if (!entry->loader)
        return true;
    if (!entry->loader->IsDone())
        return false;
    // Asset and error are taken before the loader is let go, since this may be its last reference.
    entry->asset = OfKind(HeldAsset<Object>::Of(*entry->loader), kind);
    entry->error = entry->loader->Error();
    entry->loader = nullptr;
    return true;
}
