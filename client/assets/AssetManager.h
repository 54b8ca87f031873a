#pragma once

#include "client/assets/AssetInternalLoader.h"
#include "client/assets/AssetLoaderOptions.h"
#include "client/core/DictionaryExt.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"

namespace AssetManagement
{

/// Runs the asset requests, with one loader per asset.
class AssetManager : public Component
{
    REGISTERED(AssetManager)

public:
    /// In seconds; 0 until measured.
    struct AssetLoadProfilerInfo
    {
        std::string assetName;
        float loadTime = 0;
        float abloadTime = 0;
        float downloadTime = 0;
        float createTime = 0; ///< of the first copy
    };

    static inline State<bool> LogEnabled = true;               ///< logs a line for each bundle
    static inline State<std::vector<std::string>> UnLogFilter; ///< only for these bundles, unless empty
    static inline State<float> unloadtimetag = 0;
    static inline State<std::int32_t> unloadBundleCountGC = 60; ///< shown in the profiler beside the counts
    static inline State<std::int32_t> unloadResCountGC = 5;

    /// Created at its first use, with the bundle and download managers, and again if a script destroys one.
    static AssetManager* Instance();

    /// Call it before the first load.
    void Initialize(Ref<AssetLoaderOptions> options);
    static bool isInitialized() { return m_AssetLoaderOptions != nullptr; }
    /// Throws before `Initialize`.
    AssetLoaderOptions& options() const;

    /// Null, with an error in the log, when there is no such asset.
    AssetInternalLoader* LoadBundleAsset(const std::string& assetName, const Class& type = ClassOf<Object>());
    template <class T>
    AssetInternalLoader* LoadBundleAsset(const std::string& assetName)
    {
        return LoadBundleAsset(assetName, ClassOf<T>());
    }
    /// Adds no reference.
    Object* GetCacheObject(const std::string& assetsName) const;

    // From the options, for an asset:
    void RecordAsset(const std::string& name) { options().RecordAsset(name); }
    std::string GetAssetPathAlName(const std::string& name) const
    {
        return options().GetAssetPathAtName(name);
    }
    bool IsEditorLoad(const std::string& name) const { return options().IsEditorLoad(name); }
    std::string GetAssetBundleName(const std::string& name) const
    {
        return options().GetAssetBundleName(name);
    }
    /// Size of its bundle; 0 without one.
    std::int32_t GetAssetBundleSizeName(const std::string& name) const;
    // For a bundle:
    std::vector<std::string> GetAssetBundleDependence(const std::string& path) const
    {
        return options().GetAssetBundleDependence(path);
    }
    std::int32_t GetAssetBundleSize(const std::string& path) const
    {
        return options().GetAssetBundleByteSize(path);
    }
    std::string GetAssetBundleMd5(const std::string& path) const { return options().GetAssetBundleMd5(path); }
    std::string GetAssetBundleHash(const std::string& path) const
    {
        return options().GetAssetBundleHash(path);
    }
    std::uint32_t GetAssetBundleCrc(const std::string& path) const
    {
        return options().GetAssetBundleCrc(path);
    }
    std::string GetAssetDownloadSavePath(const std::string& path) const
    {
        return options().GetAssetDownloadSavePath(path);
    }

    /// Bundle of the asset with all dependencies.
    std::vector<std::string> GetAssetBundleNameRelevance(const std::string& assetName) const;
    /// Whether it is neither saved nor in the package.
    bool IsNeedDownloadAssetBundle(const std::string& assetBundleName) const;
    void GetNeedDownloadAssetBundle(const std::string& assetBundleName,
                                    std::vector<std::string>& result) const;
    void GetNeedDownloadAssetBundleByAssetName(const std::string& assetName,
                                               std::vector<std::string>& result) const;

    Ref<Routine> UnloadScene(std::string assetName);
    Ref<Routine> UnloadUnusedAssetsCoroutine();
    void UnloadUnusedAssetsCount() { ++unloadResCount; }
    // No effect: bundles are unloaded automatically.
    void UnloadUnusedAssets() {}
    void UnloadAllAssets() {}

    AssetLoadProfilerInfo& GetProfilerInfo(const std::string& assetName);
    const std::unordered_map<std::string, AssetLoadProfilerInfo>& assetLoaderProfilerInfos() const
    {
        return m_AssetLoaderProfilerInfos;
    }
    const DictionaryExt<std::string, Ref<AssetInternalLoader>>& assetLoader() const { return m_AssetLoader; }

    std::int32_t unloadBundleCount = 0;
    std::int32_t unloadResCount = 0;
    bool isStartUnloadUnusedCoroutine = false;
    bool isUnloadUnusedAssetsing = false; ///< blocks all requests
    Action<> gcBeforeAction;
    Action<> gcAfterAction;

protected:
    void Update() override { UpdateLoading(); }

private:
    const Ref<AssetInternalLoader>* FindLoader(const std::string& key) const;
    void UpdateLoading();
    void OnAssetBundleLoadComplete(XAssetBundle* bundle);
    void OnAssetBundleUnLoadComplete(XAssetBundle* bundle);

    static inline State<Ref<AssetManager>> m_Instance;

    static inline State<Ref<AssetLoaderOptions>> m_AssetLoaderOptions;

    // By asset path, in the order requested. A request for another type of an asset has it in the key.
    DictionaryExt<std::string, Ref<AssetInternalLoader>> m_AssetLoader{50};
    DictionaryExt<std::string, Ref<AssetInternalLoader>> m_FrameAddLoader{50}; ///< since the last update
    std::vector<std::string> m_TempList;
    std::unordered_map<std::string, AssetLoadProfilerInfo> m_AssetLoaderProfilerInfos;
};

} // namespace AssetManagement
