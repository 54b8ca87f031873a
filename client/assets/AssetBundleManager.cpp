/*
 * Loads asset bundles together with their dependencies and unloads them when nothing needs them
 * any more. LoadAssetBundle records the requested bundle as a root, counts its dependencies and
 * starts loaders. Update drives those loaders, and Finish files each result as a loaded bundle or
 * as a failure with a retry time. Callers poll through GetTryXAssetBundle, which starts nothing
 * itself. LateUpdate walks the loaded bundles, gives an unused one its unload time and removes it
 * when that has come. Loading and unloading share the reference counts and the map of roots, so a
 * change to one side has to be matched on the other.
 */
#include "client/assets/AssetBundleManager.h"

#include "client/assets/AssetCache.h"
#include "client/assets/AssetManager.h"
#include "client/core/AssetDefine.h"
#include "client/core/XUtility.h"
#include "engine/assets/AssetNames.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"

using namespace AssetManagement;

REGISTER(AssetBundleManager, Component) {}

void AssetBundleManager::OnCreate()
{
    if (!m_Instance) // scripts may make more of them
        m_Instance = this;
    // WriteLog adds to the log under the same switch, so it is emptied here to begin anew.
    if (testlog)
        XLogger::ClearRecordLog(LogFile());
}

std::string AssetBundleManager::LogFile()
{
    return AssetDefine::ExternalSDCardsPath() + logsPath;
}

std::int32_t AssetBundleManager::MaxLoadCount() const
{
    return AssetManager::Instance()->options().GetAssetBundleLoadMaxNum();
}

const AssetBundleManager::Names* AssetBundleManager::dontUnloadList() const
{
    return AssetManager::Instance()->options().GetDontUnloadList();
}

XAssetBundle* AssetBundleManager::FindLoaded(const std::string& assetBundleName) const
{
    auto at = m_XAssetBundleMap.find(assetBundleName);
    return at == m_XAssetBundleMap.end() ? nullptr : at->second.get();
}

// The answer of the options is kept after the first request. Callers hold the returned reference
// while nested calls add further entries; that works because an unordered_map does not move its
// elements when it grows, and entries are not erased.
const AssetBundleManager::Names& AssetBundleManager::GetDependence(const std::string& assetBundleName) const
{
    auto at = m_Dependence.find(assetBundleName);
    if (at == m_Dependence.end())
        at = m_Dependence
                 .emplace(assetBundleName,
                          AssetManager::Instance()->options().GetAssetBundleDependence(assetBundleName))
                 .first;
    return at->second;
}

// Looks the name up without the index operator, so that asking does not add an entry.
std::int32_t AssetBundleManager::GetReferenceCount(const std::string& assetBundleName) const
{
    auto at = m_XAssetBundleRefCountMap.find(assetBundleName);
    return at == m_XAssetBundleRefCountMap.end() ? 0 : at->second;
}

AssetBundleManager::AssetBundleLoadInfo&
AssetBundleManager::GetAssetBundleLoadInfo(const std::string& assetBundleName)
{
    AssetBundleLoadInfo& info = m_XAssetBundleLoadInfos[assetBundleName];
    if (info.assetBundleName.empty())
        info.assetBundleName = assetBundleName;
    return info;
}

