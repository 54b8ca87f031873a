// The content files themselves: which are needed, their downloads, and what follows when all are here.

#include "client/assets/AssetFileDownloadMultiQueue.h"
#include "client/assets/BackgroundDownloadMultiQueue.h"
#include "client/core/AssetDefine.h"
#include "client/core/GameSdkData.h"
#include "client/core/LocalPrefs.h"
#include "client/core/UpdateConst.h"
#include "client/core/XConfig.h"
#include "client/core/XFileUtility.h"
#include "client/core/XLogger.h"
#include "client/core/XUtility.h"
#include "client/launch/DefaultLoaderGUI.h"
#include "client/launch/FileSelection.h"
#include "client/launch/LaunchUpdate.h"
#include "client/launch/NativePatch.h"
#include "client/launch/UpdateUtility.h"
#include "engine/assets/JsonRecord.h"
#include "engine/device/Bootstrap.h"
#include "engine/io/OrThrow.h"
#include "engine/io/Threads.h"
#include "engine/objects/Log.h"
#include "engine/objects/SceneObject.h"

using namespace AssetManagement;

namespace
{
/// Preference: the digest of the package's list, while the copies here are those that it names.
constexpr const char* c_shippedListKey = "SHIPPED_LIST_IN_FORCE";

/// The start works without a configuration, with its defaults.
const XConfig& Config()
{
    // The defaults are made once, but the real configuration is looked for on each call, so one
    // that is set later takes effect from then on.
    static const Ref<XConfig> c_defaults = New<XConfig>();
    return XConfig::s_DefaultConfig ? *XConfig::s_DefaultConfig : *c_defaults;
}

std::string Scaled(std::int64_t bytes)
{
    // The factor changes only what the player reads. The log lines format the plain byte counts.
    return XUtility::FormatBytes(double(Config().m_DownloadSizeFactor) * double(bytes));
}

/// Of the last of several errors, one a line: what the system has said at its end.
std::string Reason(std::string_view errors)
{
    // Without this a closing line break would be taken for the start of the last line, and nothing
    // would be left.
    while (errors.ends_with('\n') || errors.ends_with(' '))
        errors.remove_suffix(1);
    // With a single line rfind gives npos, and npos + 1 wraps to 0, so nothing is cut off.
    errors.remove_prefix(errors.rfind('\n') + 1);
    // The longer mark goes first, then the last colon in what is left. "get: error: write: disk
    // full" becomes " write: disk full" and then "disk full".
    for (const std::string_view mark : {"error:", ": "})
        if (const std::size_t at = errors.rfind(mark); at != errors.npos)
            errors.remove_prefix(at + mark.size());
    return std::string(errors);
}

/// How far the download is, for the player.
std::string Describe(const AssetFileDownloadMultiQueue& queue, std::int64_t shown)
{
    // The index counts from 0 and the player from 1. Of 10 files, index 9 shows as 10, and so does
    // an index of 10 after the last file.
    const std::int32_t count = queue.totalFileCount();
    return Format(UpdateConst::GetLanguage(11006), Scaled(shown), Scaled(queue.bytesTotal()),
                  std::clamp(queue.currentFileIdx() + 1, 0, count), count,
                  XUtility::FormatBytes(queue.downloadSpeed()));
}
} // namespace

/// The list that the copies here were downloaded under, if it is known. That of the package is never stored, and a
/// newer package replaces it without touching the copies.
Ref<XAssetsFiles> LaunchUpdate::GetListOfCopies(const Attempt& now)
{
    // A stored list came with the copies, so it goes before the package's.
    if (now.localFiles)
        return now.localFiles;
    // The package's list is right for the copies only if its digest is the one noted by
    // NoteListOfCopies. After a newer package with another digest the answer is null, meaning that
    // the origin of the copies is not known.
    const std::string digest = LocalPrefs::GetString(c_shippedListKey);
    const bool isSamePackage = now.localVersion && !digest.empty() && digest == now.localVersion->p_files_md5;
    return isSamePackage ? now.buildinFiles : nullptr;
}

