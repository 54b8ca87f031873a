/*
 * Finds or creates the loader for an asset, drives the loaders and tells which bundles still have
 * to be downloaded. New loaders wait in m_FrameAddLoader until the next UpdateLoading moves them
 * to m_AssetLoader. There they are updated until done, then removed, and only then are their
 * callbacks raised. Instance also creates the bundle and download managers, and Initialize has to
 * supply the options before a loader can be made.
 */
#include "client/assets/AssetManager.h"

#include "client/assets/AssetBundleManager.h"
#include "client/assets/AssetCache.h"
#include "client/assets/AssetDownloadManager.h"
#include "client/assets/AssetWanted.h"
#include "client/core/PersistentObject.h"
#include "client/core/XLogger.h"
#include "engine/io/Files.h"
#include "engine/objects/Register.h"

using namespace AssetManagement;

REGISTER(AssetManager, Component) {}

namespace
{
// An empty filter lets every bundle through; otherwise only the listed names are logged.
bool IsLogged(const std::string& bundleName)
{
    const std::vector<std::string>& filter = AssetManager::UnLogFilter;
    return AssetManager::LogEnabled &&
           (filter.empty() || std::find(filter.begin(), filter.end(), bundleName) != filter.end());
}
} // namespace

AssetManager* AssetManager::Instance()
{
    // Remembered now, because the next statement sets m_Instance.
    const bool isNew = !m_Instance;
    if (isNew)
        m_Instance = MakePersistentObject("AssetManager")->AddComponent<AssetManager>();
    if (!AssetBundleManager::Instance())
        m_Instance->AddComponent<AssetBundleManager>();
    if (!AssetDownloadManager::exists())
        m_Instance->AddComponent<AssetDownloadManager>();
    // The options are static and outlive the component, so a replacement instance only has to
    // subscribe its own handlers.
    if (isNew && isInitialized())
        m_Instance->Initialize(m_AssetLoaderOptions);
    return m_Instance;
}

void AssetManager::Initialize(Ref<AssetLoaderOptions> options)
{
    m_AssetLoaderOptions = std::move(options);
    AssetBundleManager::onLoadComplete.Add(this, &AssetManager::OnAssetBundleLoadComplete);
    AssetBundleManager::onUnLoadComplete.Add(this, &AssetManager::OnAssetBundleUnLoadComplete);
}

AssetLoaderOptions& AssetManager::options() const
{
    if (!m_AssetLoaderOptions)
        throw std::logic_error("The asset manager is not initialized");
    return *m_AssetLoaderOptions;
}

void AssetManager::OnAssetBundleLoadComplete(XAssetBundle* bundle)
{
    if (IsLogged(bundle->BundleName))
        XLogger::DEBUG_Format("<color=#7CCEFFFF>AssetManager::OnAssetBundleLoadComplete : {0}</color>",
                              bundle->BundleName);
}

void AssetManager::OnAssetBundleUnLoadComplete(XAssetBundle* bundle)
{
    if (IsLogged(bundle->BundleName))
        XLogger::DEBUG_Format("<color=#FF7CEBFF>AssetManager::OnAssetBundleUnLoadComplete : {0}</color>",
                              bundle->BundleName);
    // Counts every unloaded bundle, whether or not it is logged.
    ++unloadBundleCount;
}

// Returns null for an empty name, an unknown asset or a loose file. Only loaders still in the maps
// are shared; one that has finished is gone, so the next request creates another. A preload that
// is found becomes an ordinary load.
AssetInternalLoader* AssetManager::LoadBundleAsset(const std::string& assetName, const Class& type)
{
    if (assetName.empty())
    {
        XLogger::ERROR_Format("AssetManager::LoadBundleAsset is IsNullOrEmpty assetName={0}", assetName);
        return nullptr;
    }
    AssetLoaderOptions& options = this->options();
    options.RecordAsset(assetName);
    const std::string path = options.GetAssetPathAtName(assetName);
    if (path.empty())
    {
        XLogger::ERROR_Format(
            "AssetManager::LoadBundleAsset is IsNullOrEmpty 资源不存在 assetName={0} type={1}", assetName,
            type.name());
        return nullptr;
    }
    std::string key = path;
    const Ref<AssetInternalLoader>* found = FindLoader(key);
    // If "ui/icon.png" is already loading as another type, the key becomes "ui/icon.png (Sprite)"
    // for a sprite. The type is then part of the key, so Serve need not be asked again.
    if (found && !(*found)->Serve(type))
        found =
            FindLoader(key += Format(" ({0})", type.name())); // the same image, as a texture and as a sprite
    if (!found)
    {
        if (options.IsEditorLoad(assetName))
        {
            XLogger::ERROR_Format("不在编辑器模式使用了编辑器加载  assetPath={0}", path);
            return nullptr;
        }
        // Not added to m_AssetLoader directly, because a progress callback may get here while
        // UpdateLoading is walking that map.
        m_FrameAddLoader.Add(key, New<AssetInternalLoader>(path, &type));
        found = m_FrameAddLoader.TryGet(key);
    }
    (*found)->isPreLoad = false;
    FindsAsset(assetName);
    // The maps own the loader. UpdateLoading lets go of it after its callbacks, so anyone who
    // needs it longer must hold a reference.
    return *found;
}

