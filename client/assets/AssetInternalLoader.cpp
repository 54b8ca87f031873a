/*
 * Loads an asset or scene in two stages: first its bundle with the dependencies, then the object
 * inside. Update drives this: it requests the bundle once, polls until it is there, and then
 * starts the asset or scene request. An error text ends the loading at any stage. The bundle is
 * marked as loading while the request runs, and IsDone clears the mark through Finish when it
 * first sees the request done. The asset is handed out through AssetCache, while the download
 * figures come from a list of missing bundles collected on demand.
 */
#include "client/assets/AssetInternalLoader.h"

#include "client/assets/AssetBundleManager.h"
#include "client/assets/AssetCache.h"
#include "client/assets/AssetManager.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace AssetManagement;

REGISTER_ENUM(LoadSceneMode)
{
    c.Value("Single", LoadSceneMode::Single);
    c.Value("Additive", LoadSceneMode::Additive);
}

REGISTER(AssetInternalLoader, AssetLoader)
{
    using Loader = AssetInternalLoader;
    // Default arguments are not part of a constructor's signature, so the short form is registered
    // separately.
    c.Constructor<std::string>();
    c.Constructor<std::string, const Class*>();
    c.Operation<&Loader::Get>("Get");
    c.Operation<&Loader::Update>("Update");
    c.Operation<&Loader::IsDone>("IsDone");
    c.Operation<&Loader::GetProgress>("GetProgress");
    c.Operation<&Loader::IsDownloading>("IsDownloading");
    c.Operation<&Loader::GetTotalBytes>("GetTotalBytes");
    c.Operation<&Loader::GetDownloadTotalBytesSize>("GetDownloadTotalBytesSize");
    c.Operation<&Loader::GetDownloadReceivedBytesSize>("GetDownloadReceivedBytesSize");
    c.Operation<&Loader::GetNeedDownloadFileCount>("GetNeedDownloadFileCount");
    c.Operation<&Loader::GetDownloadReceivedFileCount>("GetDownloadReceivedFileCount");
    c.Operation<&Loader::GetCurDownloadFile>("GetCurDownloadFile");
    c.Operation<&Loader::GetSecondByte>("GetSecondByte");
    c.Operation<&Loader::GetDownLoaderInfo>("GetDownLoaderInfo");
    c.Operation<&Loader::GetDownLoaderSizeInfo>("GetDownLoaderSizeInfo");
    // The lambda selects the untyped overload, since Instantiate is also a template.
    c.Operation<[](Loader& loader, Transform* parent) { return loader.Instantiate(parent); }>("Instantiate",
                                                                                              {nullptr});
    c.Operation<&Loader::ToString>("ToString");
    c.Property<&Loader::Error>("Error");
    c.Property<&Loader::XAssetBundle>("XAssetBundle");
    c.Property<&Loader::assetName>("assetName");
    c.Property<&Loader::asyncOperation>("asyncOperation");
    c.Property<&Loader::downloadFiles>("downloadFiles");
    c.Field<&Loader::IsEditor>("IsEditor", Marks::ReadWrite);
    c.Field<&Loader::isPreLoad>("isPreLoad", Marks::ReadWrite);
    c.Field<&Loader::isSceneLoad>("isSceneLoad", Marks::ReadWrite);
    c.Field<&Loader::loadSceneMode>("loadSceneMode", Marks::ReadWrite);
    c.Callback<&Loader::onComplete>("onComplete");
    c.Callback<&Loader::onProgress>("onProgress");
    c.Field<&Loader::startloadTime>("startloadTime", Marks::ReadWrite);
    c.Field<&Loader::syncAsset>("syncAsset", Marks::ReadWrite);
}

// Goes through the manager so that requests for the same asset share a loader while it is loading.
AssetInternalLoader* AssetInternalLoader::Get(const std::string& assetName, const Class& type)
{
    return AssetManager::Instance()->LoadBundleAsset(assetName, type);
}

