#pragma once

#include "client/assets/AssetInternalLoader.h"
#include "engine/assets/CachedBundle.h"
#include "engine/objects/State.h"

namespace AssetManagement
{

/// Loads and releases assets by name, for scripts and for the rest of the client.
class AssetUtility : public Counted
{
    REGISTERED(AssetUtility)

public:
    static inline State<bool> TryGetLowAssetName = false;            ///< enables `GetLowLevelAssetName`
    static State<std::vector<std::string>> LowLevelAssetNamePattern; ///< suffixes, in order of preference

    // Null when there is no such asset.
    static AssetInternalLoader* LoadAsset(const std::string& assetName, const Class& type);
    template <class T>
    static AssetInternalLoader* LoadAsset(const std::string& assetName)
    {
        return LoadAsset(assetName, ClassOf<T>());
    }
    static AssetInternalLoader* LoadScene(const std::string& assetName,
                                          LoadSceneMode mode = LoadSceneMode::Single);
    /// Loads the asset without a reference.
    static AssetInternalLoader* PreLoadAsset(const std::string& assetName, const Class* type = nullptr);
    /// Takes several names, separated by commas.
    static void PreLoadAssetGroup(const std::string& preStr);

    /// Returns a reference taken from a loader. A copy is destroyed after `t` seconds.
    static void DestroyAsset(Ref<Object> obj, float t = 0);
    static void UnloadAsset(Object*) {}
    static void UnloadAllObjectPool(const std::vector<std::string>& ignores);
    static Ref<Routine> UnloadUnusedAssets(bool force = false);
    static void UnloadAllAssets();
    static void UnloadAllAssets(float time);
    /// Whether so many seconds have passed since the last reset.
    static bool CheckUnloadTime(float time);
    static void ResetUnloadTime(float time = 0);
    static void UnloadUnusedCount();

    static std::string GetAssetMD5(const std::string& assetName);
    static bool Contains(const std::string& assetName);
    static bool ContainsLocal(const std::string&) { return true; }
    static std::int32_t GetNeedDownloadBundleCount(const std::string& assetName);
    static std::vector<std::string> GetNeedDownloadBundleNames(const std::string& assetName);
    /// Returns the number of bundles that are downloading now.
    static std::int32_t DownloadAssetByAssetName(const std::string& assetName, std::int32_t priority = 1);
    /// Table of the asset's bundle and its dependencies, for developers.
    static std::string GetAssetConcernInfo(const std::string& assetName);
    /// All names that match the pattern, in the order of the manifest.
    static std::vector<std::string> FindAssets(const std::string& pattern);
    /// Name of the variant with less detail, if there is one, else the name itself.
    static std::string GetLowLevelAssetName(const std::string& assetName);
    static CachedBundle CreateCachedAssetBundle(const std::string& m_AssetBundleName, const std::string& md5);
};

} // namespace AssetManagement