void LaunchUpdate::NoteListOfCopies(const Attempt& now)
{
    // Compares the list objects, not their contents: true when neither a remote nor a stored list
    // stands before the package's. Otherwise the note must go, or a later start could take the
    // copies for those of the package.
    if (now.localVersion && now.files() == now.buildinFiles)
        LocalPrefs::SetString(c_shippedListKey, now.localVersion->p_files_md5);
    else
        LocalPrefs::DeleteKey(c_shippedListKey);
    LocalPrefs::Save();
}

Ref<Routine> LaunchUpdate::CollectNeedDownloadFiles(Attempt& now)
{
    const std::int32_t tag = Config().m_InitDownloadTag;
    RecordLogger(Format("HotUpdateStep -> {0}  downloadTag={1}.", "CollectNeedDownloadFiles", tag));
    now.selection = std::make_shared<FileSelection>();
    now.selection->files = now.files();
    now.selection->localFiles = GetListOfCopies(now);
    now.selection->buildinFiles = now.buildinFiles;
    now.selection->downloadTag = tag;
    now.selection->nativePatchName = s_nativePatchName;

    if (LogEnabled)
        XLogger::DEBUG("LaunchUpdate::CollectNeedDownloadFiles. start");
    // At least 1, so that an empty list doesn't divide by zero.
    const float total = static_cast<float>(std::max<std::size_t>(now.selection->files->p_AllFiles.size(), 1));
    const auto show = [this](float part)
    {
        // Fills the upper half of the bar: a part of 0.5 puts it at 0.75, while the text says 50.
        SetProgress(ProgressType::Checkup, part * 0.5f + 0.5f,
                    Format(UpdateConst::GetLanguage(11005), part * 100));
    };
    // The job holds its own share of the selection, which therefore lives until the job ends, even
    // if the attempt goes first.
    const Threads::Job job = Threads::Run([selection = now.selection] { selection->Run(); });
    while (!job.done())
    {
        show(static_cast<float>(now.selection->counter) / total);
        co_await NextFrame();
    }
    // The loop can end before the last count was shown, so the full bar is set here.
    show(1);
    if (LogEnabled)
        XLogger::DEBUG("LaunchUpdate::CollectNeedDownloadFiles. end");
}

void LaunchUpdate::ShowSelection(const FileSelection& found)
{
    const std::size_t now = found.m_UpdateNeedDownload.size(), later = found.m_BackgroundNeedDownload.size();
    UpdateUtility::ShowTextTip(Format(UpdateConst::GetLanguage(5000), now, later, found.m_LaunchDllUpdate,
                                      found.files->p_FileCount));
    if (LogEnabled)
        XLogger::INFO_Format("m_UpdateNeedDownload:{0} m_BackgroundNeedDownload:{1} m_LaunchDllUpdate:{2} "
                             "m_RemoteFiles:{3}",
                             now, later, found.m_LaunchDllUpdate, found.files->p_FileCount);
}

Ref<Routine> LaunchUpdate::DownloadUpdateAssets(Attempt& now)
{
    constexpr const char* c_name = "DownloadUpdateAssets";
    const FileSelection::FileList& files = now.selection->m_UpdateNeedDownload;
    // Even with nothing to load the folder has to be prepared. A failure there stays in the
    // attempt for StartUpHotUpdate to find.
    if (files.empty())
    {
        RecordLogger(Format("HotUpdateStep ->  {0}  count={1} ", c_name, 0));
        co_await PrepareFolder(now);
        SetProgress(ProgressType::Downloading, 1);
        co_return;
    }
    if (!GameSdkData::IsIosVerify())
        DefaultLoaderGUI::PlayVideo(DefaultLoaderGUI::s_loadingCgName);

    const Ref<AssetFileDownloadMultiQueue> queue = sceneObject()->AddComponent<AssetFileDownloadMultiQueue>();
    queue->onBeginStep = [](AssetDownloader* loader)
    {
        RecordLogger(Format("HotUpdateStep::onBeginDownload                                ->  {0} ",
                            loader->WebUrl()));
    };
    queue->onEndStep = [](AssetDownloader* loader)
    {
        const std::string error = loader->Error();
        RecordLogger(Format("HotUpdateStep::onEndStep                                ->  {0}    {1}",
                            loader->WebUrl(), error.empty() ? "" : "Error=" + error));
    };
    // RunQueue is built on this: it takes a pause for an error and decides by the network whether
    // to give up or to wait.
    queue->errorPause = true;
    // Before the totals are read, which the log line and the question to the player need.
    queue->SetFiles(files);
    RecordLogger(Format("HotUpdateStep ->  {0}  count={1} totalSize={2}.", c_name, queue->totalFileCount(),
                        XUtility::FormatBytes(queue->bytesTotal())));

    UpdateUtility::SetMonitorInfo(7);
    // Off Wi-Fi the player is told the size and has to answer before the folder is touched or a
    // byte is loaded.
    if (!XUtility::IsNetworkWifi())
        co_await UpdateUtility::Ask(Format(UpdateConst::GetLanguage(10011), Scaled(queue->bytesTotal())),
                                    11206);
    // The queue may start only when this has worked, so its failure skips the download but not the
    // removal of the queue.
    co_await PrepareFolder(now);
    if (!now.hasFailed())
    {
        UpdateUtility::SetMonitorInfo(8);
        co_await RunQueue(now, queue);
    }
    // Reached after success and failure alike; a further attempt adds a queue of its own.
    Destroy(queue);
}