// The bundle lookup uses the member because the argument has been moved from by then; this relies
// on m_AssetName being declared first. The manager must be initialized, or options() throws.
AssetInternalLoader::AssetInternalLoader(std::string assetName, const Class* assetType)
    : m_AssetName(std::move(assetName))
    , m_AssetBundleName(AssetManager::Instance()->options().GetAssetBundleName(m_AssetName))
    , m_AssetType(assetType ? assetType : &ClassOf<Object>())
    , m_Stopwatch(Clock::realTime())
{
    if (m_AssetName == NonExist)
        m_Error = NonExist;
}

AssetInternalLoader::~AssetInternalLoader()
{
    // One that a script made and dropped half-way must not keep its bundle for good.
    if (m_IsMarked)
        m_XAssetBundle->setIsAssetLoading(false);
}

// A preload for Object that is asked for a texture before its request is made becomes a texture
// loader. After the request it refuses, since Object is not a texture, and the manager then makes
// a second loader. Scene loads accept any type.
bool AssetInternalLoader::Serve(const Class& kind)
{
    if (isPreLoad && !asyncOperation() && kind.Is(*m_AssetType))
        m_AssetType = &kind;
    return isSceneLoad || m_AssetType->Is(kind);
}

Waitable* AssetInternalLoader::asyncOperation() const
{
    if (m_AssetRequest)
        return m_AssetRequest;
    return m_SceneOperation;
}

void AssetInternalLoader::Update()
{
    // The list is dropped when loading ends, so a later downloadFiles() call looks again at what
    // is still missing.
    if (m_HasDownloadFiles && IsDone())
    {
        m_DownloadFiles.clear();
        m_HasDownloadFiles = false;
    }
    if (asyncOperation())
    {
        m_IsDone = m_AssetRequest ? m_AssetRequest->done() : m_SceneOperation->done();
        // Nobody may ever fetch a preloaded asset, so it is registered with the cache here,
        // without a reference.
        if (m_IsDone && isPreLoad)
            GetRawObjectNotRef<Object>();
        return;
    }
    if (m_IsDone)
        return;
    if (!m_ABLoading)
        RequestBundle();
    // Comes after RequestBundle, which sets an error when no bundle contains the asset.
    if (!m_Error.empty())
    {
        m_IsDone = true;
        return;
    }
    // Asked again in each update until it returns the bundle; null means that the loader has to
    // wait or has failed.
    m_XAssetBundle =
        AssetBundleManager::Instance()->GetTryXAssetBundle(m_AssetBundleName, m_Error, m_Stopwatch);
    if (m_XAssetBundle)
        RequestAsset();
}

void AssetInternalLoader::RequestBundle()
{
    m_ABLoading = true;
    // Restarts the running maximum that GetDownloadReceivedBytesSize keeps.
    m_LastDownloadSize = 0;
    m_AssetBundleName = AssetManager::Instance()->options().GetAssetBundleName(m_AssetName);
    AssetBundleManager::WriteLog("LoadAsset:{0}", m_AssetName);
    if (!m_AssetBundleName.empty())
        return AssetBundleManager::Instance()->LoadAssetBundle(m_AssetBundleName);
    m_Error = "AssetInternalLoader::Update  m_AssetBundleName IsNullOrEmpty " + m_AssetName;
    XLogger::WARNING_Format("<color=red>AssetInternalLoader::Update  m_AssetBundleName IsNullOrEmpty "
                            "<color=yellow>{0}</color>  资源没有! </color>",
                            m_AssetName);
}

void AssetInternalLoader::RequestAsset()
{
    Bundle* bundle = m_XAssetBundle->Bundle;
    if (bundle && bundle->isScenes())
    {
        // Preloading a scene ends with its bundle, because a scene request would open the scene.
        if (isPreLoad)
        {
            m_IsDone = true;
            return;
        }
        m_SceneOperation = Scenes::Load(AssetBundleManager::ScenePath(*bundle, m_AssetName),
                                        loadSceneMode == LoadSceneMode::Additive);
    }
    else if (bundle && bundle->Contains(m_AssetName))
        m_AssetRequest = bundle->LoadAsync(m_AssetName, *m_AssetType);
    else
        m_Error = "XAssetBundle Contains false name=" + m_AssetName;
    // The mark is set only together with a request, so m_IsMarked implies that both the bundle and
    // the request exist. Finish and the destructor rely on this.
    if (asyncOperation())
    {
        m_IsMarked = true;
        m_XAssetBundle->setIsAssetLoading(true);
    }
    // Taken after the wait for the bundle, so the load time in Finish covers the asset request
    // alone.
    startloadTime = static_cast<float>(Clock::realTime());
}

