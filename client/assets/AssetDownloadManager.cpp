/*
 * Queues downloads by path and runs a limited number of them at a time. Register puts a loader in
 * the waiting list, and Update sorts that list, promotes waiting loaders to running ones, advances
 * each and removes those that ended. m_Downloading holds the loader of each queued or running
 * path, while the key lists give the order and the running set. An aborted loader is kept aside,
 * so that a later request for its path can take it up again.
 */
#include "client/assets/AssetDownloadManager.h"

#include "client/assets/AssetBundleDownloader.h"
#include "client/assets/AssetLoaderOptions.h"
#include "client/assets/AssetManager.h"
#include "client/core/TrustedFiles.h"
#include "engine/io/Text.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

using namespace AssetManagement;

REGISTER(AssetDownloadManager, Component)
{
    using Manager = AssetDownloadManager;
    c.Constructor();
    c.Static<&Manager::LogEnabled>("LogEnabled");
    c.Static<&Manager::DefBufferSize>("DefBufferSize");
    c.Static<&Manager::UseNewDownloadQueue>("UseNewDownloadQueue");
    c.Property<&Manager::Instance>("Instance");
    c.Callback<&Manager::onProgress>("onProgress");
    c.Callback<&Manager::onComplete>("onComplete");
    c.Operation<&Manager::OnCreate>("OnCreate");
    c.Operation<&Manager::RecoverAbort>("RecoverAbort");
    c.Property<&Manager::DownloadingKeys>("DownloadingKeys");
    c.Property<&Manager::CurDownloadingKeys>("CurDownloadingKeys");
    c.Property<&Manager::Downloading>("Downloading");
    c.Property<&Manager::Aborting>("Aborting");
    c.Property<&Manager::AllError>("AllError");
    c.Property<&Manager::IsPause>("IsPause");
    c.Property<&Manager::secondByte>("secondByte");
    c.Property<&Manager::totalByteSize>("totalByteSize");
    c.Property<&Manager::downloadTotalCount>("downloadTotalCount");
    c.Property<&Manager::alreadyDownlaod>("alreadyDownlaod");
    c.Property<&Manager::MaxDownLoaderCount>("MaxDownLoaderCount");
    c.Property<&Manager::MaxLaunchDownLoaderCount>("MaxLaunchDownLoaderCount");
}

namespace
{
constexpr std::string_view c_interfaceGroup = "01/";
constexpr std::int32_t c_urgent = 9999;
} // namespace

void AssetDownloadManager::OnCreate()
{
    if (!m_Instance) // scripts may make more of them
        m_Instance = this;
    // BundleDownload starts its downloads through this hook. It gets null for a bundle that
    // IsOwnRecord accepts, and no download begins.
    BundleDownload::s_Start = [](const std::string& bundle, const std::string& md5, std::int32_t priority)
    {
        return IsOwnRecord(bundle) ? nullptr
                                   : AssetBundleDownloader::GetAssetBundle(bundle, {}, md5, md5, 0, priority);
    };
}

Ref<AssetDownloadManager> AssetDownloadManager::Instance()
{
    // Called for its side effect: it is expected to bring this manager into being, so that
    // m_Instance is set below.
    if (!exists())
        AssetManager::Instance();
    return m_Instance;
}

std::int32_t AssetDownloadManager::MaxDownLoaderCount() const
{
    return AssetManager::Instance()->options().GetDownLoaderMaxNum();
}

std::int32_t AssetDownloadManager::MaxLaunchDownLoaderCount() const
{
    return AssetManager::Instance()->options().GetLaunchDownLoaderMaxNum();
}

Ref<AssetDownloader> AssetDownloadManager::Register(const std::string& assetPath, std::int32_t priority,
                                                    Ref<AssetDownloader> (*make)())
{
    m_SortFlag |= priority > 0;
    // This creates the entry when the path is new. The reference is then filled by one of the
    // three ways below: an aborted loader, one that began ahead, or a new one.
    Ref<AssetDownloader>& loader = m_Downloading[assetPath];
    if (loader)
    {
        // The least urgent user does not hold it back.
        loader->setPriority(std::max(loader->Priority(), priority));
        return loader;
    }
    m_DownloadingKeys.push_back(assetPath);
    // Advance records an error with emplace, which does not overwrite. An old error left here
    // would hide that of the new attempt.
    m_AllError.erase(assetPath);
    if (auto aborted = m_Aborting.extract(assetPath))
    {
        loader = aborted.mapped();
        loader->Renew();
    }
    else if (auto ahead = m_Ahead.extract(assetPath))
        loader = ahead.mapped().Lock();
    // Also reached when the loader that began ahead no longer exists and Lock gave null.
    if (!loader)
        loader = make();
    loader->setPriority(priority);
    return loader;
}

