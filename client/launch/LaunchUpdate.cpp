/*
 * Runs the update check at start as one routine that repeats whole attempts until one ends without
 * an error. Start settles the file names and the launch log, then StartUpHotUpdate makes a fresh
 * Attempt for each round and passes it by reference through HotUpdate and OnUpdateComplete. A step
 * that goes wrong leaves an error code in that Attempt, and the code that awaited it has to look
 * there before it goes on. After a failure ShowError waits for the player's answer, and the loop
 * begins again with the local version.
 */
#include "client/launch/LaunchUpdate.h"

#include "client/core/AssetDefine.h"
#include "client/core/UpdateConst.h"
#include "client/core/XConfig.h"
#include "client/core/XLogger.h"
#include "client/core/XUtility.h"
#include "client/launch/DefaultLoaderGUI.h"
#include "client/launch/FileSelection.h"
#include "client/launch/NativePatch.h"
#include "client/launch/UpdateUtility.h"
#include "engine/device/Device.h"
#include "engine/io/Files.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

#include <cerrno>

// The frame's side of the update check: its steps, their errors and what the player sees of them. What the steps do
// stands in LaunchUpdateVersions.cpp, LaunchUpdateLists.cpp and LaunchUpdateFiles.cpp.

using AssetManagement::AssetDefine;
using Step = LaunchUpdate::HotUpdateStepConst;
using ErrorCode = LaunchUpdate::HotUpdateErrorCode;

// NameOf takes its texts from this table, so a step needs its entry here before it can be logged.
REGISTER_ENUM(LaunchUpdate::HotUpdateStepConst)
{
    c.Value("LocalVer", Step::LocalVer);
    c.Value("RemoteVer", Step::RemoteVer);
    c.Value("AssetsFiles", Step::AssetsFiles);
    c.Value("RemoteAssetsFiles", Step::RemoteAssetsFiles);
    c.Value("DownloadManifest", Step::DownloadManifest);
    c.Value("DownloaderHotUpdateAssets", Step::DownloaderHotUpdateAssets);
}

REGISTER_ENUM(LaunchUpdate::HotUpdateErrorCode)
{
    c.Value("None", ErrorCode::None);
    c.Value("RemoteVerDownloaderError", ErrorCode::RemoteVerDownloaderError);
    c.Value("RemoteVerDecodeError", ErrorCode::RemoteVerDecodeError);
    c.Value("RemoteFileListDownloaderError", ErrorCode::RemoteFileListDownloaderError);
    c.Value("RemoteFileListDecodeError", ErrorCode::RemoteFileListDecodeError);
    c.Value("RemoteFileListMD5Error", ErrorCode::RemoteFileListMD5Error);
    c.Value("ManifestMD5Error", ErrorCode::ManifestMD5Error);
    c.Value("ManifestDownloaderError", ErrorCode::ManifestDownloaderError);
    c.Value("DownloaderHotUpdateError", ErrorCode::DownloaderHotUpdateError);
}

REGISTER(LaunchUpdate, Component) {}

namespace
{
Ref<LaunchUpdate> s_Instance;

constexpr float c_checkupTime = 0.1f; ///< seconds in which the bar moves

/// Stands before the one error that only the player can mend.
constexpr const char* c_diskFull = "<size=25>存储空间不足，请清理后重试</size>\n";

/// By the system's own words, which the errors of all steps end with.
bool IsDiskFull(const std::string& error)
{
    // By now an error is only text, so the codes are turned into the system's messages and
    // searched for, on Linux for example "No space left on device" for ENOSPC. A used-up quota and
    // a file over the size limit count as a full disk too.
    return std::ranges::any_of(std::array{ENOSPC, EDQUOT, EFBIG}, [&](int code)
                               { return error.find(std::generic_category().message(code)) != error.npos; });
}

template <class E>
std::string_view NameOf(E value)
{
    // The value must be registered above, since the entry found is used without a test.
    return ClassOf<E>().FindValue(static_cast<std::int64_t>(value))->name;
}
} // namespace

LaunchUpdate* LaunchUpdate::Instance()
{
    return s_Instance;
}

void LaunchUpdate::OnCreate()
{
    s_Instance = this;
}

void LaunchUpdate::Start()
{
    // Must come first: the later steps build their paths and requests from the names that it sets.
    InitExtension();
    s_nativePatchName = NativePatch::BundleName();
    // Before the first line of this start is written, or that line could be deleted with the old
    // log.
    CheckUpdateLoggerSize();
    RecordLogger({});
    RecordLogger({});
    RecordLogger("Start ..");
    StartRoutine(StartUpHotUpdate());
}

void LaunchUpdate::InitExtension()
{
    const XConfig* config = XConfig::s_DefaultConfig;
    std::string extension = config ? config->m_Extension : "";
    // Both code versions share one extension when the configuration names none: 6402 then gives
    // "version_6401.txt" and "files_6401". An extension that is set wins over this.
    if (config && (config->m_CodeVer == "6401" || config->m_CodeVer == "6402") && extension.empty())
        extension = "6401";
    if (extension.empty())
        return;
    VersionExFileName = "version_" + extension + ".txt";
    FileListExFileName = "files_" + extension;
}

std::string LaunchUpdate::s_LogFilePath()
{
    return AssetDefine::ExternalSDCardsPath() + "launch.log";
}

void LaunchUpdate::RecordLogger(std::string_view content)
{
    XLogger::RecordLog(s_LogFilePath(), content, "Launch ");
}

void LaunchUpdate::CheckUpdateLoggerSize()
{
    // A log that is missing or can't be measured counts as 0 bytes and is left alone. The limit is
    // 5 << 20, or 5,242,880 bytes.
    if (Files::Size(s_LogFilePath()).ValueOr(0) < s_LogFileSize)
        return;
    if (const Result<void> deleted = Files::Delete(s_LogFilePath()); !deleted)
        Log::Warning(deleted.error());
}

