// Which bundles a streamed scene uses, and how often. Those that nothing needs any more go.

#include "client/assets/AssetBundleManager.h"
#include "client/assets/AssetManager.h"
#include "client/scene/scenes/XStreamingLoader.h"
#include "engine/objects/Register.h"

using namespace AssetManagement;

// The scripts get the counting map itself as well as the operations on it, so they can change
// counts that the methods below rely on.
EXTEND(XStreamingLoader)
{
    using T = XStreamingLoader;
    c.Field<&T::dependenceMap>("dependenceMap", Marks::ReadWrite);
    c.Operation<&T::AddDependenceCount>("AddDependenceCount");
    c.Operation<&T::ReduceDependenceCount>("ReduceDependenceCount");
    c.Operation<&T::AddDependenceCountByAssetName>("AddDependenceCountByAssetName");
    c.Operation<&T::ReduceDependenceCountByAssetName>("ReduceDependenceCountByAssetName");
    c.Operation<&T::CheckAndUnloadDependenceCount>("CheckAndUnloadDependenceCount");
    c.Operation<&T::UnloadAllDependence>("UnloadAllDependence");
    c.Operation<&T::GetDependencesByAssetName>("GetDependencesByAssetName");
    c.Operation<&T::UnloadAssetBundleByAssetName>("UnloadAssetBundleByAssetName");
    c.Operation<&T::UnloadSpecialPrefixDependences>("UnloadSpecialPrefixDependences");
    c.Operation<&T::ClearGroupAssetBundle>("ClearGroupAssetBundle");
    c.Operation<&T::ClearAssetBundle>("ClearAssetBundle");
}

// Does nothing without a bundle manager or for an empty name, so callers can pass on the empty
// name of an asset that has no bundle.
static void UnloadBundle(const std::string& bundle)
{
    if (AssetBundleManager* bundles = AssetBundleManager::Instance(); bundles && !bundle.empty())
        bundles->UnloadAssetBundleWithoutDependence(bundle);
}

// The first user of a bundle creates its entry with a count of 1.
void XStreamingLoader::AddDependenceCount(const std::string& bundle)
{
    if (std::int32_t* count = dependenceMap.TryGet(bundle))
        ++*count;
    else
        dependenceMap.Add(bundle, 1);
}

// Stops at zero and ignores unknown bundles. An entry with zero stays in the map until
// `CheckAndUnloadDependenceCount` removes it and unloads the bundle.
void XStreamingLoader::ReduceDependenceCount(const std::string& bundle)
{
    if (std::int32_t* count = dependenceMap.TryGet(bundle); count && *count > 0)
        --*count;
}

// Visits the asset's own bundle first, then its dependencies. Adding and reducing both go through
// here, so that they change the same set of counts: for an asset in bundle a that needs b and c,
// each of the three changes by one.
template <class F>
static void ForEachBundleOf(const std::string& assetName, F&& visit)
{
    const std::string bundle = AssetManager::Instance()->GetAssetBundleName(assetName);
    if (bundle.empty())
        return;
    visit(bundle);
    for (const std::string& needed : AssetBundleManager::Instance()->GetDependence(bundle))
        visit(needed);
}

void XStreamingLoader::AddDependenceCountByAssetName(const std::string& assetName)
{
    ForEachBundleOf(assetName, [&](const std::string& bundle) { AddDependenceCount(bundle); });
}

void XStreamingLoader::ReduceDependenceCountByAssetName(const std::string& assetName)
{
    ForEachBundleOf(assetName, [&](const std::string& bundle) { ReduceDependenceCount(bundle); });
}

void XStreamingLoader::CheckAndUnloadDependenceCount()
{
    // Iterates over a copy of the keys, because `Remove` changes the list during the loop.
    for (const std::string& bundle : std::vector(dependenceMap.mList))
        if (const std::int32_t* count = dependenceMap.TryGet(bundle); count && *count <= 0)
        {
            dependenceMap.Remove(bundle);
            UnloadBundle(bundle);
        }
}

void XStreamingLoader::UnloadAllDependence()
{
    // Counts are ignored here, so bundles with waiting users go too. The map is already empty
    // before the first unload, while the old list lives until the loop ends.
    for (const std::string& bundle : std::exchange(dependenceMap, {}).mList)
        UnloadBundle(bundle);
}

std::vector<std::string> XStreamingLoader::GetDependencesByAssetName(const std::string& assetName) const
{
    const std::string bundle = AssetManager::Instance()->GetAssetBundleName(assetName);
    return bundle.empty() ? std::vector<std::string>()
                          : AssetBundleManager::Instance()->GetDependence(bundle);
}

void XStreamingLoader::UnloadAssetBundleByAssetName(const std::string& assetName)
{
    // Covers only the asset's own bundle; its dependencies and all counts stay as they are.
    UnloadBundle(AssetManager::Instance()->GetAssetBundleName(assetName));
}

void XStreamingLoader::UnloadSpecialPrefixDependences(const std::string& bundle, const std::string& prefix)
{
    // An empty prefix would be found in every name and so unload all dependencies.
    if (bundle.empty() || prefix.empty())
        return;
    // A dependency matches when its name contains `prefix` at any place. The loop runs over a
    // copy, which stays unchanged whatever the unloading does to the manager's list.
    for (const std::string& needed : std::vector(AssetBundleManager::Instance()->GetDependence(bundle)))
        if (needed.find(prefix) != std::string::npos)
            UnloadBundle(needed);
}

void XStreamingLoader::ClearGroupAssetBundle()
{
    for (const auto& [type, loaders] : groupType2loaders)
        for (const Ref<AssetInternalLoader>& loader : loaders)
            if (loader)
                UnloadAssetBundleByAssetName(loader->assetName());
}

void XStreamingLoader::ClearAssetBundle()
{
    // The bundles of the groups and templates are named by their loaders, whether they are counted
    // or not. The counted ones follow, which adds the dependencies. The lists of loaders are kept.
    ClearGroupAssetBundle();
    for (const Ref<AssetInternalLoader>& loader : prefabLoaders)
        if (loader)
            UnloadAssetBundleByAssetName(loader->assetName());
    UnloadAllDependence();
}