// Safe to repeat for the same root: its name is listed once per dependency, and a loader that
// already exists is not made again. A failed bundle gets a new attempt only through another call
// of this method.
void AssetBundleManager::LoadAssetBundle(const std::string& assetBundleName)
{
    const Names& needed = GetDependence(assetBundleName);
    m_LoadRootBundleNames.insert(assetBundleName);
    for (const std::string& name : needed)
    {
        Names& roots = m_LoadReverseRefMap[name];
        if (std::find(roots.begin(), roots.end(), assetBundleName) == roots.end())
            roots.push_back(assetBundleName);
    }
    // A bundle may have been loaded as the dependency of another root, which does not request its
    // own dependencies. Those still missing are started and counted here; those already loaded are
    // held by their entry in m_LoadReverseRefMap.
    if (FindLoaded(assetBundleName))
    {
        for (const std::string& name : needed)
            if (!m_AssetLoading.ContainsKey(name) && !m_Error.contains(name) && !FindLoaded(name))
                LoadAssetBundleInternal(name, assetBundleName);
    }
    else if (LoadAssetBundleInternal(assetBundleName, assetBundleName))
    {
        // Tells NoteFailure that the counts raised by the next loop belong to this loader and have
        // to be taken back if it fails.
        m_AssetLoading[assetBundleName]->hasCounted = true;
        for (const std::string& name : needed)
            LoadAssetBundleInternal(name, assetBundleName);
    }
    // Counted since the first attempt.
    for (const std::string& name : needed)
        if (m_Error.contains(name) && !m_AssetLoading.ContainsKey(name))
            StartLoader(name);
}

// Counts one more user and starts a loader if the bundle is neither loaded nor loading. A root
// passes itself as parent and adds nothing to its own count; a dependency adds one on each call,
// even when no loader is needed.
bool AssetBundleManager::LoadAssetBundleInternal(const std::string& assetBundleName,
                                                 const std::string& parent)
{
    if (assetBundleName.empty())
        return false;
    const bool isRoot = assetBundleName == parent;
    const std::int32_t count = m_XAssetBundleRefCountMap[assetBundleName] += isRoot ? 0 : 1;
    if (XAssetBundle* loaded = FindLoaded(assetBundleName))
    {
        if (!loaded->Bundle)
            XLogger::WARNING_Format(
                "AssetBundleManager::LoadAssetBundleInternal m_XAssetBundleMap Bundle is null "
                "assetBundleName:{0}",
                assetBundleName);
        // Cancels an unload time that has begun; otherwise LateUpdate could remove the bundle just
        // after it was requested again.
        loaded->BeginDestoryTime = -1;
        return false;
    }
    WriteLog(isRoot ? "Load:{0} {1}" : "              Load:{0} {1}", assetBundleName, count);
    if (m_AssetLoading.ContainsKey(assetBundleName))
        return false;
    StartLoader(assetBundleName);
    return true;
}

void AssetBundleManager::StartLoader(const std::string& assetBundleName)
{
    // After a failure the loader is made at once but waits for the retry time, so the bundle
    // counts as pending during the pause.
    const auto loader = New<AssetBundleLoader>(assetBundleName);
    if (const auto failed = m_Error.find(assetBundleName); failed != m_Error.end())
        loader->notBefore = failed->second.retryTime;
    m_AssetLoading.Add(assetBundleName, loader);
    m_SortTag = true;
}

// Only failures later than `since` count. For a caller that began to wait at 10, one at 9.5 is
// ignored and one at 12 is found.
const AssetBundleManager::Failure* AssetBundleManager::FindFailure(const std::string& assetBundleName,
                                                                   double since) const
{
    const auto failed = m_Error.find(assetBundleName);
    return failed != m_Error.end() && failed->second.time > since ? &failed->second : nullptr;
}

// The unload time is cancelled even if null is returned because a dependency is pending, so a
// bundle does not vanish while its caller waits for the rest. A null with an empty error means
// that it is not ready, or was not requested.
XAssetBundle* AssetBundleManager::GetTryXAssetBundle(const std::string& assetBundleName, std::string& error,
                                                     double since)
{
    XAssetBundle* loaded = FindLoaded(assetBundleName);
    if (loaded)
        loaded->BeginDestoryTime = -1;
    return ExamineAssetBundle(assetBundleName, error, since) ? loaded : nullptr;
}