Ref<AssetDownloader> AssetDownloadManager::RecoverAbort(const std::string& assetPath)
{
    // Until its listeners are notified of its end, it stays registered and cannot restart.
    if (m_Downloading.contains(assetPath))
        return nullptr;
    auto aborted = m_Aborting.extract(assetPath);
    if (!aborted)
        return nullptr;
    Ref<AssetDownloader> loader = aborted.mapped();
    m_Downloading[assetPath] = loader;
    m_DownloadingKeys.push_back(assetPath);
    // It enters the running list directly, without waiting for Promote or a free slot.
    m_CurDownloadingKeys.push_back(assetPath);
    loader->Start();
    return loader;
}

AssetDownloader* AssetDownloadManager::Find(const std::string& key) const
{
    const auto at = m_Downloading.find(key);
    return at == m_Downloading.end() ? nullptr : at->second.get();
}

void AssetDownloadManager::Abort(const std::string& assetPath, std::int32_t priority)
{
    const Ref<AssetDownloader> loader = Find(assetPath);
    // A running download is aborted whatever the priority. One that waits is withdrawn only when
    // it is no more urgent than the given priority: 5 withdraws a loader of 3 but not one of 8.
    if (loader && loader->IsLoading())
        loader->Abort();
    else if (loader && loader->Priority() <= priority)
    {
        loader->Withdraw();
        if (loader->IsAbort() &&
            std::ranges::find(m_CurDownloadingKeys, assetPath) == m_CurDownloadingKeys.end())
            m_CurDownloadingKeys.push_back(assetPath); // whose update notifies of its end
    }
}

void AssetDownloadManager::ExpectAhead(const std::string& assetPath, const Ref<AssetDownloader>& loader)
{
    m_Ahead[assetPath] = loader;
}

void AssetDownloadManager::Update()
{
    m_SecondByte = 0;
    if (m_IsPause)
        return;
    // A file that was downloaded ahead may end as soon as it begins, and frees its slot for the next.
    for (bool hasRoom = true; hasRoom;)
    {
        // The flag is set when a path is registered with a priority above 0. Without it the order
        // of arrival stands.
        if (std::exchange(m_SortFlag, false))
            Sort();
        Promote();
        // Callbacks may add to the list.
        for (std::size_t i = 0; i < m_CurDownloadingKeys.size(); ++i)
            Advance(m_Advancing = m_CurDownloadingKeys[i]);
        hasRoom = !m_TempList.empty();
        // Loaders are removed only after the pass, since removal would shift the indices of the
        // loop above. The list is taken out first, so callbacks cannot change it while it is
        // walked.
        for (const std::string& key : std::exchange(m_TempList, {}))
            Finish(key);
    }
}

/// What runs and what the interface needs go before all others.
void AssetDownloadManager::Sort()
{
    // Grows with game time: at 100 seconds it is 10099, so a later sort gives a higher value than
    // an earlier one.
    const std::int32_t urgent = static_cast<std::int32_t>(Clock::gameTime()) + c_urgent;
    // The last test accepts a key that is itself a beginning of the group, such as "01".
    for (const auto& [key, loader] : m_Downloading)
        if (loader->IsLoading() || key.starts_with(c_interfaceGroup) || c_interfaceGroup.starts_with(key))
            loader->setPriority(urgent);
    const auto AssetDownloaderComparer = [this](const std::string& a, const std::string& b)
    {
        const AssetDownloader *first = Find(a), *second = Find(b);
        // Keys without a loader go last and are equal among themselves, which keeps this a valid
        // order for the sort.
        return first && (!second || first->Priority() > second->Priority());
    };
    // Stable, so that paths of equal priority keep their order of arrival.
    std::ranges::stable_sort(m_DownloadingKeys, AssetDownloaderComparer);
}

