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
    static const Ref<XConfig> c_defaults = New<XConfig>();
    return XConfig::s_DefaultConfig ? *XConfig::s_DefaultConfig : *c_defaults;
}

std::string Scaled(std::int64_t bytes)
{
    return XUtility::FormatBytes(double(Config().m_DownloadSizeFactor) * double(bytes));
}

/// How far the download is, for the player.
std::string Describe(const AssetFileDownloadMultiQueue& queue, std::int64_t shown)
{
    const std::int32_t count = queue.totalFileCount();
    return Format(UpdateConst::GetLanguage(11006), Scaled(shown), Scaled(queue.bytesTotal()),
                  std::clamp(queue.currentFileIdx() + 1, 0, count), count,
                  XUtility::FormatBytes(queue.downloadSpeed()));
}
} // namespace

/// The list that the copies here were downloaded under, if it is known. That of the package is never stored, and a
/// newer package replaces it without touching the copies.
Ref<XAssetsFiles> LaunchUpdate::GetListOfCopies() const
{
    if (m_LocalFiles)
        return m_LocalFiles;
    const std::string digest = LocalPrefs::GetString(c_shippedListKey);
    const bool isSamePackage = m_LocalVersion && !digest.empty() && digest == m_LocalVersion->p_files_md5;
    return isSamePackage ? m_BuildinFiles : nullptr;
}

void LaunchUpdate::NoteListOfCopies() const
{
    if (m_LocalVersion && GetValidFiles() == m_BuildinFiles)
        LocalPrefs::SetString(c_shippedListKey, m_LocalVersion->p_files_md5);
    else
        LocalPrefs::DeleteKey(c_shippedListKey);
    LocalPrefs::Save();
}

Ref<Routine> LaunchUpdate::CollectNeedDownloadFiles()
{
    const std::int32_t tag = Config().m_InitDownloadTag;
    RecordLogger(Format("HotUpdateStep -> {0}  downloadTag={1}.", "CollectNeedDownloadFiles", tag));
    m_selection = std::make_shared<FileSelection>();
    m_selection->files = GetValidFiles();
    m_selection->localFiles = GetListOfCopies();
    m_selection->buildinFiles = m_BuildinFiles;
    m_selection->downloadTag = tag;
    m_selection->nativePatchName = s_nativePatchName;

    if (LogEnabled)
        XLogger::DEBUG("LaunchUpdate::CollectNeedDownloadFiles. start");
    const float total = static_cast<float>(std::max<std::size_t>(m_selection->files->p_AllFiles.size(), 1));
    const auto show = [this](float part)
    {
        SetProgress(ProgressType::Checkup, part * 0.5f + 0.5f,
                    Format(UpdateConst::GetLanguage(11005), part * 100));
    };
    const Threads::Job job = Threads::Run([selection = m_selection] { selection->Run(); });
    while (!job.done())
    {
        show(static_cast<float>(m_selection->counter) / total);
        co_await NextFrame();
    }
    show(1);
    if (LogEnabled)
        XLogger::DEBUG("LaunchUpdate::CollectNeedDownloadFiles. end");
}

void LaunchUpdate::ShowSelection() const
{
    const FileSelection& found = *m_selection;
    const std::size_t now = found.m_UpdateNeedDownload.size(), later = found.m_BackgroundNeedDownload.size();
    UpdateUtility::ShowTextTip(Format(UpdateConst::GetLanguage(5000), now, later, found.m_LaunchDllUpdate,
                                      found.files->p_FileCount));
    if (LogEnabled)
        XLogger::INFO_Format("m_UpdateNeedDownload:{0} m_BackgroundNeedDownload:{1} m_LaunchDllUpdate:{2} "
                             "m_RemoteFiles:{3}",
                             now, later, found.m_LaunchDllUpdate, found.files->p_FileCount);
}