// True says only that nothing is pending or failed: a bundle that nobody requested passes too. An
// empty name gives false without an error, while empty names among the dependencies are skipped.
bool AssetBundleManager::ExamineAssetBundle(const std::string& assetBundleName, std::string& error,
                                            double since) const
{
    error.clear();
    if (assetBundleName.empty())
        return false;
    // Also while a later request tries again: this one has to be notified of its failure.
    if (const Failure* failed = FindFailure(assetBundleName, since))
    {
        error = failed->error;
        return false;
    }
    if (m_AssetLoading.ContainsKey(assetBundleName))
        return false;
    for (const std::string& name : GetDependence(assetBundleName))
    {
        if (name.empty())
            continue;
        if (const Failure* failed = FindFailure(name, since))
        {
            error = Format("dependence load error: {0}  des={1}", name, failed->error);
            return false;
        }
        if (m_AssetLoading.ContainsKey(name))
            return false;
    }
    return true;
}

void AssetBundleManager::Update()
{
    if (m_AssetLoading.empty())
        return;
    if (m_SortTag)
    {
        const auto AssetBundleComparer = [this](const std::string& a, const std::string& b)
        { return m_AssetLoading[a]->priority() > m_AssetLoading[b]->priority(); };
        // Loaders already reading report 65535 and so stay in front, where the limit below still
        // reaches them. The stable sort keeps equal priorities in the order of their requests.
        std::ranges::stable_sort(m_AssetLoading.mList, AssetBundleComparer);
        m_SortTag = false;
    }
    // Limits how many loaders one frame visits, finished ones included. With 3, the loop ends
    // after the third; zero or less means no limit.
    const std::int32_t most = MaxLoadCount();
    std::int32_t visited = 0;
    for (std::size_t i = 0; i < m_AssetLoading.size(); ++i)
    {
        // A handler of onLoadComplete may request more bundles and so add to m_AssetLoading during
        // this loop. The loader is therefore held by its own Ref, and the size is read anew on
        // each round.
        Ref<AssetBundleLoader> loader = m_AssetLoading.GetValue(static_cast<int>(i));
        loader->Update();
        if (loader->IsDone())
        {
            m_TempList.push_back(loader->assetBundleName());
            Finish(*loader);
        }
        if (most > 0 && ++visited >= most)
            break;
    }
    // Removal waits until the loop is over, so that the indices stay valid. Until then a finished
    // bundle still counts as loading, and a handler of onLoadComplete that polls for it gets null.
    m_AssetLoading.RemoveInOrder(m_TempList);
    m_TempList.clear();
}

void AssetBundleManager::Finish(AssetBundleLoader& loader)
{
    const std::string& name = loader.assetBundleName();
    Bundle* file = loader.assetBundle();
    if (!file)
        return NoteFailure(loader);
    // Success also drops the failure count, so a later failure starts again with the shortest
    // pause.
    m_Error.erase(name);
    auto bundle = New<XAssetBundle>(name, file);
    bundle->LoadDoneFrame = Clock::frameCount();
    // A bundle of scenes holds one count on itself, which keeps IsUnused false until
    // UnloadAssetBundle, which UnloadScene calls too, takes it back.
    if (file->isScenes())
        ++m_XAssetBundleRefCountMap[name];
    m_XAssetBundleMap.try_emplace(name, bundle);
    onLoadComplete.Raise(bundle);
}

void AssetBundleManager::NoteFailure(const AssetBundleLoader& loader)
{
    constexpr std::int32_t c_maxDoublings = 5;
    const std::string& name = loader.assetBundleName();
    Failure& failure = m_Error[name];
    failure.error = loader.Error();
    failure.time = Clock::realTime();
    // The pause doubles from 1 second: 1, 2, 4, 8, 16 and then 32 for every further failure. The
    // shift uses the count before it is raised, so the first failure shifts by 0.
    failure.retryTime = failure.time + (1 << std::min(failure.count++, c_maxDoublings));
    // A dependency counted once by this root goes from 1 back to 0 here and returns to 1 with the
    // next attempt. Without this, each retry would leave one count too many and hold the
    // dependency for good.
    if (loader.hasCounted) // the next attempt does it again
        for (const std::string& needed : GetDependence(name))
            --m_XAssetBundleRefCountMap[needed];
}

