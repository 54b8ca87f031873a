#pragma once

#include "client/assets/AssetBundleLoader.h"
#include "client/assets/XAssetBundle.h"
#include "client/core/DictionaryExt.h"
#include "client/core/XLogger.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"

#include <unordered_set>

namespace AssetManagement
{

/// Loads bundles with their dependencies, and unloads unused ones, one per frame.
///
/// A bundle stays while a root lists it, which is a bundle that an asset loader requested; while others
/// depend on it; while its assets are in use or being loaded; and until its unload time has come.
class AssetBundleManager : public Component
{
    REGISTERED(AssetBundleManager)

public:
    struct AssetBundleLoadInfo
    {
        std::string assetBundleName;
        float loadTime = 0; ///< in seconds of real time, like the next
        float downloadTime = 0;
    };
    using Names = std::vector<std::string>;

    static inline State<Action<XAssetBundle*>> onLoadComplete;
    static inline State<Action<XAssetBundle*>> onUnLoadComplete; ///< never raised here
    static constexpr const char* logsPath = "logs/assetload.log";
    static inline State<bool> testlog = true; ///< whether that log is written

    /// Created with the asset manager.
    static Ref<AssetBundleManager> Instance() { return m_Instance; }

    /// One that has failed is tried again, after a pause that grows with each failure.
    void LoadAssetBundle(const std::string& assetBundleName);
    /// Null while it loads, and after an error. Each call keeps the bundle from being unloaded. Failures up to
    /// that moment of real time, when the caller did not wait yet, do not count.
    XAssetBundle* GetTryXAssetBundle(const std::string& assetBundleName, std::string& error,
                                     double since = -1);
    /// Whether the bundle and all that it needs are neither pending nor failed.
    bool ExamineAssetBundle(const std::string& assetBundleName, std::string& error, double since = -1) const;
    std::int32_t GetReferenceCount(const std::string& assetBundleName) const;
    const Names& GetDependence(const std::string& assetBundleName) const;
    AssetBundleLoadInfo& GetAssetBundleLoadInfo(const std::string& assetBundleName);

    void UnloadAssetBundle(const std::string& assetBundleName, bool immediately = false);
    bool UnloadAssetBundleWithoutDependence(const std::string& assetBundleName);
    void UnloadScene(const std::string& assetBundleName);
    /// Of the scene with that file name, in whatever case; for any other name that of the bundle's first one.
    static std::string ScenePath(const Bundle& bundle, std::string_view fileName);
    /// Whether a scene of that bundle is open, beside the one called so.
    bool HasOtherScene(const std::string& assetBundleName, const std::string& sceneName) const;
    /// Forgets all failures, and with them the pauses before the next attempts.
    void UnloadAllAssetBundle() { m_Error.clear(); }
    void UnloadUnusedObject() {}

    float GetAssetBundleProgress(const std::string& assetBundleName) const;
    float GetAssetBundleAllDependenceProgress(const std::string& assetBundleName) const;
    std::int64_t GetAssetBundleSize(const std::string& assetBundleName, bool dep = false) const;
    std::int64_t GetAssetBundleReceivedBytes(const std::string& assetBundleName, bool dep = false) const;
    /// With `dep`, whether its dependencies are downloading, without the bundle itself.
    bool IsDownloading(const std::string& assetBundleName, bool dep = false) const;
    std::string GetDownloadInfoToString(const std::string& assetBundleName) const;
    std::string GetDownloadSizeInfoToString(const std::string& assetBundleName) const;

    std::int32_t MaxLoadCount() const;
    const Names* dontUnloadList() const;

    const std::unordered_map<std::string, Ref<XAssetBundle>>& XAssetBundleMap() const
    {
        return m_XAssetBundleMap;
    }
    const std::unordered_map<std::string, std::int32_t>& XAssetBundleRefCountMap() const
    {
        return m_XAssetBundleRefCountMap;
    }
    const DictionaryExt<std::string, Ref<AssetBundleLoader>>& AssetLoading() const { return m_AssetLoading; }
    /// The last failure of a bundle that has not been loaded since.
    struct Failure
    {
        std::string error;
        std::int32_t count = 0; ///< without a success in between
        double time = 0;        ///< real time, as the next
        double retryTime = 0;   ///< no attempt before
    };
    const std::unordered_map<std::string, Failure>& Error() const { return m_Error; }
    const std::unordered_map<std::string, Names>& loadReverseRefMap() const { return m_LoadReverseRefMap; }
    const std::unordered_set<std::string>& loadRootBundleNames() const { return m_LoadRootBundleNames; }
    const std::unordered_map<std::string, AssetBundleLoadInfo>& XAssetBundleLoadInfos() const
    {
        return m_XAssetBundleLoadInfos;
    }

    template <class... Values>
    static void WriteLog(std::string_view format, const Values&... s)
    {
        if (testlog)
            XLogger::RecordLog(LogFile(), Format(format, s...));
    }

protected:
    void OnCreate() override;
    void Update() override;
    void LateUpdate() override;

private:
    static std::string LogFile();

    XAssetBundle* FindLoaded(const std::string& assetBundleName) const;
    const Failure* FindFailure(const std::string& assetBundleName, double since) const;
    /// True when that made a new loader.
    bool LoadAssetBundleInternal(const std::string& assetBundleName, const std::string& parent);
    void StartLoader(const std::string& assetBundleName);
    void Finish(AssetBundleLoader& loader);
    void NoteFailure(const AssetBundleLoader& loader);
    /// False when the bundle is not loaded.
    bool UnloadAssetBundleInternal(const std::string& assetBundleName, bool immediately);
    /// Whether it is neither in use, nor a dependency, nor kept permanently.
    bool IsUnused(const std::string& assetBundleName, const XAssetBundle& bundle) const;
    void CheckUnloadUnusedAssetBundle();
    /// Starts the unload time of an unused bundle, or unloads it when that has passed. False until then.
    bool UnloadWhenDue(Ref<XAssetBundle> bundle);
    void Remove(Ref<XAssetBundle> bundle, bool withObjects);

    static inline State<Ref<AssetBundleManager>> m_Instance;

    std::unordered_map<std::string, Ref<XAssetBundle>> m_XAssetBundleMap;
    std::unordered_map<std::string, std::int32_t> m_XAssetBundleRefCountMap;
    mutable std::unordered_map<std::string, Names> m_Dependence; ///< from the first request on
    DictionaryExt<std::string, Ref<AssetBundleLoader>> m_AssetLoading;
    std::unordered_map<std::string, Failure> m_Error;
    std::unordered_map<std::string, Names> m_LoadReverseRefMap; ///< the roots that need a bundle
    std::unordered_set<std::string> m_LoadRootBundleNames;
    std::unordered_map<std::string, AssetBundleLoadInfo> m_XAssetBundleLoadInfos;
    Names m_TempList;
    std::size_t m_NextBucket = 0; ///< of the loaded bundles, checked next
    bool m_SortTag = false;
};

} // namespace AssetManagement