Ref<Routine> LaunchUpdate::StartUpHotUpdate()
{
    for (;;)
    {
        Attempt now;
        SetProgress(ProgressType::Checkup, 0);
        for (int frame = 0; frame < 3; ++frame)
            co_await NextFrame();
        if (!XUtility::IsNetworkValid())
        {
            RecordLogger(
                Format("StartUpHotUpdate -> NetworkValid ..{0}", NameOf(Device::facts.reachability)));
            co_await UpdateUtility::WaitForNetwork();
        }
        co_await HotUpdate(now);
        // Asked again after OnUpdateComplete, because that can fail as well when the new list
        // can't be stored.
        if (!now.hasFailed())
        {
            RecordLogger("StartUpHotUpdate -> finish..");
            co_await OnUpdateComplete(now);
        }
        if (!now.hasFailed())
            co_return;
        RecordLogger(Format("HotUpdateStep -> m_ErrorCode = {0}   m_ErrorStr = {1}", NameOf(now.errorCode),
                            now.error));
        co_await ShowError(now);
    }
}

/// From the versions to the files. The first step that fails is the last.
Ref<Routine> LaunchUpdate::HotUpdate(Attempt& now)
{
    const auto log = [](Step step, std::string_view found = {})
    {
        RecordLogger(Format("HotUpdateStep -> {0} {1}", NameOf(step), found));
        if (LogEnabled)
            XLogger::DEBUG_Format("LaunchUpdate::HotUpdateStep HotUpdateStepConst.{0}. {1}", NameOf(step),
                                  found);
    };
    const auto version = [this](const Ref<XVersionFile>& file)
    {
        return Format("p_IsCheckUpdate = {0} Ver {1}", p_IsCheckUpdate,
                      file ? "= " + UpdateUtility::GetVersionStrInfo(*file) : std::string("== null"));
    };

    UpdateUtility::SetMonitorInfo(4);
    CheckLocalVersion(now);
    // The steps share one bar: 0.1 after the local version, 0.2 after the remote one, 0.3 after
    // the local lists, up to 0.4 for the server's list, up to 0.5 for the manifest, and the rest
    // for choosing the files.
    SetProgress(ProgressType::Checkup, 0.1f, UpdateConst::GetLanguage(11001));
    log(Step::LocalVer, version(now.localVersion));
    // This way now.selection stays null, which is how OnUpdateComplete knows that there is nothing
    // to clean up, end or load in the background.
    if (!p_IsCheckUpdate)
    {
        co_await CheckLocalAssetFiles(now);
        co_return;
    }

    co_await CheckRemoteVersion(now, "HotUpdateStep");
    SetProgress(ProgressType::Checkup, 0.2f);
    log(Step::RemoteVer, version(now.remoteVersion));
    if (now.hasFailed())
        co_return;

    UpdateUtility::SetMonitorInfo(5);
    // Needed even if a new list follows: the choice of files also gets the package's list and the
    // one that the copies came from.
    co_await CheckLocalAssetFiles(now);
    SetProgress(ProgressType::Checkup, 0.3f, UpdateConst::GetLanguage(11003));
    bool isChanged = false;
    co_await CheckVerChange(now, isChanged);
    log(Step::AssetsFiles, Format("isVerChange = {0}", isChanged));
    // Without a change remoteFiles stays null. The files are then chosen by the stored list or the
    // package's, and OnUpdateComplete has nothing to commit.
    if (isChanged)
    {
        log(Step::RemoteAssetsFiles);
        co_await CheckRemoteAssetFilesCoroutine(now);
        SetProgress(ProgressType::Checkup, 0.4f);
        if (now.hasFailed())
            co_return;

        UpdateUtility::SetMonitorInfo(6);
        log(Step::DownloadManifest);
        co_await CheckDownloadMainfest(now);
        SetProgress(ProgressType::Checkup, 0.5f);
        if (now.hasFailed())
            co_return;
    }

    log(Step::DownloaderHotUpdateAssets);
    co_await CollectNeedDownloadFiles(now);
    SetProgress(ProgressType::Checkup, 1);
    ShowSelection(*now.selection);
    co_await DownloadUpdateAssets(now);
    UpdateUtility::SetMonitorInfo(9);
    SetProgress(ProgressType::Downloading, 1);
}

Ref<Routine> LaunchUpdate::ShowError(const Attempt& now)
{
    const std::string name(NameOf(now.errorCode));
    UpdateUtility::ShowTextTip(Format(UpdateConst::GetLanguage(1201), name));
    XLogger::ReportException("更新检查异常", name, now.error);
    const std::string reason = IsDiskFull(now.error) ? c_diskFull + now.error : now.error;
    co_await UpdateUtility::Ask(Format(UpdateConst::GetLanguage(11306), name + "\n" + reason), 11305);
}

void LaunchUpdate::Attempt::Fail(HotUpdateErrorCode code, std::string text)
{
    errorCode = code;
    // An empty text sets the code without a line in the error log. RunQueue doesn't come through
    // here but sets both fields itself.
    error = std::move(text);
    if (!error.empty())
        XLogger::ERROR(error);
}

void LaunchUpdate::SetProgress(ProgressType t, float v, const std::string& desc, float time)
{
    // The given time counts only while downloading; the checkup has its fixed one. An empty
    // description leaves the text on the screen as it was.
    DefaultLoaderGUI::SetProgress(v, t == ProgressType::Checkup ? c_checkupTime : time);
    if (!desc.empty())
        DefaultLoaderGUI::SetContenText(desc);
}