// Ends the request of a root and gives back its counts. Nothing is removed here: `immediately`
// only makes the unload time due, and LateUpdate removes the bundle if IsUnused agrees.
void AssetBundleManager::UnloadAssetBundle(const std::string& assetBundleName, bool immediately)
{
    const Names& needed = GetDependence(assetBundleName);
    m_LoadRootBundleNames.erase(assetBundleName);
    for (const std::string& name : needed)
        if (auto at = m_LoadReverseRefMap.find(name); at != m_LoadReverseRefMap.end())
        {
            std::erase(at->second, assetBundleName);
            // The entry has to go with its last root, because IsUnused asks only whether there is
            // one.
            if (at->second.empty())
                m_LoadReverseRefMap.erase(at);
        }
    // One that is long gone must not owe a count: its next use would not hold it.
    if (!FindLoaded(assetBundleName) && !m_AssetLoading.ContainsKey(assetBundleName))
        return;
    if (UnloadAssetBundleInternal(assetBundleName, immediately))
        for (const std::string& name : needed)
            UnloadAssetBundleInternal(name, immediately);
}

bool AssetBundleManager::UnloadAssetBundleInternal(const std::string& assetBundleName, bool immediately)
{
    const std::int32_t count = --m_XAssetBundleRefCountMap[assetBundleName];
    XAssetBundle* loaded = FindLoaded(assetBundleName);
    if (!loaded)
        return false;
    // The cast cuts off the fraction, so 12.7 becomes 12, a moment that has already come.
    if (immediately && count <= 0)
        loaded->BeginDestoryTime = static_cast<std::int32_t>(Clock::gameTime());
    WriteLog("          UnloadAssetBundleInternal: {0} {1}", assetBundleName, count);
    return true;
}

// Removes the bundle whatever its counts or users are, but leaves the objects loaded from it and
// the counts of its dependencies. True means that it was loaded, even if it stays because its
// DestoryTime is -1.
bool AssetBundleManager::UnloadAssetBundleWithoutDependence(const std::string& assetBundleName)
{
    Ref<XAssetBundle> loaded = FindLoaded(assetBundleName);
    if (!loaded)
        return false;
    if (loaded->DestoryTime != -1)
    {
        const std::string name = assetBundleName; // it may be the bundle's own
        Remove(loaded, false);
        // A leftover count would carry over to the next load of the same name.
        m_XAssetBundleRefCountMap.erase(name);
    }
    return true;
}

// Counts are compared with <= 0 because a root that is loaded at 0 is lowered to -1 when it is
// unloaded. The map of roots is asked as well, since it holds dependencies whatever their count.
// Being a root does not itself keep a bundle; UnloadWhenDue ends that role.
bool AssetBundleManager::IsUnused(const std::string& assetBundleName, const XAssetBundle& bundle) const
{
    return !bundle.IsAssetLoading() && bundle.DestoryTime != -1 && bundle.RawReferenceCount <= 0 &&
           GetReferenceCount(assetBundleName) <= 0 && !m_LoadReverseRefMap.contains(assetBundleName);
}

void AssetBundleManager::LateUpdate()
{
    AssetCache::GiveBackEnded();
    CheckUnloadUnusedAssetBundle();
}

void AssetBundleManager::CheckUnloadUnusedAssetBundle()
{
    // Thousands may be held for long: a frame looks at some of them, and the next frame goes on from there.
    constexpr std::size_t c_bucketsAFrame = 512;
    // If there are no buckets, `left` starts at 0 and the division by zero below is not reached.
    // With 1500 buckets, a full round takes three frames.
    const std::size_t buckets = m_XAssetBundleMap.bucket_count();
    for (std::size_t left = std::min(c_bucketsAFrame, buckets); left > 0; --left)
    {
        // The remainder also brings the position back into range when the number of buckets has
        // changed since the last frame.
        m_NextBucket = (m_NextBucket + 1) % buckets;
        // The loop must stop once UnloadWhenDue returns true, because the entry under the iterator
        // may have been erased. Bundles left in that bucket wait for the next round.
        for (auto at = m_XAssetBundleMap.begin(m_NextBucket); at != m_XAssetBundleMap.end(m_NextBucket); ++at)
            if (IsUnused(at->first, *at->second) && UnloadWhenDue(at->second))
                return;
    }
}