Ref<Routine> LaunchUpdate::PrepareFolder(Attempt& now)
{
    // From now on a start that breaks off leaves the patch downloaded, and the next one has to install it.
    if (now.selection->m_LaunchDllUpdate && Config().m_IsDllUpdate)
        NativePatch::Expect(*now.selection->m_natcodeStruct);
    // Shared with the job, so the result has a place to go even if this routine is gone. It may be
    // read only once the job is done.
    const auto begun = std::make_shared<Result<void>>();
    const Threads::Job job =
        Threads::Run([selection = now.selection, begun] { *begun = selection->Begin(); });
    while (!job.done())
        co_await NextFrame();
    if (!*begun)
        now.Fail(HotUpdateErrorCode::DownloaderHotUpdateError, begun->error());
}

Ref<Routine> LaunchUpdate::RunQueue(Attempt& now, Ref<AssetFileDownloadMultiQueue> queue)
{
    std::int64_t shown = 0;
    bool isFree = XUtility::IsNetworkWifi(); // then the player was not asked
    queue->StartDownload();
    while (!queue->isDone())
    {
        if (!queue->isPause())
        {
            // Told once, and only to a player who began on Wi-Fi and has since moved to the mobile
            // network.
            if (isFree && XUtility::IsNetwork4G())
            {
                isFree = false;
                UpdateUtility::ShowTextTip(UpdateConst::GetLanguage(11308), true);
            }
            // A count above the total is passed over and the last good one stays. With 100 bytes
            // in all, 98 and then 104 received still show 98.
            if (const std::int64_t received = queue->bytesReceived(); received <= queue->bytesTotal())
                shown = received;
            // A total of zero would make the division meaningless, so the bar stays at the start.
            const double part = queue->bytesTotal() > 0 ? double(shown) / double(queue->bytesTotal()) : 0;
            SetProgress(ProgressType::Downloading, float(part), Describe(*queue, shown), part > 0 ? 2 : 0);
        }
        else if (XUtility::IsNetworkValid())
        {
            // The network is there, so waiting wouldn't help and the attempt ends. The full error
            // goes into the report, while the player gets only the reason that Reason cuts out of
            // it.
            XLogger::ReportException("更新下载异常", queue->GetCurFileStructPaths(), queue->error());
            now.errorCode = HotUpdateErrorCode::DownloaderHotUpdateError;
            now.error = UpdateConst::GetLanguage(11303) + "\n" + Reason(queue->error());
            co_return;
        }
        else
        {
            // A lost network doesn't fail the attempt: the same queue is started again once the
            // wait is over.
            co_await UpdateUtility::WaitForNetwork();
            queue->StartDownload();
        }
        co_await NextFrame();
        co_await NextFrame();
    }
}

