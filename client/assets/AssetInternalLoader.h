#pragma once

#include "client/assets/AssetLoader.h"
#include "client/assets/XAssetBundle.h"
#include "engine/objects/Action.h"
#include "engine/objects/Scene.h"

/// Whether a scene replaces the open ones or is added to them.
enum class LoadSceneMode : std::int32_t
{
    Single = 0,
    Additive = 1
};
ENUMERATION(LoadSceneMode)

namespace AssetManagement
{

/// Loads an asset or scene with all bundles that it needs, and hands out the asset. It does not keep bundles
/// loaded: only references to the asset do.
class AssetInternalLoader : public AssetLoader
{
    REGISTERED(AssetInternalLoader)

public:
    /// Name of loaders that replace those of missing assets. They are done from the start.
    static constexpr const char* NonExist = "Non-existe";

    /// Returns the manager's loader; null when there is no such asset.
    static AssetInternalLoader* Get(const std::string& assetName, const Class& type);

    explicit AssetInternalLoader(std::string assetName, const Class* assetType = &ClassOf<Object>());
    ~AssetInternalLoader() override;

    float GetProgress() override;
    void Update() override;
    bool IsDone() override;
    std::string Error() const override { return m_Error; }
    /// Path of the bundle.
    const std::string& ToString() const { return m_AssetBundleName; }

    const std::string& assetName() const { return m_AssetName; }
    /// Whether it can also load that type. A preload that has not begun is changed accordingly.
    bool Serve(const Class& kind);
    AssetManagement::XAssetBundle* XAssetBundle() const { return m_XAssetBundle; }
    /// Request for the asset or the scene; null before it is made.
    Waitable* asyncOperation() const;

    // Add a reference, to be returned with `AssetCache::DestroyAsset`. Null when there is no such asset.
    Object* GetRawObject(const Class& kind)
    {
        return OfKind(GetRawObject(), kind) ? TakeRawObject(true) : nullptr;
    }
    template <class T>
    T* GetRawObject()
    {
        return static_cast<T*>(GetRawObject(ClassOf<T>()));
    }
    /// Copies a template, or returns any other asset itself.
    virtual Object* Instantiate(Transform* parent = nullptr);
    template <class T>
    T* Instantiate(Transform* parent = nullptr)
    {
        return static_cast<T*>(OfKind(GetRawObject(), ClassOf<T>()) ? Instantiate(parent) : nullptr);
    }
    /// Registers the asset with the cache, without a reference.
    template <class T>
    T* GetRawObjectNotRef()
    {
        return static_cast<T*>(OfKind(TakeRawObject(false), ClassOf<T>()));
    }

    // Files that must be downloaded for it, determined at the first call.
    const std::vector<std::string>& downloadFiles();
    std::int32_t GetNeedDownloadFileCount() { return static_cast<std::int32_t>(downloadFiles().size()); }
    std::int32_t GetDownloadReceivedFileCount();
    std::int64_t GetDownloadTotalBytesSize();
    std::int64_t GetDownloadReceivedBytesSize(); ///< never decreases
    std::int64_t GetTotalBytes();
    std::string GetCurDownloadFile();
    std::int32_t GetSecondByte();
    bool IsDownloading();
    std::string GetDownLoaderInfo() const;
    std::string GetDownLoaderSizeInfo() const;

    Action<float /*progress*/> onProgress;
    Action<AssetInternalLoader*> onComplete;
    Ref<Object> syncAsset; ///< asset from elsewhere, in place of the bundle's
    bool IsEditor = false;
    bool isPreLoad = false;
    bool isSceneLoad = false; ///< for callers; the type of the bundle decides
    LoadSceneMode loadSceneMode = LoadSceneMode::Single;
    float startloadTime = 0; ///< in real time

protected:
    /// Adds no reference.
    virtual Object* GetRawObject() const;

private:
    static Object* OfKind(Object* object, const Class& kind);
    Object* TakeRawObject(bool addRef);
    void RequestBundle();
    void RequestAsset();
    /// Called when the request is done.
    void Finish();

    std::string m_AssetName;
    std::string m_AssetBundleName;
    const Class* m_AssetType;
    std::string m_Error;
    Ref<AssetManagement::XAssetBundle> m_XAssetBundle;
    Ref<AssetRequest> m_AssetRequest;
    Ref<SceneOperation> m_SceneOperation;
    bool m_ABLoading = false;
    bool m_IsDone = false;
    bool m_IsMarked = false; ///< the bundle is marked as loading an asset
    bool m_IsDownload = false;
    std::int64_t m_TotalByteSize = -1;
    std::int64_t m_TotalDownloadByteSize = -1;
    std::int64_t m_LastDownloadSize = 0;
    std::vector<std::string> m_DownloadFiles; ///< never moved: scripts may hold a view of it
    bool m_HasDownloadFiles = false;
    double m_Stopwatch; ///< real time of its creation
};

} // namespace AssetManagement