// An unused bundle passes here at least twice: first with -1, when AssetCache examines it, and
// later when its time has come. False lets the search go on to other bundles in the same frame.
bool AssetBundleManager::UnloadWhenDue(Ref<XAssetBundle> bundle)
{
    if (bundle->BeginDestoryTime == -1)
        AssetCache::CheckAssetBundleRawObjectRef(*bundle);
    else if (!Clock::HasCome(bundle->BeginDestoryTime))
        return false;
    else
    {
        WriteLog("UnLoad: {0}", bundle->BundleName);
        // A root has to give up its dependencies before it goes; otherwise their counts and
        // entries in the map of roots would keep them loaded.
        if (m_LoadRootBundleNames.contains(bundle->BundleName))
            UnloadAssetBundle(bundle->BundleName, true);
        Remove(bundle, true);
    }
    return true;
}

// The bundle is taken by value because erasing its entry drops the map's reference, while UnLoad
// still needs the object.
void AssetBundleManager::Remove(Ref<XAssetBundle> bundle, bool withObjects)
{
    AssetCache::UnloadCacheByAssetBudnle(*bundle);
    m_XAssetBundleMap.erase(bundle->BundleName);
    bundle->UnLoad(withObjects);
}

// Works at once, without an unload time. The scene bundle goes whoever still uses it, its
// dependencies only if IsUnused allows it. The request has to be ended first, or its entries in
// the map of roots would hold them all.
void AssetBundleManager::UnloadScene(const std::string& assetBundleName)
{
    if (assetBundleName.empty())
        return;
    UnloadAssetBundle(assetBundleName, true);
    const Names& needed = GetDependence(assetBundleName);
    if (XAssetBundle* loaded = FindLoaded(assetBundleName))
        Remove(loaded, true);
    for (const std::string& name : needed)
        if (XAssetBundle* loaded = FindLoaded(name); loaded && IsUnused(name, *loaded))
            Remove(loaded, true);
}

std::string AssetBundleManager::ScenePath(const Bundle& bundle, std::string_view fileName)
{
    const std::vector<std::string> paths = bundle.scenePaths();
    // The name must include the extension: "town.scene" matches "maps/Town.scene", but "town" does
    // not. For a path without a slash, npos + 1 wraps to 0 and the whole path is compared.
    const auto isWanted = [name = LowerCase(fileName)](const std::string& path)
    { return LowerCase(path).substr(path.rfind('/') + 1) == name; };
    const auto found = std::find_if(paths.begin(), paths.end(), isWanted);
    return found != paths.end() ? *found : paths.empty() ? "" : paths.front();
}

bool AssetBundleManager::HasOtherScene(const std::string& assetBundleName, const std::string& sceneName) const
{
    const XAssetBundle* loaded = FindLoaded(assetBundleName);
    if (!loaded || !loaded->Bundle)
        return false;
    const std::vector<std::string> paths = loaded->Bundle->scenePaths();
    // If no scene has that name, ScenePath gives the first one, which is then the one left out of
    // the search.
    const std::string own = ScenePath(*loaded->Bundle, sceneName);
    return std::any_of(paths.begin(), paths.end(),
                       [&](const std::string& path) { return path != own && Scenes::Find(path); });
}

float AssetBundleManager::GetAssetBundleProgress(const std::string& assetBundleName) const
{
    if (const Ref<AssetBundleLoader>* loader = m_AssetLoading.TryGet(assetBundleName))
        return (*loader)->GetProgress();
    // A failed bundle counts as complete, so that a progress display does not stop short because
    // of it. One that was not requested gives 0.
    return FindLoaded(assetBundleName) || m_Error.contains(assetBundleName) ? 1.0f : 0.0f;
}