// Looks among the new loaders too, or two requests in the same frame would create two. The pointer
// leads into a map, so use it before the maps change.
const Ref<AssetInternalLoader>* AssetManager::FindLoader(const std::string& key) const
{
    const Ref<AssetInternalLoader>* added = m_FrameAddLoader.TryGet(key);
    return added ? added : m_AssetLoader.TryGet(key);
}

void AssetManager::UpdateLoading()
{
    // Skips the whole pass: new loaders stay in the waiting map and running ones are not updated.
    if (isUnloadUnusedAssetsing)
        return;
    for (const std::string& key : m_FrameAddLoader.mList)
        m_AssetLoader.Add(key, m_FrameAddLoader[key]);
    m_FrameAddLoader.Clear();

    // These references keep the loaders alive between their removal from the map and the end of
    // their callbacks.
    std::vector<Ref<AssetInternalLoader>> done;
    for (const std::string& key : m_AssetLoader.mList)
    {
        Ref<AssetInternalLoader> loader = m_AssetLoader[key];
        loader->Update();
        loader->onProgress.Raise(loader->GetProgress());
        if (!loader->IsDone())
            continue;
        m_TempList.push_back(key);
        done.push_back(loader);
        if (loader->Error().empty() && !loader->XAssetBundle() && !loader->IsEditor)
            XLogger::WARNING_Format("key={0} m_XAssetBundle is null loader={1}", key, loader->ToString());
    }
    // Out of the map first: who asks for the same asset from inside a callback gets a loader of its own.
    m_AssetLoader.RemoveInOrder(m_TempList);
    m_TempList.clear();
    for (const Ref<AssetInternalLoader>& loader : done)
    {
        // Taken out of the loader before they are raised, so each runs once and a handler that
        // changes the loader's callbacks does not disturb the ones in progress.
        auto onProgress = std::exchange(loader->onProgress, {});
        auto onComplete = std::exchange(loader->onComplete, {});
        onProgress.Raise(1.0f);
        onComplete.Raise(loader);
    }
}

Object* AssetManager::GetCacheObject(const std::string& assetsName) const
{
    return AssetCache::GetCacheRawObject(assetsName);
}

std::int32_t AssetManager::GetAssetBundleSizeName(const std::string& name) const
{
    const std::string bundle = GetAssetBundleName(name);
    return bundle.empty() ? 0 : GetAssetBundleSize(bundle);
}

// The first name is the bundle itself, empty when no bundle contains the asset; its dependencies
// follow.
std::vector<std::string> AssetManager::GetAssetBundleNameRelevance(const std::string& assetName) const
{
    std::vector<std::string> names{options().GetAssetBundleName(assetName)};
    for (std::string& name : options().GetAssetBundleDependence(names[0]))
        names.push_back(std::move(name));
    return names;
}

// A saved copy is enough, and so is a current one in the package.
bool AssetManager::IsNeedDownloadAssetBundle(const std::string& assetBundleName) const
{
    return !Files::Exists(options().GetAssetDownloadSavePath(assetBundleName)) &&
           !options().GetAssetBundleIsBuildin(assetBundleName);
}

// Replaces the contents of result, with the bundle itself ahead of its dependencies.
void AssetManager::GetNeedDownloadAssetBundle(const std::string& assetBundleName,
                                              std::vector<std::string>& result) const
{
    result.clear();
    if (IsNeedDownloadAssetBundle(assetBundleName))
        result.push_back(assetBundleName);
    for (const std::string& name : options().GetAssetBundleDependence(assetBundleName))
        if (IsNeedDownloadAssetBundle(name))
            result.push_back(name);
}

void AssetManager::GetNeedDownloadAssetBundleByAssetName(const std::string& assetName,
                                                         std::vector<std::string>& result) const
{
    // Leaves result as it was, as does an asset without a bundle; it is cleared only when a bundle
    // is found.
    if (assetName.empty())
        return;
    if (std::string bundle = options().GetAssetBundleName(assetName); !bundle.empty())
        GetNeedDownloadAssetBundle(bundle, result);
}

// The name is taken by value because a coroutine can outlive the caller's string.
Ref<Routine> AssetManager::UnloadScene(std::string assetName)
{
    const std::string bundle = options().GetAssetBundleName(assetName);
    if (!AssetBundleManager::Instance()->HasOtherScene(bundle, assetName)) // else that one lets go of it
        AssetBundleManager::Instance()->UnloadScene(bundle);
    co_await UnloadUnusedAssetsCoroutine();
}

Ref<Routine> AssetManager::UnloadUnusedAssetsCoroutine()
{
    co_await NextFrame();
}

AssetManager::AssetLoadProfilerInfo& AssetManager::GetProfilerInfo(const std::string& assetName)
{
    auto at = m_AssetLoaderProfilerInfos.find(assetName);
    if (at == m_AssetLoaderProfilerInfos.end())
    {
        // The table is emptied as a whole once it has more than 2000 entries, before the new one
        // is added. References returned earlier become invalid then, so callers must not keep
        // them.
        if (m_AssetLoaderProfilerInfos.size() > 2000)
            m_AssetLoaderProfilerInfos.clear();
        at = m_AssetLoaderProfilerInfos.emplace(assetName, AssetLoadProfilerInfo{assetName}).first;
    }
    return at->second;
}