// Not a plain query: the call that first finds the request done also runs Finish. Without a
// request, a loaded bundle of scenes is enough.
bool AssetInternalLoader::IsDone()
{
    if (!m_Error.empty())
        return true;
    if (!asyncOperation())
        return m_IsDone || (m_XAssetBundle && m_XAssetBundle->Bundle && m_XAssetBundle->Bundle->isScenes());
    const bool isDone = m_AssetRequest ? m_AssetRequest->done() : m_SceneOperation->done();
    if (isDone && m_IsMarked)
        Finish();
    return isDone;
}

// Clearing the mark first makes this run once per request. A missing asset is only logged: Error
// stays empty, so callers must still check the object for null.
void AssetInternalLoader::Finish()
{
    m_IsMarked = false;
    m_XAssetBundle->setIsAssetLoading(false);
    if (m_SceneOperation)
        m_Error = m_SceneOperation->error();
    else if (!m_AssetRequest->asset())
        XLogger::WARNING_Format("\"{0}\" is not an asset of the kind {1}", m_AssetName, m_AssetType->name());
    auto& profile = AssetManager::Instance()->GetProfilerInfo(m_AssetName);
    // The first measured load of an asset is kept; later loads leave its figures alone.
    if (profile.loadTime > 0)
        return;
    const auto& info = AssetBundleManager::Instance()->GetAssetBundleLoadInfo(m_AssetBundleName);
    profile.loadTime = static_cast<float>(Clock::realTime()) - startloadTime;
    profile.abloadTime = info.loadTime;
    profile.downloadTime = info.downloadTime;
}

// Bundles and request count half each. Bundles at 1 with a request at 0.5 give 0.75; bundles at
// 0.6 with no request yet give 0.3.
float AssetInternalLoader::GetProgress()
{
    if (IsDone())
        return 1;
    float progress = AssetBundleManager::Instance()->GetAssetBundleAllDependenceProgress(m_AssetBundleName);
    if (m_AssetRequest)
        progress += m_AssetRequest->progress();
    else if (m_SceneOperation)
        progress += m_SceneOperation->progress();
    return std::clamp(progress * 0.5f, 0.0f, 1.0f);
}

// Tries the cache, then syncAsset, then the request's own result. Null when none of them has
// anything.
Object* AssetInternalLoader::GetRawObject() const
{
    // An image may be held as a texture while this loader brings the sprite.
    if (Object* cached = AssetCache::GetCacheRawObject(m_AssetName); OfKind(cached, *m_AssetType))
        return cached;
    if (syncAsset)
        return syncAsset;
    return m_XAssetBundle && m_AssetRequest ? m_AssetRequest->asset() : nullptr;
}

// Accepts null. The typed getters depend on this check for their static_cast to be valid.
Object* AssetInternalLoader::OfKind(Object* object, const Class& kind)
{
    return object && object->classRecord().Is(kind) ? object : nullptr;
}

// Callers get the object that the cache returns, not the raw one.
Object* AssetInternalLoader::TakeRawObject(bool addRef)
{
    Object* raw = GetRawObject();
    if (!raw)
        return nullptr;
    return addRef ? AssetCache::AddRawObject(m_XAssetBundle, raw, m_AssetName)
                  : AssetCache::AddRawObjectNotRef(m_XAssetBundle, raw, m_AssetName);
}