Ref<Routine> LaunchUpdate::DownloadUpdateAssets()
{
    constexpr const char* c_name = "DownloadUpdateAssets";
    const FileSelection::FileList& files = m_selection->m_UpdateNeedDownload;
    if (files.empty())
    {
        RecordLogger(Format("HotUpdateStep ->  {0}  count={1} ", c_name, 0));
        co_await PrepareFolder();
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
    queue->errorPause = true;
    queue->SetFiles(files);
    RecordLogger(Format("HotUpdateStep ->  {0}  count={1} totalSize={2}.", c_name, queue->totalFileCount(),
                        XUtility::FormatBytes(queue->bytesTotal())));

    UpdateUtility::SetMonitorInfo(7);
    m_isWifiStart = XUtility::IsNetworkWifi();
    if (!m_isWifiStart)
        co_await UpdateUtility::Ask(
            Format(UpdateConst::GetLanguage(XUtility::IsNetworkWifi() ? 10010 : 10011),
                   Scaled(queue->bytesTotal())),
            11206);
    co_await PrepareFolder();
    if (m_ErrorCode == HotUpdateErrorCode::None)
    {
        UpdateUtility::SetMonitorInfo(8);
        co_await RunQueue(queue);
    }
    Destroy(queue);
}

Ref<Routine> LaunchUpdate::PrepareFolder()
{
    // From now on a start that breaks off leaves the patch downloaded, and the next one has to install it.
    if (m_selection->m_LaunchDllUpdate && Config().m_IsDllUpdate)
        NativePatch::Expect(*m_selection->m_natcodeStruct);
    const auto begun = std::make_shared<Result<void>>();
    const Threads::Job job = Threads::Run([selection = m_selection, begun] { *begun = selection->Begin(); });
    while (!job.done())
        co_await NextFrame();
    if (!*begun)
        SetError(HotUpdateErrorCode::DownloaderHotUpdateError, begun->error());
}

Ref<Routine> LaunchUpdate::RunQueue(Ref<AssetFileDownloadMultiQueue> queue)
{
    std::int64_t shown = 0;
    queue->StartDownload();
    while (!queue->isDone())
    {
        if (!queue->isPause())
        {
            if (m_isWifiStart && XUtility::IsNetwork4G())
            {
                m_isWifiStart = false;
                UpdateUtility::ShowTextTip(UpdateConst::GetLanguage(11308), true);
            }
            if (const std::int64_t received = queue->bytesReceived(); received <= queue->bytesTotal())
                shown = received;
            const double part = queue->bytesTotal() > 0 ? double(shown) / double(queue->bytesTotal()) : 0;
            SetProgress(ProgressType::Downloading, float(part), Describe(*queue, shown), part > 0 ? 2 : 0);
        }
        else if (XUtility::IsNetworkValid())
        {
            XLogger::ReportException("更新下载异常", queue->GetCurFileStructPaths(), queue->error());
            m_ErrorCode = HotUpdateErrorCode::DownloaderHotUpdateError;
            m_ErrorStr = UpdateConst::GetLanguage(11303);
            co_return;
        }
        else
        {
            co_await UpdateUtility::WaitForNetwork();
            queue->StartDownload();
        }
        co_await NextFrame();
        co_await NextFrame();
    }
}

Ref<Routine> LaunchUpdate::OnUpdateComplete()
{
    UpdateUtility::ShowTextTip(UpdateConst::GetLanguage(10000));
    if (m_RemoteFiles && !Commit())
        co_return;
    if (m_selection)
    {
        m_selection->End();
        NoteListOfCopies();
    }

    const bool hasPatch = m_selection && m_selection->m_LaunchDllUpdate;
    RecordLogger(Format("OnUpdateComplete -> m_LaunchDllUpdate:{0} XConfig.defaultConfig.isDllUpdate:{1}",
                        hasPatch, Config().m_IsDllUpdate));
    if (Config().m_IsDllUpdate)
    {
        const Ref<FileStruct> patch = m_selection ? m_selection->m_natcodeStruct : nullptr;
        if (patch && NativePatch::IsPending(*patch))
            co_await NativePatch::Install(patch, hasPatch);
        else
        {
            Log::Info("No native code patch to install for " + Bootstrap::get_arch_abi());
            Log::Info("Its bundle would be " + s_nativePatchName);
        }
    }
    onUpdateComplete.Raise();
    if (p_IsCheckUpdate)
        LaunchBackgroundDownloader();
    m_selection = nullptr; // the component stays as long as the program
}

bool LaunchUpdate::Commit()
try
{
    // The record comes last: with it alone, the next start would take the list in the package for the new one.
    const std::string& folder = AssetDefine::ExternalSDCardsPath();
    XFileUtility::WriteBytes(folder + FileListExFileName, m_RemoteFilesBytes);
    XFileUtility::WriteText(folder + VersionExFileName, ToJson(*m_RemoteVersion, true));
    m_RemoteFilesBytes = {};
    return true;
}
catch (const std::exception& error)
{
    SetError(HotUpdateErrorCode::DownloaderHotUpdateError, error.what());
    return false;
}

void LaunchUpdate::LaunchBackgroundDownloader()
{
    const FileSelection::FileList& files = m_selection->m_BackgroundNeedDownload;
    const bool isWanted = Config().m_BackgroundDownload;
    UpdateUtility::ShowTextTip(
        Format(UpdateConst::GetLanguage(5001), Format("{0} {1}", files.size(), isWanted)));
    BackgroundDownloadMultiQueue* queue = BackgroundDownloadMultiQueue::Instance();
    queue->SetFiles(files);

    std::int64_t size = 0;
    std::vector<std::pair<std::int8_t, std::int32_t>> tags; ///< with their count, in the order of the list
    for (const Ref<FileStruct>& file : files)
    {
        size += file->size;
        auto tag = std::ranges::find(tags, file->tag, [](const auto& entry) { return entry.first; });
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
