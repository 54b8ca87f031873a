#pragma once

#include "client/assets/AssetLoader.h"
#include "client/assets/XAssetBundle.h"
#include "engine/objects/Action.h"
#include "engine/objects/Scene.h"

/// Whether a scene replaces the open ones or joins them.
enum class LoadSceneMode : std::int32_t
{
    Single = 0,
    Additive = 1
};
ENUMERATION(LoadSceneMode)

namespace AssetManagement
{

/// Loads one asset or scene with all bundles that it needs, and hands the asset out. It keeps no bundle loaded: only
/// what is taken from it does.
class AssetInternalLoader : public AssetLoader
{
    REGISTERED(AssetInternalLoader)

public:
    /// A loader of this name is over from the start, in place of one for a missing asset.
    static constexpr const char* NonExist = "Non-existe";

    /// The manager's; none when there is no such asset.
    static AssetInternalLoader* Get(const std::string& assetName, const Class& type);

    explicit AssetInternalLoader(std::string assetName, const Class* assetType = &ClassOf<Object>());
    ~AssetInternalLoader() override;

    float GetProgress() override;
    void Update() override;
    bool IsDone() override;
    std::string Error() const override { return m_Error; }
    /// The bundle's path.
    const std::string& ToString() const { return m_AssetBundleName; }

    const std::string& assetName() const { return m_AssetName; }
    /// Whether it also does for who wants that kind. A preload that has not begun is made to.
    bool Serve(const Class& kind);
    AssetManagement::XAssetBundle* XAssetBundle() const { return m_XAssetBundle; }
    /// The request for the asset or the scene, once there is one.
    Waitable* asyncOperation() const;

    // Each gives a reference, to be given back with `AssetCache::DestroyAsset`. None when there is no such asset.
    Object* GetRawObject(const Class& kind)
    {
        return OfKind(GetRawObject(), kind) ? TakeRawObject(true) : nullptr;
    }
    template <class T>
    T* GetRawObject()
    {
        return static_cast<T*>(GetRawObject(ClassOf<T>()));
    }
    /// A copy of a template, or else the asset itself.
    virtual Object* Instantiate(Transform* parent = nullptr);
    template <class T>
    T* Instantiate(Transform* parent = nullptr)
    {
        return static_cast<T*>(OfKind(GetRawObject(), ClassOf<T>()) ? Instantiate(parent) : nullptr);
    }
    /// Makes the asset known to the cache, without a reference.
    template <class T>
    T* GetRawObjectNotRef()
    {
        return static_cast<T*>(OfKind(TakeRawObject(false), ClassOf<T>()));
    }

    // What is still to be downloaded for it, as of the first question.
    const std::vector<std::string>& downloadFiles();
    std::int32_t GetNeedDownloadFileCount() { return static_cast<std::int32_t>(downloadFiles().size()); }
    std::int32_t GetDownloadReceivedFileCount();
    std::int64_t GetDownloadTotalBytesSize();
    std::int64_t GetDownloadReceivedBytesSize(); ///< never falls
    std::int64_t GetTotalBytes();
    std::string GetCurDownloadFile();
    std::int32_t GetSecondByte();
    bool IsDownloading();
    std::string GetDownLoaderInfo() const;
    std::string GetDownLoaderSizeInfo() const;

    Action<float> onProgress;
    Action<AssetInternalLoader*> onComplete;
    Ref<Object> syncAsset; ///< an asset from elsewhere, in place of the bundle's
    bool IsEditor = false;
    bool isPreLoad = false;
    bool isSceneLoad = false; ///< for callers; the bundle's kind decides
    LoadSceneMode loadSceneMode = LoadSceneMode::Single;
    float startloadTime = 0; ///< real time

protected:
    /// Without a reference.
    virtual Object* GetRawObject() const;

private:
    static Object* OfKind(Object* object, const Class& kind);
    Object* TakeRawObject(bool addRef);
    void RequestBundle();
    void RequestAsset();
    /// The request is over.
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
    bool m_IsMarked = false; ///< the bundle knows that something is being loaded out of it
    bool m_IsDownload = false;
    std::int64_t m_TotalByteSize = -1;
    std::int64_t m_TotalDownloadByteSize = -1;
    std::int64_t m_LastDownloadSize = 0;
    std::vector<std::string> m_DownloadFiles; ///< stays in place: scripts may hold a view of it
    bool m_HasDownloadFiles = false;
    double m_Stopwatch; ///< real time of its making
};

} // namespace AssetManagement