Object* AssetInternalLoader::Instantiate(Transform* parent)
{
    Object* raw = GetRawObject();
    if (!raw)
        return nullptr;
    const double start = Clock::realTime();
    Object* made = AssetCache::InstantiateObject(m_XAssetBundle, raw, m_AssetName, parent);
    auto& profile = AssetManager::Instance()->GetProfilerInfo(m_AssetName);
    // Only the first creation is timed.
    if (profile.createTime <= 0)
        profile.createTime = static_cast<float>(Clock::realTime() - start);
    return made;
}

const std::vector<std::string>& AssetInternalLoader::downloadFiles()
{
    // A flag rather than a test for emptiness, since an empty list is a valid result and
    // collecting it checks files.
    if (!std::exchange(m_HasDownloadFiles, true))
        AssetManager::Instance()->GetNeedDownloadAssetBundle(m_AssetBundleName, m_DownloadFiles);
    return m_DownloadFiles;
}

std::int32_t AssetInternalLoader::GetDownloadReceivedFileCount()
{
    const std::vector<std::string>& files = downloadFiles();
    return static_cast<std::int32_t>(std::count_if(
        files.begin(), files.end(),
        [](const std::string& name) { return !AssetManager::Instance()->IsNeedDownloadAssetBundle(name); }));
}

// The initial -1 means not yet summed. The total is then kept, even after Update has dropped the
// list.
std::int64_t AssetInternalLoader::GetDownloadTotalBytesSize()
{
    if (m_TotalDownloadByteSize < 0)
    {
        m_TotalDownloadByteSize = 0;
        for (const std::string& name : downloadFiles())
            m_TotalDownloadByteSize += AssetBundleManager::Instance()->GetAssetBundleSize(name);
    }
    return m_TotalDownloadByteSize;
}

// A list collected anew lacks the bundles that have arrived, so the sum can fall. If it was 800
// and is now 500, 800 is returned.
std::int64_t AssetInternalLoader::GetDownloadReceivedBytesSize()
{
    std::int64_t sum = 0;
    for (const std::string& name : downloadFiles())
        sum += AssetBundleManager::Instance()->GetAssetBundleReceivedBytes(name);
    return m_LastDownloadSize = std::max(m_LastDownloadSize, sum);
}

std::int64_t AssetInternalLoader::GetTotalBytes()
{
    if (m_TotalByteSize < 0)
        m_TotalByteSize = AssetBundleManager::Instance()->GetAssetBundleSize(m_AssetBundleName, true);
    return m_TotalByteSize;
}

std::string AssetInternalLoader::GetCurDownloadFile()
{
    for (const std::string& name : downloadFiles())
        if (AssetBundleManager::Instance()->IsDownloading(name))
            return name;
    return {};
}

// An average since the loader was created, not the current speed: 3,000,000 bytes after 2 seconds
// give 1,500,000. The cap keeps the conversion to 32 bits defined, and zero elapsed time gives 0
// instead of a division by zero.
std::int32_t AssetInternalLoader::GetSecondByte()
{
    const double seconds = Clock::realTime() - m_Stopwatch;
    return seconds > 0 ? static_cast<std::int32_t>(std::min(
                             static_cast<double>(GetDownloadReceivedBytesSize()) / seconds, 2147483647.0))
                       : 0;
}

// Stays true once a download has been seen, even after it has ended. False until the bundle has
// been requested.
bool AssetInternalLoader::IsDownloading()
{
    if (!m_ABLoading || m_AssetBundleName.empty())
        return false;
    m_IsDownload = m_IsDownload || AssetBundleManager::Instance()->IsDownloading(m_AssetBundleName, true);
    return m_IsDownload;
}

std::string AssetInternalLoader::GetDownLoaderInfo() const
{
    return m_AssetBundleName.empty()
               ? ""
               : AssetBundleManager::Instance()->GetDownloadInfoToString(m_AssetBundleName);
}

std::string AssetInternalLoader::GetDownLoaderSizeInfo() const
{
    return m_AssetBundleName.empty()
               ? ""
               : AssetBundleManager::Instance()->GetDownloadSizeInfoToString(m_AssetBundleName);
}