/// Fills the free slots, in order. Without a limit, one more begins in each frame, and for each that ends. A file that
/// was downloaded ahead needs no slot.
void AssetDownloadManager::Promote()
{
    if (m_DownloadingKeys.empty())
        return; // there may be no options yet
    const std::size_t running = m_CurDownloadingKeys.size();
    const std::int32_t limit = MaxDownLoaderCount();
    // With a limit of 5 and 3 running, 2 more may begin. With -1 and 7 running, the bound is 8. A
    // limit of 0 or another negative number lets none begin through a slot.
    const std::size_t most = limit == -1 ? running + 1 : static_cast<std::size_t>(std::max(limit, 0));
    for (std::size_t i = 0; i < m_DownloadingKeys.size(); ++i)
    {
        const std::string& key = m_DownloadingKeys[i];
        const Ref<AssetDownloader> loader = Find(key);
        // The loop goes on when the slots are full, because a later file may have been downloaded
        // ahead. AdvanceAhead is asked only in that case.
        if (m_CurDownloadingKeys.size() >= most && (!loader || !loader->AdvanceAhead()))
            continue;
        if (loader && loader->IsLoading())
            continue;
        // A loader can be in the running list without loading, for instance after Abort withdrew
        // it, and must not be listed twice.
        if (std::ranges::find(m_CurDownloadingKeys, key) == m_CurDownloadingKeys.end())
            m_CurDownloadingKeys.push_back(key);
        if (loader && loader->IsPause())
            loader->Start();
    }
}

void AssetDownloadManager::Advance(const std::string& key)
{
    const Ref<AssetDownloader> loader = Find(key);
    // Putting the key in m_TempList lets Finish remove it from the lists, so this is not reported
    // again in each frame.
    if (!loader)
    {
        Log::Error(Format("m_Downloading no exist {0}", key));
        return m_TempList.push_back(key);
    }
    // Update can make several passes in one frame. This keeps a loader from being advanced twice
    // in it, so later passes move only those that have just begun.
    if (std::exchange(loader->advancedFrame, Clock::frameCount()) == Clock::frameCount())
        return;
    loader->Update();
    loader->onProgress.Raise();
    onProgress.Raise(loader.get());
    constexpr std::int64_t c_fastest = std::numeric_limits<std::int32_t>::max();
    // Added in 64 bits and then capped: 2000000000 twice gives 2147483647 instead of overflowing.
    m_SecondByte =
        static_cast<std::int32_t>(std::min(std::int64_t(m_SecondByte) + loader->secondByte(), c_fastest));
    // An abort is tested first, so an aborted loader is kept for another start even when it also
    // has an error.
    if (loader->IsAbort())
        m_Aborting.emplace(key, loader);
    else if (const std::string error = loader->Error(); !error.empty())
        m_AllError.emplace(key, error);
    else if (loader->IsDone())
    {
        // Totals cover completed downloads only; aborted and failed ones add nothing.
        m_TotalByteSize += loader->totalByteSize();
        ++m_DownloadTotalCount;
        m_AlreadyDownlaod.push_back(loader->WebUrl());
        m_Aborting.erase(key);
    }
    else
        return;
    // Reached by all three kinds of end; a loader that still works has returned above.
    m_TempList.push_back(key);
}

void AssetDownloadManager::Finish(const std::string& key)
{
    // It leaves first: who asks for the path again from within a callback gets a download that runs.
    const Ref<AssetDownloader> loader = Find(key);
    // The local handle keeps the loader alive from here on, as the map gives up its own.
    m_Downloading.erase(key);
    std::erase(m_DownloadingKeys, key);
    std::erase(m_CurDownloadingKeys, key);
    if (!loader)
        return;
    // The listeners are taken out before Dispose and called after it, so they run once and see a
    // loader that has already been disposed of. This holds for aborted and failed downloads too,
    // so a listener must check how it ended.
    const Action<> ended = std::exchange(loader->onComplete, {});
    loader->Dispose();
    ended.Raise();
    onComplete.Raise(loader.get());
}