Ref<Routine> LaunchUpdate::OnUpdateComplete(Attempt& now)
{
    UpdateUtility::ShowTextTip(UpdateConst::GetLanguage(10000));
    if (now.selection)
    {
        const Threads::Job job = Threads::Run([selection = now.selection] { selection->DeleteLeftovers(); });
        while (!job.done())
            co_await NextFrame();
    }
    // Only a changed version has a remote list to store. If that fails, the selection isn't ended,
    // no patch is installed and onUpdateComplete isn't raised; the failed attempt goes back to the
    // loop.
    if (now.remoteFiles && !Commit(now))
        co_return;
    if (now.selection)
    {
        // What PrepareFolder began ends only after the new list and record are stored. The note
        // after it relies on the same order, since it names the list now in force.
        now.selection->End();
        NoteListOfCopies(now);
    }

    const bool hasPatch = now.selection && now.selection->m_LaunchDllUpdate;
    RecordLogger(Format("OnUpdateComplete -> m_LaunchDllUpdate:{0} XConfig.defaultConfig.isDllUpdate:{1}",
                        hasPatch, Config().m_IsDllUpdate));
    if (Config().m_IsDllUpdate)
    {
        const Ref<FileStruct> patch = now.selection ? now.selection->m_natcodeStruct : nullptr;
        // Asks for a pending patch and not for hasPatch: one that an earlier start downloaded but
        // didn't install is no longer among the needed files, yet still has to go in.
        if (patch && NativePatch::IsPending(*patch))
            co_await NativePatch::Install(patch, hasPatch);
        else
        {
            Log::Info("No native code patch to install for " + Bootstrap::get_arch_abi());
            Log::Info("Its bundle would be " + s_nativePatchName);
        }
    }
    onUpdateComplete.Raise();
    if (now.selection)
        LaunchBackgroundDownloader(*now.selection);
}

bool LaunchUpdate::Commit(Attempt& now)
try
{
    const Files::Privilege own;
    // The record comes last: with it alone, the next start would take the list in the package for the new one.
    const std::string& folder = AssetDefine::ExternalSDCardsPath();
    // A folder that bears one of these names would keep the file from being written.
    for (const std::string* name : {&FileListExFileName.stored(), &VersionExFileName.stored()})
        if (Files::FolderExists(folder + *name))
            OrThrow(Files::DeleteTree(folder + *name));
    XFileUtility::WriteBytes(folder + FileListExFileName, now.remoteFilesBytes);
    XFileUtility::WriteText(folder + VersionExFileName, ToJson(*now.remoteVersion, true));
    now.remoteFilesBytes = {};
    return true;
}
catch (const std::exception& error)
{
    // Whatever throws above ends as a failed attempt, which the player sees with its reason and
    // can repeat.
    now.Fail(HotUpdateErrorCode::DownloaderHotUpdateError, error.what());
    return false;
}

void LaunchUpdate::LaunchBackgroundDownloader(const FileSelection& found)
{
    const FileSelection::FileList& files = found.m_BackgroundNeedDownload;
    const bool isWanted = Config().m_BackgroundDownload;
    UpdateUtility::ShowTextTip(
        Format(UpdateConst::GetLanguage(5001), Format("{0} {1}", files.size(), isWanted)));
    BackgroundDownloadMultiQueue* queue = BackgroundDownloadMultiQueue::Instance();
    // The queue gets its files even if background loading is switched off; only the start at the
    // end depends on that.
    queue->SetFiles(files);

    std::int64_t size = 0;
    std::vector<std::pair<std::int8_t, std::int32_t>> tags; ///< with their count, in the order of the list
    for (const Ref<FileStruct>& file : files)
    {
        size += file->size;
        auto tag = std::ranges::find(tags, file->tag, [](const auto& entry) { return entry.first; });
        // A new tag enters with 0 and is counted below. The iterator is taken from insert because
        // the old one may no longer be valid. Files tagged 2, 1, 2 give (2, 2) and (1, 1).
        if (tag == tags.end())
            tag = tags.insert(tag, {file->tag, 0});
        ++tag->second;
    }
    RecordLogger(Format("HotUpdateStep -> {0} count={1} totalSize={2}. backgroundDownload={3}",
                        "LaunchBackgroundDownloader", files.size(), XUtility::FormatBytes(size), isWanted));
    for (const auto& [tag, count] : tags)
        RecordLogger(Format("                 -> tag={0} count={1}", tag, count));
    if (isWanted && !GameSdkData::IsIosVerify())
        queue->StartAutoDownload();
}