float AssetBundleManager::GetAssetBundleAllDependenceProgress(const std::string& assetBundleName) const
{
    if (assetBundleName.empty())
        return 0;
    const Names& needed = GetDependence(assetBundleName);
    float sum = GetAssetBundleProgress(assetBundleName);
    for (const std::string& name : needed)
        sum += GetAssetBundleProgress(name);
    // Each bundle weighs the same, whatever its size: one at 0.5 with three loaded dependencies
    // gives 3.5 / 4 = 0.875. The added 1 stands for the bundle itself and keeps the divisor above
    // zero.
    return std::clamp(sum / static_cast<float>(needed.size() + 1), 0.0f, 1.0f);
}

// The inner calls leave `dep` false, so just the names listed by GetDependence are added, not
// their dependencies in turn.
std::int64_t AssetBundleManager::GetAssetBundleSize(const std::string& assetBundleName, bool dep) const
{
    std::int64_t size = AssetManager::Instance()->options().GetAssetBundleByteSize(assetBundleName);
    if (dep)
        for (const std::string& name : GetDependence(assetBundleName))
            size += GetAssetBundleSize(name);
    return size;
}

// Loaded and failed bundles count with their full size, in line with GetAssetBundleProgress, so
// the sum can reach that of GetAssetBundleSize.
std::int64_t AssetBundleManager::GetAssetBundleReceivedBytes(const std::string& assetBundleName,
                                                             bool dep) const
{
    std::int64_t size = 0;
    if (const Ref<AssetBundleLoader>* loader = m_AssetLoading.TryGet(assetBundleName))
        size = (*loader)->GetDownloadReceivedBytes();
    else if (FindLoaded(assetBundleName) || m_Error.contains(assetBundleName))
        size = GetAssetBundleSize(assetBundleName);
    if (dep)
        for (const std::string& name : GetDependence(assetBundleName))
            size += GetAssetBundleReceivedBytes(name);
    return size;
}

bool AssetBundleManager::IsDownloading(const std::string& assetBundleName, bool dep) const
{
    if (dep)
    {
        const Names& needed = GetDependence(assetBundleName);
        return std::any_of(needed.begin(), needed.end(),
                           [&](const std::string& name) { return IsDownloading(name); });
    }
    const Ref<AssetBundleLoader>* loader = m_AssetLoading.TryGet(assetBundleName);
    return loader && (*loader)->isDownloaderType();
}

std::string AssetBundleManager::GetDownloadInfoToString(const std::string& assetBundleName) const
{
    std::string text;
    auto add = [&](const std::string& name)
    {
        // Bundles being downloaded are set in green by a colour tag, so the text needs a display
        // that understands rich text.
        text += Format(IsDownloading(name) ? "{0}  <color=#00ff00>{1}</color>\n" : "{0}  {1}\n",
                       GetAssetBundleProgress(name), name);
    };
    add(assetBundleName);
    for (const std::string& name : GetDependence(assetBundleName))
        add(name);
    return text;
}

std::string AssetBundleManager::GetDownloadSizeInfoToString(const std::string& assetBundleName) const
{
    std::string text;
    auto add = [&](const std::string& name)
    {
        const bool isDownloading = IsDownloading(name);
        const std::int64_t size = GetAssetBundleSize(name);
        // Received bytes are shown only during a download; any other bundle has its full size on
        // both sides.
        text += Format(isDownloading ? "{0} / {1}  <color=#00ff00>{2}</color>\n" : "{0} / {1}  {2}\n",
                       XUtility::FormatBytes(isDownloading ? GetAssetBundleReceivedBytes(name) : size),
                       XUtility::FormatBytes(size), name);
    };
    add(assetBundleName);
    for (const std::string& name : GetDependence(assetBundleName))
        add(name);
    return text;
}
